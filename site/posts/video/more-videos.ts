/** "More videos": adds the next page of releases to the cards on the page. */
import { built } from '../../kit/markup.ts';
import type { VideoList } from '../../records/music-records.ts';
import { videoCards } from '../shared/community-video.ts';

const nextPage = async ({ videoMore: offset = '', eventId, artistId }: DOMStringMap): Promise<VideoList> => {
  // An absent event or artist is left out, since URLSearchParams would otherwise send the text
  // "undefined".
  const query = new URLSearchParams({ offset, ...(eventId && { eventId }), ...(artistId && { artistId }) });
  const answer = await fetch(`/api/community/videos?${query}`, {
    credentials: 'same-origin',
    headers: { Accept: 'application/json' },
  });
  const list = (await answer.json()) as VideoList;
  // An error status, a body that is not JSON and an answer without a list all end as a rejection,
  // which moreVideos handles in one place.
  if (!answer.ok || !Array.isArray(list.items)) throw new Error('No list of videos.');
  return list;
};

export const moreVideos = async (button: HTMLButtonElement): Promise<void> => {
  const section = button.closest('.kx-videos');
  const grid = section?.querySelector('.kx-video-grid');
  const status = section?.querySelector('[data-video-more-state]');
  // The disabled state doubles as a lock: a second press while a page is loading ends here.
  if (button.disabled || !grid || !status) return;
  // This must be read before the button is disabled, because disabling it can drop the focus.
  const hadFocus = document.activeElement === button;
  button.disabled = true;
  status.textContent = 'Loading more videos…';
  try {
    const { items, next = null } = await nextPage(button.dataset);
    if (!button.isConnected) return;
    const shown = [...grid.querySelectorAll<HTMLElement>('[data-video-project]')].map(
      (card) => card.dataset.videoProject,
    );
    // Pages can overlap: with a and b shown, a page of b and c adds only c.
    const added = items.filter(({ id }) => !shown.includes(id));
    grid.append(built(videoCards(added)));
    status.textContent = `${added.length} more videos loaded.`;
    // On the last page the button disappears, so the focus moves to the last card's heading, which
    // needs a tabindex to accept it.
    if (next === null) {
      button.hidden = true;
      const heading = grid.lastElementChild?.querySelector('h3');
      heading?.setAttribute('tabindex', '-1');
      heading?.focus({ preventScroll: true });
    } else button.dataset.videoMore = String(next);
  } catch {
    // The stored offset is unchanged, so another press asks for the same page.
    status.textContent = 'More videos could not load. Try again; the videos above are still available.';
  } finally {
    button.disabled = false;
    // Focus returns only if it has fallen to the body, so a place chosen meanwhile is kept.
    if (hadFocus && document.activeElement === document.body) button.focus({ preventScroll: true });
  }
};
