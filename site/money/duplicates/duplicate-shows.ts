/** The process of reviewing duplicate shows. Filters and the open review are kept until the site is reloaded. */
import { beforeWrite } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import type { Markup } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  DuplicateShowList,
  DuplicateShowPair,
  ShowMergePlan,
  ShowMergeResult,
} from '../../records/duplicate-show-records.ts';
import { duplicatesPage } from './duplicates-page.ts';
import { type OpenReview, sidesOf } from './review-panel.ts';
import type { Mode } from './room.ts';

/**
 * Kept between drawings: page() reads it, and take() merges each Step into it. A key left out of a
 * Step keeps its old value, while a key set to undefined clears it, which is how a review or a
 * notice is closed.
 */
interface Memory {
  filters: { q: string; date: string; page: number };
  review?: OpenReview | undefined;
  notice?: ShowMergeResult | undefined;
}

/** The changes after a form was answered. Without `focus`, the scroll position stays. */
interface Step extends Partial<Memory> {
  /**
   * Each name completes a hook such as data-duplicate-impact, so a new name needs an element with
   * that attribute and a tabindex to receive the focus.
   */
  focus?: 'review' | 'impact' | 'notice' | 'pairs';
  isWrite?: true;
}

/**
 * A function, because take() changes the memory object in place; one shared constant would bring
 * the last user's filters back after a reset.
 */
const fresh = (): Memory => ({ filters: { q: '', date: '', page: 0 } });
const closed = { review: undefined, notice: undefined };

