/** The tables of a phase form: their editors, and the buttons that add, move and remove rows. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { type Control, controlsOf } from '../../kit/forms/form-values.ts';
import { built } from '../../kit/markup.ts';
import type { RowCells, RowValue, ShowGuide } from '../../records/production-records.ts';
import { mountLiveRows, patchCell } from '../shared/live-rows.ts';
import { primaryBands, rowHTML } from './fields.ts';
import type { SavedPhase, Table } from './phase-draft.ts';
import { isUnread } from './phase-members.ts';

const rowHook = '[data-guide-row]';

const cellsOf = (row: Element): [string, Control][] =>
  [...row.querySelectorAll<Control>('[data-col]')].map((cell) => [cell.dataset.col ?? '', cell]);

const newRow = (table: HTMLElement, guide: ShowGuide, value?: RowValue): HTMLElement =>
  built(rowHTML(table.dataset.type ?? '', value, primaryBands(guide))).firstElementChild as HTMLElement;

export const setupRows = (form: HTMLFormElement, saved: SavedPhase, guide: () => ShowGuide): Table[] =>
  [...form.querySelectorAll<HTMLFieldSetElement>('[data-guide-table]')].map((table) => {
    const key = table.dataset.guideTable ?? '';
    // A band's row consists of its name only.
    const fromCells = (cells: [string, unknown][]) =>
      (table.dataset.type === 'bands' ? cells[0]?.[1] : Object.fromEntries(cells)) as RowValue;
    // A band's row with the cell "Foo " reads as 'Foo'. In other tables a row reads as an object,
    // such as { name: 'Ann', note: '' }.
    const read = (row: Element) => fromCells(cellsOf(row).map(([column, cell]) => [column, cell.value.trim()]));
    const cellIn = (value: RowValue | undefined, column: string) =>
      typeof value === 'string' ? value : (value as RowCells | undefined)?.[column];
    const editor = mountLiveRows<RowValue>(table.querySelector('[data-guide-rows]') as Element, saved.rows[key], {
      row: rowHook,
      read,
      create: ({ value }) => newRow(table, guide(), value),
      // Drops rows whose cells are all empty. It works for bands too: `Object.values` splits 'Foo'
      // into its letters, and '' gives an empty list.
      keep: (value) => Object.values(value).some(Boolean),
      apply(row, next, base, local, force) {
        // Each cell is settled on its own by `patchCell`, and the row returned is built from those
        // results, not copied from `next`.
        const agreed = cellsOf(row).map(([column, cell]): [string, unknown] => {
          const wanted = String(cellIn(next, column) ?? '');
          // A select cannot take a value that it has no option for: it would become empty, and the
          // next read would lose the saved value. The option must therefore exist before the cell
          // is patched.
          if (cell instanceof HTMLSelectElement && ![...cell.options].some(({ value }) => value === wanted))
            cell.add(new Option(guestlistLabel(wanted), wanted));
          return [column, patchCell(cell, column, wanted, cellIn(base, column), cellIn(local, column), force)];
        });
        return fromCells(agreed);
      },
    });
    // Asked anew each time, since the form disables the guest table when its deadline is no longer
    // open.
    return { key, editor, isClosed: () => table.disabled, isUnread: () => controlsOf(table).some(isUnread) };
  });

/** Runs the action of a table's button. Returns `false` if that changed nothing. */
export const actOnRow = (pressed: HTMLElement, tables: readonly Table[], guide: ShowGuide): boolean => {
  const table = pressed.closest('[data-guide-table]') as HTMLElement;
  const row = pressed.closest<HTMLElement>(rowHook);
  const verb = pressed.dataset.guideAction;
  // A button outside the rows is taken as the one that adds a row, whatever its action is called.
  if (!row) {
    const added = table.querySelector('[data-guide-rows]')?.appendChild(newRow(table, guide));
    added?.querySelector<HTMLElement>('input:not([type="hidden"]), select')?.focus();
    return true;
  }
  // Both neighbours are read before any change, because a removed row has none.
  const before = row.previousElementSibling;
  const after = row.nextElementSibling;
  if (verb === 'remove-row') {
    row.remove();
    // The pressed button has gone with its row. Focus moves to the same button in the next row,
    // else the previous one, else to the button that adds rows.
    (
      (after ?? before)?.querySelector<HTMLElement>(`[data-guide-action="${verb}"]`) ??
      table.querySelector<HTMLElement>('[data-guide-action="add-row"]')
    )?.focus();
    return true;
  }
  // Moves the neighbour instead of the row, so that the pressed button keeps the focus.
  if (verb === 'up-row' && before) row.after(before);
  else if (verb === 'down-row' && after) row.before(after);
  else return false;
  pressed.scrollIntoView({ block: 'nearest' });
  // The editor is told of the move by the row's id, so a row without one gets it first. An
  // existing id is kept.
  row.dataset.liveRow ||= crypto.randomUUID();
  tables.find(({ key }) => key === table.dataset.guideTable)?.editor.move(row.dataset.liveRow);
  return true;
};
