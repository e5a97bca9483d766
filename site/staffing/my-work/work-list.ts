/** The list of My Work with its filters, its search and its pages. */
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { fold, section, tabs } from '../../kit/parts.ts';
import { pathOf, queryOf, withQuery } from '../../kit/return-links.ts';
import type { MyWorkView } from '../../records/my-work-records.ts';
import { notice, type Way, workCards } from './work-cards.ts';

/**
 * The keys are the values of `filter` in the address, and their order is that of the tabs. Typed
 * by plain strings, so an unknown filter passes the type check and finds nothing.
 */
const filters = {
  current: ['Current', 'All current work'],
  waiting_me: ['Waiting on me', 'Waiting on me'],
  waiting_others: ['Waiting on others', 'Waiting on others'],
  history: ['History', 'Work history'],
} as Record<string, [tab: string, title: string]>;

/** The address of the same view with one value changed, starting at its first page. */
export const viewWith = (hash: string, name: string, value: string): string => {
  const query = queryOf(hash);
  // Must come before the new value is set, because `room.ts` also uses this function to set `page`
  // itself. From `?q=bins&page=3`, choosing the role `sound` gives `?q=bins&role=sound`.
  query.delete('page');
  if (value) query.set(name, value);
  else query.delete(name);
  return withQuery(pathOf(hash), query);
};

const controls = ({ filter, role, roles, q }: MyWorkView, here: string, isSearching: boolean): Markup[] => {
  // The empty id stands for no role: its tab removes `role` from the address.
  const roleTabs = [
    { id: '', label: 'All roles' },
    ...roles.map(({ id, label, count }) => ({ id, label: `${label} ${count}` })),
  ];
  // The tabs start from `here`, so changing the state keeps the role and the search. The fold
  // stays open during a search even when the text has just been emptied; otherwise the field would
  // be hidden while in use.
  return [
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
      ],
      { open: Boolean(q || role) || isSearching, boxed: true },
    ),
  ];
};

const nothingListed = ({ filter, role, roles, q, eligible, hasAssignments, links }: MyWorkView): Markup => {
  const chosen = roles.find(({ id }) => id === role);
  const availability: Way = [links.availability, 'Set availability'];
  // False for a member who is not eligible, which the notice for no assignments uses to offer the
  // profile instead.
  const browse: Way = eligible && [links.opportunities, 'Browse open roles'];
  // The cases go from the narrowest to the widest. This one needs a chosen role with a count of
  // exactly 0; with a search or another filter the general advice below fits better.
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

export const workList = (view: MyWorkView, here: string, isSearching: boolean): Value => {
  const { filter, items, total, page, hasMore } = view;
  // With a total of 4 but no listed items, the current view would claim that there is nothing to
  // act on. The section is left out then, while the filters remain.
  const isListed = !(filter === 'current' && total > 0 && !items.length);
  // The section counts the items on this page, whereas the pager line shows the total.
  return [
    controls(view, here, isSearching),
    isListed &&
      section(filters[filter]?.[1], items.length ? workCards(items, here) : nothingListed(view), {
        count: items.length,
      }),
    total > 20 &&
      pager({ hash: here, page, more: hasMore, label: 'Work pages', line: `Page ${page} · ${total} items` }),
  ];
};
