/** The inbox: a page of notifications with the filters of its address, several of which can be changed at once. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { pager } from '../../kit/parts/pager.ts';
import { button, cluster, countBadge, dotted, errorLine, filterBar, fold, linkButton } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { NotificationInbox, NotificationItem } from '../../records/notification-records.ts';
import type { Session } from '../../records/session-records.ts';
import { type Center, type CenterPage, inboxRoute, noticeTime } from './center.ts';
import { actionLabels, applyCounts, mark } from './marks.ts';

/**
 * The address holds the filters. The filter form only changes the address, the page turns its
 * query into a request, and the same query goes into the pager and the keys of the forms.
 */
export const createInbox = ({ shell, frame, form, press }: Center): CenterPage => ({
  async page(view, { query: asked, fresh }) {
    // This is a copy, so adding the surface below does not change the query that was passed in.
    const query = new URLSearchParams(asked);
    // Only a missing surface is filled in: `filter=dismissed` becomes
    // `filter=dismissed&surface=work`, but a member who chose `surface=all` on the work inbox
    // keeps it.
    if (view.work && !query.has('surface')) query.set('surface', 'work');
    const inbox = await fresh(shell.api<NotificationInbox>(`/notifications?${query}`));
    const { unread, items, page, hasMore: more } = inbox;
    // The list can bring a newer count than the session has, or the first one. Only `unread` is
    // passed on, so the stored work and community counts and the workspace badge stay as they are.
    if (unread !== shell.state.session.notificationCounts?.unread) applyCounts(shell, { unread });
    const route = inboxRoute(view.work);
    return frame(
      view,
      'Notifications',
      html`<strong class="notification-unread"${!unread && html` data-none`}>${unread} unread</strong> One inbox for community & work.`,
      html`${!view.work && elsewhere(shell.state.session)}
        <div>${filters(inbox, query)}${items.length ? list(items, query) : nothingFound(inbox, route)}</div>
        ${pager({ hash: `${route}?${query}`, page, more, previous: 'Newer updates', next: 'Older updates', label: 'Notification pages' })}`,
    );
  },

  forms: [
    form('filters', {
      staysUnsaved: true,
      // Nothing is sent to the server here. The new address is made from the form's fields alone,
      // and as the page number is not one of them, changed filters start without it.
      send(_, data) {
        const query = new URLSearchParams([...data] as [string, string][]);
        shell.go(`${inboxRoute(location.hash.startsWith('#/work/'))}?${query}`);
      },
    }),
    form('bulk', {
      onConflict: 'kept',
      // The row checkboxes share one name, so `getAll` is needed to get every ticked id. Unticked
      // boxes are not in the form data, which is how an empty selection is noticed before a
      // request is made.
      send(_, data) {
        if (!data.has('ids')) throw new Error('Select at least one update.');
        return mark(shell, data.getAll('ids'), data.get('action'));
      },
      // By now `mark` has updated the badges; the redraw brings the changed list and clears the
      // ticks.
      saved: () => drawAfterWrite(shell),
    }),
  ],

  listeners: [
    // If the inbox is open already, a press on the bell or the tab loads it again.
    {
      on: 'click',
      hook: 'a[href="#/notifications"], a[href="#/work/notifications"]',
      // Only a link to exactly the current hash is taken, since following it would not change the
      // address. At `#/notifications?filter=unread` the link to `#/notifications` differs and is
      // followed as usual.
      takes: (link) => link.getAttribute('href') === location.hash,
      run: () => shell.render({ again: 'read' }),
    },
    press('[data-notice-open], [data-notice-follow]', async (link) => {
      // Has to be called before the wait. If the member has gone elsewhere by the time the answer
      // arrives, the link must not pull them back.
      const isHere = fromHere();
      // Rows carry the id in `data-notice-open`, the button of a single notification in
      // `data-notice-follow`. A refusal throws here, so the member stays on the page.
      await mark(shell, [link.dataset.noticeOpen ?? link.dataset.noticeFollow], 'read');
      if (isHere()) shell.go(link.getAttribute('href') ?? location.hash);
    }),
    {
      on: 'change',
      hook: '[data-notification-form="bulk"] [type="checkbox"]',
      // Works in both directions: the upper box sets the rows, and the rows set the upper box. The
      // rows have to be set first, because the state of the upper box is then worked out from
      // them. With one of two rows ticked it is unchecked and indeterminate; with both it is
      // checked.
      run(element) {
        const box = element as HTMLInputElement;
        const all = box.form?.querySelector('[data-notice-all]') as HTMLInputElement;
        const rows = [...(box.form?.querySelectorAll<HTMLInputElement>('[name="ids"]') ?? [])];
        if (box === all) for (const row of rows) row.checked = all.checked;
        all.checked = rows.every(({ checked }) => checked);
        all.indeterminate = !all.checked && rows.some(({ checked }) => checked);
      },
    },
  ],
});

