/** The list of video work, and the form that starts a project. */

import { path } from '../../kit/answers.ts';
import { choiceField, input, longChoice, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  badge,
  cards,
  cluster,
  emptyLine,
  facts,
  fieldset,
  fold,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  wide,
} from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { empty } from '../../kit/small-markup.ts';
import { capitalised } from '../../kit/words.ts';
import type { VideoSource, VideoVersion, VideoWorkList, VideoWorkRow } from '../../records/video-work-records.ts';
import { dayOf, memberChoices, moreLink, neededLine, passage, personField, showChoices } from '../shared/media-desk.ts';
import { videoTypes } from '../shared/video-terms.ts';
import { deviceTime, form, frame, home, search } from './video-desk.ts';

/**
 * The keys are the values sent as `status`, and the order here is the order of the options. The
 * first entry stands for no stage filter.
 */
const stages = Object.entries({
  '': 'All visible',
  rights_pending: 'Rights pending',
  edit_due: 'Edit due',
  review_pending: 'Review pending',
  approved: 'Approved',
  scheduled: 'Scheduled',
  published: 'Published',
});

/**
 * Draws one project as a panel whose title links to the project and carries the list's hash along
 * for the way back.
 */
const projectCard = (hash: string, row: VideoWorkRow): Markup => {
  const { id, title, type, event, due, status, capture, edit, publish } = row;
  // A project may wait for several things at once, beside its main status. The Set below drops
  // repeats: with status `edit_due`, and `rightsPending` and `editDue` both true, it holds
  // `edit_due`, `rights_pending` and `false`. The `false` draws nothing, so two badges remain, not
  // three.
  const waits = [
    row.rightsPending && 'rights_pending',
    row.reviewPending && 'review_pending',
    row.editDue && 'edit_due',
  ];
  return panel(
    html`<a href="${withReturn(path`#/work/video/${id}`, hash)}">${title}</a>`,
    [
      hint(`Due ${dayOf(due)}`),
      cluster([...new Set([status, ...waits])].map((stage) => stage && badge(stage))),
      facts(
        Object.entries({ Capture: capture, Edit: edit, Publish: publish }).map(([role, one]) => [
          role,
          one?.name ?? 'Unassigned',
        ]),
      ),
    ],
    { line: `${capitalised(type)} · ${event?.title ?? 'Artist project'}` },
  );
};

/** Items of several projects may have the same name, so `line` names the project. */
const ownItem = (
  item: 'source' | 'version',
  { id, revision }: VideoSource | VideoVersion,
  title: string,
  line: Value[],
  isWithdrawn: boolean,
) =>
  recordRow({
    title,
    line,
    stamp: badge(isWithdrawn ? 'withdrawn' : 'submitted'),
    actions: form('withdraw', '', 'Withdraw my use permission', {
      to: path`/${item}/${id}`,
      hidden: { action: 'withdraw', revision },
      quiet: true,
      question:
        'Withdraw your permission? Dependent public releases will disappear from K.X. The externally hosted file is not deleted.',
    }),
  });

/**
 * Builds the whole list page from one answer of the API, while the state of the filters comes from
 * the hash. Projects and the visitor's own submissions are paged apart, by `offset` and
 * `contributionOffset`.
 */
