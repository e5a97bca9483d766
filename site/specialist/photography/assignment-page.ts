/** One photo assignment: its summary and its four tabs. */

import { path } from '../../kit/answers.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  actions,
  asTyped,
  badge,
  button,
  cluster,
  dotted,
  emptyLine,
  facts,
  fold,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  tabs,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { payChangeLink, payoutLabel } from '../../money/shared/payout-terms.ts';
import type { PhotoAssignment } from '../../records/photography-records.ts';
import { dayOf, passage } from '../shared/media-desk.ts';
import { batchCard } from './batch-card.ts';
import { deliveryForm, type Library } from './delivery.ts';
import { nextStep, nextWords } from './next-step.ts';
import { form, frame, within } from './photo-desk.ts';

/**
 * One list for the order of the tabs, their labels and the `tab` values in the address. A new
 * entry also needs a function in the table at the end of `assignmentPage`.
 */
export const photoTabs = ['brief', 'access', 'deliverables', 'history'] as const;

export interface Opened {
  hash: string;
  tab: (typeof photoTabs)[number];
  /** The fields of an amendment, for members who may send one. */
  amendment?: Value;
  /**
   * Its presence is what opens the delivery form. Without it, the deliverables tab explains why
   * nothing can be delivered.
   */
  library?: Library | undefined;
}

type Tab = (view: PhotoAssignment, opened: Opened) => Value;

/**
 * Each form sends along the two revisions that the page was drawn from. The reply form passes no
 * action here, because its own accept or decline field is already named `action` and a hidden one
 * would send the name twice.
 */
const on = ({ id, revision, briefRevision }: PhotoAssignment, action?: string) => ({
  to: path`/${id}`,
  hidden: { revision, briefRevision, ...(action && { action }) },
});

/**
 * An assignment can exist before its brief, in which case one line takes the place of all the
 * facts.
 */
const termsView = ({ terms, contact }: PhotoAssignment): Value => {
  if (!terms)
    return emptyLine('Assignment instructions have not been prepared. Ask the assigned show contact for the brief.');
  // Empty text is passed on as it is, so that `facts` receives an empty value and not markup
  // around nothing.
  const typed = (words: string) => words && asTyped(words);
  return [
    facts([
      ['Shoot window', `${clockText(terms.shootStart)} → ${clockText(terms.shootEnd)}`],
      ['Due', dayOf(terms.due)],
      ['Deliverables', typed(terms.deliverables)],
      ['Offered pay', payoutLabel(terms) || 'Amount not recorded'],
      ['Additional pay or benefit notes', typed(terms.compensation)],
      ['Requested uses', typed(terms.uses)],
      ['Credit', terms.credit],
      [
        'Contact',
        contact ? html`<a href="${path`#/profile/${contact.username}`}">${contact.name}</a>` : 'Not assigned',
      ],
    ]),
    html`<h2>What to capture</h2>`,
    asTyped(terms.brief || 'Not recorded'),
  ];
};

/**
 * The parts follow the course of an offer. The photographer can answer only while the status is
 * `offered`. A reviewer can confirm access only after the offer was accepted and while access is
 * not yet confirmed. The amendment fields decide by their presence whether the brief can be
 * edited.
 */
const brief: Tab = (view, { amendment }) => {
  const { id, own, review, status, accepted, access, offerType, directPay } = view;
  const isOffered = status === 'offered';
  const reply = [
    decisionField('action', 'Your response', { accept: 'Accept this offer', decline: 'Decline offer' }),
    passage('note', 'Reply note / optional', '', 1500),
  ];
  const caution = hint(
    'Confirm the access area and venue rules shown in Access. Acceptance alone is not an access pass.',
  );
  // The same link serves before and after the answer, and only its label changes. It is shown to
  // the photographer of a directly paid assignment, as the condition below requires.
  const payChange = payChangeLink(offerType, id, true, isOffered ? 'Request a pay change' : 'View offer pay receipt');
  return [
    panel('', [termsView(view), own && directPay && actions(payChange)]),
    own && isOffered && panel('', form('reply', formGrid(reply), 'Send response', on(view))),
    review &&
      accepted &&
      access !== 'confirmed' &&
      panel('', form('confirm', caution, 'Confirm show-specific access', on(view, 'confirm'))),
    amendment &&
      fold(
        'Edit / prepare assignment brief',
        [
          hint('Saving sends a new offer. The photographer must accept again before access can be confirmed.'),
          form('amend', formGrid(amendment), 'Send updated brief', on(view, 'amend')),
        ],
        { boxed: true },
      ),
  ];
};

/**
 * Every reader of the tab sees the area and the venue rules, with a fallback text if they are
 * missing. Revoking is the counterpart of the confirmation in the brief tab: it needs a reviewer
 * and access that is now `confirmed`.
 */
