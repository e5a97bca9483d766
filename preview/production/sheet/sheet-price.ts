/** The ticket price of a saved Show Sheet, as the listing keeps it. */
import { listingFromWords } from '../../../site/production/shared/price-words.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const withPrice = (show: ShowRecord, words: string): ShowRecord => {
  const { admission: _listing, price: _price, priceType: _type, ...kept } = show;
  const admission = listingFromWords(words);
  return { ...kept, ...(admission ? { admission } : words && { price: words }) };
};
