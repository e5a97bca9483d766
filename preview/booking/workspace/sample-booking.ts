/** On top of the desk's samples: a date asked for twice, an offer with a whole history, and an advance under way. */

import { acting } from '../../operations/desk/sample-desk.ts';
import { answerAdvance, askBand, askProduction } from '../../pages/advances.ts';
import { showAtWork } from '../../production/productions.ts';
import { samplePerson } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { plannedAnswer, tellAsked } from '../offer-answers.ts';
import { type Offer, offerTo, saveOffer } from '../offers.ts';
import { type Packet, packetOf, savePacket } from '../packets.ts';
import { plannedDecision, saveDraft } from './offer-decisions.ts';
import { addLink } from './packet-links.ts';
import { requestHold } from './venue-dates.ts';

const draft = 'untitled-spring-thing';

/**
 * One date is asked for, released and asked for again, so the order of these calls matters:
 * requestHold refuses a second request while the first is still open.
 */
const seedHolds = (town: Town): void => {
  const as = acting(town, draft);
  const asked = {
    venueId: 'roller-palace',
    date: town.clock.day(110),
    status: 'requested',
    contactName: 'Dot at the skate desk',
  };
  // The returned hold is kept because the next two steps need its id and revision.
  const first = as('rafa.d', 9, (work) => requestHold(work, 'new', asked));
  as('sol', 7, (work) =>
    requestHold(work, first.id, { revision: first.revision, status: 'released', note: 'A derby has it.' }),
  );
  // The copy keeps the status "requested" from the first request, the one status that requestHold
  // accepts together with a priorRequestId.
  const again = { ...asked, priorRequestId: first.id, contactMethod: 'By phone, after three', queuePosition: '2' };
  as('rafa.d', 2, (work) => requestHold(work, 'new', { ...again, note: 'The derby may move.' }));

  // The carnival has its yard; these are the other rooms that it tried for.
  const fallbacks = [
    { venueId: 'dry-dock-4', status: 'held', note: 'Should it rain.' },
    { venueId: 'switchyard-records', status: 'requested', note: 'For the after-party.' },
    { venueId: 'roller-palace', status: 'released' },
    { venueId: 'greenhouse-3', status: 'requested', expires: town.clock.day(-20) },
  ];
  // The fallback rooms are all asked for on the carnival's own date. The last of them expires at
  // day -20, so its deadline has passed although its stored status is still "requested".
  const date = town.shows.get('rust-carnival')?.date;
  for (const hold of fallbacks)
    acting(town, 'rust-carnival')('sol', 32, (work) => requestHold(work, 'new', { ...hold, date }));
};

/**
 * Two offers on the same draft show: one goes through several rounds with the artist, the other
 * stops inside the desk before it is sent.
 */
const seedOffers = (town: Town): void => {
  const as = acting(town, draft);
  const deadline = { responseDate: town.clock.day(12), responseTime: '18:00' };
  // The shared deadline is spread first, so a round could replace it by naming its own
  // responseDate or responseTime.
  const propose = (offer: Offer, days: number, terms: Sent) =>
    as('rafa.d', days, (work) => saveDraft(work, offer, { terms: { ...deadline, ...terms } }));
  // Planning a decision changes nothing here until apply is called. Where no decision is planned,
  // the optional call skips the step without an error, so a wrong intent would show up as missing
  // history.
  const decide = (offer: Offer, username: string, days: number, intent: string, note = '') =>
    as(username, days, (work) => plannedDecision(work, offer, { intent, note })?.apply({}));

  // Passing undefined in place of an offer creates one. The later rounds all work on this returned
  // offer.
  const offer = as('rafa.d', 6, (work) =>
    saveOffer(work, undefined, { artistId: 'dj-lost-property', slot: 'backup', status: 'contacted' }),
  );
  // One round takes three steps in a fixed order, and two people: rafa.d drafts the terms, sol
  // approves them, and rafa.d sends them.
  const send = (days: number, terms: Sent) => {
    propose(offer, days, terms);
    decide(offer, 'sol', days, 'approve');
    decide(offer, 'rafa.d', days, 'send');
  };
  // The artist answers from their own account and not through the desk, so the clock is moved back
  // with earlier. Days may be fractions: 5.5 is 132 hours ago, between the round sent at 6 and the
  // reply at 5.
  const answer = (days: number, sent: Sent) =>
    earlier(town, town.clock.now() - days * 24 * hour, () =>
      plannedAnswer(town, samplePerson(town, 'lostproperty'), offer, sent).apply(),
    );
  // The history runs from old to new: sent at 6 days, a question at 5.5, the reply at 5, a counter
  // at 4.5, new terms at 4, accepted at 3, and changed terms at 1. Keep the numbers falling when
  // adding a step, or an answer would precede what it answers.
  send(6, {
    basis: 'flat',
    guarantee: '180',
    setMinutes: '60',
    notes: 'Records between the bands, should one drop out.',
  });
  answer(5.5, { action: 'question', note: 'Is there a table that does not wobble?' });
  decide(offer, 'rafa.d', 5, 'reply', 'There is a door on two barrels. It has never moved.');
  answer(4.5, {
    action: 'counter',
    note: 'The crates need a taxi.',
    terms: { expenses: 'Taxi both ways', expensesCap: '60' },
  });
  // The counter asked for a cap of 60 on the taxi; this round grants 50, and the acceptance below
  // refers to that figure.
  send(4, { expenses: 'Taxi both ways', expensesCap: '50', paymentDue: town.clock.day(103) });
  answer(3, { action: 'accept', conflictChecked: true, note: 'Fifty will do. I will walk the last block.' });
  // Sent two days after the acceptance, with a higher guarantee and a longer set. No answer
  // follows, so the history ends with a round that waits for the artist.
  send(1, { guarantee: '240', setMinutes: '90' });

  // This offer is not created here: it must already be on the draft show when the seed runs, and
  // the cast relies on that.
  const waiting = offerTo(town, draft, 'Owl Tax') as Offer;
  const split = {
    percent: '12.5',
    splitBasis: 'Ticket sales after fees',
    deposit: '100',
    depositDue: town.clock.day(30),
  };
  propose(waiting, 1, { basis: 'flat_plus_split', guarantee: '1250', ...split, setMinutes: '40' });
  // The offer stays with the desk: a review is requested, but neither an approval nor a sending
  // follows.
  decide(waiting, 'rafa.d', 1, 'request_review', 'More than we usually pay, but they fill a tent.');
};

