/** One exact offer: production's draft and decisions, the artist's response, and every version that was sent. */

import { path } from '../../kit/answers.ts';
import { consent } from '../../kit/forms/choices.ts';
import { timeField } from '../../kit/forms/clock-fields.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { input, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  badge,
  cluster,
  emptyLine,
  fold,
  foldList,
  formGrid,
  hint,
  moneyField,
  note,
  panel,
  section,
  stamp,
  wide,
} from '../../kit/parts.ts';
import type { ArtistOffer, OfferTerms, OfferVersion, OfferView } from '../../records/booking-records.ts';
import { longestSet, slashed } from '../shared/offer-terms.ts';
import { backToArtists } from '../shared/ways-back.ts';
import { backToPanel, bookingForm, bookingHead, showRoute, textArea, textLine, when } from './booking-markup.ts';
import { termsSummary } from './summaries.ts';

/**
 * "Explicitly unpaid" and "Not agreed yet" are separate values, and the empty first entry stands
 * for no choice at all, so a missing basis is never shown as unpaid.
 */
const bases: PickerItem[] = [
  ['', 'Choose the actual basis'],
  ['flat', 'Guarantee'],
  ['split', 'Revenue split'],
  ['flat_plus_split', 'Guarantee + split'],
  ['unpaid', 'Explicitly unpaid'],
  ['to_be_agreed', 'Not agreed yet'],
];

/**
 * Both production's draft and the artist's counterproposal use these fields; `needsDeadline` is
 * true for the draft alone and makes the response date and time required. The `term.` prefix
 * matters: `bookingBody` collects such names under `terms`, so `term.percent` is sent as
 * `terms.percent`. Missing terms leave their fields blank.
 */
const termFields = (terms: Partial<OfferTerms>, needsDeadline: boolean): Value => [
  select('term.basis', 'Pay basis', bases, terms.basis),
  moneyField('term.guarantee', 'Guarantee / USD', terms.guarantee),
  input('term.percent', 'Split percentage', terms.percent, 'number', html`min="0" max="100" step="0.01"`),
  textLine('term.splitBasis', 'Exactly what revenue is split', terms.splitBasis),
  textArea('term.expenses', 'Agreed expenses / unknown stays unknown', terms.expenses),
  moneyField('term.expensesCap', 'Expense cap / USD', terms.expensesCap),
  moneyField('term.deposit', 'Deposit / USD', terms.deposit),
  input('term.depositDue', 'Deposit due', terms.depositDue, 'date'),
  input('term.paymentDue', 'Remaining pay due', terms.paymentDue, 'date'),
  input('term.setMinutes', 'Set length / minutes', terms.setMinutes, 'number', html`min="1" max="${longestSet}"`),
  textLine('term.contactName', 'Artist contact name', terms.contactName),
  textLine('term.contactMethod', 'Contact method / deliberately provided', terms.contactMethod),
  input(
    'term.responseDate',
    'Response deadline / show-zone date',
    terms.responseDate,
    'date',
    html`${needsDeadline && html`required`}`,
  ),
  timeField('term.responseTime', 'Response deadline / show-zone time', terms.responseTime, needsDeadline),
  textArea('term.notes', 'Exact additional terms', terms.notes),
];

/**
 * Two forms share one route: the first saves proposed terms, the second asks for a decision on the
 * offer. Both send the offer's current revision.
 */
const productionSide = (offer: ArtistOffer, route: string): Value => {
  const { draft, versions, revision, rights } = offer;
  // Takes the last entry of the list that isn't an artist's counter, which relies on the versions
  // being listed oldest first. After a production offer and then a counter, it is the production
  // offer, so the band's terms don't slip into a new draft unnoticed.
  const last = versions.findLast(({ direction }) => direction !== 'artist_counter');
  // Approving is offered only with the admin right; the other three actions are listed for anyone
  // who sees production's side.
  const intents: PickerItem[] = [
    ['request_review', 'Request commitment review'],
    ...(rights.admin ? [['approve', 'Approve exact commitment'] as const] : []),
    ['send', 'Send exact in-app offer'],
    ['reply', 'Reply to artist question'],
  ];
  // A missing draft and a draft without approval read the same here.
  const approval = draft?.approval
    ? stamp('approved', 'Exact financial approval recorded')
    : stamp('draft', 'No financial approval recorded');
  // The fields start from the saved draft, else from production's last version, else empty. The
  // fold is open while there is no draft, and its `id` changes from `new-draft` to `saved-draft`
  // once there is one.
  return [
    fold(
      'Prepare offer / amendment draft',
      [
        hint(
          'USD. Unknown is not unpaid. Financial terms require this show’s finance-edit access and exact admin approval before sending.',
        ),
        bookingForm('save_draft', {
          route,
          hidden: { revision },
          fields: termFields(draft?.terms ?? last?.terms ?? {}, true),
          button: 'Save proposed terms',
        }),
      ],
      { boxed: true, open: !draft, attributes: html`id="${draft ? 'saved-draft' : 'new-draft'}"` },
    ),
    panel('Review and send', [
      html`<p>Saved draft: ${approval}</p>`,
      bookingForm('offer_decision', {
        route,
        key: 'production',
        hidden: { revision },
        button: 'Preview action',
        fields: [wide(select('intent', 'Action', intents)), textArea('note', 'Review reason / reply')],
      }),
    ]),
  ];
};

