/** One offer: its terms beside the member's request. Managers see all requests. */
import { path } from '../../kit/answers.ts';
import { consent, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  deskHead,
  emptyLine,
  fold,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stack,
} from '../../kit/parts.ts';
import { queryOf, returnFrom, withReturn } from '../../kit/return-links.ts';
import type { AmbassadorApplication, AmbassadorOffer } from '../../records/ambassador-records.ts';
import { applicationBlock } from './application-block.ts';
import { actionForm, badgeRow, instantIn, offerFacts, personLabel, prose, stateBadge, wayBack } from './frame.ts';
import { linkList, typedLink } from './typed-links.ts';

/**
 * What the offer promises and asks, the same for members and managers except for the link to the
 * Show Sheet.
 */
const termsPanel = (offer: AmbassadorOffer): Markup => {
  const { benefit, assets, referral } = offer;
  const part = (title: string, body: Value) => section(title, body, { className: 'tight amb-part' });
  // The link to the current show needs the event record, which can be missing. The Show Sheet link
  // uses the offer's own `eventId`, so managers keep it even then. Asset and referral addresses go
  // through `typedLink`, which leaves unfit ones as plain text.
  return panel('', [
    offerFacts(offer),
    part('Approved show details', [
      prose(offer.approvedDetails),
      hint(`Reviewed ${instantIn(offer, offer.detailsApprovedAt)}`),
      offer.detailsChanged &&
        note(
          'warning',
          'Current show details changed. Read the current show and ask the contact to confirm before publishing old copy.',
        ),
      actions([
        offer.event && linkButton(path`#/event/${offer.event.id}`, 'Current show', { small: true }),
        offer.manage && linkButton(path`#/work/show/${offer.eventId}/sheet`, 'Show Sheet', { small: true }),
      ]),
    ]),
    part('What’s expected', [
      prose(offer.expectations),
      prose(offer.arrival),
      hint(
        `${benefit.capacity} reserved places across this offer · ${benefit.allocationRemaining} currently unallocated in the linked benefit.`,
      ),
    ]),
    part('Approved assets', [
      assets.length
        ? linkList(assets.map(({ name, url }) => typedLink(url, name)))
        : hint('No linked assets supplied. Ask the contact before using other artwork.'),
      referral &&
        fold('Optional referral link', [
          html`<p>${typedLink(referral.url, 'Open tracking link')}</p>`,
          hint(referral.notice),
        ]),
    ]),
  ]);
};

/**
 * Shown when there is no application to display.
 */
const requestPanel = (offer: AmbassadorOffer): Markup => {
  // `canRequest` comes with the offer and is not worked out here. The deadline only picks the
  // words, so an offer that is closed to the reader for another reason gets the second text.
  if (!offer.canRequest)
    return emptyLine(
      offer.expired ? 'The offer deadline passed. Ask the contact about a new offer.' : 'No application is selected.',
    );
  // The party field exists only if the benefit includes a guest. Otherwise the form sends no
  // `guests` value at all.
  const fields = [
    offer.benefit.plusOne &&
      selectField('guests', 'Requested party', [
        ['0', 'Just me'],
        ['1', 'Me plus one'],
      ]),
    consent('confirm', 'I read the offer. This requests access; it does not confirm admission.'),
  ];
  // The offer itself is passed for its id and revision, so the request names the version the
  // member has read.
  return panel('Request this offer', actionForm(offer, 'request', fields, 'Request access'));
};

/**
 * The links pass on the return address of this page instead of the page itself. However many
 * requests a manager opens in turn, "Back to offers" still leads to the list.
 */
const requestsPanel = ({ id, applications }: AmbassadorOffer, hash: string, shown?: string): Markup => {
  const row = ({ id: application, person, state, submission }: AmbassadorApplication) =>
    recordRow({
      title: personLabel(person),
      stamp: html`${stateBadge(state)} ${submission && stateBadge(submission.status)}`,
      state: application === shown && 'selected',
      onward: linkButton(
        withReturn(path`#/work/ambassador/offer/${id}?application=${application}`, returnFrom(hash)),
        'Review request / work',
        { small: true },
      ),
    });
  // `applications` can be absent, which counts as an empty list.
  return panel('Requests & submissions', recordList((applications ?? []).map(row), { empty: 'No requests yet.' }));
};

export const offerPage = (offer: AmbassadorOffer, hash: string): Value => {
  // The parameter counts only for managers. For members this is falsy, so a changed address still
  // shows their own application.
  const asked = offer.manage && queryOf(hash).get('application');
  // An id that matches none gives undefined, and the page falls back to `requestPanel`. It does
  // not fall back to the manager's own application, which appears only when no id is asked for.
  const application = asked ? offer.applications?.find(({ id }) => id === asked) : offer.application;
  // The `data-amb-application` mark lets the room's placing step find the heading of the request
  // to scroll to.
  return [
    deskHead({
      back: { href: wayBack(hash, offer.manage), label: 'Back to offers' },
      title: offer.title,
      attributes: html`data-way-out`,
    }),
    badgeRow(offer, application),
    html`<div class="amb-offer">
      ${termsPanel(offer)}
      ${stack(
        [
          application ? applicationBlock(offer, application) : requestPanel(offer),
          offer.manage && requestsPanel(offer, hash, application?.id),
        ],
        { attributes: html`data-amb-application` },
      )}
    </div>`,
  ];
};
