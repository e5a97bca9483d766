/** One member's application: the request, the access, the work, and the staff's decisions about them. */
import { preselected } from '../../kit/forms/decisions.ts';
import { area, checked, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  actions,
  button,
  cluster,
  dotted,
  fileLine,
  fold,
  foldList,
  hint,
  linkButton,
  note,
  panel,
  stack,
} from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import type {
  AmbassadorAccess,
  AmbassadorApplication as Application,
  AmbassadorOffer as Offer,
} from '../../records/ambassador-records.ts';
import { actionForm, instantIn, neededText, personLabel, prose, stateBadge, workBadge } from './frame.ts';
import { linkList, typedLink } from './typed-links.ts';

/**
 * Staff decisions and cancellations share this field name, so their forms differ in label and
 * action only.
 */
const reason = (label: string): Markup => neededText('reason', label, 1800);

/**
 * The first visibility choice has an empty value, so neither private nor public is chosen for the
 * member. The public identity is not marked as required in the browser, because private work does
 * without it. A guest's name is asked for only when the application includes guests and the
 * offer's benefit demands the name; in that case the field must be filled in.
 */
const acceptance = (offer: Offer, application: Application): Markup =>
  actionForm(
    application,
    'accept',
    [
      selectField('visibilityChoice', 'Your advocacy visibility', [
        ['', 'Choose explicitly'],
        ['private_work', 'Private / non-public work only'],
        ['public_identity', 'I choose a public advocacy identity'],
      ]),
      input('publicIdentity', 'Public identity · required for public advocacy', '', 'text', html`maxlength="180"`),
      Boolean(application.guests && offer.benefit.guestNameRequired) &&
        input('guestName', 'Included guest name', '', 'text', html`required maxlength="150"`),
      hint(
        offer.publicAdvocacy
          ? 'This task includes public advocacy. Choose the public identity u want to use. This does not change profile privacy or publish anything for u.'
          : 'Private work is allowed. U choose separately whether to use a public identity.',
      ),
      consent(
        'confirm',
        'I accept these deliverables, exact compensation and access conditions. Entry still awaits staff confirmation.',
      ),
    ],
    'Accept exact offer',
  );

/**
 * The acceptance form appears only to the applicant, once the request is approved and while the
 * offer still runs. The warning about a passed deadline belongs to requests that are still
 * undecided.
 */
const requestPanel = (offer: Offer, application: Application): Markup => {
  const { own, state, visibilityChoice, identity } = application;
  return panel(
    own ? 'Your request' : `Request · ${personLabel(application.person)}`,
    [
      prose(application.stateReason),
      state === 'requested' &&
        offer.expired &&
        note(
          'warning',
          'The offer deadline passed before approval. No entry is confirmed; ask the contact about a new offer.',
        ),
      state === 'approved' && own && !offer.expired && acceptance(offer, application),
      visibilityChoice && prose(dotted(`Chosen visibility: ${spaced(visibilityChoice)}`, identity)),
    ],
    { actions: stateBadge(state) },
  );
};

/**
 * Used only when the access record gives no reason of its own. A state that is not listed here
 * falls back to the advice to ask staff.
 */
const accessSentences = new Map([
  ['reserved', 'Temporary hold · accept before expiry.'],
  ['pending_approval', 'U accepted. Authorized staff still needs to confirm guest-list entry.'],
  ['confirmed', 'Confirmed reserved allocation. Use the current reservation at Door.'],
  ['redeemed', 'Actual admission was recorded by Door.'],
]);

/**
 * A given name wins over the requirement. With a guest but no name, the line reads "guest name
 * required" or "guest name not required", depending on the access record and not on the offer.
 */
const partyLine = ({ guests, guestName, guestNameRequired }: AmbassadorAccess): string => {
  if (!guests) return 'Holder only';
  return `Holder plus one · guest ${guestName || (guestNameRequired ? 'name required' : 'name not required')}`;
};

/**
 * Two different guest counts are in play: with an access record the party comes from that record,
 * and without one the application's own count is shown as merely requested, next to the hint that
 * nothing is reserved.
 */
