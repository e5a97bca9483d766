/** The terms for each artist of a lineup: their history, their approval, and applying them to the show. */

import { longestSet } from '../../booking/shared/offer-terms.ts';
import { personOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { decisionField, preselected } from '../../kit/forms/decisions.ts';
import { consent, input, required } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  emptyLine,
  fold,
  foldList,
  formGrid,
  hint,
  hinted,
  linkButton,
  moneyField,
  panel,
  stamp,
  wide,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import { type Comparison, compareValues } from '../../production/shared/review-comparisons.ts';
import type { BookingTerms, BookingTermsView, LineupOffer } from '../../records/deal-records.ts';
import { isEligibleBackup, needsReplacing } from '../shared/flow-words.ts';
import { card, choice, dateLabel, factRows, form, list, muted, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * Draws a foldable card for each artist of the lineup, holding the current terms, a comparison
 * with the newest history entry, and the forms that the viewer's rights and the offer's status
 * permit. `terms.draw` hands the offers to `offerCard`, which picks a set of fields and wraps it
 * with `write`. These forms all go to one path per event, so the `action` value and the hidden
 * revisions say what is meant. An offer moves from proposed or counter to approved, then to
 * applied, and a different form is offered at each stage. No state is kept here.
 */
const guarantee = ({ amount }: BookingTerms): string => moneyLabel(amount, { empty: 'Amount unrecorded' });

/**
 * Missing or zero minutes give an empty text, which `summary` then drops: 45 becomes "45 min", 0
 * becomes nothing.
 */
const length = ({ minutes }: BookingTerms): string => (minutes ? `${minutes} min` : '');

const shortTerms = (terms: BookingTerms): string[] => [dateLabel(terms.date), length(terms), guarantee(terms)];

/**
 * Joins whatever is known into one line. The filter removes empty parts before the join, so terms
 * without a length or a reply date leave no doubled separators.
 */
const summary = (terms: BookingTerms): string =>
  [capitalised(terms.status), ...shortTerms(terms), terms.expires && `Reply by ${dateLabel(terms.expires)}`]
    .filter(Boolean)
    .join(' · ');

/**
 * One reader per row, applied to both the old and the new terms, so the two sides of a row are
 * always worded alike. Dates are passed as stored here, while `summary` puts them through
 * `dateLabel`.
 */
const compared: [string, (terms: BookingTerms) => string][] = [
  ['Date', ({ date }) => date],
  ['Set length', length],
  ['Guarantee', guarantee],
  ['Reply by', ({ expires }) => expires],
];

/**
 * Without a previous offer the comparison is left out, so a first offer shows just its summary and
 * note.
 */
const currentTerms = (current: BookingTerms, previous?: BookingTerms): Value => [
  factRows({ 'Current terms': summary(current) }),
  previous &&
    compareValues(
      compared.map(([label, of]): Comparison => [label, of(previous), of(current)]),
      { caption: 'Changes from the previous offer', current: 'Current terms' },
    ),
  muted(current.note),
];

/**
 * The lower bound of 1 keeps a zero out of the form, since zero would read as "no length" in
 * `length`. The upper bound is the limit shared with the booking code.
 */
const minutesField = (label: string, current?: BookingTerms): Markup =>
  input('minutes', label, current?.minutes, 'number', html`min="1" max="${longestSet}" ${required}`);

/**
 * The length starts from the terms of the artist being replaced, so a backup is first offered the
 * same slot length.
 */
const replacementFields = (backups: readonly LineupOffer[], current?: BookingTerms): Markup =>
  formGrid([
    // A backup leaves this list as soon as it has terms. Another one must not take its place unseen.
    decisionField('backupId', 'Backup artist', Object.fromEntries(backups.map(({ id, name }) => [id, name]))),
    minutesField('Replacement set length in minutes', current),
    words('note', 'Replacement brief'),
  ]);

/**
 * A counteroffer needs something to counter, so that choice appears once terms exist. The date
 * falls back to the show's date when none is recorded. This form has its own `action` field, which
 * is why `offerCard` calls `write` for it without an action.
 */
const recordFields = (showDate: string, current?: BookingTerms): Markup =>
  formGrid([
    choice('action', 'Record', { propose: 'Offer', ...(current && { counter: 'Counteroffer' }) }, '', preselected),
    input('date', 'Proposed date', current?.date || showDate, 'date', required),
    minutesField('Set length in minutes', current),
    moneyField('amount', 'Guarantee in USD (optional)', current?.amount),
    input('expires', 'Reply by', current?.expires, 'date'),
    wide([
      words('note', 'Terms or artist’s reply', { value: current?.note }),
      hint('The artist may read this once the terms are approved.'),
    ]),
  ]);

/**
 * The memo recipient and the payment date belong to paid sets: an amount of 0 or an unrecorded one
 * hides both, an amount of 1 shows them.
 */
const applyFields = ({ people }: BookingTermsView, { amount }: BookingTerms): Value => [
  hinted(
    words('confirmation', 'Where did the artist confirm?', { optional: true }),
    'Leave blank if confirmation is already attached in the lineup.',
  ),
  formGrid([
    html`<label>Set starts (optional)${clockControl('start', '', false)}</label>`,
    hinted(input('scheduleOwner', 'Person responsible for this set', 'Show Lead'), 'Saved with the time of the set.'),
    (amount ?? 0) > 0 && [
      searchableSelect('memoOwner', 'Deal memo recipient', personOptions(people)),
      input('paymentDue', 'Payment due', '', 'date'),
    ],
  ]),
  consent('conflictChecked', 'I checked the set times if this artist has another K.X show that day', {
    value: '1',
    optional: true,
  }),
];

const offerCard = (offer: LineupOffer, view: BookingTermsView): Markup => {
  const current = offer.terms?.data.current ?? undefined;
  const history = offer.terms?.data.history ?? [];
  // The status of the terms wins over that of the offer, which counts just while no terms are
  // recorded.
  const status = current?.status ?? offer.status;
  // Backups are sought among all offers of the view, and the replacement form stays away when
  // there are none to choose.
  const backups = view.offers.filter(isEligibleBackup);
  const { flyers, promo, schedules, packs } = view.impacts;
  // Sends the revision of the offer and that of its terms, so the answer can be checked against
  // what was on screen; terms that do not exist yet count as revision 0. The action is added only
  // when given, or it would compete with the field of the same name in `recordFields`. The offer's
  // id is the key because the cards share one path.
  const write = (label: string, fields: Value, action?: string) =>
    form(path`terms/${view.event.id}`, fields, label, {
      data: {
        offerId: offer.id,
        offerRevision: offer.revision,
        revision: offer.terms?.revision ?? 0,
        ...(action && { action }),
      },
      key: offer.id,
    });
  // With status "proposed" an admin sees the approval and an editor the record form. With
  // "approved" an editor sees both the record form and the apply card. With "applied" neither of
  // those remains, so applied terms cannot be rewritten from here. History is stored oldest first:
  // `at(-1)` is the previous offer, and the list is reversed on a copy to show the newest on top.
  return fold(
    offer.name,
    [
      current ? currentTerms(current, history.at(-1)) : emptyLine('No proposed terms recorded.'),
      foldList([
        view.assign &&
          needsReplacing(offer) &&
          backups.length > 0 &&
          fold('Prepare a replacement', [
            muted(
              `Review ${flyers} flyer assignments, ${promo} promo items, ${schedules} scheduled sets, and ${packs} approved release packs.`,
            ),
            write('Create replacement draft', replacementFields(backups, current), 'replacement'),
          ]),
        history.length > 0 &&
          fold(
            'Previous terms',
            list(history.toReversed().map((terms) => html`<strong>${summary(terms)}</strong>${muted(terms.note)}`)),
          ),
        view.edit &&
          current?.status !== 'applied' &&
          fold('Record offer or counteroffer', write('Save terms', recordFields(view.event.date, current))),
      ]),
      view.admin && (status === 'proposed' || status === 'counter') && write('Approve these terms', '', 'approve'),
      view.edit &&
        current?.status === 'approved' &&
        card('Apply confirmed terms to the show', [
          muted(
            'This confirms the lineup slot. An optional set time updates Run of Show. Paid terms create a draft memo and a linked estimate for admin review.',
          ),
          write('Apply accepted terms', applyFields(view, current), 'apply'),
        ]),
    ],
    {
      line: current && shortTerms(current),
      stamp: stamp(status),
      attributes: html`data-view-anchor="${offer.id}"`,
    },
  );
};

export const terms: FlowTool<BookingTermsView> = {
  draw: (view) =>
    panel(
      'Lineup offer history',
      foldList(
        view.offers.map((offer) => offerCard(offer, view)),
        { empty: 'Start by adding an artist to the booking list.', columns: true },
      ),
      { actions: linkButton(path`#/operations/${view.event.id}/booking`, 'Open lineup and add candidates') },
    ),
};
