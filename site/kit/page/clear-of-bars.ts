/** Keeps floating elements at the bottom of the window off the bars and buttons there, which people need next. */

const gap = 12;

/**
 * The bar at a point of the window. An element as high as the window is not a bar, and neither is a sticky column
 * beside the page, nor anything that contains `floating`.
 */
const barAt = (x: number, y: number, floating: Element): DOMRect | undefined => {
  const isBar = (element: Element) =>
    !element.contains(floating) &&
    /fixed|sticky/.test(getComputedStyle(element).position) &&
    element.getBoundingClientRect().top > innerHeight / 2;
  let over = document.elementsFromPoint(x, y).find((element) => !floating.contains(element));
  while (over && !isBar(over)) over = over.parentElement ?? undefined;
  return over?.getBoundingClientRect();
};

/** Moves a floating element up, above every bar that it would cover. */
export const clearOfBars = (floating: HTMLElement): void => {
  let lift = 0;
  const lowestBar = () => {
    floating.style.marginBottom = `${lift}px`;
    const { left, right, top, bottom } = floating.getBoundingClientRect();
    const places = [left, (left + right) / 2, right].flatMap((x) => [
      barAt(x, bottom, floating),
      barAt(x, top, floating),
    ]);
    const bar = places.find(Boolean);
    return bar && bottom - bar.top + gap;
  };
  for (let more = lowestBar(); more; more = lowestBar()) lift += more;
};

/** How far an element that opens over the page may reach down before it leaves the window or covers a bar. */
export const roomBelow = (floating: HTMLElement): number => {
  const { left, right, top } = floating.getBoundingClientRect();
  const { offsetTop = 0, height = innerHeight } = visualViewport ?? {};
  const end = offsetTop + height;
  const bar = barAt((left + right) / 2, end - 2, floating);
  return Math.min(bar?.top ?? end, end) - gap - top;
};

const controls = 'a, button, summary, label, input, select, textarea';

/** No control is narrower than this. */
const step = 24;

/**
 * The upper edge of a control under a floating element. The element's final position is used, without its animation.
 */
const controlUnder = ({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): number | undefined => {
  for (const y of [offsetTop, offsetTop + offsetHeight / 2, offsetTop + offsetHeight])
    for (let x = offsetLeft; x <= offsetLeft + offsetWidth; x += step) {
      const control = document.elementFromPoint(x, y)?.closest(controls);
      // A row that is a link as a whole is higher than the link itself.
      if (control) return Math.min(control.getBoundingClientRect().top, y);
    }
  return undefined;
};

/**
 * For a message without buttons, which must not cover any button of the page either. If there are buttons everywhere,
 * it stays in its usual place.
 */
export const standClear = async (message: HTMLElement): Promise<void> => {
  // Wait a frame: the pressed element may just be disappearing, so that everything below moves up.
  await new Promise(requestAnimationFrame);
  clearOfBars(message);
  const usual = message.style.marginBottom;
  for (let edge = controlUnder(message); edge !== undefined; edge = controlUnder(message)) {
    const lift = message.offsetTop + message.offsetHeight - edge + gap;
    if (message.offsetTop - lift < innerHeight / 2) {
      message.style.marginBottom = usual;
      return;
    }
    message.style.marginBottom = `${Number.parseFloat(message.style.marginBottom) + lift}px`;
  }
};

/** Keeps a focused field clear of bars that only stick, or only grow an error line, once their form is edited. */
export const stayAboveBars = (focused: HTMLElement): void => {
  for (const isLastTry of [false, true]) {
    const { left, right, bottom } = focused.getBoundingClientRect();
    const bar = barAt((left + right) / 2, Math.min(bottom, innerHeight) - 2, focused);
    if (!bar) return;
    // The page leaves room for a bar of the usual height. A higher one needs more.
    if (isLastTry) focused.style.scrollMarginBottom = `${bottom - bar.top + gap}px`;
    focused.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    focused.style.scrollMarginBottom = '';
  }
};
