/** Shared parts of the dialogs for plans, sharing and calendars. */

import { html, type Markup, nothing } from '../../kit/markup.ts';
import { copyText } from '../../kit/page/copy.ts';
import './plans.css';

interface PlansButtonOptions {
  /** The id of the show or link that it is about. */
  id?: string;
  loud?: boolean;
}

export const plansButton = (verb: string, words: string, { id, loud = false }: PlansButtonOptions = {}): Markup =>
  html`<button type="button" class="pill ${loud && 'primary'}" data-plans-action="${verb}" ${id && html`data-id="${id}"`}>${words}</button>`;

export const statusLine: Markup = html`<p class="plans-status" role="status" data-plans-status></p>`;

/** Writes to the status line under `root`. Returns `false` if there is none. */
export const say = (root: ParentNode, words: string): boolean => {
  const line = root.querySelector('[data-plans-status]');
  if (!line) return false;
  line.textContent = words;
  line.scrollIntoView({ block: 'nearest' });
  return true;
};

/** A read-only field with a text to copy. */
export const copyField = (name: string, label: string, value: string, hook: Markup = nothing): Markup =>
  html`<label>${label}<input name="${name}" value="${value}" readonly ${hook}></label>`;

/** Copies a text from a dialog, or selects it for the reader to copy. */
export const copy = async (dialog: HTMLDialogElement, text: string): Promise<void> => {
  const isCopied = await copyText(text, dialog.querySelector<HTMLInputElement>('[data-plan-copy-link]'));
  say(dialog, isCopied ? 'Copied.' : 'Copy isn’t available here. Select the text above and copy it.');
};
