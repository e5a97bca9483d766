/** The ledgers of the sample shows, filled through the same writes as their forms. */
import { hoursLabel } from '../../../site/money/shared/line-terms.ts';
import type { Account } from '../../account/people.ts';
import { quietly, sampleOn } from '../../cities/sample-work.ts';
import { paper } from '../../operations/desk/sample-desk.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn, type Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { attachReceipt, type PayLine } from '../pay-lines.ts';
import { saveSales } from '../sales.ts';
import { reckoningOf } from './figures.ts';
import { plannedLineAction } from './line-actions.ts';
import { saveLine } from './line-terms.ts';
import { plannedSettlement, settlementOf } from './settlements.ts';
import { type Source, sourcesOf } from './sources.ts';

/** As the forms expect it. Also converts hundredths of a percent. */
const inDollars = (cents: number | null): string => (cents === null ? '' : String(cents / 100));

/** Functions that write to the ledger of one show as of some hours ago, so that nobody has new notifications. */
const booksOf = (town: Town, id: string, hoursAgo: number) => {
  // The cast assumes that the show exists, as does the one below for the account. A wrong id would
  // fail only later, inside a write.
  const show = town.shows.get(id) as ShowRecord;
  // Performs a write as the given person, with the time counted back from the present at each
  // call.
  const as = <Result>(username: string, write: (acting: Acting) => Result): Result =>
    earlier(town, town.clock.now() - hoursAgo * hour, () =>
      write({ town, show, account: town.accounts.get(sampleId(username)) as Account }),
    );
  // `more` comes last, so it can replace the defaults, such as the due day or the reason. The
  // revision is that of the line being changed, as in a form.
  const save = (before: PayLine | undefined, payee: string, category: string, basis: string, more: Sent): PayLine =>
    as('sol', (acting) =>
      saveLine(acting, before, {
        revision: before?.revision,
        payee,
        category,
        basis,
        currency: 'USD',
        paymentPurpose: 'direct',
        due: town.clock.day(6),
        reason: 'Entered from the agreement.',
        ...more,
      }),
    );
  const add = (payee: string, category: string, basis: string, more: Sent = {}): PayLine =>
    save(undefined, payee, category, basis, more);
  // Plans the action and applies it at once, without a preview in between. The checks of the step
  // still run, so a sample that breaks a rule is refused. Callers use one `line` for several
  // records in a row, which relies on `changeRow` updating that object.
  const record = (username: string, line: PayLine, intent: string, reason: string, more: Sent = {}): void =>
    void as(username, (acting) =>
      plannedLineAction(acting, line, { intent, reason, revision: line.revision, ...more }).apply({}),
    );
  // Pays what is outstanding at the time of the call unless an amount is given. The day is worked
  // out before `as` sets the time back, so it counts from today: 3 hours ago gives one day back,
  // and 72 hours give three.
  const pay = (line: PayLine, reference: string, cents = reckoningOf(town, show).reckon(line).outstanding): void =>
    record('sol', line, 'payment', 'Checked against the bank statement.', {
      direction: 'payout',
      amount: inDollars(cents),
      reference,
      paidOn: town.clock.day(-Math.ceil(hoursAgo / 24)),
    });
  return {
    add,
    record,
    pay,
    // A function, because the sources have to be read again after a link or an amendment.
    sources: () => sourcesOf(town, show),
    /** Links a commitment to a new line, or to an existing one (`before`). */
    link: ({ key, label, kind, evidence, payeeId, terms }: Source, more: Sent = {}, before?: PayLine): PayLine =>
      save(before, label, kind, terms.basis, {
        sourceKey: key,
        evidence,
        payeeId,
        amount: inDollars(terms.amount),
        rate: inDollars(terms.rate),
        plannedHours: hoursLabel(terms.plannedMinutes),
        percent: inDollars(terms.percentBps),
        splitNote: terms.splitNote,
        ...more,
      }),
    commit: (line: PayLine): void => record('sol', line, 'commit', 'Within the budget.'),
    // Reads the revision at the moment of writing, so that preparing and approving can follow each
    // other directly.
    settle: (username: string, intent: string, reason: string): void =>
      void as(username, (acting) =>
        plannedSettlement(acting, { intent, reason, revision: settlementOf(town, show).revision }).apply({}),
      ),
  };
};

