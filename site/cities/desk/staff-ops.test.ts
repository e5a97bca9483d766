/*
 * Drives the staff desk through a made-up shell: a test opens an address, presses a form's button,
 * and checks what was read, written and shown. The `desk` helper joins the real desk room with a
 * few tool routes that share one drawing function, so each test decides what its page contains.
 * Answers are keyed by path, with "POST " in front for writes, and some tests change them between
 * two steps. The last test needs no desk and checks only where an address puts the focus.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { fill, html, type Value } from '../../kit/markup.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import { type StaffPlace, staffRoute } from '../shared/staff-tool.ts';
import { focusReadinessTask } from './deep-links.ts';
import { openRoom as openStaffDeskRoom } from './room.ts';

const desk = (answers: Record<string, unknown>, draw: (view: never, place: StaffPlace) => Value) => {
  const made = madeUpShell(answers);
  const { shell, registry, main } = made;
  made.open(openStaffDeskRoom);
  const load = async () => ({ draw });
  const tools = ['insights', 'gear', 'routing'].map((key) => staffRoute(shell, `work/staff/${key}`, load));
  // The "$" route serves a show's address without a tab, which the desk reads as the pilot tab.
  const tabs = ['$', 'incidents', 'manage', 'save-plan', 'vendor-logistics'].map((key) =>
    staffRoute(shell, `staff-show/:show/${key}`, load),
  );
  registry.join({ name: 'tools', routes: [...tools, ...tabs] });
  // The first implementation is taken before it is replaced; looked up later, the new one would
  // call itself without end.
  const render = shell.render.getMockImplementation() as () => Promise<boolean>;
  // Each render is followed by a mount. Without a mounted page the desk ignores a filter and
  // refuses to give rules for a form.
  shell.render.mockImplementation(async () => {
    await render();
    shell.screen('staffOps').mount(main);
    return true;
  });
  const submit = async (turn = 0) => {
    const button = main.querySelectorAll('form')[turn]?.querySelector('button') as HTMLButtonElement;
    const before = made.sent.length;
    button.click();
    // Both conditions are needed: the button is still enabled just after the press, and the
    // request is counted before its answer has been dealt with.
    await vi.waitFor(() => expect(made.sent.length > before && !button.disabled).toBe(true));
  };
  return { ...made, open: made.pageAt, submit };
};

test('a tool is read with its remembered filter; unknown keys are refused unread', async () => {
  const reads = ['/insights', '/insights?days=90', '/show/a%20b/pilot'].map((end) => `/workspace/staff${end}`);
  const { open, submit, calls, main } = desk(
    {
      ...Object.fromEntries(reads.map((read) => [read, {}])),
      '/workspace/staff/show/x/save-plan': refusal(409, 'Debrief first.'),
    },
    () => html`<form data-staff-ops-filter><input name="days" value="90"><button>Apply</button></form>`,
  );
  await open('#/work/staff/insights');
  await submit();
  await open('#/staff-show/a%20b');
  await open('#/work/staff/insights');
  for (const hash of ['#/work/staff/nope', '#/staff-show/x/nope'])
    await expect(open(hash)).rejects.toThrow('This workspace link points to a tool that is unavailable.');
  // The last read carries days=90 although the address does not: the filter was remembered while
  // another page was open. The two unknown addresses added no read.
  expect(calls()).toEqual([reads[0], reads[1], reads[2], reads[1]]);
  await open('#/staff-show/x/save-plan');
  expect(main.textContent).toMatch(/Save reusable plan.*Debrief first\..*Open show debrief/s);
});

// Each row holds the tab, the form's path, its hidden fields, the fields that the rules convert,
// the answer, the message and the next address. In the incidents row the marker `scoreControls` is
// present but its checkbox is not, so `scoreVoided` is sent as false; without the other marker,
// `staffScoreApproved` is not sent at all.
test.each([
  ['gear', '/gear', {}, { active: true }, {}, 'Saved.', undefined],
  [
    'incidents',
    '/show/x/incidents',
    { sensitive: '1', scoreControls: '1', bandId: 'b', evidence: 'e' },
    { sensitive: true, communicated: false, scoreVoided: false, evidence: ['e'] },
    {},
    'Incident reported. Band reliability updated.',
    undefined,
  ],
  ['vendor-logistics', '/show/x/vendor-logistics', { action: 'offer' }, {}, {}, 'Vendor added.', undefined],
  ['manage', '/show/x/manage', {}, {}, { deleted: true }, 'Show deleted.', '#/work'],
  ['save-plan', '/show/x/save-plan', {}, {}, {}, undefined, '#/work/staff/show-plans'],
  ['routing', '/routing', { action: 'draft' }, {}, { eventId: 'a b' }, undefined, '#/production/a%20b'],
])('the form of %s', async (tab, to, hidden, converted, answer, message, next) => {
  const route = tab === 'manage' ? '/workspace/shows/x/manage' : `/workspace/staff${to}`;
  const { open, submit, writes, shell } = desk({ [route]: {}, [`POST ${route}`]: answer }, () =>
    kit.form(to, '', 'Save', hidden),
  );
  await open(to.startsWith('/show/') ? `#/staff-show/x/${tab}` : `#/work/staff/${tab}`);
  await submit();
  expect(writes()).toEqual([{ revision: '0', ...hidden, ...converted, requestId: expect.any(String) }]);
  // A mock that was never called has no last call, so undefined in the table means that no message
  // was shown or no page was opened.
  expect([shell.toast.mock.lastCall?.[0], shell.go.mock.lastCall?.[0]]).toEqual([message, next]);
});

test('a conflict and a save keep what stands in every form, and the next try carries the newest revision', async () => {
  // Each read raises the revision: opening the page gives 1, and the read after the conflict gives
  // 2, which the second try must send.
  let revision = 0;
  const { open, submit, writes, answers, main } = desk(
    {
      '/workspace/staff/gear': () => ({ revision: ++revision }),
      'POST /workspace/staff/gear': refusal(409, 'Changed.'),
    },
    (view: { revision: number }) =>
      ['a', 'b'].map((id) => kit.form('/gear', kit.input('name', 'Name'), 'Save', { id, ...view })),
  );
  const names = () => [...main.querySelectorAll<HTMLInputElement>('[name=name]')];
  await open('#/work/staff/gear');
  for (const field of names()) {
    field.value = 'typed';
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
  await submit(1);
  expect([...main.querySelectorAll('[role=alert]')].map((line) => line.textContent.slice(0, 8))).toEqual([
    '',
    'Changed.',
  ]);
  answers['POST /workspace/staff/gear'] = {};
  await submit(1);
  expect(writes()[1]).toMatchObject({ id: 'b', name: 'typed', revision: '2' });
  // Only the form that was saved is emptied; the other keeps its typing through both redraws.
  expect(names().map(({ value }) => value)).toEqual(['typed', '']);
});

test('an entry is counted again when the page could not follow the one before', async () => {
  const { open, submit, writes, answers } = desk(
    { '/workspace/staff/gear': {}, 'POST /workspace/staff/gear': {} },
    () => kit.form('/gear', kit.input('count', 'People', 1), 'Save', { operationId: 'first' }),
  );
  await open('#/work/staff/gear');
  // The save succeeds but the read after it fails, so the old form with the operation id "first"
  // stays on the page and is sent again.
  answers['/workspace/staff/gear'] = refusal(503, 'Down.');
  await submit();
  await submit();
  expect(new Set(writes().map(({ operationId }) => operationId)).size).toBe(2);
});

// An empty id stands for an address that finds nothing: the function returns false and the focus
// stays on the body. The key a"] would break a selector that is put together without escaping.
test.each([
  ['#/production/x/link?return=1', 'link'],
  ['#/operations/x/booking/focus-lineup', 'new'],
  ['#/staff-show/x/readiness/a%22%5D', 'item'],
  ['#/staff-show/x/readiness/plain', 'plain'],
  ['#/staff-show/x/readiness/none', ''],
  ['#/admin/access/staff-access', ''],
])('%s leads to "%s"', (hash, id) => {
  fill(
    document.body,
    html`<details><summary>More</summary>
      <form data-guide-form="link"><input type="hidden"><input id="link"></form>
      <form data-agency-form="/show/x/offer"><input name="id"></form>
      <form data-agency-form="/show/x/offers" data-lineup-batch><select hidden></select><input id="new"></form>
      <p data-readiness-key="${'a"]'}"><a id="item" href="#/work">Fix</a></p><p id="plain" data-readiness-key="plain">Done</p>
    </details>`,
  );
  expect([focusReadinessTask(document.body, hash), document.activeElement?.id]).toEqual([Boolean(id), id]);
});
