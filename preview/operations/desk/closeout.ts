/** What a show still needs before it can be closed, its audit, and the lesson of its pilot. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import type { AgencyRecord, CloseoutException, DeskCloseout } from '../../../site/records/operations-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { personName } from '../../crew/crew-members.ts';
import { type Closeout, changeCloseout, followupRecord, isClosedOut, type Pilot } from '../../money/closeouts.ts';
import { paidSoFar, remainingOf } from '../../money/pay-lines.ts';
import { budgetOf, netRevenue, projectedRevenue, salesOf } from '../../money/sales.ts';
import { isWorkAccepted } from '../../money/worked-shifts.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import {
  changeRow,
  fieldsFrom,
  onlyRow,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isHeld, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { staffDecided } from '../desk-news.ts';

/**
 * Splits a stored row into the envelope of the desk (id, revision, kind) and its data. The show id
 * is dropped, as the desk view is about one show already.
 */
const recordOf = <Row extends ShowRow>(kind: string, row: Row): AgencyRecord<Omit<Row, keyof ShowRow>> => {
  const { id, revision, show, ...data } = row;
  return { id, revision, kind, data };
};

/**
 * Takes `reviews`, `recap` and `history` out first, so they do not travel along in the data of the
 * audit.
 */
const auditRecord = ({ reviews, recap, history, ...audit }: Closeout) => recordOf('closeout', audit);

/**
 * True from the day of the show onwards, counted in the show's own time zone, and not only after
 * its end. A show without a date has not come.
 */
const hasCome = ({ town, show }: ShowAtWork): boolean =>
  Boolean(show.date) && show.date <= town.clock.day(0, show.timeZone);

/**
 * Coverage tasks with an `optionalPhase` are left out, so they neither appear in the desk's
 * coverage list nor hold up the closing.
 */
const coverageOf = (town: Town, show: string) =>
  tasksOn(town, show).filter(({ kind, optionalPhase }) => kind === 'coverage' && !optionalPhase);

/**
 * Everything that still has to be settled, each with the section of the desk and the owner who can
 * do it. `blockersOf` uses only the number, while `deskCloseoutOf` hands over the list.
 */
const exceptionsOf = ({ town, show: { id } }: ShowAtWork): CloseoutException[] => {
  const lead = 'Show lead';
  const admin = 'Administrator';
  const isOn = !isOff(town, id);
  const lines = rowsOn(town.payLines, id).flatMap(({ status, receipt, terms: { payee, paymentPurpose, basis } }) => {
    // A committed line on an unpaid or benefit basis expects no payment, so it is settled. As an
    // estimate or while waiting for approval, the same line still counts.
    const isNoMoney = status === 'committed' && (basis === 'unpaid' || basis === 'benefit');
    if (status === 'paid' || status === 'void' || isNoMoney) return [];
    // A missing receipt goes before the status: a reimbursement that waits for approval first asks
    // the show lead for the receipt, and only with the receipt does it ask the administrator to
    // decide.
    const [label, owner] =
      paymentPurpose === 'reimbursement' && !receipt
        ? [`Attach the receipt of ${payee}`, lead]
        : {
            estimate: [`Settle or void the estimate for ${payee}`, lead],
            approval_requested: [`Decide on the expense for ${payee}`, admin],
            committed: [`Record the payment to ${payee}`, admin],
          }[status];
    return { label: label ?? '', owner: owner ?? '', section: 'budget' };
  });
  // A cancelled show has no shifts to finish and, below, no ticket totals to reconcile. Its pay
  // lines and coverage tasks still count, because money can be owed either way.
  const shifts = shiftsOn(town, id).filter((shift) => isOn && isHeld(shift) && !isWorkAccepted(town, shift));
  return [
    ...(salesOf(town, id) || !isOn
      ? []
      : [{ label: 'Reconcile the ticket totals', section: 'closeout', owner: admin }]),
    ...lines,
    ...shifts.map(({ terms, account }) => ({
      label: `Finish the ${crewRoleName(terms.role)} shift of ${personName(town, account)}`,
      section: 'crew',
      owner: lead,
    })),
    ...coverageOf(town, id)
      .filter((task) => !isFinishedTask(task))
      .map(({ id: taskId, title, assignee }) => ({ label: title, section: 'crew', taskId, owner: assignee || lead })),
  ];
};

/**
 * Reasons against closing, as full sentences that `saveAudit` joins into one refusal. Without an
 * audit, media and credits both count as waiting. The answer `none` blocks nothing, so a show
 * without media or credits can be closed.
 */
const blockersOf = (work: ShowAtWork, audit: Partial<Pick<Closeout, 'media' | 'credits'>> = {}): string[] => {
  const { town, show } = work;
  const { media = 'waiting', credits = 'waiting' } = audit;
  // One exception gives "1 exception is still open.", three give "3 exceptions are still open."
  const count = exceptionsOf(work).length;
  // A show that is off may be closed before its date, since it will not take place.
  return [
    !hasCome(work) && !isOff(town, show.id) && 'The show has not taken place yet.',
    count > 0 && `${count} ${count === 1 ? 'exception is' : 'exceptions are'} still open.`,
    media === 'waiting' && 'Media delivery is not verified.',
    credits === 'waiting' && 'Credits are not verified.',
  ].filter((text) => text !== false);
};

/**
 * Builds the whole closeout view from the stores and changes nothing. Figures that are not known
 * stay `null` instead of 0: `paid`, for example, is `null` without any pay line, but a number as
 * soon as there is one.
 */
