/** The shows saved on this device and in the member's account, with a way to each of them. */
import './device-saves-dialog.css';
import { path } from '../kit/answers.ts';
import { fill, html, type Markup, nothing } from '../kit/markup.ts';
import type { PublicShow } from '../records/show-records.ts';
import { devicePlans, setDevicePlan } from '../shows/shared/device-plans.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatus } from '../shows/shared/public-show-status.ts';
import { listedDay } from '../shows/shared/show-utils.ts';
import type { LandingPlans } from './landing-plans.ts';

let dialog: HTMLDialogElement | undefined;

/** The shows that the account keeps, as of the last opening. */
let inAccount: readonly string[] = [];

export const openDeviceSaves = (page: LandingPlans, accountSaves: readonly string[]): void => {
  inAccount = accountSaves;
  dialog ??= create(page);
  draw(dialog, page);
  if (!dialog.open) dialog.showModal();
};

const create = (page: LandingPlans): HTMLDialogElement => {
  const made = document.createElement('dialog');
  made.className = 'device-plans-dialog';
  made.setAttribute('aria-labelledby', 'device-plans-title account-plans-title');
  made.addEventListener('click', (event) => {
    const { dataset } = (event.target as Element).closest('button') ?? made;
    if ('deviceClose' in dataset) made.close();
    if (dataset.deviceRemove) {
      setDevicePlan(dataset.deviceRemove, false);
      draw(made, page);
      made.querySelector('button')?.focus();
    }
    if (dataset.deviceShow) {
      made.close();
      page.openShow(dataset.deviceShow);
    }
  });
  document.body.append(made);
  return made;
};

const draw = (box: HTMLDialogElement, page: LandingPlans): void => {
  const { ids, persistent } = devicePlans();
  const shows = new Map(page.getShows().map((show) => [show.id, show]));
  const note = persistent
    ? 'These private saves stay in this browser until removed or browser data is cleared.'
    : 'Browser storage is unavailable. These saves last only for this visit.';
  const list = html`<ul class="device-plans">${ids.map((id) => line(id, shows.get(id), removeButton(id)))}</ul>
    <p><a class="pill" href="/community/#/saved">Review these in Community</a></p>
    <p class="muted">Your account saves change only after you review and confirm the transfer.</p>`;
  const onDevice = html`<h2 id="device-plans-title">Saved on this device</h2>
    <p class="muted">${note}</p>
    ${ids.length ? list : nothingHere}`;
  const kept = inAccount.map((id) => (shows.has(id) ? line(id, shows.get(id)) : unlisted(id)));
  fill(
    box,
    html`<button type="button" class="dialog-close" data-device-close aria-label="Close saved device shows">×</button>
      ${(ids.length > 0 || !kept.length) && onDevice}
      ${kept.length > 0 && html`<h2 id="account-plans-title">Saved in your account</h2><ul class="device-plans">${kept}</ul>${wayToAccount}`}`,
  );
};

const wayToAccount = html`<p><a class="pill" href="/community/#/saved">Saved shows in your account</a></p>`;

/** Saves that were moved to an account are not lost, and this is where people look for them. */
const nothingHere = html`<p>No device saves yet. Try saving a show first.</p>
  <p class="muted">Shows that u saved or moved to your account are kept there.</p>
  ${wayToAccount}`;

const removeButton = (id: string): Markup =>
  html`<button type="button" class="text-button" data-device-remove="${id}">Remove save</button>`;

const unlisted = (id: string): Markup =>
  html`<li><b>A show for members</b><span class="actions"><a href="${path`/community/#/event/${id}`}">Show details</a></span></li>`;

const line = (id: string, show: PublicShow | undefined, remove: Markup = nothing): Markup => {
  if (!show)
    return html`<li><b>Listing currently unavailable</b><small>Your device save is retained.</small><span class="actions">${remove}</span></li>`;
  const day = listedDay(show.date, 'Fri, Mar 5');
  const { state, label } = publicShowStatus(show);
  const facts = [day, publicVenue(show), ['cancelled', 'postponed'].includes(state) && label];
  return html`<li>
    <b>${show.title}</b>
    <small>${facts.filter(Boolean).join(' · ')}</small>
    <span class="actions"><button type="button" class="text-button" data-device-show="${id}">Show details</button>${remove}</span>
  </li>`;
};
