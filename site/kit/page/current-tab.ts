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

/** Scrolls each row to its current tab, and gives the one that led to this page. */
export const settleTabs = (root: ParentNode): HTMLElement | undefined => {
  const current = [...root.querySelectorAll<HTMLAnchorElement>(`${rows} a[aria-current]`)];
  for (const tab of current) {
    const row = tab.closest(rows) as Element;
    const inner = tab.getBoundingClientRect();
    const outer = row.getBoundingClientRect();
    if (inner.right > outer.right - inner.height)
      row.scrollLeft += (inner.left + inner.right - outer.left - outer.right) / 2;
  }
  const led = current.find((tab) => tab.href === pressed && tab.offsetParent);
  pressed = undefined;
  return led;
};
