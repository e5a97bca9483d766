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

/** Scrolls the rows of these tabs as far as they need. */
const showCurrent = (tabs: readonly HTMLElement[]): void => {
  for (const tab of tabs) {
    const row = tab.closest(rows);
    if (!row) continue;
    const inner = tab.getBoundingClientRect();
    const outer = row.getBoundingClientRect();
    if (inner.right > outer.right - inner.height)
      row.scrollLeft += (inner.left + inner.right - outer.left - outer.right) / 2;
    if (inner.bottom > outer.bottom) row.scrollTop += inner.bottom - outer.bottom;
  }
};

/** The words grow when their own type arrives. */
let grown: ResizeObserver | undefined;

/** Scrolls each row to its current tab, and gives the one that led to this page. */
export const settleTabs = (root: ParentNode): HTMLElement | undefined => {
  const current = [
    ...root.querySelectorAll<HTMLElement>(`${rows} :is([aria-current], [aria-selected="true"], [aria-pressed="true"])`),
  ];
  showCurrent(current);
  grown?.disconnect();
  grown = new ResizeObserver(() => showCurrent(current));
  for (const tab of current) grown.observe(tab);
  const led = current.find((tab) => pressed && (tab as HTMLAnchorElement).href === pressed && tab.offsetParent);
  pressed = undefined;
  return led;
};
