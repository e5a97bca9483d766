/** The desks of the sample shows, filled through the same writes as their forms. */
import type { Account } from '../../account/people.ts';
import { saveHold } from '../../booking/holds.ts';
import { addOffers } from '../../booking/offers.ts';
import { addStandardSchedule, saveCampaignTask } from '../../booking/promo-items.ts';
import { saveFollowup, saveOutcome } from '../../money/closeouts.ts';
import { attachReceipt, saveCost } from '../../money/pay-lines.ts';
import { saveBudget, saveSales } from '../../money/sales.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { changeRow, type Sent, saveRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { previewChange, saveChange } from '../changes/proposals.ts';
import { replyToPartner, savePartner } from '../partners.ts';
import { saveAudit, savePilot } from './closeout.ts';
import { savePack } from './release-packs.ts';

/** Runs a write on a show as this person, some days ago. */
export const acting =
  (town: Town, show: string) =>
  <Result>(username: string, days: number, write: (work: ShowAtWork) => Result): Result =>
    earlier(town, town.clock.now() - days * 24 * hour, () =>
      write(showAtWork(town, town.accounts.get(sampleId(username)) as Account, show)),
    );

/**
 * Names an existing row in the way a form does. Call it anew before each write, so that it reads
 * the revision the row has at that moment.
 */
const naming = ({ id, revision }: { id: string; revision: number }): Sent => ({ id, revision });

/** A PDF of one line. */
export const paper = (name: string, words: string): Sent => {
  // The references such as `2 0 R` are object numbers, which come from the positions in `objects`
  // below: catalog 1, page list 2, page 3, drawing 4.
  const page = '/Type/Page/Parent 2 0 R/MediaBox[0 0 420 200]/Contents 4 0 R';
  const font = '/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>';
  // The words go into a PDF string unescaped, so they must not contain backslashes or unpaired
  // parentheses.
  const drawn = `BT /F 14 Tf 30 100 Td (${words}) Tj ET`;
  // The order matters, because an object's number is its index plus one. `Length` counts
  // characters, which equals bytes here, since `btoa` takes each character as one byte.
  const objects = [
    ...['<</Type/Catalog/Pages 2 0 R>>', '<</Type/Pages/Kids[3 0 R]/Count 1>>', `<<${page}${font}>>`],
    `<</Length ${drawn.length}>>stream\n${drawn}\nendstream`,
  ];
  const text = `%PDF-1.4\n${objects.map((one, at) => `${at + 1} 0 obj${one}endobj\n`).join('')}trailer<</Root 1 0 R>>\n%%EOF`;
  // `btoa` throws on characters beyond Latin-1, so the words cannot hold curly quotes or long
  // dashes.
  return { base64: btoa(text), name };
};

/**
 * `more` is spread last and so may replace the defaults, as the reimbursements do with
 * `paymentPurpose`.
 */
const cost = (payee: string, category: string, amount: string, status: string, more: Sent = {}): Sent => ({
  payee,
  category,
  amount,
  status,
  basis: 'fixed',
  paymentPurpose: 'direct',
  ...more,
});

/**
 * A share has no amount of its own. It leaves that empty and replaces the fixed basis with a split
 * and its percent.
 */
const share = (payee: string, percent: string, status: string, more: Sent = {}): Sent =>
  cost(payee, 'artist', '', status, { basis: 'split', percent, ...more });

/**
 * Amounts are strings, as a form would send them. Both played shows get the same 24 in refunds and
 * nothing under `other`.
 */
const totals = (presale: string, door: string, fees: string, paidAttendance: string): Sent => ({
  presale,
  door,
  fees,
  paidAttendance,
  other: '0',
  refunds: '24',
  source: 'Ticket Tailor payout report and the signed door count',
  policy: 'no_separate_deduction',
  policyNote: 'Ticket prices include tax. The bar is the venue’s own.',
});

/**
 * Fills a show that is still being planned, with holds and offers in many different states.
 */
