/**
 * Flyers, drawn by code on bright copier paper: for every kind its own picture and its own lettering,
 * as if many hands had made them.
 */
import { chance } from './drawing.ts';
import type { Design, FlyerWords, Stock } from './flyer-sheet.ts';
import { lettered } from './flyers-lettered.ts';
import { pictured } from './flyers-pictured.ts';

/**
 * Each entry is paper, ink and accent in that order, and serves the designs that bring no stock of
 * their own.
 */
const stocks: Stock[] = [
  ['#ff5c8a', '#1a0d12', '#fff3d6'],
  ['#ffd23f', '#1c1508', '#e8352b'],
  ['#4fd1c5', '#07201e', '#fff6dc'],
  ['#f0e6d2', '#1a1410', '#d8402f'],
  ['#b692ff', '#170d26', '#fff08a'],
  ['#ff8c42', '#1f0f04', '#fdf3dc'],
  ['#a7e163', '#121c05', '#ff3f7d'],
  ['#7fb2ff', '#08142a', '#fff3d6'],
];

/**
 * Lettered kinds are spread last, so a kind named in both sets would take its lettered design.
 */
const designs = { ...pictured, ...lettered };

export type FlyerKind = keyof typeof designs;

export interface FlyerOrder extends FlyerWords {
  kind: FlyerKind;
}

export const flyerKinds = Object.keys(designs) as FlyerKind[];

export const flyerSize = (kind: FlyerKind): { width: number; height: number } => ({
  width: 800,
  height: designs[kind].height,
});

export const drawFlyer = ({ kind, ...words }: FlyerOrder): string => {
  const design: Design = designs[kind];
  const papers = design.stock ?? stocks;
  // Steps of five walk through all eight shared stocks before one repeats: seeds 0, 1 and 2 take
  // entries 0, 5 and 2. A negative seed could give an index without an entry, and the
  // destructuring would throw.
  const [paper, ink, accent] = papers[(words.seed * 5) % papers.length] as Stock;
  const { width, height } = flyerSize(kind);
  const picture = design.draw({ ...words, width, height, paper, ink, accent, random: chance(words.seed) });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><rect width="100%" height="100%" fill="${paper}"/><g fill="${ink}" stroke-linecap="round" stroke-linejoin="round">${picture}</g></svg>`;
};
