/** What needs the staff's attention within their scope, as one page. */

import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { unbroken } from '../../kit/parts/parted.ts';
import {
  actions,
  emptyLine,
  facts,
  fold,
  foldList,
  hint,
  linkButton,
  type Row,
  recordList,
  recordRow,
  section,
  sectionHead,
  stamp,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type {
  CommunityTotals,
  DeskOverview,
  DeskQueue,
  Origins,
  SavedConnection,
  ShowToday,
  SystemFailure,
} from '../../records/staff-records.ts';
import { asWait, otherClock, ownerName, pacificTime, staffAge } from '../shared/staff-words.ts';

export const dashboardContent = (desk: DeskOverview): Markup => {
  const { scope, totals, system } = desk;
  return html`${attention(desk)}${reviewWork(desk.queues)}${today(desk)}
    ${foldList([scope.global && administration, totals && communityTotals(totals), diagnostics(system)])}
    <footer>${hint(`Updated ${pacificTime(desk.generatedAt)} · ${scope.label}`)}</footer>`;
};

const row = (title: string, line: Value, href: string, action: string, more: Partial<Row> = {}) =>
  recordRow({
    title,
    line,
    actions: linkButton(href, action, { small: true }),
    attributes: html`data-key="${href} ${title}"`,
    ...more,
  });

/* ---- Attention ---- */

const wait = (ageSeconds: number | null): Value => asWait(staffAge(ageSeconds), ageSeconds);

const currentFailures = ({ items }: DeskOverview['system']): SystemFailure[] =>
  items.filter(({ historical }) => !historical);

const caseRow = ({ title, ageSeconds, owner, href, action }: DeskOverview['urgent'][number]): Markup =>
  row(title, wait(ageSeconds), href, action, {
    due: [
      html`<span class="sr-only">Owner: </span>`,
      owner?.name ? ownerName(owner) : toned('attention', ownerName(owner)),
    ],
  });

const firstCases = 5;

const attention = ({ system, urgent, urgentTotal }: DeskOverview): Markup => {
  // People in trouble come before machines.
  const rows = [
    ...urgent.slice(0, firstCases).map(caseRow),
    ...currentFailures(system).map(({ title, ageSeconds, details, href, action }) =>
      row(title, [wait(ageSeconds), details], href, action),
    ),
  ];
  const later = urgent.slice(firstCases);
  const ofAll = urgentTotal > urgent.length && ` of ${urgentTotal}`;
  const onward =
    urgentTotal > 10 &&
    hint(html`Showing 10 of ${urgentTotal} authorized urgent/overdue cases. <a href="#/work/cases">Open all cases</a>`);
  const title = rows.length ? 'Needs action' : 'No recorded urgent alerts';
  const looks = { className: 'whole-rows' };
  return html`<section class="panel stack staff-attention" aria-label="${title}" data-has-attention="${String(rows.length > 0)}">
    <div><p class="eyebrow">Current attention</p>${sectionHead(title, { line: system.notice || 'Only your authorized work appears here.' })}</div>
    <div>${recordList(rows, { empty: 'No urgent alerts in your area.', ...looks })}
    ${later.length > 0 && fold(html`${later.length} more${ofAll} urgent or overdue`, [recordList(later.map(caseRow), looks), onward], { attributes: html`data-key="later"` })}</div>
  </section>`;
};

/* ---- Queues and shows ---- */

const queueRow = ({ key, title, count, unread, oldest, next }: DeskQueue): Markup =>
  recordRow({
    title: html`<h3>${title}</h3>`,
    line: oldest ? [wait(oldest.ageSeconds), oldest.name] : 'No current open items in this queue.',
    stamp: html`<span class="staff-queue-count"><b>${count}</b> open${key === 'inbox' && unread > 0 && ` / ${unread} new`}</span>`,
    actions: linkButton(next.href, next.label, { small: true }),
    attributes: html`data-key="${key}" data-review-lane="${key}" data-clear="${String(!count)}"`,
  });

const reviewWork = (queues: readonly DeskQueue[]): Markup =>
  section(
    'Review work',
    queues.length
      ? recordList([...queues].sort((a, b) => Number(!a.count) - Number(!b.count)).map(queueRow), {
          className: 'whole-rows',
        })
      : emptyLine('No review queues are granted to this role. Use your operations below.'),
    { line: 'Open items, oldest first. New-message badges count unread items separately.' },
  );

/** What is as usual goes without saying: that it is listed, that tickets are on sale, and Morvane's own time. */
const showRow = ({ title, time, timeZone, venue, status, published, owner, href, action }: ShowToday): Markup => {
  const state = published
    ? status !== 'available' && toned(toneOf(status), capitalised(spaced(status)))
    : 'Unpublished';
  return row(
    title,
    [
      [time || 'Time not recorded', time && otherClock(timeZone)].filter(Boolean).join(' '),
      venue || 'Venue not recorded',
      state,
    ],
    href,
    action,
    { due: html`<span class="sr-only">Production owner: </span>${ownerName(owner)}` },
  );
};

const today = ({ today: shows, todayTotal, scope }: DeskOverview): Markup =>
  section(
    'Today’s operations',
    [
      recordList(shows.map(showRow), {
        className: 'whole-rows',
        empty: 'No shows fall on today in your granted event scope.',
      }),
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
    linkButton('#/records?kind=artist', 'Duplicate bands'),
    linkButton('#/work/cities', 'Cities & operators'),
    linkButton('#/work/measurements?tab=product', 'Product health'),
    linkButton('#/work/measurements?tab=support', 'Support & operator facts'),
  ]),
);

