/** Tests the editor's own code against the server, with a fake clock and an unreliable connection. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSharedDraft, type DraftServer, type Unsent } from '../../site/pages/collaboration/shared-draft.ts';
import type { DraftValues, SharedEditSnapshot } from '../../site/records/shared-edit-records.ts';
import { visit } from '../../testing/visits.ts';
import { addMedia } from '../posts/media.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';
import { meddling } from './draft-meddling.ts';
import { draftOf, startDraft } from './shared-drafts.ts';

/**
 * The tests share this town, so what one publishes stays for the next. The test that expects the
 * name "Owl Tax" has to run before the one that publishes "Unsent".
 */
const town = openTown();
const app = createApp(town);
const page = 'artist:owl-tax';
const address = '/shared-edit/artist/owl-tax';
/**
 * Both visits finish while the file loads, before the timers are faked.
 */
const browsers = { sol: await visit(app, 'sol'), 'noor.h': await visit(app, 'noor.h') };

// Only the listed functions are faked. Promises run as usual, so a request to the app needs no
// help from the clock beyond the waits in openEditor.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // A new draft has a new generation and takes its values from the published page, so edits that
  // an earlier test left unpublished are gone.
  startDraft(town, page);
});
afterEach(() => void vi.useRealTimers());

/**
 * The async variant lets promises settle between timers, which the chains of wait, call and wait
 * need in order to move on.
 */
const pass = (time: number) => vi.advanceTimersByTimeAsync(time);
const wait = (time = 0) => new Promise((done) => setTimeout(done, time));
/**
 * draftOf also merges changes of the published page, so this look at the server can itself update
 * the draft.
 */
const onServer = () => draftOf(town, page).values;

/** The fate of one call: the delay in each direction, and which message is lost. */
type Line = (method: string) => { there?: number; back?: number; lost?: 'request' | 'answer' | undefined };

/**
 * Joins the real client code to the real app through a simulated line. The form is a plain object
 * in place of a page, and the line can be replaced at any time to change the fate of later calls.
 */
const openEditor = (username: keyof typeof browsers, before?: Promise<Unsent | undefined>) => {
  const ask = async (method: string, to: string, sent?: unknown) => {
    const { there, back, lost } = editor.line(method);
    await wait(there);
    // A lost request never reaches the app, and true stands for its missing answer. With a lost
    // answer the app has already done the work. The editor gets the same error for both and cannot
    // tell them apart.
    const answer = lost === 'request' || (await browsers[username].call<SharedEditSnapshot>(method, to, sent));
    await wait(back);
    if (lost || answer === true) throw new Error('Lost.');
    if (answer.status >= 400) throw new Error(answer.body.error);
    return answer.body;
  };
  const server: DraftServer = {
    read: () => ask('GET', address),
    patch: (patch) => ask('PATCH', address, patch),
    finish: (how, draft) => ask('POST', `${address}/${how}`, draft),
  };
  const form: DraftValues = {};
  const view = {
    read: (field: string) => form[field],
    write: (field: string, value: unknown) => void Object.assign(form, { [field]: value }),
    say: (status: string) => void Object.assign(editor, { status }),
    connected() {},
    changed() {},
    isHidden: () => false,
  };
  // The functions above reach for editor when they are called, so createSharedDraft must not call
  // them before this object exists. The spread copies references, so conflicts and pending stay
  // current only while the draft keeps using the same collections.
  const editor = {
    ...createSharedDraft(server, view, sampleId(username), before),
    form,
    status: '',
    line: (() => ({})) as Line,
    // The form has to change before edit is called, as the draft reads the new value through
    // view.read.
    type(field: string, value: unknown) {
      form[field] = value;
      editor.edit(field);
    },
  };
  return editor;
};

const connected = async (...given: Parameters<typeof openEditor>) => {
  const editor = openEditor(...given);
  await pass(100);
  return editor;
};

/**
 * Time must pass before the work can finish, and it may fail meanwhile. The empty handler keeps
 * that from being reported as unhandled; the caller still gets the rejection from the returned
 * promise.
 */
const settled = async <Result>(work: Promise<Result>): Promise<Result> => {
  work.catch(() => {});
  await pass(100);
  return work;
};

/**
 * The same seed gives the same numbers, so a failing run can be repeated. The state stays an
 * unsigned 32-bit number, and the result is a whole number from 0 up to, but not including, below.
 */
