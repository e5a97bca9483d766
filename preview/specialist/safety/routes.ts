/** The paths of Security & care. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { SafetyShift, SafetyShowList, SafetyShowView } from '../../../site/records/safety-records.ts';
import type { Account } from '../../account/people.ts';
import { personOf } from '../../crew/crew-members.ts';
import { hasPartInDay } from '../../operations/day/day-view.ts';
import { producersOf } from '../../production/productions.ts';
import { checkRow, rowsOn, type Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import { runsShow, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { chosen, matches, pageFrom } from '../../staff/paging.ts';
import type { Shift } from '../../staffing/shifts/shifts.ts';
import { confirmedShifts, eventFacts, namedPerson, showNamed } from '../desk-facts.ts';
import { acknowledgeBrief, basisOf, briefFields, briefOf, saveDetail } from './briefs.ts';
import {
  attachEvidence,
  mayReview,
  reads,
  reportView,
  reviewSteps,
  reviews,
  saveReport,
  visibility,
} from './reports.ts';

/**
 * Answers the requests for the list of shows, the page of one show, its evidence files, and the
 * changes to briefs and reports. Requests about one show go through atShow, which settles who is
 * calling, what they may do and which reports they can read. Changes are wrapped by write, which
 * runs the work once for each request id and answers with its result or an empty object. The list
 * spans many shows, so it applies the same reading rule to reports itself.
 */
const shiftOf = ({ id, terms: { role, date, call, out, location, briefing } }: Shift): SafetyShift => ({
  id,
  role,
  date,
  call,
  out,
  location: location || undefined,
  briefing: briefing || undefined,
});

/**
 * The page of a show uses this for those who run it, and shows everybody else their confirmed
 * shifts in any role.
 */
const securityShifts = (town: Town, account: Account, show?: string): Shift[] =>
  confirmedShifts(town, account, show).filter(({ terms }) => terms.role === 'security');

/** People with a part in the show's day can report. Those who no longer have one still read their own reports. */
const atShow = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const show = showNamed(town, call.req.param('id'));
  const manage = runsShow(town, account, show.id);
  const isThere = hasPartInDay({ town, account, show, rights: showRights(town, account, show.id) });
  // Decides about starting a report and about the brief. Somebody who comes in only through an old
  // report has false here, gets no brief fields and cannot acknowledge the brief.
  const canReport = isThere || confirmedShifts(town, account, show.id).length > 0;
  const reports = rowsOn(town.safetyReports, show.id).filter((report) => reads(town, account, report));
  if (!canReport && !reports.length) refuse(403, 'Confirmed work on this show, or leading it, opens this page.');
  // Searches only the reports that the caller can read, so somebody else's report gives the same
  // answer as an unknown id. It is a function because paths without a report must not end in this
  // refusal.
  const named = () =>
    reports.find(({ id }) => id === call.req.param('report')) ??
    refuse(404, 'This report is not available to your account.');
  return { town, account, show, manage, canReport, reports, named };
};

const viewOf = (call: Call): SafetyShowView => {
  const { town, account, show, manage, canReport, reports } = atShow(call);
  const q = call.req.query('q') ?? '';
  const filter = chosen(call, 'status', ['', 'draft', 'submitted', 'acknowledged', 'resolved']);
  const wanted = call.req.query('report');
  // The report named in the address goes to the top and the others follow from newest to oldest.
  // The filter and the search still apply to it, and the search also matches the report's id.
  const listed = reports
    .filter(({ id, status, location, body }) => (!filter || status === filter) && matches(q, id, location, body))
    .sort(
      (one, other) =>
        Number(other.id === wanted) - Number(one.id === wanted) || other.created.localeCompare(one.created),
    );
  const { items, page, more } = pageFrom(call, listed, 20);
  const brief = briefOf(town, show.id);
  const { id: _id, ...event } = eventFacts(town, show);
  // The page sends this back when the reader confirms. The tick below compares it with the digest
  // stored for the account, so it disappears when the brief changes.
  const basis = basisOf(town, show);
  // The show's producers first, the caller last.
  const reviewers = [...new Set([...producersOf(town, show.id), ...town.accounts.keys()])]
    .filter((id) => mayReview(town, id, show.id))
    .sort((one, other) => Number(one === account.id) - Number(other === account.id));
  return {
    manage,
    canReport,
    basis,
    event,
    visibility,
    q,
    filter,
    page,
    hasMore: more,
    total: listed.length,
    shifts: (manage ? securityShifts : confirmedShifts)(town, account, show.id).map(shiftOf),
    lead: namedPerson(town, town.productions.get(show.id)?.lead),
    fields: canReport ? briefFields(town, show) : [],
    acknowledged: brief.read[account.id] === basis,
    revision: brief.revision,
    urgent:
      'If somebody is in immediate danger, call the emergency services first. Nobody watches this page in real time.',
    reviewers: reviewers.flatMap((id) => personOf(town, id) ?? []),
    canModerate: manage,
    reports: items.map((report) => reportView(town, account, report)),
  };
};

