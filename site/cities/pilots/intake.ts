/** Organizer intake: invitations and their approval, and the independent reviews of somebody's eligibility. */
import { input, longChoice } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  asTyped,
  button,
  dotted,
  fold,
  formGrid,
  hint,
  panel,
  recordList,
  recordRow,
  section,
  stack,
} from '../../kit/parts.ts';
import { counted } from '../../kit/words.ts';
import type { EligibilityReview, OrganizerIntake, OrganizerInvitation, TeamCity } from '../../records/city-records.ts';
import { cityForm, cityHref, intentButton, inWords, keyLabel, line, passage, stateStamp } from './city-parts.ts';

/**
 * Shared by the invitation and the policy request, which both name the member in the field
 * `organizer`. It is required, and the last argument is the message for an empty field.
 */
const organizer = line('organizer', 'Accepted organizer @username', '', 'Name an accepted member.');

const inviteForm = cityForm(
  'invite',
  [organizer, passage('reason', 'Neutral eligibility basis', '', 'Give the neutral basis of this invitation.')],
  intentButton('invite', 'Review invitation'),
);

/**
 * The form kind `policy` selects the path in the write rules, while the button's intent
 * `policy_request` travels in the body. The two names differ, so changing one does not change the
 * other.
 */
const requestForm = cityForm(
  'policy',
  [
    organizer,
    longChoice('effect', 'Requested city-only effect', [
      ['deny_new_access', 'Decline new city creator access'],
      ['revoke_city_creation', 'Revoke future city-draft creation'],
      ['restore_city_creation', 'Review lifting a city restriction'],
    ]),
    passage('policy', 'Specific published policy / applied neutrally'),
    passage('reason', 'Private evidence basis / no unrelated case contents'),
    passage('memberMessage', 'Member-visible explanation'),
  ],
  intentButton('policy_request', 'Review platform escalation'),
);

/**
 * The approval form appears only for a `requested` invitation and a viewer with the onboarding
 * right; other rows show just the name and status. The row's id and version go into the form's
 * data attributes, from which `writeOf` makes `inviteId` and `inviteVersion`. The city's own
 * version is sent beside them, so the two must not be mixed up.
 */
const invitationRow = ({ id, version, status, person }: OrganizerInvitation, mayApprove: boolean): Markup =>
  recordRow({
    title: person?.name ?? 'Former/unavailable member',
    stamp: stateStamp(status),
    body:
      mayApprove &&
      status === 'requested' &&
      cityForm(
        'approve',
        line('reason', 'Why this organizer meets the published criteria'),
        intentButton('approve_organizer', 'Review city creator access'),
        { id, version },
      ),
  });

/**
 * Texts that are empty are left out together with their labels. `canDecide` comes with each
 * review, so one list can hold rows with a decision form and rows with only the hint. The choices
 * begin with an empty `Choose`, so neither outcome is offered as the default. The id and version
 * are those of the review and are sent as `reviewId` and `reviewVersion`.
 */
const reviewRow = ({
  id,
  version,
  person,
  state,
  effect,
  policy,
  privateBasis,
  memberMessage,
  canDecide,
}: EligibilityReview): Markup =>
  recordRow({
    title: person?.name ?? 'Former/unavailable organizer',
    line: html`${keyLabel(state)} / ${inWords(effect)}`,
    body: [
      [
        ['Policy', policy],
        ['Private basis', privateBasis],
        ['Member explanation', memberMessage],
      ].map(([label, text]) => text && asTyped(html`<strong>${label}:</strong> ${text}`)),
      canDecide
        ? cityForm(
            'policy_decide',
            formGrid([
              longChoice('decision', 'Independent decision', [
                ['', 'Choose'],
                ['approve', 'Approve named city-only effect'],
                ['decline', 'Decline request'],
              ]),
              line('reason', 'Independent review reason'),
            ]),
            intentButton('policy_decide', 'Review decision'),
            { id, version },
          )
        : hint('No eligible action for your current role. Pending reviews change no authority or event visibility.'),
    ],
  });

/**
 * Shows one page of both queues at once: the search text and the page number apply to invitations
 * and reviews together. The pager's address carries `q`, so turning the page keeps the search.
 * Inviting needs the onboarding right, while the form for an eligibility request is drawn for each
 * viewer of this tab.
 */
export const intakePage = ({ id, rights }: TeamCity, intake: OrganizerIntake): Value => {
  const { notice, q, totalInvites, totalReviews, page, more, invites, reviews } = intake;
  // Gives an empty string when there is no search, so the `||` at each use falls through to the
  // general text. With `q` as `ann` and no rows, the invitations panel says that no visible
  // invitation matches; with an empty `q` it says that there are none yet.
  const noMatch = (what: string) =>
    q && `No visible ${what} matches this search. Clear the search to view the full queue.`;
  return section(
    'Organizer intake',
    [
      cityForm(
        'intake_filters',
        input('q', 'Search organizer or status', q, 'search'),
        button('Search intake', { submit: true }),
      ),
      pager({
        hash: `${cityHref(id, 'onboarding')}?${new URLSearchParams({ q })}`,
        page,
        more,
        previous: 'Previous 25',
        next: 'Next 25',
        line: dotted(
          counted(totalInvites, 'visible invitation'),
          counted(totalReviews, 'visible policy review'),
          `page ${page}`,
        ),
      }),
      html`<div class="city-pair">${[
        stack([
          rights.onboard && fold('Invite an organizer', inviteForm, { boxed: true }),
          panel(
            'Invitations',
            recordList(
              invites.map((row) => invitationRow(row, rights.onboard)),
              {
                empty: noMatch('invitation') || 'No invitations yet. No access is granted by a pending invitation.',
              },
            ),
            { level: 3 },
          ),
        ]),
        stack([
          fold('Request an independent eligibility decision', requestForm, { boxed: true }),
          panel(
            'Restricted policy reviews',
            recordList(reviews.map(reviewRow), {
              empty: noMatch('policy review') || 'No restricted policy reviews visible to u.',
            }),
            { level: 3 },
          ),
        ]),
      ]}</div>`,
    ],
    { line: notice },
  );
};
