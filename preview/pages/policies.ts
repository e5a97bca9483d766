/** What holds at a venue, and what holds there for one show. */
import { Hono } from 'hono';
import { unknownFact, venueFactLabels } from '../../site/pages/shared/venue-facts.ts';
import type { ShowPolicyView, VenueFactKey } from '../../site/records/page-records.ts';
import { type Env, member } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { memberShow } from '../shows/show-page.ts';
import type { ShowRecord } from '../shows/shows.ts';

/**
 * The order of the labels is the order of the facts in the answer, since `policiesOf` maps over
 * this list.
 */
const factKeys = Object.keys(venueFactLabels) as VenueFactKey[];

/**
 * For a known fact the show's own policy wins, then the venue's guide, then `unknownFact`. A show
 * without a venue looks up the id '' and gets an empty guide if none is stored there.
 */
export const policiesOf = (town: Town, { venueId = '', policies = {}, age }: ShowRecord): ShowPolicyView['facts'] => {
  const guide = town.venues.get(venueId)?.guide ?? {};
  return factKeys.map((key) => {
    const venue = guide[key] ?? unknownFact;
    const show = policies[key];
    // A filled `age` on the show record outranks a policy stored under the key 'age'; other keys
    // take the policy as it is.
    const own = key === 'age' && age ? { ...unknownFact, state: 'provided' as const, detail: age } : show;
    return { key, label: venueFactLabels[key], effective: own ?? venue, venue, ...(show && { show }) };
  });
};

export const routes = new Hono<Env>().get('/venue-guides/show/:id', (call) => {
  const { town } = call.var;
  const show = memberShow(town, member(call), call.req.param('id'));
  const venue = town.venues.get(show.venueId ?? '');
  const view: ShowPolicyView = { facts: policiesOf(town, show) };
  // Without a venue on record the view carries the facts alone.
  if (venue) {
    const { id, name, address, addressPrivate, location } = venue;
    view.venue = { id, name, address, addressPrivate, location };
  }
  return call.json(view);
});
