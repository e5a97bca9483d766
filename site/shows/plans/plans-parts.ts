/** What the windows of plans, sharing and calendars have in common. */

import { html, type Markup, nothing } from '../../kit/markup.ts';
import { copyText } from '../../kit/page/copy.ts';
import './plans.css';

interface PlansButtonOptions {
  /** The show or link that it acts on. */
  id?: string;
  loud?: boolean;
}

export const plansButton = (verb: string, words: string, { id, loud = false }: PlansButtonOptions = {}): Markup =>
  html`<button type="button" class="pill ${loud && 'primary'}" data-plans-action="${verb}" ${id && html`data-id="${id}"`}>${words}</button>`;

export const statusLine: Markup = html`<p class="plans-status" role="status" data-plans-status></p>`;

/** Says something on the status line under `root`; `false` when there is none. */
export const say = (root: ParentNode, words: string): boolean => {
  const line = root.querySelector('[data-plans-status]');
  if (!line) return false;
  line.textContent = words;
  line.scrollIntoView({ block: 'nearest' });
  return true;
};

/** A text that is there to be copied. */
export const copyField = (name: string, label: string, value: string, hook: Markup = nothing): Markup =>
  html`<label>${label}<input name="${name}" value="${value}" readonly ${hook}></label>`;

/** Copies a text out of a window, or lets the reader do it. */
export const copy = async (dialog: HTMLDialogElement, text: string): Promise<void> => {
  const isCopied = await copyText(text, dialog.querySelector<HTMLInputElement>('[data-plan-copy-link]'));
  say(dialog, isCopied ? 'Copied.' : 'Copy isn’t available here. Select the text above and copy it.');
};
