/** The book as one object: closed, its cover; open, its boards with the index on the flap and a sheet of pages. */
import { html, type Markup } from '../../kit/markup.ts';
import type { BookCover } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { CoverOptions } from '../cover/community-book-cover.ts';
import { bookCoverPaint, defaultBookDesign, defaultMaterialColor } from '../shared/book-paint.ts';
import { type BookRoute, bookPath, bookSections } from '../shared/book-routes.ts';
import { isCategory } from '../shared/sticker-rules.ts';
import type { BookTransition } from './reading-place.ts';
import '../cover/community-book-cover.css';
import '../looks/papers.css';
import './bound-book.css';

/**
 * Draws a whole book from one `Binding`, either closed as its cover or open as a frame with index
 * and pages. `boundBook` first answers a visitor to a private book, then picks the closed or open
 * drawing by the section of the route. The drawing keeps no state: movement comes only from
 * `transition`, so the same binding without it gives the still page. The `data-` attributes and
 * classes written here are also read by the code that restores the reader's place.
 */
export interface Binding {
  profile: Profile;
  route: BookRoute;
  /**
   * Already drawn by the caller, and empty when a visitor opens a private book.
   */
  content: Markup;
  /**
   * Absent when the page should not move. `showBoundBook` first draws without it to load the
   * looks, then adds it for the final drawing.
   */
  transition?: BookTransition | undefined;
  /** Draws the cover, where it is visible: on a closed book, or while the book opens. */
  drawCover(options: CoverOptions): Markup;
}

/**
 * Both comparisons are strict, so a profile that lacks both fields counts as public. The owner is
 * not considered here; callers test `route.owner` themselves.
 */
export const isPrivateBook = ({ locked, bookPublic }: Profile): boolean => locked === true || bookPublic === false;

/**
 * The flap asks for an icon by section key, so a new entry in `bookSections` needs a path here too
 * or the type check fails.
 */
const icons = {
  contents: 'M5 3h14v18H5zM8.5 8h7M8.5 12h7M8.5 16h4',
  shows: 'M3 6h18v4a2 2 0 0 0 0 4v4H3v-4a2 2 0 0 0 0-4zM15 6v2m0 3v2m0 3v2',
  attendance: 'm12 3 2.8 5.8 6.2.9-4.5 4.4 1 6.3-5.5-3-5.5 3 1-6.3L3 9.7l6.2-.9z',
  contributions: 'm4 20 1-5L16 4l4 4L9 19zM14 6l4 4',
  spreads: 'M12 6C9 4 6 4 3 5v14c3-1 6-1 9 1 3-2 6-2 9-1V5c-3-1-6-1-9 1zv14',
  rewards: 'M3 8h18v4H3zM5 12v9h14v-9M12 8v13M12 8C5 8 8 0 12 8c4-8 7 0 0 0',
  code: 'M4 4h6v6H4zM14 4h6v6h-6zM4 14h6v6H4zM14 14h3v3h3v3h-6zM20 14h.01',
  locked: 'M5 11h14v10H5zM8 11V7a4 4 0 0 1 8 0v4M12 15v2',
};

const icon = (name: keyof typeof icons): Markup =>
  html`<svg class="kx-bound-icon" viewBox="0 0 24 24" aria-hidden="true"><path d="${icons[name]}"/></svg>`;

const codeButton = html`<button type="button" class="pill" data-action="member-code">${icon('code')}Check-in code</button>`;

/**
 * The private notice returns before the design is read, so a visitor gets neither cover nor index.
 * Owners pass this test even when their book is private.
 */
export const boundBook = (binding: Binding): Markup => {
  const { profile, route } = binding;
  if (!route.owner && isPrivateBook(profile))
    return html`<section class="kx-book-private">${icon('locked')}<h1>Private Sticker Book</h1><p>This member keeps their collection private.</p></section>`;
  const { cover } = profile.bookDesign ?? defaultBookDesign();
  const title = route.owner ? 'Your Sticker Book' : `${profile.display_name}’s Sticker Book`;
  // The heading is hidden from view but can take focus: `place` moves the focus to it when the
  // page has no title of its own.
  return html`<header class="kx-bound-heading sr-only"><h1 tabindex="-1">${title}</h1></header>
    ${(route.section === 'cover' ? closedBook : openBook)(binding, cover)}`;
};

