/** Buttons, links that look like buttons, and groups of them. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, optional, outer } from './extras.ts';

interface PillOptions extends Extras {
  /**
   * Use one `primary` button per view, `danger` for actions that cannot be undone, and `text` for the least important
   * ones.
   */
  kind?: 'primary' | 'danger' | 'text' | undefined;
  small?: boolean;
}

export interface ButtonOptions extends PillOptions {
  /** Submits its form. By default a button does not. */
  submit?: boolean;
  name?: string;
  value?: string;
  /** The action for the page's click dispatcher, and the id of its record. */
  action?: string;
  id?: string;
  pressed?: boolean;
  disabled?: boolean;
}

const pill = (options: PillOptions, own?: string): Markup =>
  outer(
    classes(options.kind === 'text' ? 'text-button' : classes('pill', options.kind), options.small && 'small', own),
    options,
  );

const pressable = ({ submit, name, value, action, id, pressed, disabled }: ButtonOptions): Markup =>
  html`type="${submit ? 'submit' : 'button'}"${[
    optional('name', name),
    optional('value', value),
    optional('data-action', action),
    optional('data-id', id),
    optional('aria-pressed', pressed?.toString()),
    optional('disabled', disabled && ''),
  ]}`;

export const button = (label: Value, options: ButtonOptions = {}): Markup =>
  html`<button ${pressable(options)} ${pill(options)}>${label}</button>`;

/** The main button of a form. */
export const submitButton = (label: Value, options: ButtonOptions = {}): Markup =>
  button(label, { kind: 'primary', submit: true, ...options });

export const linkButton = (href: string, label: Value, options: PillOptions = {}): Markup =>
  html`<a ${pill(options)} href="${href}">${label}</a>`;

/** A square button with a sign; the label is its accessible name. */
export const iconButton = (sign: Value, label: string, options: ButtonOptions = {}): Markup =>
  html`<button ${pressable(options)} ${pill(options, 'icon')} aria-label="${label}" title="${label}">${sign}</button>`;

/** Buttons in a row. */
export const actions = (body: Value, extras?: Extras): Markup => html`<div ${outer('actions', extras)}>${body}</div>`;

/** The links of a card, below its text. */
export const cardLinks = (links: Value): Markup => html`<div class="card-links">${links}</div>`;

/** A group of buttons, one of them `pressed`, or of links, one of them `aria-current`. */
export const segmented = (label: string, choices: Value, extras?: Extras): Markup =>
  html`<div ${outer('segmented', extras)} role="group" aria-label="${label}">${choices}</div>`;

/** A menu for less common links and buttons. It closes after a choice, on Escape and on a press elsewhere. */
export const moreMenu = (label: Value, choices: Value, options: Extras & { small?: boolean } = {}): Markup =>
  html`<details ${outer('comfort-more', options)}>
    <summary class="${classes('pill', options.small && 'small')}">${label}</summary>
    <div class="comfort-more-menu">${choices}</div>
  </details>`;
