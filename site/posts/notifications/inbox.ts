/** The inbox: a page of notifications, narrowed by the address, and changed several at a time. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { pager } from '../../kit/parts/pager.ts';
import { button, countBadge, dotted, errorLine, filterBar, fold, linkButton } from '../../kit/parts.ts';
import { followPage } from '../../kit/sync/follow-page.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { waitingOffers } from '../../pages/shared/waiting-offers.ts';
import type { NotificationInbox, NotificationItem } from '../../records/notification-records.ts';
import type { Session } from '../../records/session-records.ts';
import { type Center, type CenterPage, inboxRoute, noticeTime } from './center.ts';
import { actionLabels, applyCounts, mark } from './marks.ts';

export const createInbox = ({ shell, frame, form, press }: Center): CenterPage => {
  /** What the page that stands was drawn from. */
  let held: { shown: NotificationInbox; load(): Promise<NotificationInbox> } | undefined;

  return {
    async page(view, { query: asked, fresh }) {
      const query = new URLSearchParams(asked);
      if (view.work && !query.has('surface')) query.set('surface', 'work');
      const load = () => shell.api<NotificationInbox>(`/notifications?${query}`);
      const [inbox, offers] = await fresh(Promise.all([load(), view.work ? nothing : waitingOffers(shell)]));
      held = { shown: inbox, load };
      const { unread, items, page, hasMore: more } = inbox;
      if (unread !== shell.state.session.notificationCounts?.unread) applyCounts(shell, { unread });
      const route = inboxRoute(view.work);
      // Nobody has caught up while an offer waits above.
      const isDone = isEmpty(offers) || inbox.empty === 'filtered';
      return frame(
        view,
        'Notifications',
        html`<strong class="notification-unread"${!unread && html` data-none`}>${unread} unread</strong> One inbox for community & work.`,
        html`${offers}<div class="notification-inbox line-folds">
          ${!view.work && elsewhere(shell.state.session)}
          ${filters(inbox, query)}
          ${items.length ? list(items, query) : isDone && nothingFound(inbox, route)}
        </div>
        ${pager({ hash: `${route}?${query}`, page, more, previous: 'Newer updates', next: 'Older updates', label: 'Notification pages' })}`,
      );
    },

    drawn(root) {
      const list = root.querySelector<HTMLElement>('.notification-inbox');
      if (list && held) void followPage(shell, list, held);
    },

    forms: [
      form('filters', {
        passing: true,
        send(_, data) {
          const query = new URLSearchParams([...data] as [string, string][]);
          shell.go(`${inboxRoute(location.hash.startsWith('#/work/'))}?${query}`);
        },
      }),
      form('bulk', {
        latest: 'unversioned',
        send(_, data) {
          if (!data.has('ids')) throw new Error('Select at least one update.');
          return mark(shell, data.getAll('ids'), data.get('action'));
        },
        saved: () => drawAfterWrite(shell),
      }),
    ],

    listeners: [
      // The bell and the tab lead here too: what they announce is read at once.
      {
        on: 'click',
        hook: 'a[href="#/notifications"], a[href="#/work/notifications"]',
        takes: (link) => link.getAttribute('href') === location.hash,
        run: () => shell.render({ preserveOnError: true }),
      },
      press('[data-notice-open], [data-notice-follow]', async (link) => {
        const isHere = fromHere();
        await mark(shell, [link.dataset.noticeOpen ?? link.dataset.noticeFollow], 'read');
        if (isHere()) shell.go(link.getAttribute('href') ?? location.hash);
      }),
      {
        on: 'change',
        hook: '[data-notification-form="bulk"] [type="checkbox"]',
        run(element) {
          const box = element as HTMLInputElement;
          const all = box.form?.querySelector('[data-notice-all]') as HTMLInputElement;
          const rows = [...(box.form?.querySelectorAll<HTMLInputElement>('[name="ids"]') ?? [])];
          if (box === all) for (const row of rows) row.checked = all.checked;
          all.checked = rows.every(({ checked }) => checked);
          all.indeterminate = !all.checked && rows.some(({ checked }) => checked);
          // What can be done with a ticked update shows itself.
          if (box.checked) all.closest('details')?.setAttribute('open', '');
        },
      },
    ],
  };
};

/** Changes to the member's participation, and what becomes of their shared pages, are read on pages of their own. */
const elsewhere = ({ participationChanges = 0, pageUpdates = 0 }: Session) =>
  participationChanges + pageUpdates > 0 &&
  html`<div class="notification-elsewhere">
    ${participationChanges > 0 && html`<a href="#/participation">Participation updates ${countBadge(participationChanges)}</a>`}
    ${pageUpdates > 0 && html`<a href="#/my-bands">Shared page updates ${countBadge(pageUpdates)}</a>`}
  </div>`;

