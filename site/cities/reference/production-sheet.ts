/** Facts about a show's venue for its crew: the venue's advance, and its production resources. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { emptyLine, errorLine } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { AdvancedVenue, VenueAdvance } from '../../records/reference-records.ts';
import { advanceDetails } from './venue-advance.ts';
import { mountVenueDiagrams, venueResourceMarkup } from './venue-resources.ts';

type OneVenue = Extract<VenueAdvance, AdvancedVenue>;

const sheet = ({ data, resource }: Partial<OneVenue>): Markup =>
  html`${data ? advanceDetails(data) : emptyLine('No advance details on file.')}${venueResourceMarkup(resource)}`;

export const readSheet = async (api: Api, fold: HTMLElement): Promise<void> => {
  const body = fold.querySelector('.fold-body') as HTMLElement;
  try {
    // The public page of a Sneak Peek does not reveal its venue, so read the guide instead.
    const { guide } = await api<ProductionView>(path`/workspace/shows/${fold.dataset.venueSheet ?? ''}`);
    const venue = guide?.sheetFacts.venueId;
    fill(body, sheet(venue ? await api<OneVenue>(path`/workspace/staff/venue-advance/${venue}`) : {}));
    mountVenueDiagrams(body, api);
    // Mark the sheet as loaded.
    delete fold.dataset.venueSheet;
  } catch (failure) {
    fill(body, errorLine(messageOf(failure)));
  }
};
