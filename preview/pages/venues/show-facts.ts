/** Every fact of a venue as it applies to one show. */
import { factKeys, unknownFact, venueFactLabels } from '../../../site/pages/shared/venue-facts.ts';
import type { ShowPolicyView } from '../../../site/records/venue-records.ts';
import { checkRevision, digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

type Policies = Pick<ShowRecord, 'venueId' | 'policies' | 'age'>;

export const policiesOf = (town: Town, { venueId = '', policies = {}, age }: Policies): ShowPolicyView['facts'] => {
  const guide = town.venues.get(venueId)?.guide ?? {};
  // The venue's age policy never stands in for the show's own.
  const restriction = age ? { ...unknownFact, state: 'provided' as const, detail: age } : unknownFact;
  // Gives one row per key, in the order of factKeys. The show's fact wins over the venue's, and
  // unknownFact fills in when both are missing: a venue 'yes' with a show 'no' is in effect 'no',
  // and both are sent along.
  return factKeys.map((key) => {
    const venue = guide[key];
    const show = policies[key];
    const effective = key === 'age' ? restriction : (show ?? venue ?? unknownFact);
    return { key, label: venueFactLabels[key], effective, ...(venue && { venue }), ...(show && { show }) };
  });
};

/**
 * Made from the combined facts rather than the stored record, so it changes with the venue, its
 * guide or the show's age, but not with the title.
 */
export const revisionOf = (town: Town, show: ShowRecord): string =>
  digest([show.venueId, policiesOf(town, show)]).slice(0, 16);

export const checkPolicies = (town: Town, show: ShowRecord, revision: unknown): void =>
  checkRevision(revision, revisionOf(town, show), 'This show’s policies changed since you opened them.');
