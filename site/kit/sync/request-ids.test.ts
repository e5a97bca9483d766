import { expect, test } from 'vitest';
import { fileId, requestIds } from './request-ids.ts';

test('a retry keeps its id; an edit and a success end it', () => {
  const ids = requestIds();
  const first = ids.for({ note: 'a' });
  expect(ids.for({ note: 'a' })).toBe(first);
  const edited = ids.for({ note: 'b' });
  expect(edited).not.toBe(first);
  expect(ids.for({ note: 'a' })).not.toBe(first);
  const sent = ids.for({ note: 'c' });
  ids.answered();
  expect(ids.for({ note: 'c' })).not.toBe(sent);
});

test('another photo under the same name is another upload', () => {
  const form = {};
  const photo = new File(['one'], 'pit.jpg', { lastModified: 1 });
  expect(fileId(form, new File(['one'], 'pit.jpg', { lastModified: 1 }))).toBe(fileId(form, photo));
  expect(fileId(form, new File(['two!'], 'pit.jpg', { lastModified: 1 }))).not.toBe(fileId(form, photo));
  expect(fileId({}, photo)).not.toBe(fileId(form, photo));
});
