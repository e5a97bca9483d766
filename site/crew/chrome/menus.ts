/** The menus of the header: their height, and how they close. */

export const mountMenus = (sticky: HTMLElement, signal: AbortSignal): void => {
  const openMenus = () => [
    ...sticky.querySelectorAll<HTMLDetailsElement>(':is(.comfort-more, .crew-mobile-menu)[open]'),
  ];
  // A menu ends at the tab bar or the window's edge, wherever the header is.
  sticky.addEventListener(
    'toggle',
    () => {
      // The top is measured at each opening, since the header may have moved since the last one.
      // In pixels from the window's edge, it lets the style sheet limit the height. Toggle events
      // do not bubble, hence the capturing listener.
      for (const { lastElementChild: body } of openMenus())
        (body as HTMLElement).style.setProperty('--menu-top', `${body?.getBoundingClientRect().top}px`);
    },
    { signal, capture: true },
  );
  const closeBeside = ({ target }: Event): void => {
    for (const menu of openMenus()) menu.open = menu.contains(target as Node);
  };
  document.addEventListener('pointerdown', closeBeside, { signal });
  // By keyup the focus has already moved, so the target is the element that Tab reached, and a
  // menu containing it stays open.
  document.addEventListener('keyup', (event) => event.key === 'Tab' && closeBeside(event), { signal });
  sticky.addEventListener(
    'keydown',
    (event) => {
      // Of nested menus the last in document order is the innermost, so each Escape closes one
      // level.
      const menu = event.key === 'Escape' && openMenus().findLast((one) => one.contains(event.target as Node));
      if (!menu) return;
      event.stopPropagation();
      menu.open = false;
      menu.querySelector('summary')?.focus();
    },
    { signal, capture: true },
  );
  sticky.addEventListener(
    'click',
    ({ target }) => {
      if ((target as Element).closest('details a')) for (const menu of openMenus()) menu.open = false;
    },
    { signal },
  );
};
