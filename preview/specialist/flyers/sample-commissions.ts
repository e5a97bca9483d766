/** A commission in every state, made by the same steps as a real one. */
import { factLabels } from '../../../site/specialist/flyers/flyer-rules.ts';
import type { Account } from '../../account/people.ts';
import { hangFlyer } from '../../art/darkroom.ts';
import type { FlyerKind } from '../../art/flyers.ts';
import { personName } from '../../crew/crew-members.ts';
import type { Task } from '../../production/tasks/tasks.ts';
import { addPeople, open, sampleId } from '../../sample/sample-people.ts';
import { passCrewGates } from '../../sample/sample-work.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { saveVersion, takeStep } from './actions.ts';
import { claim, due, quote } from './claims.ts';
import { factsOf } from './commissions.ts';
import { createCommission } from './terms.ts';

/** Without an `artist` it is posted on the open board. `steps` are taken in this order, the last one some hours ago. */
type Sample = [show: string, key: string, title: string, artist: string, fee: string, steps: string, more?: Sent];

// biome-ignore format: a table
const samples: Sample[] = [
  ['exit-sign', 'banner', 'Stage banner', 'bea.o', '200', '', { sizes: '8 × 3 ft, with a hem', reason: 'It hangs behind the drums, so keep the lower third quiet.' }],
  ['exit-sign', 'screenprint', 'Screen-printed poster', 'wren.i', '180', 'accept quote draft submit revise draft submit ask'],
  ['exit-sign', 'shirt', 'Shirt for the night', 'wren.i', '', 'ask', { paymentDue: '', usage: '', confirmations: { title: true, date: true } }],
  ['rust-carnival', 'wheatpaste', 'Wheatpaste sheet', 'wren.i', '140', 'accept final submit approve'],
  ['rust-carnival', 'poster', 'Carnival street poster', 'wren.i', '220', 'accept quote draft submit approve final submit approve deliver paid'],
  ['rust-carnival', 'pass', 'Backstage pass', 'wren.i', '60', 'accept draft submit revise'],
  ['exit-sign', 'window', 'Window poster', '', '120', ''],
  ['exit-sign', 'zine', 'Cover of the door zine', '', '90', 'claim sketch lapse', { days: '1' }],
  ['exit-sign', 'sticker', 'Sticker for the merch table', '', '75', 'claim sketch'],
  ['rust-carnival', 'gate', 'Sign over the north gate', '', '110', 'claim pause'],
  ['rust-carnival', 'tote', 'Tote bag print', '', '80', 'close'],
];

/**
 * Creates one commission and then plays its steps at past times through the same functions the
 * routes use, so a sample that breaks a rule of the desk cannot be seeded unnoticed.
 */
