/** What every flyer design uses: the texts, a sheet of paper, and the small print. */
import type { Chance } from './drawing.ts';
import { type Box, type Face, line, type Setting } from './letters.ts';

export interface FlyerWords {
  title: string;
  acts: string[];
  /** "Fri Jan 8" */
  day: string;
  time: string;
  venue: string;
  price: string;
  age: string;
  artist: string;
  /** Makes two flyers of the same kind look different. */
  seed: number;
}

/** What a design gets to work with: the texts, the sheet's size and colours, and random numbers. */
export interface Sheet extends FlyerWords {
  width: number;
  height: number;
  paper: string;
  ink: string;
  /** A second ink that stands out on the paper. */
  accent: string;
  random: Chance;
}

export interface Design {
  /** Height for a width of 800. */
  height: number;
  /** Its own colours, if the usual bright papers do not suit it. */
  stock?: Stock[];
  draw(sheet: Sheet): string;
}

export type Stock = [paper: string, ink: string, accent: string];

/** A box over the whole width of the sheet, but for its margins. */
export const across = (y: number, height: number, margin = 40): Box => ({
  x: margin,
  y,
  width: 800 - 2 * margin,
  height,
});

export const shout = (text: string): string => text.toUpperCase();

/** The acts, then when and where: one line each, evenly spaced in the box. */
export const details = (
  { acts, day, time, venue, price, age }: Sheet,
  face: Face,
  { x, y, width, height }: Box,
  setting: Setting = {},
): string => {
  const half = Math.ceil(acts.length / 2);
  const bill = acts.length > 2 ? [acts.slice(0, half).join(', '), acts.slice(half).join(', ')] : [acts.join(' + ')];
  const rows = [
    ...bill,
    [day, time].filter(Boolean).join(' · '),
    [venue, price, age].filter(Boolean).join(' · '),
  ].filter(Boolean);
  const step = height / rows.length;
  return rows
    .map((row, index) => line(face, row, { x, y: y + step * (index + 0.78), width }, step * 0.82, setting))
    .join('');
};

/** The wide face comes in one thin weight; its outline makes it heavier. */
export const heavier = ({ ink }: Sheet, letters: string, width = 9): string =>
  `<g stroke="${ink}" stroke-width="${width}">${letters}</g>`;
