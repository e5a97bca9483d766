/** Actions for everybody on a public show: copying its link and adding it to a calendar. */

import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { copyText, fieldToCopy } from '../../kit/page/copy.ts';
import type { PublicShow } from '../../records/show-records.ts';
import { publicLink } from './event-admission.ts';

/**
 * Draws the markup that mountGuestShowActions relies on: the copy button must stay in the same
 * block as the status line, or copying does nothing.
 */
export const guestShowActions = ({ id, sceneId }: PublicShow): Markup => {
  // Without a scene id the spread adds nothing, so the calendar address carries the event alone.
  const calendar = new URLSearchParams({ event: id, ...(sceneId && { scene: sceneId }) });
  return html`<div class="guest-show-actions actions">
    <button type="button" class="pill" data-copy-guest-show="${path`/community/show/${id}`}">Copy show link</button>
    <a class="pill" href="/calendars/public.ics?${calendar.toString()}" download>Add to calendar</a>
    <p class="muted" data-guest-share-status role="status"></p>
  </div>`;
};

/** Handles these actions, and the buttons that jump to a section of a public show page. */
export const mountGuestShowActions = (root: Document | HTMLElement): void =>
  root.addEventListener('click', (event) => {
    // One listener on the root looks upwards from the clicked element, so it also serves buttons
    // that are drawn later.
    const target = event.target as Element;
    const jump = target.closest<HTMLElement>('[data-guest-jump]')?.dataset.guestJump;
    if (jump) {
      const heading = document.getElementById(jump)?.querySelector('h2');
      // A heading cannot take the focus by itself. The value -1 lets code focus it without adding
      // a Tab stop.
      heading?.setAttribute('tabindex', '-1');
      heading?.focus();
      return;
    }
    const button = target.closest<HTMLElement>('[data-copy-guest-show]');
    if (button) void copyShowLink(button);
  });

const copyShowLink = async (button: HTMLElement): Promise<void> => {
  const block = button.closest('.guest-show-actions');
  const status = block?.querySelector('[data-guest-share-status]');
  // The button holds only a path; the page's own origin makes it a full address that works
  // elsewhere.
  const link = new URL(button.dataset.copyGuestShow as string, location.origin).href;
  // The link must pass as a public address, except on a page served over plain HTTP, where its own
  // links could never pass.
  if (!block || !status || !(publicLink(link) || location.protocol === 'http:')) return;
  const isCopied = await copyText(link, () => {
    const field = fieldToCopy(status, 'Show link to copy', link);
    field.dataset.guestLink = '';
    return field;
  });
  status.textContent = isCopied ? 'Show link copied.' : 'Copy the selected show link.';
};