export const deskCloseoutOf = (work: ShowAtWork): DeskCloseout => {
  const { town, show } = work;
  const { id } = show;
  const [audit] = rowsOn(town.closeouts, id);
  const [pilot] = rowsOn(town.pilots, id);
  const sales = salesOf(town, id);
  const budget = budgetOf(town, id);
  const net = netRevenue(town, id);
  // Only accepted entries with an account can be counted by person. Two entries of one account
  // give an attendance of 1, as the accounts go through a Set below.
  const entries = [...town.participation.values()].filter(
    (entry) => entry.show === id && entry.account && entry.type === 'verified_entry' && entry.status === 'accepted',
  );
  return {
    verifiedAttendance: hasCome(work) ? new Set(entries.map(({ account }) => account)).size : null,
    sales: sales && recordOf('sales', sales),
    net,
    remaining: remainingOf(town, id),
    blockers: audit?.status === 'closed' ? [] : blockersOf(work, audit),
    coverage: coverageOf(town, id).map(({ id, title, status }) => ({ id, title, status })),
    feedback: rowsOn(town.showFeedback, id).map(({ role, body }) => ({ role, body })),
    item: audit && auditRecord(audit),
    outcomes: rowsOn(town.outcomes, id).map((outcome) => recordOf('outcome', outcome)),
    actions: {
      variance: {
        plannedAttendance: budget?.expected ?? null,
        actualAttendance: sales?.paidAttendance ?? null,
        projectedRevenue: projectedRevenue(town, id),
        actualNet: net,
        budgetCap: budget?.cap ?? null,
        paid: rowsOn(town.payLines, id).reduce<number | null>((sum, line) => (sum ?? 0) + paidSoFar(line), null),
      },
      open: exceptionsOf(work),
      followups: rowsOn(town.followups, id).map(followupRecord),
      pilot: pilot && recordOf('production_pilot', pilot),
    },
  };
};

/** The figures of a closed show stay as they were audited. */
export const checkNotClosed = ({ town, show }: ShowAtWork): void => {
  // Used by `saveAudit` for everybody but administrators, and by the desk's routes ahead of writes
  // that change the figures.
  if (isClosedOut(town, show.id))
    refuse(409, 'This show is closed. Reopen its closeout, or record this in Pay & finance.');
};

/**
 * One reader for both media and credits. `waiting` is the one answer that `blockersOf` holds
 * against closing.
 */
const verified = read.choice(['waiting', 'verified', 'none'], 'Say how the media and the credits stand.');

const auditFields = {
  status: read.choice(['open', 'closed'], 'Choose a status.'),
  media: verified,
  credits: verified,
  gallery: read.link,
  summary: read.text,
  feedback: read.text,
  followUp: read.text,
};

/**
 * Saves the audit and, if its status changes, closes or reopens the show. Activity and messages
 * are written only for such a change, not for edits to the text.
 */
export const saveAudit = (work: ShowAtWork, sent: Sent): Closeout => {
  const { town, account, show, rights } = work;
  const before = onlyRow(town.closeouts, show.id, sent);
  const fields = fieldsFrom(sent, auditFields, before);
  // A closed audit is locked for everybody but administrators, who must get past this point to
  // reopen it.
  if (!rights.admin) checkNotClosed(work);
  // A show without an audit counts as open, so a first save with the status `open` is no move and
  // needs no administrator.
  const isMoved = fields.status !== (before?.status ?? 'open');
  if (isMoved) {
    if (!rights.admin) refuse(403, 'Only an administrator closes a show.');
    // Judged by the fields being saved and not by the stored ones. Media and credits can therefore
    // be verified in the same save that closes the show. Reopening has no blockers.
    const blockers = fields.status === 'closed' ? blockersOf(work, fields) : [];
    if (blockers.length) refuse(400, `This show cannot be closed yet. ${blockers.join(' ')}`);
    const news = fields.status === 'closed' ? 'Show audit closed' : 'Show audit reopened';
    noteActivity(town, show.id, account.id, news);
    staffDecided(work, 'closeout', news.toLowerCase(), 'closeout', fields.summary);
  }
  // The action is empty when the status stays the same, and otherwise names what happened to the
  // show.
  const action = isMoved ? { closed: 'closed', open: 'reopened' }[fields.status] : '';
  return changeCloseout(work, action, 'On the operations desk.', fields);
};

const counted = read.needed(read.count, 'Enter every count. Use 0 where there was none.');

const pilotFields = {
  setupMinutes: counted,
  followups: counted,
  reentries: counted,
  late: counted,
  lesson: read.needed(read.text, 'Name one improvement.'),
  targetPreset: read.choice(['normal', 'night', 'day'], 'Choose a preset.'),
};

/**
 * Two steps share this form. First the results are saved, as often as needed. Then an
 * administrator sends `apply` to add the lesson to a preset, after which the record takes no more
 * changes.
 */
export const savePilot = (work: ShowAtWork, sent: Sent): Pilot => {
  const { town, show, rights } = work;
  const before = onlyRow(town.pilots, show.id, sent);
  if (!hasCome(work)) refuse(400, 'Pilot results are recorded after running the show.');
  if (before?.applied) refuse(409, 'This lesson is part of a preset already.');
  // Anything but the exact value `true` is an ordinary save, which leaves the pilot unapplied.
  if (sent.apply !== true)
    return saveRow(town.pilots, show.id, before, { ...fieldsFrom(sent, pilotFields, before), applied: false });
  if (!rights.admin) refuse(403, 'Only an administrator adds a lesson to a preset.');
  // Applying uses the stored results. Other fields sent together with `apply` are ignored, so
  // edits have to be saved before.
  const pilot = before ?? refuse(400, 'Save the pilot results first.');
  staffDecided(work, 'pilot', `its lesson was added to future ${pilot.targetPreset} shows`, 'closeout', pilot.lesson);
  return changeRow(pilot, { applied: true });
};
