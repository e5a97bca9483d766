/*
 * Runs the settings editor and the work panel through the real directory room, on a made-up shell
 * with prepared answers. One helper opens the settings page and can press boxes and save; the
 * other draws a bare organization page to which the panel can be added. The tests then read the
 * resulting page, the written data or the calls to go. The address bar is shared state: the panel
 * compares it with its visit, so the helper that builds a visit also sets it.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { takeApart } from '../../community/addresses.ts';
import { html } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom as openDirectoryRoom } from './room.ts';

/**
 * replaceState changes location.hash without firing hashchange, so the address and the visit agree
 * and no navigation starts.
 */
const at = (hash: string) => {
  history.replaceState(null, '', hash);
  return { ...takeApart(hash), hash } as unknown as Visit;
};

const session = { user: { id: 'me', permissions: [] } } as unknown as Session;
/**
 * The link's address contains a '|', the same sign that parts label and address in the text area,
 * so saving it unchanged proves the round trip. The two capabilities belong to different roles.
 */
const settings = {
  adultConfirmed: true,
  workEnabled: true,
  roles: ['photographer', 'vendor'],
  capabilities: ['portraits', 'zines'],
  genres: [],
  aliases: [],
  workLinks: [{ label: 'Prints', url: 'https://a.example/?a|b' }],
  samples: [],
};

const editing = async (query = '') => {
  const view = {
    kind: 'person',
    id: 'me',
    privacy: 'public',
    revision: 3,
    settings,
    scenes: [],
    genres: [],
    samples: [],
    organizations: [],
  };
  const made = madeUpShell({ '/directory-settings/person/me': view, 'PUT /directory-settings/person/me': {} }, session);
  made.open(openDirectoryRoom);
  await made.pageAt(`#/directory/edit/person/me${query}`);
  made.shell.screen('workSettings').mount(made.main);
  // requestSubmit fires a submit event as a button would, which form.submit() does not. The toast
  // marks the end of the save, after which the first write can be read.
  const save = async () => {
    made.main.querySelector('form')?.requestSubmit();
    await vi.waitFor(() => expect(made.shell.toast).toHaveBeenCalledWith('Directory choices saved.'));
    return made.writes()[0];
  };
  return { ...made, save, press: (box: string) => made.main.querySelector<HTMLElement>(box)?.click() };
};

test('capabilities go with their role, and work with the confirmation of age', async () => {
  const { main, press, save } = await editing();
  press('[name=roles][value=vendor]');
  expect(main.querySelectorAll('[name=capabilities]:enabled')).toHaveLength(4);
  press('[name=adultConfirmed]');
  // The two panels are the offer and the samples. Hiding them disables nothing, which is why
  // portraits and the work links are still expected in the save below, while workEnabled has
  // become false.
  expect(main.querySelectorAll('[data-dir-work-fields][hidden]')).toHaveLength(2);
  expect(await save()).toMatchObject({
    revision: 3,
    workEnabled: false,
    capabilities: ['portraits'],
    workLinks: settings.workLinks,
  });
});

// Only the first address fits the pattern for a return. The others fail by a kind that offers no
// work, by a query after the owner, and by not starting with '#/'.
test.each([
  ['#/directory/request/vendor/v', true],
  ['#/directory/request/artist/a', false],
  ['#/directory/request/person/p?role=vendor', false],
  ['https://elsewhere.example/#/directory/request/person/p', false],
])('after saving, the way to %s is taken: %s', async (address, isTaken) => {
  const { save, shell } = await editing(`?returnTo=${encodeURIComponent(address)}`);
  await save();
  await vi.waitFor(() => expect(shell.go.mock.calls).toEqual(isTaken ? [[address]] : []));
});

/**
 * Has two roles but a sample for vendor only, so choosing printing must leave no figure. Its one
 * link is a script, which must not become an anchor.
 */
const listing = {
  id: 'v',
  kind: 'vendor',
  work: true,
  availability: 'paid',
  roles: ['vendor', 'printing'],
  capabilities: [],
  samples: [{ id: 's', image: '', roles: ['vendor'] }],
  workLinks: [{ label: 'Shop', url: 'javascript:alert(1)' }],
  canInquire: true,
};

const onOrganization = async (answer: unknown) => {
  const made = madeUpShell({ '/scene-directory/organization/vendor/v': answer }, session);
  made.open(openDirectoryRoom);
  await made.page(() => html`<h1>Vendor</h1>`);
  const add = () =>
    made.shell.screen('workPanel').call('add', { root: made.main, visit: at('#/organization/vendor/v') });
  return { ...made, add, press: (button: string) => made.main.querySelector<HTMLElement>(button)?.click() };
};

test('the work panel can be retried, follows the chosen role, and links no script', async () => {
  const { main, add, press, answers } = await onOrganization(refusal(503, 'Not now.'));
  await add();
  // The prepared answer is exchanged before the retry is pressed, so the first load fails and the
  // second succeeds.
  answers['/scene-directory/organization/vendor/v'] = { listing };
  press('[role=alert] button');
  await vi.waitFor(() => expect(main.querySelectorAll('figure')).toHaveLength(1));
  press('[data-work-role=printing]');
  expect(main.querySelector('figure, [role=alert]')).toBeNull();
  expect([...main.querySelectorAll('a')].map(({ hash }) => hash)).toEqual([
    '#/directory/request/vendor/v?role=printing',
  ]);
});

test('a listing that comes after its page has gone adds nothing', async () => {
  // The address changes while the request is being answered, so the panel finds itself out of date
  // and must leave the heading alone.
  const { main, add } = await onOrganization(() => {
    at('#/shows');
    return { listing };
  });
  await add();
  expect(main.textContent).toBe('Vendor');
});
