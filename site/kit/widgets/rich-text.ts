/**
 * Rich text: plain text with marks for bold, italic and https links. It is stored as it was written, and only this file
 * turns it into markup, so no other styling or code of a member gets onto a page.
 */
import { html, type Markup, nothing } from '../markup.ts';

/** An invisible character between two marks that would be misread if they touched. */
export const joiner = '\u2060';

interface Span {
  bold?: boolean;
  italic?: boolean;
  link?: string;
  inside: Piece[];
}
type Piece = string | Span;

/** A span, and the position after it. */
type Found = [span: Span, end: number];

/** The complete address of an https link, or the empty text when the link is not accepted. */
export const textLink = (address: string): string => {
  if (/[\s<>"\\]/.test(address) || !URL.canParse(address)) return '';
  const { protocol, username, password, href } = new URL(address);
  return protocol === 'https:' && !username && !password ? href : '';
};

/** The first position from `at` on that passes the test. Characters after a backslash are skipped. */
const findUnescaped = (text: string, at: number, isIt: (place: number) => boolean): number => {
  for (let place = at; place < text.length; place += text[place] === '\\' ? 2 : 1) if (isIt(place)) return place;
  return -1;
};

const closingParenthesis = (text: string, at: number): number => {
  let open = 1;
  for (let place = at; place < text.length; place++) {
    if (text[place] === '(') open++;
    else if (text[place] === ')' && --open === 0) return place;
  }
  return -1;
};

const linkAt = (text: string, at: number): Found | undefined => {
  // Saves time: in a long text with many brackets, the end of each would be searched.
  if (!text.includes('](', at)) return undefined;
  const labelEnd = findUnescaped(text, at + 1, (place) => text[place] === ']');
  const label = text.slice(at + 1, labelEnd);
  if (labelEnd < 0 || !label || text[labelEnd + 1] !== '(') return undefined;
  if (label.replace(/\\./gs, '').includes('[')) return undefined;
  const end = closingParenthesis(text, labelEnd + 2);
  const link = end < 0 ? '' : textLink(text.slice(labelEnd + 2, end));
  return link ? [{ link, inside: read(label, false) }, end + 1] : undefined;
};

const emphasisAt = (text: string, at: number, links: boolean): Found | undefined => {
  const mark = ['***', '**', '*'].find((mark) => text.startsWith(mark, at)) as string;
  const begin = at + mark.length;
  const close = findUnescaped(
    text,
    begin,
    (place) => text.startsWith(mark, place) && (mark !== '*' || (text[place - 1] !== '*' && text[place + 1] !== '*')),
  );
  if (close <= begin) return undefined;
  const inside = read(text.slice(begin, close), links);
  return [{ bold: mark !== '*', italic: mark !== '**', inside }, close + mark.length];
};

/** A span never contains another of its own kind, so the nesting stays shallow. */
const read = (text: string, links = true): Piece[] => {
  const pieces: Piece[] = [];
  let plain = '';
  let at = 0;
  while (at < text.length) {
    const character = text[at] as string;
    if (character === '\\' && /[\\*[\]()]/.test(text[at + 1] ?? '')) {
      plain += text[at + 1];
      at += 2;
      continue;
    }
    let found: Found | undefined;
    if (character === '[' && links) found = linkAt(text, at);
    if (character === '*') found = emphasisAt(text, at, links);
    if (found) {
      pieces.push(plain, found[0]);
      plain = '';
      at = found[1];
    } else {
      plain += character;
      at++;
    }
  }
  return [...pieces, plain];
};

/** As plain characters, so that the editor can count them. Its boxes show them as they are. */
const drawLines = (text: string): Markup =>
  html`${text.split(/\r?\n/).map((line, at) => html`${at > 0 && html`\n`}${line}`)}`;

const draw = (piece: Piece): Markup => {
  if (typeof piece === 'string') return drawLines(piece.replaceAll(joiner, ''));
  const inside = html`${piece.inside.map(draw)}`;
  if (piece.link)
    return html`<a href="${piece.link}" target="_blank" rel="noopener noreferrer nofollow ugc">${inside}</a>`;
  const slanted = piece.italic ? html`<em>${inside}</em>` : inside;
  return piece.bold ? html`<strong>${slanted}</strong>` : slanted;
};

const wordsOf = (piece: Piece): string =>
  typeof piece === 'string' ? piece.replaceAll(joiner, '') : piece.inside.map(wordsOf).join('');

/** Rich text as markup. */
export const richText = (value?: string | null): Markup => (value ? html`${read(value).map(draw)}` : nothing);

/** The text without its marks, for excerpts and searches. */
export const plainText = (value?: string | null): string =>
  read(value ?? '')
    .map(wordsOf)
    .join('');
