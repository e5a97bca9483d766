/**
 * Organizer credits from both sides: an organization's requests to answer, and the panel on a show that proposes them.
 */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { reasonField, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { judged } from '../../kit/parts/meanings.ts';
import {
  actions,
  button,
  fold,
  formFrame,
  formGrid,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  statusLine,
  submitButton,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { OrganizationShowCredits, OrganizerCredit } from '../../records/organization-records.ts';
import { latePanel } from '../shared/late-panel.ts';
import './community-organization.css';

/**
 * A changed date opens a credit again whatever its state: an accepted one with `staleDate` counts
 * as open and can be accepted anew.
 */
const isOpen = ({ state, staleDate }: OrganizerCredit): boolean => state === 'pending' || Boolean(staleDate);

/** Whether the credit can still be accepted or taken back. */
const isStanding = (credit: OrganizerCredit): boolean => isOpen(credit) || credit.state === 'accepted';

/** `accept` is given while the credit can be accepted or declined. */
const decisionForm = (
  { id, revision }: OrganizerCredit,
  date: string,
  words: { note: string; accept: string | false | undefined; remove: string },
): Markup =>
  formFrame({
    attributes: html`data-org-form="decision" data-key="decision ${id}" data-id="${id}" data-revision="${revision}" data-date="${date}"`,
    body: reasonField(words.note, 1000),
    actions: [
      words.accept && [
        submitButton(words.accept, { name: 'action', value: 'accept' }),
        button('Decline', { submit: true, name: 'action', value: 'decline' }),
      ],
      submitButton(words.remove, { name: 'action', value: 'remove', kind: 'text' }),
    ],
  });

/**
 * The organization's side, shown in its credits tab. A credit whose show is gone still gets a row,
 * with a substitute title and the date stored on the credit itself, but no form.
 */
export const creditRequests = (credits: readonly OrganizerCredit[]): Markup =>
  recordList(
    credits.map((credit) => {
      const { id, show, role, state } = credit;
      // Accepting is offered only while the credit is open. For an accepted credit with an
      // unchanged date `accept` is false, which leaves just the button that removes it.
      const words = {
        note: 'Decision / removal note',
        accept: isOpen(credit) && 'Accept public credit',
        remove: 'Remove / withdraw credit',
      };
      // The decision form needs a show and a credit that still stands, so a declined credit
      // without a stale date is only listed. The form takes `show.date`, the present date of the
      // show, because the decision is made for that date and not for the one stored earlier.
      return recordRow({
        attributes: html`data-id="${id}"`,
        title: show?.title ?? 'Show no longer available',
        line: [
          dayLabel(show?.date ?? credit.date, { empty: 'Date not provided' }),
          spaced(role),
          toned(toneOf(judged(state)), state),
        ],
        body: [
          credit.staleDate && note('warning', 'Date changed. This credit is hidden until reviewed again.'),
          html`<p class="org-words">${credit.reason}</p>`,
          show && isStanding(credit) && decisionForm(credit, show.date, words),
        ],
      });
    }),
    {
      className: 'org-credits',
      empty: 'No organizer credit requests yet. A show editor can propose one from the Show Sheet.',
    },
  );

/* ---- The panel of a show ---- */

const proposalForm = ({ choices, requests, revision }: OrganizationShowCredits, show: string): Markup => {
  // Gives each organization the revision of its request, such as `{"library":4}`. If one
  // organization had two requests, the later in the list would win.
  const previous = Object.fromEntries(requests.map((request) => [request.organizationId, request.revision]));
  // `data-previous` travels as JSON in an attribute, and the `propose` entry in
  // organization-forms.ts parses it and picks the revision of the organization chosen at the time
  // of sending. It cannot be picked here, since the choice is still open. The role starts as
  // co-promoter.
  return formFrame({
    attributes: html`data-org-form="propose" data-key="propose ${show}" data-id="${show}" data-revision="${revision}" data-previous="${JSON.stringify(previous)}"`,
    body: formGrid([
      select(
        'organizationId',
        'Promoter organization',
        choices.map(({ id, name }) => ({ value: id, label: name })),
        '',
        preselected,
      ),
      select(
        'role',
        'Public role',
        [
          ['presenter', 'Presenter'],
          ['co_promoter', 'Co-promoter'],
        ],
        'co_promoter',
      ),
      reasonField('Why this organization is credited / shared with its managers', 1000),
    ]),
    actions: submitButton('Send credit for acceptance'),
  });
};

/**
 * The show's side of a request. The name is looked up among the organizations that can be chosen
 * now, so one that is no longer among them is called "Organization".
 */
const requestRow = ({ choices, date }: OrganizationShowCredits, credit: OrganizerCredit): Markup => {
  const name = choices.find(({ id }) => id === credit.organizationId)?.name ?? 'Organization';
  // Withdrawing is offered in any state. Accepting and declining need both an open credit and
  // `canResolve`, so a viewer without that right sees the withdrawal alone. The date is that of
  // the show, shared by the rows.
  return recordRow({
    attributes: html`data-id="${credit.id}"`,
    title: `${name} · ${credit.state}${credit.staleDate ? ' · date changed / review required' : ''}`,
    body: [
      html`<p class="org-words">${credit.reason}</p>`,
      decisionForm(credit, date, {
        note: 'Withdrawal or admin decision note',
        accept: credit.canResolve && isOpen(credit) && 'Accept reviewed credit',
        remove: 'Withdraw credit',
      }),
    ],
  });
};

/**
 * The public credits appear for anyone who gets this answer, while the proposal form and the
 * requests need `canPropose`. A credit whose address does not start with `#/` links to the start
 * page instead, so the buttons stay inside the app. `data-org-credits` is the mark by which
 * organization-forms.ts knows that a form belongs to this panel and reloads it after a save.
 */
const creditsPanel = (view: OrganizationShowCredits, show: string): Markup =>
  panel(
    'Organizers & co-promoters',
    [
      view.credits.length > 0 &&
        actions(
          view.credits.map(({ name, role, href }) =>
            linkButton(href.startsWith('#/') ? href : '#/', `${name} / ${spaced(role)}`),
          ),
        ),
      view.canPropose && [
        fold('Propose an organizer credit', proposalForm(view, show)),
        view.requests.length > 0 && recordList(view.requests.map((credit) => requestRow(view, credit))),
      ],
    ],
    { line: 'Public credits appear once the organization accepts.', attributes: html`data-org-credits` },
  );

/**
 * Taken from the function below, so the type that room.ts registers follows what is really
 * returned.
 */
export type CreditsPanel = ReturnType<typeof createCreditsPanel>;

/**
 * Needs only `api` from the shell, and hands the loading and drawing over to `latePanel`. One
 * panel object serves one show after another: the id given to `mountShow` ends up in both the
 * request and the markup.
 */
export const createCreditsPanel = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  const { mount, reload, stop } = latePanel<OrganizationShowCredits>({
    load: (show) => api(path`/organization-show-credits/${show}`),
    markup: creditsPanel,
    loading: statusLine('Loading organizer credits…'),
    // Shown when loading fails, though a refusal with 403 leaves the place empty instead. The
    // button loads the credits again.
    failed: () => note('error', 'Organizer credits could not load. ', { actions: button('Retry', { small: true }) }),
  });
  // `reload` is called after a form was saved or met a conflict, and `leave` when the person
  // leaves the page.
  return { mountShow: mount, reload, leave: stop };
};
