/** Breaking seals: a sticker is opened on the server, revealed in the dialog, and filed into its category. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { date } from '../../kit/small-markup.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { EarnedSticker, StickersOpened } from '../../records/sticker-records.ts';
import { accessOf, ownBook } from '../bound/own-book.ts';
import { loadBookLooks } from '../looks/book-sheets.ts';
import { bookChoice, revealStyles } from '../shared/book-design.ts';
import { ownerContents } from '../shared/book-routes.ts';
import { stickerArtwork } from '../shared/sticker-art.ts';
import { categories, stickerCategory } from '../shared/sticker-rules.ts';
import { addFiledRanks } from './filed-ranks.ts';
import { revealMoves, revealStage } from './reveal-stage.ts';
import { SEALS_AT_ONCE, stickerWord } from './seal-shelf.ts';
import { createStickerInspector } from './sticker-inspector.ts';
import './sticker-opening.css';

/** The revealed sticker in the dialog, and the position of its seal on the page. */
interface Revealed {
  sticker: EarnedSticker;
  /**
   * The member whose seal was opened. Filing compares it with the current user before it touches
   * the page.
   */
  member: string;
  /**
   * Decided when the dialog opens, so a later change of the motion setting does not affect this
   * filing.
   */
  moves: boolean;
  top: number;
  railLeft: number;
  /**
   * The place of the seal among those on the page, which the next seal moves into after the
   * redraw.
   */
  index: number;
}

const sinking: Keyframe[] = [
  { transform: 'translateY(0) rotate(0) scale(1)', opacity: 1 },
  { transform: 'translateY(14px) rotate(5deg) scale(.85)', opacity: 0.6 },
  { transform: 'translateY(18px) rotate(7deg) scale(.72)', opacity: 0 },
];

/**
 * These are looked up afresh at each use, since a redraw can replace the elements.
 */
const sealRail = () => document.querySelector('.kx-seal-rail');
const seals = () => [...document.querySelectorAll<HTMLElement>('[data-action="sticker-open"]')];
const titleFor = ({ definition }: EarnedSticker): string => categories[stickerCategory(definition)];
const focusCaughtUp = () => document.querySelector<HTMLElement>('[data-book-complete]')?.focus();

/**
 * The picture and the button below both file the sticker, and share a label that names the
 * category. The reveal style is written into this markup, which is why the style sheets can be
 * found from it before it is shown.
 */
const revealMarkup = (sticker: EarnedSticker, style: string): Markup => {
  const { definition, earned } = sticker;
  const label = `File in ${titleFor(sticker)}`;
  return html`<div class="kx-new-sticker" data-reveal-motion="${revealMoves(style) ? 'on' : 'off'}">
    <h2 class="sr-only">New sticker</h2>
    <button type="button" class="kx-reveal-art" data-action="sticker-file" aria-label="${label}">${revealStage(definition, style)}</button>
    <div class="kx-reveal-copy">
      <p class="eyebrow">Earned ${date(earned.slice(0, 10))}</p>
      <h3 id="new-sticker-name">${definition.name}</h3>
      ${definition.description && html`<p>${definition.description}</p>`}
      <button type="button" class="pill primary" data-action="sticker-file" autofocus aria-describedby="new-sticker-name">${label}</button>
    </div>
  </div>`;
};

const confirmation = (count: number): Markup =>
  html`<h2>Open all ${count} ${stickerWord(count)}?</h2>
    <p>They’ll go straight into their collections. Choose “Keep unopened” if u want to reveal them one at a time.</p>
    <div class="actions">
      <button type="button" class="pill" data-action="sticker-keep-closed" autofocus>Keep unopened</button>
      <button type="button" class="pill primary" data-action="sticker-confirm-all">Open all</button>
    </div>`;

/** Waits for the sticker's picture, so that the seal does not lift from an empty face, but not for long. */
const pictureOf = ({ definition }: EarnedSticker): Promise<unknown> => {
  const picture = Object.assign(new Image(), { src: stickerArtwork(definition) });
  // Whichever comes first ends the wait, after 1.2 seconds at the latest. A picture that fails to
  // decode counts as done, so it cannot stop an opening that the server has accepted.
  return Promise.race([picture.decode().catch(() => {}), new Promise((over) => setTimeout(over, 1200))]);
};

