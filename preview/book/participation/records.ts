/** The lists of the ledger, a member's own reports, and admissions that staff witnessed. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import type {
  DatePrecision,
  ParticipationList,
  ParticipationRow,
  ParticipationSeen,
} from '../../../site/records/participation-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import type { Account } from '../../account/people.ts';
import { body, type Call, type Env, member, once, oneOf, ownedBy, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { admit } from './admit.ts';
import { isCheckinOpen } from './checkin-codes.ts';
import { addEvidence, contributionTypes, type Evidence, isEntry, unreadEvidence } from './ledger.ts';
import { pageFrom } from './paging.ts';
import {
  attendanceReviewer,
  hasBegun,
  memberFrom,
  optionsFor,
  personOf,
  planRows,
  projectsOf,
  recordAt,
  recordView,
  reviewsAttendance,
  rowOf,
  titleOf,
} from './views.ts';

type Sent = Record<string, unknown>;

/** The format of each precision, and the ending that completes it to a full date. */
const dateForms: Record<DatePrecision, [form: string, rest: string]> = {
  unknown: ['', ''],
  year: ['YYYY', '-01-01'],
  month: ['YYYY-MM', '-01'],
  day: ['YYYY-MM-DD', ''],
};

/**
 * Checks the date in completed form but returns it as typed. With the precision "year", "2016" is
 * completed to 2016-01-01 and must be a valid day, yet "2016" is what the record keeps, next to
 * the precision that says how to read it.
 */
const rememberedDate = (town: Town, sent: Sent): Pick<Evidence, 'observedAt' | 'datePrecision'> => {
  const precisions = Object.keys(dateForms) as DatePrecision[];
  const datePrecision = oneOf(precisions, sent.datePrecision, 'Choose how exact the date is.');
  const observedAt = text(sent.dateApprox, 10);
  const [form, rest] = dateForms[datePrecision];
  if (!form && observedAt) refuse(400, 'Choose how exact this date is, or leave it empty.');
  if (form && !validDay(observedAt + rest)) refuse(400, `Write the date as ${form}.`);
  // Both sides are compared as text, which orders correctly because the completed date has the
  // form YYYY-MM-DD. The current month or year passes, since its first day is not later than
  // today.
  if (observedAt + rest > town.clock.day()) refuse(400, 'A memory cannot be in the future.');
  return { observedAt, datePrecision };
};

/** What a report is about: a listed show, a project, or a show that only the member remembers. */
const subjectOf = (town: Town, sent: Sent): Partial<Evidence> => {
  const eventId = text(sent.eventId);
  const projectId = text(sent.projectId);
  const show = town.shows.get(eventId);
  // An unknown id and a show that has not begun get the same refusal. A report without an event id
  // skips this check and goes on to the project or the typed title.
  if (eventId && !(show && hasBegun(town, show))) refuse(400, 'Choose a show that has taken place.');
  const project =
    projectId &&
    (projectsOf(town).find(({ id }) => id === projectId)?.name ?? refuse(400, 'Choose one of the listed projects.'));
  // The show takes precedence. If a project is sent too, it is kept as the title beside the show,
  // and the date is the show's own, so any date in the form is ignored.
  if (show) return { show: show.id, observedAt: show.date, ...(project && { title: project }) };
  if (project) return { title: project, observedAt: '', datePrecision: 'unknown' };
  const title = text(sent.showTitle, 200) || refuse(400, 'Choose a show or a project, or name the show.');
  return { title, ...rememberedDate(town, sent) };
};

/**
 * Shared by the route and the sample data, so both pass the same checks. All refusals come before
 * addEvidence, and a refused report therefore leaves nothing in the ledger.
 */