const accessPanel = ({ arrival }: Offer, { access, guests }: Application): Markup =>
  access
    ? panel(
        'Guest-list access',
        [
          prose(
            html`<strong>${access.reason || accessSentences.get(access.state) || 'Ask staff to review the current reservation.'}</strong>`,
          ),
          prose(arrival),
          prose(partyLine(access)),
          hint(
            'Confirmed reserved spots stay valid if public tickets sell out. Changed dates, postponement, cancellation or a staff cancellation still require review / stop entry.',
          ),
          access.href && actions(linkButton(access.href, 'Open actual reservation / Door code')),
        ],
        { actions: stateBadge(access.state) },
      )
    : panel('', [
        guests > 0 && prose('Requested party: Holder plus one'),
        hint('No admission has been reserved or confirmed for this request.'),
      ]);

/**
 * Both buttons send the same form and action. The draft button adds its name to the form data,
 * which the 'submit' rule in actions.ts reads to save instead of submitting, and formnovalidate
 * lets unfinished input past the browser's checks. Fields start with the stored notes and links,
 * joined one per line as the label asks.
 */
const workForm = (application: Application): Markup =>
  actionForm(
    application,
    'submit',
    [
      area(
        'notes',
        'Useful completion notes · optional',
        application.submission?.notes,
        html`maxlength="4000" rows="4"`,
      ),
      area(
        'links',
        'Relevant HTTPS links · one per line',
        application.submission?.links.join('\n'),
        html`maxlength="20000" rows="2"`,
      ),
    ],
    'Submit privately for review',
    { before: button('Save private draft', { submit: true, name: 'draft', attributes: html`formnovalidate` }) },
  );

/**
 * The image has a form of its own because its action sends to the attachment path, apart from the
 * notes and links. Those are not part of this form's data.
 */
const imageFold = (application: Application): Markup =>
  fold('Add a permitted image · optional', [
    actionForm(
      application,
      'attachment',
      [
        fileLine('image', 'JPEG, PNG or WebP · up to 4 MB', {
          accept: pictures,
          attributes: html`required data-carried`,
        }),
        consent(
          'permitted',
          'I have permission to submit this file privately. Avoid strangers and unnecessary personal details.',
        ),
      ],
      'Add private image',
      { quiet: true },
    ),
    hint('Only a sanitized copy is retained. Links and notes can document non-sales work too.'),
  ]);

/**
 * Shows the work to the member and to reviewers alike. What differs is whether it can be changed:
 * the work form, the removal of files and the image form all depend on the same editable flag.
 */
const deliverablesPanel = (offer: Offer, application: Application): Markup => {
  const { own, state, submission, credit } = application;
  // A missing submission counts as a draft, so the form opens as soon as the offer is accepted. A
  // status of 'submitted' locks the work, and 'changes_requested' opens it again. Staff looking at
  // someone else's application never get the forms.
  const editable =
    own && state === 'accepted' && ['draft', 'changes_requested'].includes(submission?.status ?? 'draft');
  // Each file gets its own removal form. The action is the same for all of them, so the hidden
  // field tells which file is meant.
  const removal = (id: string) =>
    actionForm(
      application,
      'remove_file',
      [
        html`<input type="hidden" name="fileId" value="${id}">`,
        consent('confirm', 'Remove this file from my editable submission.'),
      ],
      'Remove file',
      { about: id, quiet: true },
    );
  // Notes appear as a quotation only when the work is locked, since the form already holds them
  // otherwise. A response to accepted work is shown as information, and one to any other status as
  // a warning. Each file's row has its own place for an error, next to the button that opens the
  // file.
  return panel(
    'Deliverables',
    [
      prose(offer.expectations),
      !submission && hint('Nothing submitted yet.'),
      editable && workForm(application),
      !editable && submission?.notes && html`<blockquote class="amb-text">${submission.notes}</blockquote>`,
      !submission && state !== 'accepted' && hint('Accept an approved offer before submitting work.'),
      linkList(submission?.links.map((link) => typedLink(link)) ?? []),
      submission?.response &&
        note(submission.status === 'accepted' ? 'info' : 'warning', [
          prose(`Review: ${submission.response}`),
          hint(`By ${personLabel(submission.reviewer)} · ${instantIn(offer, submission.reviewedAt)}`),
        ]),
      submission?.files.map(({ id, name, href }) =>
        stack(
          [
            actions(button(`Private file · ${name}`, { attributes: html`data-amb-file="${href}"` })),
            html`<div data-amb-file-error></div>`,
            editable && removal(id),
          ],
          { gap: 'tight', className: 'amb-part', attributes: html`data-amb-file-row` },
        ),
      ),
      editable && imageFold(application),
      credit &&
        cluster([
          workBadge(credit.status, `Contribution ${spaced(credit.status)}`),
          credit.href && html`<a href="${credit.href}">Private credit / request correction</a>`,
        ]),
    ],
    { actions: submission && workBadge(submission.status) },
  );
};

