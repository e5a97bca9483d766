/** Small pieces that most screens use. */

import { html, type Markup, nothing } from './markup.ts';
import { dayLabel, instantLabel } from './time/labels.ts';
import './small-markup.css';

/** A calendar day "YYYY-MM-DD" as people read it. */
export const date = (day: string): string => dayLabel(day);

/** A moment in the time zone of the reader's device. */
export const dateTime = (instant: string): string => instantLabel(instant, { zone: 'device' });

export const empty = (title: string, body: string, action: Markup = nothing): Markup =>
  html`<div class="empty"><h3>${title}</h3><p>${body}</p>${action}</div>`;

/** The page for everything that cannot be shown, whatever its address. */
export const closedPage = (title: string, body: string, ways: Markup): Markup =>
  html`<section class="kx-route-notice empty"><h1 class="page-heading">${title}</h1><p>${body}</p>
    <div class="actions" data-way-out>${ways}</div></section>`;

/** The pictures that can be uploaded, as a file field's `accept`. */
export const pictures = 'image/jpeg,image/png,image/webp';

export const chips = (items: readonly string[]): Markup =>
  html`<div class="chips">${items.map((item) => html`<span class="chip">${item}</span>`)}</div>`;

export const avatar = ({ photoUrl, display_name }: { photoUrl?: string | null; display_name?: string }): Markup =>
  html`<span class="avatar">${
    photoUrl ? html`<img src="${photoUrl}" alt="" loading="lazy" decoding="async">` : [...(display_name || 'K.X')][0]
  }</span>`;

/** In a list, a show without a flyer shows its title as a poster. The letters are small enough for the longest word. */
export const handbill = (title: string): Markup => html`data-handbill="${title}" ${longestWord(title)}`;

/** How long the longest word of a name is: poster type gets so small that no word breaks. */
export const longestWord = (name: string): Markup =>
  html`style="--longest-word: ${Math.max(...name.split(/[\s-]/).map(({ length }) => length))}"`;

/** The place for an item's reactions. They load once it is on the page. */
export const reaction = (type: string, id: string): Markup =>
  html`<div class="reaction-bar" data-reaction-type="${type}" data-reaction-id="${id}"><small>reactions</small></div>`;

/** What a visitor sees in place of a members' page. */
export const guest = (): Markup =>
  empty(
    'K.X Community',
    'Sign in to make a page, save shows, and keep your sticker book and rewards together.',
    html`<div class="actions"><button type="button" class="pill primary" data-action="signup">create your account</button><button type="button" class="pill" data-action="signin">sign in</button></div>`,
  );

export const followLabel = (following: boolean, requested: boolean, back: boolean): string => {
  if (following) return 'Following';
  if (requested) return 'Requested';
  return back ? 'Follow back' : 'Follow';
};
