/** Buttons, links that look like them, and the two ways in which they stand together. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, optional, outer } from './extras.ts';

interface PillOptions extends Extras {
  /** One `primary` in view at a time; `danger` for what cannot be undone; `text` for the least of them. */
  kind?: 'primary' | 'danger' | 'text' | undefined;
  small?: boolean;
}

export interface ButtonOptions extends PillOptions {
  /** Sends its form; other buttons never do. */
  submit?: boolean;
  name?: string;
  value?: string;
  /** The verb that the page's click dispatch knows, and the record it is meant for. */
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

/** A square button that shows a sign and is known by its label. */
export const iconButton = (sign: Value, label: string, options: ButtonOptions = {}): Markup =>
  html`<button ${pressable(options)} ${pill(options, 'icon')} aria-label="${label}" title="${label}">${sign}</button>`;

/** Buttons in a row. */
export const actions = (body: Value, extras?: Extras): Markup => html`<div ${outer('actions', extras)}>${body}</div>`;

/** The ways on from a card, below what it says. */
export const cardLinks = (links: Value): Markup => html`<div class="card-links">${links}</div>`;

/** Buttons of which one is `pressed`, or links of which one is `aria-current`. */
export const segmented = (label: string, choices: Value, extras?: Extras): Markup =>
  html`<div ${outer('segmented', extras)} role="group" aria-label="${label}">${choices}</div>`;

/** The rarer links and buttons of a row or a page. It closes on a choice, on Escape and on a press elsewhere. */
export const moreMenu = (label: Value, choices: Value, options: Extras & { small?: boolean } = {}): Markup =>
  html`<details ${outer('comfort-more', options)}>
    <summary class="${classes('pill', options.small && 'small')}">${label}</summary>
    <div class="comfort-more-menu">${choices}</div>
  </details>`;