const worked = (hours: string): Sent => ({ hours, evidence: 'The sign-in sheet at the door.' });

/**
 * Leaves one line with a full history: hours submitted, approved and paid, then the payment
 * corrected and a smaller one recorded.
 */
const seedYesterday = (town: Town): void => {
  const { add, link, record, pay, commit, sources } = booksOf(town, 'coat-check-blues', 3);
  for (const source of sources()) {
    if (source.payeeId === sampleId('kit.a')) commit(link(source));
    if (source.payeeId !== sampleId('lena.w')) continue;
    const door = link(source);
    record('lena.w', door, 'submit_hours', 'The drawer was counted by eleven.', worked('4'));
    record('rafa.d', door, 'approve_hours', 'Matches the sheet.', worked('4'));
    pay(door, 'Cash from the drawer');
    // Needs the payment recorded just above, because the correction refers to its id.
    const correction = { paymentId: door.payments[0]?.id, reference: 'Envelope recount' };
    record('sol', door, 'reverse_payment', 'The envelope held only sixty.', correction);
    // 6000 cents are 60 dollars. This works only after the correction, since nothing was
    // outstanding before it.
    pay(door, 'Cash, envelope 2', 6000);
  }
  for (const offer of sources().filter(({ kind }) => kind === 'artist')) {
    // An artist who has a line already is linked to that one, which stays unapproved here. The
    // others get a new line and its approval.
    const known = rowsOn(town.payLines, 'coat-check-blues').find(({ terms }) => terms.payee === offer.label);
    const line = link(offer, { splitPool: known ? 'net' : 'gross' }, known);
    if (!known) commit(line);
  }
  commit(add('DJ Lost Property', 'artist', 'unpaid', { evidence: 'Offered to play between sets.' }));
  const benefit = { payeeId: sampleId('pilar.s'), benefits: 'Two guest places and a drink.' };
  commit(add('Pilar Soto', 'crew', 'benefit', benefit));
  const tape = rowsOn(town.payLines, 'coat-check-blues').find(({ receipt }) => receipt);
  if (tape) attachReceipt(town, tape, paper('hardware-receipt.pdf', 'Chapel Hardware: tape and ink, 18.75, paid'));
};

const seedSettled = (town: Town): void => {
  const { link, record, pay, settle, sources } = booksOf(town, 'last-warm-night', 72);
  for (const [at, source] of sources().entries()) {
    const line = link(source);
    // Comes before the payment, which takes its amount from what is outstanding. No submission is
    // needed for an approval.
    if (source.terms.basis === 'hourly') record('rafa.d', line, 'approve_hours', 'As planned.', worked('4'));
    pay(line, `Transfer ${2242 + at}`);
  }
  // The lines have to be paid by now. One person prepares the settlement, and another approves it.
  settle('rafa.d', 'prepare_settlement', 'Every line is paid and matches its agreement.');
  settle('noor.h', 'approve_settlement', 'Compared with the payout report and the bank statement.');
};

/**
 * Lines that are still open: tonight's hours are not submitted yet, and the carnival has amounts that are not known.
 */
