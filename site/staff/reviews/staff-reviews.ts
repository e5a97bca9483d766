/** The staff's side of the reviews: a queue or one request. */
import { path } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { differsFromRecord } from '../../kit/forms/written-fields.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { stack } from '../../kit/parts.ts';
import { returnFrom } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { ReviewItem, ReviewQueue, ReviewQueueName } from '../../records/review-records.ts';
import { queuePage } from './queue-page.ts';
import { type Following, followingItem, followingList } from './review-live.ts';
import { reviewQueues } from './review-queues.ts';

export type StaffReviews = ReturnType<typeof createStaffReviews>;

/**
 * `queue` and `item` load a record, leave its route and follower in `coming`, and return the
 * markup. `mount` then finds that markup in the document and starts the follower, and `stop` ends
 * it.
 */
export const createStaffReviews = (shell: ScreenHelpers) => {
  const { api } = shell;
  /** The page that was loaded last. It becomes the current one when it is mounted. */
  let coming: { route: string; follow: Following } | undefined;
  // Set from `mount` until `stop`. Outside that time it is undefined, and the helpers below find
  // no boxes and no record.
  let page: { route: string; root: HTMLElement; live: ReturnType<Following> } | undefined;

  // Reads the follower's record at the time of the call. The cast hides that the result is
  // undefined without a page, so check `page` first, as `deciding` does.
  const shown = () => page?.live.record as ReviewItem | ReviewQueue;
  const boxes = () => [...(page?.root.querySelectorAll<HTMLInputElement>('[name=selected]') ?? [])];

  const framed = (queue: ReviewQueueName, body: Markup) =>
    shell.staffFrame(
      reviewQueues[queue].section,
      stack(body, { className: 'reviews', attributes: html`data-staff-reviews="staff"` }),
    );

  // Passes a function instead of the page itself, so the deciding code gets the page and record
  // that are current when it asks, or undefined when none is mounted.
  const deciding = deferredPage(async () =>
    (await import('./deciding.ts')).createDeciding(shell, () => page && { ...page, record: shown() }),
  );

  const count = (): void => {
    const line = page?.root.querySelector('[data-review-selected]');
    const form = line?.closest('form');
    const words = `${boxes().filter(({ checked }) => checked).length} selected`;
    if (line && line.textContent !== words) line.textContent = words;
    // If the selection was cleared again, leaving needs no question.
    if (form && !differsFromRecord(form)) forgetTyping(form);
  };

  return {
    // The route's queue replaces one in the address, and a missing or empty status becomes
    // pending: `queue=access&page=2` on the accounts route asks for
    // `queue=accounts&page=2&status=pending`.
    async queue(visit: Visit, name: ReviewQueueName): Promise<Markup> {
      const query = new URLSearchParams(visit.query);
      query.set('queue', name);
      if (!query.get('status')) query.set('status', 'pending');
      const load = () => api<ReviewQueue>(`/admin/reviews?${query}`);
      const markup = (queue: ReviewQueue) => queuePage(queue, visit.hash);
      const queue = await visit.fresh(load());
      // Set only after the load has succeeded. The follower gets the same `load` and `markup` as
      // the first drawing.
      coming = { route: '/admin/reviews/bulk', follow: followingList(queue, load, markup) };
      return framed(name, markup(queue));
    },

    async item(visit: Visit<{ review: string }>): Promise<Markup> {
      const route = path`/admin/reviews/item/${visit.params.review}`;
      const from = returnFrom(visit.hash);
      const load = () => api<ReviewItem>(route);
      const [item, { itemPage }] = await visit.fresh(Promise.all([load(), import('./item-page.ts')]));
      // Only an address below the desk is kept: `#/admin/band-access` stays, while `#/me` becomes
      // an empty string.
      const back = from.startsWith('#/admin/') ? from : '';
      const markup = (item: ReviewItem) => itemPage(item, back, visit.actor);
      coming = { route, follow: followingItem(item, load, markup) };
      return framed(item.queue, markup(item));
    },

    mount(main: HTMLElement): void {
      const root = main.querySelector<HTMLElement>('[data-staff-reviews="staff"]');
      if (!root || !coming) return;
      page = { root, route: coming.route, live: coming.follow(root) };
      // Has to follow the assignment of `page`, through which the boxes are found.
      count();
    },

    stop(): void {
      deciding.stop();
      page?.live.stop();
      page = undefined;
    },

    count,

    selectAll(checked: boolean): void {
      // A click fires the change event that updates the count, which setting `checked` would not.
      // It also toggles, so boxes already in the wanted state are skipped.
      for (const box of boxes()) if (box.checked !== checked) box.click();
    },

    deciding: deciding.ready,
  };
};
