/** How well the member area works, counted from what its pages reported and its members did. */

import { dayInZone } from '../../site/kit/time/scene-clock.ts';
import type { MeasurementCard, MeasurementDashboard } from '../../site/records/measurement-records.ts';
import { planState } from '../cities/integrations/plans.ts';
import { importedShowCount } from '../cities/integrations/sources.ts';
import { paidOrdersOf } from '../money/show-cycle/seller-totals.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { isCovered } from '../staffing/shifts/shifts.ts';
import { type Period, within } from './measured-period.ts';

type Figure = Pick<MeasurementCard, 'value' | 'denominator' | 'ratio'>;

const amount = (value: number | null): Figure => ({ value, denominator: null });
const rate = (value: number, of: number): Figure => ({ value, denominator: of, ratio: of ? value / of : null });

/** Equal rows as one, with their number; the most frequent first. */
const tally = <Row extends Record<string, string>>(rows: Row[]): { row: Row; count: number }[] => {
  const counted = new Map<string, { row: Row; count: number }>();
  for (const row of rows) {
    const key = JSON.stringify(row);
    counted.set(key, { row, count: (counted.get(key)?.count ?? 0) + 1 });
  }
  return [...counted.values()].sort((a, b) => b.count - a.count);
};

/** To one decimal. */
const median = (values: number[]): number | null => {
  const middle = values.sort((a, b) => a - b).slice((values.length - 1) >> 1, (values.length >> 1) + 1);
  return middle.length ? Math.round((10 * middle.reduce((sum, value) => sum + value)) / middle.length) / 10 : null;
};

const measuredOnly = 'Accounts that allow measurement.';
const complete = 'Complete.';

