/** What fans will read of the price that is being typed on the Show Sheet, with the question that it leaves open. */
import { fill, html, nothing } from '../../kit/markup.ts';
import { button } from '../../kit/parts.ts';
import { admissionPrice } from '../../shows/shared/show-price.ts';
import { feeWords, listingFromWords } from '../shared/price-words.ts';

/**
 * Does nothing if the form lacks the price field or the place for the reading.
 */
export const readPrice = (form: HTMLFormElement): void => {
  const field = form.querySelector<HTMLInputElement>('[name=price]');
  const place = form.querySelector<HTMLElement>('[data-price-reading]');
  if (!field || !place) return;
  const words = field.value.trim();
  // The attribute remembers the words last read. Unchanged words leave the place alone, so its
  // buttons are not replaced needlessly.
  if (place.dataset.priceReading === words) return;
  place.dataset.priceReading = words;
  const admission = listingFromWords(words);
  const { label } = admissionPrice(admission ? { admission } : { price: words });
  // Fees are in question only for an amount above zero whose words do not mention them; a price of
  // 0 asks nothing.
  const isFeeOpen = admission?.amount && admission.feesIncluded === undefined;
  const choice = (name: string, fees: keyof typeof feeWords) =>
    button(name, { small: true, attributes: html`data-fees="${fees}"` });
  fill(
    place,
    html`Fans read: ${label}
      ${isFeeOpen ? html`<span class="cluster">${choice('Fees are included', 'included')}${choice('Fees come on top', 'additional')}</span>` : nothing}`,
  );
  // `fill` has just put new buttons in place, so they need listeners on each reading.
  for (const pressed of place.querySelectorAll<HTMLButtonElement>('[data-fees]'))
    pressed.addEventListener('click', () => {
      field.value = words + feeWords[pressed.dataset.fees as keyof typeof feeWords];
      field.focus();
      // Setting `value` from a script fires no event, so this one tells the form's `input`
      // listeners about the change.
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
};