/** Both forms are known by their query, so that what was chosen for one list is not carried to another. */
const filters = ({ categories }: NotificationInbox, query: URLSearchParams): Markup => {
  const choices: [name: string, label: string, usual: string, Record<string, string>][] = [
    ['surface', 'Area', 'all', { all: 'All', work: 'Work', community: 'Community' }],
    ['filter', 'Status', 'all', { all: 'Inbox', unread: 'Unread', dismissed: 'Dismissed' }],
    ['category', 'Type', '', { '': 'All types', ...categories }],
  ];
  const search = query.get('search') ?? '';
  const narrowed = choices.map(([name, , usual, labels]) => {
    const value = query.get(name) ?? usual;
    return value !== usual && Object.hasOwn(labels, value) && labels[value];
  });
  return fold(
    html`Search & filter<span class="notification-tool-rest"> updates</span>`,
    filterBar({
      attributes: html`data-notification-form="filters" data-key="filters ${query.toString()}"`,
      search: input('search', 'Search', search, 'search', html`placeholder="Show, task or update"`),
      filters: [
        choices.map(([name, label, usual, labels]) =>
          selectField(name, label, Object.entries(labels), query.get(name) ?? usual),
        ),
        button('Apply filters', { submit: true }),
      ],
    }),
    { line: [search && `“${search}”`, ...narrowed] },
  );
};

const kindOf = ({ type, surface }: NotificationItem): string => `${type} · ${surface}`;

/** What more than half of them are: then only the others say what they are. */
const usualKind = (items: readonly NotificationItem[]): string | undefined => {
  const kinds = items.map(kindOf);
  return kinds.find((kind) => kinds.filter((other) => other === kind).length * 2 > kinds.length);
};

/** The times name no year: the first update of an earlier one stands below its number. */
const yearAbove = ({ created }: NotificationItem, before?: NotificationItem) => {
  const year = new Date(created).getFullYear();
  const yearBefore = (before ? new Date(before.created) : new Date()).getFullYear();
  return year < yearBefore && html`<li class="notification-year">${year}</li>`;
};

const list = (items: NotificationItem[], query: URLSearchParams): Markup => {
  const usual = usualKind(items);
  return html`<form class="line-folds" data-notification-form="bulk" data-key="bulk ${query.toString()}">
    ${fold(
      html`Manage several<span class="notification-tool-rest"> updates</span>`,
      html`<div class="notification-bulk">
        <label class="checkbox-line"><input type="checkbox" data-notice-all>Select this page</label>
        ${selectField('action', 'Selected updates', Object.entries(actionLabels), query.get('filter') === 'dismissed' ? 'restore' : 'read')}
        ${button('Apply to selected', { submit: true })}
      </div>`,
    )}
    ${errorLine()}
    <ul class="notification-list">${items.map((item, index) => html`${yearAbove(item, items[index - 1])}${row(item, usual)}`)}</ul>
  </form>`;
};

const holds: Record<string, string> = { quiet: 'quiet hours', digest_pending: 'next digest' };

/** Why it does not count on the bell. */
const silence = ({ muted, enabled, alertState }: NotificationItem): string | undefined => {
  if (muted) return 'muted';
  return enabled === false ? 'alerts off' : holds[alertState];
};

export const contextLine = ({ context }: Pick<NotificationItem, 'context'>, isNamed = false) =>
  context &&
  html`<p class="notification-context${isNamed && ' sr-only'}">${dotted(context.title, dayLabel(context.date))}</p>`;

const row = (item: NotificationItem, usual?: string): Markup =>
  html`<li class="notification-row${!item.read && ' is-unread'}${silence(item) && ' is-silent'}" data-id="${item.id}">
    <label class="tick"><input type="checkbox" name="ids" value="${item.id}"><span class="sr-only">Select ${item.body}</span></label>
    <div class="notification-words">
      <h2>${!item.read && html`<span class="notification-dot" role="img" aria-label="Unread"></span>`}<a href="${path`#/notifications/${item.id}`}" data-notice-open="${item.id}">${item.body}</a></h2>
      ${contextLine(item, item.body.includes(item.context?.title ?? ''))}
      <p class="notification-time muted">${dotted(noticeTime(item.created), silence(item))}</p>
      ${item.accessEnded && html`<p class="notification-ended">${item.explanation}</p>`}
      <p class="notification-kind${kindOf(item) === usual && ' sr-only'}">${item.type}<span${item.surface !== 'work' && html` class="sr-only"`}> · ${item.surface}</span></p>
    </div>
  </li>`;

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
