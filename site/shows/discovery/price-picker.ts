/** The price filter of the shows page: two sliders on one track, linked with two fields. */
import { html, type Markup } from '../../kit/markup.ts';
import type { Discovery } from './discovery.ts';
import { dollars } from './show-filter-labels.ts';
import { priceBound, priceLimits } from './show-filters.ts';

/** The end of the track: the highest price listed in dollars, or a higher chosen one. */
const priceCeiling = ({ shows, filters }: Pick<Discovery, 'shows' | 'filters'>): number => {
  const { min = 0, max = 0 } = priceLimits(filters);
  // Starting at 99 makes the track end at 100 or more, even if no price is listed.
  let highest = Math.max(99, min, max);
  for (const { priceInfo } of shows)
    if (priceInfo.currency === 'USD') highest = Math.max(highest, priceInfo.min ?? 0, priceInfo.cap ?? 0);
  // Rounds up to a multiple of 25, so 130 gives 150. The limit equals the largest value that the
  // number fields accept.
  return Math.min(999_999, Math.ceil(highest / 25) * 25);
};

export const pricePicker = (discovery: Pick<Discovery, 'shows' | 'filters'>): Markup => {
  const ceiling = priceCeiling(discovery);
  const isFree = discovery.filters.budget === 'free';
  // With free entry chosen, both limits are ignored: the thumbs stand at the ends and the fields
  // are empty.
  const { min, max } = isFree ? {} : priceLimits(discovery.filters);
  // Thumbs move in whole dollars, so a limit of 5.5 puts the thumb at 6 while the field keeps 5.5.
  const thumb = (end: 'min' | 'max', label: string, value: number) =>
    html`<input type="range" data-sd-price-thumb="${end}" aria-label="${label}" min="0" max="${ceiling}" step="1" value="${Math.round(value)}">`;
  const field = (name: string, label: string, placeholder: string, value: number | undefined) =>
    html`<label>${label}<input type="number" name="${name}" inputmode="decimal" min="0" max="999999" step="0.01" placeholder="${placeholder}" value="${value}"></label>`;
  return html`<div class="price-picker">
    <div class="price-track">${thumb('min', 'Minimum ticket price', min ?? 0)}${thumb('max', 'Maximum ticket price', max ?? ceiling)}</div>
    <p class="price-ends" aria-hidden="true"><span>$0</span><span>No max</span></p>
    <div class="pair">${field('priceMin', 'Min ($)', '0', min)}${field('priceMax', 'Max ($)', 'No max', max)}</div>
    <label class="checkbox-line"><input type="checkbox" name="free"${isFree && html` checked`}>Free entry only</label>
    <p class="muted">Uses listed USD ticket prices. Fees may be extra.</p>
  </div>`;
};

/** Synchronizes sliders and fields after one of them changed. */
export const refreshPrice = (form: HTMLFormElement, moved?: EventTarget | null): void => {
  // Relies on `pricePicker` drawing the minimum thumb first.
  const [lower, upper] = form.querySelectorAll<HTMLInputElement>('[data-sd-price-thumb]');
  if (!lower || !upper) return;
  const named = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const [least, most, free] = ['priceMin', 'priceMax', 'free'].map(named) as [
    HTMLInputElement,
    HTMLInputElement,
    HTMLInputElement,
  ];
  const ceiling = Number(upper.max);

  // The lower thumb stops at the upper one: dragged to 40 with the upper at 30, it gives 30. Zero
  // empties the field, which means no minimum.
  if (moved === lower) {
    const value = Math.min(Number(lower.value), Number(upper.value));
    least.value = value ? String(value) : '';
  }
  // The end of the track means no maximum: with a ceiling of 150, 149 is kept and 150 empties the
  // field.
  if (moved === upper) {
    const value = Math.max(Number(lower.value), Number(upper.value));
    most.value = value < ceiling ? String(value) : '';
  }
  // From here on the fields decide, and both thumbs are set from them, whichever control changed.
  const min = priceBound(least.value);
  const max = priceBound(most.value);
  lower.value = min || '0';
  // A maximum of '0' is a text that is not empty, so it stays 0 and does not become the ceiling.
  upper.value = max || String(ceiling);
  lower.setAttribute('aria-valuetext', dollars(min));
  upper.setAttribute('aria-valuetext', max ? dollars(max) : 'No maximum');
  // Disabled controls keep their values, so unticking the box brings the limits back.
  for (const control of [lower, upper, least, most]) control.disabled = free.checked;

  const track = lower.parentElement as HTMLElement;
  // Reads the thumb again, not `min`, because the browser keeps a range value within the track.
  track.style.setProperty('--sd-range-start', `${(Number(lower.value) / ceiling) * 100}%`);
  track.style.setProperty('--sd-range-end', `${(Number(upper.value) / ceiling) * 100}%`);
  // An empty maximum must be excluded, since `Number('')` is 0 and any minimum would seem too
  // high. The message blocks submitting until it is set back to an empty text.
  const isCrossed = !free.checked && max !== '' && Number(min) > Number(max);
  most.setCustomValidity(isCrossed ? 'Enter a maximum at or above the minimum.' : '');
};
