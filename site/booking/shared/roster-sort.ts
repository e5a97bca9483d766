/*
 * Orders roster rows and supplies the choices for the sort menus. Each sort key stands for a
 * comparison of two rows, and `compareRoster` goes through the given keys until one of them tells
 * the rows apart. The menu lists are typed with the same keys, so a choice without a comparison
 * does not compile. Two further functions turn the gap to the nearest show into a colour and a
 * label. No state is kept.
 */
import type { RosterArtist, RosterGap } from '../../records/roster-records.ts';

export type RosterRow = Partial<RosterArtist>;

type Comparison = (one: RosterRow, other: RosterRow) => number;

/** Missing figures come last. */
const highest =
  (figureOf: (row: RosterRow) => unknown): Comparison =>
  (one, other) => {
    // Anything that is not a finite number, such as `undefined`, `NaN` or `false`, ranks below all
    // real figures, including 0.
    const [first, second] = [figureOf(one), figureOf(other)].map((figure) =>
      Number.isFinite(figure) ? (figure as number) : Number.NEGATIVE_INFINITY,
    ) as [number, number];
    // Two missing figures give `NaN` here, which has to become 0 so that the next key can decide.
    return second - first || 0;
  };

/**
 * Swapping the rows also turns round the place of missing figures: with "pull-low", bands without
 * a pull come first.
 */
const reversed =
  (compare: Comparison): Comparison =>
  (one, other) =>
    compare(other, one);

/**
 * Only `true` itself counts as local. Any other value gives 0, so this figure is never missing.
 */
const local = highest((row) => Number(row.local === true));
const pull = highest((row) => row.pull);
const reliability = highest((row) => row.reliability);
const listeners = highest((row) => row.listeners);
const shows = highest((row) => row.pastCount);
/**
 * Negated so that the shortest gap is the highest figure: 3 days give -3, which ranks before -20.
 * Without a gap the figure is `false`, which counts as missing.
 */
const near = highest(({ nearest }) => typeof nearest?.days === 'number' && -nearest.days);
const name: Comparison = (one, other) => (one.name ?? '').localeCompare(other.name ?? '');

const comparisons = {
  local,
  'local-pull': (one, other) => local(one, other) || pull(one, other),
  pull,
  'pull-low': reversed(pull),
  reliability,
  'reliability-low': reversed(reliability),
  listeners,
  'listeners-low': reversed(listeners),
  'shows-high': shows,
  'shows-low': reversed(shows),
  'days-near': near,
  'days-far': reversed(near),
  name,
  'name-desc': reversed(name),
} satisfies Record<string, Comparison>;

export type RosterSortKey = keyof typeof comparisons;

/** The first key with a difference decides, and finally the name. */
export const compareRoster = (
  one: RosterRow,
  other: RosterRow,
  sort: string | readonly string[] = 'local-pull',
): number => {
  // A single key is treated as a list of one.
  for (const key of typeof sort === 'string' ? [sort] : sort) {
    // Unknown keys are skipped. `Object.hasOwn` also keeps out inherited names such as
    // "constructor".
    const order = Object.hasOwn(comparisons, key) && comparisons[key as RosterSortKey](one, other);
    if (order) return order;
  }
  return name(one, other);
};

type SortChoice = readonly [key: RosterSortKey, label: string];

/**
 * One select in the sort controls. Its choices exclude each other, so an order holds at most one
 * key per field.
 */
export interface SortField {
  id: string;
  label: string;
  choices: readonly SortChoice[];
}

const field = (id: string, label: string, ...choices: SortChoice[]): SortField => ({ id, label, choices });

export const lineupSortFields: readonly SortField[] = [
  field('location', 'Location', ['local', 'Local first']),
  field('pull', 'Pull', ['pull', 'High to low'], ['pull-low', 'Low to high']),
  field('reliability', 'Reliability', ['reliability', 'Highest first'], ['reliability-low', 'Lowest first']),
  field('listeners', 'Morvane listeners', ['listeners', 'Highest first'], ['listeners-low', 'Lowest first']),
  field('shows', 'K.X shows played', ['shows-high', 'Most first'], ['shows-low', 'Fewest first']),
  field('gap', 'Gap to nearest K.X show', ['days-far', 'Longest gap first'], ['days-near', 'Shortest gap first']),
  field('name', 'Artist name', ['name', 'A–Z'], ['name-desc', 'Z–A']),
];

/**
 * Each key belongs to a different field, as the sort controls require.
 */
export const defaultLineupSort: readonly RosterSortKey[] = ['local', 'days-near', 'reliability', 'listeners', 'pull'];

/** For a menu with a single sort key. */
export const rosterSorts: readonly SortChoice[] = [
  ['local-pull', 'Local first · highest pull'],
  ['pull', 'Pull · high to low'],
  ['reliability', 'Reliability · highest first'],
  ['reliability-low', 'Reliability · lowest first'],
  ['listeners', 'Morvane listeners · highest first'],
  ['listeners-low', 'Morvane listeners · lowest first'],
  ['shows-high', 'K.X shows · most first'],
  ['shows-low', 'K.X shows · fewest first'],
  ['days-near', 'Gap to nearest K.X show · shortest first'],
  ['days-far', 'Gap to nearest K.X show · longest first'],
  ['name', 'Artist name · A–Z'],
];

/** The value of a badge's `data-gap-tone`. Red needs K.X's approval. */
export const gapTone = (days?: number | null): 'unknown' | 'red' | 'orange' | 'yellow' | 'green' => {
  // Must come first, because `null < 7` is true and would give red.
  if (days == null) return 'unknown';
  if (days < 7) return 'red';
  if (days < 10) return 'orange';
  // 14 days are still yellow, 15 are green.
  return days <= 14 ? 'yellow' : 'green';
};

/**
 * A gap of 3 days with the direction "after" reads "3d after". For 0 days the direction is left
 * out.
 */
export const gapLabel = (nearest?: RosterGap | null): string => {
  if (!nearest) return '--';
  return nearest.days === 0 ? 'Same day' : `${nearest.days}d ${nearest.direction}`;
};
