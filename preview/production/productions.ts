/** Shows as the people who make them see them. */
import { Hono } from 'hono';
import type { ProductionView, ShowGuide } from '../../site/records/production-records.ts';
import { eventAdmission } from '../../site/shows/shared/event-admission.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { isAdministrator, producesShow } from '../server/rights.ts';
import { featureRequestOf } from '../shows/feature-requests.ts';
import { isOpen } from '../shows/listings.ts';
import { memberShow } from '../shows/show-page.ts';
import type { ShowRecord } from '../shows/shows.ts';

const stateOf = (show: ShowRecord, now: number): ShowGuide['showState'] => {
  const { cancelled, postponed, past } = eventAdmission(show, now);
  return (cancelled && 'cancelled') || (postponed && 'postponed') || (past && 'past') || 'active';
};

export const routes = new Hono<Env>().get('/workspace/shows/:id', (call) => {
  const account = member(call);
  const { town } = call.var;
  const show = memberShow(town, account, call.req.param('id'));
  if (!producesShow(town, account, show.id))
    return refuse(403, 'Only the people who produce this show can open its guide.');
  const { id, title } = show;
  return call.json({
    event: { id, title },
    rights: { editProduction: true, admin: isAdministrator(account) },
    guide: {
      steps: [{ id: 'promo', title: 'Promotion' }],
      next: 'promo',
      showState: stateOf(show, town.clock.now()),
      ...(isOpen(show) && { publicEventId: id }),
      homepageFeatureRequest: featureRequestOf(town, id),
    },
  } satisfies ProductionView);
});
