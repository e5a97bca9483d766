/** The Spreads section of a book: its shelf, or the page of one spread. */
import { html, type Markup } from '../../kit/markup.ts';
import type { Profile } from '../../records/profile-records.ts';
import { type BookRoute, bookPath } from '../shared/book-routes.ts';
import { openedAwards } from '../shared/sticker-rules.ts';
import { spreadArtwork } from './spread-artwork.ts';
import { available, customSpreads } from './spread-shelf.ts';

/**
 * Used only for a shared spread, beside its export button. The `status` role lets assistive
 * technology announce text that is later put in here.
 */
const exportNote = html`<p role="status" data-spread-export-status>
  Downloads selected public artwork references, credits and explicitly shared notes as JSON.
  Private notes, memories and benefit history are excluded. Anyone u send the file to can keep a copy.
</p>`;

/**
 * Without a spread in the route, the whole shelf is the page. The edit button depends on
 * `route.owner`, the export button and its note on `spread.shared`, so an owner's private spread
 * has the first without the others.
 */
export const spreadsPage = (profile: Profile, route: BookRoute): Markup => {
  if (!route.spread) return customSpreads(profile, route.owner, { alone: true });
  // A profile without a design, a design without spreads and an unknown id all end in the same
  // message.
  const spread = profile.bookDesign?.spreads?.find(({ id }) => id === route.spread);
  if (!spread) return html`<p class="kx-book-blank">This spread is unavailable.</p>`;
  // Looked up once for both the artwork and the text list, so the two work from the same opened
  // stickers.
  const awards = openedAwards(profile);
  return html`<section class="kx-spread-detail">
    <a class="text-button" href="${bookPath(route, 'spreads')}">← Back to Spreads</a>
    <h2 class="kx-bound-section-title" tabindex="-1">${spread.name}</h2>
    <div class="kx-spread-page">${spreadArtwork(spread, awards)}</div>
    <details>
      <summary>Accessible sticker list</summary>
      <ol>${available(spread, awards).map(
        ({ definition, layer, note }) =>
          html`<li>
            ${definition.name} · layer ${layer}
            ${note && html`<p>${note}</p>`}
          </li>`,
      )}</ol>
    </details>
    <div class="actions">
      ${route.owner && html`<button type="button" class="pill primary" data-action="book-spread-edit" data-id="${spread.id}">Edit spread</button>`}
      ${spread.shared && html`<button type="button" class="pill" data-spread-export="${spread.id}">Export public spread data</button>`}
    </div>
    ${spread.shared && exportNote}
  </section>`;
};
