/** The list of participation records: the member's own, or everybody's for a reviewer. */

import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  button,
  filterBar,
  fold,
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
import { badges } from './record-pages.ts';

/**
 * Draws one page for two audiences, with place.staff choosing the title, the links and the extra
 * filters. The address query runs through all of it: it refills the filters, prepares the link for
 * recording an admission, is carried on by the pager and picks the heading of an empty list. The
 * page's own hash is put into the place first, so that record links built by row lead back to the
 * same filtered list. No filtering or counting of records happens here; the items are shown as
 * they come.
 */
const choices = (all: string, keys: string[]): [string, string][] => [
  ['', all],
  ...keys.map((key): [string, string] => [key, capitalised(key)]),
];
/**
 * Saved and going are added by hand because evidenceTypes does not hold them: they are plans, not
 * evidence. The labels of evidenceTypes are dropped in favour of the capitalised keys.
 */
const types = choices('All types', ['saved', 'going', ...evidenceTypes.map(([type]) => type)]);
const statuses = choices('All states', ['active', 'accepted', 'pending', 'needs_review', 'reversed', 'rejected']);

const filters = ({ staff }: Place, { options }: ParticipationList, query: URLSearchParams): Markup => {
  // An absent parameter reads as '', which is the value of the blank choice in the selects.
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
  // Any parameter opens the fold, an offset alone included, so the filters are also in view on
  // later pages of the list.
  return fold('Search & filters', bar, { open: `${query}` !== '' });
};

const row = (place: Place, record: ParticipationRow): Markup => {
  // A record without a visibility is treated as only_you, the narrowest label.
  const { id, type, event, eventId = '', person, visibility = 'only_you' } = record;
  const isPlan = type === 'saved' || type === 'going';
  // Plans link to their show, since they have no evidence page here. If the show is gone, the link
  // falls back to the saved list. Other types go to their record below the list, with the way back
  // included.
  const showPage = event ? path`#/event/${eventId}` : '#/saved';
  const href = isPlan ? showPage : below(place, id);
  // This label is used for plans alone. Other types read 'Private evidence', whatever their
  // visibility field holds.
  const audience = visibility === 'only_you' ? 'Only u' : capitalised(visibility);
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: event?.title || record.projectTitle || (isPlan ? 'Show no longer available' : 'Historical memory'),
    href,
    state: record.unread && 'unread',
    line: [
      html`<b>${capitalised(type)}</b>`,
      record.sourceLabel,
      event ? when(event.date, event.timeZone) : 'Show date not recorded',
      isPlan ? audience : 'Private evidence',
      person ? personLabel(person) : place.staff && record.anonymous && 'No member identity linked',
    ],
    stamp: badges(record),
    actions: linkButton(href, isPlan ? 'Open show' : 'View evidence', { small: true }),
  });
};

/**
 * The link for recording an admission appears when the list is filtered by a show, and hands that
 * show's id on to the entry form.
 */
const links = ({ staff, home }: Place, { canImport, options }: ParticipationList, show: string | null) =>
  staff
    ? [
        linkButton('#/participation', 'Your private participation'),
        canImport && linkButton(`${home}/import`, 'Review a Ticket Tailor export'),
        show && linkButton(home + path`/entry?eventId=${show}`, 'Record an actual admission', { kind: 'primary' }),
      ]
    : [
        linkButton(`${home}/report`, 'Add a memory or contribution', { kind: 'primary' }),
        options.staff && linkButton('#/work/participation', 'Review participation'),
      ];

export const listPage = (
  at: Place,
  list: ParticipationList,
  { hash, query }: Pick<Visit, 'hash' | 'query'>,
): Markup => {
  // Replaces the way back that was read from the address with this page's own address, filters
  // included. Without it, a record opened from a filtered list would return to some earlier place.
  const place = { ...at, from: hash };
  const { staff, home } = place;
  const { pendingCorrections, admissionSummary: summary, items, next } = list;
  // Works on a copy, so the query that fills the filters below stays as it was.
  const onward = new URLSearchParams(query);
  // set replaces an earlier offset and keeps the filters: status=pending with a next of 50 gives
  // status=pending&offset=50. If next is null this holds the text 'null', but the pager that would
  // use it is then not drawn.
  onward.set('offset', String(next));
  const head = {
    title: staff ? 'Participation evidence' : 'Your Participation',
    back: staff ? { href: '#/work/today', label: 'Back to Work' } : { href: '#/me', label: 'Back to Your Profile' },
    line: 'Plans, purchases, memories, entry and contributions are different records. Only confirmed entry counts toward attendance.',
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
        ),
      ),
    summary &&
      panel(`Recorded admissions · ${summary.total}`, [
        html`<p>${summary.memberAdmissions} members · ${summary.anonymousAdmissions} anonymous/unmatched</p>`,
        hint(summary.label),
      ]),
    items.length
      ? recordList(items.map((record) => row(place, record)))
      : empty(
          `${query}` ? 'No matching participation' : 'No participation records yet',
          staff
            ? 'Choose a show or remove filters. Records appear after an actual report or confirmed admission.'
            : 'Save a show, add a private memory, or submit contribution evidence. A purchase alone will never become attendance.',
        ),
    next !== null &&
      html`<nav class="pager" aria-label="Pages">${linkButton(`${home}?${onward}`, 'More records')}</nav>`,
  ]);
};
