/*
 * Draws the drawer page into a detached element and checks which forms and receipts appear, and in
 * what order. One receipt awaits its count and one has a discrepancy; the page is drawn once for
 * an ordinary worker and once for someone who may manage the drawer.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { DoorDrawer, DrawerHandoff } from '../../records/show-tool-records.ts';
import { drawerPage } from './drawer-page.ts';

/**
 * The incoming count is left out, so it is still missing on both receipts. With canAcknowledge
 * false, no acknowledge form can turn up in the order.
 */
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

/**
 * Lena is the one available member; without her the send form would not be drawn.
 */
const drawn = (items: DrawerHandoff[], manage = false): Element => {
  const drawer: DoorDrawer = {
    event: { title: 'Tide', date: '2027-01-08', room: '', capacity: 0 },
    members: [
      { id: 'ines', name: 'Ines', available: false },
      { id: 'lena', name: 'Lena', available: true },
    ],
    canSend: true,
    manage,
    items,
  };
  const page = document.createElement('div');
  page.append(built(html`${drawerPage(drawer, '')}`));
  return page;
};

test('the drawer can be handed on while a count is missing, and its lead resolves a difference', () => {
  // Matches come in document order, so 'resolve' follows 'old' because that form lies inside its
  // receipt.
  const order = (page: Element) =>
    [...page.querySelectorAll<HTMLElement>('[data-drawer-receipt], [data-drawer-action]')].map(
      ({ dataset }) => dataset.drawerReceipt ?? dataset.drawerAction,
    );
  const items = [handoff('new', 'awaiting'), handoff('old', 'discrepancy')];
  expect(order(drawn(items))).toEqual(['send', 'new', 'old']);
  expect(order(drawn(items, true))).toEqual(['send', 'new', 'old', 'resolve']);
});
