/** Shared by the three review tabs: a record's section, its decision form, and the batch form. */
import { decisionField } from '../../kit/forms/decisions.ts';
import { type Choice, choiceField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actionBar, fold, formFrame, formGrid, stamp, submitButton } from '../../kit/parts.ts';

export const multiChoice = (name: string, label: string, items: readonly Choice[], selected: string[] = []): Markup =>
  choiceField(name, label, items, { selected, bulk: true });

export const statusDecision = (choices: Record<string, string>): Markup =>
  decisionField('status', 'Decision', { '': 'Choose a decision', ...choices });

interface Batch {
  id: string;
  title: string;
  picker: Markup;
  fields: Value;
  button: string;
}

export const batchPanel = ({ id, title, picker, fields, button }: Batch): Markup =>
  fold(
    title,
    formFrame({
      attributes: html`id="${id}"`,
      body: [picker, formGrid(fields)],
      bar: actionBar(submitButton(button), { status: '0 selected' }),
    }),
    { boxed: true, className: 'staff-batch', attributes: html`data-view-anchor="${id}"` },
  );

/** `key` identifies the record without its version, so that typing is restored after the record has changed. */
export const decisionForm = (key: string, marks: Markup, fields: Value, button: string): Markup =>
  formFrame({ attributes: html`${marks} data-key="${key}"`, body: formGrid(fields), actions: submitButton(button) });

const badges: Record<string, Markup> = {
  ready: stamp('ready', 'Email confirmed'),
  unconfirmed: stamp('unconfirmed', 'Waiting for email'),
  rejected: stamp('changes_requested', 'Changes requested'),
};

interface Section {
  /** The section opens as it was left under this key. A changed record has a new key. */
  key: string;
  title: string;
  line?: Value;
  /** With a status, the section is a row of the list. */
  status?: string;
  search?: string;
}

export const recordSection = ({ key, title, line, status, search }: Section, body: Value): Markup =>
  fold(title, body, {
    boxed: true,
    line,
    className: 'staff-section',
    stamp: status && html`<span data-record-state="${status}">${badges[status] ?? stamp(status)}</span>`,
    attributes: html`data-view-anchor="${key}" ${status && html`data-staff-item data-staff-status="${status}"`} ${search && html`data-staff-search-text="${search}"`}`,
  });

export const approvalQueue = (sections: readonly Markup[], whenEmpty: Value): Value =>
  sections.length ? html`<div class="stack tight approval-queue staff-approval-queue">${sections}</div>` : whenEmpty;
