/**
 * The filters of the public show list. Their values are in the controls and in the address, so that the Back button and
 * shared links bring them back.
 */
import './show-controls.css';
import { currentMonth, landing, part } from './landing.ts';

const quickFilters = ['when', 'age', 'budget'] as const;

const quick = (name: (typeof quickFilters)[number]): HTMLSelectElement => part(`quick-${name}`);
const search = (): HTMLInputElement => part('show-search');
const monthFilter = (): HTMLSelectElement => part('month-filter');

export const chosenFilters = () => ({
  query: search().value,
  month: monthFilter().value,
  when: quick('when').value,
  age: quick('age').value,
  budget: quick('budget').value,
});

/** Selects a value, or the empty option when there is no such value. */
export const choose = (select: HTMLSelectElement, value: string): void => {
  select.value = value;
  if (select.selectedIndex < 0) select.value = '';
};

export const emptyFilters = (): void => {
  search().value = '';
  for (const select of [monthFilter(), ...quickFilters.map(quick)]) select.value = '';
};

const listAddress = (): string => {
  const { when, age, budget, query, month } = chosenFilters();
  const calendar = landing.view === 'calendar';
  const chosen = {
    when,
    age,
    budget,
    q: query,
    month: calendar ? landing.month : month,
    view: calendar ? 'calendar' : '',
    day: calendar ? landing.day : '',
  };
  const parameters = new URLSearchParams(Object.entries(chosen).filter(([, value]) => value)).toString();
  return `#shows${parameters && `?${parameters}`}`;
};

/** Writes the filters into the address. With `push`, the Back button undoes the change. */
export const rememberShowFilters = (push: boolean): void => {
  const address = listAddress();
  if (address === location.hash) return;
  if (push) history.pushState(history.state, '', address);
  else history.replaceState(history.state, '', address);
};

/** Sets the filters from the address. Without a query there are none; an address of another section changes nothing. */
export const restoreShowFilters = (): void => {
  const { hash } = location;
  if (hash && !hash.startsWith('#shows')) return;
  const query = new URLSearchParams(hash.split('?')[1]);
  const value = (key: string, form: RegExp): string => form.exec(query.get(key) ?? '')?.[0] ?? '';
  search().value = (query.get('q') ?? '').slice(0, 200);
  for (const name of quickFilters) choose(quick(name), query.get(name) ?? '');
  const month = value('month', /^\d{4}-(?:0[1-9]|1[0-2])$/);
  choose(monthFilter(), month);
  landing.month = month || currentMonth();
  landing.view = query.get('view') === 'calendar' ? 'calendar' : 'list';
  landing.day = value('day', /^\d{4}-\d{2}-\d{2}$/);
};
