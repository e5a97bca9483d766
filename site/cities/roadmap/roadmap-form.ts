/** The common form of the five workflows, with its fields. */
import { area, hiddenFields, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, formFrame } from '../../kit/parts.ts';

interface Form {
  action: string;
  to: string;
  revision?: number | undefined;
  /** The page of a co-publication in whose name it is sent. */
  target?: string;
  fields?: Value;
  submit: string;
  /** The form undoes something. */
  undoes?: boolean;
}

export const roadmapForm = ({ action, to, revision = 0, target, fields, submit, undoes }: Form): Markup =>
  formFrame({
    body: [hiddenFields({ action, revision, ...(target && { target }) }), fields],
    actions: button(submit, { submit: true, ...(!undoes && { kind: 'primary' }) }),
    attributes: html`data-roadmap-form="${action}" data-path="${to}" data-record="${to} ${target}" data-key="${action} ${to} ${target}"`,
  });

interface Limits {
  longest?: number;
  optional?: boolean;
  type?: string;
}

const limits = (longest: number, optional?: boolean): Markup =>
  html`maxlength="${longest}" ${!optional && html`required`}`;

export const textField = (
  name: string,
  label: string,
  value?: string,
  { longest = 180, optional, type }: Limits = {},
) => input(name, label, value, type, limits(longest, optional));

export const longField = (name: string, label: string, value?: string, { longest = 1200, optional }: Limits = {}) =>
  area(name, label, value, html`rows="4" ${limits(longest, optional)}`);

/** The frame of a member page in these workflows. */
export const roadmapPage = (body: Value, isNarrow = false): Markup =>
  html`<section class="kx-roadmap-page scene-page stack loose ${isNarrow && 'form-width'}">${body}</section>`;
