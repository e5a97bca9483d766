/** The work of every room as the production desk lists it. A room with work of its own adds a source. */

import { path } from '../../site/kit/answers.ts';
import { dayInZone } from '../../site/kit/time/scene-clock.ts';
import type { DeskItem, DeskSearchAnswer, ShowAsset } from '../../site/records/desk-records.ts';
import { crewRoleName } from '../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../account/people.ts';
import { moneyDecisions } from '../money/desk-source.ts';
import { operationsWork } from '../operations/desk-source.ts';
import { decisionHref, decisionsFor } from '../production/guide/date-requests.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { taskWork } from '../production/tasks/desk-source.ts';
import { ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { withoutUndefined } from '../server/without-undefined.ts';
import { mediaReviews } from '../specialist/flow/decisions.ts';
import { mediaWork } from '../specialist/media-work.ts';
import { staffingDecisions } from '../staffing/desk-source.ts';
import {
  fellThrough,
  isLive,
  isOff,
  openProposal,
  type Shift,
  shiftHref,
  staffsShow,
} from '../staffing/shifts/shifts.ts';
import { personName } from './crew-members.ts';

/**
 * A desk row with the id of its show. The id may be empty, in which case deskItems adds no event
 * to the row.
 */
export type WorkItem = DeskItem & { show: string };

/**
 * Each method is optional, so a room supplies just the lists it has work for, and deskItems treats
 * a missing one as an empty list. The names mine, review and urgent are also the values of the
 * list argument there, so renaming one means changing both.
 */
export interface DeskSource {
  /** The member's own open work. */
  mine?(town: Town, account: Account): WorkItem[];
  /** What waits for their decision. */
  review?(town: Town, account: Account): WorkItem[];
  /** What went wrong on a show of today. */
  urgent?(town: Town, account: Account): WorkItem[];
  /** What the search may find for them. */
  findable?(town: Town, account: Account): DeskSearchAnswer['items'];
  /** The files of a show that they may see. */
  assets?(work: ShowAtWork): ShowAsset[];
}

/**
 * A decision with a phase is shown as a phase review under the title of that phase. One without a
 * phase is a request to approve the show date.
 */
const guideWork: DeskSource = {
  review: (town, account) =>
    decisionsFor(town, account).map((decision) => ({
      show: decision.show,
      title: decision.phase?.title ?? 'Approve the show date',
      type: decision.phase ? 'Phase review' : 'Date request',
      href: decisionHref(decision),
    })),
};

/**
 * The values in more are spread last and win over the defaults. A caller can thus replace the
 * title, the status or the due day, which is otherwise the date of the shift.
 */
const shiftItem = (shift: Shift, more: Partial<DeskItem>): WorkItem => {
  const { show, status, terms } = shift;
  return {
    show,
    status,
    kind: 'coverage',
    title: shift.title ?? `${crewRoleName(terms.role)} shift`,
    href: shiftHref(shift),
    due: terms.date,
    ...more,
  };
};

/**
 * Picks shifts across the whole town for somebody who staffs shows, not for the person on the
 * shift. Shifts of a show that is off are left out whatever the test in which says.
 */
const staffedBy = (town: Town, account: Account, which: (shift: Shift) => unknown): Shift[] =>
  [...town.shifts.values()].filter(
    (shift) => which(shift) && !isOff(town, shift.show) && staffsShow(town, account, shift.show),
  );

/**
 * What the member reads as the next step, by shift status. A status without an entry gives an
 * empty text in shiftWork.
 */
const nextOnShift: Record<string, string> = {
  offered: 'Accept or decline',
  accepted: 'Waiting for confirmation',
  confirmed: 'Confirmed',
  attended: 'Mark the shift done',
};

/** Whether the shift is today, or still goes on from last night. */
const isTodays = ({ clock }: Town, { terms: { date, endsAt } }: Shift): boolean =>
  date === clock.day() || (date < clock.day() && endsAt > clock.stamp());

const shiftWork: DeskSource = {
  mine: (town, { id }) =>
    ownedBy(town.shifts, id)
      .filter((shift) => isLive(shift) && !isOff(town, shift.show))
      .map((shift) => {
        // An open proposal comes before the status of the shift itself. A confirmed shift with new
        // terms is therefore listed as offered, with the review of those terms as its next step.
        const proposal = openProposal(town, shift);
        const next = proposal ? 'Review the new terms' : (nextOnShift[shift.status] ?? '');
        // Whatever still needs an answer: the proposal, or else the shift while it is offered. If
        // there is neither, the row keeps the status and date that shiftItem gives it.
        const asked = proposal ?? (shift.status === 'offered' ? shift : undefined);
        // The row is due on the day the answer is needed, not on the night of the shift, so
        // deskItems sorts it by that earlier deadline.
        return shiftItem(shift, {
          next,
          ...(asked && { status: 'offered', due: dayInZone(Date.parse(asked.terms.responseUntil)) }),
        });
      }),
  // Accepted shifts wait here for confirmation up to and including their own day. Once the date
  // has passed they leave the list.
  review: (town, account) =>
    staffedBy(town, account, ({ status, terms }) => status === 'accepted' && terms.date >= town.clock.day()).map(
      (shift) =>
        shiftItem(shift, {
          title: `Confirm ${personName(town, shift.account)} · ${shift.title ?? crewRoleName(shift.terms.role)}`,
          type: 'Accepted shift',
        }),
    ),
  // A shift that fell through is listed while it has no next and still counts as today's. One that
  // began last night stays until its end time has passed.
  urgent: (town, account) =>
    staffedBy(town, account, (shift) => fellThrough(shift) && !shift.next && isTodays(town, shift)).map((shift) =>
      shiftItem(shift, { title: `${crewRoleName(shift.terms.role)} shift ${shift.status}` }),
    ),
};

const artwork: DeskSource = {
  assets({ town, show, production: { artwork: fileId }, rights }) {
    // The production's own artwork file is looked up only with the manage right. Everybody else
    // gets at most the flyer of the show.
    const file = rights.manage ? town.privateFiles.get(fileId ?? '') : undefined;
    const flyer = { type: 'Flyer', title: `${show.title} flyer` };
    // The credit stored on the show wins over the one on the flyer, and without either the name is
    // empty.
    const credit = show.flyerCredit ?? { name: show.flyer?.credit ?? '' };
    return [
      ...(show.flyer
        ? [{ ...flyer, status: show.published ? 'published' : 'draft', href: show.flyer.src, credit }]
        : []),
      ...(file && fileId
        ? [
            {
              ...flyer,
              title: file.name ?? flyer.title,
              status: 'approved',
              fileId,
              mime: file.type ?? '',
              href: path`#/operations/${show.id}/flyers`,
            },
          ]
        : []),
    ];
  },
};

const videoWork: DeskSource = {
  mine: (town, account) =>
    mediaWork(town, account)
      .filter(({ group }) => group !== 'history')
      .map(({ eventId: show, title, href, due, state: status, action: next }) =>
        withoutUndefined({ show, title, href, status, next, due: due || undefined }),
      ),
};

const decisions: DeskSource = {
  review: (town, account) =>
    [mediaReviews, staffingDecisions, moneyDecisions].flatMap((source) => source(town, account)),
};

/**
 * The order matters where deadlines do not decide. The sort in deskItems is stable, so rows with
 * the same due day keep the order of these sources, and assetsOf lists files in this order. A row
 * without a due day is compared as '9', which puts it behind dates that begin with 2.
 */
export const deskSources: DeskSource[] = [
  guideWork,
  taskWork,
  shiftWork,
  operationsWork,
  videoWork,
  decisions,
  artwork,
];

/** One list of a member, the earliest deadline first. Each row names its show, if it has one. */
export const deskItems = (town: Town, account: Account, list: 'mine' | 'review' | 'urgent'): WorkItem[] =>
  deskSources
    .flatMap((source) => source[list]?.(town, account) ?? [])
    .map((item) => ({
      ...item,
      ...(item.show && { event: { title: town.shows.get(item.show)?.title ?? 'Unavailable show' } }),
    }))
    .sort((one, other) => (one.due || '9').localeCompare(other.due || '9'));

/**
 * The method is taken off its source before it is called, so an assets method cannot rely on this.
 */
export const assetsOf = (work: ShowAtWork): ShowAsset[] => deskSources.flatMap(({ assets }) => assets?.(work) ?? []);