export const createDuplicateShows = (shell: ScreenHelpers, mode: Mode) => {
  const route = mode === 'public' ? '/admin/records' : '/workspace/duplicate-shows';
  const onPage = (hook: string) => document.querySelector<HTMLElement>(`[data-duplicate-shows="${mode}"] ${hook}`);
  let memory = fresh();
  // The items of the last list that was read. A compare form sends just its index in this array,
  // so page() must replace the array together with the rows it draws.
  let pairs: DuplicateShowPair[] = [];
  let actor = '';
  // One lock for all forms of this screen and for close(): while a request runs, further
  // submissions are dropped.
  let isWorking = false;

  const post = <Answer>(action: string, sent: object) =>
    shell.api<Answer>(route, 'POST', { kind: 'event', action, ...sent });

  const previewOf = (review: OpenReview, showChoices: OpenReview['choices']) =>
    beforeWrite(post<ShowMergePlan>('preview', { ...idsOf(review), showChoices }));

  const idsOf = (review: OpenReview) => {
    const { keep, merge } = sidesOf(review);
    return { keepId: keep.id, mergeId: merge.id };
  };

  const opened = (): OpenReview => {
    if (!memory.review) throw new Error('Compare the two shows again.');
    return memory.review;
  };

  // A blocked pair gets no plan. For others the first plan is requested with no choices, and ready
  // stays false, so the merge form appears after an explicit preview.
  const compare = async (pair: DuplicateShowPair, primary = pair.a.id): Promise<Step> => {
    const review = { pair, primary, choices: {}, ready: false };
    const plan = pair.blocked ? undefined : await previewOf(review, {});
    return { review: { ...review, plan }, notice: undefined, focus: 'review' };
  };

  const decide = async (action: string, sent: object, data: FormData, usual: string): Promise<Step> => {
    const { message, ...result } = await post<ShowMergeResult>(action, { ...sent, ...textsOf(data, 'reason') });
    return { review: undefined, notice: { ...result, message: message || usual }, focus: 'notice', isWrite: true };
  };

  // The review is replaced after the answer has come, so a failed request leaves the old plan and
  // choices. Blockers send the focus to the review heading, because the impact section is not
  // drawn while there are some.
  const previewed = async (choices: OpenReview['choices']): Promise<Step> => {
    const review = opened();
    const plan = await previewOf(review, choices);
    return { review: { ...review, choices, plan, ready: true }, focus: plan.blocked.length ? 'review' : 'impact' };
  };

  const steps: Record<string, (data: FormData, requestId: string) => Promise<Step> | Step> = {
    filter: (data) => ({ ...closed, filters: { ...textsOf(data, 'q', 'date'), page: 0 } }),
    page: (data) => ({ ...closed, filters: { ...memory.filters, page: Number(data.get('page')) }, focus: 'pairs' }),
    compare: (data) => compare(pairs[Number(data.get('index'))] as DuplicateShowPair),
    inspect: async (data) => compare(await beforeWrite(post('inspect', textsOf(data, 'keepId', 'mergeId')))),
    // Choices start empty again after a swap, because they name sides, not records: with S1 kept,
    // 'merge' means S2, but once S2 is kept the same word means S1.
    swap: () => compare(opened().pair, sidesOf(opened()).merge.id),
    // Turns the select fields into choices: field.venue = merge becomes { venue: 'merge' }. The
    // prefix has six characters, and entries without it are left out.
    preview: (data) =>
      previewed(
        Object.fromEntries(
          [...data].flatMap(([name, side]) => (name.startsWith('field.') ? [[name.slice(6), String(side)]] : [])),
        ),
      ),
    merge(data, requestId) {
      const { ready, plan, choices } = opened();
      // choiceChanged() clears ready without a new drawing, so this is checked here as well as in
      // the panel.
      if (!ready || !plan || plan.blocked.length) throw new Error('Preview this merge first.');
      // The choices come from the review and not from this form, so that they are the ones with
      // which the plan of this token was requested.
      const sent = { showChoices: choices, token: plan.token, confirmSame: data.has('confirmSame'), requestId };
      return decide('merge', { ...idsOf(opened()), ...sent }, data, 'Shows merged.');
    },
    distinct: (data, requestId) => decide('distinct', { ...idsOf(opened()), requestId }, data, 'Shows kept separate.'),
    undo: (data, requestId) => decide('undo', { ...textsOf(data, 'id'), requestId }, data, 'Merge undone.'),
  };

  // The order matters: page() reads the memory while drawing, and the element to focus may not
  // exist until the drawing is done.
  const take = async ({ focus, isWrite, ...next }: Step): Promise<void> => {
    Object.assign(memory, next);
    // The next drawing shows the choices of its own plan.
    const choices = onPage('[data-duplicate-form="preview"]');
    if (choices) forgetTyping(choices);
    if (isWrite) await drawAfterWrite(shell, { session: true });
    else await drawBeside(document.querySelectorAll('[data-duplicate-form]'), () => shell.render({ again: 'read' }));
    if (!focus) return;
    const place = onPage(`[data-duplicate-${focus}]`);
    place?.focus({ preventScroll: true });
    place?.scrollIntoView({ block: 'start', behavior: 'instant' });
  };

  return {
    async page(visit: Visit): Promise<Markup> {
      // A change of user drops filters, review and notice before they are used for the query or
      // the page.
      if (visit.actor !== actor) memory = fresh();
      actor = visit.actor;
      const { q, date, page } = memory.filters;
      const query = new URLSearchParams({ kind: 'event', view: 'duplicate-shows', q, date, page: String(page) });
      const list = await visit.fresh(shell.api<DuplicateShowList>(`${route}?${query}`));
      pairs = list.items;
      const body = duplicatesPage(mode, list, memory.review, memory.notice);
      return mode === 'public' ? shell.staffFrame('duplicate-shows', body) : body;
    },

    form: sending({
      inert: true,
      async onConflict() {
        const { review } = memory;
        // The plan is requested again with the same choices, and its token replaces the old one.
        // Without a plan there is nothing to renew.
        if (review?.plan) await take(await previewed(review.choices));
        else await drawLatest(shell);
      },
      beside: () => memory.review?.plan?.token,
      async send(form: HTMLFormElement, data: FormData, requestId: string) {
        if (isWorking) return undefined;
        // Page and user are noted before the request and compared after it, so that a late answer
        // does not redraw another page or reach another user.
        const isHere = fromHere();
        const sender = shell.userId();
        isWorking = true;
        try {
          const step = await steps[form.dataset.duplicateForm ?? '']?.(data, requestId);
          if (isHere() && shell.userId() === sender) return step;
          // After a decision the pair can no longer be reviewed, even if its reviewer has opened another page.
          if (step?.isWrite) memory.review = undefined;
          return undefined;
        } finally {
          // In finally, since a thrown error would otherwise leave the lock set and later
          // submissions ignored.
          isWorking = false;
        }
      },
      saved: (step) => step && take(step),
    }),

    close: () => isWorking || take({ review: undefined, focus: 'pairs' }),

    /** Only the previewed choices can be merged, so a change hides the merge button. */
    choiceChanged(): void {
      if (memory.review) memory.review.ready = false;
      const impact = onPage('[data-duplicate-outcome]');
      // Hidden, not removed, so that the next preview still has the typed reason.
      impact?.setAttribute('hidden', '');
      // The confirming tick was for the earlier choices.
      impact?.querySelector<HTMLElement>(':checked')?.click();
      onPage('[data-duplicate-form="preview"] [type=submit]')?.classList.add('primary');
    },
  };
};

export type DuplicateShows = ReturnType<typeof createDuplicateShows>;
