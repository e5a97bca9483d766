/** The two steps of every decision about a request, and its assignment. Loads once a queue or a request is shown. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type { ReviewItem, ReviewPreview, ReviewQueue } from '../../records/review-records.ts';
import { retained } from './review-live.ts';

/**
 * Builds the two-step decision for a single request, an appeal or a batch from a queue, and the
 * separate form that assigns a reviewer. A submitted form becomes an `Input`, whose fields alone
 * decide which preview and confirm actions are sent. The record on the page supplies the versions,
 * so each request says which state the reviewer had in view. Route and record are read through
 * `current` at the time of use, which keeps one instance valid while pages change.
 */
type Input = Record<string, unknown>;
type Drawing = typeof import('./decision-preview.ts');

/** The current page. */
interface Opened {
  route: string;
  root: HTMLElement;
  record: ReviewItem | ReviewQueue;
}

/** The preview and confirm actions of an input, whose kind is known by its fields. */
const stepsOf = (input: Input) => {
  // A batch is recognised by `items` and an appeal by `outcome`; what remains is a single
  // decision. Renaming either field in `input` would send the wrong action.
  if ('items' in input) return { look: 'preview', confirm: 'apply' };
  return 'outcome' in input
    ? { look: 'appeal_preview', confirm: 'appeal_resolve' }
    : { look: 'preview', confirm: 'decide' };
};

export const createDeciding = (shell: ScreenHelpers, current: () => Opened | undefined) => {
  const { api } = shell;
  const route = () => current()?.route ?? '';
  // The cast hides that nothing may be open, so callers that can run without a page must check for
  // undefined themselves.
  const shown = () => current()?.record as ReviewItem | ReviewQueue;

  const input = (form: HTMLFormElement, data: FormData): Input => {
    const record = shown();
    const said = { ...textsOf(data, 'reason', 'memberMessage'), approvedActions: data.getAll('approvedActions') };
    if ('items' in record) {
      // An empty selection stops here with a message, before any preview is requested.
      const keys = data.getAll('selected');
      if (!keys.length) throw new Error('Select at least one request first.');
      // Keys come from the form but versions from the loaded queue. With a and b ticked and only a
      // at version 4 in the queue, the result is just a with version 4.
      const items = record.items.flatMap(({ key, version }) => (keys.includes(key) ? { key, version } : []));
      return { ...said, ...textsOf(data, 'decision'), items, queue: record.queue };
    }
    const asked =
      form.dataset.staffReviewForm === 'decision'
        ? textsOf(data, 'decision', 'internalNote')
        : textsOf(data, 'outcome');
    return { ...said, ...asked, version: record.version };
  };

  const steps = signed<Input, ReviewPreview>(
    api,
    route,
    (sent) => stepsOf(sent).confirm,
    (sent) => stepsOf(sent).look,
  );
  /** Loaded for the first preview. */
  let drawing: Drawing | undefined;

  const review = reviewPage<Input, ReviewPreview>(shell, {
    ...steps,
    // Fetches the preview and its drawing code side by side, and stores the latter before
    // returning. The cast in `panel` relies on this order.
    async preview(sent) {
      const [preview, loaded] = await Promise.all([steps.preview(sent), import('./decision-preview.ts')]);
      drawing = loaded;
      return preview;
    },
    input,
    panel: (preview) => (drawing as Drawing).decisionPanel(preview, shown()),
    session: true,
    texts: {
      refused: retained,
      failed: ' Nothing has been assumed saved. Your text is retained.',
      done: 'Decision recorded for the exact preview.',
    },
  });

  const version = () => (shown() as Partial<ReviewItem> | undefined)?.version;
  const reviewerId = () => (shown() as Partial<ReviewItem> | undefined)?.reviewer?.id ?? '';

  return {
    stop: review.stop,

    reviewed: review.form,

    assignment: {
      inert: true,
      tail: retained,
      onConflict: 'kept',
      beside: version,
      // Choosing the present reviewer again is refused, except for that reviewer. If u7 is
      // assigned, u2 cannot choose u7, but u7 can do so to add a reason. The version sent is the
      // one of the record on the page.
      send(_, data, requestId) {
        const { owner, reason } = textsOf(data, 'owner', 'reason');
        // Whoever writes that they take over has not done so yet. The reviewer may still record a further reason.
        if (owner === reviewerId() && owner !== shell.userId())
          throw new Error('The reviewer is still the same. Choose another one.');
        return api(route(), 'POST', {
          owner,
          reason,
          action: 'assign',
          approvedActions: [],
          version: version(),
          requestId,
        });
      },
      saved: () => drawAfterWrite(shell, { message: 'Reviewer assignment saved.', session: true }),
    } satisfies Sending<unknown>,
  };
};
