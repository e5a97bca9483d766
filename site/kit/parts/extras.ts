import { html, type Markup, type Value } from '../markup.ts';

/** Classes and attributes that a screen can add to the outer element of a part. */
export interface Extras {
  className?: string | undefined;
  attributes?: Markup | undefined;
}

/** The attributes of a part's outer element. */
export const outer = (own: string, { className, attributes }: Extras = {}): Markup =>
  html`class="${className ? `${own} ${className}` : own}"${attributes && html` ${attributes}`}`;

/** Joins the class names that are set. */
export const classes = (...names: (string | false | undefined)[]): string => names.filter(Boolean).join(' ');

/** An attribute that is left out if it has no value. */
export const optional = (name: string, value: string | number | false | undefined): Value =>
  value !== undefined && value !== false && html` ${name}="${value}"`;

/** Whether a value has any content; 0 counts as content. */
export const isGiven = (value: Value): boolean => html`${value}`.toString().trim() !== '';

export type HeadingLevel = 1 | 2 | 3 | 4;

export const heading = (level: HeadingLevel, title: Value, attributes?: Markup | false): Markup =>
  html`<h${level}${attributes && html` ${attributes}`}>${title}</h${level}>`;

/** Joins the pieces that are not empty with a sign. */
export const joinedBy = (sign: Value, pieces: readonly Value[]): Markup =>
  html`${pieces.filter(isGiven).map((piece, at) => html`${at > 0 && sign}${piece}`)}`;
