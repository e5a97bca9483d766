/**
 * The cue sheet: the run of show with its progress, and the role checks. An update may have waited on a device for
 * hours and may come twice; it counts once, and for the moment at which it was made.
 */
import { Hono } from 'hono';
import { withCurrentCues } from '../../../site/cities/shared/current-cues.ts';
import type { CueSheetView, CueStatus } from '../../../site/records/cue-records.ts';
import type { TimingRow } from '../../../site/records/show-day-records.ts';
import { tallyOf } from '../../money/night/tally.ts';
import { dayOn, runsDay } from '../../operations/day/day-view.ts';
import { logProgress, takesProgress, timingRowsOf } from '../../operations/day/progress.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { keptRunOfShow, runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { doneAt } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, checkRevision, digest, type Env, once, oneOf, refuse } from '../../server/http.ts';
import { checklistOf, tickCheck } from './role-checks.ts';

/**
 * Updates name a step by its position, so they are only valid for one order of the rows. The production's revision does
 * not fit here: every cue and all other work on the show changes it.
 */
const revisionOf = ({ town, show }: ShowAtWork): number =>
  Number.parseInt(digest(keptRunOfShow(town, show.id).rows.map(({ id }) => id)).slice(0, 8), 16);

/** In minutes: the delay of the latest cue, or of the next one if that is longer. Unknown while no cue was started. */
const delayOf = (timing: readonly TimingRow[], next: TimingRow | undefined, now: number): number | null => {
  const latest = timing.find(({ status }) => status === 'running') ?? timing.findLast(({ startedAt }) => startedAt);
  if (!latest?.planned || !latest.startedAt) return null;
  const late = Date.parse(latest.startedAt) - latest.planned;
  const overdue = next?.planned ? now - next.planned : 0;
  return Math.floor(Math.max(0, late, overdue) / 60_000);
};

const cueSheetOf = (work: ShowAtWork): CueSheetView => {
  const { town, show, production, rights } = work;
  const live = takesProgress(town, show);
  const timing = timingRowsOf(town, show);
  const sheet = withCurrentCues({
    title: show.title,
    date: show.date,
    venue: show.venue ?? '',
    live,
    canCue: live && runsDay(work),
    revision: revisionOf(work),
    delay: null,
    checklist: checklistOf(work),
    cues: runOfShowOf(town, show.id).map(({ time, dayOffset, activity, owner }, index) => ({
      index,
      time,
      dayOffset,
      activity,
      owner,
      status: timing[index]?.status as CueStatus,
      startedAt: timing[index]?.startedAt,
    })),
    door:
      live && rights.doorReport
        ? { inside: tallyOf(town, show.id).inside, capacity: production.capacity || null }
        : null,
  });
  const next = live && sheet.next ? timing[sheet.next.index] : undefined;
  return { ...sheet, delay: delayOf(timing, next, town.clock.now()) };
};

export const updateCues = (work: ShowAtWork, sent: Sent): void => {
  const action = oneOf(['start', 'finish', 'done', 'reopen'], sent.action, 'Choose a cue or a check.');
  const at = doneAt(work.town.clock, sent.at);
  if (sent.date !== undefined && sent.date !== work.show.date)
    refuse(409, 'The show has moved to another date since this update was made.');
  if (action === 'done' || action === 'reopen') tickCheck(work, sent, at);
  else {
    if (!runsDay(work)) refuse(403, 'Only the show’s lead starts and finishes activities.');
    checkRevision(sent.revision, revisionOf(work), 'The run of show changed since this update was made.');
    const status = action === 'start' ? 'running' : 'done';
    logProgress(work, { step: sent.step, status, revision: work.production.revision }, at);
  }
};

export const routes = new Hono<Env>()
  .basePath('/workspace/staff/show/:id/cues')
  .get('/', (call) => call.json(cueSheetOf(dayOn(call))))
  .post('/', async (call) => {
    const sent = await body(call);
    const work = dayOn(call);
    await once(work.town, work.account, sent.operationId ?? sent.requestId, () => updateCues(work, sent));
    return call.json({ ok: true });
  });
