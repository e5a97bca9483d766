/** Choosing and ordering the stickers on the member's page. Changes are collected until they are saved. */
import { FEATURED_LIMIT } from '../../account/shared/profile-vocabulary.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { bindReorder, moved, type Reorder, stepCard } from '../../kit/widgets/reorder.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { EarnedSticker, StickerDefinition } from '../../records/sticker-records.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { featuredIds } from './featured-fold.ts';

/**
 * Draws the cards in the order given. Of three cards, the first says "position 1 of 3" and has its
 * left arrow disabled, the last its right one. The arrows refer to that position text through its
 * id, so the ids are numbered by place and change owner when cards move.
 */
export const featuredStripMarkup = (stickers: readonly StickerDefinition[]): Markup => {
  // Even an empty choice puts a paragraph in the strip. `mount` depends on this, because it takes
  // an empty strip for one that is not set up yet.
  if (!stickers.length) return html`<p class="kx-book-blank">No stickers featured yet.</p>`;
  return html`<ol>${stickers.map((definition, index) => {
    const { id, name } = definition;
    const place = `featured-place-${index + 1}`;
    return html`<li class="featured-drag-card" draggable="true" data-featured-id="${id}">
      <span class="kx-featured-grip" aria-hidden="true">⠿</span>
      <span class="kx-featured-art">${stickerArtMarkup(definition)}</span>
      <strong>${name}</strong>
      <small id="${place}">position ${index + 1} of ${stickers.length}</small>
      <span class="actions">
        <button type="button" class="pill" data-featured-move="previous" aria-label="Move ${name} earlier" aria-describedby="${place}" ${index === 0 && html`disabled`}>←</button>
        <button type="button" class="pill" data-featured-move="next" aria-label="Move ${name} later" aria-describedby="${place}" ${index === stickers.length - 1 && html`disabled`}>→</button>
      </span>
      <label class="checkbox-line"><input type="checkbox" checked value="${id}" data-featured-choice aria-label="Feature ${name} on your page">featured</label>
    </li>`;
  })}</ol>`;
};

/**
 * Keeps the unsaved order in `state.featuredDraft`, not in the page. Dragging, arrows and
 * checkboxes all end in `updateFeatured`, which stores a new draft and draws the fold from it;
 * `send` then reads the ids back from the hidden inputs.
 */
export const createFeatured = (shell: ScreenHelpers) => {
  const { state, api } = shell;
  /** The stickers that the page was drawn with: when the session is read again, it comes without them. */
  let book: EarnedSticker[] = [];
  // A function, because both the draft and the session's profile can be replaced between two
  // calls.
  const inForce = () => featuredIds(state, state.session.profile);

  // Brings the fold and every checkbox in line with the current order. It does nothing on a page
  // without the fold, so it may be called after a save even when the member has moved on.
  const syncFeaturedLimit = (): void => {
    const fold = document.querySelector('.kx-featured-fold');
    if (!fold) return;
    const { featured = [] } = state.session.profile ?? {};
    const ids = inForce();
    const isFull = ids.length >= FEATURED_LIMIT;
    // Compares with the saved list in order, so swapping two stickers counts as a change, and
    // putting them back clears it.
    const isChanged = ids.join() !== featured.join();
    const draw = (hook: string, markup: Markup) => fill(fold.querySelector(hook) as Element, markup);
    // Looks in the member's own book first, then in the catalogue. The empty array makes `flatMap`
    // skip an id that neither knows: it gets no card, but it stays in the count and in the hidden
    // inputs, so saving does not lose it.
    const definitionOf = (id: string) =>
      book.find((row) => row.id === id)?.definition ?? state.catalogue?.achievements.find((one) => one.id === id) ?? [];
    // These inputs are what the form sends. The checkboxes have no name and are left out of the
    // form's data.
    draw('[data-featured-hidden]', html`${ids.map((id) => html`<input type="hidden" name="featured" value="${id}">`)}`);
    draw('[data-featured-strip]', featuredStripMarkup(ids.flatMap(definitionOf)));
    draw(
      '[data-featured-count]',
      html`${ids.length} / ${FEATURED_LIMIT} featured${isFull && ' · Remove one to swap'}${isChanged && ' · Unsaved changes'}`,
    );
    draw('summary', html`Featured on your page · ${ids.length}${isChanged && ' · Unsaved'}`);
    fold.toggleAttribute('data-unsaved', isChanged);
    // Searches the whole document, since there are also checkboxes beside the stickers outside the
    // fold. It has to run after the strip is drawn, so that the new cards' boxes are included.
    for (const box of document.querySelectorAll<HTMLInputElement>('[data-featured-choice]')) {
      box.checked = ids.includes(box.value);
      // At the limit only the unchecked boxes are disabled. The checked ones stay usable, or
      // nothing could be removed to make room.
      box.disabled = isFull && !box.checked;
      box.closest('.kx-sticker-row')?.setAttribute('data-featured-selected', String(box.checked));
    }
  };

  const updateFeatured = (ids: string[]): void => {
    // The draft carries the member's id, and `featuredIds` ignores it once another member is
    // signed in.
    state.featuredDraft = { userId: state.session.profile?.id ?? '', ids };
    syncFeaturedLimit();
  };

  const reorder: Reorder = {
    card: '[data-featured-id]',
    idOf: ({ dataset }) => dataset.featuredId ?? '',
    move: (id, target, after) => updateFeatured(moved(inForce(), id, target, after)),
  };

  const form: Sending<unknown> = {
    inert: true,
    async send(_, data) {
      // `getAll` keeps the order of the inputs, which is the order of the cards.
      const featured = data.getAll('featured');
      const saved = await api<Profile>('/profile/featured', 'PUT', { featured });
      // The session may belong to someone else by the time the answer arrives, so the list is
      // stored only if the ids still match.
      if (state.session.profile?.id === saved.id) state.session.profile.featured = saved.featured ?? [];
      // The checkboxes beside the stickers are outside the form, so one may have been changed during the save.
      if (inForce().join() === featured.join()) delete state.featuredDraft;
      syncFeaturedLimit();
    },
    onConflict: 'kept',
    saved: () => drawAfterWrite(shell, { message: 'Featured stickers saved.', success: true, session: true }),
  };

  return {
    form,
    mount(root: ParentNode): void {
      // `:empty` lets each strip be set up once. A second call on the same page finds it filled
      // and stops, so the drag handlers are not bound twice.
      const strip = root.querySelector<HTMLElement>('[data-featured-strip]:empty');
      if (!strip) return;
      // Must be set before the first drawing below, which takes its definitions from here.
      book = (state.ownerBookSnapshot?.profile ?? state.session.profile)?.book ?? [];
      bindReorder(strip, reorder);
      syncFeaturedLimit();
    },
    step: (button: HTMLElement) => stepCard(button, button.dataset.featuredMove === 'next' ? 1 : -1, reorder),
    choose(box: HTMLInputElement): void {
      // `form` is read now because a checkbox that has been taken off the page no longer belongs
      // to a form.
      const { value, checked, form } = box;
      // The id is taken out first and then added at the end if the box is checked, so it can never
      // be in the list twice. From `a, b`, checking `c` gives `a, b, c`, and unchecking `a` gives
      // `b`.
      updateFeatured([...inForce().filter((id) => id !== value), ...(checked ? [value] : [])]);
      // Removing a card also removes its checkbox, so the focus moves to another control.
      if (!box.isConnected) form?.querySelector<HTMLElement>('[data-featured-choice], [type=submit]')?.focus();
    },
  };
};