export const createStickerOpening = (shell: ScreenHelpers) => {
  const { api, state, dialog, modal, toast } = shell;
  // Set from the moment the dialog shows a sticker until its filing begins. While it is set, no
  // other opening can start.
  let revealed: Revealed | undefined;
  let isBusy = false;

  /** Only one opening or filing runs at a time. */
  const alone = async (work: () => Promise<void>): Promise<void> => {
    // A call that comes in between is dropped, not queued. Callers that hold a revealed sticker
    // must therefore clear it first.
    if (isBusy || revealed) return;
    isBusy = true;
    try {
      await work();
    } finally {
      // Runs after a failed request as well, otherwise no seal could be opened again on this page.
      isBusy = false;
    }
  };

  // Asked again after each wait that could outlast the visit, so that a late answer does not move
  // or redraw another page.
  const isStillThere = (member: string): boolean => shell.userId() === member && ownerContents(location.hash);

  // Changes the given profile itself. It has to run before recordFiling, which judges by the seals
  // that are left.
  const unseal = (profile: Profile, ids: readonly string[]): void => {
    profile.unopenedStickers = profile.unopenedStickers?.filter((id) => !ids.includes(id)) ?? [];
  };

  const recordFiling = ({ id: member, book = [], unopenedStickers = [] }: Profile, ids: readonly string[]): void => {
    if (!ids.length) return;
    // Names the member once the last seal is gone, and is empty before. With two seals, opening
    // one gives an empty text, and opening the other gives the member's id.
    state.bookCompletion = unopenedStickers.length ? '' : member;
    // Attendance stickers are kept for a later celebration; the others need no more than the
    // filing.
    const ranks = book.filter(({ id, definition }) => ids.includes(id) && definition.series === 'kx-attendance');
    addFiledRanks(
      member,
      ranks.map(({ id }) => id),
    );
  };

  // Puts the member back where the seal was pressed, with the focus on the seal that took its
  // place. It needs the redrawn page.
  const returnToSeals = ({ top, railLeft, index }: Revealed): void => {
    scrollTo({ top, behavior: 'instant' });
    const rail = sealRail();
    // After the third of five is filed, the former fourth has its index. After the last one is
    // filed, the index is empty and the new last seal is taken.
    const next = seals()[index] ?? seals().at(-1);
    if (!rail || !next) {
      focusCaughtUp();
      return;
    }
    rail.scrollLeft = railLeft;
    const around = rail.getBoundingClientRect();
    const seal = next.getBoundingClientRect();
    // Moves the rail just far enough to show the whole seal. In a rail from 0 to 300, a seal from
    // 280 to 360 adds 60, one from -40 to 40 subtracts 40, and one that lies inside adds nothing.
    rail.scrollLeft += Math.max(0, seal.right - around.right) + Math.min(0, seal.left - around.left);
    next.focus({ preventScroll: true });
  };

  // Files the revealed sticker, if there is one. The server has already opened it, so this only
  // closes the dialog, notes the filing and redraws the page.
  const file = (animate = true): Promise<void> | undefined => {
    const taken = revealed;
    // Cleared before anything else, because alone refuses to work while it is set, and because
    // closing the dialog below leads to closed, which would file the same sticker again.
    revealed = undefined;
    return (
      taken &&
      alone(async () => {
        const art = animate && taken.moves && dialog.querySelector('.kx-reveal-art');
        // The last frame is held until the dialog closes, so the sticker does not flash back. A
        // cancelled animation counts as finished.
        if (art)
          await art.animate(sinking, { duration: 245, easing: 'ease-in', fill: 'forwards' }).finished.catch(() => {});
        // The mark is checked because the dialog may have been closed or given other content
        // during the animation.
        if (dialog.dataset.kxOverlay === 'sticker') dialog.close();
        if (!isStillThere(taken.member)) return;
        recordFiling(await ownBook(shell), [taken.sticker.id]);
        // The redraw must come before the return, which measures the new seals. The member may
        // have left during it, hence the second check.
        if (!(await drawAfterWrite(shell)) || !isStillThere(taken.member)) return;
        returnToSeals(taken);
        toast(`Filed in ${titleFor(taken.sticker)}.`, { success: true });
      })
    );
  };

  return {
    ...createStickerInspector(shell),
    file,

    open: (seal: HTMLElement) =>
      alone(async () => {
        const profile = await ownBook(shell);
        const sticker = profile.book?.find(({ id }) => id === seal.dataset.id);
        // A seal may be out of date, for instance when the sticker has been opened since it was
        // drawn. Then nothing is sent.
        if (!sticker || !profile.unopenedStickers?.includes(sticker.id)) return;
        // Measured before the dialog opens and the page changes, for the way back after filing.
        const place = {
          top: scrollY,
          railLeft: sealRail()?.scrollLeft ?? 0,
          index: Math.max(0, seals().indexOf(seal)),
        };
        const style = bookChoice(revealStyles, profile.bookDesign?.reveal, 'peel', accessOf(state));
        const markup = revealMarkup(sticker, style);
        // The three waits run side by side. If the server refuses, the error leaves here, before
        // the seal is removed from the profile or the dialog opens.
        await whileDisabled([seal as HTMLButtonElement], () =>
          Promise.all([api('/sticker-opening', 'POST', { id: sticker.id }), loadBookLooks(markup), pictureOf(sticker)]),
        );
        // Stands before the check of the page, since the server has opened the sticker even if the
        // member has gone elsewhere.
        unseal(profile, [sticker.id]);
        if (!isStillThere(profile.id)) return;
        modal(markup, true);
        dialog.dataset.kxOverlay = 'sticker';
        revealed = { sticker, member: profile.id, moves: revealMoves(style), ...place };
      }),

    /** However the dialog closes, a revealed sticker is filed. */
    closed(): Promise<void> | undefined {
      // The dialog can be open again by the time its closing is reported, and then the new content
      // must be left alone.
      if (dialog.open) return undefined;
      if (dialog.dataset.kxOverlay === 'sticker') delete dialog.dataset.kxOverlay;
      // Nobody sees the dialog any more, so the sinking is skipped. After filing by button nothing
      // is revealed, and this does nothing.
      return file(false);
    },

    async confirmAll(): Promise<void> {
      const count = (await ownBook(shell)).unopenedStickers?.length;
      if (count) modal(confirmation(count));
    },

    openAll: (button: HTMLElement) =>
      alone(async () => {
        const profile = await ownBook(shell);
        const sealed = profile.unopenedStickers ?? [];
        const { opened } = await whileDisabled([button as HTMLButtonElement], () =>
          api<StickersOpened>('/sticker-opening', 'POST', { all: true }),
        );
        // Only the member is checked here, not the page: the filing is recorded even if the same
        // member has moved on.
        if (shell.userId() !== profile.id) return;
        // All are open now, including those opened in another window or by a try whose answer was lost.
        const filed = [...new Set([...sealed, ...opened])];
        unseal(profile, filed);
        recordFiling(profile, filed);
        // More filed than were sealed here means that the server knew of others. With 3 sealed and
        // 5 opened that include them, 5 exceeds 3, and the stored book is dropped as out of date.
        if (filed.length > sealed.length) delete state.ownerBookSnapshot;
        dialog.close();
        await drawAfterWrite(shell, { message: `${filed.length} ${stickerWord(filed.length)} filed.`, success: true });
        focusCaughtUp();
      }),

    async showMore(): Promise<void> {
      // Counted before the redraw, as it is also the index of the first new seal: with 8 shown,
      // the ninth has index 8 and gets the focus.
      const shown = seals().length;
      state.bookSealLimit = (state.bookSealLimit ?? SEALS_AT_ONCE) + SEALS_AT_ONCE;
      await shell.render({ again: 'read' });
      const next = seals()[shown];
      next?.focus({ preventScroll: true });
      next?.scrollIntoView({ block: 'nearest', inline: 'center' });
    },
  };
};
