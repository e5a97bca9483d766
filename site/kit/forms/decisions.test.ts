/*
 * Checks two kinds of decision list inside a form: one that starts without a choice and must be
 * answered, and one whose first choice counts at once and is spelled out in a status line while
 * somebody types. Each test fills the whole body anew, so no status line is left from the test
 * before.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill } from '../markup.ts';
import { formFrame } from '../parts.ts';
import { decisionField, preselected } from './decisions.ts';
import { area, selectField } from './form-controls.ts';

const answers = { accept: 'Accept item', change: 'Request changes' };

test('a text alone is no decision', () => {
  fill(document.body, formFrame({ body: decisionField('status', 'Decision', answers) }));
  expect(document.querySelector('select')?.validity.valueMissing).toBe(true);
});

test('what is preselected is said above the button as soon as somebody writes', async () => {
  const list = selectField('status', 'Decision', Object.entries(answers), '', { attributes: preselected });
  fill(document.body, formFrame({ body: [list, area('reply', 'Reply')] }));
  const said = () => document.querySelector('[role=status]')?.textContent;
  expect(said()).toBeUndefined();
  await userEvent.type(document.querySelector('textarea') as HTMLElement, 'Too');
  expect(said()).toBe('Decision: Accept item');
  // Assigning `textContent` puts in a new text node even for equal words. Finding the same node
  // after more typing proves that the line was not written again, which a screen reader would
  // repeat.
  const words = document.querySelector('[role=status]')?.firstChild;
  await userEvent.type(document.querySelector('textarea') as HTMLElement, ' late');
  expect(document.querySelector('[role=status]')?.firstChild).toBe(words);
  await userEvent.selectOptions(document.querySelector('select') as HTMLElement, 'change');
  expect(said()).toBe('Decision: Request changes');
  document.querySelector('form')?.reset();
  expect(said()).toBeUndefined();
});

test('all choices that are preselected in a form are said', async () => {
  const lists = [
    selectField('type', 'What are u requesting?', [['member', 'I’m a member']], '', { attributes: preselected }),
    selectField('relationship', 'Relationship', [['manager', 'Manager']], '', { attributes: preselected }),
  ];
  fill(document.body, formFrame({ body: [lists, area('reason', 'Reason')] }));
  await userEvent.type(document.querySelector('textarea') as HTMLElement, 'Our');
  // A label that ends in a question mark gets no colon, and the parts follow the order of the
  // lists in the form.
  const said = document.querySelector('[role=status]')?.textContent;
  expect(said).toBe('What are u requesting? I’m a member · Relationship: Manager');
});
