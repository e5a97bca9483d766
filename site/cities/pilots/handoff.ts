/** Handing a city to another operator, its continuity file, and the history of its setup. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { asTyped, emptyLine, fold, hint, panel, section, stack } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { OperatorHandoff, TeamCity } from '../../records/city-records.ts';
import { cityForm, intentButton, inWords, isOpenOffer, line, passage, quietButton, stateStamp } from './city-parts.ts';
import { mayHandOver } from './workspace.ts';

/**
 * The forms depend on state and rights. While `proposed`, only closing the offer is possible, for
 * a viewer who may start handoffs. Once `accepted`, a platform member can also confirm the
 * transfer. In any other state the panel is just a record. The confirm form has no fields of its
 * own, so its body is the intent and the city version that `writeOf` adds.
 */
const currentHandoff = (handoff: OperatorHandoff, platform: boolean, mayStart: boolean): Markup => {
  const { state, incoming, plan, proposedAt, acceptedAt } = handoff;
  return panel(
    'Current handoff',
    [
      stateStamp(state),
      html`<p><strong>Replacement: ${incoming?.name ?? 'Unavailable'}</strong></p>`,
      asTyped(plan),
      hint(`Offered ${deviceLabel(proposedAt)} / accepted ${deviceLabel(acceptedAt)}`),
      state === 'accepted' &&
        platform &&
        cityForm(
          'confirm_handoff',
          html`<p>Preview the outgoing and incoming city capabilities. Independent grants will be listed separately.</p>`,
          intentButton('confirm_handoff', 'Review final transfer'),
        ),
      isOpenOffer(handoff) &&
        mayStart &&
        cityForm(
          'cancel_handoff',
          line('reason', 'Why this offer should close'),
          quietButton('cancel_handoff', 'Review closing this offer'),
        ),
    ],
    { level: 3 },
  );
};

/**
 * Built once when the module loads, since nothing in it depends on the city. The city's id and
 * version are added from the held record when it is sent.
 */
const offerForm = cityForm(
  'propose_handoff',
  [
    line('incomingUsername', 'Replacement’s accepted @username'),
    passage('plan', 'Continuity plan / pending work, source custody, backup and support'),
  ],
  intentButton('propose_handoff', 'Review responsibility offer'),
);

/**
 * Its `export` intent is what makes the finished review save a file instead of redrawing the page.
 * It uses the quiet button because the offer form carries the main one.
 */
const exportForm = cityForm(
  'export',
  html`<p>Preview the exact city configuration and listed event URL inventory. No contacts, private proposals, cases, attendance, coaching, payments, usage or credentials.</p>`,
  quietButton('export', 'Review continuity export'),
  { boxed: true },
);

/**
 * Entries appear in the order received. The `tabindex` lets keyboard users focus the list, for
 * example to scroll it.
 */
const historyOf = ({ history }: TeamCity): Markup =>
  history.length
    ? html`<ol class="city-history" tabindex="0" aria-label="Recorded setup history">${history.map(
        ({ action, person, at, reason }) =>
          html`<li><strong>${inWords(action)}</strong> <small>${person} / ${deviceLabel(at)}</small>${asTyped(reason)}</li>`,
      )}</ol>`
    : emptyLine('No setup changes recorded.');

/**
 * Draws the tab from the city record already loaded, without a request of its own. A new offer can
 * be made only when no handoff is open: with one `proposed` or `accepted` the form is hidden,
 * while a closed one still shows in its panel beside the form. The empty `data-city-review`
 * element is where previews are placed.
 */
export const handoffPage = (city: TeamCity, viewer: string): Value => {
  const { handoff, rights } = city;
  const mayStart = mayHandOver(city, viewer);
  return section(
    'Operator handoff & continuity',
    html`<div class="city-review" data-city-review></div><div class="city-pair">${[
      stack([
        handoff ? currentHandoff(handoff, rights.platform, mayStart) : emptyLine('No handoff is pending.'),
        mayStart &&
          !(handoff && isOpenOffer(handoff)) &&
          fold('Offer operator responsibility', offerForm, { boxed: true }),
        mayStart && exportForm,
      ]),
      panel('Recorded setup history', historyOf(city), { level: 3 }),
    ]}</div>`,
    {
      line: 'Replacement accepts responsibility first. A platform admin then confirms the exact current transfer. Show teams, personal accounts, history and event URLs stay intact.',
    },
  );
};
