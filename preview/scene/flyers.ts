/** Flyers drawn by code on astrobright copier paper. */

export const flyerKinds = [
  'halftone',
  'sunburst',
  'ridges',
  'squares',
  'rings',
  'cutup',
  'moire',
  'giant',
  'stencil',
  'checker',
  'collage',
  'riso',
  'scrawl',
  'tourlist',
  'blackletter',
  'woodtype',
  'neon',
  'typewriter',
  'eye',
  'contours',
  'grid',
  'deco',
  'psych',
  'tunnel',
] as const;

export type FlyerKind = (typeof flyerKinds)[number];

export interface FlyerWords {
  kind: FlyerKind;
  title: string;
  acts: string[];
  /** "FRI 8 JAN" */
  day: string;
  time: string;
  venue: string;
  price: string;
  age: string;
  artist: string;
  /** Tells two flyers of one kind apart. */
  seed: number;
}

const stocks = [
  ['#ff5c8a', '#1a0d12'],
  ['#ffd23f', '#1c1508'],
  ['#4fd1c5', '#07201e'],
  ['#f0e6d2', '#1a1410'],
  ['#b692ff', '#170d26'],
  ['#ff8c42', '#1f0f04'],
  ['#a7e163', '#121c05'],
  ['#7fb2ff', '#08142a'],
];

/**
 * The ampersand must go first, or the one in a fresh `&lt;` would be escaped again. This suits
 * text between tags, not attribute values.
 */
const escaped = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

export const drawFlyer = ({ title, acts, day, venue, seed }: FlyerWords): string => {
  // The seed wraps round the eight stocks: 10 % 8 = 2 gives `#4fd1c5`. It must be a whole number
  // from 0, or no pair is found and this line throws.
  const [stock, ink] = stocks[seed % stocks.length] as [string, string];
  // Radii grow from 20 to 20 + 14 × 17 = 258, which keeps the rings on the sheet; stroke widths
  // repeat 2, 6, 10.
  const rings = Array.from(
    { length: 15 },
    (_, i) =>
      `<circle cx="300" cy="330" r="${20 + i * 17}" fill="none" stroke="${ink}" stroke-width="${2 + (i % 3) * 4}"/>`,
  ).join('');
  // `textLength` fits a title, long or short, to 540 units; the lines below it are not fitted.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="900" viewBox="0 0 600 900"><rect width="600" height="900" fill="${stock}"/>${rings}<g fill="${ink}" font-family="Arial Narrow,sans-serif" font-weight="800"><text x="30" y="740" font-size="90" textLength="540" lengthAdjust="spacingAndGlyphs">${escaped(title)}</text><text x="30" y="818" font-size="30">${escaped(acts.slice(0, 2).join(' / '))}</text><text x="30" y="866" font-size="30">${escaped(`${day}, ${venue}`)}</text></g></svg>`;
};
