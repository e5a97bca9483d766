/** How moderation writes keys and times, and the frame of its forms. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, formFrame, hint, note, stamp } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { Appeal } from '../../records/moderation-records.ts';
import { codeWords } from '../shared/staff-words.ts';
import './moderation.css';

export const shown = (key: string | undefined): string => (key === 'no_action' ? 'No further change' : codeWords(key));

export const choices = (keys: string): [string, string][] => keys.split(' ').map((key) => [key, shown(key)]);

export const when = (at: string | undefined): string => instantLabel(at, { zone: 'device', empty: 'Not set' });

/** What somebody wrote, with its line breaks. */
export const written = (text: Value): Markup => html`<p class="md-written">${text}</p>`;

export const deskForm = (kind: string, body: Value, submit: string, { isMain = true } = {}): Markup =>
  formFrame({
    body,
    actions: button(submit, { submit: true, ...(isMain && { kind: 'primary' }) }),
    attributes: html`data-md-form="${kind}"`,
  });

export const retained = ' Your entries are retained.';

export const appealLines = ({ state, submitted, body, resolution }: Appeal, waiting: string): Markup =>
  html`<p>${stamp(state)} · ${when(submitted)}</p>${written(body)}${resolution ? note('info', written(resolution)) : hint(waiting)}`;
