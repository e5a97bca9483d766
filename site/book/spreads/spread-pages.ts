/** The shelf of a member's spreads, and the page of one. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { BookSpread } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { stickerWord } from '../opening/seal-shelf.ts';
import { spreadLayouts, spreadLimit } from '../shared/book-design.ts';
import { type BookRoute, bookPath } from '../shared/book-routes.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { type Award, openedAwards } from '../shared/sticker-rules.ts';
import { spreadArtwork } from './spread-artwork.ts';
import './spread-pages.css';

/** The entries that can be drawn, each with its layer among all. */
const available = ({ entries }: BookSpread, awards: readonly Award[]) =>
  entries.flatMap(({ sticker, note }, index) => {
    const award = awards.find(({ id }) => id === sticker);
    return award ? [{ definition: award.definition, note: note?.text, layer: index + 1 }] : [];
  });

const card = (spread: BookSpread, awards: readonly Award[], owner: boolean): Markup => {
  const { id, name, layout, entries, shared } = spread;
  const [first] = available(spread, awards);
  return html`<button type="button" class="kx-spread-card" data-action="book-spread-open" data-id="${id}">
    <span aria-hidden="true">${first && stickerArtMarkup(first.definition)}</span>
    <strong>${name}</strong>
    <small>${spreadLayouts[layout]} · ${entries.length} ${stickerWord(entries.length)}${owner && ` · ${shared ? 'Shared' : 'Private'}`}</small>
  </button>`;
};

/** `alone` when it is the whole page. */
export const customSpreads = (profile: Profile, owner: boolean, { alone = false } = {}): Markup => {
  const { spreads = [] } = profile.bookDesign ?? {};
  if (!owner && !spreads.length) return nothing;
  const awards = openedAwards(profile);
  return html`<section class="kx-custom-spreads">
    <header>
      <h2 ${alone && html`class="kx-bound-section-title" tabindex="-1"`}>My spreads</h2>
      ${owner && spreads.length < spreadLimit && html`<button type="button" class="pill" data-action="book-spread-edit">New spread</button>`}
    </header>
    ${
      spreads.length
        ? html`<div>${spreads.map((spread) => card(spread, awards, owner))}</div>`
        : html`<p class="kx-book-blank">Arrange opened stickers on a page of your own.</p>`
    }
  </section>`;
};

export const spreadsPage = (profile: Profile, route: BookRoute): Markup => {
  if (!route.spread) return customSpreads(profile, route.owner, { alone: true });
  const spread = profile.bookDesign?.spreads.find(({ id }) => id === route.spread);
  if (!spread) return html`<p class="kx-book-blank">This spread is unavailable.</p>`;
  const awards = openedAwards(profile);
  return html`<section class="kx-spread-detail">
    <a class="text-button" data-way-out href="${bookPath(route, 'spreads')}">← Back to Spreads</a>
    <h2 class="kx-bound-section-title" tabindex="-1">${spread.name}</h2>
    <div class="kx-spread-page">${spreadArtwork(spread, awards)}</div>
    <details>
      <summary>Accessible sticker list</summary>
      <ol>${available(spread, awards).map(
        ({ definition, layer, note }) =>
          html`<li>${definition.name} · layer ${layer}${note && html`<p>${note}</p>`}</li>`,
      )}</ol>
    </details>
    <div class="actions">
      ${route.owner && html`<button type="button" class="pill primary" data-action="book-spread-edit" data-id="${spread.id}">Edit spread</button>`}
      ${spread.shared && html`<button type="button" class="pill" data-spread-export="${spread.id}">Export public spread data</button>`}
    </div>
    ${spread.shared && html`<p role="status" data-spread-export-status>Downloads selected public artwork references, credits and explicitly shared notes as JSON. Private notes, memories and benefit history are excluded. Anyone u send the file to can keep a copy.</p>`}
  </section>`;
};
