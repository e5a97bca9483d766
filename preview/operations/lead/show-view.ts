/** One show on the Lead Desk. A panel that the reader cannot open comes empty. */

import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { crewNoteAudiences } from '../../../site/operations/shared/audiences.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { LeadPanel, LeadSchedule, LeadShowView, LeadStaffingRow } from '../../../site/records/lead-records.ts';
import type { ShowFacts } from '../../../site/records/operations-records.ts';
import { confirmedArtists } from '../../booking/packets.ts';
import { personOf } from '../../crew/crew-members.ts';
import { isCompleted } from '../../money/completion.ts';
import { briefStates } from '../../money/preparation/briefs.ts';
import { documentsSharedWith } from '../../pages/band-workspace.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { isOpenWork, tasksOn } from '../../production/tasks/tasks.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { mediaOnShow } from '../../specialist/media-work.ts';
import { bookingHref, bookingOfSlot, holdsSlot } from '../../specialist/vendors/bookings.ts';
import { allows } from '../../staffing/shifts/moves.ts';
import {
  fellThrough,
  isCovered,
  isForThisNight,
  isOff,
  openProposal,
  type Shift,
  shiftsOn,
} from '../../staffing/shifts/shifts.ts';
import { doorReadinessOf } from '../../staffing/shifts/views.ts';
import { isMeantFor, noticesOn } from '../day/day-notices.ts';
import { cuesNow, progressOf, takesProgress } from '../day/progress.ts';
import { partnerState } from '../partners.ts';
import { attentionOf } from './attention.ts';
import { departments, onDutyLead, qualifiedLeads, type ShowOnDesk, seesRole, supervisorsOf } from './command.ts';
import { commandView } from './handoffs.ts';
import { isOver } from './issues.ts';
import { named, teamOf } from './team.ts';

/**
 * Decides which panels this reader may open. The keys keep their written order, so the order of
 * the record is also the order of the returned list. leadShowView picks the current panel from
 * this list alone, so a panel left out here cannot be asked for by name.
 */
export const panelsOf = ({ town, account, show, lead }: ShowOnDesk): LeadPanel[] => {
  const { full } = lead;
  // A full lead passes for any key. Everybody else needs at least one of the named departments.
  const supervises = (...keys: string[]) => full || keys.some((key) => lead.departments.includes(key));
  const hasCrew = full || lead.staffing || lead.departments.length > 0;
  // The Record type demands an entry for each LeadPanel, so a new panel does not compile until
  // somebody decides who opens it. The handoff panel also opens for a qualified lead without full
  // rights, since such a person may be the one who takes over.
  const opens: Record<LeadPanel, boolean> = {
    day: true,
    attention: hasCrew,
    staffing: hasCrew,
    schedule: true,
    artists: supervises('production'),
    vendors: supervises('crew'),
    media: supervises('media'),
    closeout: full,
    handoff: full || qualifiedLeads(town, show.id).some(({ id }) => id === account.id),
    supervisors: full,
  };
  return (Object.keys(opens) as LeadPanel[]).filter((key) => opens[key]);
};

/**
 * A show that is off reads as cancelled whatever status its record holds. A record without a
 * status gives an empty string.
 */
export const statusOfShow = (town: Town, show: ShowOnDesk['show']): string =>
  isOff(town, show.id) ? 'cancelled' : (show.status ?? '');

/** Changed terms never count as confirmed. */
export const isConfirmed = (town: Town, shift: Shift): boolean =>
  isCovered(shift) && isForThisNight(town, shift) && !openProposal(town, shift);

/** Places that are taken, asked for or open, within the reader's scope. */
export const placesOn = (desk: ShowOnDesk): Shift[] =>
  shiftsOn(desk.town, desk.show.id)
    .filter((shift) => !fellThrough(shift) && seesRole(desk, shift.terms.role))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt));

/**
 * The row carries both the stored status and the stricter confirmed flag, and the two can differ:
 * a shift with an open proposal may still have the status confirmed while the flag is false.
 * Confirming needs the reader's own sourceStaffing right as well as a shift that allows the move.
 */
const staffingRow = ({ town, lead }: ShowOnDesk, shift: Shift): LeadStaffingRow => {
  const { id, revision, status, account, arrivedAt } = shift;
  const { role, date, call, out, timeZone, location, startsAt, endsAt } = shift.terms;
  return {
    id,
    revision,
    role,
    status,
    date,
    call,
    out,
    timeZone,
    location,
    ...(arrivedAt && { arrivedAt }),
    owner: named(town, account),
    pending: Boolean(openProposal(town, shift)),
    confirmed: isConfirmed(town, shift),
    doorReadiness: doorReadinessOf(town, shift),
    canConfirm: lead.sourceStaffing && allows(town, shift, 'confirm'),
    // An arrival cannot be logged for work that is done or called off.
    interval: allows(town, shift, 'arrive') ? [Date.parse(startsAt), Date.parse(endsAt)] : undefined,
  };
};

