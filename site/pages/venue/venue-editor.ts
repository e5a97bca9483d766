/** The form of a venue page. Its values are fields of the shared draft; all facts are in one hidden field. */
import { apiError, path } from '../../kit/answers.ts';
import { caretIn, placeCaret } from '../../kit/forms/caret.ts';
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { area, hiddenField, input } from '../../kit/forms/form-controls.ts';
import { formattedField } from '../../kit/forms/rich-text-editor.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import {
  actionBar,
  button,
  deskHead,
  formFrame,
  formGrid,
  hint,
  panel,
  submitButton,
  wide,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import type { ShowPolicies, VenueFactKey } from '../../records/page-records.ts';
import type { VenueEditing, VenuePage } from '../../records/venue-records.ts';
import { saveDraft } from '../collaboration/draft-buttons.ts';
import { collaborationPanel } from '../collaboration/panel.ts';
import { themeFields } from '../collaboration/theme-fields.ts';
import { factControls, factEditors, undecided } from '../shared/fact-editors.ts';
import { loadLook } from '../shared/page-canvas.ts';
import { factValue, unknownFact } from '../shared/venue-facts.ts';

const upTo = (longest: number): Markup => html`maxlength="${longest}"`;

const roomFields = (venue: VenuePage): Markup =>
  panel('the room', [
    formGrid([
      wide(input('name', 'Venue name', venue.name, 'text', html`required ${upTo(150)}`)),
      wide(formattedField('bio', 'About the venue', venue.bio, upTo(1200))),
      input(
        'address',
        'Public address',
        venue.address,
        'text',
        html`${upTo(300)} ${venue.addressPrivate && html`readonly`}`,
      ),
      input('website', 'Website', venue.website, 'url'),
      area('links', 'Public links / one https link per line', venue.links?.join('\n'), html`rows="2"`),
    ]),
    (['age', 'parking', 'accessibility'] as const).map((name) => hiddenField(name, venue[name])),
  ]);

export const editorFields = (venue: VenuePage): Markup =>
  panel('Practical guide', [
    hint(
      'Only public visitor information belongs here. Keep load-in instructions, contacts and access codes in the private venue advance. A known fact needs a public source and confirmation date.',
    ),
    html`<label class="checkbox-line"><input type="checkbox" name="addressPrivate" ${venue.addressPrivate && html`checked disabled`}>Keep the precise location private</label>`,
    hint('An already restricted address cannot be released through this editor.'),
    formGrid([
      wide(input('generalArea', 'General area / neighborhood', venue.generalArea, 'text', upTo(160))),
      area(
        'locationInstructions',
        'Public instructions for obtaining the location',
        venue.locationInstructions,
        html`rows="2" ${upTo(500)}`,
      ),
      wide(input('room', 'Room name / optional', venue.room, 'text', upTo(120))),
      input('descriptionCredit', 'Description credit / source', venue.descriptionCredit, 'text', upTo(160)),
      input(
        'descriptionCreditUrl',
        'Description credit link / optional',
        venue.descriptionCreditUrl,
        'url',
        upTo(2048),
      ),
    ]),
    hint('Venue policies never replace an individual show’s age restriction.'),
    hiddenField('guide', JSON.stringify(venue.guide ?? {})),
    factEditors(venue.guide ?? {}),
  ]);

/* ---- Keeping the fact editors and the hidden field in step ---- */

const fieldOf = (form: Element, name: string) => form.querySelector(`[name="${name}"]`) as HTMLInputElement;

const stateOf = (editor: Element) => editor.querySelector('[data-fact-value=state]') as HTMLSelectElement;

const announce = (field: Element): boolean => field.dispatchEvent(new Event('input', { bubbles: true }));

/** A fact assigned to a list would be lost when the field is written as JSON. */
const guideIn = (form: Element): ShowPolicies => {
  const guide = JSON.parse(fieldOf(form, 'guide').value || 'null');
  return guide && !Array.isArray(guide) ? guide : {};
};

const lockAddress = (form: Element): void => {
  fieldOf(form, 'address').readOnly = fieldOf(form, 'addressPrivate').checked;
};

/** Copies the hidden field into the editors. They stay open or closed, and the caret stays in place. */
export const syncEditor = (root: ParentNode = document): void => {
  const form = root.querySelector('#venue-page-form');
  if (!form) return;
  const guide = guideIn(form);
  for (const editor of form.querySelectorAll<HTMLElement>('[data-venue-field]')) {
    const fact = { ...unknownFact, ...guide[editor.dataset.venueField as VenueFactKey] };
    for (const [field, control] of factControls(editor)) {
      if (control.value === fact[field] || control.validity.badInput) continue;
      const caret = control === document.activeElement ? caretIn(control) : undefined;
      control.value = fact[field];
      if (caret) placeCaret(control, caret);
    }
    fill(editor.querySelector('[data-fact-shown]') as Element, html`${factValue(fact)}`);
    // Another editor may have chosen the state or cleared the date.
    if (!undecided(fact)) {
      stateOf(editor).setCustomValidity('');
      clearInvalid(stateOf(editor));
    }
    // The hidden field has the only copy of the facts, so a redraw must not restore the editors' typing.
    forgetTyping(editor);
  }
  lockAddress(form);
};

const writeFact = (form: Element, control: HTMLInputElement): void => {
  const editor = control.closest('[data-venue-field]') as HTMLElement;
  const key = editor.dataset.venueField as VenueFactKey;
  const guide = guideIn(form);
  const fact = { ...unknownFact, ...guide[key], [control.dataset.factValue as string]: control.value };
  guide[key] = fact;
  stateOf(editor).setCustomValidity(undecided(fact));
  fieldOf(form, 'guide').value = JSON.stringify(guide);
  announce(fieldOf(form, 'guide'));
};

export type VenueEditor = ReturnType<typeof createVenueEditor>;

export const createVenueEditor = (shell: ScreenHelpers) => ({
  async page(id: string): Promise<Markup> {
    const { venue, canEdit, revision } = await shell.api<VenueEditing>(path`/venues/${id}`);
    if (!canEdit) throw apiError('An administrator must approve your venue access before editing.', 403);
    await loadLook(venue);
    const form = formFrame({
      attributes: html`id="venue-page-form" data-id="${id}" data-revision="${revision}"`,
      body: [
        collaborationPanel(),
        roomFields(venue),
        editorFields(venue),
        themeFields('venue', venue, isAdministrator(shell.state.session)),
      ],
      bar: actionBar([
        button('Save private draft', { attributes: html`data-venue-save-draft` }),
        submitButton('Save venue page'),
      ]),
    });
    const back = { href: path`#/venue/${id}`, label: 'Back to Venue Page' };
    return workSpace([deskHead({ back, eyebrow: 'shared venue page', title: venue.name }), form], { width: 'form' });
  },

  /** Updates fields that depend on the one that changed. */
  follow(field: HTMLElement, { type }: Event): void {
    const form = field.closest('form') as HTMLFormElement;
    if (field.dataset.factValue) writeFact(form, field as HTMLInputElement);
    else if (type === 'change') {
      const address = fieldOf(form, 'address');
      const isPrivate = (field as HTMLInputElement).checked;
      // Keep the address, so that unticking the checkbox brings it back.
      if (isPrivate) address.dataset.withheld = address.value;
      address.value = isPrivate ? '' : address.value || (address.dataset.withheld ?? '');
      announce(address);
    }
    syncEditor();
  },

  saveDraft: (pressed: HTMLElement) => saveDraft(pressed, shell, 'Venue draft saved privately.'),
});