const closedBook = (binding: Binding, cover: BookCover): Markup => {
  const { profile, route, transition, drawCover } = binding;
  // For a visitor this is `false`, and spreading `false` adds nothing, so their cover options have
  // no count of unopened stickers and no code button.
  const own = route.owner && { waiting: profile.unopenedStickers?.length ?? 0, utility: codeButton };
  return html`<section class="kx-bound-closed" aria-label="Sticker Book cover" data-binding-material="${cover.material}" style="${paintOf(cover)}">
    <div class="kx-bound-object" data-book-motion="${transition?.kind === 'close' && 'close'}">${drawCover({ openHref: bookPath(route, 'contents'), playEmblem: true, ...own })}</div>
    ${route.owner && html`<button type="button" class="pill" data-action="book-cover-edit">Customize</button>`}
  </section>`;
};

/**
 * Uses `||`, so an empty colour also falls back to the default of the material.
 */
const paintOf = ({ material, materialColor, spine }: BookCover): string =>
  bookCoverPaint(materialColor || defaultMaterialColor(material), spine);

/**
 * The kind of transition decides which part moves. `open` marks the frame and lays the swinging
 * cover over it, while `page` and `page-back` mark only the pages, so the boards and the flap stay
 * still.
 */
const openBook = (binding: Binding, cover: BookCover): Markup => {
  const { profile, route, content, transition } = binding;
  const { section } = route;
  const kind = transition?.kind;
  // Only the category sections have a paper of their own in the design; other pages lie on
  // charcoal.
  const paper = isCategory(section) ? (profile.bookDesign ?? defaultBookDesign()).papers[section] : 'charcoal';
  // Check-in is not among `bookSections`, and the cast hides that from the type check, so its
  // title is given by hand. The cover does not reach this function.
  const pageTitle = section === 'check-in' ? 'Check-in code' : bookSections[section as keyof typeof bookSections];
  // `depart` compares the frame's `data-binding-page` with the section being left. If the two stop
  // matching, places are no longer kept. The hinge is a moving copy of the cover, so it is inert
  // and hidden from screen readers.
  return html`<div class="kx-bound-frame" data-binding-page="${section}" data-book-motion="${kind === 'open' && kind}">
    <div class="kx-bound-stage kx-bound-boards" data-binding-material="${cover.material}" data-binding-spine="${cover.spine}" data-binding-page="${section}" style="${paintOf(cover)}">
      ${flap(route)}
      <div class="kx-bound-sheet" data-paper="${paper}">
        ${route.owner && html`<div class="kx-bound-bar">${section !== 'check-in' && codeButton}${tools(section)}</div>`}
        <div class="kx-bound-pages" role="region" tabindex="-1" aria-label="${pageTitle} page" data-book-motion="${kind?.startsWith('page') && kind}">${content}</div>
      </div>
    </div>
    ${kind === 'open' && html`<div class="kx-bound-hinge" aria-hidden="true" inert>${binding.drawCover({ hinge: true, powered: transition?.pedalEngaged === true })}</div>`}
  </div>`;
};

/**
 * Offers the same sections twice, as links and as a picker, both from one filtered list so that
 * they cannot differ.
 */
const flap = (route: BookRoute): Markup => {
  // Rewards are the member's own, so a visitor's index leaves them out.
  const sections = (Object.entries(bookSections) as [keyof typeof bookSections, string][]).filter(
    ([key]) => route.owner || key !== 'rewards',
  );
  // Check-in has no entry in the list. Without the extra selected option, the picker would show
  // the first section as if it were open.
  return html`<div class="kx-bound-flap">
    <nav aria-label="Sticker Book pages">${sections.map(
      ([key, title]) =>
        html`<a href="${bookPath(route, key)}" data-section="${key}" ${key === route.section && html`aria-current="page"`}>${icon(key)}${title}</a>`,
    )}</nav>
    <select aria-label="Sticker Book page" data-book-page-picker>
      ${route.section === 'check-in' && html`<option disabled selected>Check-in code</option>`}
      ${sections.map(([key, title]) => html`<option value="${bookPath(route, key)}" ${key === route.section && html`selected`}>${title}</option>`)}
    </select>
    <a href="${bookPath(route, 'cover')}" data-book-close><span aria-hidden="true">↶</span>Close book</a>
  </div>`;
};

/**
 * On a category page the button names that category; on other pages the attribute is left out.
 */
const tools = (section: string): Markup =>
  html`<details class="kx-bound-settings kx-book-menu">
    <summary class="pill">Book tools</summary>
    <div>
      <button type="button" data-action="book-inside-edit" ${isCategory(section) && html`data-category="${section}"`}>Customize inside</button>
      <a href="#/journal">Show journal</a>
    </div>
  </details>`;