/**
 * Offers staff just the decisions that fit the current state. Approval and denial belong to an
 * open request; confirming the entry and reviewing the work both need an accepted offer and can
 * appear side by side, as they depend on separate records.
 */
const reviewPanel = (offer: Offer, application: Application): Value => {
  const { state, access, submission } = application;
  const decision = [
    selectField(
      'decision',
      'Contribution decision',
      [
        ['changes_requested', 'Request changes'],
        ['accepted', 'Accept actual contribution'],
      ],
      '',
      { attributes: preselected },
    ),
    reason('Review / requested changes'),
    checked('confirm', 'For acceptance: I reviewed actual work. Sales are not required.'),
  ];
  // Once the deadline has passed, an undecided request can be neither approved nor denied here;
  // the request panel shows its warning instead.
  const isOpen = state === 'requested' && !offer.expired;
  const forms = [
    isOpen &&
      actionForm(application, 'approve', reason('Approval reason / capacity reviewed'), 'Approve & reserve allocation'),
    isOpen &&
      actionForm(application, 'deny', reason('Denial reason shown to the member'), 'Deny request', { quiet: true }),
    state === 'accepted' &&
      access?.state === 'pending_approval' &&
      actionForm(
        application,
        'confirm_access',
        reason('Confirm actual reserved guest-list entry'),
        'Confirm guest-list access',
      ),
    state === 'accepted' &&
      submission?.status === 'submitted' &&
      actionForm(application, 'review', decision, 'Save contribution review'),
  ].filter(Boolean);
  // Without a fitting decision the result is false, which spares the page a titled but empty
  // panel.
  return forms.length > 0 && panel(`Review · ${personLabel(application.person)}`, forms, { className: 'amb-review' });
};

/**
 * Puts the panels in the order of the process: request, access, work, review, then the folded
 * cancellation and history. The review panel is for those who manage the offer, but not for their
 * own application, so managers don't get forms to decide on themselves.
 */
export const applicationBlock = (offer: Offer, application: Application): Value => {
  const { own, state, access, history } = application;
  // Both the member and the offer's managers may cancel, until the application is denied or
  // cancelled or the entry has been used. No access record is needed: a request still waiting for
  // approval can be withdrawn, while an accepted one whose access is 'redeemed' cannot.
  const cancels = state !== 'denied' && state !== 'cancelled' && access?.state !== 'redeemed' && (own || offer.manage);
  const why = reason('Cancellation reason · visible to this member and authorized reviewers');
  return [
    requestPanel(offer, application),
    accessPanel(offer, application),
    deliverablesPanel(offer, application),
    offer.manage && !own && reviewPanel(offer, application),
    foldList([
      cancels &&
        fold('Cancel unused access / obligations', [
          hint('Unused allocation waits for staff inventory review. Used access needs a separate correction.'),
          actionForm(application, 'cancel', why, 'Cancel unused offer', { quiet: true }),
        ]),
      fold(
        'Request & review history',
        timeline(
          history.map(({ action, at }) => ({ time: instantIn(offer, at), title: action })),
          { history: true },
        ),
      ),
    ]),
  ];
};
