/** The coverage of upcoming shows, and a worker's call sheet. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import {
  actions,
  button,
  cardLinks,
  cards,
  deskHead,
  emptyLine,
  hint,
  linkButton,
  recordList,
  recordRow,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { CrewCall } from '../../records/crew-call-records.ts';
import type { CallSheet, CoverageGap, NearCoverage } from '../../records/show-tool-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { callFacts } from '../shared/call-facts.ts';
import { coverageHours } from '../shared/crew-hours.ts';

/**
 * A role with no call time yet reads 'Call pending', since an empty clock text falls through to
 * those words. The first link keeps its target in every state; just its wording changes once an
 * offer is out. The link to Door access appears when the item carries an address for it.
 */
const gapRow = ({ title, date, call, role, state, candidates, href, accessHref }: CoverageGap): Markup =>
  recordRow({
    title,
    line: [dayLabel(date), clockText(call) || 'Call pending', crewRoleName(role)],
    stamp: stamp(state),
    actions: [
      linkButton(href, state === 'offered' ? 'Review outstanding offer' : 'Open coverage', { small: true }),
      accessHref && linkButton(accessHref, 'Check Door access', { small: true }),
    ],
    body: candidates.length
      ? html`<ul class="gap-candidates" aria-label="Candidates">${candidates.map(({ name, status }) => html`<li>${name} <span class="muted">· ${spaced(status)}</span></li>`)}</ul>`
      : hint('No qualified candidates are visible.'),
  });

/**
 * The hour count is used here for the title alone. The items are drawn as they arrive, with no
 * filtering or sorting by that window.
 */
export const coveragePage = ({ items }: NearCoverage): Markup =>
  workSpace(
    [
      deskHead({ title: `Coverage · next ${coverageHours} hours`, ways: linkButton('#/work/shifts', 'Shift desk') }),
      recordList(items.map(gapRow), { empty: 'No uncovered roles in this window.' }),
    ],
    { className: 'show-tools' },
  );

/**
 * Used both when the sheet is drawn offline and when the connection drops later, so the worker
 * reads the same words either way.
 */
export const connectionLost = 'Connection lost · this view may be out of date';

/**
 * The review link is built once and placed by call.proposed: as the primary action while the shift
 * awaits an answer, otherwise among the ordinary links. The data-call-shift attribute lets the
 * room's placing step find a card named in the address, and tabindex lets that step focus the
 * heading.
 */
const callCard = (call: CrewCall): Markup => {
  const review = linkButton(path`#/work/shifts/${call.id}`, 'Review shift', call.proposed && { kind: 'primary' });
  return html`<section class="panel stack" data-call-shift="${call.id}" data-key="${call.id}">
    <h2 tabindex="-1">${call.title}</h2>
    ${callFacts(call)}
    <p class="show-tool-text">${call.briefing || 'Brief pending'}</p>
    ${call.proposed && actions(review)}
    ${cardLinks([
      !call.proposed && review,
      call.role === 'door' && linkButton(path`#/work/show-tools/door-drawer/${call.eventId}`, 'Door drawer handoff'),
      linkButton(path`#/work/show/${call.eventId}/sheet`, 'Show Sheet'),
    ])}
  </section>`;
};

/**
 * Kept apart from the page because a refresh redraws this part alone, inside the container that
 * callSheetPage supplies.
 */
export const callSheetBody = ({ fetchedAt, items }: CallSheet): Markup => {
  // Read once, at drawing time. Later changes reach the banner through the listeners in
  // show-tools.ts, which look it up by data-connection and role="status".
  const { onLine } = navigator;
  return html`<div class="call-freshness" data-connection="${onLine ? 'online' : 'offline'}">
      <div>
        <p class="hint">Last loaded <time datetime="${fetchedAt}">${instantLabel(fetchedAt, { zone: 'device' })}</time></p>
        <p role="status">${onLine ? 'Connected' : connectionLost}</p>
      </div>
      ${button('Refresh calls', { attributes: html`data-refresh-calls` })}
    </div>
    ${items.length ? cards(items.map(callCard)) : emptyLine('No upcoming accepted shifts.')}`;
};

/**
 * The data-call-sheet container must stay outside the body: mount looks for it, and its click
 * listener has to outlast each redraw of the content.
 */
export const callSheetPage = (sheet: CallSheet): Markup =>
  workSpace(
    [
      deskHead({
        title: 'My department call sheet',
        line: 'Crew call',
        ways: linkButton('#/work/home', 'My Work'),
      }),
      html`<div class="stack" data-call-sheet>${callSheetBody(sheet)}</div>`,
    ],
    { className: 'show-tools' },
  );
