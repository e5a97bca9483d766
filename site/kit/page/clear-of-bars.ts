/** Keeps what floats at the window's lower edge off the bars and buttons there, which are needed next. */

const gap = 12;

/**
 * The bar that a point of the window lies on. A whole window is none, nor is a column that stays in view beside the page,
 * nor what `floating` stands in itself.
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

/** Lifts what floats above every bar that its usual place lies on. */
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

/** How far something that opens over the page may reach down before it leaves the window or lies on a bar. */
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

/** The upper edge of a control that lies under what floats. Its animation is left out: this is where it comes to rest. */
const controlUnder = ({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): number | undefined => {
  for (const y of [offsetTop, offsetTop + offsetHeight / 2, offsetTop + offsetHeight])
    for (let x = offsetLeft; x <= offsetLeft + offsetWidth; x += step) {
      const control = document.elementFromPoint(x, y)?.closest(controls);
      // A row that can be pressed anywhere is higher than its link.
      if (control) return Math.min(control.getBoundingClientRect().top, y);
    }
  return undefined;
};

/**
 * For a message that cannot be pressed itself: it also leaves the buttons of the page free. Where there are buttons
 * everywhere it keeps its usual place.
 */
export const standClear = async (message: HTMLElement): Promise<void> => {
  // What was pressed may leave the page only now, and all below it moves up.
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

/** A bar may stick only once a form is typed in, or grow an error line, and then lies on the very field that has the focus. */
export const stayAboveBars = (focused: HTMLElement): void => {
  for (const isLastTry of [false, true]) {
    const { left, right, bottom } = focused.getBoundingClientRect();
    const bar = barAt((left + right) / 2, Math.min(bottom, innerHeight) - 2, focused);
    if (!bar) return;
    // The page keeps room for its usual bar; a taller one needs the rest as well.
    if (isLastTry) focused.style.scrollMarginBottom = `${bottom - bar.top + gap}px`;
    focused.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    focused.style.scrollMarginBottom = '';
  }
};
