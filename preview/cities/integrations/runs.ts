/** Runs of the sources. Notion answers at once; the others are jobs that take some seconds. */
import type { ProviderKey, RunAnswer, SourceIssue } from '../../../site/records/integration-records.ts';
import { changeEntry, entryOf } from '../../booking/band-figures.ts';
import { digest, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import { counted } from '../../staff/content/shelf.ts';
import { heldBecause } from './fields.ts';
import { syncOrders } from './orders.ts';
import { preparePlan } from './plans.ts';
import {
  bringsShows,
  listingsOf,
  providerKeys,
  providerNames,
  runEvery,
  type Source,
  showOfOccurrence,
  sourceOf,
} from './sources.ts';

/**
 * The unit of the waiting times in `finishRun`: half a minute after a failure, five minutes after
 * a refresh of followers.
 */
const minute = 60_000;
/**
 * Milliseconds until a requested job may end. No timer is set; the first call of `due` after that
 * moment does the work.
 */
const jobLength = 3000;

/** The bands whose page names an Instagram account. */
export const linkedBands = (town: Town) =>
  [...town.bandDetails].flatMap(([id, { instagramUrl }]) => {
    const band = town.bands.get(id);
    // The handle is the last part of the address once one trailing slash is removed, such as
    // `kx.sample.owl_tax`. Without that removal the last part would be empty.
    return band && instagramUrl
      ? { id, name: band.name, handle: instagramUrl.replace(/\/$/, '').split('/').at(-1) ?? '' }
      : [];
  });

/**
 * Makes up follower counts that grow a little each day, starting from a number derived from the handle. Accounts with
 * `private` in their name cannot be read.
 */
const syncFollowers = (town: Town): string => {
  const day = town.clock.day();
  const issues: SourceIssue[] = [];
  const bands = linkedBands(town);
  for (const { id, name, handle } of bands) {
    if (handle.includes('private')) {
      issues.push({
        id,
        kind: 'artist',
        title: name,
        eventId: `@${handle}`,
        retryable: true,
        cause: 'This account is private, or no longer there.',
        resolution: 'Ask the band to check the link on its page.',
      });
      continue;
    }
    const { snapshots } = entryOf(town, id);
    // Today's row is set apart and replaced, so several runs on one day leave a single row, and
    // its other figures are kept.
    const today = snapshots.find((row) => row.day === day);
    const earlier = snapshots.filter((row) => row !== today);
    // Today is left out of the search, so a second run on the same day gives the same number:
    // after 350 on an earlier day, both runs write 357.
    const last = earlier.findLast((row) => row.instagram != null)?.instagram;
    // Without an earlier count, the number lies between 200 and 1999. A digest that starts with
    // `0fa0` is 4000, which leaves 400 after the modulo and gives 600.
    const instagram = last ? last + 7 : 200 + (Number.parseInt(digest(handle).slice(0, 4), 16) % 1800);
    changeEntry(town, id, { snapshots: [...earlier, { ...today, month: day.slice(0, 7), day, instagram }] });
  }
  // The whole list is replaced, so an account that can be read again loses its issue. `finishRun`
  // then reads this list to tell a partial run from a complete one.
  sourceOf(town, 'instagram').issues = issues;
  return `Followers refreshed for ${bands.length - issues.length} of ${counted(bands.length, 'linked handle')}.`;
};

const syncDescriptions = (town: Town): string => {
  const tally = { taken: 0, kept: 0 };
  for (const { id, values, restricted } of listingsOf(town, 'ticket')) {
    const { description, url = '' } = values;
    // The empty object lets restricted listings, and those without one clear show, pass through
    // the same destructuring and be skipped below.
    const { show, link } = (!restricted && showOfOccurrence(town, id)) || {};
    if (!show || !link || !description || description === show.description) continue;
    // A description that may not be replaced is counted as kept, and neither the show nor its link
    // is touched.
    const isHeld = heldBecause(town, show, 'ticket', ['description', description]);
    tally[isHeld ? 'kept' : 'taken']++;
    if (isHeld) continue;
    const descriptionSource = { provider: providerNames.ticket, url, fetchedAt: town.clock.stamp() };
    recordEdit(town, show, { ...show, description, descriptionSource });
    // The link must remember what the show has just taken. Otherwise the new description would
    // differ from `taken` and look like an edit made here.
    link.taken.description = description;
  }
  return `${counted(tally.taken, 'description')} refreshed; ${counted(tally.kept, 'saved correction')} kept.`;
};

/**
 * Does the work of a run and records how it ended. `requestRun` calls it directly for Notion, and
 * `due` calls it for jobs and for runs that start by themselves.
 */
export const finishRun = (town: Town, key: ProviderKey): void => {
  const source = sourceOf(town, key);
  const now = town.clock.stamp();
  // Clearing `runsUntil` ends the job even when the source fails, so `due` does not finish it
  // again. The new `lastAttempt` is also what `nextRunOf` counts from.
  Object.assign(source, { runsUntil: null, lastAttempt: now });
  if (key === 'ticket') syncOrders(town);
  if (source.condition === 'down') {
    const error = `${providerNames[key]} did not answer. Nothing saved was changed.`;
    const failures = (source.failures ?? 0) + 1;
    // `lastData` stays at the last run that was answered. `retryAfter` holds back requests for 30
    // seconds; the next automatic run still follows from `lastAttempt`.
    Object.assign(source, { error, message: error, failures, retryAfter: town.clock.now() + minute / 2 });
    return;
  }
  Object.assign(source, { error: '', failures: 0, lastData: now });
  // For these sources the run ends with a plan. The shows wait for `applyPlan`, which an
  // administrator starts in a separate request.
  if (bringsShows(key)) {
    preparePlan(town, key);
    source.message = 'An import preview is ready for review.';
    return;
  }
  source.message = key === 'instagram' ? syncFollowers(town) : syncDescriptions(town);
  source[source.issues.length ? 'lastPartial' : 'lastComplete'] = now;
  if (key === 'instagram') source.retryAfter = town.clock.now() + 5 * minute;
};

/** The reason why a source is not read, or empty. */
const shutBecause = ({ condition, paused }: Source): string => {
  if (condition === 'unconfigured') return 'This provider is not connected in hosting settings.';
  if (condition === 'importsOff') return 'Show imports are off. Shows are published in Crew HQ.';
  return paused ? 'This connection is paused. Resume it under Connections & handoffs.' : '';
};

/**
 * Refuses with 409 while the source is shut; an empty reason lets the caller go on. Requests for a
 * run and the applying of a plan both pass through here.
 */
export const checkOpen = (source: Source): void => void (shutBecause(source) && refuse(409, shutBecause(source)));

/**
 * The order of the checks decides the answer: a shut source is refused, a running job is reported
 * without starting another, and only then does the waiting time count.
 */
export const requestRun = (town: Town, key: ProviderKey): RunAnswer => {
  const source = sourceOf(town, key);
  checkOpen(source);
  if (source.runsUntil) return { message: 'This refresh is already running.', queued: true };
  if (source.retryAfter > town.clock.now()) refuse(429, 'This provider was asked a moment ago. Try again later.');
  if (key === 'notion') {
    finishRun(town, key);
    // After a failure `plan` may still name an earlier preview, so no id is sent with the error.
    return { message: source.message, queued: false, ...(!source.error && { planId: source.plan }) };
  }
  Object.assign(source, { runsUntil: town.clock.now() + jobLength, lastAttempt: town.clock.stamp() });
  return { message: `${providerNames[key]} refresh requested.`, queued: true };
};

/**
 * Null for sources that bring no shows, for shut ones and for those not yet tried, so a first run
 * has to be requested. With a last attempt at 06:00 the next run is due at 12:00.
 */
export const nextRunOf = (town: Town, key: ProviderKey): number | null => {
  const source = sourceOf(town, key);
  return bringsShows(key) && !shutBecause(source) && source.lastAttempt
    ? Date.parse(source.lastAttempt) + runEvery
    : null;
};

export const due = (town: Town): void => {
  for (const key of providerKeys) {
    const source = sourceOf(town, key);
    // A source that was shut during a job loses that job. `nextRunOf` is null for it too, so
    // nothing runs below.
    if (shutBecause(source)) source.runsUntil = null;
    // The end of a current job goes before the regular schedule.
    const end = source.runsUntil ?? nextRunOf(town, key);
    if (end && end <= town.clock.now()) finishRun(town, key);
  }
  // Orders are still read when show imports are off.
  const { condition, paused, ordersReadAt = 0 } = sourceOf(town, 'ticket');
  // Without an earlier reading the time counts as 0, so the orders are read at the first call. A
  // pause stops this as well.
  if (condition === 'importsOff' && !paused && ordersReadAt + runEvery <= town.clock.now()) syncOrders(town);
};