const listOf = (call: Call): SafetyShowList => {
  const { town } = call.var;
  const account = member(call);
  const q = call.req.query('q') ?? '';
  const shifts = securityShifts(town, account);
  // A show can qualify through a shift, through producing it and through a report; the set keeps
  // it from being listed twice. The report part keeps old reports reachable for people whose work
  // on the show has ended.
  const ids = new Set([
    ...shifts.map(({ show }) => show),
    ...[...town.productions.keys()].filter((id) => producersOf(town, id).includes(account.id)),
    ...[...town.safetyReports.values()].filter((report) => reads(town, account, report)).map(({ show }) => show),
  ]);
  const since = town.clock.day(-1);
  // Merged shows are left out. Undated ones sort as '9', which puts them behind dates that begin
  // with a year such as 2000.
  const shows = [...ids]
    .flatMap((id) => town.shows.get(id) ?? [])
    .filter(({ title, venue, mergedInto }) => !mergedInto && matches(q, title, venue))
    .sort((one, other) => (one.date || '9').localeCompare(other.date || '9'));
  // A show of yesterday still counts as current, and an undated one is never past.
  const isPast = ({ date }: { date: string }) => date !== '' && date < since;
  // Current shows come first from the earliest on, then past ones from the latest back. If the
  // limit is day 7, shows on days 3, 5, 8 and 9 are listed as 8, 9, 5, 3. Paging follows the
  // ordering, so past shows fill the last pages.
  const { items, page, more } = pageFrom(
    call,
    [...shows.filter((show) => !isPast(show)), ...shows.filter(isPast).reverse()],
    20,
  );
  return {
    q,
    page,
    hasMore: more,
    items: items.map((show) => ({
      title: show.title,
      date: show.date,
      venue: show.venue ?? '',
      href: path`#/work/safety/show/${show.id}`,
      shifts: shifts
        .filter((shift) => shift.show === show.id)
        .map(({ terms: { call, out, location } }) => ({ call, out, location: location || undefined })),
    })),
  };
};

const write =
  (work: (at: ReturnType<typeof atShow>, sent: Sent, call: Call) => object | undefined) => async (call: Call) => {
    // Read before once is called, because the body holds the request id that a repeat is
    // recognised by.
    const sent = await body(call);
    // `atShow` checks access inside `once`: after a report is passed on, its sender may not see it, but a repeat must
    // still be answered.
    return call.json(
      await once(call.var.town, member(call), sent.requestId, () => work(atShow(call), sent, call) ?? {}),
    );
  };

/**
 * Serves both report paths: without a report in the path it starts a new one, with one it changes
 * that draft.
 */
const saving = write(({ town, account, show, canReport, named }, sent, call) => {
  const before = call.req.param('report') ? named() : undefined;
  // Asked for new reports only. Somebody whose work on the show has ended can still finish a
  // draft, and saveReport checks that it is theirs.
  if (!before && !canReport) refuse(403, 'Confirmed work on this show is needed to start a report.');
  return { status: saveReport(town, show.id, account.id, sent, before).status };
});

const one = '/workspace/safety/show/:id';

export const routes = new Hono<Env>()
  .get('/workspace/safety', (call) => call.json(listOf(call)))
  .get(one, (call) => call.json(viewOf(call)))
  .get(`${one}/report/:report/file/:file`, async (call) => {
    // Looks for the file inside a report that the caller can read, so the id of a file from
    // another report is not found here.
    const file = atShow(call)
      .named()
      .files.find(({ id }) => id === call.req.param('file'));
    return call.json(await privateFileAnswer(call.var.town, file?.id ?? ''));
  })
  .post(
    `${one}/brief`,
    write(
      ({ town, show, manage }, sent) =>
        void (manage ? saveDetail(town, show, sent) : refuse(403, 'Only those who lead the show edit its brief.')),
    ),
  )
  .post(
    `${one}/ack`,
    write(
      ({ town, show, account, canReport }, sent) =>
        void (canReport ? acknowledgeBrief(town, show, account.id, sent) : refuse(403, 'This brief is not open to u.')),
    ),
  )
  .post(`${one}/report`, saving)
  .post(`${one}/report/:report`, saving)
  .post(
    `${one}/report/:report/:step`,
    write(({ town, account, named }, sent, call) => {
      const report = named();
      const step = call.req.param('step') ?? '';
      // Handled before the review check, because evidence comes from the reporter, who never
      // reviews their own report. attachEvidence checks the reporter, the draft status and the
      // revision itself.
      if (step === 'attachment') return void attachEvidence(town, report, account.id, sent);
      // Accepts only names that the table itself defines. Names that every object inherits, such
      // as toString, would otherwise pass as steps.
      if (!Object.hasOwn(reviewSteps, step)) refuse(404, 'There is no such action.');
      if (!reviews(town, account, report)) refuse(403, 'U do not review this report.');
      // The review steps do not compare revisions themselves, so a request from an outdated page
      // has to be stopped here.
      checkRow(report, sent);
      reviewSteps[step]?.(town, report, account.id, sent);
      // After a handoff the sender may no longer be able to open the report, so its new status
      // comes with the answer.
      return step === 'handoff' ? { status: report.status } : undefined;
    }),
  );
