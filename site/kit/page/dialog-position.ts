/** Keeps the scroll position of the page when dialogs open and close. Call it once. */
export const trackDialogPosition = (): void => {
  const places = new WeakMap<EventTarget, { hash: string; top: number; left: number; focused: Element | null }>();
  const holdStill = (dialog: EventTarget) => {
    const place = places.get(dialog);
    if (place?.hash === location.hash) scrollTo({ top: place.top, left: place.left, behavior: 'instant' });
  };
  document.addEventListener(
    'beforetoggle',
    ({ target, newState }) => {
      if (!(target instanceof HTMLDialogElement) || newState !== 'open') return;
      places.set(target, { hash: location.hash, top: scrollY, left: scrollX, focused: document.activeElement });
      queueMicrotask(() => target.open && holdStill(target));
    },
    true,
  );
  document.addEventListener(
    'close',
    ({ target }) => {
      if (!target) return;
      holdStill(target);
      // An action in the dialog may already have moved the focus to another control.
      const next = document.querySelector(':focus');
      if (next !== places.get(target)?.focused) next?.scrollIntoView({ block: 'nearest' });
      places.delete(target);
    },
    true,
  );
};
