/** The board of My Work: what comes next, the list, and the ways into the member's workspaces. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { classes } from '../../kit/parts/extras.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { toned } from '../../kit/parts/tones.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import {
  actions,
  button,
  cards,
  deskHead,
  dotted,
  errorLine,
  facts,
  fold,
  foldList,
  hint,
  isPhone,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  sectionHead,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import { callFacts } from '../../money/shared/call-facts.ts';
import type { CrewCall } from '../../records/crew-call-records.ts';
import type { MyWorkItem, MyWorkView } from '../../records/my-work-records.ts';
import type { Session } from '../../records/session-records.ts';
import { crewRoleName } from '../shared/crew-roles.ts';
import { dateLabel } from '../shared/work-tools.ts';
import {
  assignmentLink,
  closes,
  deadlineOf,
  isOverdue,
  isShow,
  namesOf,
  notice,
  roleWords,
  taskCards,
  ways,
} from './work-cards.ts';
import { viewWith, workList } from './work-list.ts';
import './my-work.css';

interface Board {
  view: MyWorkView;
  session: Session;
  /** The address that it stands at. */
  here: string;
  /** Somebody is typing into the search. */
  isSearching?: boolean;
}

const leadOf = ({ sections }: MyWorkView): MyWorkItem | undefined =>
  sections?.reply[0] ?? sections?.due[0] ?? sections?.next[0];

const besideLead = (view: MyWorkView, list: 'reply' | 'due' | 'next'): MyWorkItem[] =>
  view.sections?.[list].filter(({ key }) => key !== leadOf(view)?.key) ?? [];

/** What the page lists, in whichever of its two columns. */
const listed = ({ items, sections }: MyWorkView): MyWorkItem[] => [...items, ...(sections?.shows ?? [])];

const manages = ({ view: { management }, session }: Board): boolean =>
  Boolean(management.canManage || management.canStart || session.workspace?.workAreas?.leadDesk);

/** The next call is for today, and confirmed: its crew may open the night's page, where they say that they are here. */
const isOnToday = ({ nextCall: call, items }: MyWorkView): boolean => {
  if (!call || call.date > dayInZone(now(), call.timeZone)) return false;
  return items.some(
    ({ source, eventId, state }) =>
      source === 'shift' && eventId === call.eventId && (state === 'confirmed' || state === 'attended'),
  );
};

/** What is late stands before a reply that has time, unless that reply is late itself. */
const overdue = ({ view }: Board): MyWorkItem[] => {
  const lead = leadOf(view);
  return lead && isOverdue(lead) ? [] : besideLead(view, 'due').filter(isOverdue);
};

const nextCall = (call: CrewCall, isToday: boolean, isStrong: boolean): Markup =>
  panel(
    'Next accepted call',
    [
      html`<h3>${call.title}</h3>`,
      callFacts(call),
      actions([
        isToday && linkButton(path`#/show-day/${call.eventId}`, 'Open Show Day', { kind: 'primary' }),
        linkButton(
          path`#/work/show-tools/call-sheet?shift=${call.id}`,
          'Open exact call sheet',
          isToday ? {} : { kind: 'primary' },
        ),
      ]),
    ],
    { className: classes('my-work-card', isStrong && 'next-step'), attributes: html`data-has-call="true"` },
  );

const nothingNext = (board: Board): Markup => {
  const { hasActive, links } = board.view;
  const isManager = manages(board);
  const availability = [links.availability, 'Set availability'] as const;
  if (!hasActive && !isManager && board.session.profile?.roles?.includes('crew_lead'))
    return notice(
      'No crew lead assignment yet',
      'Update your availability so staffing can match you to a show that needs a lead.',
      availability,
      ['#/work/roles', 'Review crew lead access'],
    );
  const title = hasActive ? 'No action due now' : 'No personal tasks due';
  if (isManager) return notice(title, 'Use Shows you manage for show-level work.');
  return notice(
    title,
    hasActive ? 'See your current assignments below.' : 'Set when you can work or browse matching roles.',
    availability,
  );
};

interface Leading {
  item: MyWorkItem;
  heading: Value;
  further?: Value;
}

/**
 * Somebody plays or runs a show today, and something else leads the page: that night stands there all the same, unless
 * the card of their call for it does.
 */
const showsToday = ({ view }: Board): Leading[] => {
  const onPage = listed(view);
  const called = !view.role && !view.q && isOnToday(view) ? view.nextCall?.eventId : undefined;
  const further = besideLead(view, 'next').filter(({ key }) => !onPage.some((item) => item.key === key));
  return [...onPage, ...further]
    .filter(({ key, eventId }) => key !== leadOf(view)?.key && !(called && eventId === called))
    .filter(({ source, event }) => ['band', 'show'].includes(source) && event.date === dayInZone(now(), event.timeZone))
    .map((item) => ({ item, heading: 'Today' }));
};

