/**
 * Choosing where a member is based, from a list or on a map. It is used in a dialog, in the settings and in the page
 * editor.
 */
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { BoroughChange, BoroughPreference } from '../../records/borough-records.ts';
import { mapMarkup, onMapChoice, streetMapLink } from './borough-map.ts';

type Place = 'dialog' | 'settings' | 'editor';

const buttons = (place: Place, required: boolean, owner: Markup | false): Markup => {
  if (place === 'settings') return html`<button class="pill primary">Save borough</button>`;
  if (place === 'editor') return html`<button class="pill" ${owner}>Save borough</button>`;
  return html`${
    required
      ? html`<a class="pill" href="#/shows">Community</a>`
      : html`<button type="button" class="pill" data-borough-skip>Skip for now</button>`
  }<button class="pill primary">Save and continue</button>`;
};

export const preferenceFields = (preference: BoroughPreference, place: Place): Markup => {
  const { borough, required, showOnProfile, map } = preference;
  const owner = place === 'editor' && html`form="profile-borough-form"`;
  // If the member's borough is no longer offered, it stays in their list until they choose another.
  const choices = [...new Set([...preference.choices, borough])].filter(Boolean).sort((a, b) => a.localeCompare(b));
  return html`${map.length > 0 && html`${mapMarkup(map, borough)}<p class="small">${streetMapLink}</p>`}
    <label>Borough<select name="borough" ${required && html`required`} ${owner}><option value="">${
      required ? 'Choose your borough' : 'No borough shared'
    }</option>${options(
      choices.map((name) => [name, name]),
      borough,
    )}</select></label>
    <label class="checkbox-line"><input type="checkbox" name="showOnProfile" ${showOnProfile && html`checked`} ${
      place === 'editor' && !borough && html`disabled`
    } ${owner}>Show on my profile</label>
    <p class="form-error" role="alert"></p>
    <div class="actions">${buttons(place, required, owner)}</div>
    ${place === 'editor' && html`<p role="status" data-borough-status></p>`}`;
};

/** The contents of the form in the dialog and in the settings. */
export const preferenceBody = (preference: BoroughPreference, place: 'dialog' | 'settings'): Markup =>
  html`<p class="muted small">${
    preference.required
      ? 'Your borough is required for staff and contracted work.'
      : 'Sharing your borough is optional.'
  } Full admins see counts by borough. Choose separately whether it appears on your profile.</p>${preferenceFields(preference, place)}`;

export const preferenceForm = (preference: BoroughPreference, place: 'dialog' | 'settings'): Markup =>
  html`<form class="geo-preference" data-borough-form="${place}" data-revision="${preference.revision}">${preferenceBody(preference, place)}</form>`;

/** The fields of a choice, in the form or panel `root`. */
export const choiceIn = (root: ParentNode) => ({
  borough: root.querySelector('select[name="borough"]') as HTMLSelectElement,
  shown: root.querySelector('input[name="showOnProfile"]') as HTMLInputElement,
});

/** The values of the fields, as a change to the given revision of the record. */
export const changeIn = (root: ParentNode, revision: number): BoroughChange => {
  const { borough, shown } = choiceIn(root);
  return { borough: borough.value, showOnProfile: shown.checked, revision };
};

/** Marks the chosen borough on the map. */
export const markChoice = (root: ParentNode): void => {
  const { value } = choiceIn(root).borough;
  for (const shape of root.querySelectorAll<SVGElement>('[data-borough-choice]'))
    shape.setAttribute('aria-pressed', String(shape.dataset.boroughChoice === value));
};

/** Keeps the list and the map of a choice in line with each other. */
export const bindChoice = (root: HTMLElement): void => {
  onMapChoice(root, '[data-borough-choice]', (shape) => {
    const { borough } = choiceIn(root);
    if (borough.disabled) return;
    borough.value = shape.dataset.boroughChoice ?? '';
    borough.dispatchEvent(new Event('change', { bubbles: true }));
  });
  root.addEventListener('change', ({ target }) => {
    if (target === choiceIn(root).borough) markChoice(root);
  });
};
