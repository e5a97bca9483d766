/** The first page of the library: links, procedures, terms, and the import for administrators. */
import { onSubmit, sendForm } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, fold, foldList, linkButton, section } from '../../kit/parts.ts';
import type { CrewReference, Procedure, ReferenceLink } from '../../records/reference-records.ts';
import { referenceLink } from '../shared/reference-markup.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import { lingo, searchTerms } from './lingo.ts';
import { prose, referenceHead } from './reference-frame.ts';
import { type Importer, importPanel, referenceImport } from './reference-import.ts';

/**
 * The name and the map workspace link go through the same helper with different targets. An empty
 * or missing note adds no `small` element to the row.
 */
const usefulLink = ({ url, name, fallback, note }: ReferenceLink): Markup =>
  html`<li>${referenceLink(url, name, 'reference-name')}${referenceLink(fallback, 'Open map workspace in Notion', 'small')}${note && html`<small class="muted">${note}</small>`}</li>`;

/**
 * The guidance shows as soon as the outer fold is opened, while the long procedure text and the
 * link to its source sit one fold deeper.
 */
const procedure = ({ title, guidance, body, source }: Procedure): Markup =>
  fold(title, [
    html`<h3>Where to do this in Crew HQ</h3>`,
    prose(guidance),
    fold('Full K.X procedure', [prose(body), actions(referenceLink(source, 'Original SOP'))]),
  ]);

/**
 * Each block after the heading hangs on its own field of the view, so an empty list or a missing
 * value drops the whole section. The promoter's row is part of the links list, so it appears only
 * when there is at least one useful link.
 */
export const referencePage = (view: CrewReference): Markup =>
  html`${[
    referenceHead(
      'Crew reference',
      'Role guides, booking terms and links for the work in front of you.',
      view.organization && actions(linkButton('#/work/staff/reference-organization', 'Organization')),
    ),
    view.links.length > 0 &&
      section('Useful links', [
        html`<ul class="reference-links">
          ${view.links.map(usefulLink)}
          ${view.promoter && html`<li><a class="reference-name" href="#/work/staff/venue-advance">Crew HQ venue advances</a></li>`}
        </ul>`,
      ]),
    view.docs.length > 0 && section('SOPs for your roles', foldList(view.docs.map(procedure))),
    view.lingo && lingo(view.lingo),
    view.admin && importPanel(view),
  ]}`;

/**
 * Takes `signal` out of the argument and leaves the other helpers in `shell` for the import. Both
 * lookups can come back empty, since the search is drawn only with a cheat sheet and the form only
 * for administrators.
 */
export const mountCrewReference = (root: Element, { signal, ...shell }: Importer & { signal: AbortSignal }): void => {
  const search = root.querySelector<HTMLInputElement>('[data-lingo-search]');
  search?.addEventListener('input', () => searchTerms(root, search.value), { signal });
  // A field that already holds text fires no input event by itself, so its filter is applied once
  // here.
  if (search?.value) searchTerms(root, search.value);
  const form = root.querySelector<HTMLFormElement>('[data-reference-import]');
  // Once the signal has aborted, the `||` stops before `sendForm`, so nothing is sent for a page
  // that has been left.
  if (form) onSubmit(form, () => signal.aborted || sendForm(form, referenceImport(shell), shell));
};

export const crewReference: StaffTool<CrewReference> = {
  draw: referencePage,
  mount: (root, _, { shell }, signal) => mountCrewReference(root, { ...shell, signal }),
};
