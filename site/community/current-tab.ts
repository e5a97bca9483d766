/** Tabs that are links: the row shows its current tab, and whoever pressed one stays on it. */

const rows = ':is(.page-tabs, .desk-tabs, .production-subnav, .show-workspace-tabs, .rail, .steps)';

/** Where the tab leads that was pressed last, until its page is drawn. */
let pressed: string | undefined;

document.addEventListener(
  'click',
  ({ target }) => {
    pressed = target instanceof Element ? target.closest<HTMLAnchorElement>(`${rows} a`)?.href : undefined;
  },
  true,
);

/** The width in which a row fades out, in pixels. */
const fade = 20;

/** Also when a tab's words have grown with their own type. A row that shows its current tab already stays as it is. */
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

/** Has each row show its current tab, and gives the one that led to this page. */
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
