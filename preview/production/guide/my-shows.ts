/** A promoter's own shows, each with its current step. */
import { Hono } from 'hono';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { sought } from '../../../site/kit/words.ts';
import type { MyShowsView } from '../../../site/records/production-records.ts';
import { personOf } from '../../crew/crew-members.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { type Env, member, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOpen } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { comingFirst, producersOf, productionOf } from '../productions.ts';
import { showStateOf } from './guides.ts';
import { guideState, reviewTeam } from './phases.ts';

/**
 * Used for both the slice and `more`, which must agree on the length of a page.
 */
const perPage = 12;

const cardOf = (town: Town, show: ShowRecord): MyShowsView['shows'][number] => {
  // A show without its own time zone is shown in that of the scene.
  const { id, title, date, timeZone = sceneZone, venue = '' } = show;
  const { steps, next, passed, progress } = guideState(town, id);
  // A `next` that points to a passed phase counts as no step. The card then has no `next`, and
  // `needsAction` is false.
  const step = steps.find((one) => one.id === next && one.status !== 'passed');
  const showState = showStateOf(town, show);
  const lead = personOf(town, productionOf(town, id).lead);
  // The guide is optional: a past show that never used it asks for no recap.
  const isOpenWork = showState === 'active' || (showState === 'past' && town.guides.has(id));
  // Shown only if the show is open; otherwise the card uses the private text.
  const listing = show.teaser ? 'Public as a Sneak Peek: only its name and date.' : 'Listed in public.';
  return {
    event: { id, title, date, timeZone, venue },
    showState,
    passed,
    progress,
    ...(step && {
      next: { id: step.id, number: step.number, title: step.title, action: step.nextAction, actor: step.nextActor },
    }),
    needsAction: isOpenWork && step !== undefined && step.nextActor !== reviewTeam,
    visibility: isOpen(show) ? listing : 'Private: only the assigned team and authorized staff see it.',
    ...(lead && { owner: { name: lead.name } }),
  };
};

export const routes = new Hono<Env>().get('/workspace/promoter', (call) => {
  const { town } = call.var;
  const account = member(call);
  const q = text(call.req.query('q'), 200);
  // Missing, zero or unreadable pages become 1, '2.7' becomes 2, and '-3' is raised to 1.
  const page = Math.max(1, Math.floor(Number(call.req.query('page'))) || 1);
  // Shows that were merged into another are left out, so that one show does not appear twice.
  const own = [...town.shows.values()]
    .filter(({ id, mergedInto }) => !mergedInto && producersOf(town, id).includes(account.id))
    .filter(({ title, venue }) => sought(`${title} ${venue}`).includes(sought(q)));
  // The cards must be made before they are filtered, because `needsAction` is worked out in
  // `cardOf`. Paging comes last, so every page is full except possibly the final one.
  const cards = comingFirst(town, own)
    .map((show) => cardOf(town, show))
    .filter(({ needsAction }) => needsAction || call.req.query('attention') !== '1');
  // Page 2 holds the cards from index 12 up to 23, and `more` is true from the 25th card on.
  return call.json({
    shows: cards.slice((page - 1) * perPage, page * perPage),
    canStart: Boolean(workspaceOf(town, account).canStart),
    q,
    page,
    more: cards.length > page * perPage,
  } satisfies MyShowsView);
});
