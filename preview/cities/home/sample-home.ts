/** The carnival's pilot, its handoffs in every state, and a gear room with things out on loan. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import { acting } from '../../operations/desk/sample-desk.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { rowsOn, type Sent, type ShowRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { quietly } from '../sample-work.ts';
import { saveItem, writeLoan } from './gear.ts';
import { handoffBatch, moveHandoff } from './handoffs.ts';
import { writePilot } from './pilot.ts';

/**
 * Builds sample records by calling the write functions as named people, so the rows arise through
 * the same steps as their later changes. Three seeders run in turn, for the pilot, the handoffs
 * and the gear loans, and this show id ties most of their rows together. Within each seeder order
 * matters: a later step names a row that an earlier step created, by its id and revision. The town
 * passed in holds all shared state.
 */
const show = 'rust-carnival';

/**
 * Picks out the two values that tell a write which row is meant and which revision the sender has.
 * A missing row gives two undefined values here instead of an error.
 */
const naming = (row?: ShowRow): Sent => ({ id: row?.id, revision: row?.revision });

const seedPilot = (town: Town): void => {
  // Each write first looks up the revision of the show's first pilot row, which is undefined
  // before the assignment. What is sent is spread last, so a triage that names a friction report
  // uses the report's revision instead of the pilot's.
  const write = (username: string, sent: Sent) =>
    acting(town, show)(username, 2, (work) =>
      writePilot(work, { revision: rowsOn(town.crewPilots, show)[0]?.revision, ...sent }),
    );
  const pilot = write('sol', {
    action: 'assign',
    lead: sampleId('ines.k'),
    door: sampleId('tomas.r'),
    sound: sampleId('kit.a'),
  });
  // Set directly on the returned object, without a further pilot write.
  Object.assign(pilot, { drillId: 'rooftop-demonstration' });
  write('kit.a', { action: 'report', role: 'sound', minutes: '12', friction: 'Asked Ines where the input lists are.' });
  write('tomas.r', {
    action: 'friction',
    category: 'message outside app',
    detail: 'The guest names came to me as a text.',
  });
  const detail = 'After accepting the shift I did not know where to go next.';
  const report = write('kit.a', { action: 'friction', category: 'unclear next step', detail });
  write('ines.k', {
    ...naming(report),
    action: 'triage',
    status: 'resolved',
    note: 'The briefing now names the packet.',
  });
  const retyped = { action: 'friction', category: 'retyped information', detail: 'I copied the set times onto paper.' };
  // The inner write is an argument, so the report by tomas.r is filed before the triage by ines.k
  // starts, and the triage can name the new row.
  write('ines.k', {
    ...naming(write('tomas.r', retyped)),
    action: 'triage',
    status: 'fix scheduled',
    owner: sampleId('ines.k'),
    due: town.clock.day(5),
    note: 'Print the outage packet for the door.',
  });
};

const seedHandoffs = (town: Town): void => {
  const as = acting(town, show);
  const { day } = town.clock;
  // The due number is an offset handed to the town clock, so the sample dates move with it.
  const row = (title: string, from: string, owner: string, due: number, note = '') => ({
    title,
    note,
    due: day(due),
    from: sampleId(from),
    owner: sampleId(owner),
  });
  const rows = [
    row('Yard permit, signed', 'rafa.d', 'ines.k', -4),
    row('Input lists for all bands', 'kit.a', 'ines.k', 2, 'One sheet for each band, with the shared backline marked.'),
    row('Gate keys', 'rafa.d', 'tomas.r', -1, 'Both padlocks, and the spare.'),
    row('Barrier rental, confirmed', 'rafa.d', 'ines.k', -2),
    row('Cash float', 'ines.k', 'tomas.r', 6, '$200 in fives and ones.'),
  ];
  // The inner preview runs first and its result becomes the body of the second call, including the
  // action to take. The rows are put last so that the ones listed here win over any in the preview
  // result.
  as('ines.k', 6, (work) => handoffBatch(work, { ...handoffBatch(work, { action: 'preview', rows }), rows }));
  // Picks rows by position: the empty slot skips the gate keys, and the cash float is left off the
  // end. Inserting a row above the barriers would shift these names onto the wrong handoffs.
  const [permit, inputs, , barriers] = rowsOn(town.showHandoffs, show);
  as('rafa.d', 5, (work) => moveHandoff(work, { ...naming(permit), action: 'ready', note: 'In the red folder.' }));
  as('ines.k', 4, (work) => moveHandoff(work, { ...naming(permit), action: 'ack' }));
  as('ines.k', 3, (work) => moveHandoff(work, { ...naming(barriers), action: 'cancel' }));
  as('kit.a', 1, (work) =>
    moveHandoff(work, { ...naming(inputs), action: 'ready', note: 'Attached to the technical packet.' }),
  );
};

