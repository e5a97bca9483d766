/** The page on which a member asks a listing for work, or learns what must come first. */
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  deskHead,
  formFrame,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  submitButton,
  wide,
  workSpace,
} from '../../kit/parts.ts';
import { pathOf, queryOf } from '../../kit/return-links.ts';
import type { InquiryComposer } from '../../records/directory-records.ts';
import { inquiryPurposes } from '../shared/directory-options.ts';
import { availabilityLabel, listingAddress, proposedDay, roleLabel, settingsAddress } from './directory-parts.ts';

/**
 * Draws the page for sending a work inquiry to a listing. Two conditions come first, confirmed age
 * and then an identity that may be shown; while one is unmet, the reader gets a short page with a
 * link to the setting instead of the form. The form itself is built from the composer's data, with
 * the requested service taken from the address. The keys of these tables are the submitted values,
 * and the date and amount fields refer to them by name.
 */
const dateStates = { known: 'Date known', undecided: 'Date not decided' };
/**
 * "amount" is the key that the amount field is tied to through chooses, and "undecided" is the
 * preselected one. Renaming either means changing the form as well.
 */
const budgetStates = { undecided: 'Budget not decided', amount: 'Proposed budget in USD', unpaid: 'Unpaid proposal' };

/** A long list of shows is searched. */
const showChoice = (events: InquiryComposer['events']): Markup => {
  const label = 'Use an upcoming public show / optional';
  // The date is part of the label, which tells apart shows with the same title. A show without a
  // date reads "Not decided" there.
  const shows = events.map(({ id, title, date }) => [id, `${title} / ${proposedDay(date)}`] as const);
  // The blank choice comes first, so that a project which is not a listed show can be typed in
  // below.
  const choices = [['', 'Enter a show or project below'] as const, ...shows];
  // The blank choice is not counted: eight shows still give a plain select, nine give the
  // searchable one.
  return shows.length > 8
    ? searchableSelect('eventId', label, choices, { empty: null, placeholder: 'Search upcoming shows' })
    : selectField('eventId', label, choices);
};

/**
 * The services on offer are the target's own roles, not the whole vocabulary. Date and amount are
 * not marked required, as each depends on the status chosen beside it, while title, city and
 * message are. Kind, id and request id travel as attributes and not as fields, so code that sends
 * the form must read them from the element.
 */
const requestForm = ({ target: { kind, id, roles }, events, requestId }: InquiryComposer, role: string): Markup => {
  return formFrame({
    boxed: true,
    body: [
      formGrid([
        selectField('purpose', 'Purpose', Object.entries(inquiryPurposes), 'paid_work', { attributes: preselected }),
        selectField(
          'role',
          'Requested service',
          roles.map((key) => [key, roleLabel(key)] as const),
          role,
        ),
        wide(showChoice(events)),
        input('eventTitle', 'Show / project name', '', 'text', html`required maxlength="160"`),
        input('city', 'City / general area', '', 'text', html`required maxlength="150"`),
        selectField('dateState', 'Date status', Object.entries(dateStates), 'known'),
        input('date', 'Proposed date', '', 'date', chooses('dateState', 'known')),
        selectField('budgetState', 'Budget status', Object.entries(budgetStates), 'undecided'),
        input(
          'budgetAmount',
          'Proposed USD amount / when budget is known',
          '',
          'text',
          html`inputmode="decimal" placeholder="125.00" autocomplete="off" ${chooses('budgetState', 'amount')}`,
        ),
        area('message', 'What u need / scope, timing and next step', '', html`required maxlength="2000" rows="5"`),
      ]),
      hint(
        'Replies stay in Your work inquiries. Keep passwords, ID documents and private show finances out of this request. Unpaid proposals are only available for listings open to collaboration.',
      ),
    ],
    actions: submitButton('Send private work inquiry'),
    attributes: html`data-dir-form="request" data-key="request ${kind} ${id}" data-kind="${kind}" data-id="${id}" data-request="${requestId}"`,
  });
};

/**
 * The checks run in order and each returns early. A member who is neither confirmed nor visible
 * sees the age step first, and the visibility step on coming back.
 */
export const requestPage = (composer: InquiryComposer, hash: string, member: string): Markup => {
  const { target, adultConfirmed, ghost } = composer;
  const back = { href: listingAddress(target.href), label: `Back to ${target.name}` };
  // The frame shared by all outcomes, so that the way back to the listing is there even when the
  // form is not. The two preliminary steps pass no line.
  const page = (title: string, body: Value, line?: string) =>
    workSpace([deskHead({ back, title, line }), body], { width: 'form' });
  const first = (words: string, href: string, label: string) =>
    page('Work inquiry', panel('', [html`<p>${words}</p>`, linkButton(href, label, { kind: 'primary' })]));

  // The settings address gets this page's path as returnTo, so that the settings page can lead
  // back here after the confirmation.
  if (!adultConfirmed)
    return first(
      'Confirm u are 18+ before sending a work inquiry. U do not need to publish a directory listing.',
      settingsAddress('person', member) + path`?returnTo=${pathOf(hash)}`,
      'Confirm in Work & directory',
    );
  // A request shares the sender's name, which contradicts a hidden identity, so the form is held
  // back until visibility changes.
  if (ghost)
    return first(
      'Ghost keeps your identity hidden. Change to Public or Private before sending a new request that shares your name.',
      '#/settings/visibility',
      'Visibility settings',
    );
  // Completes the sentence in the note below, full stop included. It tells the sender whether one
  // person or a team will read the request.
  const readers = target.kind === 'person' ? 'this person.' : 'the approved inquiry team for this organization.';
  // The role comes from the address, so a link can name a service in advance. Without one, an
  // empty string is passed on.
  return page(
    `Request work / ${target.name}`,
    [
      note(
        'info',
        `${availabilityLabel(target.availability)} · Your name and request will be shared privately with ${readers}`,
      ),
      requestForm(composer, queryOf(hash).get('role') ?? ''),
    ],
    'Start a discussion. This does not confirm a booking, assignment or payment.',
  );
};
