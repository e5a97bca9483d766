/** One shift: what was agreed, what is proposed, and how it came to be. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  dotted,
  facts,
  fold,
  hint,
  isPhone,
  linkButton,
  note,
  panel,
  section,
  stack,
  table,
  toneOf,
} from '../../kit/parts.ts';
import { scopedReturn, type WayBack } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { paymentMethods } from '../../money/shared/payment-methods.ts';
import type { CrewShift, ShiftTerms } from '../../records/shift-records.ts';
import { isCalledOff } from '../shared/shift-rules.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { wayToAnswer } from '../shared/work-tools.ts';
import {
  awaitsReply,
  confirmation,
  managerPanel,
  replacementRequest,
  replyPanel,
  toolsPanel,
} from './shift-actions.ts';
import { type Place, shiftFrame } from './shift-frame.ts';
import { fieldWords, type Labels, lines, moment, roleLabel, termLabel, termsFacts } from './shift-words.ts';

const standing = (shift: CrewShift): string => {
  const { status, confirmer } = shift;
  if (isCalledOff(shift)) return 'Show cancelled';
  if (status === 'accepted') return `Accepted — waiting on ${confirmer} confirmation`;
  return status === 'confirmed' ? 'Confirmed' : spaced(status);
};

const receipt = (shift: CrewShift): Markup =>
  html`<p class="shift-receipt" role="status" tabindex="-1" data-tone="${toneOf(isCalledOff(shift) ? 'called_off' : shift.status)}">${standing(shift)}</p>`;

/** Why the door cannot be worked yet. */
const doorNote = ({ doorReadiness, canManageDoorAccess, manager, eventId, owner }: CrewShift): Value => {
  const link = (href: string, label: string) => linkButton(href, label, { small: true });
  if (!doorReadiness || doorReadiness === 'ready') return '';
  if (doorReadiness === 'no_listing')
    return [
      note('info', 'Door needs a linked show listing before access can be checked.'),
      hint('This changes nothing about the shift. Door access is given once the show is published.'),
    ];
  return note(
    'warning',
    'Door access is missing for this show. Ask the authorized lead to arrange the separate Door grant.',
    {
      actions:
        canManageDoorAccess && owner
          ? link(path`#/admin/members/${owner.id}/access`, 'Open worker’s check-in permissions')
          : manager && link(path`#/work/positions/${eventId}`, 'Assign the Door position'),
    },
  );
};

const agreement = (shift: CrewShift, labels: Labels): Value => {
  const { version, terms, pending, contact } = shift;
  const title = `Terms · version ${version}`;
  const agreed = [
    termsFacts(terms, labels),
    lines(terms.terms),
    facts(
      [
        ['Included benefits', terms.benefits || 'None recorded'],
        terms.cashDuties && ['Cash handling', 'Included'],
        ['Payment method', paymentMethods[terms.paymentMethod ?? '']],
        // Whoever has yet to reply reads it where they do.
        (pending || !awaitsReply(shift)) && ['Original response expiry', moment(terms.responseUntil, terms)],
      ],
      { className: 'shift-facts' },
    ),
  ];
  const duties = [
    section('Duties & brief', lines(terms.briefing)),
    section(
      'Contact',
      html`<p>${contact ? `${contact.name} @${contact.username}` : 'Contact needs updating by the lead'}</p>`,
    ),
  ];
  // The proposal compares what would change, and stands right below.
  return pending
    ? fold(html`<h2>${title}</h2>`, stack([agreed, duties], { gap: 'tight' }))
    : [section(title, agreed), duties];
};

/** What the page was opened for. On a phone the answers stand below all that is agreed. */
const nextStep = (shift: CrewShift): Value => {
  const { terms, pending, manager, canConfirm } = shift;
  if (manager && canConfirm) return confirmation(shift);
  if (!isPhone() || !awaitsReply(shift)) return '';
  return wayToAnswer(
    pending ? 'Reply to the new terms' : 'Reply to this offer',
    `Before ${moment((pending?.terms ?? terms).responseUntil, terms)}`,
  );
};

const summary = (shift: CrewShift, labels: Labels): Markup => {
  const { status, terms, owner, mine, cancelled, cancelReason } = shift;
  // Whoever has yet to accept reads the terms first.
  const isOffer = status === 'offered';
  const about = [
    !mine && (owner ? `Worker: ${owner.name}` : 'No worker assigned'),
    isCalledOff(shift) && `Shift: ${spaced(status)}`,
  ].filter(Boolean);
  return panel(
    '',
    [
      receipt(shift),
      about.length > 0 && hint(dotted(...about)),
      nextStep(shift),
      status === 'cancelled' && note('warning', `Cancellation: ${cancelReason || 'See recorded history'}`),
      !isOffer && doorNote(shift),
      cancelled &&
        note(
          'warning',
          'This show is cancelled or unavailable. Contact your lead; this does not decide any remaining payment.',
        ),
      terms.preparation && volunteerRequirementSummary(terms.preparation),
      agreement(shift, labels),
      isOffer && doorNote(shift),
    ],
    { className: 'shift-summary' },
  );
};

/** Such terms are paragraphs, for which a phone has no columns. */
const longTerms: readonly (keyof ShiftTerms)[] = ['briefing', 'terms', 'benefits', 'preparation'];

const proposal = (shift: CrewShift, labels: Labels): Value => {
  const { pending, terms, contact } = shift;
  if (!pending) return '';
  // The panel with the answers begins with the deadline.
  const changed = pending.differences.filter((name) => name !== 'responseUntil' || !awaitsReply(shift));
  const value = (name: keyof ShiftTerms, of: ShiftTerms) => {
    const person = name === 'contactId' && (of === terms ? contact : pending.contact);
    // Every instant of the page is in the zone of the terms in force.
    const zoned = name === 'responseUntil' ? { ...of, timeZone: terms.timeZone } : of;
    return lines(person ? `${person.name} @${person.username}` : termLabel(name, zoned));
  };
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
      fold(`All terms of version ${pending.version}`, termsFacts(pending.terms, labels)),
    ],
    { className: 'shift-proposal' },
  );
};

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

/** To the page of My work that it was opened from, else to the list that it stands in. */
const wayBack = ({ query }: Place, { manager, mine, eventId }: CrewShift): WayBack => {
  const home = scopedReturn(query.get('return'), '#/work/home');
  if (home) return { href: home, label: 'Back to My work' };
  if (manager && !mine) return { href: path`#/work/shifts?view=coverage&show=${eventId}`, label: 'Coverage' };
  // With its view named, the link is not taken for the one that the menu of work tools has already.
  return { href: '#/work/shifts?view=mine', label: 'My shifts' };
};

export const shiftPage = (place: Place, shift: CrewShift, labels: Labels): Markup => {
  const { event, eventId, terms, manager, mine, cancelled } = shift;
  const answerable = mine && !cancelled;
  const side = [
    answerable && replyPanel(shift),
    mine && toolsPanel(shift),
    answerable && replacementRequest(shift),
    manager && managerPanel(shift),
    !mine && toolsPanel(shift),
  ];
  return shiftFrame(
    place,
    {
      title: `${roleLabel(terms.role, labels)} shift`,
      about: dotted(event.title, dayLabel(terms.date), terms.location),
      show: eventId,
      manager,
      back: wayBack(place, shift),
    },
    html`<div class="shift-layout">
      ${stack([summary(shift, labels), proposal(shift, labels)])}
      ${stack(side, { className: 'shift-side' })}
      ${history(shift, labels)}
    </div>`,
  );
};
