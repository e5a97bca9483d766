/** The board of My Work: the next call, the list, and links to the member's workspaces. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import {
  actions,
  button,
  cards,
  cluster,
  deskHead,
  dotted,
  errorLine,
  fold,
  foldList,
  hint,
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
import { capitalised } from '../../kit/words.ts';
import { callFacts } from '../../money/shared/call-facts.ts';
import type { MyWorkItem, MyWorkView } from '../../records/my-work-records.ts';
import type { Session } from '../../records/session-records.ts';
import { dateLabel } from '../shared/work-tools.ts';
import { assignmentLink, notice, roleWords, ways, workCards } from './work-cards.ts';
import { workList } from './work-list.ts';
import './my-work.css';

/**
 * What the larger parts of the board are drawn from. The parts read it and leave it unchanged.
 */
interface Board {
  view: MyWorkView;
  session: Session;
  /** The address of the board. */
  here: string;
  /** The member is typing in the search field. */
  isSearching?: boolean;
}

/**
 * The one item shown large at the top. A wanted reply comes before due work, and due work before
 * upcoming work; within a list the first item wins, so the order of the lists matters. Without
 * sections, or with three empty lists, there is no lead.
 */
const leadOf = ({ sections }: MyWorkView): MyWorkItem | undefined =>
  sections?.reply[0] ?? sections?.due[0] ?? sections?.next[0];

/**
 * Leaves the lead out by its key, not by its position, so an item that stands in two lists is
 * removed from both once it leads. Without sections the result is empty.
 */
const besideLead = (view: MyWorkView, list: 'reply' | 'due' | 'next'): MyWorkItem[] =>
  view.sections?.[list].filter(({ key }) => key !== leadOf(view)?.key) ?? [];

/**
 * Decides both whether the panel of managed shows appears and which wording is used when no item
 * leads. One of the three rights is enough.
 */
const manages = ({ view: { management }, session }: Board): boolean =>
  Boolean(management.canManage || management.canStart || session.workspace?.workAreas?.leadDesk);

/**
 * Drawn with or without a call. `data-has-call` carries the words "true" or "false", so styles can
 * tell the two cases apart.
 */
const nextCall = ({ nextCall: call }: MyWorkView): Markup =>
  panel(
    'Next accepted call',
    call
      ? [
          html`<strong>${call.title}</strong>`,
          callFacts(call),
          linkButton(path`#/work/show-tools/call-sheet?shift=${call.id}`, 'Open exact call sheet', { kind: 'primary' }),
        ]
      : hint('No upcoming accepted calls.'),
    { attributes: html`data-has-call="${String(Boolean(call))}"` },
  );

const nothingNext = (board: Board): Markup => {
  const { hasActive, links } = board.view;
  const isManager = manages(board);
  const availability = [links.availability, 'Set availability'] as const;
  // This case must come first: a crew lead with no active work who manages nothing would otherwise
  // get the general wording below. Managers are left out even if they hold the role.
  if (!hasActive && !isManager && board.session.profile?.roles?.includes('crew_lead'))
    return notice(
      'No crew lead assignment yet',
      'Update your availability so staffing can match you to a show that needs a lead.',
      availability,
      ['#/work/roles', 'Review crew lead access'],
    );
  const title = hasActive ? 'No action due now' : 'No personal tasks due';
  // Managers are pointed to the panel beside this one and get no link to set their availability
  // here.
  if (isManager) return notice(title, 'Use Shows you manage for show-level work.');
  return notice(
    title,
    hasActive ? 'See your current assignments below.' : 'Set when you can work or browse matching roles.',
    availability,
  );
};

const priority = (board: Board): Markup => {
  const { view, here } = board;
  const lead = leadOf(view);
  // Without a lead the panel still appears and explains what the member can do instead.
  if (!lead) return panel('Upcoming work', nothingNext(board));
  const { title, event, call, due, reply, volunteerHref } = lead;
  // The volunteer task's own page is preferred, except while a reply is wanted: then the button
  // must lead to the assignment, where `lead.action` names the step.
  const [href, label] =
    volunteerHref && !reply ? [volunteerHref, 'Open volunteer task'] : [assignmentLink(lead, here), lead.action];
  // The item's own date goes before the date of its event. A missing call time or due date makes
  // no list item.
  const points = [
    roleWords(lead),
    dateLabel(lead.date || event.date),
    call && `Call ${clockText(call)}`,
    due && `Due ${dateLabel(due)}`,
  ];
  // A show's item often has the same title as its event. "Rust Carnival" at "Rust Carnival" then
  // leaves just the venue, and with no venue either, the hint is omitted.
  const context = [event.title !== title && event.title, event.venue].filter(Boolean);
  return nextStep({
    title: reply ? 'Needs your reply' : 'Next up',
    body: [
      html`<div><h3>${title}</h3>${context.length > 0 && hint(dotted(...context))}</div>`,
      html`<ul class="my-work-points">${points.map((point) => point && html`<li>${point}</li>`)}</ul>`,
    ],
    actions: linkButton(href, label, { kind: 'primary' }),
    className: 'my-work-priority',
  });
};

/**
 * Each link has a condition of its own, apart from the check that decides whether this panel is
 * drawn.
 */
const management = ({ view, session }: Board): Markup =>
  html`<aside class="panel stack">${sectionHead('Shows you manage')}${ways([
    session.workspace?.workAreas?.leadDesk && ['#/work/lead', 'Open Lead Desk'],
    view.management.canStart && ['#/work/new-show', 'Start a show'],
  ])}</aside>`;

