/** The ledger as a list: the member's own, or everybody's for a reviewer. */

import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { longList } from '../../kit/parts/long-list.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  button,
  filterBar,
  fold,
  foldList,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
} from '../../kit/parts.ts';
import type { Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { capitalised } from '../../kit/words.ts';
import type { ParticipationList, ParticipationRow } from '../../records/participation-records.ts';
import { below, evidenceTypes, frame, type Place, personLabel, personPicker, showPicker, when } from './page-parts.ts';

const choices = (all: string, keys: string[]): [string, string][] => [
  ['', all],
  ...keys.map((key): [string, string] => [key, capitalised(key)]),
];
const types = choices('All types', ['saved', 'going', ...evidenceTypes.map(([type]) => type)]);
const statuses = choices('All states', ['active', 'accepted', 'pending', 'needs_review', 'reversed', 'rejected']);

const filters = ({ staff }: Place, { options }: ParticipationList, query: URLSearchParams): Markup => {
  const asked = (name: string) => query.get(name) ?? '';
  const narrowing = [
    selectField('type', 'Type', types, asked('type')),
    selectField('status', 'Status', statuses, asked('status')),
    staff && [
      showPicker('Show', options.events, asked('eventId')),
      personPicker('memberId', 'Member', options.people, asked('memberId')),
    ],
    button('Apply filters', { submit: true }),
  ];
  const bar = filterBar({
    search: input('q', 'Search shows or evidence', asked('q'), 'search'),
    filters: narrowing,
    attributes: html`data-participation-form="filter" data-key="participation-filter"`,
  });
  return fold('Search & filters', bar, { open: query.size > 0 });
};

const kinds = ['Entry', 'Contributions', 'Memories', 'Purchases', 'Plans'] as const;

/** Every other type is a contribution. */
const kindOf: Record<string, (typeof kinds)[number]> = {
  verified_entry: 'Entry',
  self_reported: 'Memories',
  ticket_purchased: 'Purchases',
  ticket_order: 'Purchases',
  saved: 'Plans',
  going: 'Plans',
};

interface Shown {
  searched: boolean;
  /** All of it happened at one show, so that the people tell the records apart. */
  atOneShow: boolean;
  /** There are no further pages, so that what stands here can be counted. */
  whole: boolean;
}

/** The different records, each kind in a fold. Open is the first of them, what waits or has changed, and whatever was searched for. */
const ledger = (place: Place, items: ParticipationRow[], { searched, atOneShow, whole }: Shown): Markup => {
  const held = kinds
    .map((kind) => ({ kind, records: items.filter(({ type }) => (kindOf[type] ?? 'Contributions') === kind) }))
    .filter(({ records }) => records.length > 0);
  const waits = ({ unread, status }: ParticipationRow) => unread || status === 'pending' || status === 'needs_review';
  const rows = (records: ParticipationRow[], className = '') =>
    recordList(
      records.map((record) => row(place, record, atOneShow)),
      { className: `whole-rows ${className}` },
    );
  /** Whoever searches wants to see all that was found. */
  const latest = (records: ParticipationRow[], className = '') =>
    searched
      ? rows(records, className)
      : longList(rows(records, `first-five ${className}`), records.length, whole ? undefined : 'Show more');
  const kindFold = ({ kind, records }: (typeof held)[number]) => {
    const { usual = [], other = [] } = Object.groupBy(records, (record) => (isUsual(record) ? 'usual' : 'other'));
    const areMixed = usual.length > 0 && other.length > 0;
    return fold(
      whole ? `${kind} · ${records.length}` : kind,
      areMixed
        ? html`<h3 class="participation-group">Needs a look</h3>${rows(other)}
          <h3 class="participation-group">Accepted</h3>${latest(usual, 'accepted-entries')}`
        : latest(records),
      { open: searched || kind === held[0]?.kind || records.some(waits) },
    );
  };
  const evidence = held.filter(({ kind }) => kind !== 'Plans');
  const plans = held.filter(({ kind }) => kind === 'Plans');
  return html`${evidence.length > 0 && section('Private evidence', foldList(evidence.map(kindFold)))}
    ${foldList(plans.map(kindFold))}`;
};

/** Most records are entries that nobody has to look at again. */
const isUsual = ({ type, status, unread }: ParticipationRow): boolean =>
  type === 'verified_entry' && status === 'accepted' && !unread;

const row = (place: Place, record: ParticipationRow, atOneShow: boolean): Markup => {
  const { id, type, event, eventId = '', person, visibility = 'only_you' } = record;
  const isPlan = type === 'saved' || type === 'going';
  const showPage = event ? path`#/event/${eventId}` : '#/saved';
  const href = isPlan ? showPage : below(place, id);
  const audience = visibility === 'only_you' ? 'Only u' : spaced(visibility);
  const show = event?.title || record.projectTitle || (isPlan ? 'Show no longer available' : 'Historical memory');
  const who = person ? personLabel(person) : place.staff && record.anonymous && 'No member identity linked';
  const [title, other] = atOneShow && who ? [who, show] : [show, who];
  const kind = html`<b class="participation-kind">${spaced(type)}</b>`;
  // The fold of entries has already said what they are.
  const line =
    type === 'verified_entry'
      ? [html`<span class="sr-only">${kind} · </span>${other || record.sourceLabel}`, other && record.sourceLabel]
      : [kind, other, record.sourceLabel, isPlan && audience];
  return recordRow({
    className: isUsual(record) ? 'usual-entry' : '',
    attributes: html`data-id="${id}"`,
    title,
    href,
    state: record.unread && 'unread',
    line,
    due: event ? when(event.date, event.timeZone) : 'Show date not recorded',
    stamp: html`${record.unread && html`<span class="sr-only">Updated </span>`}${judgedStamp(record.status)}`,
    actions: linkButton(href, isPlan ? 'Open show' : 'View evidence', { small: true }),
  });
};

const links = ({ staff, home }: Place, { canImport, options }: ParticipationList, show: string | null) =>
  staff
    ? [
        linkButton('#/participation', 'Your private participation'),
        canImport && linkButton(`${home}/import`, 'Review a Ticket Tailor export'),
        show && linkButton(home + path`/entry?eventId=${show}`, 'Record an actual admission', { kind: 'primary' }),
      ]
    : [
        options.staff && linkButton('#/work/participation', 'Review participation'),
        linkButton(`${home}/report`, 'Add a memory or contribution', { kind: 'primary' }),
      ];

export const listPage = (
  at: Place,
  list: ParticipationList,
  { hash, query }: Pick<Visit, 'hash' | 'query'>,
): Markup => {
  const place = { ...at, from: hash };
  const { staff, home } = place;
  const { pendingCorrections, admissionSummary: summary, items, next } = list;
  const onward = new URLSearchParams(query);
  onward.set('offset', String(next));
  const head = {
    title: staff ? 'Participation evidence' : 'Your Participation',
    back: staff ? { href: '#/work/today', label: 'Back to Work' } : { href: '#/me', label: 'Back to Your Profile' },
    line: !staff && 'Your private records.',
    ...(!staff && { eyebrow: '' }),
    actions: links(place, list, query.get('eventId')),
    full: true,
  };
  return frame(place, head, [
    filters(place, list, query),
    list.olderHistoryRemaining &&
      note('info', 'Older participation history is still loading. ', {
        actions: button('Load older history', { small: true, action: 'page-retry' }),
      }),
    pendingCorrections.length > 0 &&
      section(
        'Corrections awaiting review',
        recordList(
          pendingCorrections.map(({ id, title }) =>
            recordRow({ title, href: below(place, 'review', id), stamp: stamp('pending') }),
          ),
          { className: 'titled-rows' },
        ),
      ),
    summary &&
      panel(`Recorded admissions · ${summary.total}`, [
        html`<p>${summary.memberAdmissions} members · ${summary.anonymousAdmissions} anonymous/unmatched</p>`,
        hint(summary.label),
      ]),
    items.length
      ? ledger(place, items, {
          searched: query.size > 0,
          atOneShow: Boolean(query.get('eventId')),
          whole: next === null && !Number(query.get('offset')),
        })
      : empty(
          query.size ? 'No matching participation' : 'No participation records yet',
          staff
            ? 'Choose a show or remove filters. Records appear after an actual report or confirmed admission.'
            : 'Save a show, add a private memory, or submit contribution evidence. A purchase alone will never become attendance.',
          query.size ? linkButton(home, 'Clear filters') : undefined,
        ),
    next !== null &&
      html`<nav class="pager" aria-label="Pages">${linkButton(`${home}?${onward}`, 'More records')}</nav>`,
    hint(
      'Plans, purchases, memories, entry and contributions are different records. Only confirmed entry counts toward attendance.',
    ),
  ]);
};
