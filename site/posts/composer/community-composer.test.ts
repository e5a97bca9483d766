import { afterEach, expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { choosePicture } from '../../../testing/pictures.ts';
import { unanswered } from '../../kit/answers.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { html } from '../../kit/markup.ts';
import type { Catalog } from '../../records/catalog-records.ts';
import type { DraftFields } from '../../records/post-records.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom as openComposerRoom } from './room.ts';

afterEach(() => vi.restoreAllMocks());

const identities = [
  { value: 'person', name: 'Nell' },
  { value: 'artist:b', name: 'The Band' },
];

const compose = async (fields: Partial<DraftFields> = {}, canPost = true) => {
  const made = madeUpShell(
    {
      '/identity-context': { identities, preferences: {} },
      'PUT /post-drafts/d': ({ revision }: { revision: number }) => ({ revision: revision + 1 }),
      'POST /post-drafts/d/publish': { id: 'a post', alreadyPublished: false },
      'POST /uploads': { id: 'new' },
    },
    { user: { id: 'u' }, profile: { canPost } } as Session,
  );
  const { shell } = made;
  shell.state.catalogue = {
    artists: [{ id: 'b', name: 'The Band', genres: [] }],
    venues: [],
    categories: {},
  } as unknown as Catalog;
  made.open(openComposerRoom);
  const composer = await shell.screen('composer').ready();
  await composer.open({}, { id: 'd', revision: 1, fields: { body: 'Hello', ...fields } });
  const find = <Found = HTMLInputElement>(hook: string) => shell.dialog.querySelector(hook) as Found;
  return {
    ...made,
    find,
    press: (step: string) => composer.press(find(`[data-post-step="${step}"]`)),
    publish: () => composer.publish(find('form')),
    set(name: string, value: string) {
      find(`[name="${name}"]`).value = value;
      find(`[name="${name}"]`).dispatchEvent(new Event('input', { bubbles: true }));
    },
    saves: () => made.sent.filter(({ call }) => call.startsWith('PUT')).map(({ body }) => body),
    error: () => find('[data-publish-error]').textContent,
  };
};

test('a new photo outlasts a ticked "remove", a failed save and the next save, and is uploaded once', async () => {
  const { answers, calls, find, press, saves, error } = await compose({ mediaId: 'old', mediaRevision: 3 });
  find('[name="removePostImage"]').click();
  await choosePicture(find('[type="file"]'), 'a.png');
  const saving = answers['PUT /post-drafts/d'];
  answers['PUT /post-drafts/d'] = refusal(503, 'Not now.');
  await press('save');
  expect([error(), hasTyping(find('form'))]).toEqual(['Not now.', true]);
  answers['PUT /post-drafts/d'] = saving;
  await press('save');
  await press('preview');
  expect(saves().map(({ fields }) => `${fields.mediaId} ${fields.mediaRevision}`)).toEqual(['new 0', 'new 0', 'new 0']);
  expect(calls().filter((call) => call.includes('uploads'))).toHaveLength(1);
  expect(hasTyping(find('form'))).toBe(false);
});

test('a preview saves whatever is there', async () => {
  const { find, press, saves } = await compose({ body: '' });
  await press('preview');
  expect([saves().length, find('[data-post-preview]').hidden]).toEqual([1, false]);
});

test('words written during a save are not called saved, and a preview takes them in', async () => {
  const { answers, find, press, set } = await compose({ bandId: 'b' });
  const later = ['second', 'third'];
  answers['PUT /post-drafts/d'] = () => {
    if (later.length) set('body', later.shift() as string);
    return { revision: 2 };
  };
  await press('save');
  expect(hasTyping(find('form'))).toBe(true);
  expect(find('[data-publish-state]').textContent).not.toContain('Private draft saved');
  await press('preview');
  expect([find('.post-body').textContent, find('.post-credit').textContent]).toEqual(['third', 'The Band']);
});

test('a page posts to everyone, and a page that was lost stays the author', async () => {
  const { find, press, saves, set } = await compose({ publisher: 'venue:lost', audience: 'only_you' }, false);
  const authors = [...find<HTMLSelectElement>('[name="publisher"]').options].map(({ value }) => value);
  expect([authors, find('[data-post-audience]').hidden]).toEqual([['artist:b', 'venue:lost'], true]);
  await press('save');
  set('publisher', 'artist:b');
  await press('save');
  expect(saves()).toMatchObject([
    { revision: 1, fields: { publisher: 'venue:lost', audience: 'everyone' } },
    { revision: 2, fields: { publisher: 'artist:b' } },
  ]);
});

test('after a conflict nothing is published unseen, and the next preview goes through', async () => {
  const { answers, error, press, publish, saves } = await compose({ editId: 'p', postRevision: 1 });
  await publish();
  expect(error()).toBe('Preview your saved draft before publishing.');
  await press('preview');
  Object.assign(answers, {
    'POST /post-drafts/d/publish': refusal(409, 'Changed.'),
    '/post-drafts/d': { revision: 8 },
    '/posts/p': { revision: 4 },
  });
  await publish();
  expect(error()).toBe('Changed.');
  await publish();
  expect(error()).toBe('Preview your saved draft before publishing.');
  await press('edit');
  await press('preview');
  expect(saves().at(-1)).toMatchObject({ revision: 8, fields: { editId: 'p', postRevision: 4 } });
});

test('a correction after a lost answer names the post that is out already, and goes on as an edit of it', async () => {
  const { answers, error, find, press, saves, set } = await compose();
  await press('preview');
  Object.assign(answers, {
    'PUT /post-drafts/d': refusal(409, 'This draft is already published.'),
    '/post-drafts/d': { revision: 2, state: 'published' },
    'POST /post-drafts/d/publish': { id: 'p', alreadyPublished: true },
    '/posts/p': { revision: 3 },
    'PUT /post-drafts/0-0-0-0-0': { revision: 1 },
  });
  vi.spyOn(crypto, 'randomUUID').mockReturnValue('0-0-0-0-0');
  await press('edit');
  set('body', 'Hello, Morvane');
  await press('preview');
  expect(error()).toMatch(/^This draft is already published\. Preview again/);
  expect(find('[data-publish-error] a').getAttribute('href')).toBe('#/post/p');
  expect(hasTyping(find('form'))).toBe(true);
  await press('preview');
  expect(saves().at(-1)).toMatchObject({
    revision: 0,
    fields: { editId: 'p', postRevision: 3, body: 'Hello, Morvane' },
  });
});

test('a post whose publication had no answer is no longer called a private draft', async () => {
  const { answers, find, press, publish } = await compose();
  const state = () => find('[data-publish-state]').textContent;
  await press('preview');
  expect(state()).toContain('not published');
  answers['POST /post-drafts/d/publish'] = () => Promise.reject(unanswered('unknown'));
  await publish();
  expect(state()).toMatch(/^This may be published already\./);
  expect(find('[data-preview-note]').hidden).toBe(true);
});

test('a published post is told and opened even when the session cannot be read again', async () => {
  const { press, publish, shell } = await compose();
  shell.refresh.mockRejectedValue(new Error('No line'));
  await press('preview');
  await publish();
  expect(shell.toast.mock.calls).toEqual([['Post published.', { success: true }]]);
  expect(shell.go).toHaveBeenCalledWith('#/post/a%20post');
  expect(shell.dialog.open).toBe(false);
});

test('unsaved words are asked about before the drafts take their place', async () => {
  const { answers, find, press, set } = await compose();
  answers['/post-drafts'] = { drafts: [] };
  const asked = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true);
  set('body', 'More');
  await press('drafts');
  expect(find('[name="body"]').value).toBe('More');
  await press('drafts');
  expect(find('.dialog-content').textContent).toContain('No saved drafts.');
  expect(asked).toHaveBeenCalledTimes(2);
});