const seeded = (seed: number) => {
  let state = seed * 7919;
  return (below: number): number => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
};

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'two editors type at random over a bad line, and lose nothing unseen (seed %i)',
  async (seed) => {
    const random = seeded(seed);
    const fields = ['bio', 'history', 'pastMembers'];
    const editors = [await connected('sol'), await connected('noor.h')];
    // Every typed character is unique, to follow it: it must stay unless somebody deletes or rejects it.
    const typed = new Set<string>();
    // Characters that may be missing at the end, because an editor deleted them or saw them in a
    // conflict and chose the other side.
    const givenUp = new Set<string>();
    // Goes up with each typed character, and so no character comes twice.
    let letter = 0x4e00;
    let conflictsShown = 0;
    const resolve = (editor: (typeof editors)[number]) => {
      for (const [field, { value }] of editor.conflicts) {
        const choice = random(2) ? 'mine' : 'theirs';
        // Keeping "ab" over "bc" gives up c alone, since b is in both. The characters must be
        // noted before the conflict is resolved, which may change the form.
        const [kept, dropped] = choice === 'mine' ? [editor.form[field], value] : [value, editor.form[field]];
        for (const character of String(dropped)) if (!String(kept).includes(character)) givenUp.add(character);
        conflictsShown++;
        editor.resolve(field, choice);
      }
    };
    // An index from 0 to 8 into a list of two is mostly undefined, so two calls in nine lose a
    // message. The delays differ by call, so answers can overlap with further typing.
    for (const editor of editors)
      editor.line = () => ({
        there: random(900),
        back: random(2500),
        lost: (['request', 'answer'] as const)[random(9)],
      });

    for (let step = 0; step < 160; step++) {
      const editor = editors[random(2)] as (typeof editors)[number];
      const field = fields[random(fields.length)] as string;
      const text = String(editor.form[field]);
      // Five steps in six insert a character, at any place including the end. The sixth deletes
      // the last one; in an empty text that is an empty string, which changes nothing.
      if (random(6)) {
        const character = String.fromCodePoint(letter++);
        const at = random(text.length + 1);
        typed.add(character);
        editor.type(field, text.slice(0, at) + character + text.slice(at));
      } else {
        givenUp.add(text.slice(-1));
        editor.type(field, text.slice(0, -1));
      }
      // Conflicts are resolved in about one step of three, so typing also goes on while one is
      // open.
      if (!random(3)) resolve(editor);
      await pass(random(4) ? random(700) : random(6000));
    }
    for (const editor of editors) editor.line = () => ({});
    // The line is good again, but one editor's choice can raise a conflict for the other, so
    // settling takes several rounds.
    for (let round = 0; round < 6; round++) {
      await pass(4000);
      editors.forEach(resolve);
    }

    for (const { form, pending, conflicts } of editors)
      expect([form, pending.size, conflicts.size]).toEqual([onServer(), 0, 0]);
    const final = fields.map((field) => onServer()[field]).join();
    // A character may be missing from the server only if it was deleted or knowingly rejected.
    expect([...typed].filter((character) => !final.includes(character) && !givenUp.has(character))).toEqual([]);
    // Guards against an empty success: the run must have shown a conflict, and some typed text
    // must have survived.
    expect([conflictsShown > 0, [...typed].some((character) => final.includes(character))]).toEqual([true, true]);
  },
);

test('alone on a bad line, an editor never meets a conflict or an older text', async () => {
  const random = seeded(9);
  const editor = await connected('sol');
  editor.line = () => ({ there: random(900), back: random(2500), lost: (['request', 'answer'] as const)[random(5)] });
  let text = '';
  for (let step = 0; step < 200; step++) {
    text = random(2) ? `${text}a` : text.slice(0, -1);
    editor.type('history', text);
    await pass(random(2500));
    // Checked after each step and not just at the end. When an answer was lost, the server already
    // has the editor's own text, which must not come back as somebody else's.
    expect([editor.form.history, editor.conflicts.size]).toEqual([text, 0]);
  }
  editor.line = () => ({});
  await pass(8000);
  expect(onServer().history).toBe(text);
});

test('editors who change different rows of one list both keep theirs; a row that both changed is the one in conflict', async () => {
  const date = (id: string, more: object = {}) => ({ id, title: `Night ${id}`, venue: '', ...more });
  meddling.reset.run(town, page);
  const one = await connected('sol');
  // Both rows must be on the server before the second editor connects, so that the two start from
  // the same list.
  one.type('tourDates', [date('a'), date('b')]);
  await pass(1000);
  const other = await connected('noor.h');
  one.type('tourDates', [date('a', { venue: 'Cellar' }), date('b'), date('c')]);
  other.type('tourDates', [date('a'), date('b', { title: 'Renamed' })]);
  await pass(6000);
  const both = [date('a', { venue: 'Cellar' }), date('b', { title: 'Renamed' }), date('c')];
  expect([one.form.tourDates, other.form.tourDates, onServer().tourDates]).toEqual([both, both, both]);

  const [a, b, c] = both;
  // Row a is changed by both, b by the second editor and c by the first, so a alone may clash.
  one.type('tourDates', [{ ...a, venue: 'Attic' }, b, { ...c, venue: 'Attic' }]);
  other.type('tourDates', [{ ...a, venue: 'Yard' }, { ...b, venue: 'Yard' }, c]);
  await pass(3000);
  // Whose write comes second decides who gets the conflict, so the test looks it up and derives
  // the expected venue of row a from it.
  const late = one.conflicts.size ? one : other;
  expect([one, other].map(({ conflicts }) => conflicts.get('tourDates')?.clashes ?? [])).toContainEqual(['a']);
  late.resolve('tourDates', 'mine');
  await pass(6000);
  const kept = late === one ? 'Attic' : 'Yard';
  const final = [
    { ...a, venue: kept },
    { ...b, venue: 'Yard' },
    { ...c, venue: 'Attic' },
  ];
  expect([one.form.tourDates, other.form.tourDates]).toEqual([final, final]);
});