export const productHealth = (
  town: Town,
  period: Period,
  cohort: MeasurementDashboard['cohort'],
): Pick<MeasurementDashboard, 'cards' | 'populations' | 'breakdowns' | 'feedback'> => {
  const accepted = [...town.accounts.values()].filter(({ entry }) => entry === 'accepted');
  const members = accepted.filter(({ testAccount }) => Boolean(testAccount) === (cohort === 'test'));
  const ids = new Set(members.map(({ id }) => id));
  const falls = within(period);
  const counted = <Kept extends { account: string; at: number | string }>(store: Map<string, Kept>): Kept[] =>
    [...store.values()].filter(({ account, at }) => ids.has(account) && falls(new Date(at).getTime()));

  const events = counted(town.measured);
  const visits = events.filter(({ type }) => type === 'visit');
  const searches = events.filter(({ type }) => type === 'discovery_start');
  const attemptsWith = (wanted: string) =>
    new Set(events.flatMap(({ type, attemptId }) => (type === wanted && attemptId ? [attemptId] : [])));
  const opened = attemptsWith('show_view');
  const ticketed = attemptsWith('ticket_out');
  const among = (attempts: Set<string>, held = searches) =>
    held.filter(({ attemptId = '' }) => attempts.has(attemptId)).length;

  const seen = [...new Set(visits.map(({ account }) => account))];
  const daysSeen = (id: string) =>
    new Set(visits.flatMap(({ account, at }) => (account === id ? [dayInZone(at)] : []))).size;
  const answers = counted(town.feedback);
  const helpful = answers.filter(({ outcome }) => outcome === 'helpful').length;
  const posts = counted(town.posts).length;
  const attendances = counted(town.attendance).length;
  const offered = [...town.shifts.values()].filter(
    ({ account = '', created }) => ids.has(account) && falls(Date.parse(created)),
  );
  const corrected = [...town.cases.values()].flatMap(
    ({ id, account, category, state, received, outcome, correction, photo }) => {
      const isCounted = account ? ids.has(account) : cohort !== 'test';
      if (!isCounted || !(correction || photo) || state !== 'resolved' || !outcome || !falls(Date.parse(outcome.at)))
        return [];
      return {
        kind: town.corrections.has(id) ? 'listing' : category,
        hours: (Date.parse(outcome.at) - Date.parse(received)) / hour,
      };
    },
  );

  const imports = [...town.importPlans.values()]
    .filter(({ shown }) => falls(Date.parse(shown.created)))
    .map((plan) => ({
      state: planState(town, plan),
      created: plan.shown.state === 'applied' ? plan.shown.counts.created : 0,
    }));

  const card = (id: string, label: string, figure: Figure, basis: string, coverage = measuredOnly, unit = '') => ({
    id,
    label,
    ...figure,
    basis,
    coverage,
    ...(unit && { unit }),
  });
  return {
    cards: [
      card(
        'discovery_opened',
        'Searches that led to a show',
        rate(among(opened), searches.length),
        'Searches after which a show page was opened.',
      ),
      card(
        'discovery_tickets',
        'Searches that led to a ticket page',
        rate(among(ticketed), searches.length),
        'Searches after which a ticket link was opened. That is not a purchase.',
      ),
      card(
        'helpful_pages',
        'Pages that helped',
        rate(helpful, answers.length),
        'Answers that say so, among all answers.',
        'Members who chose to answer.',
      ),
      card('active_members', 'Members seen', amount(seen.length), 'Accounts with at least one visit.'),
      card(
        'return_visits',
        'Members who came back',
        rate(seen.filter((id) => daysSeen(id) > 1).length, seen.length),
        'Accounts seen on more than one day.',
      ),
      card('posts', 'Posts published', amount(posts), 'Posts that are still up.', complete),
      card('attendance', 'Confirmed attendances', amount(attendances), 'Confirmed at the door.', complete),
      card(
        'correction_latency',
        'Median time to correct a listing',
        amount(median(corrected.filter(({ kind }) => kind === 'listing').map(({ hours }) => hours))),
        'From the report to its resolution.',
        'Corrections that were resolved in the period.',
        'hours',
      ),
      card(
        'imports',
        'Shows imported',
        amount(imports.reduce((sum, { created }) => sum + created, 0)),
        'New shows of the imports that were applied.',
        'Previews prepared in the period, whatever the cohort.',
      ),
      card(
        'staffed_shifts',
        'Shifts filled',
        rate(offered.filter(isCovered).length, offered.length),
        'Confirmed shifts among those offered.',
        'Offers made in the period.',
      ),
    ],
    populations: {
      label: 'Counted now, whatever the period.',
      testAccounts: accepted.filter(({ testAccount }) => testAccount).length,
      acceptedNonTestAccounts: accepted.filter(({ testAccount }) => !testAccount).length,
      activeOptInInCohort: members.filter(({ id }) => town.measurementChoices.get(id)?.enabled).length,
      publicShows: [...town.shows.values()].filter(({ publication }) => publication === 'published').length,
      knownImportedShows: importedShowCount(town),
      otherOrUnknownShowOrigin: town.shows.size - importedShowCount(town),
      ...paidOrdersOf(town),
    },
    breakdowns: {
      discoveryBySurface: tally(searches.map(({ surface }) => ({ surface }))).map(({ row: { surface }, count }) => {
        const held = searches.filter((search) => search.surface === surface);
        return { surface, started: count, opened: among(opened, held), completed: among(ticketed, held) };
      }),
      importStates: tally(imports.map(({ state }) => ({ state }))).map(({ row, count }) => ({ ...row, count })),
      contributionTypes: [
        { type: 'Post', count: posts },
        { type: 'Confirmed attendance', count: attendances },
      ].filter(({ count }) => count),
      corrections: tally(corrected.map(({ kind }) => ({ kind }))).map(({ row: { kind }, count }) => ({
        kind,
        resolved: count,
        medianHours: median(corrected.flatMap((one) => (one.kind === kind ? one.hours : []))),
      })),
      boundary: {
        checks: visits.length,
        items: visits.filter(({ sceneId }) => sceneId).length,
        unknown: visits.filter(({ sceneId }) => !sceneId).length,
      },
    },
    feedback: {
      notice: 'The latest answer of each member for each page.',
      helpful,
      responses: answers.length,
      breakdown: tally(answers.map(({ surface, outcome, reason }) => ({ surface, outcome, reason }))).map(
        ({ row, count }) => ({ ...row, responses: count }),
      ),
    },
  };
};
