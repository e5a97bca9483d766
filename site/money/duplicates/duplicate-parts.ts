/** Shared by the list of duplicate shows and their review. */
import { reasonField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formFrame } from '../../kit/parts.ts';
import type { ShowIdentity } from '../../records/duplicate-show-records.ts';
import './duplicate-shows.css';

/** `about` distinguishes forms of one kind, so that a typed reason never moves to another decision. */
export const duplicateForm = (kind: string, about: string, body: Value, actions: Value): Markup =>
  formFrame({ body, actions, attributes: html`data-duplicate-form="${kind}" data-key="${kind} ${about}"` });

export const decisionReason = reasonField('Decision reason', 2000);

export const factsOf = (show: ShowIdentity): Value[] => [
  show.venue,
  // No line break between a time and its AM or PM.
  show.time?.replace(' ', '\u00a0'),
  show.published ? 'Published' : 'Private',
];
