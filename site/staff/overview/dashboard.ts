/** What needs the staff's attention within their scope, as one page. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import {
  actions,
  emptyLine,
  fold,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  sectionHead,
  stamp,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { recordedLabel as when } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type {
  CommunityTotals,
  DeskOverview,
  DeskQueue,
  Origins,
  SavedConnection,
  ShowToday,
  SystemFailure,
} from '../../records/staff-records.ts';
import { asWait, codeWords, ownerName, staffAge } from '../shared/staff-words.ts';

/**
 * Builds the page from one snapshot without touching the document. The staff overview compares the
 * text of this markup to decide on a redraw, so anything here that differed from call to call
 * would cause one at each poll. Release tools need a global scope, while totals and diagnostics
 * appear only if the snapshot has them.
 */
export const dashboardContent = (desk: DeskOverview): Markup => {
  const { scope, totals, system } = desk;
  return html`${attention(desk)}${reviewWork(desk.queues)}${today(desk)}
    ${scope.global && administration}
    ${totals && communityTotals(totals)}
    ${system.integrations.length > 0 && diagnostics(system.integrations)}
    <footer>${hint(`Updated ${when(desk.generatedAt)} · ${scope.label}`)}</footer>`;
};

/**
 * The common row for failures, urgent cases, shows and connections. The key joins address and
 * title, so two rows leading to the same page, such as `#/work/cases`, stay distinct as long as
 * their titles differ. `more` is spread last and would override the fields before it.
 */
const row = (title: string, line: Value, href: string, action: string, more: { body?: Value; stamp?: Value } = {}) =>
  recordRow({
    title,
    line,
    actions: linkButton(href, action, { small: true }),
    attributes: html`data-key="${href} ${title}"`,
    ...more,
  });

/* ---- Attention ---- */

const affected = ({ id, count }: SystemFailure): string => {
  // Null means that nobody counted, which is not the same as zero: 0 goes on to `counted` and is
  // shown as a number. After that the id's prefix picks the unit, so `import:a` with 4 reads "4
  // source issues / counts may overlap", and other ids count delivery records.
  if (count === null) return 'affected count unknown';
  return id.startsWith('import:')
    ? `${counted(count, 'source issue')} / counts may overlap`
    : counted(count, 'delivery record');
};

/**
 * Puts the age, the affected count, the owner and the last complete run into one hint under the
 * examples. Without examples the list element is left out, so no empty list is drawn.
 */
const failureRow = (failure: SystemFailure): Markup => {
  const { title, details, examples, ageSeconds, owner, lastComplete, href, action } = failure;
  const statusText = `${staffAge(ageSeconds)} since recorded attempt / ${affected(failure)} / ${owner} · Last complete ${when(lastComplete)}`;
  const listed = examples.map(({ record, consequence }) => html`<li>${record} / ${consequence}</li>`);
  return row(title, details, href, action, {
    body: html`${listed.length > 0 && html`<ul class="staff-examples">${listed}</ul>`}${hint(statusText)}`,
  });
};

/**
 * Failures come before urgent cases, each group in the order it arrived. Historical failures are
 * dropped before the rows are built, so they count neither for the title nor for
 * `data-has-attention`.
 */
const attention = ({ system, urgent, urgentTotal }: DeskOverview): Markup => {
  const rows = [
    ...system.items.filter(({ historical }) => !historical).map(failureRow),
    ...urgent.map(({ title, ageSeconds, owner, href, action }) =>
      row(title, html`${asWait(staffAge(ageSeconds), ageSeconds)} / ${ownerName(owner)}`, href, action),
    ),
  ];
  // The title follows the rows drawn, not `urgentTotal`, and also names the section for screen
  // readers.
  const title = rows.length ? 'Needs action' : 'No recorded urgent alerts';
  // The rows are not cut here. The 10 in the hint is fixed text, so it is right only while the
  // snapshot carries ten urgent cases at most. With ten cases and a total of 14 the reader sees
  // "Showing 10 of 14" and a link to the rest.
  return html`<section class="panel stack staff-attention" aria-label="${title}" data-has-attention="${String(rows.length > 0)}">
    <div><p class="eyebrow">Current attention</p>${sectionHead(title, { line: system.notice || 'Only your authorized work appears here.' })}</div>
    ${recordList(rows, { empty: 'No urgent alerts in your area.' })}
    ${urgentTotal > 10 && hint(html`Showing 10 of ${urgentTotal} authorized urgent/overdue cases. <a href="#/work/cases">Open all cases</a>`)}
  </section>`;
};

/* ---- Queues and shows ---- */

const queueCard = ({ key, title, count, unread, oldest, ageBasis, assigned, unassigned, next }: DeskQueue): Markup => {
  // The oldest item decides which lines appear: with one, its age, owner and the assignment
  // counts; without one, a plain sentence. The lane's clear mark below comes from `count` instead,
  // so the snapshot must keep the two in step.
  const lines = oldest
    ? html`<p class="staff-oldest">${staffAge(oldest.ageSeconds)} · ${oldest.name}${oldest.type && ` / ${oldest.type}`}</p>
      <p>${ageBasis} ${when(oldest.received)}</p>
      <p>Owner: ${ownerName(oldest.owner)}</p>
      <p>${assigned} assigned / ${unassigned} without a recorded reviewer</p>`
    : html`<p class="staff-oldest">No current open items in this queue.</p>
      <p>Owner: not applicable</p>`;
  // `data-clear` is written as the text "true" or "false", since a styling rule or query needs a
  // value to match. The number of new messages belongs to the inbox alone.
  return html`<article class="panel staff-lane" data-key="${key}" data-review-lane="${key}" data-clear="${String(!count)}">
    <h3>${title}</h3>
    <p class="staff-lane-count"><b>${count}</b> open${key === 'inbox' && ` / ${unread} new`}</p>
    <div class="staff-lane-lines">${lines}</div>
    ${linkButton(next.href, next.label, { small: true })}
  </article>`;
};

