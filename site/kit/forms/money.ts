/** Amounts in US dollars, as people type them. Records contain whole cents. */
import { fieldMounts } from './field-mounts.ts';

/** The typed amount without its dollar sign. */
export const dollars = (value: unknown): string =>
  String(value ?? '')
    .trim()
    .replace(/^\$\s*/, '');

/** `$12.50`, or an empty text if the input is not an amount with at most seven digits and two decimals. */
export const formatMoney = (value: unknown): string => {
  const amount = dollars(value);
  return /^\d{1,7}(\.\d{0,2})?$/.test(amount) ? `$${Number(amount).toFixed(2)}` : '';
};

const writers = new Map<string, Intl.NumberFormat>();

/** Whole cents as readable text: "$1,250.00". 0 is an amount; only a missing one gives the `empty` text. */
export const moneyLabel = (cents: number | null | undefined, { currency = 'USD', empty = '' } = {}): string => {
  if (typeof cents !== 'number' || !Number.isFinite(cents)) return empty;
  const writer = writers.get(currency) ?? new Intl.NumberFormat('en-US', { style: 'currency', currency });
  writers.set(currency, writer);
  return writer.format(cents / 100 || 0);
};

const moneyField = ({ target }: Event): HTMLInputElement | undefined =>
  target instanceof HTMLInputElement && 'money' in target.dataset ? target : undefined;

const judge = (event: Event): void => {
  const field = moneyField(event);
  if (!field) return;
  const amount = formatMoney(field.value);
  const isWrong = Boolean(field.value.trim()) && !amount;
  field.setCustomValidity(isWrong ? 'Enter a dollar amount with up to two decimal places.' : '');
  if (event.type === 'focusout' && amount) field.value = amount;
};

const startEditing = (event: Event): void => {
  const field = moneyField(event);
  if (!field?.value.startsWith('$')) return;
  field.value = dollars(field.value);
  field.select();
};

/** Handles every field of the page marked `data-money`. */
export const bindMoneyControls = (): void => {
  for (const type of ['input', 'focusout', 'kx-typing-restored']) document.addEventListener(type, judge, true);
  document.addEventListener('focusin', startEditing);
};

fieldMounts.add(bindMoneyControls);
