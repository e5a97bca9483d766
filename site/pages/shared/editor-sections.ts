/** The bands and venues in a member's page editor: where they belong, what is pending, and the way to ask for more. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { Profile, ProfileOptions } from '../../records/profile-records.ts';
import './editor-sections.css';

type Requests = ProfileOptions['requests'];
/**
 * Keyed by the `all` value of each entry in `kinds`.
 */
type Catalog = Record<'artists' | 'venues', readonly { id: string; name: string; archived?: boolean }[]>;

/**
 * Each entry ties together the names one kind goes by: `own` is its field in the profile, `all`
 * its list in the catalog and `route` its part of the address. `as const` keeps them as exact
 * names, so the compiler can check those lookups.
 */
const kinds = [
  {
    kind: 'artist',
    label: 'band / artist',
    box: 'Band / artist member or manager',
    route: 'band',
    own: 'bands',
    all: 'artists',
  },
  { kind: 'venue', label: 'venue', box: 'Venue team / manager', route: 'venue', own: 'venues', all: 'venues' },
] as const;

/**
 * Both the checkboxes and the sections are drawn from this result, so a ticked box and a visible
 * section agree from the start.
 */
const standings = (profile: Profile, requests: Requests) =>
  kinds.map((row) => {
    const linked = profile[row.own] ?? [];
    // Requests with another status are left out and do not cause a section to show.
    const pending = requests.filter(({ kind, status }) => kind === row.kind && status === 'pending');
    const hasType = [...(profile.types ?? []), ...(profile.legacyTypes ?? [])].includes(row.kind);
    // One sign is enough. A profile without the type and without links but with one pending
    // request gives 0 + 1 > 0, so its section is shown.
    return { ...row, linked, pending, isShown: hasType || linked.length + pending.length > 0 };
  });

export const sharedKindBoxes = (profile: Profile, requests: Requests): Markup =>
  html`<fieldset data-shared-kinds>
    <legend>Your bands + venues / shared page connections</legend>
    <p class="muted">Request to join or manage a shared page.</p>
    ${standings(profile, requests).map(
      ({ kind, box, isShown }) =>
        html`<label class="checkbox-line"><input type="checkbox" name="sharedKinds" value="${kind}" ${isShown && html`checked`}>${box}</label>`,
    )}
  </fieldset>`;

/**
 * A section that is not shown starts out both hidden and disabled, the same pair that `syncEditor`
 * sets later. The kind is part of the field names, so the two sections do not collide in one form.
 * Archived pages can't be chosen, and `__new__` stands for a page that is not in the list.
 */
export const editorSections = (profile: Profile, requests: Requests, catalog: Catalog): Markup[] =>
  standings(profile, requests).map(
    ({ kind, label, route, all, linked, pending, isShown }) =>
      html`<fieldset class="panel shared-profile-link" data-profile-editor-panel="identity" data-shared-section="${kind}" aria-label="${label} / shared pages" ${!isShown && html`hidden disabled`}>
        <h2>${label} / shared pages</h2>
        <p class="muted">Your personal profile stays a Fan. Editing access needs administrator approval.</p>
        <ul class="rows" data-shared-status="${kind}">${[
          linked.map(
            ({ id, name, role }) =>
              html`<li><a href="${path`#/${route}/${id}`}">${name}</a> <span class="stamp" data-tone="good">${role}</span></li>`,
          ),
          pending.map(
            ({ name }) => html`<li>${name} <span class="stamp" data-tone="waiting">request pending</span></li>`,
          ),
        ]}</ul>
        ${input(`findShared_${kind}`, `Find an existing ${label}`, '', 'search', html`placeholder="search names" autocomplete="off" data-select-search-target="sharedTarget_${kind}"`)}
        ${selectField(`sharedTarget_${kind}`, `Select a ${label}`, [
          ['', 'choose an existing page'],
          ...catalog[all].filter(({ archived }) => !archived).map(({ id, name }) => [id, name] as const),
          ['__new__', 'Not listed / request a new page'],
        ])}
        <p class="muted">Saving your profile does not send this request.</p>
        <button type="button" class="pill" data-action="request-shared" data-kind="${kind}" data-from-editor><span>request access / add a page</span></button>
      </fieldset>`,
  );

/** Shows a section while its checkbox is ticked. Otherwise its fields are disabled. */
export const syncEditor = (form: HTMLFormElement): void => {
  // Form data holds only ticked boxes. They stand outside the sections, so disabling a section
  // never drops its own checkbox from this list.
  const ticked = new FormData(form).getAll('sharedKinds');
  for (const section of form.querySelectorAll<HTMLFieldSetElement>('[data-shared-section]')) {
    section.hidden = !ticked.includes(section.dataset.sharedSection as string);
    // Hiding alone would still submit the fields; a disabled fieldset keeps them out of the form
    // data and of validation.
    section.disabled = section.hidden;
  }
};
