/** The Show Sheet, read from the show and its production. */
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import { listedStartTime } from '../../../site/kit/time/show-clock.ts';
import type { SheetOfGuide, ShowSheet } from '../../../site/records/show-sheet-records.ts';
import { admissionPrice } from '../../../site/shows/shared/show-price.ts';
import { rosterOf } from '../../booking/roster.ts';
import { isOpen } from '../../shows/listings.ts';
import { revisionOf } from '../../shows/show-edits.ts';
import type { GuidedShow } from '../guide/guides.ts';
import { lineupNames } from '../guide/lineup.ts';
import { listingOf } from '../guide/public-listing.ts';
import { priceWords } from './sheet-price.ts';

/**
 * Builds the sheet afresh from the stored records and changes nothing. The setters in the saves
 * also call it, to learn whether the schedule is locked.
 */
export const sheetFacts = ({ town, show, production }: GuidedShow): ShowSheet => {
  const { title, date, venueId = '', venue = '', age = '', description = '', flyer, flyerCredit } = show;
  // The newer `doorsTime` wins over `doors`. Text that `clockValue` cannot read is shown as it
  // stands instead of vanishing from the sheet.
  const doors = show.doorsTime || show.doors || '';
  // The start is looked for in `showTime`, then in `time`, and last as the raw text of `showTime`.
  // The price comes after the listing's fields, so its words win if both carry one.
  return {
    title,
    date,
    venueId,
    venue,
    age,
    description,
    doorsTime: clockValue(doors) || doors,
    startTime: listedStartTime(show.showTime) || listedStartTime(show.time) || show.showTime || '',
    lineup: lineupNames(town, show).join('\n'),
    ...listingOf(show),
    price: priceWords(show),
    ...(flyer && { flyer: { src: flyer.src, credit: flyerCredit?.name || flyer.credit || '' } }),
    // Doors can be part of a change only once the show is listed; until then they are entered here.
    scheduleLocked: production.dateRequest.status === 'approved' && (doors !== '' || isOpen(show)),
    listingRevision: revisionOf(show),
  };
};

/**
 * Adds what the page needs around the sheet itself: names to suggest for the lineup, each once and
 * sorted, and the parts of the public page that the sheet does not edit.
 */
export const sheetOfGuide = (guided: GuidedShow): SheetOfGuide => {
  const { town, show, production } = guided;
  // Worked out once, so that the sheet and the public preview show the same flyer and credit.
  const facts = sheetFacts(guided);
  return {
    sheetFacts: facts,
    sheetBands: [...new Set(rosterOf(town).map(({ name }) => name))].sort((one, other) => one.localeCompare(other)),
    bookingManaged: Boolean(production.bookingManaged),
    publicPreview: {
      ...(facts.flyer && { flyer: facts.flyer }),
      addressPrivate: Boolean(show.addressPrivate),
      admissionLabel: admissionPrice(show).label,
      ...(show.flyerCredit?.name && { flyerCredit: { name: show.flyerCredit.name } }),
    },
  };
};
