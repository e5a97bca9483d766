/** The list of My Work with its filters, its search and its pages. */
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isPhone } from '../../kit/parts/folding-panel.ts';
import { pager } from '../../kit/parts/pager.ts';
import { cardLinks, fold, hint, linkButton, section, stack, tabs } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { MyWorkItem, MyWorkView } from '../../records/my-work-records.ts';
import { isShow, notice, showCards, taskCards, type Way } from './work-cards.ts';

const filters = {
  current: ['Current', 'All current work'],
  waiting_me: ['Waiting on me', 'Waiting on me'],
  waiting_others: ['Waiting on others', 'Waiting on others'],
  history: ['History', 'Work history'],
} as Record<string, [tab: string, title: string]>;

/** The same view with one thing chosen otherwise, from its first page. */
export const viewWith = (hash: string, name: string, value: string): string => {
  const query = queryOf(hash);
  query.delete('page');
  if (value) query.set(name, value);
  else query.delete(name);
  return query.size ? `#/work/home?${query}` : '#/work/home';
};

const controls = ({ filter, role, roles, q }: MyWorkView, here: string, isSearching: boolean): Markup => {
  const roleTabs = [
    { id: '', label: 'All roles' },
    ...roles.map(({ id, label, count }) => ({ id, label: `${label} ${count}` })),
  ];
  return stack(
    [
      tabs(
        'Work state',
        Object.entries(filters).map(([key, [label]]) => ({
          label,
          href: viewWith(here, 'filter', key),
          current: key === filter,
        })),
      ),
      fold(
        'Search & roles',
        [
          input(
            'q',
            'Search your work',
            q,
            'search',
            html`maxlength="120" placeholder="Show, role or assignment" autocomplete="off" data-my-work-search`,
          ),
          roles.length > 0 &&
            tabs(
              'Your work roles',
              roleTabs.map(({ id, label }) => ({ label, href: viewWith(here, 'role', id), current: id === role })),
              { level: 2 },
            ),
          hint('Role filters change this view only. Your account and permissions stay the same.'),
        ],
        { open: Boolean(q || role) || isSearching, className: 'filter-sign' },
      ),
    ],
    { className: 'my-work-controls line-folds' },
  );
};

const nothingListed = ({ filter, role, roles, q, eligible, hasAssignments, links }: MyWorkView): Markup => {
  const chosen = roles.find(({ id }) => id === role);
  const availability: Way = [links.availability, 'Set availability'];
  const browse: Way = eligible && [links.opportunities, 'Browse open roles'];
  if (!q && chosen?.count === 0 && filter === 'current')
    return notice(
      `You’re eligible for ${chosen.label}`,
      'U don’t have an active assignment in this role yet.',
      availability,
      browse,
    );
  if (q || role)
    return notice('No matching work', 'Try another role or clear your search.', ['#/work/home', 'Clear filters']);
  if (!hasAssignments)
    return notice(
      'No assignments yet',
      'Your roles make u eligible. A specific assignment still needs to be offered to u.',
      availability,
      browse || [links.profile, 'Review profile requirements'],
    );
  return notice(
    'Nothing in this view',
    filter === 'history'
      ? 'Finished, declined and cancelled work will stay here.'
      : 'There’s nothing to act on in this view.',
    ['#/work/home', 'See current work'],
  );
};

interface Listing {
  view: MyWorkView;
  here: string;
  isSearching: boolean;
  /** What the group of shows is called, and where it leads. */
  showsTitle: string;
  ways?: Value;
  /** Where the member finds the shows that are not listed here. */
  allShows?: Way;
}

/** Page one, and what comes after it where that is all there is: then nobody turns a page for the last few. */
const itemsOf = ({ items, page, total, sections }: MyWorkView): MyWorkItem[] => {
  const listed = [...items, ...(sections?.shows ?? [])];
  const later = sections?.next.filter(({ key }) => !listed.some((item) => item.key === key)) ?? [];
  return page === 1 && items.length + later.length === total ? [...items, ...later] : items;
};

/** The next shows stand open beside every page of the work. */
const showList = (shows: readonly MyWorkItem[], { view, here, showsTitle, ways, allShows }: Listing): Markup => {
  const { actor, filter, management } = view;
  const rows = (some: readonly MyWorkItem[]) =>
    showCards(some, { here, reader: actor.name, toClose: management.toClose });
  const open = filter === 'current' ? shows.slice(0, isPhone() ? 3 : 8) : shows;
  const later = shows.slice(open.length);
  const rest = allShows ? cardLinks(linkButton(...allShows)) : fold('Later shows', rows(later), { due: later.length });
  return section(showsTitle, [rows(open), later.length > 0 && rest], { level: 3, actions: ways });
};

export const workList = (listing: Listing): Value => {
  const { view, here, isSearching } = listing;
  const { filter, total, page, hasMore, sections, actor } = view;
  const items = itemsOf(view);
  const tasks = items.filter((item) => !isShow(item));
  const ownShows = sections?.shows ?? [];
  const shows = [...items.filter(isShow), ...ownShows];
  // One more row takes no more room than the fold that would hide it.
  const isFolded = filter === 'current' && page === 1 && isPhone() && tasks.length > 6;
  const open = tasks.slice(0, isFolded ? 5 : tasks.length);
  const later = tasks.slice(open.length);

  // Shows that come with the pages are counted and paged with the tasks.
  const areTasksPaged = tasks.length > 0 && shows.length === ownShows.length;
  // The line of the pages says how many there are, unless a fold hides it.
  const count = total > items.length && !later.length ? {} : { count: total };
  const pages =
    total > items.length &&
    pager({ hash: here, page, more: hasMore, label: 'Work pages', line: `Page ${page} · ${total} items` });
  const taskPages = areTasksPaged && pages;

  const taskList = [
    taskCards(open, here, actor.name),
    later.length > 0
      ? fold('More upcoming work', [taskCards(later, here, actor.name), taskPages], {
          due: total - open.length,
          className: 'my-work-fold',
        })
      : taskPages,
  ];
  const groups = html`<div class="my-work-groups">
    ${tasks.length > 0 && section(shows.length > 0 && 'Tasks', taskList, { level: 3, ...(ownShows.length > 0 && count) })}
    ${shows.length > 0 && showList(shows, listing)}
  </div>`;
  const isListed = shows.length > 0 || !(filter === 'current' && total > 0 && !items.length);
  return [
    controls(view, here, isSearching),
    isListed &&
      section(
        filters[filter]?.[1],
        tasks.length + shows.length > 0 ? groups : nothingListed(view),
        // The heads of the two columns say enough.
        ownShows.length > 0 ? { unseen: tasks.length > 0 } : count,
      ),
    !areTasksPaged && pages,
  ];
};
