/** The staff's side of the reviews: a queue or one request. */
import { path } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import { differsFromRecord, forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { stack } from '../../kit/parts.ts';
import { returnFrom } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { ReviewItem, ReviewQueue, ReviewQueueName } from '../../records/review-records.ts';
import { queuePage } from './queue-page.ts';
import { type Following, followingItem, followingList } from './review-live.ts';
import { reviewQueues } from './review-queues.ts';

export type StaffReviews = ReturnType<typeof createStaffReviews>;

export const createStaffReviews = (shell: ScreenHelpers) => {
  const { api } = shell;
  /** The page that was read last; it counts once it is mounted. */
  let coming: { route: string; follow: Following } | undefined;
  let page: { route: string; root: HTMLElement; live: ReturnType<Following> } | undefined;

  const shown = () => page?.live.record as ReviewItem | ReviewQueue;
  const boxes = () => [...(page?.root.querySelectorAll<HTMLInputElement>('[name=selected]') ?? [])];

  const framed = (queue: ReviewQueueName, body: Markup) =>
    shell.staffFrame(
      reviewQueues[queue].section,
      stack(body, { className: 'reviews', attributes: html`data-staff-reviews="staff"` }),
    );

  const deciding = deferredPage(async () =>
    (await import('./deciding.ts')).createDeciding(shell, () => page && { ...page, record: shown() }),
  );

  const count = (): void => {
    const line = page?.root.querySelector('[data-review-selected]');
    const form = page?.root.querySelector('#review-batch');
    const ticked = boxes().filter(({ checked }) => checked);
    const fitting = ticked.filter(({ dataset }) => 'fitsBatch' in dataset).length;
    const words = `${ticked.length} selected${fitting < ticked.length ? ` · ${fitting} can be approved here` : ''}`;
    if (line && line.textContent !== words) line.textContent = words;
    // A selection that was cleared again is nothing to be asked about.
    if (form && !differsFromRecord(form)) forgetTyping(form);
  };

  const readQueue = (name: ReviewQueueName, filters: URLSearchParams) => {
    const query = new URLSearchParams(filters);
    query.set('queue', name);
    if (!query.get('status')) query.set('status', 'pending');
    return api<ReviewQueue>(`/admin/reviews?${query}`);
  };

  return {
    async queue(visit: Visit, name: ReviewQueueName): Promise<Markup> {
      const load = () => readQueue(name, visit.query);
      const ready = () => (name === 'accounts' ? shell.state.session.approvalCounts?.accounts : undefined);
      const markup = (queue: ReviewQueue) => queuePage(queue, visit.hash, visit.actor, ready());
      const queue = await visit.fresh(load());
      coming = { route: '/admin/reviews/bulk', follow: followingList(queue, load, markup) };
      return framed(name, markup(queue));
    },

    async item(visit: Visit<{ review: string }>): Promise<Markup> {
      const route = path`/admin/reviews/item/${visit.at.review}`;
      const from = returnFrom(visit.hash);
      const load = () => api<ReviewItem>(route);
      const [item, { itemPage, queueBehind }] = await visit.fresh(Promise.all([load(), import('./item-page.ts')]));
      const back = from.startsWith('#/admin/') ? from : '';
      const queue = await visit.fresh(queueBehind(item, back, readQueue));
      const markup = (item: ReviewItem) => itemPage(item, back, visit.actor, queue);
      coming = { route, follow: followingItem(item, load, markup) };
      return framed(item.queue, markup(item));
    },

    mount(main: HTMLElement): void {
      const root = main.querySelector<HTMLElement>('[data-staff-reviews="staff"]');
      if (!root || !coming) return;
      page = { root, route: coming.route, live: coming.follow(root) };
      count();
    },

    stop(): void {
      deciding.stop();
      page?.live.stop();
      page = undefined;
    },

    count,

    /** An approval begins with a message, which goes again with the choice while nobody has changed it. */
    offerMessage({ value, form }: HTMLSelectElement): void {
      const { approved } = reviewQueues[shown().queue];
      const message = form?.elements.namedItem('memberMessage') as HTMLTextAreaElement;
      const before = message.value;
      if (value === 'approve') message.value ||= approved;
      else if (message.value === approved) message.value = '';
      // What was said about the empty field goes too.
      if (message.value !== before) message.dispatchEvent(new Event('input', { bubbles: true }));
    },

    selectAll(checked: boolean): void {
      for (const box of boxes()) if (box.checked !== checked) box.click();
    },

    deciding: deciding.ready,
  };
};
