/** Phase forms and a simulated server, whose answers the test delays, reorders and loses. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Api, apiError, unanswered } from '../../kit/answers.ts';
import { built, html } from '../../kit/markup.ts';
import type { GuidedView, GuidePatch, GuidePhase } from '../../records/production-records.ts';
import { clashes, mergeRowPatch } from '../shared/row-patch.ts';
import { fieldGrid, phaseFormFrame } from './phase-content.ts';
import { mountPhaseForm } from './phase-form.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

const openShow = () => {
  // The labels of the text fields equal their ids. The random test relies on this when it takes a
  // heading of the comparison as the name of a box.
  const definition = [
    ...['concept', 'notes', 'parking'].map((id) => ({ id, label: id, type: 'textarea' })),
    { id: 'day', label: 'Announcement day', type: 'date' },
    { id: 'posts', label: 'Posts', type: 'posts' },
    { id: 'primaryBands', label: 'Bands', type: 'bands' },
  ];
  const fields = { concept: '', notes: '', parking: '', day: '2027-01-08', primaryBands: ['Marrow'] };
  const phase = { id: 'final', definition, fields, rows: {} } as unknown as GuidePhase &
    Required<Pick<GuidePhase, 'rows'>>;
  const server = { phase, revision: 1, patches: [] as GuidePatch[], uploads: [] as string[] };

  // Everything is checked before anything is written, so a refused patch changes neither fields
  // nor rows, and one clashing field holds back the whole patch.
  const put = ({ base, changes, rows }: GuidePatch) => {
    const posts = rows.posts && mergeRowPatch(phase.rows.posts ?? [], rows.posts);
    const clash = Object.entries(changes.fields).some(([id, to]) => clashes(base.fields[id], to, phase.fields[id]));
    if (clash || (rows.posts && !posts)) throw apiError('Somebody else changed this.', 409);
    Object.assign(phase.fields, changes.fields);
    if (posts) phase.rows.posts = posts;
    return { ...phase, revision: ++server.revision };
  };
  const serve = (route: string, data: { patch?: GuidePatch; name?: string } = {}): unknown => {
    // `push` returns the new length, which is never 0, so `put` runs each time. A patch is
    // recorded even if `put` then refuses it.
    if (data.patch) return server.patches.push(data.patch) && put(data.patch);
    if (route.endsWith('/evidence')) return { revision: ++server.revision, taskId: 'proof', taskRevision: 1 };
    return data.name ? { task: { revision: server.uploads.push(data.name) } } : { steps: [phase] };
  };

  /** `line` transports a call to the server and its answer back. */
  const editor = (line = async (call: () => unknown, _data?: unknown) => call()) => {
    // The clone gives each editor its own view. What the server saves later reaches it through an
    // answer or `poll`, not through a shared object.
    const view = structuredClone({
      event: { id: 'show', title: 'Exit Sign' },
      rights: { editProduction: true },
      project: { revision: server.revision },
      guide: { steps: [phase], logistics: { parking: 'Behind the hall.' } },
    }) as unknown as GuidedView;
    const body = [
      fieldGrid(view, phase, phase.definition),
      html`<input type="file" name="proof"><textarea name="links"></textarea>`,
    ];
    const form = built(phaseFormFrame(view, phase, body, { state: '', buttons: '' }))
      .firstElementChild as HTMLFormElement;
    document.body.append(form);
    // The answer is cloned as soon as the server has made it, so a delayed one still holds the
    // values of that moment.
    const api = ((route, _, data) => line(() => structuredClone(serve(route, data as never)), data)) as Api;
    const saver = mountPhaseForm(form, view, api, () => {});
    const box = (id: string) => form.querySelector(`[name="${id}"]`) as HTMLInputElement;
    // Setting `value` from a script fires no event, so the `input` event is sent by hand. It does
    // not move the focus, which several tests depend on.
    const write = (control: HTMLInputElement, text: string) => {
      control.value = text;
      control.dispatchEvent(new Event('input', { bubbles: true }));
    };
    const buttonFor = (label: string) => [...form.querySelectorAll('button')].find((one) => one.textContent === label);
    return {
      form,
      saver,
      box,
      write,
      buttonFor,
      type: (id: string, text: string) => write(box(id), box(id).value + text),
      state: () => form.querySelector('.guide-draft-state')?.textContent,
      // Advancing by 0 ms runs the timers that are already due and lets pending promises go on, so
      // the effect of the click can be checked next.
      async press(label: string) {
        buttonFor(label)?.click();
        await vi.advanceTimersByTimeAsync(0);
      },
      /** A live answer: it is created now, and arrives when the returned function is called. */
      poll() {
        const steps = structuredClone([phase]);
        const { revision } = server;
        return () => {
          // An answer older than what the view holds is dropped. An equal revision passes, which
          // lets a test change the server's phase directly without counting up.
          if (revision < view.project.revision) return;
          [view.guide.steps, view.project.revision] = [steps, revision];
          saver.follow();
        };
      },
    };
  };
  return { server, editor };
};