/** Links to changes of the member's participation and to inquiries about work, which have pages of their own. */
const elsewhere = ({ participationChanges = 0 }: Session): Markup =>
  cluster([
    html`<a href="#/participation">Participation updates ${countBadge(participationChanges)}</a>`,
    html`<a href="#/inquiries">Private work inquiries</a>`,
  ]);

/** The key of both forms includes the query, so that choices for one list are not restored in another. */
const filters = ({ categories }: NotificationInbox, query: URLSearchParams): Markup => {
  // The third entry is the value shown when the address does not name the filter. For the type it
  // is the empty string, which is also the key of "All types"; the other types come with the
  // inbox.
  const choices: [name: string, label: string, usual: string, Record<string, string>][] = [
    ['surface', 'Area', 'all', { all: 'All', work: 'Work', community: 'Community' }],
    ['filter', 'Status', 'all', { all: 'Inbox', unread: 'Unread', dismissed: 'Dismissed' }],
    ['category', 'Type', '', { '': 'All types', ...categories }],
  ];
  return fold(
    'Search & filter updates',
    filterBar({
      attributes: html`data-notification-form="filters" data-key="filters ${query.toString()}"`,
      search: input('search', 'Search', query.get('search') ?? '', 'search', html`placeholder="Show, task or update"`),
      filters: [
        choices.map(([name, label, usual, labels]) =>
          selectField(name, label, Object.entries(labels), query.get(name) ?? usual),
        ),
        button('Apply filters', { submit: true }),
      ],
    }),
  );
};

/**
 * The form encloses the list as well as the tools, so the ticks in the rows are part of its data.
 * Among dismissed updates the first action offered is to restore.
 */
const list = (items: NotificationItem[], query: URLSearchParams): Markup =>
  html`<form data-notification-form="bulk" data-key="bulk ${query.toString()}">
    ${fold(
      'Manage several updates',
      cluster([
        html`<label class="checkbox-line"><input type="checkbox" data-notice-all>Select this page</label>`,
        selectField(
          'action',
          'Selected updates',
          Object.entries(actionLabels),
          query.get('filter') === 'dismissed' ? 'restore' : 'read',
        ),
        button('Apply to selected', { submit: true }),
      ]),
    )}
    ${errorLine()}
    <ul class="notification-list">${items.map(row)}</ul>
  </form>`;

/**
 * An alert state that is not listed here gives undefined, and the row then shows its time without
 * a reason.
 */
const holds: Record<string, string> = { quiet: 'quiet hours', digest_pending: 'next digest' };

/** The reason why it does not count on the bell. */
const silence = ({ muted, enabled, alertState }: NotificationItem): string | undefined => {
  // The order decides when several reasons apply: a muted update with alerts off says only
  // "muted".
  if (muted) return 'muted';
  // Compared with false, so that an update without the field does not count as switched off.
  return enabled === false ? 'alerts off' : holds[alertState];
};

/**
 * Gives a falsy value when there is no context, which the templates of the inbox and of the single
 * notification leave out.
 */
export const contextLine = ({ context }: Pick<NotificationItem, 'context'>) =>
  context && html`<p class="notification-context">${dotted(context.title, dayLabel(context.date))}</p>`;

/**
 * The title is a real link, but a press on it goes through the `data-notice-open` listener, which
 * marks the update as read before it follows the address.
 */
const row = (item: NotificationItem): Markup =>
  html`<li class="notification-row${!item.read && ' is-unread'}" data-id="${item.id}">
    <label class="tick"><input type="checkbox" name="ids" value="${item.id}"><span class="sr-only">Select ${item.body}</span></label>
    <div class="notification-words">
      <p class="notification-kind">${!item.read && html`<span class="notification-dot" role="img" aria-label="Unread"></span>`}${item.type} · ${item.surface}</p>
      <h2><a href="${path`#/notifications/${item.id}`}" data-notice-open="${item.id}">${item.body}</a></h2>
      ${contextLine(item)}
      <p class="notification-time muted">${dotted(noticeTime(item.created), silence(item))}</p>
      ${item.accessEnded && html`<p class="notification-ended">${item.explanation}</p>`}
    </div>
  </li>`;

/**
 * The button leads to the route without a query. The route is that of the current inbox, so
 * clearing the filters of the work inbox stays in the work inbox.
 */
const nothingFound = ({ empty }: NotificationInbox, route: string): Markup => {
  const [title, words] =
    empty === 'filtered'
      ? ['No updates match these filters', 'Try another search or show all statuses.']
      : ['You’re caught up', 'Show changes, offers and feedback will appear here when there’s something for u.'];
  return html`<section class="panel stack notification-empty">
    <h2>${title}</h2>
    <p class="muted">${words}</p>
    ${linkButton(route, 'Clear filters')}
  </section>`;
};
