/** The small pieces of a page that most screens repeat. */

import { html, type Markup, nothing } from './markup.ts';
import { dayLabel, instantLabel } from './time/labels.ts';
import './small-markup.css';

/** A calendar day "YYYY-MM-DD" as people read it. */
export const date = (day: string): string => dayLabel(day);

/** An instant as the reader's own clock shows it. */
export const dateTime = (instant: string): string => instantLabel(instant, { zone: 'device' });

export const empty = (title: string, body: string, action: Markup = nothing): Markup =>
  html`<div class="empty"><h3>${title}</h3><p>${body}</p>${action}</div>`;

/** A page that cannot be shown says so in one way, wherever its address leads. */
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

/** For a show without a flyer: a list hangs its title, in letters that leave the longest word whole. */
export const handbill = (title: string): Markup => html`data-handbill="${title}" ${longestWord(title)}`;

/** How small a name in poster type must be, so that no word of it breaks. */
export const longestWord = (name: string): Markup =>
  html`style="--longest-word: ${Math.max(...name.split(/[\s-]/).map(({ length }) => length))}"`;

/** The place of an item's reactions; they come once it is on the page. */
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

/** The entries of a list that was typed with commas. */
export const csv = (text: string): string[] =>
  text
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);

/** The entries of a list that was typed one to a line. */
export const typedLines = (text: string): string[] => text.split('\n').flatMap((line) => line.trim() || []);

/** One `label | address` on each line. A line without a label gets an empty one, or is refused if there is a `refusal`. */
export const labelledLinks = (text: string, refusal?: string): { label: string; url: string }[] =>
  typedLines(text).map((line) => {
    const bar = line.indexOf('|');
    if (bar < 1 && refusal) throw new Error(refusal);
    return { label: line.slice(0, Math.max(bar, 0)).trim(), url: line.slice(bar + 1).trim() };
  });
