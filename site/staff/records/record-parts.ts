/** Shared parts of the Record Review panels. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, formFrame } from '../../kit/parts.ts';
import type { RecordForm } from './room.ts';

/** `about` distinguishes forms of one kind, so that a typed reason never moves to another decision. */
export const recordForm = (name: RecordForm, about: string, body: Value, actions: Value, hook?: Markup): Markup =>
  formFrame({ body, actions, attributes: html`data-record-form="${name}" data-key="${name} ${about}" ${hook}` });

export const decisionReason = (): Markup =>
  area(
    'reason',
    'Reason / required',
    '',
    html`required maxlength="2000" rows="2" placeholder="What confirms this decision?"`,
  );

export const sendButton = (label: string): Markup => button(label, { submit: true });

export const recordButton = (verb: string, label: string, more?: Markup): Markup =>
  button(label, { attributes: html`data-record-action="${verb}" ${more}` });

export const separateForm = (keepId: string, mergeId: string): Markup =>
  recordForm('distinct', `${keepId} ${mergeId}`, decisionReason(), sendButton('Keep these records separate'));
