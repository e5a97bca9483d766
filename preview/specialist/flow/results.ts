/** Open reimbursements, past shows side by side, and the changes that are tried because of them. */

import { path } from '../../../site/kit/answers.ts';
import { sceneDayOf } from '../../../site/kit/time/scene-clock.ts';
import { noonOf } from '../../../site/kit/time/show-days.ts';
import { capitalised } from '../../../site/kit/words.ts';
import type {
  ComparedShow,
  ComparisonFilters,
  ComparisonRange,
  Reimbursements,
  ShowComparison,
  ShowLesson,
} from '../../../site/records/flow-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { admissionPrice } from '../../../site/shows/shared/show-price.ts';
import { comparedPeriods, weekdayNames } from '../../../site/specialist/shared/flow-words.ts';
import type { Account } from '../../account/people.ts';
import { promoItemsOn } from '../../booking/promo-items.ts';
import { purchaseReportOf } from '../../booking/promotion/ticket-links.ts';
import { isCompleted } from '../../money/completion.ts';
import { calculate, paidSoFar } from '../../money/line-amounts.ts';
import { tallyOf } from '../../money/night/tally.ts';
import { budgetOf, poolsOf, salesOf } from '../../money/sales.ts';
import { deskHref, tellPeople } from '../../operations/desk-news.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import { producersOf, showAtWork, showsWith } from '../../production/productions.ts';
import { changeRow, namedRow, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { audit } from '../../staff/audit.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { datedShow, written } from './flow-fields.ts';

/**
 * Looks back at past shows in three ways: money still owed to people, a filtered table of figures,
 * and lessons drawn from them. comparisonOf narrows the shows from pastShows by period and
 * filters, then compared gathers the figures for those that remain. writeLesson moves a lesson
 * from 'proposed' to 'applied' to 'reviewed', one step at a time and in that order. Rights shape
 * the results, since money figures stay empty for accounts without the financial right.
 */
interface Lesson extends ShowRow, Omit<ShowLesson['data'], 'eventId'> {
  preset: string;
  /** Title of the phase that the lesson is about. */
  phase: string;
}

export const stores = () => ({ showLessons: new Map<string, Lesson>() });

/** A row's amount is what is still to be paid back. */
export const reimbursementsOf = (town: Town, account: Account): Reimbursements => ({
  rows: showsWith(town, account, 'financial').flatMap(({ id, title }) =>
    rowsOn(town.payLines, id)
      .filter(({ status, terms }) => terms.paymentPurpose === 'reimbursement' && status !== 'paid' && status !== 'void')
      .map((line) => {
        const { payee, due } = line.terms;
        // The amount is worked out against the show's pools and can be empty. An empty or zero
        // amount is passed on as it is; otherwise 80 with 30 already paid leaves 50.
        const { amount } = calculate(line, poolsOf(town, id));
        return {
          payee,
          due,
          amount: amount && amount - paidSoFar(line),
          show: title,
          status: capitalised(line.status),
          href: deskHref(id, `budget/cost-${line.id}`),
        };
      }),
  ),
});

/** Shows that are verified, or public, over and not called off. The latest first. */
const pastShows = (town: Town, account: Account): ShowRecord[] =>
  showsWith(town, account, 'manage')
    .filter(
      (show) =>
        isCompleted(show) ||
        (show.published && isNightOver(show, town.clock.now()) && show.occurrence?.state !== 'postponed'),
    )
    .filter(({ id }) => !isOff(town, id))
    .reverse();

/** Days from the first published post to the show. */
const leadOf = (town: Town, { id, date }: ShowRecord): number | null => {
  // Looks through the history of the show's promo items for moves to a published state. The days
  // sort as text, so the first is the earliest.
  const [first] = promoItemsOn(town, id)
    .flatMap(({ history }) => history.flatMap(({ to, at }) => (/published$/.test(to) ? sceneDayOf(at) : [])))
    .sort();
  // A first post on 2031-05-01 for a show on 2031-05-31 gives 30, and one on the day itself gives
  // 0. Without a post, or with a first post after the show, there is no lead.
  return first && first <= date ? Math.round((Number(noonOf(date)) - Number(noonOf(first))) / 86_400_000) : null;
};

const compared = (town: Town, account: Account, show: ShowRecord): ComparedShow => {
  const { id, title, date, venue = '', genres: tags = [] } = show;
  // Without the financial right on this show both stay undefined, so the projected, attended and
  // presale figures come out as null.
  const [budget, sales] = showRights(town, account, id, []).financial ? [budgetOf(town, id), salesOf(town, id)] : [];
  const outcomes = rowsOn(town.outcomes, id);
  const links = rowsOn(town.promoLinks, id);
  const report = purchaseReportOf(town, id);
  // An empty list gives null and not 0, which keeps "nothing recorded" apart from "recorded as
  // zero". It also spares reduce, which throws on an empty list without a start value.
  const total = (figures: number[]) => (figures.length ? figures.reduce((all, one) => all + one) : null);
  return {
    href: path`#/work/show/${id}`,
    title,
    date,
    venue,
    tags,
    lead: leadOf(town, show),
    projected: budget?.expected ?? null,
    attended: sales?.paidAttendance ?? null,
    presales: sales?.presale ?? null,
    loggedEntries: tallyOf(town, id).admissions || null,
    // Without tracked links, use the outcomes that were typed in at the desk. They have no report range.
    clicks: total((links.length ? links : outcomes).map(({ clicks }) => clicks)),
    purchases: total(report ? Object.values(report.purchases) : outcomes.map(({ purchases }) => purchases)),
    reportRange: report ? [report.start, report.end] : null,
  };
};

/**
 * Serves both as the names read from the query and as the keys of the filters. The Min and Max
 * endings matter, because isWithin builds its keys from a range's name and those endings.
 */
const filterNames = [
  'venue',
  'genre',
  'weekday',
  'capacityMin',
  'capacityMax',
  'priceMin',
  'priceMax',
  'leadMin',
  'leadMax',
];

export const comparisonOf = (town: Town, account: Account, query: Record<string, string>): ShowComparison => {
  // Without a period the last 90 days are compared. The remaining filters are kept as text, and a
  // blank one sets no limit.
  const filters = {
    days: oneOf(Object.keys(comparedPeriods), query.days || '90', 'Choose a review period.'),
    ...Object.fromEntries(filterNames.map((name) => [name, text(query[name], 200)])),
  } as ComparisonFilters;
  const { days, venue, genre, weekday } = filters;
  /** A show without this figure is left out as soon as the range has a limit. */
  const isWithin = (range: ComparisonRange, figure: number | null | undefined): boolean => {
    const least = filters[`${range}Min`];
    const most = filters[`${range}Max`];
    // With no minimum and a maximum of 200, a figure of 150 passes and 250 does not. A blank
    // minimum becomes Number('') = 0, while a blank maximum has to be tested for, since it would
    // otherwise shut out figures above 0.
    return !(least || most) || (figure != null && figure >= Number(least) && (!most || figure <= Number(most)));
  };
  // Kept unfiltered, so the menus of shows, venues and genres still offer their full choice after
  // a filter is set.
  const past = pastShows(town, account);
  const named = (names: string[]) => [...new Set(names)].filter(Boolean).sort();
  // Lessons are limited to shows that the account manages, but not by the period or the other
  // filters.
  const scope = new Set(showsWith(town, account, 'manage').map(({ id }) => id));
  // The weekday sum moves the start of the week to Monday: Sunday is day 0 in JavaScript and
  // becomes (0 + 6) % 7 = 6. A capacity of 0 counts as unknown, so such a show drops out once a
  // capacity limit is set.
  return {
    ...filters,
    admin: isAdministrator(account),
    choices: past.map(datedShow),
    venues: named(past.map((show) => show.venue ?? '')),
    genres: named(past.flatMap((show) => show.genres ?? [])),
    rows: past
      .filter((show) => show.date >= town.clock.day(-Number(days)))
      .filter((show) => (!venue || show.venue === venue) && (!genre || show.genres?.includes(genre)))
      .filter((show) => !weekday || weekdayNames[(noonOf(show.date).getUTCDay() + 6) % 7] === weekday)
      .filter((show) => isWithin('capacity', town.productions.get(show.id)?.capacity || null))
      .filter((show) => isWithin('price', admissionPrice(show).min) && isWithin('lead', leadOf(town, show)))
      .map((show) => compared(town, account, show)),
    lessons: [...town.showLessons.values()]
      .filter(({ show }) => scope.has(show))
      .map(({ id, revision, show: eventId, preset, phase, ...data }) => ({ id, revision, data: { ...data, eventId } })),
  };
};

/**
 * Where the notices and the audit entry of a lesson lead.
 */
const page = '#/work/flow/results';

const administrators = (town: Town): string[] =>
  [...town.accounts.values()].filter(isAdministrator).map(({ id }) => id);

export const writeLesson = (town: Town, account: Account, sent: Sent): { id: string } => {
  const action = oneOf(['propose', 'apply', 'review'], sent.action, 'Choose an action.');
  // Applying a lesson asks for the 'admin' right on the show, while proposing and reviewing ask
  // for 'manage'. The action must be known first, because it decides which right is checked.
  const work = showAtWork(town, account, text(sent.eventId), action === 'apply' ? 'admin' : 'manage');
  const { show } = work;
  if (action === 'propose') {
    // Uses the same list as the comparison, so a show that is off, or is neither completed nor
    // over, cannot have a lesson.
    if (!pastShows(town, account).some(({ id }) => id === show.id)) refuse(400, 'Choose a show that has taken place.');
    const preset = oneOf(['normal', 'night', 'day'], sent.preset, 'Choose a preset.');
    // The phase is chosen by id, but its title is what gets stored, so the lesson keeps the
    // wording it was proposed with.
    const { title: phase } =
      phasePlans.find(({ id }) => id === sent.phase) ?? refuse(400, 'Choose a phase of the guide.');
    const { id } = saveRow(town.showLessons, show.id, undefined, {
      preset,
      phase,
      status: 'proposed',
      result: '',
      title: `${show.title}: ${phase}, ${town.showPresets.get(preset)?.name}`,
      observation: written(sent.observation, 'Say what you noticed.'),
      experiment: written(sent.experiment, 'Say what should change.'),
      metric: text(sent.metric, 500) || refuse(400, 'Say what to measure.'),
    });
    tellPeople(work, administrators(town), 'a change to try is proposed', page);
    return { id };
  }
  // Looked up among the rows of this show, the one whose rights were checked above.
  const lesson = namedRow(town.showLessons, show.id, sent) ?? refuse(400, 'Choose a change to try.');
  // Applying needs 'proposed' and reviewing needs 'applied'. Applying the same lesson twice is
  // refused, as is reviewing one that was not applied.
  if (lesson.status !== (action === 'apply' ? 'proposed' : 'applied'))
    refuse(409, `This change is ${lesson.status} now.`);
  // The result is written here for the first time; until then it is blank. A review sends no
  // notice and leaves no audit entry.
  if (action === 'review')
    changeRow(lesson, { status: 'reviewed', result: written(sent.result, 'Say what later shows showed.') });
  else {
    changeRow(lesson, { status: 'applied' });
    tellPeople(work, producersOf(town, show.id), 'a change to try was applied to its preset', page);
    // The audit entry gives the lesson's own experiment as the reason for the change.
    audit(town, {
      actor: account,
      action: 'production.lesson',
      did: 'applied a change to a show preset',
      reason: lesson.experiment,
      object: { id: `lesson:${lesson.id}`, name: lesson.title, href: page },
    });
  }
  return { id: lesson.id };
};
