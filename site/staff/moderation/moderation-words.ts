/** Texts for keys and times in moderation, and the frame of its forms. */
import type { Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { asTyped, button, formFrame, hint, note, priority, stamp } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { CasePriority } from '../../records/case-records.ts';
import type { Appeal } from '../../records/moderation-records.ts';
import { codeWords, readersTime } from '../shared/staff-words.ts';
import './moderation.css';

export const shown = (key: string | undefined): string => (key === 'no_action' ? 'No further change' : codeWords(key));

export const choices = (keys: string): [string, string][] =>
  keys.split(' ').map((key) => [key, capitalised(shown(key))]);

/** In the reader's own time zone, like the date fields. */
export const when = (at: string | undefined): string => readersTime(at, 'Not set');

export const priorityMark = (level: CasePriority): Markup => priority(level === 'routine' ? 'low' : level, level);

/** `inLine` puts the last fields and the button side by side. */
export const deskForm = (kind: string, body: Value, submit: string, { isMain = true, inLine = false } = {}): Markup =>
  formFrame({
    body,
    className: inLine ? 'md-line' : undefined,
    actions: button(submit, { submit: true, ...(isMain && { kind: 'primary' }) }),
    attributes: html`data-md-form="${kind}"`,
  });

/** A form whose fields become the query of a list. */
export const filterFrame = (kind: string, list: string, body: Value, submit: string): Markup =>
  formFrame({
    body,
    actions: button(submit, { submit: true }),
    attributes: html`role="search" data-md-form="${kind}" data-list="${list}"`,
  });

/** While such a form is sent, its button says so. */
export const reviewing = (row: Sending<unknown>): Sending<unknown> => ({
  ...row,
  async send(form, data, requestId) {
    const submit = form.querySelector('[type=submit]') as HTMLElement;
    const label = submit.textContent;
    submit.textContent = 'Reviewing…';
    try {
      return await row.send(form, data, requestId);
    } finally {
      submit.textContent = label;
    }
  },
});

export const retained = ' Your entries are retained.';

export const appealLines = ({ state, submitted, body, resolution }: Appeal, waiting: string): Markup =>
  html`<p>${stamp(state)} <span class="hint">· ${when(submitted)}</span></p>${asTyped(body)}${resolution ? note('info', asTyped(resolution)) : hint(waiting)}`;
