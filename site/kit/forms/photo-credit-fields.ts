/** The fields for a photo's credits: who is in it, where it was taken and by whom. */

import { html, type Markup } from '../markup.ts';
import type { State } from '../room.ts';
import type { CreditedPhoto, PhotoCredit } from '../widgets/photo-credits.ts';
import { clearInvalid } from './field-messages.ts';
import { fieldMounts } from './field-mounts.ts';
import { checked, choiceField, input, selectField } from './form-controls.ts';
import { searchableSelect } from './searchable-pickers.ts';
import './photo-credit-fields.css';

interface Entity {
  id: string;
  name: string;
  username?: string;
}

export interface CreditCatalog {
  artists: (Entity & { genres: string[] })[];
  venues: Entity[];
  categories: { genres: string[] };
}

interface CreditFields {
  /** Added to every field's name, in forms with several photos. */
  suffix?: string;
  required?: boolean;
  /** The photographer that is preselected for a new photo. */
  defaultCredit?: string;
  catalog?: CreditCatalog | undefined;
  photographers?: Entity[];
}

/** Choices that are not a person or page. */
const unknown = '__unknown__';
const noBand = '__no_band__';
const asText = '__text__';

/** Longer lists get a search field. */
const longest = 4;

const sections = [
  { kind: 'band', label: 'Band in photo', text: 'band', limit: 150 },
  { kind: 'venue', label: 'Venue', text: 'venue', limit: 200 },
  { kind: 'photographer', label: 'Photographer', text: 'credit', limit: 150 },
] as const;

type Section = (typeof sections)[number];

export const photoCreditFields = (
  state: Pick<State, 'catalogue' | 'session' | 'photoCredits'>,
  photo: CreditedPhoto = {},
  {
    suffix = '',
    required = true,
    defaultCredit = '',
    catalog = state.catalogue,
    photographers = state.photoCredits.photographers,
  }: CreditFields = {},
): Markup => {
  const entities = { band: catalog?.artists ?? [], venue: catalog?.venues ?? [], photographer: photographers };
  const member = state.session.user?.id;
  const isOwn = photographers.some(({ id }) => id === member);
  const credited: CreditedPhoto =
    photo.id || photo.credit || !defaultCredit
      ? { ...photo, credit: photo.credit || photo.photographer || '' }
      : { ...photo, credit: defaultCredit, photographerId: isOwn && member ? member : '' };
  const genres = new Set([
    ...(catalog?.categories.genres ?? []),
    ...(catalog?.artists ?? []).flatMap(({ genres }) => genres),
  ]);
  return html`<div class="photo-credit-fields" data-photo-credit-fields data-required="${String(required)}">
    ${required && checked(`noBand${suffix}`, 'No band pictured', photo.noBand)}
    ${sections.map((section) => creditSection(section, credited, entities[section.kind], suffix, required))}
    ${choiceField(
      `photoGenres${suffix}`,
      'Photo genres / optional',
      [...genres].sort().map((genre) => ({ value: genre, label: genre })),
      { selected: photo.genres ?? [] },
    )}
  </div>`;
};

const creditSection = (
  { kind, label, text, limit }: Section,
  photo: CreditedPhoto,
  entities: readonly Entity[],
  suffix: string,
  required: boolean,
): Markup => {
  const id = photo[`${kind}Id`] ?? '';
  const name = photo[text] ?? '';
  const list = `${kind}Id${suffix}`;
  const isBare = kind === 'band' && photo.noBand;
  const chosen = id || (isBare ? noBand : name === 'Unknown' ? unknown : name && asText);
  const isSearched = entities.length > longest;
  // In a searched list the empty choice has no text: the browser only reports a required search field while it is
  // empty.
  const unchosen = isSearched ? '' : `choose ${label.toLowerCase()}`;
  const choices = [
    { value: '', label: required ? unchosen : 'none / optional' },
    // A page that is no longer in the catalogue stays credited.
    ...(id && !entities.some((entity) => entity.id === id) ? [{ value: id, label: name || 'Current credit' }] : []),
    ...entities.map(({ id, name, username }) => ({ value: id, label: username ? `${name} / @${username}` : name })),
    { value: unknown, label: 'Unknown', always: true },
    ...(kind === 'band' ? [{ value: noBand, label: 'No band pictured', always: true }] : []),
    { value: asText, label: 'Not listed / text credit', always: true },
  ];
  const attributes = html`data-credit-select`;
  return html`<div data-credit-kind="${kind}">
    ${
      isSearched
        ? searchableSelect(list, label, choices, {
            value: chosen,
            empty: null,
            placeholder: `Search ${label.toLowerCase()}`,
            retainSelection: true,
            attributes,
          })
        : selectField(list, label, choices, chosen, { attributes })
    }
    <div data-credit-fallback>${input(`${text}${suffix}`, `${label} / text credit`, name, 'text', html`maxlength="${limit}"`)}</div>
  </div>`;
};

