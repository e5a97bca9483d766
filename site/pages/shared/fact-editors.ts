/** The folds in which the facts of a venue, or a show's exceptions to them, are edited. */
import { area, checked, input, select } from '../../kit/forms/form-controls.ts';
import type { Control } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fold, foldList, formGrid, wide } from '../../kit/parts.ts';
import type { ShowPolicies, VenueFact, VenueFactKey } from '../../records/page-records.ts';
import { factKeys, factValue, isTextFact, statesOf, unknownFact, venueFactLabels } from './venue-facts.ts';

/**
 * Turns each venue fact into a fold of form controls, and turns such a fold back into a fact. Both
 * directions meet in the data-fact-value attribute: it names the field of the fact that a control
 * holds, so reading needs neither the form names nor the order of the controls. What was read is
 * laid over the unknown fact, which fills any field without a control.
 */
const stateLabels = {
  yes: 'Yes',
  no: 'No',
  provided: 'Provided',
  unknown: 'Unknown / not provided',
  contact: 'Contact venue',
};

/** `isException` is only set for a show. */
export const factEditor = (key: VenueFactKey, given?: VenueFact | null, isException?: boolean): Markup => {
  // Spreading null or undefined adds nothing, so a fact that was never stated is edited as unknown
  // with empty fields.
  const fact = { ...unknownFact, ...given };
  const name = (field: string) => `guide_${key}_${field}`;
  const tag = (field: keyof VenueFact, longest?: number) =>
    html`data-fact-value="${field}" ${longest && html`maxlength="${longest}"`}`;
  const states = statesOf(key).map((value) => ({ value, label: stateLabels[value] }));
  // Only text facts tie the detail to the state, because "provided" is a state that statesOf
  // offers to them alone.
  const fields = formGrid([
    select(name('state'), 'State', states, fact.state, tag('state')),
    area(
      name('detail'),
      `Public detail / ${isTextFact(key) ? 'value' : 'optional'}`,
      fact.detail,
      html`rows="2" ${tag('detail', 600)} ${isTextFact(key) && chooses(name('state'), 'provided', 'unknown')}`,
    ),
    wide(
      input(name('source'), 'Public source / person or published reference', fact.source, 'text', tag('source', 160)),
    ),
    input(name('sourceUrl'), 'Source link / optional', fact.sourceUrl, 'url', tag('sourceUrl', 2048)),
    input(name('confirmed'), 'Last confirmed', fact.confirmed, 'date', tag('confirmed')),
  ]);
  // Undefined leaves the checkbox out, while false draws it unticked. It has no data-fact-value,
  // so readFact does not return it; callers must read it by its name.
  return fold(
    venueFactLabels[key],
    [isException !== undefined && checked(name('exception'), 'Use a show-specific exception', isException), fields],
    {
      line: html`<span data-fact-shown>${factValue(fact)}</span>`,
      attributes: html`data-venue-field="${key}" data-key="${key}"`,
    },
  );
};

export const factEditors = (guide: ShowPolicies): Markup =>
  foldList(factKeys.map((key) => factEditor(key, guide[key])));

/**
 * Pass the element of a single fact. Around several, the fields repeat, and readFact would keep
 * the last value of each.
 */
export const factControls = (editor: Element): [field: keyof VenueFact, control: Control][] =>
  [...editor.querySelectorAll<Control>('[data-fact-value]')].map((control) => [
    control.dataset.factValue as keyof VenueFact,
    control,
  ]);

/** The message for a fact with a value, a source and a date that would be published as unknown; otherwise empty. */
export const undecided = ({ state, detail, source, confirmed }: VenueFact): string =>
  state === 'unknown' && detail && source && confirmed ? 'Choose the state of this fact, or clear its date.' : '';

/** The fact in one editor. */
export const readFact = (editor: Element): VenueFact => ({
  ...unknownFact,
  ...Object.fromEntries(factControls(editor).map(([field, { value }]) => [field, value])),
});
