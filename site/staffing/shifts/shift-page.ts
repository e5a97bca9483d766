/** One shift: the agreed terms, the proposed ones, and its history. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import { actions, fold, hint, linkButton, note, panel, section, stack, table, toneOf } from '../../kit/parts.ts';
import { scopedReturn } from '../../kit/return-links.ts';
import { payChangeLink } from '../../money/shared/payout-terms.ts';
import type { CrewShift, ShiftTerms } from '../../records/shift-records.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { managerPanel, replacementRequest, replyPanel } from './shift-actions.ts';
import { type Place, shiftFrame } from './shift-frame.ts';
import { fieldWords, type Labels, lines, moment, roleLabel, termLabel, termsFacts } from './shift-words.ts';

/**
 * The class and the tabindex serve the form sender, which moves the focus here after a reply;
 * without a tabindex a paragraph can't take it. An accepted shift still reads as waiting, because
 * acceptance and confirmation are separate states.
 */
const receipt = ({ status, confirmer }: CrewShift): Markup =>
  html`<p class="shift-receipt" role="status" tabindex="-1" data-tone="${toneOf(status)}">${
    status === 'accepted'
      ? `Accepted — waiting on ${confirmer} confirmation`
      : status === 'confirmed'
        ? 'Confirmed'
        : spaced(status)
  }</p>`;

/**
 * No readiness value draws nothing. Any value other than "ready" and "no_listing" falls through to
 * the warning about missing access, whose link also needs an owner, since the owner's id is part
 * of the address.
 */
const doorNote = ({ doorReadiness, canManageDoorAccess, owner }: CrewShift): Value => {
  const link = (href: string, label: string) => linkButton(href, label, { small: true });
  if (!doorReadiness) return '';
  if (doorReadiness === 'ready')
    return note('info', 'Door access granted. Check the show window in Door.', {
      actions: link('#/admin/door', 'Open Door'),
    });
  if (doorReadiness === 'no_listing')
    return note('info', 'Door needs a linked show listing before access can be checked.');
  return note(
    'warning',
    'Door access is missing for this show. Ask the authorized lead to arrange the separate Door grant.',
    {
      actions:
        canManageDoorAccess &&
        owner &&
        link(path`#/admin/members/${owner.id}/access`, 'Open worker’s check-in permissions'),
    },
  );
};

/** Links to the tools for this kind of work. */
const workplaces = ({ id, eventId, status, terms: { role } }: CrewShift): Value => [
  (role === 'other' || role === 'street_team') &&
    linkButton(path`#/work/volunteer/shift/${id}`, 'Prepare / complete task'),
  role === 'security' &&
    (status === 'confirmed' || status === 'attended') &&
    linkButton(path`#/work/safety/show/${eventId}`, 'Security & care'),
];

const summary = (shift: CrewShift, labels: Labels): Markup => {
  const { id, status, version, terms, pending, contact, directPay, cancelled, cancelReason } = shift;
  // The condition holds only when pay is direct, no proposal is open and the shift is past the
  // offered state.
  const pay = payChangeLink('shift', id, directPay && !pending && status !== 'offered', 'View offer pay receipt');
  // For a door shift this is a list of two false entries, so the links go through isGiven before a
  // row of actions is drawn for them.
  const links = workplaces(shift);
  return panel(
    '',
    [
      receipt(shift),
      isGiven(pay) && actions(pay),
      doorNote(shift),
      cancelled &&
        note(
          'warning',
          'This show is cancelled or unavailable. Contact your lead; this does not decide any remaining payment.',
        ),
      isGiven(links) && actions(links),
      terms.preparation && volunteerRequirementSummary(terms.preparation),
      section(`Terms · version ${version}`, [
        termsFacts(terms, labels),
        lines(terms.terms),
        html`<p>Included benefits: ${terms.benefits || 'None recorded'}</p>`,
        hint(`Original response expiry: ${moment(terms.responseUntil, terms)}`),
      ]),
      section('Duties & brief', lines(terms.briefing)),
      section(
        'Contact',
        html`<p>${contact ? `${contact.name} @${contact.username}` : 'Contact needs updating by the lead'}</p>`,
      ),
      status === 'cancelled' && note('warning', `Cancellation: ${cancelReason || 'See recorded history'}`),
      terms.role === 'photo' && actions(linkButton(path`#/work/photography/${id}`, 'Photo brief / access / delivery')),
    ],
    { className: 'shift-summary' },
  );
};