const seedDraft = (town: Town): void => {
  const as = acting(town, 'untitled-spring-thing');
  const { day } = town.clock;
  // Returns a write for `as` to run. The show date is worked out inside that write, while the
  // clock stands back, so callers add the days they go back: 96 + 12 in a write of 12 days ago is
  // 96 days from today. The dates in `more` are worked out before the write and count from today.
  const hold = (venueId: string, days: number, status: string, more: Sent) => (work: ShowAtWork) =>
    saveHold(work, undefined, { venueId, date: day(days), status, ...more });
  // The request ran out three days ago, since `day(-3)` is taken before the clock is set back.
  as(
    'rafa.d',
    12,
    hold('greenhouse-3', 96 + 12, 'requested', {
      expires: day(-3),
      note: 'Left a message. They rent by the half day.',
    }),
  );
  // Lands on the same date as the request above, 96 days from today, but is held and comes with a
  // document.
  as(
    'sol',
    1,
    hold('dry-dock-4', 96 + 1, 'held', {
      expires: day(12),
      note: 'First hold. Ruth wants an answer in two weeks.',
      ...paper('dry-dock-hold.pdf', 'Dry Dock 4: first hold for The Saturday Committee'),
    }),
  );
  // 103 days from today, so the rain date is a week after the other two holds.
  as('rafa.d', 1, hold('kiln-yard', 103 + 1, 'requested', { note: 'Our rain date.' }));
  // biome-ignore format: a table
  const offers = [
    { artistId: 'marrow', slot: 'primary', status: 'confirmed', guarantee: '400', proof: 'https://mail.example.org/thread/marrow', note: 'Confirmed by email. They close.' },
    { artistId: 'velvet-hinge', slot: 'primary', status: 'offered', guarantee: '300', expires: day(9), followUp: day(4), note: 'Marisol is asking the others.' },
    { artistId: 'owl-tax', slot: 'primary', status: 'contacted', followUp: day(2) },
    { name: 'The Allotment Brass Band', slot: 'backup', status: 'candidate', guarantee: '0', note: 'Would play for plants.' },
    { artistId: 'cousin-fog', slot: 'primary', status: 'declined', note: 'On tour until May.' },
    { artistId: 'salt-ledger', slot: 'backup', status: 'withdrawn' },
    { artistId: 'soft-parking', slot: 'backup', status: 'offered', guarantee: '150', expires: day(-1) },
  ];
  // The offers were built before this call, so their dates count from today and not from six days
  // ago: Velvet Hinge has nine days left, and the offer to `soft-parking` ran out yesterday.
  as('rafa.d', 6, (work) => addOffers(work, offers));
  as('rafa.d', 5, (work) => {
    saveBudget(work, { ticketNet: '13.50', expected: '220' });
    saveCost(work, undefined, cost('Tent hire', 'venue', '650', 'approval_requested'));
  });
};

/** One declined change, and an applied one that the band has yet to acknowledge. */
const seedChanges = (town: Town): void => {
  const as = acting(town, 'exit-sign');
  // The preview and the save get the same wish, so that the review revision passed on belongs to
  // the change being saved.
  const asked = as('ines.k', 6, (work) => {
    const wish = { venueId: 'greenhouse-3', reason: 'Greenhouse 3 has room for a hundred more.' };
    return saveChange(work, { ...wish, reviewRevision: previewChange(work, wish).reviewRevision });
  });
  as('sol', 5, (work) => {
    saveChange(work, { ...naming(asked), status: 'declined', note: 'The Anvil Room is paid for.' });
    const { show } = work;
    // Previews an empty wish to get the show's present values. The four named fields are taken out
    // so that the rest can be spread into the stored row.
    const { reviewRevision, impactedCalls, touring, affected, ...impact } = previewChange(work, {});
    // The first person is the band and the others are crew. All three are recipients, but only the
    // crew go into `seenBy`, which leaves the band's acknowledgement open.
    const [band, ...crew] = ['marisol', 'dev.p', 'bea.o'].map(sampleId);
    // Goes straight to the store and past `saveChange`, so these lines apply nothing to the show
    // itself. Only the record says that the doors were at 20:30 before. It is stamped as created
    // an hour before it was applied.
    saveRow(town.showChanges, show.id, undefined, {
      ...impact,
      old: { ...impact.old, doorsTime: '20:30' },
      wish: { ...asked.wish, venueId: '' },
      status: 'applied',
      reason: 'Three bands need the longer evening.',
      decision: '',
      by: sampleId('ines.k'),
      created: town.clock.stamp(-hour),
      appliedAt: town.clock.stamp(),
      work: [],
      recipients: [band, ...crew].filter((id) => id !== undefined),
      seenBy: crew,
    });
  });
};

/**
 * Fills the promotion of one show: scheduled posts, a release pack and a band's offer.
 */