/**
 * The revision is that of the production, not of the show. Progress is cut down to step and
 * status, so other fields of a progress row do not reach the view.
 */
const scheduleOf = ({ town, show, production }: ShowOnDesk): LeadSchedule => ({
  entries: runOfShowOf(town, show.id),
  revision: production.revision,
  canProgress: takesProgress(town, show),
  timing: cuesNow(town, show),
  progress: progressOf(town, show.id).map(({ step, status }) => ({ step, status })),
});

const contactsOf = ({ town, show, production }: ShowOnDesk): LeadShowView['contacts'] => {
  // When personOf finds nobody, the row stays with its label and no person, so the reader sees
  // that the place is empty. Only the name and username are copied from the person found.
  const contact = (label: string, id?: string) => {
    const person = personOf(town, id);
    return { label, person: person && { name: person.name, username: person.username } };
  };
  // Unlike a single contact, a position without holders adds no row at all, and one with two
  // holders adds two rows under the same label.
  const holders = (label: string, position: string) =>
    (production.positions[position] ?? []).map((id) => contact(label, id));
  return [
    contact('Production owner', production.lead),
    contact('On-duty lead', onDutyLead(town, show.id)),
    ...production.team.map((id) => contact('Co-promoter', id)),
    ...[
      holders('Technical lead', 'technical'),
      holders('Staffing', 'staffing'),
      holders('Vendor coordinator', 'vendors'),
    ].flat(),
    ...supervisorsOf(town, show.id).map(({ account, department }) =>
      contact(`${departments[department]?.label} supervisor`, account),
    ),
    { label: 'Venue', value: show.venue },
  ];
};

/**
 * The facts that a change is compared on, with the words shown for them. A change that touches
 * none of these still gets its row, but with an empty list of fields.
 */
const reviewedFields: [keyof ShowFacts, string][] = [
  ['date', 'date'],
  ['time', 'start time'],
  ['doorsTime', 'doors time'],
  ['venue', 'venue'],
  ['lineup', 'lineup'],
];

/**
 * A full lead sees changes of every status, others only those that were applied. The filter makes
 * a new array, so reversing it leaves the stored order alone. A change that moves the start from
 * 20:00 to 21:00 and keeps the rest gives the single field “start time”.
 */
const changesOf = ({ town, show, lead }: ShowOnDesk): LeadShowView['changes'] =>
  rowsOn(town.showChanges, show.id)
    .filter(({ status }) => lead.full || status === 'applied')
    .reverse()
    .map(({ status, appliedAt, created = '', old, next }) => ({
      status,
      at: appliedAt ?? created,
      fields: reviewedFields.flatMap(([key, label]) => (old[key] === next[key] ? [] : label)),
    }));

/**
 * Only open notices are shown. A reader without full rights sees one if its audience is among
 * those of their role, or if it is meant for them personally; either is enough.
 */
const notesOf = ({ town, account, show, lead }: ShowOnDesk): LeadShowView['notes'] =>
  noticesOn(town, show.id)
    .filter(({ status }) => status === 'open')
    .filter((note) => lead.full || crewNoteAudiences(lead).includes(note.audience) || isMeantFor(town, account, note))
    .map(({ title, audience, message, by, at }) => ({ title, audience, message, at, by: named(town, by) }));

/**
 * Documents are matched to artists by id. The link keeps the kind as stored, while the label shows
 * it with its first hyphen turned into a space.
 */
const artistsOf = ({ town, show }: ShowOnDesk): LeadShowView['artists'] =>
  confirmedArtists(town, show).map(({ id, name }) => ({
    name,
    href: id && path`#/band/${id}`,
    documents: documentsSharedWith(town, show)
      .filter(({ artistId }) => artistId === id)
      .map(({ kind, name }) => ({
        name,
        kind: kind.replace('-', ' '),
        href: path`/workspace/lead/${show.id}/documents/${id}/${kind}`,
      })),
  }));

/**
 * The space is shown only while the offer still holds its slot, because a spot left on the record
 * may no longer belong to this vendor. Without manage or vendor rights the link is an empty
 * string, and the row itself stays.
 */