/**
 * The value `counter` is also compared by name in `followResponse` and `leavesOutTerms`, so it
 * can't be renamed here alone.
 */
const responses: PickerItem[] = [
  ['accept', 'Accept / confirm this slot'],
  ['decline', 'Decline this version'],
  ['question', 'Ask a question'],
  ['counter', 'Propose revised terms'],
];

/**
 * The answer carries the id of the version whose terms are shown above it, so it is tied to those
 * exact terms. The counterproposal starts from the same terms, which lets `leavesOutTerms` tell
 * typed changes from what was already there. `followResponse` finds the fold by
 * `data-counter-terms` and the response by the name `intent`; typing a guarantee of 200 there
 * switches the response from "accept" to "counter".
 */
const artistSide = ({ revision }: ArtistOffer, { id, terms }: OfferVersion, route: string): Markup =>
  panel('Your exact response', [
    termsSummary(terms),
    bookingForm('offer_decision', {
      route,
      key: 'artist',
      hidden: { revision, versionId: id },
      button: 'Preview exact response',
      fields: [
        wide(select('intent', 'Response', responses, '', preselected)),
        textArea('note', 'Reason, question or counterproposal'),
        // Not `required`: inside a closed fold, it would block every other response.
        wide(
          fold(
            'Counterproposal fields / used only for a counterproposal',
            [hint('What u change here goes to production as your revised terms.'), formGrid(termFields(terms, false))],
            { attributes: html`data-counter-terms` },
          ),
        ),
        consent(
          'conflictChecked',
          html`<span>I checked any other confirmed show commitments and their schedules. <small class="muted">Needed only if another show is that day</small></span>`,
          { optional: true },
        ),
      ],
    }),
  ]);

/**
 * Each version keeps its own full terms in a fold, dated by when it was sent or, failing that, by
 * `at`. The accepted one is recognised by its id, so it needn't be the newest.
 */
const history = ({ versions, acceptedVersionId }: ArtistOffer): Markup =>
  section(
    'Version history',
    foldList(
      versions.map(({ id, number, direction, sentAt, at, terms }) =>
        fold(
          slashed(`Version ${number}`, spaced(direction), id === acceptedVersionId && 'Accepted agreement'),
          [hint(when(sentAt ?? at)), termsSummary(terms)],
          { attributes: html`data-id="${id}"` },
        ),
      ),
      { empty: 'No sent version yet. Legacy confirmations remain in the original roster tools.' },
    ),
  );

/**
 * `note` is renamed to `words` because the imported `note` function has the same name.
 */
const exchange = ({ questions, response }: ArtistOffer): Markup =>
  section('Questions and response', [
    questions.map(({ note: words, at }) => html`<div class="booking-said">${asTyped(words)}${hint(when(at))}</div>`),
    response ? asTyped(slashed(spaced(response.state), response.note)) : emptyLine('No response recorded.'),
  ]);

const agreed =
  'A recorded agreement exists. New drafts are proposed amendments; they do not replace the accepted terms until the artist accepts.';

/**
 * What is drawn depends on two independent rights. Production's forms need `production`; the
 * artist's form needs `respond` and an offer version that is pending. Someone with both rights
 * gets both sides, and someone with neither gets a hint, the history and the exchange.
 */
export const offerPage = ({ event, offer }: OfferView, show: string): Value => {
  const { id, name, rights, versions } = offer;
  const route = showRoute(show) + path`/offer/${id}`;
  // False without the right to respond, and undefined when no version has the pending id. Both
  // suppress the artist's form, and the hint takes its place for anyone outside production.
  const pending = rights.respond && versions.find((version) => version.id === offer.pendingVersionId);
  // Production goes back to the offers panel of this show, everyone else to the artists.
  const back = rights.production ? backToPanel(show, 'offers', 'Offers') : backToArtists;
  return [
    bookingHead(`${name} / exact offer`, event, back),
    html`<div class="stack tight">
      ${cluster([offer.status, offer.slot, offer.publicState].filter(Boolean).map((state) => badge(state)))}
      ${offer.warning && note('warning', offer.warning)}
    </div>`,
    // The show's tabs are only for production.
    html`<div class="booking-columns" ${rights.production && html`data-work-event="${show}"`}>
      <div class="stack">
        ${offer.acceptedVersionId && note('info', agreed)}
        ${rights.production && productionSide(offer, route)}
        ${pending && artistSide(offer, pending, route)}
        ${
          !rights.production &&
          !pending &&
          hint('Accepting / declining requires current explicit artist response delegation and a currently open offer.')
        }
      </div>
      <div class="stack loose">${history(offer)}${exchange(offer)}</div>
    </div>`,
  ];
};
