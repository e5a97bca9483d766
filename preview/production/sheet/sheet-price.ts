/** A ticket price as the Show Sheet has it: a few words, in place of the listing's fields. */
import type { AdmissionListing, PublicShow } from '../../../site/records/show-records.ts';
import type { ShowRecord } from '../../shows/shows.ts';

const money = (amount = 0, currency = 'USD'): string =>
  `${currency === 'USD' ? '$' : `${currency} `}${amount.toFixed(2).replace(/\.00$/, '')}`;

const feesOf = ({ feesIncluded }: AdmissionListing): string => {
  if (typeof feesIncluded !== 'boolean') return '';
  return feesIncluded ? ', fees included' : ' + fees';
};

export const priceWords = ({
  admission,
  price,
  priceType,
}: Pick<PublicShow, 'admission' | 'price' | 'priceType'>): string => {
  if (!admission) return priceType === 'pay-what-you-can' ? 'Pay what you can' : String(price ?? '');
  const least = money(admission.amount ?? admission.min, admission.currency);
  const fees = feesOf(admission);
  const words = {
    unknown: '',
    free: 'Free',
    pwyc: 'Pay what you can',
    fixed: least + fees,
    from: `From ${least}${fees}`,
    range: `${least}–${money(admission.max, admission.currency)}${fees}`,
  };
  return words[admission.type];
};

/** Undefined for any other text, which is listed as it was typed. */
const listingFromWords = (words: string): AdmissionListing | undefined => {
  const [, price = words, fees] = /^(.*?)[\s,·]*(\+\s*fees|fees included|at the door)$/i.exec(words) ?? [];
  if (/^free(?: entry)?$/i.test(price)) return { type: 'free' };
  if (/^(?:pay what (?:you|u) can|pwyc)$/i.test(price)) return { type: 'pwyc' };
  const [, from, least, most] =
    /^(from\s+)?\$?(\d{1,7}(?:\.\d{1,2})?)(?:\s*(?:-|–|to)\s*\$?(\d{1,7}(?:\.\d{1,2})?))?$/i.exec(price) ?? [];
  const amount = Number(least);
  const max = Number(most);
  // A listing cannot store that a price is paid at the door, so such a price stays plain text.
  if (!least || max < amount || /door$/i.test(fees ?? '')) return undefined;
  return {
    type: most ? 'range' : from ? 'from' : 'fixed',
    amount,
    ...(most && { max }),
    currency: 'USD',
    ...(fees && { feesIncluded: !fees.startsWith('+') }),
  };
};

export const withPrice = (show: ShowRecord, words: string): ShowRecord => {
  const { admission: _listing, price: _price, priceType: _type, ...kept } = show;
  const admission = listingFromWords(words);
  return { ...kept, ...(admission ? { admission } : words && { price: words }) };
};