/**
 * Saves five items but names only the first three, which are the ones lent out below. Each item is
 * spread after the shared defaults, so the radios' "In Use" replaces "Available".
 */
const seedGear = (town: Town): void => {
  const { day } = town.clock;
  const location = 'Storage cage under Corner Cellar; the code is with Ines';
  // biome-ignore format: a table
  const [speakers, radios, cashBox] = [
    { name: 'Powered speaker pair', tag: 'KX-PA-01', category: 'Sound', amount: '1', maintenance: day(-40), condition: 'One grille is dented.' },
    { name: 'Crew radio set', tag: 'KX-RAD-01', category: 'Communication', amount: '2', notes: 'Four radios in each case. Charge overnight.', stockStatus: 'In Use' },
    { name: 'Cash box', tag: 'KX-DOOR-01', category: 'Door', amount: '2' },
    { name: 'Haze machine', tag: 'KX-FX-02', category: 'Light', amount: '1', condition: 'Spits.', stockStatus: 'Needs Repair' },
    { name: 'Twelve-channel mixer', tag: 'KX-MIX-00', category: 'Sound', amount: '1', stockStatus: 'Retired' },
  ].map((item) => quietly(town, 'ines.k', (account) => saveItem(town, account, { location, owner: 'K.X', stockStatus: 'Available', ...item })));
  // Reserves an item from 13:00 on the show's date until noon the day after. The date comes from
  // the show that is acted on, so the same helper serves loans for different shows.
  const reserve = (on: string, itemId: string | undefined, runner: string, note: string) =>
    acting(town, on)('ines.k', 2, (work) =>
      writeLoan(work, {
        action: 'reserve',
        itemId,
        owner: sampleId(runner),
        note,
        pickDate: work.show.date,
        pickTime: '13:00',
        backDate: dayAfter(work.show.date),
        backTime: '12:00',
      }),
    );
  reserve(show, speakers?.id, 'kit.a', 'Bring the long cables too.');
  const tonight = reserve('low-tide-signal', radios?.id, 'tomas.r', 'Channel 3.');
  // Acts on the show stored in the loan, because this loan belongs to a different show from the
  // others.
  acting(town, tonight.show)('tomas.r', 0.1, (work) => writeLoan(work, { ...naming(tonight), action: 'pickup' }));
  const spare = reserve(show, cashBox?.id, 'tomas.r', 'For a second gate.');
  acting(town, show)('ines.k', 1, (work) => writeLoan(work, { ...naming(spare), action: 'cancel' }));
  const tried = reserve(show, radios?.id, 'kit.a', 'Try their reach across the yard.');
  // Pickup has to come before return. The loan is named afresh in each pass, so the return reads
  // the revision that the object holds by then. With this, the four loans end as reserved, picked
  // up, cancelled and returned.
  for (const action of ['pickup', 'return'])
    acting(town, show)('kit.a', 1, (work) =>
      writeLoan(work, { ...naming(tried), action, note: 'One belt clip is cracked.' }),
    );
};

export const seed = (town: Town): void => {
  seedPilot(town);
  seedHandoffs(town);
  seedGear(town);
};