test('whoever leaves the page before the composer has opened is not followed by it', async () => {
  const { answers, find, shell } = await compose();
  const { begin } = await shell.screen('composer').ready();
  shell.dialog.close();
  const from = location.hash;
  answers['/identity-context'] = () => {
    history.replaceState(null, '', '#/elsewhere');
    return { identities, preferences: {} };
  };
  await begin('artist:b');
  await begin('artist:b', '#/feed');
  expect(shell.dialog.open).toBe(false);
  await begin('artist:b');
  expect([shell.dialog.open, find('[name="publisher"]').value]).toEqual([true, 'artist:b']);
  history.replaceState(null, '', from || '#');
});

test.each([
  ['of the post itself goes to their own page', '#/post/p', 1],
  ['of another post stays there', '#/post/other', 0],
])('whoever has removed a post and stands on the page %s', async (_, hash, leaves) => {
  const from = location.hash || '#';
  const { page, shell } = await compose();
  await page(() => html`<button type="button" data-id="p"></button>`);
  const { removePost } = await import('./post-page.ts');
  history.replaceState(null, '', hash);
  await removePost(shell, document.querySelector('main button') as HTMLButtonElement);
  history.replaceState(null, '', from);
  expect(shell.go).toHaveBeenCalledTimes(leaves);
});
