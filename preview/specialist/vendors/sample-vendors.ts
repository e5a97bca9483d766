/** The vendor row of the carnival, and an application that waits on another show. */
import type { Account } from '../../account/people.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { apply } from './applications.ts';
import { actOnSlot, changeLogistics } from './logistics.ts';

const seedVendors = (town: Town): void => {
  const person = (username: string) => town.accounts.get(sampleId(username)) as Account;
  const on = (show: string) => showAtWork(town, person('omar.b'), show);
  const carnival = on('rust-carnival');
  const note = 'One table each, no fee. Bring your own light; the yard is dark by six.';
  changeLogistics(carnival, {
    action: 'layout',
    rows: 'A1, A2, , A3, A4\nB1, B2, , B3',
    powered: 'A1, A2, B1',
    note,
    applications: 'open',
  });
  // Names the plan as the layout above left it after its first save.
  changeLogistics(carnival, { action: 'save-preset', revision: 1 });
  // No owner is sent, so the slot is accepted at once and the steps can begin with a confirmation.
  // They go straight to actOnSlot, which asks for no revision.
  const add = (name: string, steps: Sent[]) => {
    const slot = town.partners.get(changeLogistics(carnival, { action: 'offer', name, brief: note }).id ?? '');
    for (const step of steps) if (slot) actOnSlot(carnival, slot, step);
  };
  const placed = (spot: string): Sent[] => [
    ...[{ action: 'confirm' }, { action: 'place', spot }],
    { action: 'assign', call: '17:00', leave: '23:30', instructions: 'Unload at the canal gate.' },
  ];
  // The order matters: sharing needs a confirmed vendor with a booth and an arrival time, and a
  // later change to the card would undo it. A1 has power, which the two outlets require.
  add('Night Kettle Tea', [
    { action: 'requirements', category: 'Drinks', tables: 1, outlets: 2, contact: 'Noor', phone: '555-0117' },
    ...[...placed('A1'), { action: 'share' }, { action: 'acknowledge' }],
    { action: 'directory', note: 'Always early. Brings a cable drum.' },
  ]);
  // Needs no outlets, so the unpowered A3 is allowed. The card is left unshared.
  add('Second Pressing Tapes', [{ action: 'requirements', category: 'Records', tables: 2 }, ...placed('A3')]);
  // Stays accepted without a booth, which gives the tests a vendor to place.
  add('Patch & Pin Club', []);
  // Empty rows leave these shows without a map, so that a spot there can be any text.
  for (const show of ['exit-sign', 'cumbia-on-the-pier'])
    changeLogistics(on(show), {
      action: 'layout',
      rows: '',
      applications: 'open',
      note: 'Room for two tables. $15, paid on the night.',
    });
  // Nobody answers this one, so it stays submitted.
  apply(town, person('mara.voss'), 'cumbia-on-the-pier', {
    name: 'Voss Prints',
    products: 'Darkroom prints of last year’s shows, $10 to $40.',
    category: 'Prints',
    tables: 1,
    outlets: 1,
    dimensions: '6 × 3 ft',
  });
};

export const seed = (town: Town): void => earlier(town, town.clock.now() - 48 * hour, () => seedVendors(town));
