import { expect, test } from 'vitest';
import { fill } from '../../kit/markup.ts';
import type { TeamCity } from '../../records/city-records.ts';
import { changeRows, followReferences, referenceRows, referencesIn } from './references.ts';

/**
 * Checks how `followReferences` merges a saved list into a form with unsaved edits. Its rows carry
 * the same five keys that the form yields, so `toEqual` can compare them whole.
 */
const row = (label: string, more = {}) => ({ label, type: 'manual', url: '', reviewedAt: '', providerId: '', ...more });

test('rows that another saved join those that are worked on, and nothing of either is lost', () => {
  const before = [row('Door'), row('Radio'), row('Zine')];
  const form = document.createElement('form');
  document.body.replaceChildren(form);
  fill(form, referenceRows({ entry: { sources: before }, providers: [] } as unknown as TeamCity, 'sources'));
  const name = (at: number) => form.querySelectorAll<HTMLInputElement>('[name^=label]')[at] as HTMLInputElement;
  name(0).value = 'Both doors';
  changeRows(form.querySelector('[data-city-add]') as Element);
  // Index 3 is the added row, as the query does not reach into the template.
  name(3).value = 'Mine';

  // Radio and the old Zine are unedited and gone from the new list, so they leave; Door was known
  // before and is not added again.
  followReferences(form, before, [row('Door'), row('Zine', { type: 'community' }), row('Theirs')]);
  expect(referencesIn(form).items).toEqual([
    row('Both doors'),
    row('Mine'),
    row('Zine', { type: 'community' }),
    row('Theirs'),
  ]);
});
