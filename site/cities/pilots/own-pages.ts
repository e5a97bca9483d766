/**
 * Pages about the member's own part: the list of their cities, an invitation, a review about them, an offered handoff.
 */
import { path } from '../../kit/answers.ts';
import { checked } from '../../kit/forms/form-controls.ts';
import { html, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  asTyped,
  deskHead,
  emptyLine,
  fold,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  stack,
} from '../../kit/parts.ts';
import type { CityIndex, IncomingHandoff, OwnEligibilityReview, OwnInvitation } from '../../records/city-records.ts';
import {
  backToWork,
  bullets,
  cityForm,
  cityHref,
  indexHref,
  intentButton,
  inWords,
  line,
  quietButton,
  stateStamp,
} from './city-parts.ts';

/**
 * One row for something offered to the member by a city. Invitations and handoffs share it and
 * differ only in link and label.
 */
const ownRow = (city: string, state: string, href: string, label: string) =>
  recordRow({
    title: html`<strong>${city}</strong>`,
    stamp: stateStamp(state),
    onward: linkButton(href, label),
  });

/**
 * The rest object `index` keeps the notice, public scene and release for the scope fold. The
 * create form is drawn only for platform members and carries no id: the one for the new pilot is
 * in the held record. Each handoff link has the record's id in its query, which the page passes on
 * with its request, so two handoffs of the same city stay distinct. The pager at the end turns
 * only the handoffs, under its own key `handoffsPage`.
 */
export const indexPage = ({ cities, platform, invitations, handoffs, ...index }: CityIndex): Value => [
  deskHead({ title: 'Cities & operators' }),
  cities.length
    ? recordList(
        cities.map(({ id, name, state, scope }) =>
          recordRow({
            title: html`<h2>${name}</h2>`,
            line: scope,
            stamp: stateStamp(state),
            onward: linkButton(cityHref(id), html`Open city workspace <span class="sr-only">${name}</span>`),
          }),
        ),
        { columns: true },
      )
    : emptyLine('No city workspace is assigned to you yet. Check your invitations and handoffs below.'),
  platform &&
    fold(
      'Create a private city pilot',
      cityForm(
        'create',
        [
          line('name', 'City working name', '', 'Give the city a name.'),
          hint('This creates an unfinished setup. It grants no access and adds no public city.'),
        ],
        intentButton('create', 'Review private pilot'),
      ),
      { boxed: true },
    ),
  html`<div class="city-pair">
    ${panel(
      'Your organizer invitations',
      recordList(
        invitations.map(({ id, city, status }) =>
          ownRow(city, status, path`#/work/cities/invitation/${id}`, 'View your invitation'),
        ),
        {
          empty: 'No organizer invitations yet. An invitation will appear here once an operator sends it.',
        },
      ),
    )}
    ${panel(
      'Your operator handoffs / 50 per page',
      recordList(
        handoffs.items.map(({ id, city, state, recordId }) =>
          ownRow(city, state, path`#/work/cities/incoming/${id}?handoff=${recordId}`, 'View your handoff receipt'),
        ),
        {
          empty: 'No operator handoffs on this page. An assigned replacement can review a proposal here.',
        },
      ),
    )}
  </div>`,
  fold(
    'City launch scope',
    [
      html`<p>${index.notice}</p>`,
      hint(`Public launch: ${index.publicScene.name} · Shared release ${index.coreRelease}`),
    ],
    { boxed: true },
  ),
  pager({
    hash: indexHref,
    key: 'handoffsPage',
    page: handoffs.page,
    more: handoffs.more,
    previous: 'Previous 50',
    next: 'Next 50',
  }),
];

/**
 * The common frame of the three pages below, each of which concerns a single matter of the member.
 */
const letter = (body: Value) => stack(body, { className: 'city-letter' });

const statusOf = (state: string) => html`<p>Status: ${stateStamp(state)}</p>`;

/**
 * Only an `offered` invitation can be answered; any other status shows a note instead of the form.
 * The `id` comes from the address, because the answer doesn't supply it here, and it goes with
 * `version` into the form's data attributes, where the sender reads both. The reply is sent
 * directly, without a preview. The checkbox counts only for `accept`, so a member can decline
 * without ticking it.
 */
export const invitationPage = (
  { city, next, status, instructions, criteria, version }: OwnInvitation,
  id: string,
): Value =>
  letter([
    deskHead({ back: backToWork, attributes: html`data-way-out`, title: city, line: next }),
    statusOf(status),
    panel('Onboarding instructions', [asTyped(instructions), asTyped(criteria)]),
    status === 'offered'
      ? cityForm(
          'invitation',
          checked('confirm', 'I want to request this city’s private show-draft creation access.'),
          [intentButton('accept', 'Accept & request review'), quietButton('decline', 'Decline invitation')],
          { id, version },
        )
      : note('info', 'Current outcome retained. Approved access appears in City work; a request alone grants nothing.'),
  ]);

/**
 * For reading only. It has no form, so unlike its two neighbours it needs neither an id nor a
 * version. The way onward is the link that comes with the answer.
 */
export const reviewAboutMe = ({ city, state, policy, message, next, href }: OwnEligibilityReview): Value =>
  letter([
    deskHead({
      back: backToWork,
      attributes: html`data-way-out`,
      title: 'Your city eligibility review',
      line: `${city} / ${inWords(state)}`,
    }),
    panel('', [asTyped(html`<strong>${policy}</strong>`), asTyped(message)]),
    note('info', next),
    actions(linkButton(href, 'Your private cases')),
  ]);

/**
 * Accepting needs both the state `proposed` and a handoff that is still `current`. A proposed one
 * that is out of date shows the note, as does one already accepted. No city record is held on this
 * page, so the version must come from the form: with version 4, the `accept_handoff` rule reads
 * `data-version` and sends `version` 4. Without it the request would carry no version. An empty
 * list of roles reads as none recorded.
 */
export const incomingPage = ({ city, notice, handoff, version }: IncomingHandoff, id: string): Value =>
  letter([
    deskHead({ back: backToWork, attributes: html`data-way-out`, title: 'Incoming operator responsibility' }),
    panel(city, [
      hint(notice),
      asTyped(handoff.plan),
      statusOf(handoff.state),
      bullets(handoff.transferRoles.map(inWords)),
    ]),
    handoff.state === 'proposed' && handoff.current
      ? cityForm(
          'accept_handoff',
          html`<p>Read the current continuity plan. Acceptance does not transfer access until platform confirmation.</p>`,
          intentButton('accept_handoff', 'Review accepting responsibility'),
          { id, version },
        )
      : note('info', 'Wait for current platform review. Changed setup requires a refreshed handoff offer.'),
  ]);
