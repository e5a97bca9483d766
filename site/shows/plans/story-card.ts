/** Draws a show as a picture that people post in their stories. */

import type { EventPage } from '../../records/show-answers.ts';
import { sharedFacts, sharedText } from '../shared/shared-facts.ts';

const card = { width: 1080, height: 1920 };
const colours = { wall: '#141017', brass: '#c9a274', ink: '#f4eaf7', blush: '#ffc6d0' };
/** All text is in one column. */
const column = { left: 80, width: 920 };

/**
 * Both limits are in milliseconds. After the first, the text is drawn in whatever font is ready;
 * after the second, the flyer counts as missing.
 */
const fontPatience = 1200;
const flyerPatience = 4000;

const after = (milliseconds: number): Promise<void> => new Promise((done) => setTimeout(done, milliseconds));

/** Keeps accented letters and combined emoji together. */
const characters = new Intl.Segmenter('en', { granularity: 'grapheme' });

/** Breaks lines between words. Only a word that is longer than a line is split. */
const linesOf = (pen: CanvasRenderingContext2D, text: string, most: number): string[] => {
  const lines: string[] = [];
  let line = '';
  for (const { segment } of characters.segment(text)) {
    if (line && pen.measureText(line + segment).width > column.width) {
      // A space that doesn't fit ends the whole line. Otherwise the line ends after its last
      // space: one two th plus r gives one two and keeps th. With no space, the search gives -1 +
      // 1 = 0, and the word is split here.
      const end = segment === ' ' ? line.length : line.lastIndexOf(' ') + 1 || line.length;
      lines.push(line.slice(0, end).trim());
      line = line.slice(end);
    }
    line += segment;
  }
  lines.push(line.trim());
  if (lines.length <= most) return lines;
  // The last line allowed gives up its last character for the ellipsis, as a whole segment, so no
  // emoji is torn.
  const last = [...characters.segment(lines[most - 1] as string)].slice(0, -1).map(({ segment }) => segment);
  return [...lines.slice(0, most - 1), `${last.join('')}…`];
};

const poster = (size: number): string => `condensed 800 ${size}px "Rudire", sans-serif`;

/**
 * Gives an empty string unless the flyer is on this origin in one of two folders and its show has
 * no private address. An image from elsewhere could taint the canvas, and then the export would
 * throw.
 */
const flyerAddress = ({ event: { addressPrivate, flyer } }: EventPage): string => {
  if (addressPrivate || !flyer?.src || !URL.canParse(flyer.src, location.origin)) return '';
  const { href, origin, pathname } = new URL(flyer.src, location.origin);
  return origin === location.origin && /^\/(?:assets|event-media)\//.test(pathname) ? href : '';
};

/** Returns nothing if the flyer is missing or loads too slowly. */
const loadFlyer = async (address: string): Promise<HTMLImageElement | undefined> => {
  const image = new Image();
  image.src = address;
  // Both outcomes fulfil, so a failure after the time limit isn't an unhandled rejection.
  const loaded = image.decode().then(
    () => image,
    () => undefined,
  );
  return (await Promise.race([loaded, after(flyerPatience)])) ?? undefined;
};

export const drawStoryCard = async (view: EventPage): Promise<Blob> => {
  const { title, when, where, age, price, change, flyerBy, link } = sharedFacts(view);
  const canvas = Object.assign(document.createElement('canvas'), card);
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  // A canvas doesn't wait for fonts or redraw text later, so they are loaded first. The shared
  // text tells the browser which characters are needed.
  const fonts = [document.fonts.load('bold 64px "Space"', sharedText(view, false)), document.fonts.load(poster(48))];
  await Promise.race([Promise.allSettled(fonts), after(fontPatience)]);

  // Returns the baseline for what follows: one title line at size 64 gives 230 + 78 = 308, and the
  // date starts at 338. An empty text leaves the baseline where it was.
  const write = (text: string, baseline: number, size: number, most: number, colour = colours.ink): number => {
    if (!text) return baseline;
    pen.font = `bold ${size}px "Space", sans-serif`;
    pen.fillStyle = colour;
    const lines = linesOf(pen, text, most);
    const step = size + 14;
    for (const [at, line] of lines.entries()) pen.fillText(line, column.left, baseline + at * step);
    return baseline + lines.length * step;
  };

  pen.fillStyle = colours.wall;
  pen.fillRect(0, 0, card.width, card.height);
  pen.strokeStyle = colours.brass;
  pen.lineWidth = 4;
  pen.strokeRect(48, 48, 984, 1824);
  pen.fillStyle = colours.ink;
  pen.font = poster(48);
  pen.fillText('MORVANE.NIGHTFOLD', column.left, 126);

  let y = write(title, 230, 64, 4);
  y = write(when, y + 30, 38, 2);
  y = write(where, y + 20, 38, 2);
  y = write(age, y + 16, 34, 2);
  y = write(price, y + 12, 30, 2);
  if (change.shouted) y = write(change.shouted, y + 24, 40, 3, colours.blush);

  const address = flyerAddress(view);
  const flyer = address && (await loadFlyer(address));
  if (address && !flyer) y = write('Flyer unavailable · show details retained', y + 60, 30, 2);
  // The flyer starts 30 below y and may fill the rest, so it ends at 1460 at the latest, above the
  // credit at 1550.
  const room = Math.max(0, 1430 - y);
  if (flyer && room >= 120) {
    // The tighter side decides, without cropping. With y at 582, a 200 by 300 flyer has 848 of
    // room: the smaller of 4.6 and 2.83 gives about 565 by 848.
    const scale = Math.min(column.width / flyer.width, room / flyer.height);
    const width = flyer.width * scale;
    const height = flyer.height * scale;
    pen.drawImage(flyer, (card.width - width) / 2, y + 30, width, height);
  }

  write(flyerBy || 'Flyer artist credit not provided', 1550, 28, 2);
  const seller = view.source.provider === 'Ticket Tailor' ? ' / Ticket Tailor' : '';
  write(`Source: K.X show catalog${seller}`, 1660, 26, 2);
  write(link.replace(/^https?:\/\//, ''), 1745, 24, 3);

  const file = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'));
  // The browser hands over null, not an error, when it can't make the picture.
  if (!file) throw new Error('Card export failed. Try copying the text summary.');
  return file;
};
