/** What holds at the door of one show: the venue's facts, and the exceptions made for its date. */
import { messageOf, path, statusOf } from '../kit/answers.ts';
import { fill, html, type Markup, nothing } from '../kit/markup.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import type { ShowPolicyView } from '../records/venue-records.ts';
import { factValue, provenance } from './shared/venue-facts.ts';
import './show-policies.css';

/**
 * Fetches the policies of one show and draws them into a slot: the venue first, then a row for
 * each fact with its value and origin. Each drawing replaces the markup, button included, so the
 * reload listener is attached again every time. A first load refused with 403 or 404 leaves the
 * slot empty, and other failures offer a retry. A failed reload only shows a toast, and the panel
 * already drawn stays.
 */
type Shell = Pick<ScreenHelpers, 'api' | 'toast'>;

/** Where a street address can be seen on a map. */
const mapSearch = 'https://www.openstreetmap.org/search';

const locationOf = ({ venue }: ShowPolicyView): Markup => {
  if (!venue) return html`<p>Venue not confirmed. Unknown policies stay unknown.</p>`;
  const { id, name, address, addressPrivate, generalArea, location, locationInstructions } = venue;
  // Empty strings fall through as well as missing values: with no general area and no
  // neighborhood, a municipality of "Salem" is shown. Only a private location uses the result.
  const area = generalArea || location.neighborhood || location.municipality || 'General area unconfirmed';
  const map = new URLSearchParams({ api: '1', query: address });
  // The private flag is tested before the address, so a private venue shows its area even when the
  // record holds an address.
  const place = addressPrivate
    ? html`<strong>Private location</strong><br>${area}<br>${locationInstructions || 'Exact-location release instructions are unconfirmed. Contact the organizer for this show.'}`
    : address
      ? html`${address} · <a href="${mapSearch}?${map.toString()}" target="_blank" rel="noopener noreferrer">Open map</a>`
      : 'Public address unconfirmed.';
  return html`<a class="pill" href="${path`#/venue/${id}`}">${name}</a><p>${place}</p>`;
};

const factRow = ({ key, label, effective, venue, show }: ShowPolicyView['facts'][number]): Markup => {
  // Age is tested first, so its row names the venue default even if the show has a fact of its
  // own. For other facts, a show's fact means an exception.
  const origin =
    key === 'age'
      ? `This show’s age restriction; venue default: ${factValue(venue)}`
      : show
        ? `Show-specific exception · ${provenance(show)}`
        : `Venue default · ${provenance(venue)}`;
  // For a provided fact, factValue already returns the detail, and a paragraph would repeat it. A
  // "yes" with a detail shows both.
  return html`<div data-fact-state="${effective.state}"><dt>${label}</dt><dd><strong>${factValue(effective)}</strong>${effective.state !== 'provided' && effective.detail && html`<p>${effective.detail}</p>`}<small>${origin}</small></dd></div>`;
};

const panel = (view: ShowPolicyView, show: string): Markup =>
  html`<div class="show-policies" data-venue-show="${show}"><h2>Venue guide & show policies</h2>${locationOf(view)}<dl>${view.facts.map(factRow)}</dl><button type="button" class="text-button" data-venue-show-reload>Reload current venue policies</button></div>`;

/** Fills the place that the show page keeps for it. */
export const mountShowPolicies = async (shell: Shell, slot: HTMLElement, show: string): Promise<void> => {
  const load = () => shell.api<ShowPolicyView>(path`/venue-guides/show/${show}`);
  const draw = (view: ShowPolicyView): void => {
    fill(slot, panel(view, show));
    slot
      .querySelector('[data-venue-show-reload]')
      ?.addEventListener('click', () => load().then(draw, (failure) => shell.toast(messageOf(failure))));
  };
  try {
    draw(await load());
  } catch (failure) {
    if ([403, 404].includes(statusOf(failure) ?? 0)) return fill(slot, nothing);
    fill(
      slot,
      html`<p class="form-error" role="alert">Venue policies could not load.</p><button type="button" class="pill">Retry venue policies</button>`,
    );
    // Once is enough: a failed retry draws a new button with its own listener.
    slot.querySelector('button')?.addEventListener('click', () => mountShowPolicies(shell, slot, show), { once: true });
  }
};
