/** What every drawing uses: random numbers that can be repeated, and shapes as SVG. */
import type { Point } from './letters.ts';

export type Chance = () => number;

/** The same seed always draws the same picture. */
export const chance = (seed: number): Chance => {
  // `Math.imul` keeps the low 32 bits of the product, which puts neighbouring seeds far apart.
  // Adding 11 keeps seed 0 from starting at state 0.
  let state = Math.imul(seed + 11, 0x9e3779b1);
  return () => {
    // `| 0` wraps the sum to 32 bits, so the state stays a whole number however often it is
    // called.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // `>>> 0` drops the sign, so the result runs from 0 to just below 1. Callers rely on that when
    // they use `Math.floor(random() * length)` as an index.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
};

export const between = (random: Chance, least: number, most: number): number => least + random() * (most - least);

/**
 * The count may be a fraction or negative: 3.6 makes four items, 3.4 makes three, and anything
 * below zero makes none.
 */
export const times = <Made>(count: number, make: (index: number) => Made): Made[] =>
  Array.from({ length: Math.max(0, Math.round(count)) }, (_, index) => make(index));

export const marks = (count: number, make: (index: number) => string): string => times(count, make).join('');

/**
 * One decimal is enough for a drawing and keeps the SVG short: 12.34 becomes "12.3" and 12 stays
 * "12".
 */
const n = (value: number): string => value.toFixed(1).replace(/\.0$/, '');

/**
 * The points (0, 0) and (10, 5.5) give "M0 0L10 5.5"; a closed path gets a "Z" at its end.
 */
export const through = (points: Point[], closed = false): string =>
  `M${points.map(([x, y]) => `${n(x)} ${n(y)}`).join('L')}${closed ? 'Z' : ''}`;

/** Points from numbers in a row: x, y, x, y. */
export const pairs = (...numbers: number[]): Point[] =>
  times(numbers.length / 2, (index): Point => [numbers[index * 2] as number, numbers[index * 2 + 1] as number]);

export const shape = (points: Point[], look = ''): string => `<path d="${through(points, true)}" ${look}/>`;
export const stroke = (points: Point[], width: number, look = ''): string =>
  `<path d="${through(points)}" fill="none" stroke-width="${n(width)}" ${look}/>`;
/**
 * A dot too small to be seen becomes an empty string, so that callers can scatter hundreds without
 * filling the file.
 */
export const dot = (x: number, y: number, radius: number, look = ''): string =>
  radius > 0.3 ? `<circle cx="${n(x)}" cy="${n(y)}" r="${n(radius)}" ${look}/>` : '';
export const oval = (x: number, y: number, across: number, down: number, look = ''): string =>
  `<ellipse cx="${n(x)}" cy="${n(y)}" rx="${n(across)}" ry="${n(down)}" ${look}/>`;
/** Turns a mark about a point. */
export const turned = (degrees: number, x: number, y: number): string =>
  `transform="rotate(${n(degrees)} ${n(x)} ${n(y)})"`;
export const ring = (x: number, y: number, radius: number, width: number, look = ''): string =>
  `<circle cx="${n(x)}" cy="${n(y)}" r="${n(radius)}" fill="none" stroke-width="${n(width)}" ${look}/>`;
export const block = (x: number, y: number, width: number, height: number, look = ''): string =>
  `<rect x="${n(x)}" y="${n(y)}" width="${n(width)}" height="${n(height)}" ${look}/>`;

/**
 * The angle is in radians. As y grows downwards in SVG, bigger angles turn clockwise and -π/2
 * points straight up.
 */
export const around = (x: number, y: number, radius: number, angle: number): Point => [
  x + radius * Math.cos(angle),
  y + radius * Math.sin(angle),
];

/** A smooth height between 0 and 1 for every point, without a visible pattern. */
export const hills = (random: Chance): ((x: number, y: number) => number) => {
  // Later waves can be steeper but count for less: their heights fall from 0.67 for the first to
  // 0.15 for the sixth.
  const waves = times(6, (index) => ({
    across: (random() - 0.5) * (index + 2),
    down: (random() - 0.5) * (index + 2),
    start: random() * 7,
    height: 1 / (index + 1.5),
  }));
  // Dividing by the sum of all heights keeps the added waves between -1 and 1.
  const most = waves.reduce((sum, { height }) => sum + height, 0);
  return (x, y) =>
    0.5 +
    waves.reduce((sum, { across, down, start, height }) => sum + height * Math.sin(across * x + down * y + start), 0) /
      most /
      1.5;
};
