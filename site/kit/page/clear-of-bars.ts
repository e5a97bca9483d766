/** Keeps what floats at the window's lower edge off the bars there, whose buttons are needed next. */

const gap = 12;

/** The bar that a point of the window lies on. A whole window is none, nor is a column that stays in view beside the page. */
const barAt = (x: number, y: number, floating: Element): DOMRect | undefined => {
  const isBar = (element: Element) =>
    /fixed|sticky/.test(getComputedStyle(element).position) && element.getBoundingClientRect().top > innerHeight / 2;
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