const seedCommission = (town: Town, [show, key, title, owner, fee, history, more]: Sample): void => {
  // A sample for the open board has no artist, so a stand-by name is used for whoever claims it
  // and sketches for it.
  const [lead, artist, admin] = ['ines.k', owner || 'wren.i', 'sol'].map((name) =>
    town.accounts.get(sampleId(name)),
  ) as [Account, Account, Account];
  // Rounds up to a full hour before adding the days: at 10:20, three days ahead is 11:00 on the
  // third day, in UTC.
  const inDays = (days: number) => new Date((Math.ceil(town.clock.now() / hour) + days * 24) * hour).toISOString();
  // Has the shape of a submitted form, with amounts and counts as text. `more` comes last and
  // replaces whole fields, so the shirt ends up with two confirmed facts instead of all of them.
  const sent = {
    eventId: show,
    title,
    artistId: artist.id,
    reviewerId: lead.id,
    fee,
    currency: 'USD',
    revisions: '2',
    draftDue: inDays(3),
    finalDue: inDays(show === 'exit-sign' ? 16 : 6),
    paymentDue: inDays(30),
    paymentTerms: 'By bank transfer, within two weeks of the final handoff.',
    logos: 'The K.X mark, small, in a lower corner.',
    sizes: '11 × 17 in, and 1080 × 1350 px for the feed',
    formats: 'PNG, and a print PDF by link',
    usage: 'Promotion of this show, in print and online. The artist keeps the original and may sell prints.',
    creditName: personName(town, artist.id),
    publicUse: true,
    rule: 'from_claim',
    days: '3',
    confirmOpen: true,
    brief: 'Two inks at most. It should read from across the street, and look better for a week of rain.',
    reason: 'Loud title, quiet everything else. The bill must be legible from across the street.',
    eligibility: 'Verified flyer artists who have printed in two colors before.',
    confirmations: Object.fromEntries(Object.keys(factLabels).map((fact) => [fact, true])),
    ...more,
  };
  // Splitting an empty text gives one empty string, which the filter removes, so such a sample has
  // no steps.
  const steps = history.split(' ').filter(Boolean);
  // The time of a turn, where turn 0 is the creation and the last step is one hour ago. With four
  // steps nine hours apart, creation is 4 × 9 + 1 = 37 hours ago. A history with `lapse` uses gaps
  // of 30 hours, longer than that sample's one-day window, so its claim is overdue when the
  // deadlines are run.
  const at = (turn: number) =>
    town.clock.now() - (steps.length - turn) * (steps.includes('lapse') ? 30 : 9) * hour - hour;
  // The id is built from the show and the key, as in `exit-sign-banner`, which the tests rely on.
  // Without an owner the commission is posted on the board.
  const make = () => createCommission(town, lead, sent, !owner, { id: `${show}-${key}` });
  // An assigned commission without steps is created at the present time. The others are created in
  // the past, before their first step; a posting without steps is one hour old.
  const task: Task = owner && !history ? make() : earlier(town, at(0), make);

  // Returns a function instead of acting, so the revision and the newest delivery are read when
  // the step runs. Read while the table is being built, they would be outdated after the first
  // step.
  const step =
    (account: Account, action: string, said: Sent = {}) =>
    () =>
      takeStep({ town, account, task }, action, {
        revision: task.revision,
        deliveryId: task.deliveries.at(-1)?.id,
        confirm: true,
        ...said,
      });
  const save = (label: string, stage: string, readiness: string, kind: FlyerKind) => () => {
    const { title = '', lineup = '', venue = '', age = '', date = '', doors = '' } = factsOf(town, show);
    // Counts up with the versions, so each is drawn from a different seed: the first gets 3 and is
    // named `v1`, the second 4 and `v2`.
    const seed = task.deliveries.length + 3;
    const words = { title, venue, age, acts: lineup.split(' / '), day: date, time: doors, price: '$12' };
    const { src } = hangFlyer({ ...words, kind, artist: sent.creditName, seed });
    // The bytes are empty because the picture has already been hung by `hangFlyer`; `sample` holds
    // its address.
    const file = { bytes: new Uint8Array(), sample: src, type: 'image/webp', name: `${key}-v${seed - 2}.webp` };
    saveVersion({ town, account: artist, task }, { label, stage, readiness }, file);
  };
  // The words that a sample's history may use. Every entry is a function that waits for its turn,
  // so building the table changes nothing.
  const deeds: Record<string, () => unknown> = {
    accept: step(artist, 'accept'),
    quote: step(admin, 'approve_spend', { note: 'Within the show’s print budget.' }),
    sketch: save('Pencil sketch', 'draft', 'work_in_progress', 'rings'),
    // Wrapped once more so that the deliveries are counted when the step runs. The first draft is
    // then "First pass" and a later one "Heavier type"; counted earlier, every draft would be the
    // first.
    draft: () =>
      save(
        task.deliveries.length ? 'Heavier type' : 'First pass',
        'draft',
        'ready_for_review',
        task.deliveries.length ? 'woodtype' : 'rings',
      )(),
    final: save('Print exports', 'final', 'final_delivery', 'woodtype'),
    submit: step(artist, 'submit'),
    revise: step(lead, 'revise', { note: 'Lovely, but the date disappears at a distance.', reference: 'Lower left' }),
    approve: step(lead, 'approve', { note: 'Bill, date and venue checked against the Show Sheet.' }),
    ask: step(artist, 'question', {
      field: 'doors',
      note: 'Should it say the doors time, or when the first band is on?',
    }),
    deliver: step(artist, 'deliver_final', { note: 'The print PDF has 3 mm of bleed.' }),
    paid: step(admin, 'payment', { state: 'recorded_paid', reference: 'Transfer 0412', note: 'Paid in full.' }),
    pause: step(lead, 'pause', { note: 'The yard has not sent the gate’s measurements yet.' }),
    close: step(lead, 'close', { note: 'The bags did not arrive.' }),
    // Runs the town's deadline check at that moment, so the claim ends by passing its deadline and
    // not by a member's action.
    lapse: () => due(town),
    claim() {
      const work = { town, account: artist, task };
      // Takes a quote right before claiming, as an artist would. Version 1 is right because no
      // sample amends its terms before the claim.
      claim(work, { ...quote(work), confirm: true, termsVersion: 1 });
    },
  };
  // Adds one to the turn because turn 0 belongs to the creation. The steps run in order, each at
  // its own past time, and a word that is not in `deeds` does nothing.
  for (const [turn, name] of steps.entries()) earlier(town, at(turn + 1), () => deeds[name]?.());
};

export const seed = (town: Town): void => {
  // The artist's account has to exist before the commissions, since `seedCommission` looks it up
  // and uses its id and name.
  addPeople(town, {
    'wren.i': {
      name: 'Wren Ibarra',
      about: 'Flyer artist with commissions under way',
      page: { ...open, roles: ['flyer_artist'], bio: 'Screen prints, pulled in a garage.' },
    },
  });
  passCrewGates(town, sampleId('wren.i'));
  for (const sample of samples) seedCommission(town, sample);
};
