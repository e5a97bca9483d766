/*
 * Runs the opportunity editor in a real document, without a server. Each test draws the same
 * record afresh, acts on its form as a person would, and then looks at one thing: the body to be
 * sent, the choices after a redraw, or the place of a refusal. The document's content is replaced
 * at each drawing, so no typing carries over between tests.
 */
import { expect, test } from 'vitest';
import { errorLine } from '../../kit/forms/form-values.ts';
import { watchTyping } from '../../kit/forms/typing.ts';
import { fill } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { SceneOpportunityEdit } from '../../records/scene-listing-records.ts';
import { opportunityEditor as editor } from './opportunity-editor.ts';
import { sayAtFields } from './refused-fields.ts';
import type { ScenePlace } from './words.ts';

const place: ScenePlace = {
  kind: 'opportunities',
  mode: 'edit',
  target: 'one',
  staff: false,
  framed: false,
  userId: 'u',
  back: '#/',
};

/**
 * The stored scene `closed-scene` is not among the offered ones. It must still come back from the
 * form, through the extra option that the choice lists add for it.
 */
const edit: SceneOpportunityEdit = {
  id: 'one',
  revision: 1,
  notice: '',
  history: [],
  canEdit: true,
  canPause: false,
  purposes: ['paid_work'],
  genres: ['Folk', 'Noise'],
  scenes: [{ id: 'home', name: 'Home' }],
  contacts: [{ kind: 'person', id: 'u', name: 'U', roles: ['musician'] }],
  entry: {
    title: 'Bass',
    purpose: 'paid_work',
    sceneId: 'closed-scene',
    role: 'Bass',
    genres: ['Folk'],
    terms: 'Low',
    dateState: 'undecided',
    date: '',
    budgetState: 'amount',
    budgetAmount: '12.5',
    expiresAt: '2027-03-05T18:00:00.000Z',
    contactKind: 'person',
    contactId: 'u',
    contactRole: 'musician',
  },
};

/**
 * Watching starts before the form is drawn, so the input events below are seen as typing.
 * `changed` is called by hand, since nothing else here connects it to the form.
 */
const drawn = () => {
  watchTyping();
  const root = document.createElement('div');
  document.body.replaceChildren(root);
  fill(root, editor.page(edit, place));
  const form = root.querySelector('form') as HTMLFormElement;
  const choose = (name: string, value: string) => {
    const field = form.elements.namedItem(name) as HTMLSelectElement;
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    editor.changed?.(field, edit);
  };
  return { root, form, choose };
};

test('an edit keeps what the form no longer offers or leaves unchosen, and takes in nothing from beside the listing', () => {
  const { form, choose } = drawn();
  // With no contact chosen, the skill list is emptied and sends no value. The body then falls back
  // to the stored contact and its stored skill, so the entry comes out equal.
  choose('contact', '');
  choose('reason', 'Private');
  expect(editor.body(edit, new FormData(form))).toMatchObject({ reason: 'Private', memberNotice: '' });
  expect(editor.body(edit, new FormData(form)).entry).toEqual(edit.entry);
});

test('a chosen value that the latest source no longer offers stays chosen', () => {
  const { root, form } = drawn();
  for (const box of root.querySelectorAll<HTMLInputElement>('[name=genres]')) {
    // Clicks only the boxes that stand wrong: Folk goes off and Noise goes on.
    if (box.checked !== (box.value === 'Noise')) box.click();
  }
  // The new page offers only Folk and ticks it from the record. The old form's data is passed in
  // so that Noise gets a box again, whose tick the redraw can restore.
  redraw(root, editor.page({ ...edit, genres: ['Folk'] }, place, new FormData(form)));
  const chosen = [...root.querySelectorAll('[name=genres]:checked + span')].map(({ textContent }) => textContent);
  expect(chosen).toEqual(['Unavailable selection / Noise']);
});

test('a refusal stands at the field that it is about, or else stays below the form', () => {
  const { form } = drawn();
  // Returns what is left below the form: an empty text means that the refusal has moved to a
  // field.
  const refusedFor = (refusal: string) => {
    errorLine(form).textContent = refusal;
    sayAtFields(form, editor.refusals, false);
    return errorLine(form).textContent;
  };
  expect(refusedFor('Choose a closing time within the next 90 days.')).toBe('');
  expect(document.activeElement).toBe(form.elements.namedItem('expiresAt'));
  expect(document.activeElement).toHaveAccessibleDescription('Choose a closing time within the next 90 days.');
  // None of the editor's patterns matches this sentence, so it stays where it was.
  expect(refusedFor('This listing changed since u opened it.')).toBe('This listing changed since u opened it.');
});
