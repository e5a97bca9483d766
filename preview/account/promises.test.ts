/** The server does what the texts of the account forms promise. */
import { beforeEach, expect, test } from 'vitest';
import type { AccountPreferences } from '../../site/records/account-records.ts';
import type { FollowRecord } from '../../site/records/catalog-records.ts';
import type { JournalView } from '../../site/records/journal-records.ts';
import type { Profile } from '../../site/records/profile-records.ts';
import type { Session } from '../../site/records/session-records.ts';
import { visit } from '../../testing/visits.ts';
import { samplePassword } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { openTown, type Town } from '../server/town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;

// Each test gets a town and an app of its own, so changes made in one test do not show up in
// another.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * Signs a person in and returns shortcuts for what they do. Each call is a visit of its own, so
 * calling it twice with one name gives two browsers. Without an argument, `page` reads the
 * person's own page.
 */
const person = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async <Answer>(path: string) => (await call<Answer>('GET', path)).body;
  const page = (owner = username) => read<Profile>(`/profiles/${owner}`);
  return {
    call,
    read,
    page,
    /** Saves the settings as their form does: with every audience. */
    async settle({ sharing, ...change }: Record<string, unknown>) {
      // Reads the held settings first, for the current revision and the audiences. A test then
      // names just the audiences that it wants to change.
      const held = await read<AccountPreferences>('/account/preferences');
      const sent = { revision: held.revision, sharing: { ...held.sharing, ...(sharing as object) }, ...change };
      return (await call<AccountPreferences>('POST', '/account/preferences', sent)).body;
    },
    // Fetches the current revision before each save. A test of outdated drafts has to use `call`
    // directly, because this would bring the revision up to date.
    edit: async (change: Partial<Profile>) =>
      (await call<Profile>('PUT', '/profile', { editRevision: (await page()).editRevision, ...change })).body,
    async upload() {
      // Twelve bytes with the marks that open a WebP file, and no picture behind them. The fresh
      // `requestId` makes each upload a new one.
      const base64 = Buffer.from('RIFF....WEBP').toString('base64');
      return (await call<{ id: string }>('POST', '/uploads', { base64, requestId: crypto.randomUUID() })).body.id;
    },
  };
};

test('a page that goes public shows strangers only what that very save opened, and lets requests lapse', async () => {
  const nadia = await person('nadia.p');
  const theo = await person('theo.l');
  // Attendance is opened to everyone in an earlier save than the one that makes the page public.
  // That difference is what the test is about.
  await nadia.settle({ sharing: { attendance: 'everyone', book: 'followers' } });
  // Theo asks to follow before the page is public, so there is a request that can lapse.
  await theo.call('POST', '/follow', { type: 'profile', id: (await nadia.page()).id, following: true });
  const { sharing } = await nadia.settle({ privacy: 'public', sharing: { book: 'everyone' } });
  // The book was opened in the same save as the page and stays open. Attendance was opened before
  // and falls back to followers.
  expect(sharing).toMatchObject({ attendance: 'followers', book: 'everyone' });
  expect(await theo.page('nadia.p')).toMatchObject({ attendanceHidden: true });
  // The request has to be gone on both sides: from what Theo asked for and from what Nadia has to
  // answer.
  expect((await theo.read<FollowRecord>('/follows')).requested).toEqual([]);
  expect((await nadia.read<FollowRecord>('/follows')).counts?.requests).toBe(0);
});

test('a draft from before a link was disconnected cannot bring it back', async () => {
  const juno = await person('juno.park');
  // Keeps the revision and the links as an open form would hold them after this save.
  const { editRevision, connections } = await juno.edit({ connections: { youtube: 'https://youtube.com/@juno' } });
  await juno.settle({ disconnect: 'youtube' });
  // The draft still quotes the revision from before the link was disconnected, so the server
  // answers with a conflict and does not save it.
  expect((await juno.call('PUT', '/profile', { editRevision, connections })).status).toBe(409);
});

