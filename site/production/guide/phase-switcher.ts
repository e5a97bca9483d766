/** On screens without room for the column of phases, moves it into a dialog that Crew HQ's header opens. */

export const mountPhaseSwitcher = (root: HTMLElement, signal: AbortSignal): void => {
  const sticky = root.querySelector('.production-sticky');
  const rail = root.querySelector('.guide-steps');
  const switcher = root.querySelector<HTMLElement>('[data-phase-switcher]');
  const dialog = switcher?.querySelector('dialog');
  if (!sticky || !rail || !switcher || !dialog) return;
  const part = (name: string) => switcher.querySelector<HTMLElement>(`[data-phase-picker-${name}]`);
  const home = document.createComment('');
  rail.before(home);

  const phone = matchMedia('(max-width: 760px)');
  // On a phone the button is below the sticky header, so it scrolls away and leaves the screen to the phase.
  const hang = () => (phone.matches ? sticky.after(switcher) : sticky.append(switcher));
  hang();
  phone.addEventListener('change', hang, { signal });

  const narrow = matchMedia('(max-width: 1150px)');
  const place = () => {
    switcher.hidden = !narrow.matches;
    if (narrow.matches) return part('options')?.append(rail);
    dialog.close();
    home.after(rail);
  };
  place();
  narrow.addEventListener('change', place, { signal });

  const open = () => {
    if (dialog.open) return;
    part('error')?.setAttribute('hidden', '');
    part('open')?.setAttribute('aria-expanded', 'true');
    dialog.showModal();
    const current = rail.querySelector<HTMLElement>('[aria-current="step"]');
    current?.focus({ preventScroll: true });
    current?.scrollIntoView({ block: 'nearest' });
  };
  part('open')?.addEventListener('click', open, { signal });
  part('close')?.addEventListener('click', () => dialog.close(), { signal });
  dialog.addEventListener('close', () => part('open')?.setAttribute('aria-expanded', 'false'), { signal });
  dialog.addEventListener(
    'click',
    ({ target, clientX: x, clientY: y }) => {
      const { left, right, top, bottom } = dialog.getBoundingClientRect();
      if (target === dialog && (x < left || x > right || y < top || y > bottom)) dialog.close();
    },
    { signal },
  );
};
