/** Shared markup for the pages of Roles & work. */
import { hiddenFields, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { formFrame, formGrid, submitButton } from '../../kit/parts.ts';
import type { RolePaging } from '../../records/role-records.ts';

export const rolePager = (hash: string, { page, hasMore }: RolePaging, key = 'page'): Markup =>
  pager({ hash, key, page, more: hasMore, next: 'More' });

export const searchForm = (action: string, label: string, q: string, search: string, kept = {}): Markup =>
  searchBar({
    attributes: html`data-role-action="${action}"`,
    search: [hiddenFields(kept), input('q', label, q, 'search', html`maxlength="200"`)],
    apply: search,
  });

interface Action {
  /** `artist/<id>` or `show/<id>`, encoded. */
  target: string;
  /** The fields that identify its record. The first distinguishes it from other forms with the same action. */
  about: Record<string, string | number>;
  fields: Value;
  button: string;
}

export const roleForm = (action: string, { target, about, fields, button }: Action): Markup =>
  formFrame({
    attributes: html`data-role-action="${action}" data-role-target="${target}" data-key="${action}|${Object.values(about)[0]}"`,
    body: [hiddenFields(about), formGrid(fields)],
    actions: submitButton(button),
  });