/**
 * The default is enough for an automatic save after the last input, while 600 ms is not: the first
 * test waits that long between two edits and still expects one patch.
 */
const pause = (time = 650) => vi.advanceTimersByTimeAsync(time);

test('edits go in one patch, without what is only shown; a suggested text goes with an explicit save', async () => {
  const { server, editor } = openShow();
  const ines = editor();
  // The new band must appear on the page but not in the patch, because this person did not edit
  // it.
  server.phase.fields.primaryBands = ['Marrow', 'Soft Parking'];
  ines.poll()();
  ines.type('concept', 'Loud');
  await pause(600);
  ines.type('notes', 'Early');
  await pause();
  expect(server.patches).toEqual([
    {
      base: { fields: { concept: '', notes: '' } },
      changes: { fields: { concept: 'Loud', notes: 'Early' } },
      rows: {},
    },
  ]);
  expect(ines.state()).toBe('Saved to Exit Sign');
  expect(ines.form.textContent).toContain('Marrow · Soft Parking');
  expect(ines.box('parking').value).toBe('Behind the hall.');
  // The saved parking text is still empty and the page shows the one from the logistics. The
  // automatic patch leaves it out; this explicit save sends it.
  await ines.saver.save({ intent: 'save' });
  expect(server.phase.fields.parking).toBe('Behind the hall.');
});

test('a text that arrived under the cursor is not overwritten unseen, and giving way keeps the other edits', async () => {
  const { server, editor } = openShow();
  const ines = editor();
  const rafa = editor();
  // The focus marks the field as in use, so "His" is not shown in it and its base stays empty.
  // "Hers" is therefore sent with the base '' against a saved "His", which is a conflict.
  ines.box('concept').focus();
  rafa.type('concept', 'His');
  await pause();
  ines.type('notes', 'One');
  await pause();
  ines.type('concept', 'Hers');
  ines.type('notes', ' two');
  await pause();
  expect(ines.state()).toBe('Conflict · draft kept here');
  expect(document.activeElement).toBe(ines.box('concept'));
  await ines.press('Compare with saved version');
  // The conflict had also held back " two", as both edits were in one patch. Giving way on the
  // concept must let the notes through.
  await ines.press('Use saved values');
  expect(ines.box('concept').value).toBe('His');
  expect(server.phase.fields).toMatchObject({ concept: 'His', notes: 'One two' });
});

test.each([
  ['typing on', 'Loud and late'],
  ['taking it back', ''],
])('%s after a lost answer is saved without a conflict', async (_, text) => {
  const { server, editor } = openShow();
  let calls = 0;
  // The server saves the first call before its answer is lost, so "Loud" is stored while the form
  // cannot know it. Later calls are answered.
  const ines = editor(async (call) => {
    const answer = call();
    return calls++ ? answer : Promise.reject(unanswered('unknown'));
  });
  ines.type('concept', 'Loud');
  await pause();
  expect(ines.state()).toBe('Draft needs attention');
  // For the second case the box is back at '', the value it started with. The draft still counts
  // it as edited because "Loud" is in doubt; otherwise nothing would be sent and "Loud" would stay
  // saved.
  ines.write(ines.box('concept'), text);
  await pause();
  expect([server.phase.fields.concept, ines.state()]).toEqual([text, 'Saved to Exit Sign']);
});

