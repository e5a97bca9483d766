/**
 * The behaviour of the parts: closing menus, copying from a copy box, scrolling after a change of page. It uses nothing
 * outside itself, because the specimen page runs its source text.
 */
export const bindParts = (copyText: (text: string, fallback: HTMLTextAreaElement) => Promise<boolean>): void => {
  const openMenus = (): HTMLDetailsElement[] => [
    ...document.querySelectorAll<HTMLDetailsElement>('.comfort-more[open]'),
  ];

  /** Move the focus out of a closed menu. */
  const close = (menu: HTMLDetailsElement): void => {
    if (menu.contains(document.activeElement)) menu.querySelector('summary')?.focus();
    menu.open = false;
  };

  const copy = async (box: Element): Promise<void> => {
    const text = box.querySelector('textarea') as HTMLTextAreaElement;
    const status = box.querySelector('[role="status"]') as Element;
    status.textContent = (await copyText(text.value, text)) ? 'Copied.' : 'Copy the selected text.';
  };

  /** If only the query changes, the scroll position stays. The next page of a list must start at its top. */
  const toTopOfList = (pager: Element): void => {
    const list = pager.previousElementSibling;
    if (list && list.getBoundingClientRect().top < 0) list.scrollIntoView({ block: 'start', behavior: 'instant' });
  };

  document.addEventListener('click', ({ target, ctrlKey, metaKey }) => {
    if (!(target instanceof Element)) return;
    for (const menu of openMenus()) if (!menu.contains(target) || target.closest('a, button')) close(menu);
    const box = target.closest('[data-copy-box]')?.closest('.copy-box');
    if (box) copy(box);
    if (!ctrlKey && !metaKey) target.closest('[data-clears-form]')?.closest('form')?.reset();
    const pager = target.closest('.pager :is(a, button)')?.closest('.pager');
    if (pager && !ctrlKey && !metaKey) toTopOfList(pager);
  });
  // An open menu would cover the control that Tab has reached below it.
  document.addEventListener('keyup', ({ key, target }) => {
    if (key === 'Tab') for (const menu of openMenus()) if (!menu.contains(target as Node)) menu.open = false;
  });
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape') return;
    for (const menu of openMenus()) {
      // Keep the dialog around the menu open.
      event.preventDefault();
      close(menu);
    }
  });
};
