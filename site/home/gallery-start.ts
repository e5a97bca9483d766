/** Loads the gallery when a visitor comes near it. */
import { part } from './landing.ts';

export const prepareLandingGallery = (): void => {
  const section = part('photos');
  // Focus, scrolling and the address can each get here first. Both triggers are undone, so the
  // gallery is opened once.
  const start = (): void => {
    section.removeEventListener('focusin', start);
    watcher.disconnect();
    void import('./gallery.ts').then(({ openGallery }) => openGallery(section));
  };
  const watcher = new IntersectionObserver(([entry]) => entry?.isIntersecting && start(), { rootMargin: '400px' });
  section.addEventListener('focusin', start);
  watcher.observe(section);
  // Must stay below watcher, which start uses.
  if (location.hash === '#photos') start();
};