export const report = (town: Town, account: string, sent: Sent): Evidence => {
  const type = oneOf(['self_reported', ...contributionTypes] as const, sent.type, 'Choose what u are recording.');
  const subject = subjectOf(town, sent);
  const evidence = text(sent.evidence, 2000) || refuse(400, 'Say what u remember.');
  // Type, show and title together make a duplicate. One member can thus report both "worked" and
  // "volunteered" for the same show, and a rejected record does not stop a new attempt.
  const isKnown = (held: Evidence) =>
    held.type === type && held.show === subject.show && held.title === subject.title && held.status !== 'rejected';
  // Only reports about a listed show are compared. A project alone or a show named by hand can be
  // reported again.
  if (subject.show && ownedBy(town.participation, account).some(isKnown))
    refuse(409, 'This is already in your participation. Open that record to ask for a correction.');
  // A self-report is private and active at once, whereas a contribution starts as pending.
  const [status, source] =
    type === 'self_reported'
      ? (['active', 'Private self-report'] as const)
      : (['pending', 'Submitted contribution'] as const);
  return addEvidence(town, { type, status, source, account, by: account, evidence, ...subject }).record;
};

/**
 * The checks run before admit, because admit is the step that records. The show's check-in must be
 * open, so later claims have to go through a correction.
 */
const recordAdmission = (town: Town, actor: Account, sent: Sent): Evidence => {
  const show = town.shows.get(text(sent.eventId)) ?? refuse(400, 'Choose today’s show.');
  if (!isCheckinOpen(town, show))
    refuse(400, 'Admissions are recorded on the day of the show. Propose a correction instead.');
  // A form that names no member gives undefined here, which stands for an anonymous guest. The
  // comparison with the actor's own id further down can then never match.
  const account = memberFrom(town, text(sent.personId));
  const admission = oneOf(['cash', 'comp', 'paid', 'free'], sent.admission, 'Choose the admission.');
  const evidence = text(sent.evidence, 2000) || refuse(400, 'Say how the admission was confirmed.');
  // Only the boolean true counts; a text such as "true" is refused.
  if (sent.confirmed !== true) refuse(400, 'Confirm that this person was actually admitted.');
  if (account === actor.id) refuse(403, 'Another staff member must record your own admission.');
  const { record, alreadyCheckedIn } = admit(town, { show: show.id, account, admission, evidence, by: actor.id });
  // Refusing here, ahead of the audit, means that a repeated admission leaves no second entry in
  // the staff log.
  if (alreadyCheckedIn) refuse(409, 'This member is already checked in. Re-entry does not add attendance.');
  const object = { id: record.id, name: show.title, href: path`#/work/participation/${record.id}` };
  const did = `recorded the admission of ${personOf(town, account)?.name ?? 'an anonymous guest'} to ${show.title}`;
  audit(town, { actor, action: 'attendance.entry', did, object, reason: `Witnessed admission: ${admission}.` });
  return record;
};

/**
 * Receives every record of one show, not the filtered page, so searching or paging does not change
 * the totals. Members are counted through a set and anonymous entries one by one: three entries of
 * one member and two anonymous ones give 1 + 2 = 3.
 */
const admissionSummary = (records: Evidence[]): NonNullable<ParticipationList['admissionSummary']> => {
  const entries = records.filter(isEntry);
  const memberAdmissions = new Set(entries.flatMap(({ account }) => account ?? [])).size;
  const anonymousAdmissions = entries.filter(({ account }) => !account).length;
  const label = 'Accepted entries at this show, each member once. This is not a count of tickets sold.';
  return { total: memberAdmissions + anonymousAdmissions, memberAdmissions, anonymousAdmissions, label };
};

/**
 * Serves both lists. For staff it starts from the whole ledger, otherwise from the viewer's own
 * records, so asStaff must come from a route that has checked the right.
 */
