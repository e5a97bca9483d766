/**
 * Page markup. The template tag `html` escapes every inserted value, so no screen ever builds a page from unescaped
 * text. `fill` is the only way to put markup into the page.
 */

declare const drawn: unique symbol;

/** Markup that is safe to put into a page. Only `html` creates it. */
export interface Markup {
  readonly [drawn]: true;
  toString(): string;
}

export type Value = Markup | string | number | boolean | null | undefined | readonly Value[];

/** A line break of a value, as opposed to one between the tags of a template. Browsers read both as `\n`. */
const typedBreak = '\r';

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

const esc = (value: unknown): string =>
  String(value ?? '').replace(/[&<>"']|\r?\n/g, (character) => entities[character] ?? typedBreak);

class Written {
  readonly #text: string;
  constructor(text: string) {
    this.#text = text;
  }
  toString(): string {
    return this.#text;
  }
}
const mark = (text: string): Markup => new Written(text) as unknown as Markup;

const written = (value: Value): string => {
  if (value === null || value === undefined || value === false || value === true) return '';
  if (Array.isArray(value)) return value.map(written).join('');
  return value instanceof Written ? value.toString() : esc(value);
};

/** An address that starts with a value may be a script. Such a link is disabled. */
const opensAddress = /(?:^|[\s:])(?:href|src|action|formaction|poster|data)=["']$/i;
/** In these attributes, even an escaped value could run as a script. */
const runsValues = /\s(?:on[a-z]+|srcdoc)="[^"]*$/i;
/**
 * Browsers ignore blanks and control characters in a scheme, and so does this test. Bitmap images in `data:` addresses
 * are safe.
 */
const runsScript = (address: string): boolean =>
  /^(?:javascript:|vbscript:|data:(?!image\/(?:png|jpeg|webp|gif);base64,))/i.test(address.replace(/[\s\p{C}]+/gu, ''));

export const html = (parts: TemplateStringsArray, ...values: Value[]): Markup => {
  let text = parts[0] as string;
  /** The start of an address that consists only of inserted values so far. */
  let address = -1;
  values.forEach((value, index) => {
    const before = parts[index] as string;
    if (before.endsWith('=')) throw new Error(`An attribute value needs quotes: ${before.slice(-30)}`);
    if (runsValues.test(before)) throw new Error(`No value may stand in a script: ${before.slice(-30)}`);
    if (before) address = opensAddress.test(before) ? text.length : -1;
    text += written(value);
    if (address >= 0 && runsScript(text.slice(address))) text = `${text.slice(0, address)}#`;
    text += parts[index + 1];
  });
  return mark(text);
};

export const nothing: Markup = html``;

export const isEmpty = (markup: Markup): boolean => markup.toString().trim() === '';

/**
 * What people wrote in several lines is shown in several lines. Attributes and fields keep the character. The blank keeps
 * the words apart where a short list hides the `br`.
 */
const inLines = (text: string): string =>
  text.replace(/<(pre|textarea|select)\b.*?<\/\1>|<(?:"[^"]*"|[^">])*>|\r/gs, (part) =>
    part === typedBreak ? ' <br>' : part,
  );

export const fill = (element: Element, markup: Markup): void => {
  const text = markup.toString();
  element.innerHTML = text.includes(typedBreak) ? inLines(text) : text;
};

/** Markup as elements that are not on the page yet. */
export const built = (markup: Markup): DocumentFragment => {
  const template = document.createElement('template');
  fill(template, markup);
  return template.content;
};

/** A stored key as text: `no_show` becomes "no show". */
export const spaced = (key?: string | null): string => (key ?? '').replaceAll('_', ' ');
