/** Dragging a sticker across the editor's page. */

interface Dragging {
  /** A sticker was pressed, whether or not it will be moved. */
  pressed(sticker: string): void;
  began(): void;
  /** Where the pointer is, in percent of the page. */
  moved(place: { x: number; y: number }): void;
  ended(): void;
}

/** Pointer movements below this many pixels count as a click. */
const SLACK = 5;

export const bindCanvasDrag = (canvas: HTMLElement, { pressed, began, moved, ended }: Dragging): void => {
  let press: { pointer: number; x: number; y: number; page: DOMRect; isDrag: boolean } | undefined;

  canvas.addEventListener('pointerdown', ({ target, button, isPrimary, pointerId, clientX, clientY }) => {
    const sticker = (target as Element).closest<HTMLElement>('[data-spread-select]');
    if (!sticker || button !== 0 || !isPrimary) return;
    // A number that is being typed still belongs to the sticker that was selected until now.
    sticker.focus({ preventScroll: true });
    pressed(sticker.dataset.spreadSelect ?? '');
    const page = (sticker.parentElement as HTMLElement).getBoundingClientRect();
    press = { pointer: pointerId, x: clientX, y: clientY, page, isDrag: false };
    sticker.setPointerCapture(pointerId);
  });

  canvas.addEventListener('pointermove', ({ pointerId, clientX, clientY }) => {
    if (press?.pointer !== pointerId) return;
    if (!press.isDrag) {
      if (Math.hypot(clientX - press.x, clientY - press.y) < SLACK) return;
      press.isDrag = true;
      began();
    }
    const { left, top, width, height } = press.page;
    moved({ x: (100 * (clientX - left)) / width, y: (100 * (clientY - top)) / height });
  });

  for (const type of ['pointerup', 'pointercancel'] as const)
    canvas.addEventListener(type, ({ pointerId }) => {
      if (press?.pointer !== pointerId) return;
      if (press.isDrag) ended();
      press = undefined;
    });

  canvas.addEventListener('dragstart', (event) => event.preventDefault());
};