test('a date whose year is half typed keeps its saved value, and holds back nothing else', async () => {
  const { server, editor } = openShow();
  const ines = editor();
  ines.type('concept', 'Loud');
  ines.box('day').focus();
  // While 2027 is being typed, a date box passes through years such as 0202, which are valid dates
  // to the browser.
  ines.write(ines.box('day'), '0202-01-09');
  await pause(2000);
  expect([server.phase.fields.concept, server.phase.fields.day]).toEqual(['Loud', '2027-01-08']);
  expect(ines.state()).toBe('Saving changes…');
  ines.box('day').blur();
  await pause();
  expect([ines.state(), ines.saver.dirty()]).toEqual(['Draft needs attention', true]);
  expect(ines.form.textContent).toContain('Announcement day: ');
  ines.write(ines.box('day'), '2027-10-09');
  await pause();
  ines.write(ines.box('day'), '2027-01-09');
  await pause(2000);
  // The two patches are "Loud" and the January date. October, which stood there for 650 ms on the
  // way, must not be sent.
  expect(server.patches).toHaveLength(2);
  expect([server.phase.fields.day, ines.state()]).toEqual(['2027-01-09', 'Saved to Exit Sign']);
});

test('links that share a line are saved one by one, and a value without an `input` event is saved too', async () => {
  const { server, editor } = openShow();
  const ines = editor();
  ines.box('links').value = 'https://a.example/1, https://b.example/2\nhttps://c.example/3 the flyer';
  ines.box('links').dispatchEvent(new Event('change', { bubbles: true }));
  await pause();
  const { links } = server.patches[0]?.changes ?? {};
  expect(links).toEqual(['https://a.example/1', 'https://b.example/2', 'https://c.example/3 the flyer']);
});

test('a save that an older offline copy answers stays on the page', async () => {
  const { editor } = openShow();
  let isOffline = false;
  // The server does store the second text, but its answer claims revision 1, older than the one
  // the first save brought.
  const ines = editor(async (call) => (isOffline ? { ...(call() as object), revision: 1 } : call()));
  ines.type('concept', 'Loud');
  await pause();
  isOffline = true;
  ines.type('concept', ' and late');
  await pause();
  expect([ines.box('concept').value, ines.saver.dirty()]).toEqual(['Loud and late', false]);
});

test('the answer of a save that comes after newer words does not take them off the page', async () => {
  const { editor } = openShow();
  const late = Promise.withResolvers<void>();
  // The server answers at once, but the answer is held until `late` resolves. By then the poll has
  // shown "Early", while the answer still has empty notes that must not replace it.
  const ines = editor(async (call) => {
    const answer = call();
    await late.promise;
    return answer;
  });
  ines.type('concept', 'Loud');
  await pause();
  editor().type('notes', 'Early');
  await pause();
  ines.poll()();
  late.resolve();
  await pause();
  expect([ines.box('concept').value, ines.box('notes').value]).toEqual(['Loud', 'Early']);
});

test('screenshots are checked before anything is sent, and a second try sends only the rest', async () => {
  vi.useRealTimers();
  const { server, editor } = openShow();
  let fails = true;
  // `Object(data)` turns missing data into an empty object, so calls without data can be asked for
  // a name too. The refusal comes before `call`, so the server does not record "b".
  const ines = editor(async (call, data) =>
    fails && Object(data).name === 'b' ? Promise.reject(apiError('No', 400)) : call(),
  );
  const choose = (type: string, ...names: string[]) => {
    const chosen = new DataTransfer();
    for (const name of names) chosen.items.add(new File(['x'], name, { type }));
    ines.box('proof').files = chosen.files;
  };
  choose('image/gif', 'a');
  await expect(ines.saver.save({ files: true })).rejects.toThrow('Each screenshot must be JPEG, PNG or WebP');
  choose('image/png', 'a', 'b', 'c');
  await expect(ines.saver.save({ files: true })).rejects.toThrow('No');
  fails = false;
  await ines.saver.save({ files: true });
  // Each name appears once and in order: "a" was not sent again, "c" waited behind the failed "b",
  // and the GIF never arrived.
  expect(server.uploads).toEqual(['a', 'b', 'c']);
  expect([new FormData(ines.form).getAll('evidence'), ines.saver.dirty()]).toEqual([['proof'], false]);
});

