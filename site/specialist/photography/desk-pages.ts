/** The list of photo assignments, a show's access list, and a photographer's preferences. */

import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import { saidOnce } from '../../kit/parts/said-once.ts';
import {
  actions,
  asTyped,
  badge,
  cards,
  dotted,
  emptyLine,
  fieldset,
  fold,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { empty } from '../../kit/small-markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { PhotoAccessList, PhotographerProfileView, PhotographyList } from '../../records/photography-records.ts';
import { dayOf, moreLink, passage } from '../shared/media-desk.ts';
import { form, frame, home, search } from './photo-desk.ts';

/** An assignment without a name of its own. */
const anyCoverage = 'Photo coverage';

export const listPage = (view: PhotographyList, hash: string): Markup => {
  const { items, next, shows, qualified, accessShows, voluntary } = view;
  const { q = '', eventId = '' } = Object.fromEntries(queryOf(hash));
  const ofShow = eventId && path`?eventId=${eventId}`;
  const tools = [
    shows.length > 0 && { href: `${home}/new${ofShow}`, label: 'Offer photo coverage' },
    qualified && { href: `${home}/voluntary${ofShow}`, label: 'Submit voluntary show photos' },
    qualified && { href: `${home}/profile`, label: 'Photography preferences' },
    { href: withReturn('#/media', hash), label: 'Upload / edit photos in Media library' },
  ].filter((tool) => tool !== false);
  const row = (item: (typeof items)[number], name: Value) => {
    const { id, event, owner, status, access, due } = item;
    const accessWords = `Access: ${spaced(access)}`;
    return recordRow({
      title: html`<a href="${withReturn(path`#/work/photography/${id}`, hash)}">${dotted(event.title, name)}</a>`,
      line: factColumns(
        [15, 7.5, 8.5, 11],
        [
          `${dayOf(event.date)} / ${event.venue}`,
          owner?.name ?? 'Unavailable photographer',
          // Nobody waits for the access to work that is over.
          isFinishedTask(item) ? accessWords : toned(toneOf(access), accessWords),
          due ? html`<span class="phone-sr-only">Delivery </span>due ${dayOf(due)}` : 'No due date',
        ],
      ),
      stamp: badge(status),
    });
  };
  const assignments = (title: string, some: typeof items) => {
    const { common, own, unless } = saidOnce(some.map((one) => [one.title || anyCoverage]));
    const rows = some.map((one, at) => row(one, own[at]));
    return (
      some.length > 0 &&
      section(title, recordList(rows, { className: 'titled-rows in-columns media-rows' }), {
        // The page itself says as much.
        line: common.some((name) => name !== anyCoverage) && [unless, ' ', common],
      })
    );
  };
  const none = empty(
    q ? 'No matching assignments' : 'No photography assignments yet',
    'Your offers and assigned show work will appear here.',
    actions([
      linkButton('#/work/home', 'Check photo planning in My Work'),
      linkButton('#/work/opportunities', 'Browse open work'),
    ]),
  );
  const lists = accessShows.map(({ id, title, date }) =>
    recordRow({
      title: `${title} · ${dayOf(date)}`,
      href: withReturn(path`#/work/photography/access?eventId=${id}`, hash),
    }),
  );
  const isWaiting = ({ status }: (typeof voluntary)[number]) =>
    status === 'submitted' || status === 'changes_requested';
  const waitingFirst = [...voluntary].sort((a, b) => Number(isWaiting(b)) - Number(isWaiting(a)));
  const batches = waitingFirst.map(({ id, title, version, status }) =>
    recordRow({
      title,
      line: `batch ${version}`,
      href: withReturn(path`#/work/photography/batch/${id}`, hash),
      stamp: badge(status),
    }),
  );
  const body = [
    (items.length > 0 || q) &&
      fold('Search assignments', search(input('q', 'Search assignments', q, 'search'), 'Search', eventId), {
        open: Boolean(q),
      }),
    assignments(
      'Active assignments',
      items.filter((one) => !isFinishedTask(one)),
    ),
    assignments('Assignment history', items.filter(isFinishedTask)),
    !items.length && none,
    moreLink(hash, 'offset', next, 'More assignments'),
    lists.length > 0 && fold('Show photo access lists', recordList(lists, { className: 'titled-rows' })),
    batches.length > 0 && section('Submitted batches', recordList(batches, { className: 'titled-rows in-columns' })),
  ];
  return frame(hash, 'Photography', body, { tools: { label: 'Photography tools', ways: tools } });
};

export const accessPage = (hash: string, { event, passes }: PhotoAccessList): Markup => {
  const people = passes.map(({ person, start, end, area, restrictions }) =>
    panel(
      person?.name ?? 'Unavailable account',
      [
        html`<p>${clockText(start)} → ${clockText(end)}</p><p><strong>${area}</strong></p>`,
        restrictions && asTyped(restrictions),
      ],
      { line: person && `@${person.username}` },
    ),
  );
  return frame(hash, `${event.title}\u00a0· photo access`, [
    html`<p>Valid for ${dayOf(event.date)} only. Check identity and the current access area. This list does not record attendance.</p>`,
    people.length ? cards(people) : emptyLine('No current confirmed photo access.'),
  ]);
};

const availabilities = {
  not_set: 'Not set',
  available: 'Available',
  limited: 'Limited availability',
  unavailable: 'Unavailable',
};
const bookings = {
  contact_links: 'Use my existing contact / booking links',
  not_accepting: 'Not accepting booking inquiries',
};

export const profilePage = (hash: string, { profile, scenes, galleries }: PhotographerProfileView): Markup => {
  const boxes = galleries.map(
    ({ id, title }) =>
      html`<label class="checkbox-line"><input type="checkbox" name="galleryIds" value="${id}" ${profile.galleryIds.includes(id) && html`checked`}>${title}</label>`,
  );
  const fields = [
    formGrid([
      passage('style', 'Photography style / genres and approach', profile.style, 1200),
      input('credit', 'Preferred creator credit', profile.credit, 'text', html`maxlength="150"`),
      selectField(
        'sceneId',
        'Scene',
        [['', 'Not selected'], ...scenes.map(({ id, name }) => [id, name] as const)],
        profile.sceneId,
      ),
      selectField('availability', 'Availability', Object.entries(availabilities), profile.availability),
      selectField('booking', 'Booking preference', Object.entries(bookings), profile.booking),
    ]),
    fieldset(
      'Selected public galleries · up to 8',
      boxes.length ? boxes : hint('No public gallery has your photos yet.'),
    ),
    hint(
      'These preferences appear with your visible photographer profile. Availability is advisory; it does not confirm work or grant show access.',
    ),
  ];
  const preferences = form('profile', fields, 'Save photography preferences', {
    hidden: { revision: profile.revision },
    long: true,
  });
  return frame(hash, 'Your photography profile', preferences, { width: 'form' });
};