test('a failed first heartbeat blocks no save, and leaving sends what was typed during a write', async () => {
  const editor = openEditor('sol');
  // Loses writes alone, so the draft can still be read and retain, which is a POST, can still
  // pass.
  editor.line = (method) => ({ lost: method === 'PATCH' ? 'request' : undefined });
  await pass(100);
  expect(editor.status).toBe('Lost.');
  editor.line = () => ({});
  await settled(editor.retain());

  // The answer takes a second, so "Owls" is typed while the write of "Owl" is still under way.
  // Leaving must then send a second write, and undefined means that nothing was left unsent.
  editor.line = () => ({ back: 1000 });
  editor.type('name', 'Owl');
  await pass(500);
  editor.type('name', 'Owls');
  const unsent = editor.destroy();
  await pass(3000);
  expect([await unsent, onServer().name]).toEqual([undefined, 'Owls']);
});

test('what one member typed never goes out under the name of the next', async () => {
  const editor = await connected('sol');
  editor.type('name', 'Sol’s Owls');
  // With false the editor leaves without sending, and hands over nothing for a next editor to pick
  // up.
  expect(await settled(editor.destroy(false))).toBeUndefined();
  await pass(1000);
  expect(onServer().name).toBe('Owl Tax');
});

test('what could not be sent outlives a redraw, and a reset turns it into a conflict', async () => {
  const first = await connected('sol');
  first.line = () => ({ lost: 'request' });
  first.type('name', 'Unsent');
  meddling.reset.run(town, page);
  // The promise of the unsent edits goes straight into the next editor. The reset in between gave
  // the draft a new generation, so they cannot simply be sent on.
  const second = await connected('sol', first.destroy());
  expect([second.form.name, second.conflicts.get('name')?.by]).toEqual(['Unsent', 'the current page']);
  await expect(settled(second.publish())).rejects.toThrow('Resolve the highlighted shared edits before saving.');
  second.resolve('name', 'mine');
  await settled(second.publish());
  expect(town.bands.get('owl-tax')?.name).toBe('Unsent');
});

test('a change outside the draft is taken over, or is a conflict until one editor has chosen', async () => {
  const one = await connected('sol');
  const other = await connected('noor.h');
  meddling.outside.run(town, page, 'Renamed');
  await pass(1500);
  expect(one.form.name).toBe('Renamed');
  // With a draft that differs from the page, the next outside change has no clear winner. Both
  // editors see the conflict, and the choice of one settles it for both.
  one.type('name', 'Drafted');
  await pass(2000);
  meddling.outside.run(town, page, 'Renamed again');
  await pass(1500);
  expect([one, other].map(({ conflicts }) => conflicts.get('name')?.value)).toEqual(['Renamed again', 'Renamed again']);
  one.resolve('name', 'mine');
  await pass(3000);
  expect([other.form.name, other.status]).toEqual(['Drafted', expect.stringMatching(/^Editing live with /)]);
});

test('the server takes a write whole or not at all, and nothing that its editor has no right to', async () => {
  const { call } = await visit(app, 'cass.t');
  const hinge = '/shared-edit/artist/velvet-hinge';
  // Reads the current versions first, so the changes are up to date. Versions start at 1, so the 0
  // for a stale field cannot match.
  const patch = async (values: DraftValues, stale = '') => {
    const { generation, versions } = (await call<SharedEditSnapshot>('GET', hinge)).body;
    const changes = Object.entries(values).map(([field, value]) => [
      field,
      { value, version: field === stale ? 0 : versions[field] },
    ]);
    return call<SharedEditSnapshot>('PATCH', hinge, { generation, changes: Object.fromEntries(changes) });
  };
  const { body: refused } = await patch({ name: 'A', bio: 'B' }, 'bio');
  expect([Object.keys(refused.conflicts ?? {}), refused.values.name]).toEqual([['bio'], 'Velvet Hinge']);
  // The value equals the drafted one, so the old version does no harm.
  expect((await patch({ name: 'Velvet Hinge' }, 'name')).body.ok).toBe(true);

  // The picture belongs to another account, so it must be refused both as the photo and inside a
  // list.
  addMedia(town, { id: 'private', account: sampleId('juno.park') });
  for (const values of [
    { photo: 'private' },
    { pressPhotos: [{ id: 'private' }] },
    { frame: 'chain' },
    { name: 7 },
    { id: 'x' },
  ])
    expect((await patch(values)).status).toBe(400);
  expect((await call('GET', address)).status).toBe(403);

  // The draft accepts links that publishing refuses. The name was valid, but must not reach the
  // band either.
  const { generation, revision } = (await patch({ name: 'Never shown', links: 'http://plain.example' })).body;
  const publish = (at: number) => call<SharedEditSnapshot>('POST', `${hinge}/publish`, { generation, revision: at });
  expect((await publish(revision - 1)).body.ok).toBe(false);
  expect([(await publish(revision)).status, town.bands.get('velvet-hinge')?.name]).toEqual([400, 'Velvet Hinge']);
});
