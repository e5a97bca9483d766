/** The fold of the featured stickers as a page draws it, closed. */
import { html, type Markup } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import type { Profile } from '../../records/profile-records.ts';
import './featured-stickers.css';

declare module '../../kit/room.ts' {
  interface State {
    /** An order of featured stickers that is not saved yet. */
    featuredDraft?: { userId: string; ids: string[] };
  }
}

/** The current order: the unsaved one, if there is any. */
export const featuredIds = ({ featuredDraft }: State, profile?: Profile): string[] =>
  featuredDraft && featuredDraft.userId === profile?.id ? featuredDraft.ids : (profile?.featured ?? []);

/** The fold's form is filled once it is on the page, and again after every change. */
export const featuredFold = (state: State, profile: Profile): Markup =>
  html`<details class="kx-featured-fold">
  <summary>Featured on your page · ${featuredIds(state, profile).length}</summary>
  <form id="featured-stickers">
    <p>Drag stickers or use the arrows to reorder. Uncheck a sticker to remove it.</p>
    <p role="status" data-featured-count></p>
    <div data-featured-strip data-scope="all"></div>
    <div data-featured-hidden hidden></div>
    <button type="submit" class="pill primary">Save featured stickers</button>
  </form>
</details>`;