const seedOpen = (town: Town): void => {
  const tonight = booksOf(town, 'low-tide-signal', 0);
  for (const source of tonight.sources()) if (source.payeeId === sampleId('tomas.r')) tonight.link(source);

  const { add, link, record, sources } = booksOf(town, 'rust-carnival', 48);
  const posters = add('Omar Bakri', 'crew', 'hourly', {
    payeeId: sampleId('omar.b'),
    rate: '20',
    plannedHours: '2',
    evidence: 'Agreed by message with the street team.',
  });
  // Payees record their own hours without any finance right. Nobody approves them here, so they
  // stay `submitted`.
  record('omar.b', posters, 'submit_hours', 'Both poster rounds are done.', worked('2'));
  add('Stilt walkers', 'other', 'unknown', { evidence: 'They will name a price this week.' });
  // Linked with a lower guarantee, so that the band's offer appears as changed.
  const offer = rowsOn(town.offers, 'rust-carnival').findLast(({ status }) => status === 'confirmed');
  if (!offer) return;
  const { guarantee } = offer;
  // Lowered only while the link is made. `sources()` is called after this, so the line takes over
  // the lower amount.
  offer.guarantee = 15_000;
  for (const source of sources()) if (source.id === offer.id) link(source);
  // Putting the value back makes the offer differ from what the line accepted.
  offer.guarantee = guarantee;
};

/** A cancelled show that was settled before another bill came. */
const seedReopened = (town: Town): void => {
  const show = 'the-show-that-wasnt';
  const { add, pay, settle } = booksOf(town, show, 900);
  // The payout needs no separate approval, because recording it also commits the line.
  pay(add('Kiln Yard', 'venue', 'flat', { amount: '150', evidence: 'The house keeps the deposit.' }), 'Transfer 2251');
  settle('noor.h', 'prepare_settlement', 'Only the deposit is lost.');
  settle('sol', 'approve_settlement', 'Compared with the contract.');
  const notices = { amount: '18.40', evidence: 'Notices for the door that the show is off.' };
  // Writes as of 800 hours ago, which is 100 hours after the settlement above.
  booksOf(town, show, 800).add('Copy shop', 'promo', 'flat', notices);
};

/** Past payments to Kit, enough for a second page. */
const seedEarlier = (town: Town): void => {
  const past = [...town.shows.values()].filter(
    ({ date, occurrence }) => occurrence?.state === 'completed' && date < town.clock.day(-10),
  );
  for (const [at, { id, date }] of past.slice(0, 21).entries()) {
    // Places the entries 72 hours after the date of the show: for a show 480 hours ago, that is
    // 408 hours ago. The filter above takes only shows more than ten days old, so the result stays
    // positive.
    const { add, pay } = booksOf(town, id, (town.clock.now() - Date.parse(date)) / hour - 72);
    pay(
      add('Kit Amadi', 'crew', 'flat', { payeeId: sampleId('kit.a'), amount: '140', due: date }),
      `Transfer ${1800 + at}`,
    );
  }
};

/** A show that is paid and counted, and only lacks the second signature. */
const seedUnsigned = (town: Town): void => {
  const show = 'four-songs-two-hours';
  quietly(town, 'sol', () =>
    saveSales(sampleOn(town, 'sol', show), {
      presale: '420',
      door: '260',
      other: '0',
      refunds: '0',
      fees: '21',
      paidAttendance: '68',
      source: 'Payout report and the counted door',
      reason: 'Compared with the bank statement.',
      policy: 'no_separate_deduction',
      policyNote: 'Ticket prices include tax.',
    }),
  );
  booksOf(town, show, 40).settle('rafa.d', 'prepare_settlement', 'Kit is paid, and Tomas gave his evening.');
};

export const seed = (town: Town): void => {
  for (const fill of [seedYesterday, seedSettled, seedReopened, seedOpen, seedEarlier, seedUnsigned]) fill(town);
  // `PAY_LINES=500` makes the ledger that long for the benchmark.
  const { add } = booksOf(town, 'coat-check-blues', 2);
  // Counts from the lines that are there already, so the setting is the total and not the number
  // added. Without it, or with a value that is no number, the loop adds nothing. The amounts run
  // from 20 to 79 dollars and then start again.
  for (let at = rowsOn(town.payLines, 'coat-check-blues').length; at < Number(process.env.PAY_LINES ?? 0); at++)
    add(`Helper ${at + 1}`, 'crew', 'flat', { amount: String(20 + (at % 60)) });
};