const seedPromotion = (town: Town): void => {
  const as = acting(town, 'exit-sign');
  // Takes the first three items of the schedule by position, so these names depend on the order in
  // which `addStandardSchedule` returns them.
  const [announced, discord, outreach] = as('ines.k', 4, (work) =>
    addStandardSchedule(work, { owner: sampleId('rafa.d') }),
  );
  const copy = 'The lamp stays on. Three bands, one exit sign, and haze for anybody who wants it.';
  // Leaves the three items in different states: the announcement published, the Discord post
  // approved and the outreach waiting for review.
  as('ines.k', 2, (work) => {
    for (const item of [announced, discord])
      saveCampaignTask(work, item, { status: 'approved', copy, metricTag: 'kx_exit' });
    saveCampaignTask(work, announced, { status: 'published', proof: 'https://social.example.org/p/exit-sign' });
    saveCampaignTask(work, outreach, { status: 'needs_review' });
    // Built after the schedule on purpose of order: the pack's basis includes the channels and due
    // dates of the postings. Items added later would outdate the pack, and the approval below
    // would be refused.
    const pack = savePack(work, {
      Instagram: copy,
      Discord: `${copy}\nCarpool in the thread.`,
      credits: 'Flyer: Bea Ortiz',
      tracking: 'kx_exit',
    });
    // Has to come before the proof, because `savePack` refuses a handoff on a pack that is not
    // approved. It also needs a person with the review right.
    savePack(work, { ...naming(pack), action: 'approve' });
    // The handoff is recorded but never verified, so Instagram shows as needing verification,
    // while Discord has no handoff at all.
    savePack(work, {
      ...naming(pack),
      action: 'proof',
      channel: 'Instagram',
      url: 'https://social.example.org/p/exit-sign',
    });
    const band = {
      type: 'band',
      owner: sampleId('marisol'),
      band: 'Velvet Hinge',
      title: 'Velvet Hinge: stage details and guests',
    };
    const offer = savePartner(work, undefined, {
      ...band,
      status: 'offered',
      brief: 'Send your input list and two guest names.',
    });
    // The band's answers are written to the row directly, not through `savePartner`, as the person
    // acting here is the one who made the offer.
    changeRow(offer, { status: 'accepted', arrival: '17:45', technical: 'Two vocal mics and a DI for the organ.' });
    changeRow(offer, {
      advancedAt: work.town.clock.stamp(),
      stagePlot: 'https://files.example.org/velvet-hinge/plot',
      questions: [{ by: 'partner', message: 'Can we leave the organ overnight?' }],
    });
    // The inner call runs first, so the offer is confirmed before the reply to the band's question
    // is added.
    replyToPartner(work, savePartner(work, offer, { status: 'confirmed' }), {
      note: 'Yes, in the locked room behind the bar.',
    });
  });
};

/**
 * Fills an upcoming show with a confirmed yard, a full bill, costs in several states, partner
 * offers and a proposed change.
 */
const seedCarnival = (town: Town): void => {
  const as = acting(town, 'rust-carnival');
  const { day } = town.clock;
  const { date = '', venueId } = town.shows.get('rust-carnival') ?? {};
  // A backup band that has another show close by.
  const near =
    [...town.shows.values()].find((show) => show.published && show.date === date && show.id !== 'rust-carnival') ??
    town.shows.get('low-tide-signal');
  as('sol', 30, (work) => {
    saveHold(work, undefined, { venueId, date, status: 'confirmed', proof: 'https://mail.example.org/thread/yard' });
    saveBudget(work, {
      cap: '3200',
      ticketNet: '16',
      expected: '340',
      note: 'Permit and barrels come out of the venue line.',
    });
  });
  // The first artist on the bill gets 450 and each of the others 200, so a bill of three adds up
  // to 850.
  as('ines.k', 20, (work) => {
    const billed = work.show.artistIds.map((artistId, at) => ({
      artistId,
      slot: 'primary',
      status: 'confirmed',
      conflictChecked: true,
      guarantee: at ? '200' : '450',
    }));
    // Takes the first artist of the nearby show who is not on this bill. If there is none, no
    // backup offer is added.
    const backup = near?.artistIds.find((id) => !work.show.artistIds.includes(id));
    addOffers(work, [...billed, ...(backup ? [{ artistId: backup, slot: 'backup', status: 'contacted' }] : [])]);
  });
  as('sol', 8, (work) => {
    saveCost(
      work,
      undefined,
      cost('Yard rent and permit', 'venue', '900', 'paid', { paidOn: day(), reference: 'Transfer 2291' }),
    );
    // The date is worked out inside a write of eight days ago, so `day(6)` is two days before
    // today and this committed cost is past its due date.
    saveCost(work, undefined, cost('Generator hire', 'other', '380', 'committed', { due: day(6) }));
    saveCost(work, undefined, share('Gravel Psalm', '15', 'committed', { note: 'On top of their guarantee.' }));
  });
  as('ines.k', 3, (work) => {
    saveCost(
      work,
      undefined,
      cost('Rafael Duarte', 'promo', '64.20', 'approval_requested', {
        paymentPurpose: 'reimbursement',
        note: 'Posters and paste.',
      }),
    );
    saveCost(work, undefined, cost('Fire barrels', 'other', '120', 'estimate'));
    // The status defaults to offered and `more` may replace it. Dates passed in here count from
    // three days ago, so `day(8)` is five days from today.
    const to = (username: string, type: string, title: string, more: Sent) =>
      savePartner(work, undefined, { owner: sampleId(username), type, title, status: 'offered', ...more });
    to('mara.voss', 'vendor', 'A table on the vendor row', {
      expires: day(8),
      brief: 'One table and one outlet, from five o’clock.',
    });
    const signs = to('bea.o', 'flyer_artist', 'Hand-painted gate sign', {
      due: day(9),
      payoutBasis: 'flat',
      expectedPayout: '80',
      brief: 'Plywood is in the yard.',
    });
    // The sign is accepted, while the chalk board below stays an open offer to the same person.
    changeRow(signs, { status: 'accepted', answer: 'Gladly. I will bring my own paint.' });
    to('bea.o', 'flyer_artist', 'Chalk board for the bar', {
      expires: day(6),
      due: day(11),
      payoutBasis: 'flat',
      expectedPayout: '40',
      brief: 'Prices and set times, readable from the back of the line.',
    });
  });
  as('rafa.d', 1, (work) => {
    const wish = {
      time: '20:30',
      doorsTime: '19:30',
      reason: 'The yard is not free before half past five, so everything moves by half an hour.',
    };
    // The proposal is left undecided, since nothing after this approves or declines it.
    saveChange(work, { ...wish, reviewRevision: previewChange(work, wish).reviewRevision });
  });
};