test('one memory is featured at a time, with its photos only when they are shared', async () => {
  const juno = await person('juno.park');
  const theo = await person('theo.l');
  // Read through Theo, because the promise is about what other people see.
  const featured = async () => (await theo.page('juno.park')).featuredShowMemory;
  const first = { title: 'First night', featured: true, photos: [await juno.upload()] };
  const { id } = (await juno.call('PUT', '/show-journal', first)).body;
  const unshared = await featured();
  // The memory itself is visible, but its photo is not, as `sharePhotos` has not been sent yet.
  expect([unshared?.title, unshared?.photos]).toEqual(['First night', undefined]);
  await juno.call('PUT', '/show-journal', { title: 'Second night', featured: true });
  // `eventId` points back to the first entry, and `first` still carries `featured: true`, so this
  // takes the place from the second night again.
  await juno.call('PUT', '/show-journal', { ...first, eventId: id, revision: 2, sharePhotos: true });
  expect(await featured()).toMatchObject({ title: 'First night', photos: [{}] });
  // Counted in Juno's own journal, since her page could show one memory even if two were marked.
  expect((await juno.read<JournalView>('/show-journal')).entries.filter((entry) => entry.featured)).toHaveLength(1);
});

test('a vendor needs no approval; a photographer and their portfolio are not shown without it', async () => {
  const juno = await person('juno.park');
  const theo = await person('theo.l');
  // The vendor is approved on saving, while the photographer starts as a draft that the next call
  // submits.
  await juno.edit({ types: ['vendor', 'photographer'], portfolio_links: ['https://juno.example'] });
  await juno.call('POST', '/profile/submit', {});
  const photo = {
    mediaId: await juno.upload(),
    noBand: true,
    venue: 'A porch',
    credit: 'Juno',
    rightsAttestation: 'creator',
    permittedUses: ['portfolio'],
  };
  await juno.call('POST', '/portfolio', photo);
  // Juno sees her own portfolio while she waits. `[{}]` asks for exactly one entry, whatever it
  // contains.
  expect(await juno.page()).toMatchObject({ approvedTypes: ['fan', 'vendor'], publicVisible: false, portfolio: [{}] });
  expect(await theo.page('juno.park')).toMatchObject({ types: ['fan', 'vendor'], portfolio: [], portfolio_links: [] });
  // Searches the whole answer as text, so the name is found in whichever field it might turn up.
  expect(JSON.stringify(await theo.read('/photo-credits'))).not.toContain('juno.park');
});

test('interests are known genres in any case, and other words as they were typed', async () => {
  const theo = await person('theo.l');
  // `punk` matches a known genre and takes its spelling, `Punk`. `zydeco` is not among them and
  // stays as typed.
  await theo.call('POST', '/entry/onboarding', { interests: 'punk, zydeco' });
  expect((await theo.page()).favorite_genres).toEqual(['Punk', 'zydeco']);
});

test.each(['changed', 'reset'])('a password that is %s signs out every other browser', async (how) => {
  const here = await person('juno.park');
  // The same person in a second browser, signed in before the password changes.
  const elsewhere = await person('juno.park');
  const newPassword = 'moths around the lamp';
  if (how === 'changed') {
    const change = { currentPassword: samplePassword, newPassword, confirmPassword: newPassword, disable: false };
    expect((await here.call('POST', '/settings', change)).status).toBe(200);
  } else {
    const email = [...town.accounts.values()].find(({ username }) => username === 'juno.park')?.email;
    await here.call('POST', '/forgot', { email });
    // A map keeps the order in which things were added, so the last mail is the one that was just
    // sent.
    const token = [...town.mail.values()].at(-1)?.token;
    const chosen = { token, password: newPassword, confirmPassword: newPassword };
    expect((await here.call('POST', '/reset', chosen)).status).toBe(200);
  }
  const signedIn = async ({ read }: typeof here) => (await read<Session>('/session')).user?.username;
  // The browser that made the change stays signed in, and the other one has no user any more.
  expect([await signedIn(here), await signedIn(elsewhere)]).toEqual(['juno.park', undefined]);
});

test('an account is not deleted without its password', async () => {
  const juno = await person('juno.park');
  // The confirmation and the consent are filled in correctly, so the wrong password is what the
  // refusal must be about.
  const wish = { currentPassword: 'a guess at it', confirmation: 'juno.park', confirmPurge: true };
  expect((await juno.call('POST', '/delete-account', wish)).body.error).toMatch(/password/i);
  // The error alone would not prove it: the page must still be there afterwards.
  expect((await juno.page()).username).toBe('juno.park');
});