export const listPage = (
  { items, next, create, ownSources, ownVersions, contributionNext }: VideoWorkList,
  hash: string,
): Markup => {
  // An address may name the event as `show` or as `eventId`: `?show=7` gives an `eventId` of 7,
  // and `eventId` wins when both are there. `contributionOffset` has no default, because its
  // absence is what keeps the fold of own submissions closed further down.
  const { q = '', status = '', show = '', eventId = show, contributionOffset } = Object.fromEntries(queryOf(hash));
  // Search words and stage count as a filter, the event does not. This decides whether the filter
  // fold starts open and which message an empty list shows.
  const isFiltered = Boolean(q || status);
  const projects = input('q', 'Search projects', q, 'search');
  const stage = selectField('status', 'Show', stages, status);
  // Hands the event on to the form for a new project, where `createPage` reads it from the hash to
  // preselect the show. Without an event the plain address is used.
  const ways = [{ href: `${home}/new${eventId && path`?eventId=${eventId}`}`, label: 'Create video work' }];
  const none = empty(
    isFiltered ? 'No matching video work' : 'No video work assigned yet',
    'Offers and productions appear here when assigned.',
    linkButton('#/work/availability', 'Set work availability'),
  );
  // Sources come first, then versions. The two record a withdrawal differently, a source with the
  // flag `withdrawn` and a version with the status `withdrawn`, so each is reduced to one boolean
  // for `ownItem`.
  const own = [
    ...ownSources.map((one) => {
      const { title, credit, uses, withdrawn } = one.data;
      return ownItem('source', one, title, [credit, uses.map(spaced).join(', ')], withdrawn);
    }),
    ...ownVersions.map((one) => {
      const { number, note, submittedAt, status } = one.data;
      return ownItem(
        'version',
        one,
        `Review version ${number}`,
        [deviceTime(submittedAt), note],
        status === 'withdrawn',
      );
    }),
  ];
  // Entries that come out as `false` draw nothing, so the fold of own submissions is missing when
  // there are none. Following its link to more submissions puts `contributionOffset` into the
  // address, and the fold then starts open instead of hiding the rows just asked for.
  const body = [
    fold('Search & status filters', search(projects, 'Apply filters', eventId, stage), {
      open: isFiltered,
    }),
    items.length ? cards(items.map((row) => projectCard(hash, row))) : none,
    moreLink(hash, 'offset', next, 'More video work'),
    own.length > 0 &&
      fold(
        'Your submitted items / withdraw use',
        [
          hint(
            'Keep access to your own submissions even if a project is reassigned. Withdrawing use removes dependent public releases from K.X.',
          ),
          recordList(own),
          moreLink(hash, 'contributionOffset', contributionNext, 'More of your submissions'),
        ],
        { open: contributionOffset !== undefined },
      ),
  ];
  // `create` decides whether the link to the new form is offered, and `createPage` tests the same
  // flag again.
  return frame(hash, 'K.X TV work', body, create ? { tools: { label: 'Video tools', ways } } : {});
};

export const createPage = (hash: string, { create, shows, artists, people, publishers }: VideoWorkList): Markup => {
  // The address can be opened without the link on the list page, so the permission has to be
  // tested here too.
  if (!create)
    return frame(hash, 'New video work', emptyLine('Show editing or content coordination access is required.'));
  // Five of the owners and contacts are picked from `people`. The publish owner is picked from
  // `publishers` instead, as that role needs the content permission.
  const member = (name: string, label: string) => personField(name, label, memberChoices(people));
  const day = (name: string, label: string) => input(name, label, '', 'date', html`required`);
  // `choiceField` takes objects with `value` and `label`, unlike the select fields below, which
  // take pairs.
  const pages = artists.map(({ id, name }) => ({ value: id, label: name }));
  // The field names are the keys of the body that is sent. The `create` rule in `videoForms`
  // relies on three of them: `artistIds` is read as a list, while `start` and `end` are typed as
  // free text and converted together.
  const fields = formGrid([
    neededLine('title', 'Project title', 160),
    selectField(
      'type',
      'Task type',
      videoTypes.map((type) => [type, capitalised(type)] as const),
    ),
    longChoice(
      'eventId',
      'Related show',
      [['', 'Artist-only project'], ...showChoices(shows)],
      queryOf(hash).get('eventId') ?? '',
    ),
    wide(
      fieldset('Related artist pages', choiceField('artistIds', 'Choose related artist pages', pages, { bulk: true })),
    ),
    member('captureId', 'Capture owner'),
    member('editId', 'Edit owner'),
    member('reviewerId', 'Reviewer · access only to this project'),
    personField(
      'publishId',
      'Publish owner · needs content permission',
      publishers.map(({ id, name }) => [id, name] as const),
    ),
    member('contactId', 'Project contact'),
    day('captureDate', 'Capture date'),
    neededLine('start', 'Capture starts · e.g. 6 PM', 20),
    neededLine('end', 'Capture ends · e.g. 10 PM', 20),
    day('due', 'Edit deadline'),
    neededLine('formats', 'Formats / aspect ratios', 1000),
    neededLine('duration', 'Target duration', 300),
    passage('equipment', 'Equipment responsibility', '', 1500),
    passage('audio', 'Audio capture / source requirements', '', 1500),
    passage('instructions', 'Capture and edit instructions', '', 3000),
    passage('capturePay', 'Capture compensation or agreed benefit', '', 1000),
    passage('editPay', 'Editing compensation or agreed benefit', '', 1000),
  ]);
  const body = [fields, hint('Choose which work to offer: capture or editing.')];
  const offers = form('create', body, 'Send capture / edit offers', { to: '/create', long: true });
  return frame(hash, 'Create video work', offers, { width: 'form' });
};
