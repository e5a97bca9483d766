/** Narrows a list that is drawn already, without a read. */

/**
 * Hides each row (`data-match`) whose text does not fit what the control (`data-list-filter`) says, and shows the
 * line `data-no-match` when none is left. A redraw may have put typing back, so it also runs at once.
 */
export const filterList = (
  section: HTMLElement,
  signal: AbortSignal,
  fits: (text: string, query: string) => boolean,
): void => {
  const control = section.querySelector<HTMLInputElement | HTMLSelectElement>('[data-list-filter]');
  if (!control) return;
  const apply = (): void => {
    const query = control.value.trim().toLowerCase();
    const rows = [...section.querySelectorAll<HTMLElement>('[data-match]')];
    for (const row of rows) row.hidden = !fits(row.dataset.match ?? '', query);
    section.querySelector('[data-no-match]')?.toggleAttribute(
      'hidden',
      rows.some(({ hidden }) => !hidden),
    );
  };
  control.addEventListener('input', apply, { signal });
  control.form?.addEventListener('submit', (event) => event.preventDefault(), { signal });
  apply();
};
