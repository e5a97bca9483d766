/** The notification center's routes: the list, one notice, and marking them. */

import { Hono } from 'hono';
import { sought } from '../../../site/kit/words.ts';
import type {
  NotificationAction,
  NotificationCounts,
  NotificationDetail,
  NotificationInbox,
  NotificationItem,
} from '../../../site/records/notification-records.ts';
import { body, type Env, member, oneOf, ownedBy, refuse, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isInInbox, type Notice, notificationCounts } from '../notices.ts';
import { alertsFor, categories, categoryLabels, isMuted, muteKeys, settingsOf } from './alerts.ts';
import { muteTarget, whyEnded } from './reach.ts';

/**
 * With 45 matches there are three pages, and the last holds five. Asking for page 9 then gives
 * page 3, and a page that is not a number gives page 1.
 */
const pageSize = 20;

/**
 * The part that the list and the detail view share. Once access has ended, the reason takes the
 * place of the notice's own note, and the show's title and date are left out.
 */
const factsOf = (town: Town, notice: Notice) => {
  const ended = whyEnded(town, notice);
  const show = ended ? undefined : town.shows.get(notice.show ?? '');
  const explanation = ended ?? notice.note;
  return {
    id: notice.id,
    read: notice.seen === true,
    type: categories[notice.category][1],
    surface: notice.kind === 'work' ? ('work' as const) : ('community' as const),
    body: notice.text,
    ...(show && { context: { title: show.title, date: show.date } }),
    created: new Date(notice.at).toISOString(),
    accessEnded: ended !== undefined,
    ...(explanation && { explanation }),
  };
};

/** Somebody's whole inbox, the newest first. */
const inboxOf = (town: Town, account: string): Notice[] =>
  ownedBy(town.notices, account)
    .filter(isInInbox)
    .reverse()
    .sort((one, other) => other.at - one.at);

/**
 * An unknown id, another member's notice and a kind outside the inbox all get the same 404, so the
 * answer does not tell them apart.
 */
const ownNotice = (town: Town, account: string, id: string): Notice => {
  const notice = town.notices.get(id);
  return notice?.account === account && isInInbox(notice) ? notice : refuse(404, 'This update is no longer available.');
};

/**
 * Each action sets one field and leaves the other alone: a notice that was unread when dismissed
 * is still unread when restored.
 */
const marks: Record<NotificationAction, Pick<Notice, 'seen' | 'dismissed'>> = {
  read: { seen: true },
  unread: { seen: false },
  dismiss: { dismissed: true },
  restore: { dismissed: false },
};

export const routes = new Hono<Env>()
  .get('/notifications', (call) => {
    const { town } = call.var;
    const { id: account } = member(call);
    const { search = '', surface = 'all', filter, category, page: asked } = call.req.query();
    // If there is nothing to search for, the split leaves one empty word, which every text
    // includes, so all notices match.
    const words = sought(search).split(/\s+/);
    const settings = settingsOf(town, account);
    // Made once for the request, so every notice is judged by the same settings and at the same
    // moment.
    const alertOf = alertsFor(town, account);
    const all = inboxOf(town, account);
    const found = all.flatMap((notice): NotificationItem[] => {
      const facts = factsOf(town, notice);
      // Every word must occur somewhere in the label, the text or the show's title, in any order.
      // A notice whose access has ended can't be found by its show, as that is no longer in its
      // facts. Dismissed notices appear only under their own filter, which shows nothing else.
      const written = sought(`${facts.type} ${facts.body} ${facts.context?.title ?? ''}`);
      const fits =
        Boolean(notice.dismissed) === (filter === 'dismissed') &&
        !(filter === 'unread' && facts.read) &&
        ['', 'all', facts.surface].includes(surface) &&
        (!category || category === notice.category) &&
        words.every((word) => written.includes(word));
      // Muted notices and those of a category that is off stay in the list; these values only let
      // it say so.
      const enabled = settings.categories[notice.category].inApp !== 'off';
      return fits ? [{ ...facts, muted: isMuted(settings, notice), enabled, alertState: alertOf(notice) }] : [];
    });
    // If the requested page has become empty, the last one is shown.
    const page = Math.max(1, Math.min(Math.trunc(Number(asked)) || 1, Math.ceil(found.length / pageSize)));
    // `all` does not count as narrowing. The answer is `filtered` only if the inbox holds
    // something that the choices exclude; a member without any notices gets `none` even while
    // searching.
    const narrowed = search.trim() || category || [surface, filter].some((choice) => choice && choice !== 'all');
    return call.json({
      unread: notificationCounts(town, account).unread,
      categories: categoryLabels,
      items: found.slice((page - 1) * pageSize, page * pageSize),
      empty: narrowed && all.length && !found.length ? 'filtered' : 'none',
      page,
      hasMore: found.length > page * pageSize,
    } satisfies NotificationInbox);
  })
  .post('/notifications/actions', async (call) => {
    const { town } = call.var;
    const { id: account } = member(call);
    const { ids, action } = await body(call);
    const mark = marks[oneOf(Object.keys(marks) as NotificationAction[], action, 'Choose what to do with them.')];
    // Every id is looked up before the first mark is set, so one that is refused leaves all the
    // others unchanged.
    const notices = texts(ids).map((id) => ownNotice(town, account, id));
    if (!notices.length) refuse(400, 'Select at least one update.');
    for (const notice of notices) Object.assign(notice, mark);
    // Counted after the marks are set, so the answer already reflects them.
    return call.json(notificationCounts(town, account) satisfies NotificationCounts);
  })
  .get('/notifications/:id', (call) => {
    const { town } = call.var;
    const { id: account } = member(call);
    const notice = ownNotice(town, account, call.req.param('id'));
    const facts = factsOf(town, notice);
    const { muted } = settingsOf(town, account);
    const name = town.profiles.get(notice.actor ?? '')?.display_name;
    // Offers only what is not muted yet: at most the show and the source, and nothing once access
    // has ended. The changes and the link are withheld in that case too, and the link leads back
    // to the inbox.
    const mutable = facts.accessEnded ? [] : muteKeys(notice).filter((key) => !muted.includes(key));
    return call.json({
      ...facts,
      ...(name && { actor: { name } }),
      changes: (!facts.accessEnded && notice.changes) || [],
      href: facts.accessEnded ? '#/notifications' : notice.href,
      dismissed: notice.dismissed === true,
      muteTargets: mutable.map((key) => muteTarget(town, key)),
      delivery: { state: town.noticeDeliveries.get(notice.id)?.state ?? 'not_requested' },
    } satisfies NotificationDetail);
  });