const listOf = (call: Call, viewer: Account, asStaff: boolean): ParticipationList => {
  const { town } = call.var;
  const { q = '', type, status, eventId, memberId, offset } = call.req.query();
  const records = asStaff ? [...town.participation.values()] : ownedBy(town.participation, viewer.id);
  const changedAt = ({ history }: Evidence) => Date.parse(history.at(-1)?.at ?? '');
  // Reversing first puts the latest added record on top, and because the sort is stable, that
  // order remains among records last changed at the same moment.
  const rows = records
    .reverse()
    .sort((one, other) => changedAt(other) - changedAt(one))
    .map((record) => rowOf(town, record, viewer, asStaff));
  const words = fold(q.trim());
  // Evidence that recordView withholds from a member must not be searchable either, or a match
  // would reveal its words. Plans and saves have ids that the ledger does not hold, so they match
  // by their show and label.
  const textOf = ({ id, event, projectTitle, sourceLabel, person }: ParticipationRow): string =>
    [
      event?.title,
      projectTitle,
      sourceLabel,
      asStaff || !town.participation.get(id)?.inherited ? town.participation.get(id)?.evidence : '',
      person?.name,
      person?.username,
    ].join(' ');
  // Plans and saves follow the sorted records instead of being mixed in by time. An absent filter
  // lets every row pass, and memberId has no effect outside the staff list.
  const found = [...rows, ...(asStaff ? [] : planRows(town, viewer))].filter(
    (row) =>
      (!type || row.type === type) &&
      (!status || row.status === status) &&
      (!eventId || row.eventId === eventId) &&
      (!memberId || !asStaff || row.person?.id === memberId) &&
      (!words || fold(textOf(row)).includes(words)),
  );
  const options = optionsFor(town, viewer, asStaff);
  return {
    // Only the filters of the staff have choices.
    options: { ...options, projects: [], ...(!asStaff && { events: [] }) },
    canImport: asStaff,
    olderHistoryRemaining: false,
    pendingCorrections: [...town.participationCorrections.values()].flatMap(({ id, status, account, record }) => {
      // A correction is left out if its record is gone, if it is already decided, or if it belongs
      // to somebody else and the viewer is not staff.
      const about = town.participation.get(record);
      if (!about || status !== 'pending' || !(asStaff || account === viewer.id)) return [];
      const whose = asStaff ? ` · ${personOf(town, account)?.name ?? 'Anonymous admission'}` : '';
      return { id, title: titleOf(town, about) + whose };
    }),
    ...(asStaff && eventId && { admissionSummary: admissionSummary(records.filter(({ show }) => show === eventId)) }),
    ...pageFrom(found, offset),
  };
};

/**
 * The fixed paths are registered ahead of "/participation/:id". Hono tries handlers in order, so
 * the other way round "staff" and "options" would be taken for record ids.
 */
export const routes = new Hono<Env>()
  .get('/participation', (call) => call.json(listOf(call, member(call), false)))
  .get('/participation/staff', (call) => call.json(listOf(call, attendanceReviewer(call), true)))
  .get('/participation/options', (call) => {
    const { town } = call.var;
    // The mere presence of eventId, even with no value, marks the form for one admission. It
    // demands the review right and narrows the shows to those open for check-in.
    const { staff, eventId } = call.req.query();
    const account = member(call);
    // The import page reports a missing right itself, so only a form for one admission is refused.
    if (eventId !== undefined) attendanceReviewer(call);
    // Asking for the staff options is not enough to get the list of people; the account must hold
    // the right as well.
    const options = optionsFor(town, account, Boolean(staff) && reviewsAttendance(account));
    const open = [...town.shows.values()].filter((show) => isCheckinOpen(town, show)).map(({ id }) => id);
    if (eventId !== undefined) options.events = options.events.filter(({ id }) => open.includes(id));
    return call.json(options);
  })
  .post('/participation/report', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const { id } = await once(town, account, sent.requestId, () => report(town, account.id, sent));
    return call.json({ id } satisfies Made);
  })
  .post('/participation/entry', async (call) => {
    const { town } = call.var;
    const actor = attendanceReviewer(call);
    const sent = await body(call);
    const { id } = await once(town, actor, sent.requestId, () => recordAdmission(town, actor, sent));
    return call.json({ id } satisfies Made);
  })
  .get('/participation/:id', (call) => call.json(recordView(call.var.town, recordAt(call), member(call))))
  .post('/participation/:id/seen', async (call) => {
    const { id } = member(call);
    // A reviewer can reach other members' records through recordAt, which is why the owner is
    // compared again before the mark is cleared.
    const record = recordAt(call);
    // Only the owner's visit counts, and only if the record has not changed since their page was drawn.
    if (record.account === id && (await body(call)).revision === record.revision) record.unread = false;
    // Worked out after the mark is cleared, so the answer already reflects this visit. A visit
    // that cleared nothing still gets the current state.
    return call.json({ unread: unreadEvidence(call.var.town, id) } satisfies ParticipationSeen);
  });