/** These terms are paragraphs, which do not fit into columns on a phone. */
const longTerms: readonly (keyof ShiftTerms)[] = ['briefing', 'terms', 'benefits', 'preparation'];

/**
 * Sets the pending terms beside the current ones, with a row for each name in the differences, and
 * adds the facts of the proposed terms below. An expired proposal is still drawn, but with advice
 * to ask the lead for a new one in place of the note on accepting.
 */
const proposal = (shift: CrewShift, labels: Labels): Value => {
  const { pending, terms, contact } = shift;
  if (!pending) return '';
  const changed = pending.differences;
  const value = (name: keyof ShiftTerms, of: ShiftTerms) => {
    // The terms hold the contact as an id, so a person has to be found for it: the current column
    // takes the shift's own contact, the proposed one searches the members. The columns are told
    // apart by object identity, so the current terms must be passed as they are and not as a copy.
    // If nobody is found, the plain label is used.
    const person =
      name === 'contactId' && (of === terms ? contact : labels.members.find(({ id }) => id === of.contactId));
    // All instants on the page are in the time zone of the current terms.
    const zoned = name === 'responseUntil' ? { ...of, timeZone: terms.timeZone } : of;
    return lines(person ? `${person.name} @${person.username}` : termLabel(name, zoned));
  };
  // One long term is enough to drop the few-figures class: changes to call and out keep it, while
  // call and briefing together do not.
  return panel(
    `Proposed version ${pending.version}`,
    [
      html`<p>The original agreement above remains until u accept. ${
        pending.expired
          ? 'This proposal’s response deadline has passed. Ask the lead to withdraw and resend it.'
          : 'Accepting returns coverage to the lead’s confirmation queue.'
      }</p>`,
      table({
        label: 'What would change',
        rows: changed,
        className: changed.some((name) => longTerms.includes(name)) ? undefined : 'few-figures',
        columns: [
          { label: 'Term', cell: (name) => html`<span class="shift-term">${fieldWords(name)}</span>` },
          { label: 'Current', cell: (name) => value(name, terms) },
          { label: 'Proposed', cell: (name) => html`<div class="shift-proposed">${value(name, pending.terms)}</div>` },
        ],
      }),
      termsFacts(pending.terms, labels),
    ],
    { className: 'shift-proposal' },
  );
};

/**
 * Times in both parts are worked out with the current terms, which keeps one time zone throughout,
 * while the facts of an accepted version come from that version's own terms. A timeline entry
 * takes its title and tone from the state it led to.
 */
const history = ({ acceptedVersions, history, terms }: CrewShift, labels: Labels): Markup =>
  fold(
    'Offer history & accepted versions',
    [
      acceptedVersions.map((accepted) =>
        section(
          `Version ${accepted.version} · accepted ${moment(accepted.at, terms)}`,
          [
            termsFacts(accepted.terms, labels),
            lines(accepted.terms.briefing),
            accepted.note && note('info', lines(accepted.note)),
          ],
          { level: 3 },
        ),
      ),
      timeline(
        history.map(({ to, at, reason }) => ({
          time: moment(at, terms),
          line: reason,
          tone: toneOf(to),
          title: html`<span class="shift-term">${spaced(to)}</span>`,
        })),
        { history: true, label: 'History' },
      ),
    ],
    { boxed: true, className: 'shift-history' },
  );

/**
 * Puts the summary and any proposal first, then the column of forms, then the history. No tab is
 * passed to the frame, so none of the shift tools is highlighted.
 */
export const shiftPage = (place: Place, shift: CrewShift, labels: Labels): Markup => {
  const { event, eventId, terms, manager, mine, cancelled } = shift;
  // The target comes from the address of the page, so it goes through scopedReturn first; one
  // outside My Work, such as a page of another site, gives no way back.
  const back = scopedReturn(place.query.get('return'), '#/work/home');
  // A cancelled show takes away the worker's own forms, while the manager's panel is drawn
  // regardless of it. Someone who is both worker and manager gets both, the worker's part first.
  const own = mine && !cancelled && [replyPanel(shift), replacementRequest(shift)];
  return shiftFrame(
    place,
    {
      title: `${roleLabel(terms.role, labels)} shift`,
      about: event.title,
      show: eventId,
      manager,
      back: back ? { href: back, label: 'Back to My work' } : undefined,
    },
    html`<div class="shift-layout">
      ${stack([summary(shift, labels), proposal(shift, labels)])}
      ${stack([own, manager && managerPanel(shift)], { className: 'shift-side' })}
      ${history(shift, labels)}
    </div>`,
  );
};
