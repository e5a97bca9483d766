/** The effect of each button of the shows page on the filters, and on focus and scroll position. */
import type { Discovery } from './discovery.ts';
import type { ShowFilters } from './show-filters.ts';

type Change = Partial<ShowFilters>;

/** The data attributes of a button. */
type Carried = Readonly<Record<string, string | undefined>>;

const noDates: Change = { when: '', from: '', to: '', month: '', day: '' };
const noPrice: Change = { budget: '', priceMin: '', priceMax: '' };
const noSaves: Change = { savedOnly: false, unsavedOnly: false };
const firstBatch: Change = { page: 1 };

/** By a button's action without its "sd-". */
export const buttonChanges: Readonly<Record<string, (discovery: Discovery, carried: Carried) => Change>> = {
  'match-month': (_, { month = '' }) => ({ month, day: '', ...firstBatch }),
  month: (_, { month = '' }) => ({ month, day: '' }),
  today: ({ today }) => ({ month: today.slice(0, 7), day: today }),
  day: (_, { day = '' }) => ({ day }),
  more: ({ filters }) => ({ page: filters.page + 1 }),
  view: (_, { view }) => ({ view: view as ShowFilters['view'] }),
  when: ({ filters }, { when }) => ({
    when: filters.when === when ? '' : (when as ShowFilters['when']),
    archive: false,
    ...firstBatch,
  }),
  archive: ({ filters }) => ({ archive: !filters.archive, ...noDates, ...firstBatch }),
  'reset-dates': () => ({ archive: false, ...noDates, ...firstBatch }),
  'clear-search': () => ({ q: '', ...firstBatch }),
  clear: () => ({
    q: '',
    scene: '',
    genres: [],
    venue: [],
    promoter: [],
    neighborhood: [],
    age: '',
    access: [],
    ...noPrice,
    ...noSaves,
    ...firstBatch,
  }),
  remove: ({ filters }, { key = '', value }) => ({ ...without(filters, key, value), ...firstBatch }),
};

const without = (filters: ShowFilters, key: string, value: string | undefined): Change => {
  if (key === 'saved') return noSaves;
  if (key === 'budget') return noPrice;
  const chosen = filters[key as keyof ShowFilters];
  return { [key]: Array.isArray(chosen) ? chosen.filter((other) => other !== value) : '' };
};

export interface Landing {
  /** The selector of the element that gets the focus after the change. */
  focus?: string;
  /** The selector of the element that gets the focus if the previous one is gone. */
  heir?: string;
  /** Add the change to the browser's history, so that Back undoes it. */
  push?: boolean;
}

/** Buttons that move the focus away from themselves, by their action. */
export const buttonLandings: Readonly<Record<string, (button: HTMLElement) => Landing>> = {
  'match-month': () => ({ focus: '[data-sd-month-heading]', push: true }),
  day: ({ dataset }) => ({ focus: `[data-action="sd-day"][data-day="${dataset.day}"]` }),
  more(button) {
    const cards = button.parentElement?.querySelectorAll<HTMLElement>('[data-show-id]') ?? [];
    const last = [...cards].at(-1)?.dataset.showId ?? '';
    return { heir: `[data-show-id="${CSS.escape(last)}"] h3 a` };
  },
};
