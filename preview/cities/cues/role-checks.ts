/** The checklist of each team for a night. A check is done for one date only: if the show moves, it is open again. */
import type { RoleCheck } from '../../../site/records/cue-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { runsDay } from '../../operations/day/day-view.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import { isCovered, shiftsOn } from '../../staffing/shifts/shifts.ts';

/**
 * The stored state of one check for one show and one date. A check that nobody has touched has no
 * row.
 */
interface Tick extends ShowRow {
  key: string;
  /**
   * The show's date when the check was ticked. Once the show has another date, tickOf no longer
   * finds this row.
   */
  date: string;
  done: boolean;
  by: string;
}

export const stores = () => ({ roleChecks: new Map<string, Tick>() });

/**
 * Team, then check, then label. The two names form the key that is stored with a tick, such as
 * "door-aid", so renaming one here leaves existing ticks unmatched; the label can change freely.
 */
const checks: Record<string, Record<string, string>> = {
  lead: { packet: 'Outage packet printed', briefing: 'Crew briefed', exits: 'Exits walked and clear' },
  production: { lines: 'Line check done', backline: 'Backline in place', strike: 'Stage struck' },
  door: { float: 'Cash float counted', list: 'Guest list loaded', aid: 'First-aid kit at hand' },
  media: { consent: 'No-photo wishes known', cards: 'Cards backed up' },
  vendors: { tables: 'Tables placed', power: 'Cables taped down' },
  care: { water: 'Water and towels out', times: 'Set times given to every band' },
};

/**
 * Several roles may share a team. A role that is not listed here gives undefined, which matches no
 * list.
 */
const teamOfRole: Record<string, string> = {
  show_lead: 'lead',
  stage: 'production',
  sound: 'production',
  door: 'door',
  security: 'door',
  photo: 'media',
  video: 'media',
  vendor: 'vendors',
  artist_care: 'care',
  hospitality: 'care',
};

/** Those who run the day get all lists, others the lists of their own work. */
const teamsOf = (work: ShowAtWork): string[] => {
  const { town, account, show, rights } = work;
  const own = shiftsOn(town, show.id).filter((shift) => shift.account === account.id && isCovered(shift));
  const teams = [...own.map(({ terms }) => teamOfRole[terms.role]), rights.door && 'door', rights.vendor && 'vendors'];
  // Filtering the keys of checks keeps the teams in a fixed order and without repeats, even for
  // somebody with both a door and a security shift.
  return Object.keys(checks).filter((team) => runsDay(work) || teams.includes(team));
};

/** Checks can be changed until the night is over. */
const takesTicks = ({ town, show }: ShowAtWork, at: number): boolean =>
  !showDisrupted(show) && (show.date > town.clock.day(0, show.timeZone) || isShowDay(town, show, at));

const tickOf = ({ town, show }: ShowAtWork, key: unknown): Tick | undefined =>
  rowsOn(town.roleChecks, show.id).find((tick) => tick.key === key && tick.date === show.date);

/**
 * The page uses the present moment, while tickCheck passes the time at which the update was made.
 * A tick made during the night but delivered later is thus judged by that night.
 */
export const checklistOf = (work: ShowAtWork, at = work.town.clock.now()): RoleCheck[] => {
  const edit = takesTicks(work, at);
  return teamsOf(work).flatMap((team) =>
    Object.entries(checks[team] ?? {}).map(([name, label]) => {
      const key = `${team}-${name}`;
      // Without a row for this date the check is open at revision 0, which is what a first tick
      // has to send.
      const { done = false, revision = 0 } = tickOf(work, key) ?? {};
      return { key, team, label, done, edit, revision };
    }),
  );
};

export const tickCheck = (work: ShowAtWork, sent: Sent, at: number): void => {
  const { town, account, show } = work;
  // The list doubles as the permission check: an unknown key and a check of another team are both
  // absent from it and get the same 403.
  const { key, edit, done, revision } =
    checklistOf(work, at).find(({ key }) => key === sent.key) ?? refuse(403, 'This check is not on your list.');
  if (!edit) refuse(409, 'The checks of this show are closed.');
  const wanted = sent.action === 'done';
  // Somebody else on the team was faster: nothing is left to change, so this is not a conflict.
  if (done === wanted) return;
  // This comes after the comparison above on purpose: two people ticking the same box both
  // succeed, and a stale revision matters just when the state would change.
  checkRevision(sent.revision, revision, 'Somebody else changed this check first.');
  const tick = { key, date: show.date, done: wanted, by: account.id };
  // Reopening saves the row with done set to false and does not delete it, so its revision is not
  // lost and older updates can still be told apart.
  saveRow(town.roleChecks, show.id, tickOf(work, key), tick);
};
