/** The price of a show, as text and as comparable numbers. Nothing is guessed: missing values stay unconfirmed. */
import { moneyLabel } from '../../kit/forms/money.ts';
import type { AdmissionListing, PriceInfo, PublicShow } from '../../records/show-records.ts';

type Priced = Pick<PublicShow, 'admission' | 'price' | 'priceType'>;

/**
 * A missing and an invalid `admission` both lead to the older fields. A listing of type `unknown`
 * gives a result of its own, so it stops here.
 */
export const admissionPrice = (show: Priced): PriceInfo =>
  (show.admission && listedPrice(show.admission)) ?? olderPrice(show);

/**
 * One object shared by all free shows, so callers must not change it.
 */
const free: PriceInfo = { type: 'free', label: 'Free entry', min: 0, cap: 0, currency: 'USD' };
const payWhatYouCan = (currency = ''): PriceInfo => ({ type: 'pwyc', label: 'Pay what u can', cap: null, currency });
const unknown = (label = 'Price unconfirmed'): PriceInfo => ({ type: 'unknown', label, cap: null, currency: '' });

/**
 * Zero is usable; negative numbers, `NaN`, infinity and numbers written as strings are not.
 */
const usable = (amount: unknown): number | undefined =>
  typeof amount === 'number' && Number.isFinite(amount) && amount >= 0 ? amount : undefined;

/**
 * `moneyLabel` gets hundredths: 12 is passed as 1200 and shown as $12.00.
 */
const money = (amount: number, currency: string): string => moneyLabel(amount * 100, { currency });

const feeNote = ({ feesIncluded }: AdmissionListing): string => {
  // Unsaid fees differ from `false`, which states that fees are added.
  if (feesIncluded === undefined || feesIncluded === null) return ' · fees unconfirmed';
  return feesIncluded ? ' · fees included' : ' + fees';
};

/** Returns nothing for an invalid listing; then the older price fields are used. */
const listedPrice = (listing: AdmissionListing): PriceInfo | undefined => {
  const { type, currency = '' } = listing;
  // `amount` takes precedence over `min`, even when it is 0. An unusable `amount` is not replaced
  // by `min`.
  const min = usable(listing.amount ?? listing.min);
  const max = type === 'fixed' ? min : usable(listing.max);
  // These types are settled before the checks below, because they need neither an amount nor a
  // valid currency.
  if (type === 'unknown') return unknown();
  if (type === 'free' || (type === 'fixed' && min === 0)) return free;
  if (type === 'pwyc') return payWhatYouCan(currency);
  if (!['fixed', 'from', 'range'].includes(type) || min === undefined || !/^[A-Z]{3}$/.test(currency)) return undefined;
  // Equal ends are allowed; a range from 20 to 10 is not.
  if (type === 'range' && (max === undefined || max < min)) return undefined;
  // A range from 8 to 15 USD with fees included becomes `$8.00–$15.00 · fees included`.
  const from = type === 'from' ? 'From ' : '';
  const to = type === 'range' ? `–${money(max as number, currency)}` : '';
  return {
    type,
    label: `${from}${money(min, currency)}${to}${feeNote(listing)}`,
    min,
    cap: max ?? null,
    currency,
  };
};

const olderPrice = ({ price, priceType }: Priced): PriceInfo => {
  if (price === 0) return free;
  // Tested before the text, so a price of `$5` beside this type is ignored.
  if (priceType === 'pay-what-you-can') return payWhatYouCan();
  const text = String(price ?? '').trim();
  if (/^(?:free|free entry|\$0|\$0\.00)$/i.test(text)) return free;
  // Accepts only a plain dollar amount: `$15.5` becomes $15.50, while `15` or `$10–$20` is shown
  // as written, with its basis unconfirmed.
  const dollars = /^\$(\d+(?:\.\d{1,2})?)$/.exec(text)?.[1];
  // Passing `undefined` for an empty text selects the default label, `Price unconfirmed`.
  if (dollars === undefined) return unknown(text ? `${text} · price basis unconfirmed` : undefined);
  const amount = Number(dollars);
  return {
    type: 'fixed',
    label: `$${amount.toFixed(2)} · fees unconfirmed`,
    min: amount,
    cap: amount,
    currency: 'USD',
  };
};
