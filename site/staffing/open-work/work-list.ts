/** The list of open work. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  deskHead,
  dotted,
  fold,
  isPhone,
  linkButton,
  recordList,
  recordRow,
  section,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import type {
  CrewOpportunity,
  CrewPost,
  OpportunityList,
  OpportunityOptions,
} from '../../records/open-work-records.ts';
import type { ShiftTerms } from '../../records/shift-records.ts';
import { toolTabs } from '../shared/tool-tabs.ts';
import { workRuns } from '../shared/work-runs.ts';
import { dateLabel, filterPanel, stateBadge, zoneWords } from '../shared/work-tools.ts';
import { hoursLabel, payLabel, toolSpace } from './frame.ts';

const eligibility = ({ qualification, schedule, method }: CrewOpportunity): string => {
  if (!qualification.qualified) return 'Requirements to review';
  if (schedule.blocked) return 'Schedule conflict';
  return method === 'claim' ? 'Eligible claim' : 'Staff review';
};

const isOpenToReader = ({ qualification, schedule }: CrewOpportunity): boolean =>
  qualification.qualified && !schedule.blocked;

/** The amount or kind of pay stands out, what belongs to it is small below. */
const payColumn = (label: string, compensation?: string): Markup => {
  const [pay, ...more] = label.split(' · ');
  const isWorded = compensation !== 'paid';
  return html`<span class="sr-only">Compensation </span><strong>${pay}</strong>${
    more.length > 0 &&
    html`<span class="sr-only"> · </span><small ${isWorded && html`class="work-benefit"`}>${more.join(' · ')}</small>`
  }`;
};

const hoursWords = (date: string, { call, out, timeZone }: Pick<ShiftTerms, 'call' | 'out' | 'timeZone'>): Markup =>
  html`<span class="work-hours"><span class="sr-only">Commitment </span>${dotted(dateLabel(date, isPhone() ? 'Fri, Mar 5' : undefined), hoursLabel(call, out))} ${zoneWords(timeZone)}</span>`;

const places = ({ remaining, slots, waitlist }: CrewOpportunity): string =>
  remaining > 0 ? `${remaining} of ${slots} open` : waitlist ? 'Waitlist available' : 'Full';

/** The rows `below` the name of their role and show do not repeat it. */
const workRow = (work: CrewOpportunity, { roles }: OpportunityOptions, here: string, below?: 'below'): Markup => {
  const { id, title, event, terms, own, state } = work;
  const href = withReturn(path`#/work/opportunities/${id}`, here);
  const badge = stateBadge(own?.state ?? state);
  // Of the work that is open to all, every row would say the same.
  const isUsual = work.open && !own && state === 'published';
  return recordRow({
    className: 'open-work',
    title: html`<h3><a href="${href}">${title}</a></h3>`,
    line: [
      !below && terms.role !== 'other' && (roles[terms.role] ?? spaced(terms.role)),
      !below && (event?.title ?? 'Previously shared opportunity'),
      terms.location || 'Location unconfirmed',
    ],
    due: payColumn(payLabel(terms), terms.compensation),
    stamp: !isUsual && badge,
    actions: linkButton(href, own ? 'View your status' : 'Review opportunity', { small: true }),
    body: [
      hoursWords(terms.date, terms),
      work.open &&
        html`<span class="work-places"><span ${isOpenToReader(work) && html`data-usual`}>${eligibility(work)} · </span>${places(work)}</span>`,
      isUsual && html`<span class="sr-only">${badge}</span>`,
    ],
  });
};

const rolesPage = '#/work/partners/roles';

/** What a show's lead posted from the show's own desk is answered in the offers inbox. */
const postRow = ({ title, date, role, offered }: CrewPost): Markup[] => {
  if (!offered) return [];
  const { location, terms, interested } = offered;
  const row = recordRow({
    className: 'open-work',
    title: html`<h3><a href="${rolesPage}">${role}</a></h3>`,
    line: [title, location || 'Location unconfirmed'],
    due: payColumn(offered.compensation ? payLabel(offered) : terms || payLabel(offered), offered.compensation),
    actions: linkButton(rolesPage, interested ? 'Review interest' : 'View role & respond', { small: true }),
    body: [hoursWords(date, offered), interested && html`<span class="work-places">Interest sent</span>`],
  });
  return [row];
};

const filters = ({ roles, canCreate }: OpportunityList, { scenes }: OpportunityOptions, query: URLSearchParams) => {
  const value = (name: string) => query.get(name) ?? '';
  const active = ['q', 'role', 'from', 'until', 'scene'].filter(value).length;
  const views = {
    open: 'Open roles',
    mine: 'My applications',
    ...(canCreate && { manage: 'Manage opportunities' }),
    history: 'My history',
  };
  const sceneChoices = scenes.map(({ id, name }) => [id, name] as const);
  return filterPanel(
    [
      input('q', 'Search', value('q'), 'search'),
      selectField('role', 'Role', [['', 'All roles'], ...Object.entries(roles)], value('role')),
      input('from', 'From', value('from'), 'date'),
      input('until', 'Through', value('until'), 'date'),
      selectField('scene', 'Scene', [['', 'All scenes'], ...sceneChoices], value('scene')),
      selectField('view', 'View', Object.entries(views), value('view') || 'open'),
    ],
    {
      clear: '#/work/opportunities',
      active: active > 0 && ` ${active} active`,
      open: active > 0,
      attributes: html`data-crew-filters`,
    },
  );
};

const workRows = (items: readonly CrewOpportunity[], options: OpportunityOptions, here: string): Value =>
  workRuns(items, (some, below) =>
    recordList(
      some.map((work) => workRow(work, options, here, below)),
      { className: 'whole-rows' },
    ),
  );

export const workList = ({ hash, query }: Visit, list: OpportunityList, options: OpportunityOptions): Markup => {
  const { items, total, page, hasMore, canCreate, legacy } = list;
  const posts = query.size ? [] : legacy.flatMap(postRow);
  const nothingFound = empty(
    'No matching opportunities',
    'Try clearing filters or set your availability.',
    actions(linkButton('#/work/availability', 'Set availability')),
  );
  return toolSpace([
    deskHead({
      title: 'Open Work',
      line: 'See the pay, time and requirements before you apply or claim a place.',
      actions: canCreate && linkButton('#/work/opportunities/new', 'Create an opportunity', { kind: 'primary' }),
    }),
    toolTabs('opportunities'),
    filters(list, options, query),
    posts.length > 0 &&
      section('Crew roles for u', recordList(posts, { className: 'whole-rows' }), {
        line: 'Say u are interested. The show’s lead chooses.',
      }),
    section(`${total} matching ${total === 1 ? 'opportunity' : 'opportunities'}`, [
      items.length ? workRows(items, options, hash) : nothingFound,
      total > 20 && pager({ hash, page, more: hasMore, line: `Page ${page} · ${total} total` }),
    ]),
    fold(
      'Work requirements & earlier crew posts',
      [
        actions([
          linkButton('#/work/availability', 'Availability'),
          linkButton('#/work/qualifications', 'Qualifications'),
          linkButton(rolesPage, 'Crew role interest'),
        ]),
        recordList(
          legacy.map(({ title, date, role, offered }) =>
            recordRow({ title: dotted(title, dateLabel(date), role), href: offered && rolesPage }),
          ),
        ),
      ],
      { boxed: true },
    ),
  ]);
};
