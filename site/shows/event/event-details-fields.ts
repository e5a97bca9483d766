/** The folded parts of the show editor: how to get in, who made the flyer, and the public set times. */
import { clockAfter, clockControl, timeField } from '../../kit/forms/clock-fields.ts';
import { area, checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { fieldset, fold, formGrid, hint, wide } from '../../kit/parts.ts';
import { clockValue } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { wallClock } from '../../kit/time/show-clock.ts';
import type { ShowEdit } from '../../records/show-answers.ts';
import type { AdmissionListing, CommunityEvent, PublicSetTime, TicketingPlan } from '../../records/show-records.ts';
import { startTimeOf } from '../shared/show-hours.ts';
import { admissionPrice } from '../shared/show-price.ts';

/**
 * Pairs of the stored value and the words shown for it. `Key` makes the compiler refuse a value
 * that the record doesn't know, but it doesn't notice one that is absent from the list.
 */
type Labels<Key extends string> = [Key, string][];

const priceTypes: Labels<AdmissionListing['type']> = [
  ['unknown', 'Unknown'],
  ['free', 'Free'],
  ['fixed', 'Fixed price'],
  ['from', 'Starting price'],
  ['range', 'Price range'],
  ['pwyc', 'Pay what u can'],
];
/**
 * The record holds a boolean or nothing, so these three values exist only in the form.
 * `admissionFields` turns true into `included` and false into `additional`, and `readEventDetails`
 * turns them back.
 */
const feeChoices: Labels<'unknown' | 'included' | 'additional'> = [
  ['unknown', 'Unconfirmed'],
  ['included', 'Included in listed price'],
  ['additional', 'Additional fees may apply'],
];
const ticketStates: Labels<TicketingPlan['state']> = [
  ['unknown', 'Not confirmed'],
  ['available', 'Tickets available'],
  ['sold_out', 'Sold out'],
  ['on_sale_later', 'On sale later'],
  ['no_ticket', 'No advance ticket required'],
  ['waitlist', 'Official waitlist'],
];

/**
 * The step of 0.01 admits cents, and the minimum refuses negative amounts. `chosen` adds the
 * attributes that tie the amount to a price type.
 */
const amount = (name: string, label: string, value: Value, chosen: Markup): Markup =>
  input(name, label, value, 'number', html`min="0" step="0.01" ${chosen}`);

/**
 * An empty `about` yields an empty string in place of the hint, as for the flyer credit.
 */
const part = (title: string, fields: Value, about: string): Markup =>
  fold(title, [about && hint(about), formGrid(fields)], { boxed: true });

/** `bands` names the acts that the scene has pages for. */
export const eventDetailsFields = (show: CommunityEvent, bands: readonly { id: string; name: string }[]): Markup =>
  html`${admissionFields(show)}${creditFields(show)}${setTimeFields(show, bands)}`;

const admissionFields = (show: CommunityEvent): Markup => {
  // The default covers only a show whose `ticketing` is undefined, and makes its ticket plan start
  // as `Not confirmed`.
  const { admission, ticketing = { state: 'unknown' } } = show;
  // Fallback for a show without an `admission` record. Its type fills the price list, but its
  // `cap` fills the amount only when that type is `fixed`, and only when the record has neither
  // `amount` nor `min`.
  const older = admissionPrice(show);
  const zone = show.timeZone || sceneZone;
  // An absent date is parsed as an empty string, which gives NaN and leaves both on-sale fields
  // blank. Otherwise the stored instant is split into a date and a time in the show's own zone,
  // the same zone that the label of the time field names.
  const opening = Date.parse(ticketing.onSaleAt ?? '');
  const onSale = Number.isNaN(opening) ? { date: '', time: '' } : wallClock(opening, zone);
  // `String` turns an absent value into `undefined`, which is no key of this table, so fees that
  // nobody has stated stay `unknown` and aren't shown as additional.
  const fees = { true: 'included', false: 'additional' }[String(admission?.feesIncluded)] ?? 'unknown';
  return part(
    'Admission & ticket details',
    html`${timeField('doorsTime', 'Doors / optional', show.doorsTime)}${timeField('showTime', 'Show starts / optional', show.showTime)}
      ${wide(selectField('admissionType', 'Listed price type', priceTypes, admission?.type ?? older.type))}
      ${amount('admissionAmount', 'Price / range minimum', admission?.amount ?? admission?.min ?? (older.type === 'fixed' ? older.cap : ''), chooses('admissionType', 'fixed', 'unknown', 'free'))}${amount('admissionMax', 'Range maximum / range only', admission?.max, chooses('admissionType', 'range'))}
      ${input('admissionCurrency', 'Currency code', admission?.currency || 'USD', 'text', html`maxlength="3"`)}${selectField('admissionFees', 'Fees', feeChoices, fees)}
      ${wide(selectField('ticketState', 'Admission / ticket plan', ticketStates, ticketing.state))}
      ${input('onSaleDate', 'On-sale date / optional', onSale.date, 'date', chooses('ticketState', 'on_sale_later', 'unknown', 'available'))}${timeField('onSaleTime', `On-sale time / ${zone}`, onSale.time)}
      ${input('sellerName', 'Ticket seller / box office name', ticketing.sellerName, 'text', html`maxlength="150"`)}
      ${input('supportUrl', 'Seller order/refund support / optional', ticketing.supportUrl, 'url')}
      ${input('waitlistUrl', 'Official waitlist link / waitlist only', ticketing.waitlistUrl, 'url', chooses('ticketState', 'waitlist', 'unknown', 'sold_out'))}
      ${area('admissionInstructions', 'Public admission instructions', ticketing.instructions, html`maxlength="1500" rows="3"`)}
      ${area('rescheduleInstructions', 'Public reschedule / existing-ticket instructions', ticketing.rescheduleInstructions, html`maxlength="1500" rows="3"`)}`,
    'These are public visitor facts. Unknown stays unknown. Do not put guarantees, internal budgets or private instructions here.',
  );
};

const creditFields = ({ flyer, flyerCredit }: CommunityEvent): Markup =>
  part(
    'Flyer credit & caption',
    html`${input('flyerCreditName', 'Flyer artist / only if known', flyerCredit?.name || flyer?.credit, 'text', html`maxlength="200"`)}
      ${input('flyerCreditUrl', 'Flyer artist credit link / optional', flyerCredit?.url, 'url')}
      ${area('flyerCaption', 'Flyer caption / optional', flyerCredit?.caption, html`maxlength="500" rows="2"`)}`,
    '',
  );

/**
 * Builds one fieldset for each act in the lineup. The field names end in the act's id, and
 * `data-public-set` repeats that id, which is how `readEventDetails` finds the fields again. An
 * act that isn't in `bands` is headed by its bare id.
 */
const setTimeFields = (
  { artistIds = [], publicSchedule, ...show }: CommunityEvent,
  bands: readonly { id: string; name: string }[],
): Markup =>
  part(
    'Publish public set times',
    html`${artistIds.map((id) => {
      const set = publicSchedule?.items.find(({ artistId }) => artistId === id);
      const days: Labels<string> = [
        ['0', 'Show day'],
        ['1', 'After midnight / next day'],
      ];
      const times = [
        // The published time is a plain text field, which a time cannot follow by itself.
        html`<label>Start${clockControl(`setTime_${id}`, set?.time, false, clockAfter(startTimeOf(show)))}</label>`,
        timeField(`setEnd_${id}`, 'End / optional', set?.end),
        selectField(`setDay_${id}`, 'Day', days, set?.dayOffset ?? 0),
      ];
      return fieldset(bands.find((band) => band.id === id)?.name ?? id, formGrid(times, { columns: 3, short: true }), {
        attributes: html`data-public-set="${id}"`,
      });
    })}${checked('publishSetTimes', 'Publish these times as the public schedule for this date and lineup', Boolean(publicSchedule?.approvedAt))}`,
    'Only the set times below become public. Private run of show, load-in and crew times stay in Crew HQ. Date or lineup changes invalidate this approval; review and publish the matching times again.',
  );

/** The lists of days in which `followMidnight` has chosen the next day. */
const chosenHere = new WeakSet<Element>();

/** A set after midnight is on the next day, so typing its start chooses that day, where it can be changed back. */
export const followMidnight = (form: HTMLFormElement, field: HTMLElement): void => {
  // Any field that isn't the start of a set gives no match and ends here. For `setTime_abc`,
  // `band` is `abc`, which leads to `setDay_abc`.
  const [, band] = /^setTime_(.+)/.exec(field.dataset.clockInput ?? '') ?? [];
  if (!band) return;
  const data = new FormData(form);
  const text = (name: string): string => String(data.get(name) ?? '');
  // Compares text, which works because zero-padded 24-hour times sort in clock order: `00:30` is a
  // small hour, `06:00` is not. An empty time would sort first, so it is ruled out.
  const isSmallHour = (time: string): boolean => time !== '' && time < '06:00';
  // After doors at 11 PM, a show may start after midnight itself.
  const opening = text('doorsTime') || startTimeOf({ showTime: text('showTime'), time: text('time') });
  // With an opening at 20:00, a set at 00:30 is on the next day. If the show itself opens at
  // 00:15, a set at 01:00 is still on the show day, as both are small hours.
  const isNextDay = isSmallHour(text(`setTime_${band}`)) && !isSmallHour(opening);
  const day = form.elements.namedItem(`setDay_${band}`) as HTMLSelectElement;
  // `defaultValue` is the start that the form was rendered with, so a stored set after midnight
  // can also return to the show day when it is moved to the evening.
  const wasSmallHour = isSmallHour(clockValue((field as HTMLInputElement).defaultValue));
  // Stops if the day is already right. It also stops before going back to the show day, unless the
  // stored start was a small hour or this function has set the list before. So a next day that the
  // member chose by hand for a 23:00 set survives a change to 23:30.
  if (isNextDay === (day.value === '1') || !(isNextDay || wasSmallHour || chosenHere.has(day))) return;
  chosenHere.add(day);
  day.value = isNextDay ? '1' : '0';
  // Setting `value` from a script fires no events, so both are sent by hand, and they bubble so
  // that listeners on the form hear of the change.
  for (const type of ['input', 'change']) day.dispatchEvent(new Event(type, { bubbles: true }));
};

/* ---- Reading them back ---- */

type Details = Pick<
  ShowEdit,
  'doorsTime' | 'showTime' | 'admission' | 'ticketing' | 'flyerCredit' | 'publishSetTimes' | 'publicSetTimes'
>;

/** Refuses times that would be dropped, as they only count beside another field. */
export const readEventDetails = (data: FormData, form: HTMLFormElement): Details => {
  const text = (name: string): string => String(data.get(name) ?? '');
  const fees = text('admissionFees');
  // Follows the fieldsets in the form rather than the show's record, so the order is that of the
  // page. A day that is absent or isn't a number becomes 0, the show day.
  const publicSetTimes = [...form.querySelectorAll<HTMLElement>('[data-public-set]')].map(
    ({ dataset: { publicSet: artistId = '' } }): PublicSetTime => ({
      artistId,
      time: text(`setTime_${artistId}`),
      end: text(`setEnd_${artistId}`),
      dayOffset: Number(text(`setDay_${artistId}`)) || 0,
    }),
  );
  // An amount that was there when the form was rendered doesn't block saving. With a stored 10,
  // leaving 10 passes, while typing 12 is refused.
  const price = form.elements.namedItem('admissionAmount') as HTMLInputElement;
  if (text('admissionType') === 'pwyc' && price.value && price.value !== price.defaultValue)
    throw new Error(
      '“Pay what u can” is listed without an amount. Clear it and name it in the instructions, or choose another price type.',
    );
  if (text('onSaleTime') && !text('onSaleDate')) throw new Error('Enter the on-sale date too, or clear its time.');
  if (publicSetTimes.some(({ time, end }) => end && !time))
    throw new Error('Enter when the set starts too, or clear its end.');
  // For `unknown` fees the spread adds nothing, so `feesIncluded` is absent rather than false,
  // which would mean additional fees. The on-sale moment goes out as a separate date and time, not
  // as the instant that the record holds. An unticked box is missing from the form data, so `has`
  // is enough for `publishSetTimes`.
  return {
    doorsTime: text('doorsTime'),
    showTime: text('showTime'),
    admission: {
      type: text('admissionType') as AdmissionListing['type'],
      amount: text('admissionAmount'),
      max: text('admissionMax'),
      currency: text('admissionCurrency'),
      ...(fees !== 'unknown' && { feesIncluded: fees === 'included' }),
    },
    ticketing: {
      state: text('ticketState') as TicketingPlan['state'],
      onSaleDate: text('onSaleDate'),
      onSaleTime: text('onSaleTime'),
      waitlistUrl: text('waitlistUrl'),
      sellerName: text('sellerName'),
      supportUrl: text('supportUrl'),
      instructions: text('admissionInstructions'),
      rescheduleInstructions: text('rescheduleInstructions'),
    },
    flyerCredit: { name: text('flyerCreditName'), url: text('flyerCreditUrl'), caption: text('flyerCaption') },
    publishSetTimes: data.has('publishSetTimes'),
    publicSetTimes,
  };
};
