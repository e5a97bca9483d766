/** The art of the stickers that do not show a flyer: a picture on rays, and a few words under it. */
import sharp from 'sharp';
import { hang, nameOf } from './darkroom.ts';
import { around, block, dot, marks, ring, shape, times, turned } from './drawing.ts';
import { type Face, line } from './letters.ts';

const path = (outline: string, look = ''): string => `<path d="${outline}" ${look}/>`;
/**
 * These attributes override what the path would inherit from the ink group in `draw`, which fills
 * everything. That group has a stroke width of 0, so a shape shows a stroke only if it names a
 * width itself.
 */
const hollow = 'fill="none" stroke-width="11" stroke-linecap="round" stroke-linejoin="round"';

/** Each is about 170 wide, around the origin. `paper` fills its holes. */
const pictures = {
  pin: (paper) => path('M0 85C-90-10-65-85 0-85S90-10 0 85Z') + dot(0, -25, 24, paper),
  // `paper` arrives as a whole attribute, such as fill="#fff". Replacing its first `fill` gives
  // the grooves a stroke in that colour.
  record: (paper) =>
    dot(0, 0, 86) +
    dot(0, 0, 28, paper) +
    dot(0, 0, 6) +
    marks(3, (turn) => ring(0, 0, 44 + turn * 13, 2, paper.replace('fill', 'stroke'))),
  // The remainder picks the column and the division picks the row: day 6 is column 2 of row 1, so
  // its block starts at x 6, y 8.
  calendar: (paper) =>
    block(-80, -65, 160, 145, 'rx="12"') +
    marks(2, (side) => block(side * 80 - 48, -85, 16, 36, 'rx="7"')) +
    marks(12, (day) => block((day % 4) * 35 - 64, Math.floor(day / 4) * 30 - 22, 23, 19, paper)),
  moon: () => path('M20-84A86 86 0 1 0 84 30A68 68 0 0 1 20-84Z') + path('M55-60l8 20 20 8-20 8-8 20-8-20-20-8 20-8Z'),
  sun: () => dot(0, 0, 44) + marks(12, (ray) => path('M-9-56 0-92 9-56Z', turned(ray * 30, 0, 0))),
  hourglass: () =>
    path('M-60-80H60M-60 80H60M-45-80C-45 0 45 0 45 80M45-80C45 0-45 0-45 80', hollow) + path('M-34 76 0 30 34 76Z'),
  wheel: () =>
    ring(0, -8, 64, 8) +
    marks(
      8,
      (car) =>
        path('M0-8V-72', `${hollow} ${turned(car * 45, 0, -8)}`) + dot(...around(0, -8, 70, (car * Math.PI) / 4), 15),
    ) +
    path('M-40 88 0-8 40 88', hollow),
  heart: () => path('M0 82C-130-5-65-115 0-42 65-115 130-5 0 82Z'),
  bubble: (paper) =>
    path('M-60-72H60Q88-72 88-44V18Q88 46 60 46H-5L-50 86V46H-60Q-88 46-88 18V-44Q-88-72-60-72Z') +
    marks(3, (each) => dot(each * 42 - 42, -13, 12, paper)),
  bolt: () => path('M22-90-62 14H-10L-24 90 62-22H8Z'),
  // Even points lie 94 out and odd ones 40. Subtracting 2.5 puts point 0 at minus a quarter turn.
  star: () => shape(times(10, (point) => around(0, 6, point % 2 ? 40 : 94, ((point - 2.5) * Math.PI) / 5))),
  tape: (paper) =>
    block(-100, -64, 200, 128, 'rx="12"') +
    block(-76, -36, 152, 52, `rx="26" ${paper}`) +
    marks(2, (side) => ring(side * 96 - 48, -10, 13, 8)) +
    path('M-52 58-40 34H40L52 58Z', paper),
} satisfies Record<string, (paper: string) => string>;

/**
 * The whole record becomes the JSON that names the picture, so a change to any field, or to their
 * order, changes that text.
 */
export interface Badge {
  picture: keyof typeof pictures;
  words: string;
  face: Face;
  paper: string;
  ink: string;
  shape: string;
}

const draw = ({ picture, words, face, paper, ink, shape: cut }: Badge): string => {
  // Only the ending of the shape counts here; anything else is a 400 by 400 square. The view box
  // puts the origin in the middle, where the pictures expect it.
  const width = cut.endsWith('landscape') ? 590 : 400;
  const height = cut.endsWith('portrait') ? 530 : 400;
  // 18 rays, 20 degrees apart, close the circle. Each is about 10 degrees wide, so gaps and rays
  // look equal.
  const ray = (index: number) => path('M0 0-45-500H45Z', turned(index * 20, 0, 0));
  // Drawn twice: a pale copy moved by 3, then the ink over it.
  const lettering = (shift: number) =>
    line(face, words, { x: shift - 130, y: shift + 118, width: 260 }, 62, { align: 'middle' });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${-width / 2} ${-height / 2} ${width} ${height}">
    ${block(-300, -300, 600, 600, `fill="${paper}"`)}
    <g transform="translate(0 -48)">
      <g fill="#fff" opacity=".2">${marks(18, ray)}</g>
      <g fill="${ink}" stroke="${ink}" stroke-width="0">${pictures[picture](`fill="${paper}"`)}</g>
    </g>
    <g fill="#fff" opacity=".45">${lettering(3)}</g><g fill="${ink}">${lettering(0)}</g>
  </svg>`;
};

/** The address of a badge's picture. */
export const hangBadge = (badge: Badge): string =>
  hang(`/event-media/${nameOf(JSON.stringify(badge))}.webp`, () =>
    sharp(Buffer.from(draw(badge)))
      .webp({ quality: 80, effort: 2 })
      .toBuffer(),
  );
