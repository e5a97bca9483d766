/** The volunteers' home, and the queue in which leads review finished tasks, releases and routes. */

import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  actions,
  cardLinks,
  cards,
  clearsForm,
  cluster,
  deskHead,
  emptyLine,
  hint,
  linkButton,
  panel,
  section,
  segmented,
  stamp,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { OpenTask, VolunteerHome, VolunteerRow } from '../../records/volunteer-records.ts';
import { personLabel } from '../../specialist/shared/desk-words.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { tag, taskFacts, volunteerSpace, whenLabel } from './volunteer-frame.ts';

/**
 * Has no query of its own, because the links below append `?` and their parameters to it.
 */
const home = '#/work/volunteer';
const streetWork = '#/work/opportunities?role=street_team';

/**
 * The common frame of assigned tasks and open opportunities. Callers decide on the tags, the body
 * and the links; the order of the parts is fixed here.
 */
const card = (tags: Value, title: string, show: string, body: Value, ways: Value): Markup =>
  html`<article class="panel volunteer-card">
    <header>${cluster(tags)}<h3>${title}</h3>${hint(show)}</header>
    <div class="stack">${body}</div>
    ${actions(ways)}
  </article>`;

/**
 * Draws a task from the reader's list or from the review queue, as `taskList` serves both.
 * Submission and credit are optional, and their parts appear only when the record has them.
 */
const taskCard = (task: VolunteerRow): Markup => {
  const { title, event, status, cancelRequestedAt, submission, credit, terms, supervisor, href } = task;
  // A requested release takes the place of the task's status tag, so the two never stand side by
  // side. The completion tag and the credit stamp are independent of that and may follow either
  // one. The time of verification is given in the time zone of the task, like its other times.
  return card(
    [
      cancelRequestedAt ? stamp('cancel_requested', 'Release requested') : tag(status),
      submission && html`<span class="hint">Completion ${tag(submission.status)}</span>`,
      credit && judgedStamp(credit.status),
    ],
    title,
    event.title,
    [
      taskFacts(terms, supervisor),
      credit && hint(`Verified by ${personLabel(credit.verifiedBy)} · ${whenLabel(credit.verifiedAt, terms)}`),
    ],
    [
      linkButton(href, 'Open task', { kind: 'primary' }),
      credit?.correctionHref &&
        linkButton(credit.correctionHref, 'Review credit / request correction', { kind: 'text' }),
    ],
  );
};

/**
 * `here` is the address of the page being drawn. It goes into the link through `withReturn`, so
 * that the opportunity can lead back to the same view and search.
 */
const openTaskCard = (task: OpenTask, here: string): Markup => {
  const { id, title, event, terms, contact, remaining, method, waitlist } = task;
  // Every method other than `claim` is worded as an application that staff review.
  const isClaim = method === 'claim';
  const label = isClaim ? 'View and claim a spot' : 'View and apply';
  // One remaining place reads "1 place open", while 0 and 2 read "0 places open" and "2 places
  // open". The link says "View waitlist" only when nothing remains and there is a waitlist; a full
  // task without one keeps the claim or apply label. A task without an event is headed
  // "Opportunity".
  return card(
    tag(terms.compensation),
    title,
    event?.title ?? 'Opportunity',
    [
      taskFacts(terms, contact),
      volunteerRequirementSummary(terms.preparation),
      hint(
        `${remaining} ${remaining === 1 ? 'place' : 'places'} open · ${isClaim ? 'Simple duties · claim, then lead confirmation' : 'Apply · staff reviews'}`,
      ),
    ],
    linkButton(withReturn(path`#/work/opportunities/${id}`, here), !remaining && waitlist ? 'View waitlist' : label),
  );
};

