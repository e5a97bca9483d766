/** What the buttons of show reposts and tagged posts do. */
import { path } from '../../kit/answers.ts';
import { sendPress } from '../../kit/forms/after-write.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { button, dialogFrame } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ShowRepostOptions } from '../../records/show-repost-records.ts';

/**
 * `data-reposted` holds the text 'true' or 'false', which `toggleRepost` compares to learn what a
 * press should do. The page id is there for the request and for finding the button again after a
 * redraw.
 */
export const showRepostOptionsMarkup = ({ pages }: ShowRepostOptions, eventId: string): Markup =>
  dialogFrame({
    title: 'repost this show',
    line: 'Share it on a band page u manage. The original show information stays linked.',
    body: pages.length
      ? pages.map(({ id, name, reposted }) =>
          button(reposted ? `remove repost from ${name}` : `repost to ${name}`, {
            action: 'toggle-show-repost',
            attributes: html`data-page-id="${id}" data-event-id="${eventId}" data-reposted="${String(reposted)}"`,
          }),
        )
      : html`<p>No approved band pages are linked to your account.</p>`,
  });

const optionsFor = async ({ api }: ScreenHelpers, show: string): Promise<Markup> =>
  showRepostOptionsMarkup(await api<ShowRepostOptions>(path`/events/${show}/repost-options`), show);

export const offerReposts = async (shell: ScreenHelpers, show: string): Promise<void> => {
  // Taken before the request, so that the dialog doesn't open over another page if the reader has
  // moved on meanwhile.
  const isHere = fromHere();
  const options = await optionsFor(shell, show);
  if (isHere()) shell.modal(options);
};

/**
 * Both directions use the same address and differ only in `reposted`. What changes on the page is
 * left to `saved`, which each caller supplies.
 */
const setRepost = (shell: ScreenHelpers, pressed: HTMLElement, reposted: boolean, saved: () => unknown) => {
  const { pageId = '', eventId } = pressed.dataset;
  return sendPress(pressed, shell, {
    send: () => shell.api(path`/bands/${pageId}/show-reposts`, 'POST', { eventId, reposted }),
    saved,
    draws: false,
    message: reposted ? 'Show reposted.' : 'Repost removed.',
  });
};

/**
 * Sends the opposite of the state the button was drawn with: 'true' asks for removal, anything
 * else for a repost.
 */
export const toggleRepost = (shell: ScreenHelpers, pressed: HTMLElement): Promise<void> =>
  setRepost(shell, pressed, pressed.dataset.reposted !== 'true', async () => {
    const { pageId = '', eventId = '' } = pressed.dataset;
    // The options are fetched again so that the labels follow the server and not a guess made
    // here.
    const options = await optionsFor(shell, eventId);
    // A dialog that was closed or redrawn during the request must not be brought back.
    if (!shell.dialog.open || !pressed.isConnected) return;
    shell.modal(options);
    // The pressed button was replaced by the new drawing, so the focus goes to its successor for
    // the same band. Escaping keeps a quote in the id from breaking the selector.
    shell.dialog.querySelector<HTMLElement>(`[data-page-id="${CSS.escape(pageId)}"]`)?.focus();
  });

export const removeRepost = (shell: ScreenHelpers, pressed: HTMLElement): Promise<void> =>
  setRepost(shell, pressed, false, () => {
    // Looked up before the card is removed, because afterwards the button no longer has the
    // section above it.
    const section = pressed.closest('.show-reposts');
    pressed.closest('[data-show-repost]')?.remove();
    // The heading goes with the last card, so no empty section stays behind.
    if (!section?.querySelector('[data-show-repost]')) section?.remove();
  });

export const openTag = async (shell: ScreenHelpers, link: HTMLElement): Promise<void> => {
  const { pageId = '', id, targetId = '', type } = link.dataset;
  const isHere = fromHere();
  // The rest waits for this request. If it fails, the dot, the count and the page stay as they
  // are.
  await shell.api(path`/bands/${pageId}/tag-notifications/seen`, 'POST', { ids: [id] });
  const dot = link.querySelector('.band-tag-dot');
  // The count is touched only if the link still has its dot, so opening a tag twice lowers it
  // once.
  const badge = dot && link.closest('details')?.querySelector<HTMLElement>('summary .count-badge');
  if (badge) {
    // Never falls below zero. A badge of '1' becomes '0' and is hidden.
    const unread = Math.max(0, Number(badge.textContent) - 1);
    badge.textContent = String(unread);
    badge.hidden = !unread;
  }
  dot?.remove();
  // The tag counts as seen either way, but a reader who has gone elsewhere is not pulled back.
  if (!link.isConnected || !isHere()) return;
  if (type === 'photo') await shell.screen('photoViewer').call('open', link, targetId);
  else shell.go(new URL(link.getAttribute('href') ?? '', location.href).hash);
};
