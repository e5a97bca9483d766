/**
 * The little that parts do by themselves: menus close, repeatable rows move, a copy box copies, a pager scrolls.
 * It uses nothing outside itself, because the specimen page runs its text.
 */
export const bindParts = (copyText: (text: string, fallback: HTMLTextAreaElement) => Promise<boolean>): void => {
  const openMenus = (): HTMLDetailsElement[] => [
    ...document.querySelectorAll<HTMLDetailsElement>('.comfort-more[open]'),
  ];

  /** The focus does not stay behind in what is no longer shown. */
  const close = (menu: HTMLDetailsElement): void => {
    if (menu.contains(document.activeElement)) menu.querySelector('summary')?.focus();
    menu.open = false;
  };

  const isRow = (element: Element | null): element is Element => Boolean(element?.matches('.repeat-row'));

  const addRow = (list: Element): void => {
    const blank = list.querySelector(':scope > template') as HTMLTemplateElement;
    blank.before(blank.content.cloneNode(true));
    const row = blank.previousElementSibling;
    row?.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
    row?.querySelector<HTMLElement>('input:not([type="hidden"]), select, textarea')?.focus();
  };

  /** The neighbour is moved, not the row, so that the pressed button keeps the focus. */
  const rowVerbs: Record<string, (row: Element) => void> = {
    up: (row) => isRow(row.previousElementSibling) && row.after(row.previousElementSibling),
    down: (row) => isRow(row.nextElementSibling) && row.before(row.nextElementSibling),
    remove(row) {
      const neighbour = [row.nextElementSibling, row.previousElementSibling].find(isRow);
      const next = neighbour ?? row.parentElement;
      row.remove();
      next?.querySelector<HTMLElement>('[data-repeat="remove"], [data-repeat="add"]')?.focus();
    },
  };

  const repeat = (button: HTMLElement): void => {
    const verb = button.dataset.repeat as string;
    const row = button.closest('.repeat-row') as Element;
    const list = (verb === 'add' ? button : row).parentElement as Element;
    if (verb === 'add') addRow(list);
    else rowVerbs[verb]?.(row);
    list.dispatchEvent(new Event('change', { bubbles: true }));
  };

  const copy = async (box: Element): Promise<void> => {
    const text = box.querySelector('textarea') as HTMLTextAreaElement;
    const status = box.querySelector('[role="status"]') as Element;
    status.textContent = (await copyText(text.value, text)) ? 'Copied.' : 'Copy the selected text.';
  };

  /** A page that only changes its query keeps the reader's place; the next page of a list is read from its top. */
  const toTopOfList = (pager: Element): void => {
    const list = pager.previousElementSibling;
    if (list && list.getBoundingClientRect().top < 0) list.scrollIntoView({ block: 'start', behavior: 'instant' });
  };

  document.addEventListener('click', ({ target, ctrlKey, metaKey, detail }) => {
    if (!(target instanceof Element)) return;
    for (const menu of openMenus()) if (!menu.contains(target) || target.closest('a, button')) close(menu);
    const tool = target.closest<HTMLElement>('[data-repeat]');
    // The second half of a double press would remove the row that has moved up.
    if (tool && !(detail > 1 && tool.dataset.repeat === 'remove')) repeat(tool);
    const box = target.closest('[data-copy-box]')?.closest('.copy-box');
    if (box) copy(box);
    if (!ctrlKey && !metaKey) target.closest('[data-clears-form]')?.closest('form')?.reset();
    const pager = target.closest('.pager a')?.parentElement;
    if (pager && !ctrlKey && !metaKey) toTopOfList(pager);
  });
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape') return;
    for (const menu of openMenus()) {
      // The dialog around it stays open.
      event.preventDefault();
      close(menu);
    }
  });
};
