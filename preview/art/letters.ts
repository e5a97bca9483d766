/**
 * Type for pictures. A picture cannot load fonts, so its letters are drawn as shapes, set to the very
 * box they are given: no word is ever cut off.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import opentype, { type Font } from 'opentype.js';

export type Face =
  | 'alfa-slab-one'
  | 'anton'
  | 'bangers'
  | 'bungee'
  | 'instrument-serif'
  | 'permanent-marker'
  | 'pirata-one'
  | 'righteous'
  | 'rubik-dirt'
  | 'saira-stencil-one'
  | 'share-tech-mono'
  | 'special-elite'
  | 'syncopate';

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Point = [x: number, y: number];
type Align = 'start' | 'middle' | 'end';

const installed = createRequire(import.meta.url);
const fonts = new Map<Face, Font>();

const fontOf = (face: Face): Font => {
  const known = fonts.get(face);
  if (known) return known;
  const file = readFileSync(installed.resolve(`@fontsource/${face}/files/${face}-latin-400-normal.woff`));
  const font = opentype.parse(file.buffer.slice(file.byteOffset, file.byteOffset + file.byteLength) as ArrayBuffer);
  fonts.set(face, font);
  return font;
};

/** Strokes of a shape: a letter and the points it takes. */
type Outline = [type: string, ...points: Point[]][];

interface Drawn {
  outline: Outline;
  /** The ink alone, with the baseline at 0. */
  ink: Box;
}

const size = 100;

const draw = (face: Face, text: string, spacing: number): Drawn => {
  const font = fontOf(face);
  const glyphs = [...text].map((character) => font.charToGlyph(character));
  const scale = size / font.unitsPerEm;
  const outline: Outline = [];
  let x = 0;
  glyphs.forEach((glyph, index) => {
    const before = glyphs[index - 1];
    if (before) x += font.getKerningValue(before, glyph) * scale + spacing * size;
    for (const { type, ...at } of glyph.getPath(x, 0, size).commands)
      outline.push([
        type,
        ...([
          [at.x1, at.y1],
          [at.x2, at.y2],
          [at.x, at.y],
        ].filter(([given]) => given !== undefined) as Point[]),
      ]);
    x += glyph.advanceWidth * scale;
  });
  return { outline, ink: boundsOf(outline) };
};

const boundsOf = (outline: Outline): Box => {
  let left = Infinity;
  let top = Infinity;
  let right = -Infinity;
  let bottom = -Infinity;
  for (const [, ...points] of outline)
    for (const [x, y] of points) {
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = Math.max(bottom, y);
    }
  return left === Infinity
    ? { x: 0, y: 0, width: 1, height: 1 }
    : { x: left, y: top, width: right - left, height: bottom - top };
};

const written = (outline: Outline, move: (point: Point) => Point): string =>
  outline
    .map(
      ([type, ...points]) =>
        type +
        points
          .map((point) =>
            move(point)
              .map((value) => value.toFixed(1))
              .join(' '),
          )
          .join(' '),
    )
    .join('');

export interface Setting {
  align?: Align;
  /** Room between letters, in parts of their size. */
  spacing?: number;
  /** Moves every point of the letters after they were placed, to bend them. */
  bend?: (point: Point) => Point;
}

/** One line whose ink fills a box from edge to edge, however far that pulls the letters. */
export const stretched = (
  face: Face,
  text: string,
  box: Box,
  { spacing = 0, bend = (point) => point }: Setting = {},
): string => {
  const { outline, ink } = draw(face, text, spacing);
  const across = box.width / ink.width;
  const down = box.height / ink.height;
  const place = ([x, y]: Point): Point => bend([box.x + (x - ink.x) * across, box.y + (y - ink.y) * down]);
  return `<path d="${written(outline, place)}"/>`;
};

/** One line of a given size on its baseline; smaller when the room is too narrow for it. */
export const line = (
  face: Face,
  text: string,
  { x, y, width }: Omit<Box, 'height'>,
  height: number,
  { align = 'start', spacing = 0, bend = (point) => point }: Setting = {},
): string => {
  const { outline, ink } = draw(face, text, spacing);
  const scale = Math.min(height / size, width / ink.width);
  const left = x + { start: 0, middle: (width - ink.width * scale) / 2, end: width - ink.width * scale }[align];
  const place = ([px, py]: Point): Point => bend([left + (px - ink.x) * scale, y + py * scale]);
  return `<path d="${written(outline, place)}"/>`;
};

/** Breaks words into this number of lines, as evenly as possible. */
const broken = (words: string[], lines: number): string[] => {
  const wanted = words.join(' ').length / lines;
  const rows: string[] = [];
  let row = '';
  words.forEach((word, index) => {
    const joined = row ? `${row} ${word}` : word;
    const left = words.length - index;
    const mustBreak = row && left <= lines - rows.length - 1;
    if (
      row &&
      (mustBreak || (rows.length < lines - 1 && Math.abs(joined.length - wanted) > Math.abs(row.length - wanted)))
    ) {
      rows.push(row);
      row = word;
    } else row = joined;
  });
  return [...rows, row];
};

export interface Placed {
  text: string;
  box: Box;
}

/** Breaks a text so that lines as wide as the box fill its height best, and returns the place of each line. */
export const fitted = (face: Face, text: string, box: Box, { gap = 0.14, spacing = 0 } = {}): Placed[] => {
  const words = text.split(' ');
  const ways = words.map((_, index) => {
    const rows = broken(words, index + 1).map((row) => {
      const { ink } = draw(face, row, spacing);
      return { text: row, height: (ink.height / ink.width) * box.width };
    });
    const letters = rows.reduce((sum, row) => sum + row.height, 0);
    const between = (letters / rows.length) * gap;
    const height = letters + between * (rows.length - 1);
    const lonely = rows.some((row) => row.text.length < 3) ? 2 : 0;
    return { rows, between, height, misfit: Math.abs(Math.log(height / box.height)) + lonely };
  });
  const best = ways.reduce((one, other) => (other.misfit < one.misfit ? other : one));
  const squeeze = box.height / best.height;
  let { y } = box;
  return best.rows.map((row) => {
    const placed = { text: row.text, box: { x: box.x, y, width: box.width, height: row.height * squeeze } };
    y += (row.height + best.between) * squeeze;
    return placed;
  });
};

/** A text that fills a whole box with lines of full width. */
export const filling = (
  face: Face,
  text: string,
  box: Box,
  { gap, ...setting }: Setting & { gap?: number } = {},
): string =>
  fitted(face, text, box, { ...(gap !== undefined && { gap }), spacing: setting.spacing ?? 0 })
    .map((placed) => stretched(face, placed.text, placed.box, setting))
    .join('');