/**
 * Sorts a copy, because the snapshot's list is read-only and is still used. The key is 0 for a
 * queue with work and 1 for a clear one, and sorting is stable, so the given order holds within
 * both groups: counts a 0, b 3, c 1 become b, c, a. The size of a count plays no part.
 */
const reviewWork = (queues: readonly DeskQueue[]): Markup =>
  section(
    'Review work',
    queues.length
      ? html`<div class="staff-lanes">${[...queues].sort((a, b) => Number(!a.count) - Number(!b.count)).map(queueCard)}</div>`
      : emptyLine('No review queues are granted to this role. Use your operations below.'),
    { line: 'Open items, oldest first. New-message badges count unread items separately.' },
  );

/**
 * A missing time or venue is named as such instead of leaving a gap. In the second line a
 * published show yields `false` for its last part, and the filter drops it, so no slash is left
 * dangling.
 */
const showRow = ({ title, time, timeZone, venue, status, published, owner, href, action }: ShowToday): Markup =>
  row(
    title,
    [
      `${time || 'Time not recorded'} / ${eventLocalTimeLabel(timeZone)}`,
      [venue || 'Venue not recorded', codeWords(status), !published && 'unpublished'].filter(Boolean).join(' / '),
      `Production owner: ${ownerName(owner)}`,
    ],
    href,
    action,
  );

/**
 * As with urgent cases, the 20 is fixed text and the rows are not cut here. At a total of 21 the
 * hint appears; at 20 it does not. Its link depends on the scope: the global desk goes to
 * `#/work/today`, a narrower one to `#/admin/door`.
 */
const today = ({ today: shows, todayTotal, scope }: DeskOverview): Markup =>
  section(
    'Today’s operations',
    [
      recordList(shows.map(showRow), { empty: 'No shows fall on today in your granted event scope.' }),
      todayTotal > 20 &&
        hint(
          html`Showing 20 of ${todayTotal} relevant shows. <a href="${scope.global ? '#/work/today' : '#/admin/door'}">Open all today’s operations</a>`,
        ),
    ],
    { line: 'Each show uses its recorded time zone.' },
  );

/* ---- For the whole desk ---- */

const administration = fold(
  'Administration & release tools',
  actions([
    linkButton('#/admin/release', 'Release checks'),
    linkButton('#/work/cities', 'Cities & operators'),
    linkButton('#/work/measurements?tab=product', 'Product health'),
    linkButton('#/work/measurements?tab=support', 'Support & operator facts'),
  ]),
);

/**
 * Serves both check-ins and stickers, whose categories have the same two counts. For 2 and 5 it
 * reads "2 explicit test / 5 other or unknown".
 */
const origins = ({ explicitTest, otherOrUnknown }: Origins): string =>
  `${explicitTest} explicit test / ${otherOrUnknown} other or unknown`;

/**
 * `accounts` and `shows` are taken out first, so `totals` here holds only the remaining fields,
 * such as the check-ins, the stickers and the notice. The labels say what is unverified, and the
 * hint names what is not known at all.
 */
const communityTotals = ({ accounts, shows, ...totals }: CommunityTotals): Markup =>
  section('Community totals', [
    figures([
      { label: 'Accounts / all non-deleted', value: accounts.total },
      { label: 'Explicit test accounts', value: accounts.explicitTest },
      { label: 'Other accounts / origin unverified', value: accounts.otherOrUnknown },
      { label: 'Active confirmed accounts', value: accounts.activeConfirmed },
      { label: 'Shows / saved public + draft listings', value: shows.total },
      { label: 'Shows with recorded import origin', value: shows.knownImported },
      { label: 'Other shows / origin unknown', value: shows.otherOrUnknown },
      {
        label: 'Active verified member check-ins',
        value: totals.verifiedCheckins,
        line: origins(totals.checkinCategories),
      },
      { label: 'Earned sticker records', value: totals.earnedStickers, line: origins(totals.stickerCategories) },
    ]),
    hint(html`Imported accounts: unknown. Test-show origin: not recorded.<br>${totals.notice}`),
  ]);

/**
 * Switched-off imports take precedence over the saved state, which is then not shown. The
 * `affected` taken from the record is a plain value and hides the function of the same name above,
 * so that function cannot be called in here.
 */
const connectionRow = ({
  provider,
  importsOff,
  state,
  affected,
  conflicts,
  impact,
  lastComplete,
  href,
}: SavedConnection) =>
  row(
    provider,
    html`${importsOff ? stamp('disabled', 'Show imports off') : stamp(state)} / ${affected} affected / ${conflicts} conflicts<br>${impact} · Last complete ${when(lastComplete)}`,
    href,
    'Open Integration Health',
  );

/**
 * Called only with at least one connection, so the list gets no text for the empty case.
 */
const diagnostics = (connections: readonly SavedConnection[]): Markup =>
  fold('Technical diagnostics / saved connection states', recordList(connections.map(connectionRow)), {
    attributes: html`data-staff-persistent`,
  });