const origins = ({ explicitTest, otherOrUnknown }: Origins): string =>
  `${explicitTest} explicit test / ${otherOrUnknown} other or unknown`;

const communityTotals = ({ accounts, shows, ...totals }: CommunityTotals): Markup =>
  fold(
    html`<h2>Community totals</h2>`,
    [
      facts(
        [
          ['Accounts / all non-deleted', accounts.total],
          ['Explicit test accounts', accounts.explicitTest],
          ['Other accounts / origin unverified', accounts.otherOrUnknown],
          ['Active confirmed accounts', accounts.activeConfirmed],
          ['Shows / saved public + draft listings', shows.total],
          ['Shows with recorded import origin', shows.knownImported],
          ['Other shows / origin unknown', shows.otherOrUnknown],
          ['Active verified member check-ins', totals.verifiedCheckins, origins(totals.checkinCategories)],
          ['Earned sticker records', totals.earnedStickers, origins(totals.stickerCategories)],
        ],
        { className: 'sums form-width' },
      ),
      hint(html`Imported accounts: unknown. Test-show origin: not recorded.<br>${totals.notice}`),
    ],
    {
      line: [
        counted(accounts.total, 'account'),
        counted(shows.total, 'show'),
        counted(totals.verifiedCheckins, 'check-in'),
        `${counted(totals.earnedStickers, 'sticker')} earned`,
      ].map(unbroken),
    },
  );

const affected = ({ id, count }: SystemFailure): string => {
  if (count === null) return 'affected count unknown';
  return id.startsWith('import:')
    ? `${counted(count, 'source issue')} / counts may overlap`
    : counted(count, 'delivery record');
};

const failureRecord = (failure: SystemFailure): Markup => {
  const { title, ageSeconds, examples, owner, lastComplete, href, action } = failure;
  return row(title, [`${staffAge(ageSeconds)} since recorded attempt`, affected(failure)], href, action, {
    body: [
      examples.map(({ record, consequence }) => hint(`${record} ${consequence}`)),
      hint(`${owner} · Last complete ${pacificTime(lastComplete)}`),
    ],
  });
};

const connectionRow = (connection: SavedConnection): Markup => {
  const { provider, importsOff, state, affected, conflicts, impact, lastComplete, href } = connection;
  return row(provider, [`${affected} affected`, counted(conflicts, 'conflict')], href, 'Open Integration Health', {
    stamp: importsOff ? stamp('disabled', 'Show imports off') : stamp(state),
    body: [hint(impact), hint(`Last complete ${pacificTime(lastComplete)}`)],
  });
};

const diagnostics = (system: DeskOverview['system']): Markup => {
  const rows = [...currentFailures(system).map(failureRecord), ...system.integrations.map(connectionRow)];
  if (!rows.length) return nothing;
  return fold('Technical diagnostics / saved connection states', recordList(rows, { className: 'whole-rows' }), {
    attributes: html`data-staff-persistent`,
  });
};