test.each([1, 2, 3])('two people who type at random on a bad line lose no word (seed %i)', async (seed) => {
  let state = seed * 7919;
  // The same seed gives the same rolls, so a failure can be repeated. Seed 1 starts at 7919, the
  // next state is 382258049, and `roll(8)` gives 1. The products stay below 2^53, so they are
  // exact.
  const roll = (sides: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % sides;
  };
  let isBad = true;
  const lag = () => new Promise((next) => setTimeout(next, isBad ? roll(1500) : 0));
  const drop = () => isBad && roll(6) === 0 && Promise.reject(unanswered('unknown'));
  // A call can be lost on the way there, when nothing is saved, or on the way back, when it is.
  // Both give the same error. The inner async function turns a thrown refusal into a rejection, so
  // that it is delayed like any answer.
  const line = async (call: () => unknown) => {
    await lag().then(drop);
    const answer = await (async () => call())().finally(lag);
    return (await drop()) || answer;
  };
  const { server, editor } = openShow();
  const editors = [editor(line), editor(line)];
  const typed: string[] = [];

  /** A member who sees a conflict combines both texts. */
  const settle = async (one: (typeof editors)[number]) => {
    if (one.state() !== 'Conflict · draft kept here') return;
    if (!one.buttonFor('Save my edits')) return one.press('Compare with saved version');
    for (const section of one.form.querySelectorAll('[data-guide-comparison] section')) {
      const box = one.box(section.querySelector('h4')?.textContent ?? '');
      // The set keeps each word once: " w0-3; w1-4;" and " w0-3; w0-5;" become " w0-3; w1-4;
      // w0-5;".
      box.value = [...new Set(`${section.querySelector('dd')?.textContent} ${box.value}`.split(' '))].join(' ');
    }
    await one.press('Save my edits');
  };

  for (let turn = 0; turn < 160; turn++) {
    // The last 40 turns have no lag, loss or typing, so that both editors can finish saving and
    // catch up before the checks.
    isBad = turn < 120;
    for (const [at, one] of editors.entries()) {
      const move = isBad ? roll(8) : -1;
      const field = roll(2) ? 'concept' : 'notes';
      // The closing semicolon keeps `w0-1;` from being found inside `w0-12;`, which would hide a
      // lost word.
      const word = `w${at}-${turn};`;
      if (move === 0) one.box(field).focus();
      if (move === 1 || move === 2) one.type(field, ` ${word}`);
      if (move === 3) {
        await one.press('+ Add row');
        one.write(
          document.activeElement
            ?.closest('[data-guide-row]')
            ?.querySelector('[data-col="content"]') as HTMLInputElement,
          word,
        );
      }
      if (move >= 1 && move <= 3) typed.push(word);
      // A field in focus does not take over saved values of others, so the focus has to go before
      // the two pages can become equal.
      if (!isBad) (document.activeElement as HTMLElement).blur();
      // `poll()` takes its snapshot now and the returned function delivers it up to 1199 ms later,
      // so answers can overtake each other.
      setTimeout(one.poll(), isBad ? roll(1200) : 0);
      await settle(one);
    }
    await pause(isBad ? roll(900) : 700);
  }

  // The whole phase is searched as text, because a word may be in a field or in a row.
  const saved = JSON.stringify(server.phase);
  expect(typed.filter((word) => !saved.includes(word))).toEqual([]);
  const shown = editors.map(({ form }) =>
    [...form.querySelectorAll<HTMLInputElement>('[data-guide-field], [data-col]')].map(({ value }) => value),
  );
  expect(shown[0]).toEqual(shown[1]);
  expect(editors.map(({ saver }) => saver.dirty())).toEqual([false, false]);
});
