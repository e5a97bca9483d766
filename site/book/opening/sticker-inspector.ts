/** A close view of one sticker: where it came from, and what its owner can do with it. */
import { FEATURED_LIMIT } from '../../account/shared/profile-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { sendPress } from '../../kit/forms/after-write.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { date } from '../../kit/small-markup.ts';
import type { Profile } from '../../records/profile-records.ts';
import { ownBook, shownBook } from '../bound/own-book.ts';
import { type StickerRow, stickerRows } from '../collection/sticker-groups.ts';
import { featuredIds } from '../featured/featured-fold.ts';
import { ownerBook } from '../shared/book-routes.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { stickerCategory, stickerCriteria, stickerThreshold } from '../shared/sticker-rules.ts';
import { artistCredit } from '../spreads/spread-artwork.ts';

/**
 * The order of the tests matters. A credit label wins even over an earned date, and a sticker that
 * is not earned gets no claim about how it was verified. Only an earned one is then told apart by
 * its kind: an event first, then automatic or given by staff.
 */
const verification = ({ definition, earned, creditLabel }: StickerRow): string => {
  if (creditLabel) return creditLabel;
  if (!earned) return 'Not earned';
  if (definition.criteria?.kind === 'event') return 'Verified entry';
  return definition.automatic === true ? 'Accepted evidence milestone' : 'Staff-awarded contribution';
};

/**
 * Gaps in the record are put into words instead of leaving an empty row: without an artist's name
 * or an artwork version, the list says that it is not recorded.
 */
const provenance = (row: StickerRow): Markup => {
  const { artistCredit: credit, artworkVersion } = row.definition;
  const facts: [string, Value][] = [
    ['Artist', credit?.name ? artistCredit(credit) : 'Artist credit not recorded yet'],
    ['Artwork version', artworkVersion || 'Legacy artwork · version not recorded'],
    ['Verification', verification(row)],
    ['Sticker identity', `${row.id} · non-tradable`],
  ];
  return html`<dl>${facts.map(([label, value]) => html`<dt>${label}</dt><dd>${value}</dd>`)}</dl>`;
};

/**
 * Offers one button while the choice is simple, and a list of swaps when the featured places are
 * full.
 */
const featuring = (id: string, featured: string[], { book = [] }: Profile): Markup => {
  // A featured sticker takes this branch even at the limit, because removing it needs no free
  // place.
  if (featured.includes(id) || featured.length < FEATURED_LIMIT)
    return html`<button type="button" class="pill ${!featured.includes(id) && 'primary'}" data-action="sticker-feature" data-id="${id}">${featured.includes(id) ? 'Remove from featured' : 'Feature on my page'}</button>`;
  // Each button here carries two ids, the new sticker and the one that gives way, which the
  // feature method reads from the dataset. A featured id without a row in the book can still be
  // replaced: it shows its bare id and no picture.
  return html`<div class="kx-sticker-swap">
    <p>Choose a featured sticker to replace.</p>
    ${featured.map((other) => {
      const definition = book.find((row) => row.id === other)?.definition;
      return html`<button type="button" class="kx-sticker-button" data-action="sticker-feature" data-id="${id}" data-replace="${other}">
        <span aria-hidden="true">${definition && stickerArtMarkup(definition)}</span>${definition?.name ?? other}
      </button>`;
    })}
  </div>`;
};

/**
 * Draws the sticker for any viewer. What only the owner may do comes in ready-made as ownersPart,
 * so this markup needs no knowledge of whose book is open.
 */
const inspector = (row: StickerRow, ownersPart: Value): Markup => {
  const { definition, earned, value, creditLabel } = row;
  // Becomes the id of the show for an event sticker and a false or empty value for the others,
  // which leaves out the link.
  const show = definition.criteria?.kind === 'event' && definition.criteria.eventId;
  // Compares with undefined because a progress of 0 has to be shown, as in "0 / 5 complete". An
  // earned sticker shows its date in the same place instead.
  const progress = value !== undefined && `${value} / ${stickerThreshold(definition)} complete`;
  return html`<div class="kx-sticker-inspect" ${!earned && html`data-unearned`}>
    <h2>${definition.name}</h2>
    <div class="kx-inspect-art">${stickerArtMarkup(definition)}</div>
    <div class="kx-inspect-copy">
      ${definition.description && html`<p class="kx-inspect-lead">${definition.description}</p>`}
      <p class="eyebrow">${earned ? `Earned ${date(earned.slice(0, 10))}` : progress}</p>
      <p>${stickerCriteria(definition, value, Boolean(earned))}</p>
      ${!earned && html`<p class="kx-sticker-tag">Unearned artwork preview · not in your collection</p>`}
      ${provenance(row)}
      ${creditLabel && html`<p class="kx-sticker-credit">${creditLabel}. Kept in the collection; current progress and benefits use accepted evidence.</p>`}
      <div class="actions">${ownersPart}${show && html`<a class="text-button" href="${path`#/event/${show}`}">Open show</a>`}</div>
    </div>
  </div>`;
};

export const createStickerInspector = (shell: ScreenHelpers) => {
  const { api, state, dialog, modal } = shell;
  return {
    async detail(id: string): Promise<void> {
      const person = await shownBook(shell);
      // The row is looked up among the rows made with the catalogue, since a sticker that is not
      // earned can be inspected too. An unknown id opens nothing.
      const row = person && stickerRows(person, true, state.catalogue).find((one) => one.id === id);
      if (!row) return;
      // The buttons need both an earned sticker and an address in the owner's book. Otherwise this
      // is a falsy value in place of the list.
      const ownersPart = row.earned &&
        ownerBook(location.hash) && [
          featuring(id, featuredIds(state, person), person),
          html`<button type="button" class="pill" data-action="book-category-cover" data-category="${stickerCategory(row.definition)}" data-id="${id}">Set as category cover</button>`,
        ];
      modal(inspector(row, ownersPart), true);
    },

    // Adds, removes or swaps a featured sticker, depending on the button's dataset and the present
    // list, and sends the whole new list.
    async feature(button: HTMLElement): Promise<void> {
      const { id = '', replace } = button.dataset;
      const profile = await ownBook(shell);
      // Works on the member's own book, whichever book is shown, and ignores a sticker that has no
      // row in it.
      if (!profile.book?.some((row) => row.id === id)) return;
      const ids = featuredIds(state, profile);
      // A swap keeps the place of the old sticker: with a, b, c featured, putting d for b gives a,
      // d, c. Without a replacement the new one goes last.
      const added = replace ? ids.map((one) => (one === replace ? id : one)) : [...ids, id];
      // An id that is already featured is taken out, whatever was worked out above, so the same
      // button works in both directions.
      const featured = ids.includes(id) ? ids.filter((one) => one !== id) : added;
      await sendPress(button, shell, {
        send: () => api<Profile>('/profile/featured', 'PUT', { featured }),
        saved(answer) {
          // Another member may have signed in while the request ran, and this answer must not
          // overwrite that profile.
          if (state.session.profile?.id !== answer.id) return;
          // The answer becomes the session's profile, except for the unopened stickers, which are
          // carried over from the profile read before the request.
          state.session.profile = { ...answer, unopenedStickers: profile.unopenedStickers ?? [] };
          delete state.featuredDraft;
          // A button that has left the page means that the dialog has closed or shows something
          // else by now, which must stay open.
          if (button.isConnected) dialog.close();
        },
        message: 'Featured stickers saved.',
        success: true,
      });
    },
  };
};