/** What else is late is named beside the first, unless the list below begins with it. */
const firstOverdue = (board: Board): Leading[] => {
  const [item, ...late] = overdue(board);
  if (!item) return [];
  const others = late.filter(({ key }) => !board.view.items.some((listed) => listed.key === key));
  const ways = others.slice(0, 2).map((late) => html`<a href="${assignmentLink(late, board.here)}">${late.title}</a>`);
  const more = others.length > 2 && `${others.length - 2} more`;
  return [
    {
      item,
      heading: toned('stopped', 'Overdue'),
      further: ways.length > 0 && hint(['Also overdue: ', dotted(...ways, more)]),
    },
  ];
};

/** The reply that leads the page is not the only one. */
const furtherReplies = ({ view, here }: Board): Value => {
  const { length } = besideLead(view, 'reply');
  return (
    length > 0 &&
    hint(['Also waiting: ', html`<a href="${viewWith(here, 'filter', 'waiting_me')}">${length} more</a>`], {
      className: 'my-work-waiting',
    })
  );
};

const firstOf = (board: Board, item: MyWorkItem): Leading =>
  item.reply
    ? { item, heading: toned('waiting', 'Needs your reply'), further: furtherReplies(board) }
    : { item, heading: 'Next up' };

/** Without its year a day leaves room for the button beside it. */
const day = (date: string): string => dateLabel(date, isPhone() ? 'Fri, Mar 5' : undefined);

/** One card of the page is strong: a call for today, else the first of these. */
const leadingCard = ({ item, heading, further }: Leading, here: string, isStrong: boolean): Markup => {
  const { event, call, reply, source, volunteerHref } = item;
  const due = deadlineOf(item);
  const [name, beside] = namesOf(item);
  const [href, label] =
    volunteerHref && !reply ? [volunteerHref, 'Open volunteer task'] : [assignmentLink(item, here), item.action];
  const points = facts([
    source !== 'shift' && ['Role', roleWords(item)],
    ['Date', day(item.date || event.date)],
    ['Call', call ? clockText(call) : source === 'band' && `Not set yet, ask ${item.contact?.name ?? 'production'}`],
    ['Due', due && (isOverdue(item) ? toned('stopped', day(due)) : day(due))],
  ]);
  const context = [beside, event.venue].filter(Boolean);
  const body = [html`<div><h3>${name}</h3>${context.length > 0 && hint(dotted(...context))}</div>`, points, further];
  const className = 'my-work-card my-work-priority';
  return isStrong
    ? nextStep({ title: heading, body, actions: linkButton(href, label, { kind: 'primary' }), className })
    : panel(heading, [body, actions(linkButton(href, label))], { className });
};

/** The shift behind the next call has that card to itself. */
const isCalled = ({ view: { nextCall: call, role, q } }: Board, item: MyWorkItem): boolean =>
  Boolean(call && !role && !q && !item.reply && !item.volunteerHref) &&
  item.source === 'shift' &&
  item.eventId === call?.eventId &&
  item.call === call.call;

const leading = (board: Board): Markup[] => {
  const { role, q } = board.view;
  const lead = leadOf(board.view);
  const all = [
    ...firstOverdue(board),
    ...showsToday(board),
    ...(lead && !isCalled(board, lead) ? [firstOf(board, lead)] : []),
  ];
  const own = all.map((one, at) => leadingCard(one, board.here, !at && !isOnToday(board.view)));
  // Whoever looks for some of their work is told by the list that there is none.
  return lead || role || q ? own : [...own, panel('Upcoming work', nothingNext(board))];
};

/** A show that can be closed out says so in its own row. */
const managementWays = ({ view, session }: Board): Markup =>
  ways(
    [
      !listed(view).some((item) => closes(item, view.management.toClose)) && view.management.toClose,
      session.workspace?.workAreas?.leadDesk && ['#/work/lead', 'Open Lead Desk'],
      view.management.canStart && ['#/work/new-show', 'Start a show'],
    ],
    true,
  );

const management = (board: Board): Markup =>
  html`<aside class="panel stack">${sectionHead('Shows you manage')}${managementWays(board)}</aside>`;

const openRoles = ({ opportunities, eligible, links }: MyWorkView): Markup => {
  if (opportunities.length)
    return recordList(
      opportunities.map(({ title, role, date, call, interested, href }) =>
        recordRow({
          title,
          line: [crewRoleName(role), dateLabel(date), clockText(call)],
          stamp: interested ? stamp('sent', 'Interest sent') : stamp('available', 'Open role'),
          actions: linkButton(href, interested ? 'Review interest' : 'View role & request', { small: true }),
        }),
      ),
      { className: 'whole-rows' },
    );
  return eligible
    ? notice('No matching open roles', 'Nothing currently open matches your eligibility and filters.', [
        links.availability,
        'Update availability',
      ])
    : notice('No qualified opportunities yet', 'Open roles require the relevant qualification or access approval.', [
        links.profile,
        'Review profile requirements',
      ]);
};

