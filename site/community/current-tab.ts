/** For tabs that are links: scrolls each row to its current tab, and keeps the focus on the one that was pressed. */

const rows = ':is(.page-tabs, .desk-tabs, .production-subnav, .show-workspace-tabs, .rail, .steps)';

/** The address of the tab that was pressed last, until its page is drawn. */
let pressed: string | undefined;

document.addEventListener(
  'click',
  ({ target }) => {
    pressed = target instanceof Element ? target.closest<HTMLAnchorElement>(`${rows} a`)?.href : undefined;
  },
  true,
);

/** The width of the faded edge of a row, in pixels. */
const fade = 20;

/**
 * Scrolls a row to its current tab, unless that is already visible. This also runs when the tab gets wider because its
 * typeface has loaded.
 */
const centre = new ResizeObserver((tabs) => {
  for (const { target } of tabs) {
    const row = target.closest(rows);
    const inner = target.getBoundingClientRect();
    const outer = row?.getBoundingClientRect() ?? inner;
    if (inner.left >= outer.left - 1 && inner.right <= outer.right - fade) continue;
    row?.scrollBy(
      (inner.left + inner.right - outer.left - outer.right) / 2,
      (inner.top + inner.bottom - outer.top - outer.bottom) / 2,
    );
  }
});

/** Makes every row show its current tab. Returns the tab that led to this page. */
export const settleTabs = (root: ParentNode): HTMLElement | undefined => {
  let led: HTMLElement | undefined;
  centre.disconnect();
  for (const tab of root.querySelectorAll<HTMLAnchorElement>(
    `${rows} :is([aria-current], [aria-selected="true"], [aria-pressed="true"])`,
  )) {
    centre.observe(tab);
    if (pressed && tab.href === pressed && tab.offsetParent) led ??= tab;
  }
  pressed = undefined;
  return led;
};
