/**
 * Private reports of problems at a show. Reports about a band affect its score at once, those about crew after review.
 */
import { path } from '../../site/kit/answers.ts';
import { incidentCategories, incidentImpacts, incidentStates } from '../../site/money/shared/incident-choices.ts';
import type { IncidentData, IncidentReport, ShowIncidents } from '../../site/records/night-records.ts';
import { type Account, isHere } from '../account/people.ts';
import { toolRoutes } from '../cities/tool-routes.ts';
import { crewPeople, personName, personOf } from '../crew/crew-members.ts';
import { holdersOf, tellPeople } from '../operations/desk-news.ts';
import { producersOf, type ShowAtWork, workOn } from '../production/productions.ts';
import {
  changeRow,
  checkRow,
  fieldsFrom,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import { showRights } from '../server/rights.ts';
import { audit } from '../staff/audit.ts';
import { isCovered, isHeld, shiftsOn } from '../staffing/shifts/shifts.ts';

/**
 * Follow-ups hand only `data` to `changeRow`, so `by` keeps naming the first author, who can go on
 * reading a report that is not sensitive.
 */
export interface Incident extends ShowRow {
  /** Who reported it. */
  by: string;
  data: IncidentData;
}

/**
 * Each call builds a new map, so two callers do not share reports.
 */
export const stores = () => ({ incidents: new Map<string, Incident>() });

/** The data of a new report, without any follow-up. */
export const newIncident = (given: Partial<IncidentData> & Pick<IncidentData, 'day' | 'title'>): IncidentData => ({
  category: 'operations',
  time: '20:00',
  bandId: '',
  staffId: '',
  impact: '',
  communicated: false,
  notice: null,
  body: '',
  immediate: '',
  sensitive: false,
  status: 'open',
  assignee: '',
  due: '',
  followup: '',
  scoreVoided: false,
  staffScoreApproved: false,
  ...given,
});

/**
 * Restricted reports are only for administrators and the lead. Of the others, crew see those they wrote or follow up.
 */
const incidentsFor = ({ town, account, show, rights }: ShowAtWork): Incident[] =>
  rowsOn(town.incidents, show.id).filter(({ by, data }) =>
    data.sensitive ? rights.financial : rights.manage || [by, data.assignee].includes(account.id),
  );

/**
 * This decides about saving only. Callers pass rows from `incidentsFor`, which has already left
 * out what the member may not read. An author who is neither producer nor owner reads the report
 * but cannot change it.
 */
const mayEdit = ({ account, rights }: ShowAtWork, { data }: Incident): boolean =>
  rights.manage || data.assignee === account.id;

/** The bands on the bill, and confirmed ones that are not announced yet. */
const bandsOf = ({ town, show }: ShowAtWork): ShowIncidents['bands'] => {
  const confirmed = rowsOn(town.offers, show.id).flatMap(({ status, artistId = '' }) =>
    status === 'confirmed' ? artistId : [],
  );
  // The set lists a band once when it is both on the bill and confirmed, with the bill's order
  // first. Ids without a stored band are dropped.
  return [...new Set([...show.artistIds, ...confirmed])].flatMap((id) => {
    const band = town.bands.get(id);
    return band ? { id, name: band.name } : [];
  });
};

/**
 * The page offers this list and `reportIncident` checks against it, so a change here affects both.
 * A producer who also holds a shift appears once.
 */
const staffOf = ({ town, show }: ShowAtWork): ShowIncidents['staff'] => {
  const shifts = shiftsOn(town, show.id).filter((shift) => isHeld(shift) || isCovered(shift));
  return [...new Set([...producersOf(town, show.id), ...shifts.map(({ account }) => account)])].flatMap((id) => {
    const person = personOf(town, id);
    return person ? { id: person.id, name: person.name } : [];
  });
};

/** The people who can be given a report: only those who may open it. */
const ownersFor = ({ town, show }: ShowAtWork, sensitive: boolean): string[] => {
  // Producers can be crew as well, so the set keeps each of them from being offered twice.
  const near = new Set([...producersOf(town, show.id), ...crewPeople(town).map(({ id }) => id)]);
  return [...near].filter((id) => {
    const account = town.accounts.get(id) as Account;
    return isHere(account) && showRights(town, account, show.id)[sensitive ? 'financial' : 'day'];
  });
};

const hrefOf = (show: string): string => path`#/staff-show/${show}/incidents`;

/**
 * Anything but the boolean counts as no: the text "true", 1 and a missing value all give false.
 */
const flag = (sent: unknown): boolean => sent === true;

/**
 * Status, owner and the score decisions have no reader here. A new report takes them from the
 * defaults in `newIncident`, such as `open`.
 */
const reportFields = {
  category: read.choice(incidentCategories, 'Choose a category.'),
  day: read.needed(read.day, 'Enter the incident date.'),
  time: read.needed(read.time, 'Enter the time of the incident.'),
  bandId: read.line,
  staffId: read.line,
  communicated: flag,
  notice: read.count,
  sensitive: flag,
  // Empty is allowed at this point, as a report need not name anybody. Any other value must be one
  // of the known impacts.
  impact: (sent: unknown) =>
    sent ? read.choice(Object.keys(incidentImpacts) as IncidentData['impact'][], 'Choose a severity.')(sent) : '',
  title: read.needed(read.line, 'Enter a summary.'),
  body: read.upTo(4000),
  immediate: read.upTo(2000),
};

/**
 * The checks come before the notices and the save, so a refused report tells nobody and leaves no
 * row.
 */
export const reportIncident = (work: ShowAtWork, sent: Sent): Incident => {
  const { town, account, show, production } = work;
  const data = newIncident(fieldsFrom(sent, reportFields));
  const { bandId, staffId, sensitive } = data;
  // Today itself passes; only a later day is refused.
  if (data.day > town.clock.day()) refuse(400, 'An incident is reported once it has happened, not before.');
  if (bandId && !bandsOf(work).some(({ id }) => id === bandId)) refuse(400, 'Choose a band on this bill.');
  if (staffId && !staffOf(work).some(({ id }) => id === staffId)) refuse(400, 'Choose staff on this show.');
  // An impact is required as soon as a band or a person is named. Without either it may stay
  // empty.
  if ((bandId || staffId) && !data.impact) refuse(400, 'Choose the impact under “Reliability (optional)”.');
  // Sensitivity is tested first: a sensitive report that names staff goes to administrators, not
  // to operations leads. The show's lead is told in each case.
  const reviewers = sensitive ? holdersOf(town, 'admin') : staffId ? holdersOf(town, 'operations_lead') : [];
  // A notice never says what happened.
  tellPeople(work, [production.lead, ...reviewers], 'an incident was reported', hrefOf(show.id));
  return saveRow(town.incidents, show.id, undefined, { by: account.id, data });
};

const followUpFields = {
  status: read.choice(incidentStates, 'Choose a status.'),
  assignee: read.line,
  due: read.day,
  followup: read.upTo(2400),
  scoreVoided: flag,
  staffScoreApproved: flag,
};

/** The changes of a reliability score that a follow-up makes, as texts for the audit. */
const scoringOf = ({ account, rights }: ShowAtWork, was: IncidentData, now: IncidentData): string[] => {
  // Only a changed decision needs the right to make it. An owner without that right can therefore
  // save a status while sending the score fields back as they were.
  const band = now.scoreVoided !== was.scoreVoided;
  const staff = now.staffScoreApproved !== was.staffScoreApproved;
  if (band && !(rights.manage && was.bandId))
    refuse(403, 'Only the people who produce this show decide a band’s score.');
  if (staff && !(rights.global && was.staffId)) refuse(403, 'Operations reviews staff incidents.');
  // This holds even for a member with the global right, which the check before it requires.
  if (staff && was.staffId === account.id) refuse(403, 'Somebody else reviews an incident that names you.');
  // If both decisions change, two texts remain and the caller writes two audit entries. If neither
  // does, the list is empty and nothing is audited.
  return [
    band && `${now.scoreVoided ? 'excluded from' : 'included in'} band reliability`,
    staff && `${now.staffScoreApproved ? 'included in' : 'excluded from'} staff reliability`,
  ].filter((words) => words !== false);
};

export const followUpIncident = (work: ShowAtWork, sent: Sent): Incident => {
  const { town, account, show } = work;
  // Searching only the readable reports gives a hidden one the same 404 as an id that does not
  // exist, so the answer does not reveal it.
  const row = incidentsFor(work).find(({ id }) => id === sent.id) ?? refuse(404, 'This report was not found.');
  if (!mayEdit(work, row)) refuse(403, 'The people who produce this show and the owner of its follow-up save this.');
  checkRow(row, sent);
  // The stored data comes first, so whatever the follow-up fields do not cover, such as the title
  // or the named band, is carried over.
  const data = { ...row.data, ...fieldsFrom(sent, followUpFields, row.data) };
  // An unchanged owner is not checked again. Someone who has since left the show can stay the
  // owner without blocking other changes.
  const isNewOwner = data.assignee !== '' && data.assignee !== row.data.assignee;
  if (isNewOwner && !ownersFor(work, data.sensitive).includes(data.assignee))
    refuse(400, 'Choose an owner who may read this report.');
  if (data.status === 'assigned' && !data.assignee) refuse(400, 'Choose the follow-up owner.');
  if (data.status === 'resolved' && !data.followup) refuse(400, 'Say how it was resolved.');
  // `scoringOf` finishes before the first entry is written, so a refused score decision leaves no
  // audit and no change to the row.
  for (const scored of scoringOf(work, row.data, data))
    audit(town, {
      actor: account,
      action: 'incident.score',
      did: `reviewed an incident of ${show.title}`,
      object: { id: row.id, name: show.title, href: hrefOf(show.id) },
      scene: show.sceneId,
      reason: `It is ${scored}.`,
    });
  // Only a newly chosen owner is told. Saving again with the same owner, or removing the owner,
  // sends nothing.
  if (isNewOwner) tellPeople(work, [data.assignee], 'u were given an incident to follow up', hrefOf(show.id));
  return changeRow(row, { data });
};

const incidentsView = (work: ShowAtWork): ShowIncidents => {
  const { town, show, rights } = work;
  // `reverse` works in place, which does no harm to the records because `incidentsFor` returns a
  // freshly filtered array.
  const seen = incidentsFor(work).reverse();
  const edited = seen.filter((row) => mayEdit(work, row));
  // Both owner lists are worked out once for all records, and only if the member can edit at least
  // one. Otherwise the defaults leave them empty.
  const [crew = [], trusted = []] = edited.length ? [false, true].map((sensitive) => ownersFor(work, sensitive)) : [];
  const nameOf = (id: string) => id && personName(town, id);
  return {
    title: show.title,
    day: show.date,
    bands: bandsOf(work),
    staff: staffOf(work),
    // The list includes current owners who have left the show, so that saving does not remove them unnoticed.
    members: [...new Set([...crew, ...edited.map(({ data }) => data.assignee)])].flatMap(
      (id) => personOf(town, id) ?? [],
    ),
    canReviewStaff: rights.global,
    records: seen.map(
      ({ id, revision, data }): IncidentReport => ({
        id,
        revision,
        data,
        staffName: nameOf(data.staffId),
        assignee: nameOf(data.assignee),
        editable: edited.some((row) => row.id === id),
        canScore: rights.manage,
        assignees: [...new Set([...(data.sensitive ? trusted : crew), data.assignee])].filter(Boolean),
      }),
    ),
  };
};

export const routes = toolRoutes('/show/:id/incidents', {
  open: (call) => workOn(call, 'day'),
  read: incidentsView,
  // The presence of an id decides: with one the request is a follow-up, without one it is a new
  // report.
  write: (work, sent) => (sent.id ? followUpIncident : reportIncident)(work, sent),
});
