/** Filters a list on the page, without asking the server. */
import { sought } from '../../kit/words.ts';

/**
 * Hides each row (`data-match`) that does not match the control (`data-list-filter`), and shows the line
 * `data-no-match` if none is left. Also runs at once, as a redraw may have restored a typed filter.
 */
export const filterList = (
  section: HTMLElement,
  signal: AbortSignal,
  fits: (text: string, query: string) => boolean,
): void => {
  const control = section.querySelector<HTMLInputElement | HTMLSelectElement>('[data-list-filter]');
  if (!control) return;
  const apply = (): void => {
    const query = sought(control.value.trim());
    const rows = [...section.querySelectorAll<HTMLElement>('[data-match]')];
    for (const row of rows) row.hidden = !fits(sought(row.dataset.match ?? ''), query);
    section.querySelector('[data-no-match]')?.toggleAttribute(
      'hidden',
      rows.some(({ hidden }) => !hidden),
    );
  };
  control.addEventListener('input', apply, { signal });
  control.form?.addEventListener('submit', (event) => event.preventDefault(), { signal });
  apply();
};
