/** Whether a show took place. Verifying it changes the show's `occurrence` and nothing else. */

import { Hono } from 'hono';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { OccurrenceChange, OccurrenceVerification } from '../../site/records/desk-records.ts';
import { personOf } from '../crew/crew-members.ts';
import { changeProduction, checkProduction, type ShowAtWork, workOn } from '../production/productions.ts';
import type { Sent } from '../server/desk-records.ts';
import { body, checkRevision, digest, type Env, oneOf, refuse, text } from '../server/http.ts';
import type { ShowRecord } from '../shows/shows.ts';

/** Whether the show is verified as finished. A verification for an earlier date does not count. */
export const isCompleted = ({ occurrence, date }: ShowRecord): boolean =>
  occurrence?.state === 'completed' && (occurrence.date ?? date) === date;

/**
 * The routes answer with this, and `verifyCompletion` tests the same `canComplete` and `canClear`,
 * so what the page offers and what the server accepts follow one rule.
 */
export const occurrenceOf = ({ town, show, production, rights }: ShowAtWork): OccurrenceVerification => {
  const { date, status, venueId, showTime, occurrence, timeZone = sceneZone } = show;
  const completed = isCompleted(show);
  const cancelled = status === 'cancelled';
  const mayVerify = rights.financial || rights.showAdmin;
  // Today is taken in the show's own zone, as the date can differ from the scene's around
  // midnight. The day of the show itself already counts. A show without a date, or one marked
  // postponed, cannot be verified.
  const hasCome = Boolean(date) && date <= town.clock.day(0, timeZone) && occurrence?.state !== 'postponed';
  // The last verification counts, as a show can be verified, cleared and verified again. If the
  // history has none, the date of the show stands in.
  const at = production.completions.findLast(({ action }) => action === 'complete')?.at ?? date;
  // The fingerprint covers just the five listed fields, so an edit to another part of the listing
  // does not make an open form out of date.
  return {
    completed,
    cancelled,
    timeZone,
    ...(completed && { at }),
    canComplete: mayVerify && hasCome && !completed && !cancelled && !production.privateDraft,
    canClear: mayVerify && completed,
    history: production.completions.map(({ actor, ...line }) => ({
      ...line,
      actorName: personOf(town, actor)?.name ?? '',
    })),
    revision: production.revision,
    listingFingerprint: digest([date, status, venueId, showTime, occurrence]).slice(0, 16),
  };
};

/**
 * Every refusal comes before the first write, so a refused request changes neither the show nor
 * its history. The revision and the fingerprint are not compared here; the route does that first.
 */
export const verifyCompletion = (work: ShowAtWork, sent: Sent<OccurrenceChange>): void => {
  const { town, account, show, production } = work;
  const { canComplete, canClear } = occurrenceOf(work);
  const action = oneOf(['complete', 'clear'], sent.action, 'Choose whether to verify or correct.');
  const reason = text(sent.reason, 1000);
  // `listing` is the show without its `occurrence`. Storing it alone clears the verification, and
  // storing it with a new one replaces the old state completely.
  const { occurrence, ...listing } = show;
  if (action === 'complete') {
    if (!canComplete) refuse(409, 'This show cannot be verified now.');
    if (sent.confirm !== true) refuse(400, 'Confirm that this show happened and has finished.');
    // The date is kept with the state. If a show verified for 3 May is later moved to 10 May,
    // `isCompleted` finds two different dates and no longer counts it.
    town.shows.set(show.id, { ...listing, occurrence: { state: 'completed', date: show.date } });
  } else {
    if (!canClear) refuse(409, 'This show is not verified.');
    if (!reason) refuse(400, 'Give a reason for the correction.');
    town.shows.set(show.id, listing);
  }
  const label = action === 'complete' ? 'Show verified complete' : 'Completion verification removed';
  // A correction adds a line and does not remove the one it corrects, so the history shows both.
  const completions = [...production.completions, { action, actor: account.id, at: town.clock.stamp(), reason }];
  changeProduction(town, show.id, account.id, label, { completions });
};

export const routes = new Hono<Env>()
  .get('/workspace/shows/:id/occurrence', (call) => call.json(occurrenceOf(workOn(call, 'manage'))))
  .post('/workspace/shows/:id/occurrence', async (call) => {
    const sent = await body<OccurrenceChange>(call);
    const work = workOn(call, 'financial', 'showAdmin');
    // Two checks are needed because the production and the listing are stored apart: a new date or
    // venue on the show need not raise the production's revision.
    checkProduction(work.production, sent.revision);
    const { listingFingerprint } = occurrenceOf(work);
    checkRevision(
      sent.listingFingerprint,
      listingFingerprint,
      'The listing changed since you opened it. Check its date and venue.',
    );
    verifyCompletion(work, sent);
    // The work is loaded again because the show was replaced in the map. The old `work` still
    // holds the show as it was before the decision.
    return call.json(occurrenceOf(workOn(call)));
  });