/**
 * Fills two played shows: one with its money still open and one that is settled and closed.
 */
const seedAfterwards = (town: Town): void => {
  const yesterday = acting(town, 'coat-check-blues');
  const settled = acting(town, 'last-warm-night');
  const { day } = town.clock;
  yesterday('sol', 0, (work) => {
    saveBudget(work, { cap: '1100', ticketNet: '11', expected: '120' });
    saveSales(work, totals('912', '384', '58.40', '108'));
    saveCost(work, undefined, cost('Anvil Room', 'venue', '250', 'committed', { due: day() }));
    saveCost(work, undefined, share('Horse Insurance', '25', 'committed'));
    // The saved row is kept because the receipt is attached to it. The cost still waits for
    // approval.
    const tape = saveCost(
      work,
      undefined,
      cost('Lena Whitlock', 'crew', '18.75', 'approval_requested', {
        paymentPurpose: 'reimbursement',
        note: 'Gaffer tape and stamp ink.',
      }),
    );
    attachReceipt(town, tape, paper('hardware-receipt.pdf', 'Chapel Hardware: tape and ink, 18.75'));
    saveFollowup(work, undefined, {
      title: 'Return the borrowed DI box',
      owner: sampleId('kit.a'),
      due: day(3),
      status: 'open',
      note: 'It belongs to Perpetual Cousins.',
    });
    const body = 'The line moved well, but we ran out of ones by nine.';
    // Written to the store directly, since the feedback belongs to another account than the one
    // acting here.
    saveRow(town.showFeedback, work.show.id, undefined, {
      account: sampleId('lena.w'),
      item: 'coat-check-blues-door',
      role: 'door',
      body,
    });
  });
  // `acting` hands back what the write returns, so the post made 20 days ago can be named by the
  // outcome below.
  const post = settled('rafa.d', 20, (work) => {
    const fields = {
      title: 'Announce the show',
      channel: 'Instagram feed',
      due: day(),
      copy: 'One more night outside.',
    };
    // Saved as approved first and then as published with its proof, the same two steps as for the
    // announcement above.
    const item = saveCampaignTask(work, undefined, { ...fields, status: 'approved' });
    return saveCampaignTask(work, item, { status: 'published', proof: 'https://social.example.org/p/last-warm-night' });
  });
  settled('sol', 0, (work) => {
    // This write runs zero days back, so the payments are dated three days before today.
    const paid = (reference: string) => ({ paidOn: day(-3), reference });
    saveBudget(work, { cap: '2000', ticketNet: '12', expected: '180' });
    saveSales(work, totals('1740', '660', '104', '198'));
    saveCost(work, undefined, cost('Dry Dock 4', 'venue', '400', 'paid', paid('Transfer 2240')));
    saveCost(work, undefined, share('Las Cucharas', '30', 'paid', paid('Transfer 2241')));
    saveOutcome(work, undefined, {
      campaignId: post.id,
      clicks: '412',
      purchases: '37',
      source: 'Tracked link report',
    });
    savePilot(work, {
      setupMinutes: '95',
      followups: '4',
      reentries: '2',
      late: '1',
      lesson: 'Ask for input lists with the offer.',
      targetPreset: 'normal',
    });
    // Comes last, after the sales, the paid costs and the outcome are in place.
    saveAudit(work, {
      status: 'closed',
      media: 'verified',
      credits: 'verified',
      summary: 'Warm, full and on time. Everybody is paid.',
    });
  });
};

/**
 * `seedChanges` and `seedPromotion` fill the same show, and the changes come first, so the release
 * pack is built on the show as they left it.
 */
export const seed = (town: Town): void => {
  for (const fill of [seedDraft, seedChanges, seedPromotion, seedCarnival, seedAfterwards]) fill(town);
};
