/** Shows as the people who make them see them. */
import { Hono } from 'hono';
import type { ProductionView, ShowGuide } from '../../site/records/production-records.ts';
import { eventAdmission } from '../../site/shows/shared/event-admission.ts';
import type { Env } from '../server/http.ts';
import { featureRequestOf } from '../shows/feature-requests.ts';
import { isOpen } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { workOn } from './productions.ts';

const stateOf = (show: ShowRecord, now: number): ShowGuide['showState'] => {
  const { cancelled, postponed, past } = eventAdmission(show, now);
  return (cancelled && 'cancelled') || (postponed && 'postponed') || (past && 'past') || 'active';
};

export const routes = new Hono<Env>().get('/workspace/shows/:id', (call) => {
  const { town, show, rights } = workOn(call, 'manage');
  const { id, title } = show;
  return call.json({
    event: { id, title },
    rights: { editProduction: rights.edit, admin: rights.admin },
    guide: {
      steps: [{ id: 'promo', title: 'Promotion' }],
      next: 'promo',
      showState: stateOf(show, town.clock.now()),
      ...(isOpen(show) && { publicEventId: id }),
      homepageFeatureRequest: featureRequestOf(town, id),
    },
  } satisfies ProductionView);
});
