/** Which shows' doors somebody may open and until when, and the token of an opened door. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { DoorShow, OpenedDoor } from '../../../site/records/door-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { admissionPrice } from '../../../site/shows/shared/show-price.ts';
import { doorCopyHours } from '../../../site/specialist/shared/door-rules.ts';
import type { Account } from '../../account/people.ts';
import { doorHoursOf, isCheckinOpen } from '../../book/participation/checkin-codes.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import { hour } from '../../server/clock.ts';
import { digest, refuse, secret, text } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { eventFacts } from '../desk-facts.ts';
import { doorReportOf } from '../door-report/reports.ts';

/** By the digest of their token. */
export const stores = () => ({ openedDoors: new Map<string, { account: string; show: string }>() });

/**
 * The same right decides whether entries.ts accepts a manual exception, so the flag sent to the
 * station matches what the server will allow.
 */
export const canCorrect = (account: Account): boolean => holds(account, 'attendance_review');

/**
 * The checks run from the strongest reason to the weakest and the first match wins, so the order
 * decides the wording: a cancelled show that is also unpublished reads as cancelled.
 */
export const reasonOf = (town: Town, show: ShowRecord): string => {
  // Today is taken in the show's own time zone, because it is compared with the show's local date
  // below.
  const today = town.clock.day(0, show.timeZone);
  if (isCheckinOpen(town, show)) return 'Open for check-in';
  if (showDisrupted(show)) return 'Cancelled or postponed';
  if (!show.published) return 'Not published';
  if (show.date > today) return 'Not show day';
  const { isLate } = doorHoursOf(town, show);
  // For a show on the 14th, the 15th gives the after-midnight reason as long as isLate is false.
  // On the 16th, or on the 15th with isLate true, the window has simply ended.
  return dayAfter(show.date) === today && !isLate ? 'No confirmed after-midnight hours' : 'Door window ended';
};

/**
 * Drops the status, so neither the show list nor an opened door carries it.
 */
const factsOf = (town: Town, show: ShowRecord) => {
  const { status, ...facts } = eventFacts(town, show);
  return facts;
};

/** In dollars. The door report's price comes first: the listing may only have the advance price. */
export const doorPrice = (town: Town, show: ShowRecord): string | undefined => {
  const { doorRate = 0 } = doorReportOf(town, show.id)?.data ?? {};
  // The report holds cents, so 2500 becomes "25.00". A missing report and a rate of 0 both fall
  // through to the listing.
  if (doorRate) return (doorRate / 100).toFixed(2);
  const { type, currency, min } = admissionPrice(show);
  // A range, another currency or a minimum of 0 gives no price at all.
  return type === 'fixed' && currency === 'USD' && min ? min.toFixed(2) : undefined;
};

/** People who may work every door get only the shows of the past week and the next month. */
export const doorShows = (town: Town, account: Account): DoorShow[] => {
  const isNear = ({ published, date }: ShowRecord) =>
    published && date >= town.clock.day(-7) && date <= town.clock.day(31);
  return [...town.shows.values()]
    .filter((show) => !show.mergedInto && holds(account, 'checkin', show.id))
    .sort((one, other) => one.date.localeCompare(other.date))
    .flatMap((show) => {
      // The holds check above can pass without a permission that names this show, so the account's
      // own permissions are searched for one.
      const assigned = account.permissions.some((held) => held.capability === 'checkin' && held.event_id === show.id);
      // An assigned show stays listed however far away it is, and even when unpublished.
      if (!assigned && !isNear(show)) return [];
      return {
        ...factsOf(town, show),
        open: isCheckinOpen(town, show),
        reason: reasonOf(town, show),
        assigned,
      };
    });
};

export const openDoor = ({ town, account, show }: ShowAtWork): OpenedDoor => {
  if (!isCheckinOpen(town, show)) refuse(409, `This door is not open: ${reasonOf(town, show).toLowerCase()}.`);
  const contextToken = secret();
  // Only the digest is kept, so the token itself exists nowhere but in the answer. The account and
  // show stored here are what doorOf later relies on.
  town.openedDoors.set(digest(contextToken), { account: account.id, show: show.id });
  // This is when the door closes. The token lasts doorCopyHours longer.
  const closeAt = new Date(doorHoursOf(town, show).closes).toISOString();
  const event = { ...factsOf(town, show), closeAt };
  return { event, contextToken, canCorrect: canCorrect(account) };
};

/** Refuses a token of another member, one that has outlived the device copies, and members who lost this door. */
export const doorOf = (town: Town, account: Account, token: unknown): ShowAtWork => {
  const opened = town.openedDoors.get(digest(text(token, 200)));
  const again = 'Open this show’s door again from your own account.';
  // An unknown token finds nothing and fails this same comparison, so it gets the same answer as a
  // token of another account.
  if (opened?.account !== account.id) return refuse(403, again);
  const work = showAtWork(town, account, opened.show, 'door');
  // The hours after closing let a device still send entries it made earlier, which recordEntry
  // then holds for review.
  return town.clock.now() < doorHoursOf(town, work.show).closes + doorCopyHours * hour ? work : refuse(403, again);
};