/** `kept` stays in the address after a search and after "Clear". */
const taskList = (
  title: string,
  list: VolunteerHome,
  hash: string,
  kept: Record<string, string>,
  none: string,
): Markup => {
  const { view, q, total, items, page, hasMore } = list;
  // These pairs feed both the hidden fields and the "Clear" link, so searching and clearing stay
  // in the same view. Empty values are dropped: view `current` with an empty role gives
  // `?view=current`, and with the role `street_team` it gives `?view=current&role=street_team`.
  // The search text is not among them, which is why "Clear" removes it.
  const fixed = Object.entries({ view, ...kept }).filter(([, value]) => value);
  return section(title, [
    searchBar({
      attributes: html`data-vol-filter`,
      search: input('q', 'Search tasks or shows', q, 'search'),
      filters: [
        fixed.map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`),
        linkButton(`${home}?${new URLSearchParams(fixed)}`, 'Clear', { kind: 'text', attributes: clearsForm }),
      ],
      apply: 'Search',
      count: `${total} matching tasks`,
    }),
    items.length ? cards(items.map(taskCard)) : emptyLine(none),
    pager({ hash, page, more: hasMore }),
  ]);
};

/**
 * Builds the switch between views from the list's own `view`, which also decides what
 * `volunteerHome` draws. The marked choice therefore matches the page.
 */
const views = ({ view, role, canManage }: VolunteerHome): Markup => {
  const choice = (key: string, label: string, more = '') =>
    linkButton(`${home}?view=${key}${more}`, label, {
      attributes: html`${key === view && html`aria-current="page"`}`,
    });
  // Keeps the street-team variant when the reader moves between upcoming work and history. The
  // management views are linked without it.
  const variant = role === 'street_team' ? '&role=street_team' : '';
  return segmented('Volunteer views', [
    choice('current', 'Upcoming work', variant),
    choice('history', 'Private history', variant),
    canManage && [
      choice('review', 'Review completions & releases'),
      choice('routes', 'Manage Street Team routes'),
      linkButton('#/work/opportunities/new?role=street_team', 'Create a task'),
    ],
  ]);
};

/**
 * Without the right to manage, the list is not drawn at all, and a panel points to the reader's
 * roles and own work instead. For managers, the `show` from the address is kept through
 * `taskList`, so a queue opened for one show stays with that show after a search. An empty result
 * is worded differently for a search than for a queue with nothing in it.
 */
const queue = (list: VolunteerHome, visit: Visit): Value => [
  deskHead({
    title: 'Street team management',
    line: 'Review completions and release requests for the shows you manage.',
  }),
  list.canManage
    ? taskList(
        list.view === 'routes' ? 'Active Street Team artwork and stops' : 'Needs staffing review',
        list,
        visit.hash,
        { show: visit.query.get('show') ?? '' },
        list.q ? 'No review items match this search.' : 'No completions or release requests need your review.',
      )
    : panel('No shows assigned for management', [
        hint(
          'Show staffing access is required to review completions and releases. Ask your operations lead which shows you’re assigned to manage.',
        ),
        actions([
          linkButton('#/work/roles', 'View your roles and access'),
          linkButton(home, 'Open personal volunteer work'),
        ]),
      ]),
];

/**
 * The wording of the personal page for its two variants. Both need the same keys, since `ownHome`
 * picks one variant and reads its texts without checking. The `all` links are built once, when the
 * module loads.
 */
const variants = {
  street: {
    title: 'Street team',
    own: 'Your street-team assignments',
    noneOwn: 'No street-team work assigned yet.',
    open: 'Open street-team tasks',
    noneOpen: 'No open street-team tasks match right now.',
    all: linkButton(streetWork, 'All street-team opportunities'),
  },
  volunteer: {
    title: 'Volunteer & street team',
    own: 'Your upcoming work',
    noneOwn:
      'No work assigned yet. Start with an open opportunity below; accepting is separate from lead confirmation.',
    open: 'Find a task',
    noneOpen: 'No open volunteer or street-team tasks match right now. Save your interests and check back.',
    all: linkButton('#/work/opportunities', 'All open opportunities'),
  },
};

/**
 * Shown below both upcoming work and history. An empty list of interests joins to an empty text,
 * which brings up the invitation to choose some.
 */
const aboutMe = ({ interests, availability }: VolunteerHome): Markup =>
  cards(
    [
      panel('Availability & interests', [
        html`<p>${interests.join(' · ') || 'No interests chosen yet. Choose what u like doing; training is confirmed separately by staff.'}</p>`,
        hint(
          `Availability: ${availability.sharing} · ${availability.timeZone ? eventLocalTimeLabel(availability.timeZone) : 'time zone not set'}`,
        ),
        cardLinks([
          linkButton('#/work/availability', 'Edit availability & interests'),
          linkButton('#/work/qualifications', 'Your staff-confirmed training'),
        ]),
      ]),
      panel('Your contribution', [
        hint(
          'Actual work is verified by the lead and kept in your private log. Participation never means u were admitted to the show. Sticker collecting and public profile sharing are separate choices.',
        ),
        cardLinks([
          linkButton('#/participation', 'Private participation log'),
          linkButton('#/book', 'Your sticker book · optional'),
          linkButton('#/work/home', 'Other crew work'),
        ]),
      ]),
    ],
    { className: 'volunteer-about' },
  );

/**
 * Draws the personal page for upcoming work and for history. The role selects the wording, and the
 * view decides whether open tasks are offered.
 */
const ownHome = (list: VolunteerHome, visit: Visit): Value => {
  const { hash } = visit;
  const { view, q, total, opportunities } = list;
  const isStreet = list.role === 'street_team';
  const isHistory = view === 'history';
  const words = variants[isStreet ? 'street' : 'volunteer'];
  const none = isHistory ? 'No finished tasks yet. Contribution history stays private.' : words.noneOwn;
  // A missing list of opportunities is treated like an empty one.
  const open = opportunities?.length
    ? cards(opportunities.map((task) => openTaskCard(task, hash)))
    : emptyLine(words.noneOpen);
  // The button in the head appears only on the street-team page, outside history, when the total
  // is 0. History also leaves out the section of open tasks. For an empty list, the message about
  // a search goes before the one about having no work.
  return [
    deskHead({
      eyebrow: 'Volunteer work',
      title: words.title,
      line: 'Find a task, read the commitment, then apply. U don’t need to know someone on the crew.',
      actions:
        isStreet &&
        !isHistory &&
        !total &&
        linkButton(streetWork, 'Browse street-team opportunities', { kind: 'primary' }),
    }),
    views(list),
    taskList(
      isHistory ? 'Your private history' : words.own,
      list,
      hash,
      { role: isStreet ? 'street_team' : '' },
      q ? 'No tasks match this search.' : none,
    ),
    !isHistory &&
      section(words.open, [open, words.all], {
        line: 'Paid, unpaid and benefit-only terms are labeled before u apply. A task is not a promise of show entry.',
      }),
    aboutMe(list),
  ];
};

/**
 * Only `review` and `routes` lead to the queue; any other view falls back to the personal page.
 * Both count as the volunteer home in the navigation.
 */
export const volunteerHome = (list: VolunteerHome, visit: Visit): Markup =>
  volunteerSpace(['review', 'routes'].includes(list.view) ? queue(list, visit) : ownHome(list, visit), { home: true });
