/** The band advance panel of a show: requests to all its bands, their documents, and which of them played. */
import { Hono } from 'hono';
import type { AdvanceRequest } from '../../../site/records/band-records.ts';
import type { ShowAdvanceView } from '../../../site/records/booking-records.ts';
import { isCompleted } from '../../money/completion.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { advanceAt, answerAdvance, askBand, performersOf, requestOf, reviewAdvance } from '../../pages/advances.ts';
import { bandRights } from '../../pages/band-team.ts';
import { confirmedShows, documentsSharedWith } from '../../pages/band-workspace.ts';
import { noteActivity, type ShowAtWork, showAtWork, workOn } from '../../production/productions.ts';
import { checkRow, rowsOn, type Sent } from '../../server/desk-records.ts';
import { body, type Env, member, once, refuse, text, texts } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import { confirmedArtist, confirmedArtists } from '../packets.ts';

/**
 * Candidates are the union of confirmed acts, the show's artistIds and the acts already recorded
 * as performers, and the Set drops duplicates. Keeping recorded performers in it means that a band
 * which has since left the bill still appears and can be corrected. An id without an entry in
 * town.bands falls out through the empty flatMap result. The revision is 0 until a first
 * confirmation is stored.
 */
const performanceOf = ({ town, show, rights }: ShowAtWork): ShowAdvanceView['performance'] => {
  const performers = performersOf(town, show.id);
  const ids = new Set([...confirmedArtists(town, show).map(({ id }) => id), ...show.artistIds, ...performers]);
  return {
    canVerify: (rights.financial || rights.showAdmin) && isCompleted(show),
    revision: town.performances.get(show.id)?.revision ?? 0,
    artists: [...ids]
      .flatMap((id) => town.bands.get(id) ?? [])
      .map(({ id, name }) => ({ id, name, performed: performers.includes(id) })),
  };
};

/**
 * Replaces the whole record of who played: a candidate that is not ticked counts as not having
 * performed. Rights, revision and candidates come from performanceOf, so the write is judged by
 * the same facts that the panel shows.
 */
const confirmPerformers = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show } = work;
  const performance = performanceOf(work);
  if (!performance.canVerify)
    refuse(403, 'The show’s lead or an Operations Lead confirms performances, once the show is verified as finished.');
  // The sender must have seen the current revision, or a correction made in the meantime would be
  // overwritten.
  checkRow(performance, sent);
  const reason = text(sent.reason, 1000) || refuse(400, 'Give the reason for this confirmation or correction.');
  const ticked = new Set(texts(sent.performed));
  const played = performance.artists.filter(({ id }) => ticked.has(id));
  // Sizes are compared after duplicates are gone: two ticked ids of which one is a candidate give
  // 1 against 2, and the whole confirmation is refused.
  if (played.length !== ticked.size) refuse(400, 'Only the bands of this show can have played it.');
  // An empty list is a valid result, noted as "nobody confirmed", and it raises the revision like
  // any other.
  town.performances.set(show.id, { artistIds: played.map(({ id }) => id), revision: performance.revision + 1 });
  noteActivity(
    town,
    show.id,
    account.id,
    `Performed: ${played.map(({ name }) => name).join(', ') || 'nobody confirmed'}. ${reason}`,
  );
};

export const routes = new Hono<Env>()
  .basePath('/artist-advances')
  .get('/show/:id', (call) => {
    const work = workOn(call, 'manage');
    const { town, show, rights } = work;
    // A confirmed act can lack an id, and a request needs one, so such acts are left out here.
    return call.json({
      artists: confirmedArtists(town, show).filter(({ id }) => id),
      canRequest: rights.edit,
      requests: rowsOn(town.advances, show.id).map(requestOf),
      documents: documentsSharedWith(town, show),
      performance: performanceOf(work),
    } satisfies ShowAdvanceView);
  })
  .post('/show/:id', async (call) => {
    // The body is awaited before workOn, so show and rights are looked up after that wait.
    const sent = await body(call);
    const work = workOn(call, 'edit');
    const { town, account, show } = work;
    const request = await once(town, account, sent.requestId, () => {
      checkStillOn(town, show.id);
      return requestOf(askBand(work, confirmedArtist(town, show, sent.artistId).id, sent));
    });
    return call.json(request satisfies AdvanceRequest);
  })
  .post('/show/:id/performed', async (call) => {
    const sent = await body(call);
    const work = workOn(call, 'manage');
    await once(work.town, work.account, sent.requestId, () => confirmPerformers(work, sent));
    return call.json({ ok: true });
  })
  .post('/request/:id', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const request = advanceAt(town, call.req.param('id'));
    // One address serves both sides. The status 'submitted' marks a band's answer and needs its
    // workspace right; any other status counts as a review and needs the edit right on the show.
    const answers = sent.status === 'submitted';
    if (answers && !bandRights(town, account, request.artistId).workspace)
      refuse(403, 'Only the band can answer this request.');
    if (!answers && !showRights(town, account, request.show).edit)
      refuse(403, 'Only show production reviews a response.');
    const saved = await once(town, account, sent.requestId, () => {
      if (!answers) return reviewAdvance(showAtWork(town, account, request.show), request, sent);
      // Holding the workspace right is not enough: the show must still be among the band's
      // confirmed ones, so a band that is off the bill gets 404 for a request it could answer
      // before.
      if (!confirmedShows(town, request.artistId).some(({ id }) => id === request.show))
        refuse(404, 'This request was withdrawn.');
      return answerAdvance(town, account, request.id, sent);
    });
    return call.json(saved satisfies AdvanceRequest);
  });
