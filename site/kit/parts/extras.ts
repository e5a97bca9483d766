import { html, type Markup, type Value } from '../markup.ts';

/** What a screen may add to the outer element of a part: its own classes and hooks. */
export interface Extras {
  className?: string | undefined;
  attributes?: Markup | undefined;
}

/** The attributes of a part's outer element. */
export const outer = (own: string, { className, attributes }: Extras = {}): Markup =>
  html`class="${className ? `${own} ${className}` : own}"${attributes && html` ${attributes}`}`;

/** The class names that apply. */
export const classes = (...names: (string | false | undefined)[]): string => names.filter(Boolean).join(' ');

/** An attribute that is left out when it has no value. */
export const optional = (name: string, value: string | number | false | undefined): Value =>
  value !== undefined && value !== false && html` ${name}="${value}"`;

/** Whether a value draws anything; 0 does. */
export const isGiven = (value: Value): boolean => html`${value}`.toString().trim() !== '';

export type HeadingLevel = 1 | 2 | 3 | 4;

export const heading = (level: HeadingLevel, title: Value, attributes?: Markup | false): Markup =>
  html`<h${level}${attributes && html` ${attributes}`}>${title}</h${level}>`;

/** The pieces that are there, with a sign between them. */
export const joinedBy = (sign: Value, pieces: readonly Value[]): Markup =>
  html`${pieces.filter(isGiven).map((piece, at) => html`${at > 0 && sign}${piece}`)}`;
