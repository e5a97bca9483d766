import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { DoorDrawer, DrawerHandoff } from '../../records/show-tool-records.ts';
import { drawerPage } from './drawer-page.ts';

const handoff = (id: string, state: DrawerHandoff['state']): DrawerHandoff => ({
  id,
  state,
  revision: 1,
  from: 'tomas',
  to: 'ines',
  sent: 32_000,
  note: '',
  receiverNote: '',
  resolution: '',
  canAcknowledge: false,
});

const drawn = (items: DrawerHandoff[]): Element => {
  const drawer: DoorDrawer = {
    event: { title: 'Tide', date: '2027-01-08', room: '', capacity: 0 },
    members: [
      { id: 'ines', name: 'Ines', available: false },
      { id: 'lena', name: 'Lena', available: true },
    ],
    canSend: true,
    manage: false,
    items,
  };
  const page = document.createElement('div');
  page.append(built(html`${drawerPage(drawer, { route: '', viewer: 'tomas', station: '' })}`));
  return page;
};

test('while a count is missing, its receipt comes first and the next handoff is folded away', () => {
  const order = (page: Element) =>
    [...page.querySelectorAll<HTMLElement>('[data-drawer-receipt], [data-drawer-action]')].map(
      ({ dataset }) => dataset.drawerReceipt ?? dataset.drawerAction,
    );
  const waiting = drawn([handoff('new', 'acknowledged'), handoff('old', 'awaiting')]);
  expect(order(waiting)).toEqual(['old', 'send', 'new']);
  expect(waiting.querySelector('[data-drawer-receipt=old]')?.textContent).toContain('$320.00 handed to Ines,');
  expect(waiting.querySelector('details:not([open]) [data-drawer-action=send]')).not.toBeNull();

  const counted = drawn([handoff('new', 'acknowledged')]);
  expect(order(counted)).toEqual(['send', 'new']);
  expect(counted.querySelector('details')).toBeNull();
});
