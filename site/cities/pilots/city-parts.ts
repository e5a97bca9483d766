/** Shared parts of all city pages: texts, lists, fields and forms. */
import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, formFrame, hint, stamp, submitButton } from '../../kit/parts.ts';

export const indexHref = '#/work/cities';

export const cityHref = (id: string, section = ''): string => path`#/work/cities/${id}` + (section && `/${section}`);

export const backToWork = { href: indexHref, label: 'Back to city work' };

export const inWords = (key: string): string => spaced(key).replaceAll('.', ' ');

/** The same with a capital, for a label. */
export const keyLabel = (key: string): Markup => html`<span class="city-key">${inWords(key)}</span>`;

export const stateStamp = (state: string): Markup => stamp(state, inWords(state));

/** Whether a handoff is neither confirmed nor closed. */
export const isOpenOffer = ({ state }: { state: string }): boolean => state === 'proposed' || state === 'accepted';

export const bullets = (items: readonly Value[]): Markup =>
  items.length
    ? html`<ul class="city-list">${items.map((item) => html`<li>${item}</li>`)}</ul>`
    : hint('None recorded.');

/** Makes a field required. `missing` is the message for an empty one. */
const required = (missing?: string): Markup | undefined => (missing ? html`required title="${missing}"` : undefined);

export const line = (name: string, label: string, value = '', missing?: string): Markup =>
  input(name, label, value, 'text', html`maxlength="1500" ${required(missing)}`);

export const passage = (name: string, label: string, value = '', missing?: string): Markup =>
  area(name, label, value, html`rows="4" maxlength="3000" ${required(missing)}`);

export const intentButton = (intent: string, label: string, options: ButtonOptions = {}): Markup =>
  submitButton(label, { name: 'intent', value: intent, ...options });

/** For pages where another button is the main one. */
export const quietButton = (intent: string, label: string): Markup =>
  html`<button type="submit" class="pill" name="intent" value="${intent}">${label}</button>`;

interface FormOptions {
  /** The id of the invitation, review or step. */
  id?: string;
  version?: number;
  boxed?: boolean;
  className?: string;
}

export const cityForm = (
  kind: string,
  body: Value,
  actions: Value,
  { id = '', version, boxed = false, className }: FormOptions = {},
): Markup =>
  formFrame({
    body,
    actions,
    boxed,
    className,
    attributes: html`data-city-form="${kind}" data-key="${kind}|${id}" data-id="${id}" data-version="${version}"`,
  });