const access: Tab = (view) => {
  const { terms, event, review } = view;
  const reason = passage('note', 'Reason for revoking access', '', 1500);
  return [
    panel(`Access ${spaced(view.access)}`, [
      html`<p><strong>${terms?.area || 'No area confirmed'}</strong></p><h3>Venue rules / photo-pit limits</h3>`,
      asTyped(terms?.restrictions || 'Not recorded. Ask the assigned contact before entering restricted areas.'),
      hint(
        `Valid only for ${event.title} · ${dayOf(event.date)}. It grants no other show, backstage, staff or financial access.`,
      ),
    ]),
    review &&
      view.access === 'confirmed' &&
      panel('', form('revoke', reason, 'Revoke media access', { ...on(view, 'revoke'), quiet: true })),
  ];
};

const deliverables: Tab = (view, { hash, library }) => {
  const { own, batches, gallery, event } = view;
  // Only batches that were sent back can be replaced. With batch 1 at `changes_requested` and
  // batch 2 at another status, the choice holds just "Batch 1". Returning an empty list from
  // `flatMap` drops the others.
  const returned = batches.flatMap(({ id, data }) =>
    data.status === 'changes_requested' ? [[id, `Batch ${data.version}`] as const] : [],
  );
  // Without a returned batch there is no field at all. Otherwise "New batch" comes first with an
  // empty value, so a revision has to be chosen on purpose.
  const replaces =
    returned.length > 0 && selectField('replaces', 'Revision of a batch / optional', [['', 'New batch'], ...returned]);
  // Used only when no library was passed: the photographer is told that access is missing, other
  // readers that delivering is not up to them.
  const closed = own
    ? 'Confirmed current media access is required before assignment delivery.'
    : 'Only the assigned photographer can deliver.';
  // The library is tested before `own`, so whoever opens the page must pass one only to a member
  // who may deliver now. The batches are listed for every reader, whichever of the three parts
  // stands above them.
  return [
    library
      ? deliveryForm(hash, library, 'deliver', replaces, on(view, 'deliver'))
      : own
        ? note('info', closed)
        : hint(closed),
    batches.map((batch) => batchCard(batch, view, event.timeZone)),
    !batches.length && panel('No deliveries yet', hint('Submitted batches and review notes will appear here.')),
    gallery && actions(linkButton(path`#/gallery/${gallery.id}`, 'View the published gallery')),
  ];
};

/**
 * The parameter `history` hides the tab function of the same name; inside, it means the list of
 * entries. They are shown in the order received, in the time zone of the show, and an empty list
 * leaves only the hint.
 */
const history: Tab = ({ history, event }) =>
  panel('', [
    history.length > 0 &&
      html`<ol class="plain-steps">${history.map(
        ({ action, at, person, note }) =>
          html`<li>${dotted(html`<strong>${spaced(action)}</strong>`, recordedLabel(at, event.timeZone), person?.name)}${note && asTyped(note)}</li>`,
      )}</ol>`,
    hint('Batch versions keep their own submission, review and publication history in Deliverables.'),
  ]);

/**
 * The summary stays the same on every tab except for its main control, which depends on where the
 * next step has to be done. Only the body below the tabs comes from the chosen tab.
 */
export const assignmentPage = (view: PhotoAssignment, opened: Opened): Markup => {
  const { id, title, event, terms, owner, showLead, reviewLead } = view;
  const { hash, tab } = opened;
  const address = path`#/work/photography/${id}`;
  const step = nextStep(view);
  // If the form for the next step is on the open tab, a button names that form in
  // `data-photo-focus`. Otherwise a link leads to the right tab: with the step on `access` and
  // `brief` open, it goes to `#/work/photography/p1?tab=access`. The brief needs no `tab` in its
  // address.
  const control =
    step.form && step.tab === tab
      ? button(step.there ?? step.label, { kind: 'primary', attributes: html`data-photo-focus="${step.form}"` })
      : linkButton(within(step.tab === 'brief' ? address : `${address}?tab=${step.tab}`, hash), step.label, {
          kind: 'primary',
        });
  // Only this zone gets a spoken name. Others appear by their identifier, such as `Europe/Berlin`.
  const zone = event.timeZone === 'America/Los_Angeles' ? 'Pacific time' : event.timeZone;
  const summary = panel('', [
    html`<p><strong>${dotted(event.title, dayOf(event.date), event.venue, zone)}</strong></p>`,
    cluster([
      badge(view.status),
      badge(view.access, `Access: ${spaced(view.access)}`),
      button('Refresh status', { small: true, attributes: html`data-photo-refresh` }),
    ]),
    html`<p>First delivery deadline: ${dayOf(terms?.due)}</p>`,
    cluster([control, html`<p>Next: ${nextWords(view)}</p>`]),
    html`<p>Assigned photographer: ${owner?.name ?? 'Not assigned'}</p>`,
    html`<p>Show lead: ${(showLead ?? reviewLead)?.name ?? 'Not recorded'}</p>`,
  ]);
  const ways = photoTabs.map((key) => ({
    href: within(`${address}?tab=${key}`, hash),
    label: key,
    current: key === tab,
  }));
  // Looks up the function by the name of the tab. Each receives the same two arguments and takes
  // what it needs, so `history` can leave out `opened`.
  const body = { brief, access, deliverables, history }[tab](view, opened);
  return frame(hash, title || 'Photo coverage', [summary, tabs('Photography assignment', ways), body]);
};