/** What is listed on this page is not said again. */
const collections = ({ view, here }: Board): Markup => {
  const unlisted = (list: 'reply' | 'due') =>
    besideLead(view, list).filter(({ key }) => !view.items.some((item) => item.key === key));
  const collection = (title: string, items: MyWorkItem[]) =>
    items.length > 0 && section(title, taskCards(items, here, view.actor.name), { count: items.length });
  const waiting = [collection('Needs your reply', unlisted('reply')), collection('Due soon', unlisted('due'))];
  const noCall = !view.nextCall && hint('No upcoming accepted calls.', { attributes: html`data-has-call="false"` });
  return waiting.some(Boolean)
    ? fold(
        'Due soon, open work & upcoming assignments',
        [waiting, section('Open opportunities', openRoles(view)), noCall],
        { className: 'my-work-fold' },
      )
    : fold('Open opportunities', [openRoles(view), noCall], { className: 'my-work-fold' });
};

/** The desks that the menu of work tools does not lead to, and what else there is to do with one's work. */
const workspaces = ({ view: { roles }, session }: Board): Value => {
  const areas = session.workspace?.workAreas ?? {};
  const works = (role: string) => roles.some(({ id, hasActive, count }) => id === role && (hasActive ?? count > 0));
  const checksIn = session.user?.permissions?.some(({ capability }) => capability === 'checkin');
  const all: [shown: unknown, href: string, label: string][] = [
    [roles.some(({ count }) => count > 0), '#/work/show-tools/call-sheet', 'Department call sheet'],
    [works('sound'), '#/work/technical', 'Technical packets'],
    [works('security'), '#/work/safety', 'Security & care'],
    [works('door') || checksIn, '#/admin/door', 'Door check-in'],
    [areas.flyers, '#/work/flyers', 'My flyers'],
    [areas.vendorDesk, '#/work/staff/vendors', 'Manage vendors'],
    [works('volunteer'), '#/work/volunteer', 'Volunteer & street team'],
    [works('ambassador'), '#/work/ambassador', 'Ambassador offers'],
  ];
  const links = all.flatMap(([shown, href, label]) => (shown ? [[href, label] as const] : []));
  const ways = [
    ...links,
    ['#/work/notifications', 'Workspace updates'] as const,
    ['#/work/measurements?tab=shows', 'My show results'] as const,
    ['#/work/exports/contacts', 'My show contact sharing'] as const,
  ];
  const refresh = button('Refresh', { kind: 'text', attributes: html`data-my-work-refresh` });
  return fold(
    links.length > 0 ? 'Your workspaces & work options' : 'Work options',
    [
      recordList([...ways.map(([href, title]) => recordRow({ href, title })), recordRow({ title: refresh })], {
        className: 'titled-rows',
      }),
      errorLine('', { attributes: html`data-my-work-error` }),
    ],
    { className: 'work-options' },
  );
};

const leadsFromList = (board: Board): boolean => manages(board) && listed(board.view).some(isShow);

/** What comes next, above the list. */
const topCards = (board: Board): Value[] => {
  const { sections, role, q, filter, nextCall: call } = board.view;
  const own = sections ? leading(board) : [];
  const isToday = isOnToday(board.view);
  const called = sections && !role && !q && call && nextCall(call, isToday, isToday || !own.length);
  // Whoever looks for some of their work is not led to shows.
  const isWhole = filter === 'current' && !role && !q;
  return [
    ...(isToday ? [called, ...own] : [...own, called]),
    isWhole && manages(board) && !leadsFromList(board) && management(board),
  ];
};

/** While somebody moves about the page, what stands above its tabs and its search is that of the view `before`. */
export const workBoard = (board: Board, before?: MyWorkView): Markup => {
  const { view, session, here, isSearching = false } = board;
  const { sections, scope, actor } = view;
  const top = topCards(before ? { ...board, view: before } : board);
  return workSpace(
    [
      deskHead({
        title: 'My Work',
        line: dotted(html`<b>${actor.name || session.user?.username}</b>`, scope),
        actions: view.hasAssignments && linkButton('#/work/finance', 'Your pay'),
      }),
      top.some(Boolean) && cards(top, { className: 'my-work-top' }),
      view.recognitionOnly &&
        note('info', 'Assignments will appear here when offered to u.', {
          title: 'Your recognition is active',
          actions: linkButton('#/access', 'Review work access', { small: true }),
        }),
      workList({
        view,
        here,
        isSearching,
        showsTitle: manages(board) ? 'Shows you manage' : 'Your shows',
        ways: leadsFromList(board) && view.filter === 'current' && managementWays(board),
        allShows: manages(board) && ['#/work/shows', 'All shows'],
      }),
      foldList([sections && collections(board), workspaces(board)]),
    ],
    { className: 'my-work', attributes: html`data-my-work` },
  );
};

export const failedPage = (failure: unknown): Markup =>
  workSpace([
    deskHead({ title: 'My work' }),
    panel('Work could not load', tryAgain(failure, undefined, linkButton('#/me', 'Review account'))),
  ]);
