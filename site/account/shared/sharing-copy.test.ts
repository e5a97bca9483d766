/*
 * Checks how the audience of a section is found from the newer settings, the older flags or
 * neither, and that the sentence about a memory names that same audience.
 */
import { expect, test } from 'vitest';
import { audienceLabel, memorySharingSummary, type Shared, sectionAudience } from './sharing-copy.ts';

// Without any setting the two sections differ: attendance is private and the book is open. The
// last row shows that a section missing from `sharing` falls back by itself.
test.each<[string, Shared, string, string]>([
  ['what was chosen', { sharing: { attendance: 'followers', book: 'only_you' } }, 'followers', 'only_you'],
  ['older flags', { historyPublic: true, bookPublic: false }, 'everyone', 'only_you'],
  ['no word at all', {}, 'only_you', 'everyone'],
  ['a choice, over older flags', { sharing: { attendance: 'only_you' }, historyPublic: true }, 'only_you', 'everyone'],
])('audiences follow %s', (_, profile, attendance, book) => {
  expect(sectionAudience(profile, 'attendance')).toBe(attendance);
  expect(sectionAudience(profile, 'book')).toBe(book);
});

test('a memory says who will see it', () => {
  const profile: Shared = { sharing: { attendance: 'followers' } };
  const featured = memorySharingSummary(profile, { featured: true, sharePhotos: false });
  expect(featured).toContain(`for ${audienceLabel(profile, 'attendance')}. Its photos stay private.`);
  expect(memorySharingSummary(profile, { featured: false, sharePhotos: true })).toMatch(/^Private memory/);
});
