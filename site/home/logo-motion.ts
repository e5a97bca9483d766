/** Moves the logo in the header, but only while it is visible and the visitor has not asked for less motion. */

export const initLogoMotion = (): void => {
  const image = document.querySelector<HTMLImageElement>('#masthead-picture img');
  const button = document.getElementById('logo-motion');
  const animated = image?.dataset.animatedSrc;
  if (!image || !button || !animated) return;
  // Read back from the element, so it is the full address. The comparisons below use it too, as
  // the animated one may be written in a shorter form.
  const still = image.src;
  const prefersStill = matchMedia('(prefers-reduced-motion: reduce)');
  const savesData = (navigator as { connection?: { saveData?: boolean } }).connection?.saveData === true;
  // The visitor can still start the logo with the button in either case.
  let paused = prefersStill.matches || savesData;
  let inView = true;
  let waiting = false;

  const mayMove = (): boolean => inView && !document.hidden && !paused;

  const settle = (): void => {
    if (!mayMove()) {
      if (image.src !== still) image.src = still;
      return;
    }
    // Does nothing if a start is already planned or the logo is moving; setting the source again
    // could restart it.
    if (waiting || image.src !== still) return;
    waiting = true;
    whenIdle(() => {
      waiting = false;
      // Asked again, because the logo may have been paused or scrolled away during the wait.
      if (!mayMove()) return;
      image.fetchPriority = 'low';
      image.src = animated;
    });
  };

  const label = (): void => {
    button.textContent = paused ? 'play logo' : 'pause logo';
    button.setAttribute('aria-label', `${paused ? 'Play' : 'Pause'} logo animation`);
  };

  button.addEventListener('click', () => {
    paused = !paused;
    label();
    // A press starts the animation at once, without waiting for an idle moment.
    if (mayMove()) {
      image.fetchPriority = 'auto';
      image.src = animated;
    } else settle();
  });
  prefersStill.addEventListener('change', () => {
    // Only a new wish for less motion acts. Withdrawing it does not start the logo again.
    if (!prefersStill.matches) return;
    paused = true;
    label();
    settle();
  });
  document.addEventListener('visibilitychange', settle);
  new IntersectionObserver(([entry]) => {
    inView = entry?.isIntersecting ?? true;
    settle();
  }).observe(image);
  label();
  button.hidden = false;
};

const whenIdle = (work: () => void): void => {
  // Waits at most 1.2 seconds. Without `requestIdleCallback` the result is undefined, and the work
  // runs just after the next frame is begun.
  const waiting = window.requestIdleCallback?.(work, { timeout: 1200 });
  if (waiting === undefined) requestAnimationFrame(() => setTimeout(work));
};
