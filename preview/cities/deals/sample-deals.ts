/** Inquiries and deal memos in every state, and terms that were haggled over by mail. */
import { offerTo, saveOffer } from '../../booking/offers.ts';
import { acting } from '../../operations/desk/sample-desk.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { writeTerms } from '../../specialist/flow/terms.ts';
import { quietly } from '../sample-work.ts';
import { type Memo, writeMemo } from './deal-memos.ts';
import { decideInquiry, submitInquiry } from './inquiries.ts';

/**
 * Sends the samples through submitInquiry and decideInquiry, so they obey the rules of real
 * requests. Of the four, one is declined, one held, one under review and one left new.
 */
const seedInquiries = (town: Town): void => {
  const { day } = town.clock;
  // The window is given in days from today, so the samples stay upcoming whenever a town is
  // opened.
  const ask = (username: string, first: number, last: number, sent: Sent) =>
    quietly(town, username, (account) => submitInquiry(town, account, { first: day(first), last: day(last), ...sent }));
  // The id and revision come from the inquiry as submitInquiry returned it, since checkRow is
  // given both.
  const decide = (username: string, { id, revision }: { id: string; revision: number }, sent: Sent) =>
    quietly(town, username, (account) => decideInquiry(town, account, { id, revision, ...sent }));
  const agent = ask('rafa.d', 20, 22, { type: 'agent', title: 'Three tribute acts, one van', city: 'Port Ansel' });
  decide('ines.k', agent, { action: 'declined', staffNotes: 'No covers nights this season.' });
  const tour = ask('ruth.n', 100, 106, {
    type: 'touring act',
    title: 'Paper Lanterns, northern tour',
    city: 'Eastmere',
    music: 'https://music.example.org/paper-lanterns',
    website: 'https://paperlanterns.example.org/press',
    routing: 'Coming up the coast. Free on any night that week; they sleep in town afterwards.',
    needs: 'Two local openers, a bass amp, and floor space for four.',
  });
  const hold = { day: day(103), venueId: 'greenhouse-3', expires: day(21), followUp: day(7) };
  // Placing a hold takes an administrator. Day 103 lies in the window of 100 to 106, and the
  // expiry on day 21 falls between today and that date, as holdFrom requires.
  decide('sol', tour, { action: 'hold', ...hold, staffNotes: 'Sold out the greenhouse last spring.' });
  const duo = ask('omar.b', 40, 70, { type: 'local band', title: 'Two Left Oars', city: 'Morvane' });
  decide('ines.k', duo, { action: 'reviewing', followUp: day(3), staffNotes: 'Could open a quiet bill.' });
  ask('kit.a', 60, 90, {
    type: 'local band',
    title: 'Gutter Choir record release',
    city: 'Morvane',
    music: 'https://music.example.org/gutter-choir',
    needs: 'Eleven singers. All ages, if at all possible.',
  });
};

const seedMemos = (town: Town): void => {
  const as = acting(town, 'rust-carnival');
  // Without memo this starts a new one; with memo it drafts the next version of that one. sent is
  // spread last and can replace the defaults, such as the due date.
  const draft = (username: string, sent: Sent, memo?: Memo) =>
    as('ines.k', 2, (work) =>
      writeMemo(work, {
        action: 'draft',
        id: memo?.id,
        revision: memo?.revision,
        owner: sampleId(username),
        due: town.clock.day(21),
        ...sent,
      }),
    );
  // Takes the memo that the step before returned, because its revision has to be current.
  const step = (username: string, action: string, memo: Memo) =>
    as(username, 1, (work) => writeMemo(work, { action, id: memo.id, revision: memo.revision }));
  const sound = { kind: 'crew', title: 'Second PA for the yard', payee: 'Kit Amadi' };
  const first = step('sol', 'approve', draft('kit.a', { ...sound, amount: '220', terms: 'Two tops, one sub.' }));
  const terms = 'Two tops, two subs and a desk.\nKit delivers, rigs and strikes.';
  // Passing first makes this a second version, at 260 instead of 220. It is approved but not
  // acknowledged.
  step('sol', 'approve', draft('kit.a', { ...sound, amount: '260', terms }, first));
  const mural = { kind: 'vendor', title: 'Live mural on the gate', payee: 'Bea Ortiz', amount: '150' };
  // The calls are nested, so they run from the inside out: draft, approve, ack.
  step(
    'bea.o',
    'ack',
    step('sol', 'approve', draft('bea.o', { ...mural, terms: 'Paint is ours; the plywood stays hers.' })),
  );
  const barrels = {
    kind: 'crew',
    title: 'Fire barrel watch',
    payee: 'Omar Bakri',
    amount: '60',
    terms: 'Dusk to curfew.',
  };
  // Runs the whole chain to the ledger, as each step needs the one before it.
  step('sol', 'ledger', step('omar.b', 'ack', step('sol', 'approve', draft('omar.b', barrels))));
  // Stays a draft, so that one memo still waits for approval.
  draft('omar.b', { kind: 'venue', title: 'Side lot for the vendors', payee: 'Foundry Street Lot', amount: '90' });
};

/** Makes an offer to an artist whose terms are negotiated, and returns the function that adds the next step. */
const haggler = (town: Town, show: string, booker: string, name: string, slot: string) => {
  const as = acting(town, show);
  // The offer has to exist first, as the terms name it by its id.
  as(booker, 4, (work) => saveOffer(work, undefined, { name, slot, status: 'contacted' }));
  return (days: number, sent: Sent, username = booker) =>
    as(username, days, (work) => {
      // Looks the offer up at each step, as its revision and its versions grow with the haggling.
      // The number of versions serves as the revision of the terms, so the first proposal sends 0.
      const { id, revision, versions = [] } = offerTo(town, show, name) ?? {};
      writeTerms(work, {
        offerId: id,
        offerRevision: revision,
        revision: versions.length,
        date: work.show.date,
        ...sent,
      });
    });
};

const seedTerms = (town: Town): void => {
  const porters = haggler(town, 'untitled-spring-thing', 'rafa.d', 'The Night Porters', 'backup');
  porters(3, { action: 'propose', minutes: '30', amount: '120', note: 'Half an hour, shared backline.' });
  // Ends on a counter, so these terms still wait for an approval.
  porters(1, { action: 'counter', minutes: '40', amount: '175', note: 'They want forty minutes and gas money.' });
  // One deal is approved but not applied yet, the other is on the bill.
  const choir = haggler(town, 'a-choir-of-car-alarms', 'ines.k', 'Gutter Choir', 'primary');
  choir(3, { action: 'propose', minutes: '25', amount: '110', note: 'Eleven singers and no backline.' });
  choir(2, { action: 'approve' }, 'sol');
  const horns = haggler(town, 'a-choir-of-car-alarms', 'ines.k', 'The Four Horns', 'primary');
  // An amount of zero is valid here, and the apply step below sends neither a memo owner nor a
  // payment date.
  horns(3, { action: 'propose', minutes: '20', amount: '0', note: 'They play for the fun of it, on their own cars.' });
  horns(2, { action: 'approve' }, 'sol');
  horns(1, { action: 'apply', confirmation: 'By phone, from the passenger seat.' });
};

export const seed = (town: Town): void => {
  seedInquiries(town);
  seedMemos(town);
  seedTerms(town);
};
