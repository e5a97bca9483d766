/** The decisions of a reviewer about a show's closeout. The caller must check their rights first. */
import { path } from '../../../site/kit/answers.ts';
import { spaced } from '../../../site/kit/markup.ts';
import { sameValue } from '../../../site/kit/sync/merge.ts';
import type { CloseoutPreview, CloseoutTicks, LineupReview } from '../../../site/records/closeout-records.ts';
import { isCancelled } from '../../../site/shows/shared/show-order.ts';
import { addEvidence, changeEvidence } from '../../book/participation/ledger.ts';
import { personName } from '../../crew/crew-members.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import { checkRow, read, type Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text, texts } from '../../server/http.ts';
import type { Plan } from '../../server/two-steps.ts';
import { changeCloseout, closeoutOn, isClosedOut, reasonFrom } from '../closeouts.ts';
import { isCompleted } from '../completion.ts';
import { isOver, reviewedPerformers } from './facts.ts';
import { followupOf, isCovering } from './followups.ts';
import { assemble, groupKeys } from './needs.ts';
import { candidatesOf, isOpenCandidate } from './people.ts';
import { artistsOf } from './review.ts';

/**
 * A planned change: the checks run while planning, `preview` says what would happen, and the
 * records change when `apply` runs. The signature is left out because the plans here do not supply
 * it.
 */
export type Decision = Plan<Omit<CloseoutPreview, 'signature'>, object>;

export const closeoutHref = (show: string): string => path`#/work/closeout/show/${show}`;

/**
 * A show may have no closeout row yet, in which case checkRow gets undefined.
 */
export const checkCloseout = ({ town, show }: ShowAtWork, sent: Sent): void =>
  checkRow(closeoutOn(town, show.id), sent);

export const auditOf = ({ show }: ShowAtWork, deed: string, did: string, reason: string) => ({
  action: `closeout.${deed}`,
  did: `${did} ${show.title}`,
  object: { id: show.id, name: show.title, href: closeoutHref(show.id) },
  reason,
  scene: show.sceneId,
});

/**
 * Stores, keeps or drops the list of bands that played. It runs before reviewGroup saves the
 * review, so a refusal here leaves that review unsaved.
 */
const recordLineup = (work: ShowAtWork, sent: Sent<LineupReview & CloseoutTicks>): void => {
  const { town, show } = work;
  const ticked = texts(sent.actualArtistIds);
  const artists = artistsOf(work).map(({ id }) => id);
  // Without the confirmation, ticks are refused as long as no lineup was reviewed. If one was, a
  // request without the confirmation deletes it, ticks or not, and the performers count as unknown
  // again.
  if (sent.lineupReviewed !== true) {
    if (ticked.length && !reviewedPerformers(town, show))
      refuse(400, 'Confirm that u checked which listed artists actually performed.');
    if (isCompleted(show)) town.performances.delete(show.id);
    return;
  }
  // A cancelled show with nothing ticked has nothing to store; with ticks it goes on to the
  // completion check.
  if (isCancelled(show) && !ticked.length) return;
  if (!isCompleted(show)) refuse(400, 'Verify the show’s completion before recording who performed.');
  if (!ticked.every((id) => artists.includes(id))) refuse(400, 'Only the bands of this show can have played it.');
  // Filtering the show's own list gives its order and removes repeats: with artists a, b, c and
  // ticks c, a, a the result is a, c. The comparison below is therefore not affected by the order
  // of ticking.
  const artistIds = artists.filter((id) => ticked.includes(id));
  if (sameValue(artistIds, reviewedPerformers(town, show))) return;
  // Counts up from the stored lineup: 1 for the first, 5 after 4. An unchanged lineup returned
  // above, so it keeps its number.
  const revision = (town.performances.get(show.id)?.revision ?? 0) + 1;
  town.performances.set(show.id, { artistIds, revision });
};

export const reviewGroup = (work: ShowAtWork, sent: Sent): void => {
  checkCloseout(work, sent);
  const key = oneOf(groupKeys, sent.group, 'Choose a group to review.');
  checkRevision(sent.basis, assemble(work).groups[key].basis, 'The facts of this group changed since u opened it.');
  const reason = reasonFrom(sent);
  // The basis and the reason are dealt with before this step, because recording the lineup changes
  // the stored performances at once.
  if (key === 'occurrence' && artistsOf(work).length) recordLineup(work, sent);
  // Assembled afresh, because recording the lineup can alter the facts. planClose compares the
  // stored basis with the current one, so saving the earlier basis could leave the group counted
  // as unreviewed.
  const { groups } = assemble(work);
  const reviews = {
    ...closeoutOn(work.town, work.show.id)?.reviews,
    [key]: { basis: groups[key].basis },
  };
  changeCloseout(work, `${key}_reviewed`, reason, { reviews });
};

/**
 * An empty recap is not refused here, unlike an empty summary in planClose.
 */
export const saveRecap = (work: ShowAtWork, sent: Sent): void => {
  checkCloseout(work, sent);
  changeCloseout(work, 'recap_saved', reasonFrom(sent), { recap: read.text(sent.recap) });
};

