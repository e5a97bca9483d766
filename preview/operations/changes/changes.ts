/** Proposed changes of a show's date, times, venue or lineup, and who has acknowledged the applied ones. */
import { path } from '../../../site/kit/answers.ts';
import type {
  ChangeData,
  ShowChangeNotice,
  ShowChangeProposal,
  ShowFacts,
} from '../../../site/records/operations-records.ts';
import { personName } from '../../crew/crew-members.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn, type ShowRow } from '../../server/desk-records.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { titleOfShow } from '../../staffing/shifts/shifts.ts';

/** The requested changes; an empty text asks for none. `setRow` is the id of the set's row. */
export type ChangeWish = Record<
  'date' | 'time' | 'doorsTime' | 'venueId' | 'drop' | 'setRow' | 'setTime' | 'setEnd',
  string
>;

/**
 * A stored row is the worked-out impact together with the wish it came from. The wish stays with
 * it because a proposal is worked out again from it each time it is listed and once more when it
 * is applied.
 */
export interface ShowChange extends ShowRow, ChangeData {
  wish: ChangeWish;
  by: string;
  created?: string;
  /**
   * Absent until the change is applied. The latest change is looked for among rows that have this
   * stamp, so proposed and declined ones never replace an applied one.
   */
  appliedAt?: string;
  /**
   * Absent counts as an empty text, which sorts before any stamp, so the hour's wait does not hold
   * back the first reminder.
   */
  remindedAt?: string;
  /** The recipients who have acknowledged it. */
  seenBy: string[];
}

export const stores = () => ({ showChanges: new Map<string, ShowChange>() });

export const changeHref = ({ id }: Pick<ShowChange, 'id'>): string => path`#/work/partners/changes?change=${id}`;

/** The change of a show that was applied most recently. */
const latestOn = (town: Town, show: string): ShowChange | undefined =>
  rowsOn(town.showChanges, show)
    .filter(({ appliedAt }) => appliedAt)
    .sort((one, other) => (one.appliedAt ?? '').localeCompare(other.appliedAt ?? ''))
    .at(-1);

/**
 * Ids without an account in the town are left out, so a person who can no longer answer does not
 * keep the change open for reminders.
 */
export const outstandingOf = (town: Town, { recipients, seenBy }: ShowChange): string[] =>
  recipients.filter((id) => !seenBy.includes(id) && town.accounts.has(id));

/** Only the latest change can have reminders, at most one an hour. */
export const canRemind = (town: Town, change: ShowChange): boolean =>
  change === latestOn(town, change.show) &&
  outstandingOf(town, change).length > 0 &&
  (change.remindedAt ?? '') < town.clock.stamp(-hour);

export const proposalOf = ({ town, rights }: ShowAtWork, change: ShowChange): ShowChangeProposal => {
  // Whatever is not named here stays in `data` and goes out with the proposal. A new field of
  // ShowChange that readers should not get has to be added to this list.
  const { id, revision, show, wish, by, created, appliedAt, remindedAt, seenBy, ...data } = change;
  return {
    id,
    revision,
    kind: 'change',
    data,
    acks: seenBy.length,
    outstanding: outstandingOf(town, change).map((one) => personName(town, one)),
    canRemind: rights.edit && canRemind(town, change),
  };
};

const planOf = ({ date, doorsTime, time, venue, lineup }: ShowFacts): ShowChangeNotice['after'] => ({
  date,
  doorsTime,
  time,
  venue,
  lineup,
});

/** The applied changes that this member was notified of, the newest first. */
export const changeNoticesFor = (town: Town, account: string): ShowChangeNotice[] =>
  [...town.showChanges.values()]
    .filter(({ recipients }) => recipients.includes(account))
    .reverse()
    .map((change) => {
      const { id, show, old: before, next: after, set } = change;
      // The comparison below is by identity, so the rows must be the stored ones and not copies.
      // Of two changes with equal stamps the later row counts as the latest, because the sort is
      // stable.
      const latest = latestOn(town, show) ?? change;
      // The link is the key: askToAcknowledge sends its notice with this same address. If
      // changeHref took another form, notices already sent would no longer be found, and would
      // show as not recorded.
      const notice = ownedBy(town.notices, account).find(({ href }) => href === changeHref(change));
      return {
        id,
        before: planOf(before),
        after: planOf(after),
        title: titleOfShow(town, show),
        seen: change.seenBy.includes(account),
        superseded: latest !== change,
        latestHref: latest !== change && latest.recipients.includes(account) ? changeHref(latest) : undefined,
        set: set && { activity: set.entry.activity, previous: set.entry.time, time: set.start },
        delivery: { inApp: notice ? 'recorded' : '', email: town.noticeDeliveries.get(notice?.id ?? '')?.state },
      };
    });

export const acknowledgeChange = (town: Town, account: string, id: string): void => {
  const change = town.showChanges.get(id);
  // An unknown id and a change sent to others get the same answer. Somebody who has acknowledged
  // already returns quietly, even when a newer change exists, so sending it twice adds no second
  // entry.
  if (!change?.recipients.includes(account)) refuse(404, 'This change was not sent to you.');
  else if (change.seenBy.includes(account)) return;
  else if (change !== latestOn(town, change.show))
    refuse(409, 'A newer change replaced this one. Open the current change.');
  else change.seenBy.push(account);
};
