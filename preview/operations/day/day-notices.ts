/** Updates for the crew of a show. The control room's updates and the lead's crew notes are the same records. */
import { path } from '../../../site/kit/answers.ts';
import { dayUpdateAudiences } from '../../../site/operations/shared/audiences.ts';
import type { DayNoticeData, NoticeAudience } from '../../../site/records/show-day-records.ts';
import type { Account } from '../../account/people.ts';
import { producersOf } from '../../production/productions.ts';
import { fieldsFrom, read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isCovered, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { type Acting, tellPeople } from '../desk-news.ts';
import { isEngaged } from '../partners.ts';

export interface KeptNotice extends ShowRow, DayNoticeData {
  /** Who wrote it last, and when. */
  by: string;
  at: string;
}

export const stores = () => ({ dayNotices: new Map<string, KeptNotice>() });

/** The audiences of each crew role or partner type. Everybody else belongs to production. */
const departments: Record<string, NoticeAudience[]> = {
  door: ['door'],
  security: ['security', 'care'],
  street_team: ['street'],
  vendor: ['vendors'],
  photo: ['media'],
  video: ['media'],
  photographer: ['media'],
  flyer_artist: ['media'],
};

/** Everybody who works the show, each with their role. */
const workersOn = (town: Town, show: string): [account: string, role: string][] => [
  ...shiftsOn(town, show)
    .filter(isCovered)
    .map(({ account = '', terms }): [string, string] => [account, terms.role]),
  ...rowsOn(town.partners, show)
    .filter(isEngaged)
    .map(({ owner, type }): [string, string] => [owner, type]),
];

const hears = (role: string, audience: NoticeAudience): boolean =>
  audience === 'all' || (departments[role] ?? ['production']).includes(audience);

type Addressed = Pick<KeptNotice, 'show' | 'audience'>;

/** Those who work the show and belong to an audience. */
export const workersFor = (town: Town, { show, audience }: Addressed): string[] =>
  workersOn(town, show).flatMap(([worker, role]) => (hears(role, audience) ? worker : []));

/** Whether an update is meant for somebody who may see the day. Its producers read them all. */
export const isMeantFor = (town: Town, account: Account, { show, audience }: Addressed): boolean =>
  audience === 'all' ||
  (audience === 'door' && holds(account, 'checkin', show)) ||
  workersFor(town, { show, audience }).includes(account.id);

/** The open ones first, and among them the newest. */
export const noticesOn = (town: Town, show: string): KeptNotice[] =>
  rowsOn(town.dayNotices, show)
    .reverse()
    .sort((one, other) => one.status.localeCompare(other.status) || other.at.localeCompare(one.at));

const noticeFields = {
  title: read.needed(read.line, 'Give the update a title.'),
  audience: read.choice(dayUpdateAudiences, 'Choose who this update is for.'),
  status: read.choice(['open', 'resolved'], 'Choose a status.'),
  time: read.time,
  message: read.text,
};

/**
 * Posts an update, or changes the one in `before`. An open one is sent to its audience. The caller has checked the
 * right.
 */
export const saveNotice = (acting: Acting, before: KeptNotice | undefined, sent: Sent): KeptNotice => {
  const { town, account, show } = acting;
  const fields = { ...fieldsFrom(sent, noticeFields, before), urgent: sent.urgent === true };
  const notice = saveRow(town.dayNotices, show.id, before, { ...fields, by: account.id, at: town.clock.stamp() });
  if (notice.status === 'open') {
    const people = [...workersFor(town, notice), ...producersOf(town, show.id)];
    tellPeople(acting, people, notice.title, path`#/show-day/${show.id}`, { urgent: fields.urgent });
  }
  return notice;
};