const openRoles = ({ opportunities, eligible, links }: MyWorkView): Markup => {
  // Roles found are listed without looking at `eligible`; that value matters just for explaining
  // an empty list.
  if (opportunities.length)
    return recordList(
      opportunities.map(({ title, role, date, call, interested, href }) =>
        recordRow({
          title,
          line: [capitalised(role), dateLabel(date), clockText(call)],
          stamp: interested ? stamp('sent', 'Interest sent') : stamp('available', 'Open role'),
          actions: linkButton(href, interested ? 'Review interest' : 'View role & request', { small: true }),
        }),
      ),
    );
  // An eligible member is sent to availability, since nothing open matches. Others are sent to
  // their profile, since a qualification or an approval comes first.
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

const collections = ({ view, here }: Board): Markup => {
  // An empty collection gives false in place of a section, so no heading stands over nothing.
  const collection = (title: string, items: MyWorkItem[]) =>
    items.length > 0 && section(title, workCards(items, here), { count: items.length });
  // The lead is already shown above and is left out here. Opportunities keep their section even
  // when there are none, because they bring their own notice. Upcoming assignments are not in this
  // fold: `workBoard` draws them in a separate one.
  return fold('Due soon, open work & upcoming assignments', [
    collection('Needs your reply', besideLead(view, 'reply')),
    collection('Due soon', besideLead(view, 'due')),
    section('Open opportunities', openRoles(view)),
  ]);
};

const workspaces = ({ view: { roles }, session }: Board): Value => {
  const areas = session.workspace?.workAreas ?? {};
  // An explicit `hasActive` outranks the count: false with a count of 3 hides the workspace, while
  // a missing value falls back to the count. A role the member lacks gives false.
  const works = (role: string) => roles.some(({ id, hasActive, count }) => id === role && (hasActive ?? count > 0));
  // Door check-in can come from a permission as well as from the door role, so this is tested
  // apart from the roles.
  const checksIn = session.user?.permissions?.some(({ capability }) => capability === 'checkin');
  // The first value of a row is tested for truth, and the order of the rows is the order of the
  // buttons. These conditions merely choose which links to show; they grant no access.
  const all: [shown: unknown, href: string, label: string][] = [
    [roles.some(({ count }) => count > 0), '#/work/show-tools/call-sheet', 'Department call sheet'],
    [areas.roles, '#/work/roles', 'Roles & work'],
    [areas.leadDesk, '#/work/lead', 'Lead Desk'],
    [works('sound'), '#/work/technical', 'Technical packets'],
    [works('security'), '#/work/safety', 'Security & care'],
    [works('door') || checksIn, '#/admin/door', 'Door check-in'],
    [areas.photography, '#/work/photography', 'Photography'],
    [areas.video, '#/work/video', 'K.X TV'],
    [areas.flyers, '#/work/flyers', 'My flyers'],
    [areas.vendorDesk, '#/work/staff/vendors', 'Manage vendors'],
    [areas.vending, '#/work/vending', 'Apply for a vendor spot'],
    [works('volunteer'), '#/work/volunteer', 'Volunteer & street team'],
    [works('ambassador'), '#/work/ambassador', 'Ambassador offers'],
  ];
  const links = all.flatMap(([shown, href, label]) => (shown ? linkButton(href, label) : []));
  // Without a link the result is false, so that no empty fold is drawn.
  return links.length > 0 && fold('Your workspaces', html`<nav class="actions" aria-label="Workspaces">${links}</nav>`);
};

/**
 * Built once when the module loads, as nothing in it depends on the member or the view. The
 * refresh handler in `room.ts` finds the button and the error line by their data attributes, and
 * both must stay inside the element marked `data-my-work`.
 */
const options = fold('Work options', [
  actions([
    linkButton('#/work/measurements?tab=shows', 'My show results'),
    linkButton('#/work/exports/contacts', 'My show contact sharing'),
    button('Refresh', { attributes: html`data-my-work-refresh` }),
  ]),
  errorLine('', { attributes: html`data-my-work-error` }),
]);

export const workBoard = (board: Board): Markup => {
  const { view, session, here, isSearching = false } = board;
  const { sections, role, q, scope, actor } = view;
  const upcoming = besideLead(view, 'next');
  // The next call is left out while a role or a search narrows the view; the priority panel stays.
  // A view without sections has neither, and if the member manages nothing as well, the whole row
  // is dropped.
  const top = [
    sections && !role && !q && nextCall(view),
    sections && priority(board),
    manages(board) && management(board),
  ];
  // Upcoming work may repeat items of the list below, which holds one page and may lack some of
  // them.
  return workSpace(
    [
      deskHead({ title: 'My Work', line: dotted(html`<b>${actor.name || session.user?.username}</b>`, scope) }),
      top.some(Boolean) && cards(top, { className: 'my-work-top' }),
      upcoming.length > 0 && fold('More upcoming work', workCards(upcoming, here), { boxed: true }),
      view.recognitionOnly &&
        note('info', 'Assignments will appear here when offered to u.', {
          title: 'Your recognition is active',
          actions: linkButton('#/access', 'Review work access', { small: true }),
        }),
      workList(view, here, isSearching),
      foldList([sections && collections(board), workspaces(board)]),
      cluster(
        [
          html`<a href="#/work/notifications">Workspace updates</a>`,
          hint('Role filters change this view only. Your account and permissions stay the same.'),
        ],
        { apart: true },
      ),
      foldList([options]),
    ],
    { className: 'my-work', attributes: html`data-my-work` },
  );
};

/**
 * Has no search field and no refresh button, so trying again goes through the `tryAgain` part.
 */
export const failedPage = (failure: unknown): Markup =>
  workSpace([
    deskHead({ title: 'My work' }),
    panel('Work could not load', tryAgain(failure, undefined, linkButton('#/me', 'Review account'))),
  ]);