/** The terms that the bands of last night were offered, and accepted by mail: their pay follows from these. */
const seedPlayed = (town: Town): void => {
  // The steps run at 36, 35, 34, 33 and 30 days back, so the confirmation falls before the
  // response date of day -28.
  const as = acting(town, 'coat-check-blues');
  const deadline = { responseDate: town.clock.day(-28), responseTime: '18:00' };
  const agreed: Record<string, Sent> = {
    'horse-insurance': { basis: 'split', percent: '25', splitBasis: 'Net revenue', setMinutes: '50' },
    'perpetual-cousins': {
      basis: 'flat_plus_split',
      guarantee: '40',
      percent: '5',
      splitBasis: 'All tickets, before fees',
      setMinutes: '35',
    },
  };
  for (const [artistId, terms] of Object.entries(agreed)) {
    const offer = as('rafa.d', 36, (work) =>
      saveOffer(work, undefined, { artistId, slot: 'primary', status: 'contacted' }),
    );
    as('rafa.d', 35, (work) => saveDraft(work, offer, { terms: { ...deadline, ...terms } }));
    as('sol', 34, (work) => plannedDecision(work, offer, { intent: 'approve' })?.apply({}));
    as('rafa.d', 33, (work) => plannedDecision(work, offer, { intent: 'send' })?.apply({}));
    // The revision is read when this callback runs, after the draft, the approval and the sending.
    // The desk sets the status itself, as there is no answer from an artist's account to apply.
    as('rafa.d', 30, (work) =>
      saveOffer(work, offer, { revision: offer.revision, status: 'confirmed', conflictChecked: true }),
    );
  }
};

const seedAdvance = (town: Town): void => {
  const as = acting(town, 'exit-sign');
  as('ines.k', 5, (work) =>
    savePacket(work, 'moth-department', {
      confirm: true,
      reason: 'For their tour manager.',
      projectRevision: work.production.revision,
      reportTo: 'Ines Kaplan, at the side door.',
      expiresAt: town.clock.stamp(72 * hour),
    }),
  );
  // The packet for this band must exist already, since the step above saves one for another band.
  as('ines.k', 1, (work) =>
    addLink(work, packetOf(town, 'exit-sign', 'velvet-hinge') as Packet, 168, false, 'Their driver'),
  );

  // A third show, apart from the one used above. The same work object serves both sides of the
  // conversation below.
  const work = showAtWork(town, samplePerson(town, 'ines.k'), 'same-amp-new-year');
  earlier(town, town.clock.now() - 30 * hour, () => {
    const asked = { title: 'Arrival and merch', instructions: 'When do u get here, and how much table do u need?' };
    // The id and revision of the new request are handed to the band's answer, which has to name
    // the version it replies to.
    const { id, revision } = askBand(work, 'velvet-hinge', {
      ...asked,
      requestedFields: ['arrival', 'merch'],
      due: town.clock.day(30),
    });
    const account = samplePerson(town, 'cass.t');
    // Two fields were requested and one is answered, as a draft, so the request for merch is still
    // open.
    answerAdvance(town, account, id, { revision, status: 'draft', answers: { arrival: 'Around ten, by bicycle.' } });
    askProduction({ ...work, account }, 'velvet-hinge', {
      note: 'We play after midnight. Is the side door still open then?',
    });
  });
};

export const seed = (town: Town): void => {
  seedHolds(town);
  seedOffers(town);
  seedPlayed(town);
  seedAdvance(town);
  // The offer to this band is not made by the steps above either, so it too must be on the draft
  // show beforehand.
  tellAsked(showAtWork(town, samplePerson(town, 'rafa.d'), draft), offerTo(town, draft, 'Velvet Hinge') as Offer);
};