export const planCredits = (work: ShowAtWork, sent: Sent): Decision => {
  const { town, account, show } = work;
  // A set, so a key sent twice counts once in the comparison with `chosen`. Three distinct keys of
  // which two are still open give 2 < 3, and the whole request is refused.
  const keys = new Set(texts(sent.keys));
  if (!keys.size) refuse(400, 'Choose at least one contribution.');
  const chosen = candidatesOf(work).filter((candidate) => keys.has(candidate.key) && isOpenCandidate(candidate));
  if (chosen.length < keys.size) refuse(409, 'One of these contributions can no longer be verified here.');
  // Only `credited_design` can be credited before completion is verified; one contribution of
  // another type refuses the whole request.
  if (!isCompleted(show) && chosen.some(({ type }) => type !== 'credited_design'))
    refuse(400, 'Verify the show’s completion before crediting work on the night.');
  const evidence = text(sent.evidence, 1000) || refuse(400, 'Say how u verified these contributions.');
  const reason = reasonFrom(sent);
  return {
    revision: chosen,
    preview: {
      effect:
        'Records these contributions as verified. Each person can read the verification in their own participation history. No attendance or payment is recorded.',
      summary: evidence,
      items: chosen.map(({ personId, type, label }) => ({ person: personName(town, personId), type, label })),
      reason,
    },
    apply() {
      for (const { personId, type, record } of chosen) {
        const verified = { status: 'accepted', by: account.id, evidence, decided: true } as const;
        // A contribution that already has a record gets that record changed, so no second one is
        // added for it.
        if (record) changeEvidence(town, record, verified, { action: 'verified', reason: evidence });
        else
          addEvidence(town, {
            ...verified,
            type,
            account: personId,
            show: show.id,
            source: 'Show closeout',
            observedAt: show.date,
          });
        tellPeople(work, [personId], `your contribution was verified (${spaced(type)})`, '#/participation');
      }
      changeCloseout(work, 'contributions_verified', reason);
      return {};
    },
    audit: auditOf(work, 'credits', 'verified contributions to', reason),
  };
};

/**
 * The word in `news` has to fit both sentences, as “archived” does in “Administration archived”
 * and “its administration was archived”.
 */
const tellOfStatus = (work: ShowAtWork, news: string): void => {
  const { town, account, show, production } = work;
  noteActivity(town, show.id, account.id, `Administration ${news}`);
  const people = [production.lead, ...holdersOf(town, 'admin')];
  tellPeople(work, people, `its administration was ${news}`, closeoutHref(show.id));
};

export const planClose = (work: ShowAtWork, sent: Sent): Decision => {
  const { town, show } = work;
  if (isClosedOut(town, show.id)) refuse(409, 'This closeout is archived already.');
  if (!isOver(town, show)) refuse(400, 'This show has not taken place yet.');
  const { groups, needs } = assemble(work);
  const reviews = closeoutOn(town, show.id)?.reviews;
  // A group passes if its review was made on exactly the current basis. A missing review gives
  // undefined and fails, as does one whose basis has changed since.
  const unreviewed = Object.values(groups).filter(({ key, basis }) => reviews?.[key]?.basis !== basis);
  if (unreviewed.length)
    refuse(400, `Review the current facts first: ${unreviewed.map(({ label }) => label).join(', ')}.`);
  // Closing does not require the items to be settled, just that each has an open follow-up whose
  // owner is still here. The first item without one ends the plan; with no needs the list is empty
  // and this step passes.
  const outstanding = needs.map(({ key, label }) => {
    const followup = followupOf(work, key);
    if (!isCovering(town, followup)) return refuse(400, `Give “${label}” an owner and a due date first.`);
    return { label, owner: followup.owner, due: followup.due };
  });
  const summary = read.text(sent.summary) || refuse(400, 'Write the closeout summary.');
  const reason = reasonFrom(sent);
  return {
    revision: [groups, outstanding],
    preview: {
      effect:
        'Archives this show’s administration and locks its door report. Follow-ups, work and financial records stay active. Nothing is published.',
      summary,
      outstanding,
      reason,
    },
    apply() {
      changeCloseout(work, 'closed', reason, { status: 'closed', summary });
      tellOfStatus(work, 'archived');
      return {};
    },
    audit: auditOf(work, 'close', 'archived the administration of', reason),
  };
};

export const planReopen = (work: ShowAtWork, sent: Sent): Decision => {
  if (!isClosedOut(work.town, work.show.id)) refuse(409, 'This closeout is open already.');
  const summary = read.text(sent.summary);
  const reason = reasonFrom(sent);
  return {
    preview: {
      effect: 'Reopens this show’s administration and unlocks its door report. Its public history stays as it is.',
      summary,
      reason,
    },
    apply() {
      // Spreading an empty string adds no field, so reopening without a summary leaves the one
      // from the closing out of the change.
      changeCloseout(work, 'reopened', reason, { status: 'open', ...(summary && { summary }) });
      tellOfStatus(work, 'reopened');
      return {};
    },
    audit: auditOf(work, 'reopen', 'reopened the administration of', reason),
  };
};