const vendorsOf = ({ town, show, rights }: ShowOnDesk): LeadShowView['vendors'] =>
  rowsOn(town.partners, show.id)
    .filter(({ type }) => type === 'vendor')
    .map((vendor) => ({
      name: vendor.title,
      state: partnerState(town, vendor),
      ...(holdsSlot(town, vendor) && vendor.setup?.spot && { space: vendor.setup.spot }),
      ...(vendor.arrivedAt && { arrivedAt: vendor.arrivedAt }),
      href: rights.manage || rights.vendor ? bookingHref(bookingOfSlot(town, vendor)) : '',
    }));

/**
 * Decisions and tasks of an optional phase are left out. Everybody who gets the list sees title,
 * status and owner, but only a manager or the assignee gets a link to the task.
 */
export const mediaOf = ({ town, account, show, rights }: ShowAtWork): LeadShowView['media'] =>
  tasksOn(town, show.id)
    .filter(({ kind, optionalPhase }) => kind !== 'decision' && !optionalPhase)
    .map(({ id, title, status, assignee, due }) => ({
      title,
      status,
      owner: named(town, assignee),
      ...(due && { due }),
      ...((rights.manage || assignee === account.id) && { href: assignmentPath(id) }),
    }));

/**
 * This part goes into the view whichever panel is open, so the limits are applied here field by
 * field. For a reader without full rights, an empty status and a count of 0 mean that the facts
 * are withheld, not that no work is left. For a full lead, a show without a closeout row reads
 * “not started”.
 */
const closeoutOf = (desk: ShowOnDesk): LeadShowView['closeout'] => {
  const { town, show, rights, lead } = desk;
  return {
    happened: isCompleted(show),
    datePassed: isOver(desk),
    status: lead.full ? (rowsOn(town.closeouts, show.id)[0]?.status ?? 'not started') : '',
    unfinishedWork: lead.full ? tasksOn(town, show.id).filter(isOpenWork).length : 0,
    href: rights.manage ? path`#/work/closeout/show/${show.id}` : '',
    canFinance: rights.financial,
  };
};

/**
 * A role without a brief keeps its row, with brief false and version 0.
 */
const briefsOf = ({ town, show }: ShowOnDesk): LeadShowView['briefs'] =>
  briefStates(town, show).map(({ role, brief, stale, waiting }) => ({
    role,
    brief: brief !== null,
    version: brief?.version ?? 0,
    stale,
    waiting,
  }));

/** Contains no current time, so it stays equal until a record changes or a planned time passes. */
export const leadShowView = (desk: ShowOnDesk, asked: Record<string, string>): LeadShowView => {
  const { town, show, production, lead } = desk;
  const { id, title, date, venue = '', timeZone = sceneZone } = show;
  const panels = panelsOf(desk);
  // An unknown panel, or one that this reader may not open, falls back to the day panel without an
  // error.
  const panel = panels.find((key) => key === asked.panel) ?? 'day';
  // The function for a panel runs only when that panel is the current one, so the others cost no
  // work and their rows are not sent.
  const within = <Row>(key: LeadPanel, rows: (desk: ShowOnDesk) => Row[]): Row[] => (panel === key ? rows(desk) : []);
  // The schedule, closeout, briefs and staffing are filled for every panel, so their own functions
  // must keep to the reader's scope: placesOn, for one, drops the roles that the reader may not
  // see. The asked filters reach attentionOf only on its own panel, and keys written after its
  // spread win over equal ones from it.
  const view: LeadShowView = {
    event: {
      title,
      date,
      venue,
      timeZone,
      status: statusOfShow(town, show),
      productionOwner: named(town, production.lead),
    },
    rights: lead,
    panels,
    panel,
    members: lead.full ? teamOf(desk) : [],
    departments: Object.fromEntries(Object.entries(departments).map(([key, { label }]) => [key, label])),
    command: commandView(town, id, panel === 'handoff'),
    ...attentionOf(desk, panel === 'attention' ? asked : {}),
    schedule: scheduleOf(desk),
    closeout: closeoutOf(desk),
    briefs: briefsOf(desk),
    staffing: placesOn(desk).map((shift) => staffingRow(desk, shift)),
    contacts: within('day', contactsOf),
    changes: within('day', changesOf),
    notes: within('day', notesOf),
    artists: within('artists', artistsOf),
    vendors: within('vendors', vendorsOf),
    media: within('media', (work) => [...mediaOf(work), ...mediaOnShow(work)]),
    supervisors: within('supervisors', () => supervisorsOf(town, id)).map(({ account, department }) => ({
      person: named(town, account),
      action: `show.supervise.${department}`,
    })),
  };
  // The digest is taken before basis is added, so it covers the content alone. Two views with the
  // same content get the same basis, which lets a reader tell whether anything changed.
  return { ...view, basis: digest(view) };
};
