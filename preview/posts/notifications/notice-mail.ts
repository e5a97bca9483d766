/** Notices by e-mail: only for those who asked, at the time they chose, and telling no more than they allow. */
import { isHere } from '../../account/people.ts';
import { send } from '../../server/mail.ts';
import { opensShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { Notice } from '../notices.ts';
import { categories, holdOf, isMuted, settingsOf } from './alerts.ts';
import { whyEnded } from './reach.ts';

const waiting = ['queued', 'waiting_for_digest', 'held_for_quiet_hours'] as const;

export interface Delivery {
  account: string;
  state: (typeof waiting)[number] | 'provider_accepted' | 'suppressed' | 'failed' | 'uncertain';
  attempts: number;
  /** Why an administrator has to look at it. */
  trouble?: string;
  /** The receipt that an administrator got from the provider. */
  providerId?: string;
}

export const stores = () => ({
  /** By the id of the notice. */
  noticeDeliveries: new Map<string, Delivery>(),
});

/** Whether somebody wants this notice by e-mail, and has a confirmed address. */
export const takesMail = (town: Town, notice: Pick<Notice, 'account' | 'category' | 'show' | 'source'>): boolean => {
  const account = town.accounts.get(notice.account);
  const settings = settingsOf(town, notice.account);
  const wanted = settings.categories[notice.category].email !== 'off' && !isMuted(settings, notice);
  return wanted && account?.verified === true && isHere(account);
};

/** Queued when the notice is created, so that turning e-mail on later does not send an old inbox. */
export const queueMail = (town: Town, notice: Notice): void => {
  if (takesMail(town, notice))
    town.noticeDeliveries.set(notice.id, { account: notice.account, state: 'queued', attempts: 0 });
};

/** Sends what is due, in one letter to each person, after checking their choices and their access again. */
export const sendDueMail = (town: Town): void => {
  const due = new Map<string, Notice[]>();
  for (const [id, delivery] of town.noticeDeliveries) {
    const notice = town.notices.get(id);
    if (!notice || !waiting.some((state) => state === delivery.state)) continue;
    delivery.state = nextState(town, notice);
    if (delivery.state !== 'provider_accepted') continue;
    delivery.attempts++;
    due.set(notice.account, [...(due.get(notice.account) ?? []), notice]);
  }
  for (const [account, notices] of due)
    send(town, {
      to: town.accounts.get(account)?.email ?? '',
      subject: notices.length > 1 ? `${notices.length} updates from K.X` : 'An update from K.X',
      text: `${notices.map((notice) => lineOf(town, notice)).join(' ')} Sign in and open Notifications to read more.`,
    });
};

const nextState = (town: Town, notice: Notice): Delivery['state'] => {
  if (!takesMail(town, notice) || whyEnded(town, notice)) return 'suppressed';
  const settings = settingsOf(town, notice.account);
  const held = holdOf(settings, town.clock.now())(notice.at, settings.categories[notice.category].email);
  if (held === 'digest_pending') return 'waiting_for_digest';
  const passes = notice.urgent && notice.kind === 'work' && settings.urgentEmail;
  return held && !passes ? 'held_for_quiet_hours' : 'provider_accepted';
};

/** A letter never contains the text of a notice, which may name a task or a show that is not announced. */
const lineOf = (town: Town, { account, category, show: id = '' }: Notice): string => {
  const show = town.shows.get(id);
  const named = settingsOf(town, account).preview === 'public_details' && show && opensShow(town, undefined, show);
  return `${categories[category][1]}${named ? `: ${show.title}` : ''}.`;
};
