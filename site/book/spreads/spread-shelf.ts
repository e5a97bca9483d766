/** The shelf of a member's spreads. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { BookSpread } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { stickerWord } from '../opening/seal-shelf.ts';
import { spreadLayouts, spreadLimit } from '../shared/book-design.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { type Award, openedAwards } from '../shared/sticker-rules.ts';
import './spread-pages.css';

/** The entries that can be drawn, each with its layer among all entries. */
export const available = ({ entries }: BookSpread, awards: readonly Award[]) =>
  entries.flatMap(({ sticker, note }, index) => {
    // An entry whose sticker has no opened award is dropped, but the layer still counts it. If the
    // second of three is missing, the others come out as layers 1 and 3, not 1 and 2.
    const award = awards.find(({ id }) => id === sticker);
    return award ? [{ definition: award.definition, note: note?.text, layer: index + 1 }] : [];
  });

const card = (spread: BookSpread, awards: readonly Award[], owner: boolean): Markup => {
  const { id, name, layout, entries, shared } = spread;
  // The picture is the first entry that can be drawn, which need not be the first entry. The count
  // below is of all entries: with three, one of them unavailable, the card says 3. If none can be
  // drawn, the picture is left out.
  const [first] = available(spread, awards);
  return html`<button type="button" class="kx-spread-card" data-action="book-spread-open" data-id="${id}">
    <span aria-hidden="true">${first && stickerArtMarkup(first.definition)}</span>
    <strong>${name}</strong>
    <small>${spreadLayouts[layout]} · ${entries.length} ${stickerWord(entries.length)}${owner && ` · ${shared ? 'Shared' : 'Private'}`}</small>
  </button>`;
};

/** `alone`: the shelf is the whole page. */
export const customSpreads = (profile: Profile, owner: boolean, { alone = false } = {}): Markup => {
  const { spreads = [] } = profile.bookDesign ?? {};
  // A visitor sees no section at all when there are no spreads. The owner still gets one, with the
  // invitation and the button to start.
  if (!owner && !spreads.length) return nothing;
  const awards = openedAwards(profile);
  // New spread disappears once the number of spreads reaches `spreadLimit`. When the shelf is the
  // whole page, `tabindex="-1"` lets a script focus the heading without making it a tab stop.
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
