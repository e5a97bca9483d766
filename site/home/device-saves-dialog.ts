/** A list of the shows saved on this device, with a link to each. */
import './device-saves-dialog.css';
import { fill, html, type Markup } from '../kit/markup.ts';
import type { PublicShow } from '../records/show-records.ts';
import { devicePlans, setDevicePlan } from '../shows/shared/device-plans.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatus } from '../shows/shared/public-show-status.ts';
import { listedDay } from '../shows/shared/show-utils.ts';
import type { LandingPlans } from './landing-plans.ts';

/**
 * Created at the first opening and then reused. Its click listener keeps the page passed at that
 * time, so callers should pass the same one again.
 */
let dialog: HTMLDialogElement | undefined;

/**
 * The content is drawn at every opening, so saves made since the last one appear.
 */
export const openDeviceSaves = (page: LandingPlans): void => {
  dialog ??= create(page);
  draw(dialog, page);
  if (!dialog.open) dialog.showModal();
};

const create = (page: LandingPlans): HTMLDialogElement => {
  const made = document.createElement('dialog');
  made.className = 'device-plans-dialog';
  made.setAttribute('aria-labelledby', 'device-plans-title');
  // One listener on the dialog serves the buttons, because draw replaces them. A click outside a
  // button falls back to the dialog itself, which carries none of these data attributes, so
  // nothing happens.
  made.addEventListener('click', (event) => {
    const { dataset } = (event.target as Element).closest('button') ?? made;
    // This attribute is written without a value, so its presence is tested and not its content.
    if ('deviceClose' in dataset) made.close();
    if (dataset.deviceRemove) {
      setDevicePlan(dataset.deviceRemove, false);
      draw(made, page);
      // The pressed button vanished with the redraw. The focus goes to the first button, which is
      // the close button, so keyboard users stay in the dialog.
      made.querySelector('button')?.focus();
    }
    if (dataset.deviceShow) {
      // A modal dialog makes the rest of the page inert, so it closes before the show opens.
      made.close();
      page.openShow(dataset.deviceShow);
    }
  });
  document.body.append(made);
  return made;
};

const draw = (box: HTMLDialogElement, page: LandingPlans): void => {
  const { ids, persistent } = devicePlans();
  // The saves are bare ids, looked up here among the page's shows. An id without a show gives
  // undefined, and line then draws an entry that can still be removed.
  const shows = new Map(page.getShows().map((show) => [show.id, show]));
  const note = persistent
    ? 'These private saves stay in this browser until removed or browser data is cleared.'
    : 'Browser storage is unavailable. These saves last only for this visit.';
  fill(
    box,
    html`<button type="button" class="dialog-close" data-device-close aria-label="Close saved device shows">×</button>
      <h2 id="device-plans-title">Saved on this device</h2>
      <p class="muted">${note}</p>
      ${
        ids.length
          ? html`<ul class="device-plans">${ids.map((id) => line(id, shows.get(id)))}</ul>
            <p><a class="pill" href="/community/#/saved">Review these in Community</a></p>
            <p class="muted">Your account saves change only after you review and confirm the transfer.</p>`
          : html`<p>No device saves yet. Try saving a show first.</p>`
      }`,
  );
};

const line = (id: string, show: PublicShow | undefined): Markup => {
  const remove = html`<button type="button" class="text-button" data-device-remove="${id}">Remove save</button>`;
  if (!show)
    return html`<li><b>Listing currently unavailable</b><small>Your device save is retained.</small><span class="actions">${remove}</span></li>`;
  const day = listedDay(show.date, 'Fri, Mar 5');
  const { state, label } = publicShowStatus(show);
  // The status is named just for cancelled and postponed shows. Otherwise this entry is false and
  // is filtered out below.
  const facts = [day, publicVenue(show), ['cancelled', 'postponed'].includes(state) && label];
  return html`<li>
    <b>${show.title}</b>
    <small>${facts.filter(Boolean).join(' · ')}</small>
    <span class="actions"><button type="button" class="text-button" data-device-show="${id}">Show details</button>${remove}</span>
  </li>`;
};
