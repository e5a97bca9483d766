/** The list of open work. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { actions, deskHead, dotted, facts, fold, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { OpportunityList, OpportunityOptions, OpportunityRow } from '../../records/open-work-records.ts';
import { dateLabel, filterPanel, stateBadge } from '../shared/work-tools.ts';
import { hoursLabel, payLabel, toolSpace } from './frame.ts';

/**
 * Gives one reason at a time, in this order: someone who lacks a qualification and also has a
 * schedule conflict sees only "Requirements to review". The method of application matters only
 * once both checks have passed.
 */
const eligibility = ({ qualification, schedule, method }: OpportunityRow): string => {
  if (!qualification.qualified) return 'Requirements to review';
  if (schedule.blocked) return 'Schedule conflict';
  return method === 'claim' ? 'Eligible claim' : 'Staff review';
};

/**
 * Open places win over the waitlist, which is looked at only when none remain. With 2 of 5
 * remaining it reads "2 of 5 open"; with 0 it depends on `waitlist` whether "Waitlist available"
 * or "Full" is shown.
 */
const places = ({ remaining, slots, waitlist }: OpportunityRow): string =>
  remaining > 0 ? `${remaining} of ${slots} open` : waitlist ? 'Waitlist available' : 'Full';

/**
 * Each lookup has a fallback, so a row can still be drawn for a role without a label, a missing
 * event or an empty location. Eligibility and places appear only while the work is open. If the
 * member has an entry of their own, its state replaces that of the opportunity in the badge, and
 * the button leads to their status.
 */
const workRow = (work: OpportunityRow, { roles }: OpportunityOptions, here: string): Markup => {
  const { id, title, event, terms, own, state } = work;
  // `here` is the hash of the list as it is now shown, so the way back can keep the view, filters
  // and page. The title and the button share this one link.
  const href = withReturn(path`#/work/opportunities/${id}`, here);
  return recordRow({
    title: html`<h3><a href="${href}">${title}</a></h3>`,
    line: [
      roles[terms.role] ?? spaced(terms.role),
      event?.title ?? 'Previously shared opportunity',
      terms.location || 'Location unconfirmed',
    ],
    due: work.open && dotted(eligibility(work), places(work)),
    stamp: stateBadge(own?.state ?? state),
    actions: linkButton(href, own ? 'View your status' : 'Review opportunity', { small: true }),
    body: facts(
      [
        ['Compensation', payLabel(terms)],
        [
          'Commitment',
          dotted(dateLabel(terms.date), hoursLabel(terms.call, terms.out)),
          eventLocalTimeLabel(terms.timeZone),
        ],
      ],
      { className: 'beside work-facts' },
    ),
  });
};

/**
 * The names of the fields are also the names of the query parameters that are read back here, so
 * the two must change together.
 */
const filters = ({ roles, canCreate }: OpportunityList, { scenes }: OpportunityOptions, query: URLSearchParams) => {
  const value = (name: string) => query.get(name) ?? '';
  // An empty parameter counts as no filter: `q=&role=door` gives 1. The view is left out of the
  // count, because one is always selected.
  const active = ['q', 'role', 'from', 'until', 'scene'].filter(value).length;
  // The keys are the values that `view` takes in the query, and their order is the order in the
  // select. Spreading a false `canCreate` adds nothing, so "manage" is offered only to those who
  // may create.
  const views = {
    open: 'Open roles',
    mine: 'My applications',
    ...(canCreate && { manage: 'Manage opportunities' }),
    history: 'My history',
  };
  // Without `as const` each pair would be typed as an array of strings and not as a pair of value
  // and label.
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
      attributes: html`data-crew-filters`,
    },
  );
};

/**
 * `items` holds the rows to show now, while `total` is the count for the heading and the pager.
 * The options supply the role labels for the rows and the scenes for the filter.
 */
export const workList = ({ hash, query }: Visit, list: OpportunityList, options: OpportunityOptions): Markup => {
  const { items, total, page, hasMore, canCreate, legacy } = list;
  // Built on every call, but placed on the page only when `items` is empty.
  const nothingFound = empty(
    'No matching opportunities',
    'Try clearing filters or set your availability.',
    actions(linkButton('#/work/availability', 'Set availability')),
  );
  // Parts that do not apply are passed as `false`, such as the create button and the pager. The
  // pager needs more than 20 matches: 20 show none, 21 do.
  return toolSpace([
    deskHead({
      title: 'Open Work',
      line: 'See the pay, time and requirements before you apply or claim a place.',
      actions: canCreate && linkButton('#/work/opportunities/new', 'Create an opportunity', { kind: 'primary' }),
    }),
    filters(list, options, query),
    section(`${total} matching ${total === 1 ? 'opportunity' : 'opportunities'}`, [
      items.length ? recordList(items.map((work) => workRow(work, options, hash))) : nothingFound,
      total > 20 && pager({ hash, page, more: hasMore, line: `Page ${page} · ${total} total` }),
    ]),
    fold(
      'Work requirements & earlier crew posts',
      [
        actions([
          linkButton('#/work/availability', 'Availability'),
          linkButton('#/work/qualifications', 'Qualifications'),
          linkButton('#/work/partners/roles', 'Crew role interest'),
        ]),
        recordList(legacy.map(({ title, date, role }) => recordRow({ title: dotted(title, dateLabel(date), role) }))),
      ],
      { boxed: true },
    ),
  ]);
};
