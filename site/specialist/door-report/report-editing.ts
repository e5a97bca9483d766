/** Editing a door report: adding and removing rows, and updating the settlement at every keystroke. */
import { roleOptions, suggestCallTime, trackManualCall } from '../../crew/shared/crew-people.ts';
import { formatMoney } from '../../kit/forms/money.ts';
import { mountCrewPickers, setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { built } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { DoorReport } from '../../records/door-report-records.ts';
import { mostRows, type RowGroup } from '../shared/door-report-fields.ts';
import { guaranteeWords } from './report-page.ts';
import { pickerWords, type Row, rowMarkup } from './report-rows.ts';
import { amountLabel, countLabel, summary } from './report-summary.ts';
import { preview, read, rowsOf } from './report-values.ts';

/**
 * The cast checks nothing: if the part is missing, the result is null and the caller fails at its
 * first use.
 */
export const partOf = <Part extends HTMLElement = HTMLInputElement>(scope: Element, hook: string): Part =>
  scope.querySelector(hook) as Part;

/**
 * Setting a value by script fires no event, so one is sent by hand. It bubbles to `typed`, which
 * works the totals out again.
 */
const typeInto = (field: HTMLInputElement, value: string): void => {
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};

/** One hour, starting at the end of the last window. */
const nextWindow = (last?: Element): Row => {
  const start = (last && partOf(last, '[name=end]').value) || '18:00';
  // An end of 23:30 gives (23 + 1) % 24 = 0, so the new window runs from 23:30 to 00:30. Without
  // an earlier end it runs from 18:00 to 19:00.
  return { start, end: String((Number(start.slice(0, 2)) + 1) % 24).padStart(2, '0') + start.slice(2) };
};

/**
 * The listeners bound here sit on the form, so they also serve rows that are added or moved in
 * later, and they end with `signal`.
 */
export const bindEditing = (section: HTMLElement, form: HTMLFormElement, view: DoorReport, signal: AbortSignal) => {
  const { people, callTimes, day } = view;
  const guarantee = partOf(form, '[name="costs.guarantee"]');

  const refresh = (): void => {
    const totals = preview(read(form, 'draft'));
    redraw(partOf(section, '[data-door-report-summary]'), summary(totals));
    const lines = {
      staff: totals.staff.map(({ minutes, pay }) =>
        minutes === null ? '—' : `${countLabel(minutes / 60)} hr · ${amountLabel(pay)}`,
      ),
      merch: totals.merch.map(({ sold, gross }) => `${countLabel(sold)} sold · ${amountLabel(gross)}`),
    };
    // Lines and rows are matched by position, so `read` has to keep the order of the rows. Time
    // windows have no total of their own.
    for (const group of ['staff', 'merch'] as const)
      for (const [at, row] of rowsOf(form, group).entries())
        partOf(row, '[data-door-row-total]').textContent = lines[group][at] ?? '';
  };

  const setGuaranteeMode = (mode: keyof typeof guaranteeWords): void => {
    partOf(form, '[name=guaranteeMode]').value = mode;
    partOf(form, '[data-guarantee-mode]').textContent = guaranteeWords[mode];
  };

  // Who qualifies depends on the position, so the choices, the picker's words and the suggested
  // call time change with it.
  const choosePosition = (row: Element, role: string): void => {
    const list = partOf<HTMLSelectElement>(row, '[name=memberId]');
    const choices = roleOptions(people, role);
    const { empty, placeholder } = pickerWords(choices);
    setPickerOptions(list, choices, list.value, empty);
    partOf(row, '[data-crew-query]').placeholder = placeholder;
    suggestCallTime(row, callTimes, day, role);
  };

  const addRow = (group: RowGroup, button: HTMLElement): boolean => {
    const rows = rowsOf(form, group);
    // At the limit nothing is added, and `press` then leaves the report unmarked.
    if (rows.length >= mostRows[group]) return false;
    button.before(built(rowMarkup(group, group === 'hourly' ? nextWindow(rows.at(-1)) : {}, people)));
    const row = button.previousElementSibling as HTMLElement;
    mountCrewPickers(row);
    suggestCallTime(row, callTimes, day, 'door');
    // Hidden fields, such as the name in a staff row, cannot take focus.
    partOf(row, 'select, input:not([type=hidden])').focus();
    return true;
  };

  const press = ({ target }: Event): void => {
    const button = (target as Element).closest('button');
    const list = button?.closest<HTMLElement>('[data-door-group]');
    // A total of 0 still works, because the text "0" is truthy.
    if (button?.dataset.guaranteeReset) {
      typeInto(guarantee, formatMoney((Number(button.dataset.guaranteeReset) / 100).toFixed(2)));
      // Must follow `typeInto`, whose input event makes `typed` switch to manual.
      setGuaranteeMode('automatic');
    }
    if (!button || !list) return;
    if (button.matches('[data-door-remove]')) {
      button.closest('[data-door-row]')?.remove();
      partOf(list, '[data-door-add]').focus();
    } else if (!button.matches('[data-door-add]') || !addRow(list.dataset.doorGroup as RowGroup, button)) return;
    // The new value marks the list as edited even when a row was only removed, and its event
    // refreshes the totals.
    typeInto(partOf(list, '[data-door-rows]'), crypto.randomUUID());
  };

  const typed = ({ target }: Event): void => {
    if (target === guarantee) setGuaranteeMode('manual');
    if (!(target as Element).matches('[data-crew-query]')) refresh();
  };

  const changed = ({ target }: Event): void => {
    const field = target as HTMLInputElement;
    const row = field.closest('[data-door-row]');
    if (row && field.name === 'role') choosePosition(row, field.value);
  };

  trackManualCall(form, signal);
  form.addEventListener('click', press, { signal });
  form.addEventListener('input', typed, { signal });
  form.addEventListener('change', changed, { signal });
  // A typed guarantee that a redraw has restored still counts as entered by hand.
  if (guarantee.value !== guarantee.defaultValue) setGuaranteeMode('manual');
  // The row totals are drawn empty and get their first text here.
  refresh();
};
