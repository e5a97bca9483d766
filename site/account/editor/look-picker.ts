/** Dropdowns for the parts of a look. They lie on the page, and show each choice as a small picture. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { availableCosmeticPresets } from '../shared/community-cosmetic-presets.ts';
import {
  type CosmeticAccess,
  darkProfileColor,
  drawnLooks,
  type LookOption,
  lookFieldName,
  profileColorHex,
  profileOptionAllowed,
} from '../shared/community-customization.ts';
import { loadLook } from '../shared/look-sheets.ts';
import type { lookFields } from './profile-data.ts';

export type LookField = (typeof lookFields)[number];

const isPartColor = (field: LookField) => field.endsWith('Color');

/** A small picture of a choice, drawn by the style sheets of the looks. */
const lookSwatch = (field: LookField, value: string): Markup => {
  const color = profileColorHex(value);
  if (isPartColor(field))
    return html`<span class="kx-look-sample kx-part-color-swatch" aria-hidden="true" style="${color && `--part-color:${color}`}"></span>`;
  if (field === 'background')
    return html`<span class="kx-look-sample ${value}-bg" data-background="${value}" aria-hidden="true"></span>`;
  const inside = field === 'font' ? 'Aa' : field.endsWith('Style') && html`<i></i>`;
  return html`<span class="kx-look-sample" data-${lookFieldName(field)}="${value}" aria-hidden="true" style="${field === 'accent' && `--profile-accent-color:${color}`}">${inside}</span>`;
};

const named = (field: LookField, { value, label }: LookOption): Markup =>
  html`${lookSwatch(field, value)}<span ${field === 'font' ? html`class="kx-look-font-name" data-font="${value}"` : nothing}>${label}</span>`;

/** The real `select` is hidden in the form, and holds the value that is saved. */
export const lookDropdown = (
  field: LookField,
  title: string,
  options: readonly LookOption[],
  value: string,
): Markup => {
  const chosen = options.find((option) => option.value === value) ?? options[0];
  return html`<details class="kx-look-dropdown" data-look-dropdown="${field}" name="profile-card-edit">
    <summary><span class="kx-look-dropdown-label">${title}</span><span class="kx-look-selected" data-look-selected>${chosen && named(field, chosen)}</span></summary>
    <div class="kx-look-tray kx-card-popover" role="group" aria-label="${title}">${options.map(
      (option) =>
        html`<button type="button" data-look-field="${field}" data-look-option="${option.value}" aria-pressed="${String(option === chosen)}">${named(field, option)}</button>`,
    )}</div>
    <select name="${field}" aria-label="${title}" hidden>${options.map(
      (option) => html`<option value="${option.value}" ${option === chosen && html`selected`}>${option.label}</option>`,
    )}</select>
  </details>`;
};

/** Loads the style sheets for the choices that a member may use. */
export const loadChoices = (access: CosmeticAccess | undefined): Promise<unknown> => {
  const single = drawnLooks.flatMap(([field, options]) =>
    options.filter((option) => profileOptionAllowed(options, option, access)).map(({ value }) => ({ [field]: value })),
  );
  return Promise.all([...availableCosmeticPresets(access).map(({ profile }) => profile), ...single].map(loadLook));
};

/* ---- Choosing ---- */

/** Selects the pressed choice in the hidden `select`, as if the member had chosen it there. */
export const chooseLook = (choice: HTMLElement): void => {
  const dropdown = choice.closest('details') as HTMLDetailsElement;
  const list = dropdown.querySelector('select') as HTMLSelectElement;
  list.value = choice.dataset.lookOption ?? '';
  list.dispatchEvent(new Event('change', { bubbles: true }));
  dropdown.open = false;
  dropdown.querySelector('summary')?.focus({ preventScroll: true });
};

const steps: Record<string, (at: number, last: number) => number> = {
  Home: () => 0,
  End: (_, last) => last,
  ArrowDown: (at, last) => Math.min(at + 1, last),
  ArrowUp: (at, last) => (at < 0 ? last : Math.max(at - 1, 0)),
};

/** Moves between the choices of an open dropdown with the keyboard. */
export const moveInTray = (event: KeyboardEvent): void => {
  const dropdown = (event.target as Element).closest<HTMLDetailsElement>('.kx-look-dropdown[open]');
  const step = steps[event.key];
  if (!dropdown || !step) return;
  event.preventDefault();
  const choices = [...dropdown.querySelectorAll<HTMLElement>('[data-look-option]')];
  choices[step(choices.indexOf(document.activeElement as HTMLElement), choices.length - 1)]?.focus();
};

/** Which field holds the colour of each treatment. */
const colorOf: Partial<Record<LookField, LookField>> = {
  photoStyle: 'photoColor',
  bannerStyle: 'bannerColor',
  background: 'backgroundColor',
};

/** Updates all dropdowns to match their `select`. The choices of a treatment are shown in the colour chosen for it. */
export const refreshLooks = (form: HTMLFormElement): void => {
  const chosen = (field: LookField) => (form.elements.namedItem(field) as HTMLSelectElement).value;
  for (const dropdown of form.querySelectorAll<HTMLElement>('[data-look-dropdown]')) {
    const field = dropdown.dataset.lookDropdown as LookField;
    const value = chosen(field);
    for (const choice of dropdown.querySelectorAll<HTMLElement>('[data-look-option]')) {
      const isChosen = choice.dataset.lookOption === value;
      if (isChosen && choice.ariaPressed !== 'true')
        dropdown.querySelector('[data-look-selected]')?.replaceChildren(...choice.cloneNode(true).childNodes);
      choice.ariaPressed = String(isChosen);
    }
    const colorField = colorOf[field];
    if (!colorField) continue;
    const color = chosen(colorField);
    dropdown.style.setProperty(`--profile-${lookFieldName(colorField)}`, profileColorHex(color) || null);
    dropdown.toggleAttribute('data-dark-background', field === 'background' && darkProfileColor(color));
  }
};
