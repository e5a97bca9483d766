/** The fields for messages between staff and members. */

import { area } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';

/** The messages for empty required fields. */
const wanted: Readonly<Record<string, string>> = {
  reason: 'Say why. Only the staff reads this.',
  memberMessage: 'Write what the member should know.',
};

export const requiredText = (name: string, label: string, longest: number, rows = 2): Markup =>
  area(
    name,
    `${label} / required`,
    '',
    html`required maxlength="${longest}" rows="${rows}" ${name in wanted && html`title="${wanted[name]}"`}`,
  );

export const optionalText = (name: string, label: string, longest: number): Markup =>
  area(name, label, '', html`maxlength="${longest}" rows="2"`);

export const linksField = (name: string): Markup =>
  optionalText(name, 'Evidence links (optional; one https link per line, up to 5)', 10_000);

/** The form row of a filter form. Its fields become the query of the list in `data-list`, which starts at page one. */
export const filterForm = (go: (hash: string) => void): Sending<unknown> => ({
  onConflict: 'kept',
  send(form, data) {
    formSaved(form);
    go(`${form.dataset.list}?${new URLSearchParams([...data] as string[][])}`);
  },
});
