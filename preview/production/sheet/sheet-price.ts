/** A ticket price as the Show Sheet has it: a few words, in place of the listing's fields. */
import type { AdmissionListing } from '../../../site/records/show-records.ts';
import type { ShowRecord } from '../../shows/shows.ts';

const money = (amount = 0, currency = 'USD'): string =>
  `${currency === 'USD' ? '$' : `${currency} `}${amount.toFixed(2).replace(/\.00$/, '')}`;

export const priceWords = ({ admission, price, priceType }: ShowRecord): string => {
  if (!admission) return priceType === 'pay-what-you-can' ? 'Pay what you can' : String(price ?? '');
  const least = money(admission.amount ?? admission.min, admission.currency);
  const range = `${least}–${money(admission.max, admission.currency)}`;
  const words = { unknown: '', free: 'Free', pwyc: 'Pay what you can', fixed: least, from: `From ${least}`, range };
  return words[admission.type];
};

const listingFrom = (words: string): AdmissionListing | undefined => {
  if (/^free(?: entry)?$/i.test(words)) return { type: 'free' };
  if (/^(?:pay what (?:you|u) can|pwyc)$/i.test(words)) return { type: 'pwyc' };
  const [, from, least, most] =
    /^(from\s+)?\$?(\d{1,7}(?:\.\d{1,2})?)(?:\s*(?:-|–|to)\s*\$?(\d{1,7}(?:\.\d{1,2})?))?$/i.exec(words) ?? [];
  const amount = Number(least);
  const max = Number(most);
  if (!least || max < amount) return undefined;
  return { type: most ? 'range' : from ? 'from' : 'fixed', amount, ...(most && { max }), currency: 'USD' };
};

/** Other words are listed as they are. What the listing said of fees stays: the sheet has no field for it. */
export const withPrice = (show: ShowRecord, words: string): ShowRecord => {
  const { admission, price: _price, priceType: _type, ...kept } = show;
  const listing = listingFrom(words);
  if (!listing) return { ...kept, ...(words && { price: words }) };
  const feesIncluded = admission?.feesIncluded;
  return { ...kept, admission: { ...listing, ...(feesIncluded !== undefined && { feesIncluded }) } };
};
