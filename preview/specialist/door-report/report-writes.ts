/** Reads a door report as its form sends it (dollars and counts as text) and saves it whole. */
import { path } from '../../../site/kit/answers.ts';
import type { DoorReportData, PaidShift, StaffPosition } from '../../../site/records/door-report-records.ts';
import {
  amountLabels,
  costLabels,
  eachOf,
  merchLabels,
  mostRows,
  positionLabels,
  type RowGroup,
  ticketLabels,
} from '../../../site/specialist/shared/door-report-fields.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { isClosedOut } from '../../money/closeouts.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import { read, rowsOn, type Sent, saveRow } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text } from '../../server/http.ts';
import { guaranteesOf, type KeptDoorReport } from './reports.ts';

/**
 * Whatever read.cents leaves null or undefined is saved as 0, so each amount of a saved report is
 * a number that the totals can add. The counts below follow the same rule.
 */
const cents = (sent: unknown): number => read.cents(sent) ?? 0;
const count = (sent: unknown): number => read.count(sent) ?? 0;
const line = (sent: unknown): string => text(sent, 120);
/**
 * Time windows use this stricter reader, while the times of a staff shift go through read.time
 * directly: a draft may hold a shift that has not ended yet.
 */
const windowTime = read.needed(read.time, 'Enter the start and the end of every time window.');

/**
 * An absent share counts as 0. Text that is no number becomes NaN, which fails the comparisons and
 * is refused. Rounding to two decimals and comparing finds finer shares: 12.5 stays 12.5 and
 * passes, while 12.345 changes and is refused.
 */
const percent = (sent: unknown): number => {
  const share = Number(sent ?? 0);
  const isShare = share >= 0 && share <= 100 && Number(share.toFixed(2)) === share;
  return isShare ? share : refuse(400, 'Enter a venue share from 0 to 100 percent, with up to two decimals.');
};

/**
 * Object turns a null row into an empty object, so that reading its fields gives undefined instead
 * of throwing.
 */
const rowsFrom = (sent: Sent, group: RowGroup, before?: DoorReportData): Sent[] => {
  const rows = sent[group];
  if (!Array.isArray(rows)) return refuse(400, 'This report is incomplete. Open it again and save it whole.');
  // A saved list that is longer than the limit can be saved again at its length, but cannot grow.
  // With a limit of 20 and 23 saved rows, 23 pass and 24 are refused.
  const most = Math.max(mostRows[group], before?.[group].length ?? 0);
  return rows.length > most ? refuse(400, `Keep each list of the report to ${most} rows.`) : rows.map(Object);
};

/** Staff who are already on the report can stay there after they have left the crew. */
const shiftsFrom = ({ town }: ShowAtWork, rows: Sent[], before: PaidShift[] = []): PaidShift[] => {
  const crew = new Set(crewPeople(town).map(({ id }) => id));
  return rows.map((row) => {
    const memberId = line(row.memberId);
    // A row with a member id is matched to the saved shifts by that id. A row without one stands
    // for somebody outside the crew, known by the typed name alone.
    const saved = memberId ? before.find((shift) => shift.memberId === memberId) : undefined;
    if (memberId && !saved && !crew.has(memberId)) refuse(400, 'Choose the staff name from the crew.');
    // For a member the typed name is ignored: the current name wins, and the saved one fills in
    // when the person can no longer be found.
    const name = memberId ? (personOf(town, memberId)?.name ?? saved?.name) : line(row.name);
    return {
      role: oneOf(Object.keys(positionLabels) as StaffPosition[], row.role, 'Choose the position of every shift.'),
      memberId,
      name: name || refuse(400, 'Choose the staff name of every shift.'),
      call: read.time(row.call),
      in: read.time(row.in),
      out: read.time(row.out),
      notes: line(row.notes),
    };
  });
};

/**
 * The result is built from known keys, so anything else in the sent form is dropped. Object()
 * around costs and rates lets a missing group read as empty. The first refusal ends the whole
 * save.
 */
const dataFrom = (work: ShowAtWork, sent: Sent, before?: DoorReportData): DoorReportData => ({
  status: oneOf(['draft', 'submitted'], sent.status, 'Save the report as a draft, or submit it.'),
  capacity: count(sent.capacity),
  venuePercent: percent(sent.venuePercent),
  ...eachOf(amountLabels, (key) => cents(sent[key])),
  ...eachOf(ticketLabels, (key) => count(sent[key])),
  costs: eachOf(costLabels, (key) => cents(Object(sent.costs)[key])),
  rates: eachOf(positionLabels, (key) => cents(Object(sent.rates)[key])),
  hourly: rowsFrom(sent, 'hourly', before).map((row) => ({
    start: windowTime(row.start),
    end: windowTime(row.end),
    notes: line(row.notes),
    cash: count(row.cash),
    online: count(row.online),
    tickets: count(row.tickets),
  })),
  staff: shiftsFrom(work, rowsFrom(sent, 'staff', before), before?.staff),
  merch: rowsFrom(sent, 'merch', before).map((row) => ({
    name: line(row.name) || refuse(400, 'Name every merch item.'),
    price: cents(row.price),
    ...eachOf(merchLabels, (key) => count(row[key])),
  })),
  notes: text(read.text(sent.notes), 2000),
});

/** The caller has checked that the show's closeout still allows changes. */
export const keepDoorReport = (work: ShowAtWork, sent: Sent): KeptDoorReport => {
  const { town, account, show, production, rights } = work;
  // Undefined on the first save; the revision then counts as 0 on both sides below.
  const [before] = rowsOn(town.doorReports, show.id);
  const data = dataFrom(work, sent, before?.data);
  const isFinal = data.status === 'submitted';
  if (isFinal && !rights.manage) refuse(403, 'Only the people who produce this show submit its final report.');
  checkRevision(sent.revision ?? 0, before?.revision ?? 0, 'This door report changed since you opened it.');
  const guaranteeMode = oneOf(['automatic', 'manual'], sent.guaranteeMode, 'Say where the guarantee comes from.');
  // The guarantees may have changed since the form was drawn: do not save a total that the sender has not seen.
  if (guaranteeMode === 'automatic' && data.costs.guarantee !== guaranteesOf(town, show.id).total)
    refuse(409, 'The confirmed artist guarantees changed since you opened this report.');

  // Saving a draft over a draft stays silent. Submitting, submitting again and going back to a
  // draft are noted and told to the lead. This comes after the checks above, so a refused save
  // announces nothing.
  if (isFinal || before?.data.status === 'submitted') {
    const news = isFinal ? 'submitted the door report' : 'set the door report back to a draft';
    const told = isFinal ? 'the final door report is in' : 'the door report is a draft again';
    noteActivity(town, show.id, account.id, news);
    tellPeople(work, [production.lead], told, path`#/staff-show/${show.id}/door-report`);
  }
  return saveRow(town.doorReports, show.id, before, { data, guaranteeMode, by: account.id, at: town.clock.stamp() });
};

/**
 * The closeout lock is checked here and not in keepDoorReport, which is how the sample reports can
 * place one under a locked closeout.
 */
export const saveDoorReport = (work: ShowAtWork, sent: Sent): KeptDoorReport =>
  isClosedOut(work.town, work.show.id)
    ? refuse(409, 'Closeout is locked. Reopen closeout to edit the report.')
    : keepDoorReport(work, sent);
