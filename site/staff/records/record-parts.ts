/** What the panels of Record Review share. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, formFrame } from '../../kit/parts.ts';
import type { RecordForm } from './room.ts';

/** `about` tells apart the forms of one kind, so that a reason never moves on to another decision. */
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