/** Disables a choice list, or makes it required. A searched list passes both on to its search field. */
const ask = (list: HTMLSelectElement, isOff: boolean, isRequired: boolean): void => {
  const isSearched = list.closest('[data-crew-picker]');
  const wasRequired = isSearched ? list.ariaRequired === 'true' : list.required;
  if (list.disabled === isOff && wasRequired === isRequired) return;
  list.disabled = isOff;
  if (isSearched) list.ariaRequired = String(isRequired);
  else list.required = isRequired;
  list.dispatchEvent(new Event('crew-options'));
};

/** Requires only the fields that the choices leave open. A field that is not needed is disabled, so it is not sent. */
export const syncPhotoCredits = (root: ParentNode = document): void => {
  for (const block of root.querySelectorAll<HTMLElement>('[data-photo-credit-fields]')) {
    const isRequired = block.dataset.required === 'true';
    const isAside = Boolean(block.closest('[data-profile-role][hidden]'));
    const hasNoBand = block.querySelector<HTMLInputElement>('input[name^="noBand"]')?.checked;
    for (const section of block.querySelectorAll<HTMLElement>('[data-credit-kind]')) {
      const isOff = isAside || (section.dataset.creditKind === 'band' && Boolean(hasNoBand));
      const list = section.querySelector('select') as HTMLSelectElement;
      const fallback = section.querySelector('[data-credit-fallback]') as HTMLElement;
      const text = fallback.querySelector('input') as HTMLInputElement;
      const isText = !isOff && list.value === asText;
      ask(list, isOff, isRequired && !isOff);
      fallback.hidden = !isText;
      text.disabled = !isText;
      text.required = isRequired && isText;
      // Remove the error messages of fields that are no longer needed.
      for (const field of [list, text]) if (field.disabled) clearInvalid(field);
    }
  }
};

/** Reads the credits from a form's data. With `choices`, chosen pages and people are sent with their names. */
export const readPhotoCredits = (
  form: FormData,
  suffix = '',
  choices: Partial<Record<'artists' | 'venues' | 'photographers', readonly Entity[]>> = {},
): PhotoCredit => {
  const sent = (name: string) => String(form.get(name + suffix) ?? '');
  const credit = (list: string, text: string, entities: readonly Entity[] = []): [id: string, name: string] => {
    const chosen = sent(list);
    if (chosen === unknown) return ['', 'Unknown'];
    if (chosen === noBand) return ['', 'No band pictured'];
    const id = chosen.startsWith('__') ? '' : chosen;
    return [id, entities.find((entity) => entity.id === id)?.name ?? sent(text)];
  };
  const [bandId, band] = credit('bandId', 'band', choices.artists);
  const [venueId, venue] = credit('venueId', 'venue', choices.venues);
  const [photographerId, photographer] = credit('photographerId', 'credit', choices.photographers);
  return {
    bandId,
    venueId,
    photographerId,
    band,
    venue,
    credit: photographer,
    noBand: form.has(`noBand${suffix}`) || sent('bandId') === noBand,
    genres: form.getAll(`photoGenres${suffix}`).map(String),
  };
};

// A searched name without a page is a text credit.
document.addEventListener('kx-unlisted', (event) => {
  const list = event.target as HTMLSelectElement;
  const text = list.closest('[data-credit-kind]')?.querySelector<HTMLInputElement>('[data-credit-fallback] input');
  if (!text) return;
  text.value = event.detail.slice(0, text.maxLength);
  list.value = asText;
  for (const field of [text, list]) field.dispatchEvent(new Event('change', { bubbles: true }));
});

fieldMounts.add(syncPhotoCredits);
