/** A file of the shows that a member edits, with the fields that they choose. */

import { box, input, selectField } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { cluster, emptyLine, fieldset, formGrid, hint } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised, sought } from '../../kit/words.ts';
import type { DatedShow, IntegrationToolsView } from '../../records/interop-records.ts';
import { type InteropPage, intentButton, interopForm } from './interop-page.ts';

/**
 * Draws the export form for the member's shows and turns its entries into a request body.
 * `exportPage` joins the form to its route, and `narrowShowChoices` later hides choices in the
 * drawn list by reading the document, not the view. The two depend on the same field names,
 * `search` and `showIds`.
 */
export const dateOf = (date: string | undefined): string => dayLabel(date, { empty: 'Date not set' });

const formats = [
  ['json', 'JSON / keeps structured IDs and consent'],
  ['csv', 'CSV / structured fields remain quoted JSON'],
] as const;

/**
 * The boxes share one name and differ by show ID, so the ticked ones can be collected as a list.
 */
const showChoice = (show: DatedShow): Markup =>
  box('showIds', html`${show.title} <span class="muted">/ ${dateOf(show.date)}</span>`, show.id);

/**
 * Of the fields that the view offers, only `identity` and `schedule` start ticked; the others must
 * be chosen.
 */
const exportForm = ({ shows, fields }: IntegrationToolsView): Markup =>
  interopForm(
    'export',
    [
      fieldset('Specific shows / current editing access', [
        input('search', 'Search your shows', '', 'search', html`autocomplete="off"`),
        html`<div class="interop-list">${shows.map(showChoice)}</div>`,
      ]),
      formGrid(
        [
          input('from', 'From show date', '', 'date'),
          input('to', 'Through show date', '', 'date'),
          selectField('format', 'File format', formats, 'json'),
        ],
        { columns: 3 },
      ),
      fieldset(
        'Include only these fields',
        cluster(fields.map((key) => box('fields', capitalised(key), key, key === 'identity' || key === 'schedule'))),
      ),
      hint(
        'Contacts are empty unless each assigned adult explicitly shared for this show and that consent is still current. This is never a buyer list or marketing audience.',
      ),
    ],
    intentButton('export', 'Preview exact export', 'primary'),
  );

/**
 * Without shows there is no form, only a line that says so.
 */
export const exportPage = (view: IntegrationToolsView): InteropPage => ({
  markup: html`${hint(view.notice)}
    ${view.shows.length ? exportForm(view) : emptyLine('You don’t edit any shows yet.')}`,
  write: {
    route: '/integration-tools/export',
    // `getAll` gives an empty list when nothing is ticked, so both keys are present in the body
    // either way. The search text is left out, as it only narrows the list on the page.
    body: (data) => ({
      ...textsOf(data, 'from', 'to', 'format'),
      showIds: data.getAll('showIds'),
      fields: data.getAll('fields'),
    }),
  },
});

/** Filters the list of shows. Ticked ones are always shown. */
export const narrowShowChoices = (section: Element): void => {
  // Both sides pass through `sought`, so they are compared in the same form. An empty search is
  // contained in any text and so shows the whole list.
  const search = sought(section.querySelector<HTMLInputElement>('[name=search]')?.value.trim() ?? '');
  // The whole label is matched, so the date can be searched as well as the title. With two shows
  // ticked and a search that fits one other, three remain visible.
  for (const choice of section.querySelectorAll<HTMLElement>('label:has([name=showIds])'))
    choice.hidden = !choice.querySelector(':checked') && !sought(choice.textContent).includes(search);
};
