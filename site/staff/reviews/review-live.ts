/** Polls for a page of the reviews: offers newer versions, and keeps what was typed. */
import { formSaved, mayDropTyping } from '../../kit/forms/typing.ts';
import { differsFromRecord } from '../../kit/forms/written-fields.ts';
import type { Markup } from '../../kit/markup.ts';
import { fold, linkButton, note } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { type LivePage, type LivePageSettings, livePage } from '../../kit/sync/live-page.ts';
import type { OwnReview, ReviewItem, ReviewRequest } from '../../records/review-records.ts';
import { evidence, words } from './review-parts.ts';

/**
 * Begins with a space because it is put after another sentence, as the `tail` of a form's message.
 */
export const retained = ' Your typed information is retained.';

const cleared = (text: string): Markup => note('error', text, { actions: linkButton('#/me', 'Open account') });

/**
 * The default wording for lists and items. The three `ended` texts differ by how the loss of
 * access was noticed: by a poll, by a write or by a confirmation.
 */
const texts = {
  current: 'Status checked. No source change.',
  newer: 'New source information is available. Your current entries are kept. Use Review latest to compare.',
  outdated: 'The recorded version changed. Check latest without losing your text.',
  outdatedPreview: 'Source changed. Check latest and preview again.',
  recheck: 'Retry status check',
  down: 'Could not refresh status. Last successful information remains; decisions still require a current preview.',
  retry: 'Retry status check',
  ended: cleared('This private review is no longer available in your current scope.'),
  endedByWrite: cleared('Your review access changed. Private content was cleared. Return to your account.'),
  endedByConfirmation: 'Review access changed. Private content cleared.',
};

/** Starts polling for a page that was loaded and drawn. Call it once the page is mounted. */
export type Following = (root: HTMLElement) => Pick<LivePage<{ version?: string }>, 'record' | 'stop'>;

/**
 * Binds the shared settings first and waits for the root element, which exists only after drawing.
 * `settings` is spread last so that a caller can replace `texts`; the interval and the redraw are
 * left out of its type and stay the same for all review pages.
 */
const following =
  <Shown extends object>(
    settings: Omit<LivePageSettings<Shown>, 'every' | 'draw'>,
    markup: (record: Shown) => Markup,
  ): Following =>
  (root) =>
    livePage<Shown>(root, { every: 6000, texts, draw: (next) => redraw(root, markup(next)), ...settings });

const editedForms = (root: ParentNode): HTMLFormElement[] =>
  [...root.querySelectorAll('form')].filter(differsFromRecord);

/**
 * Follows a list of requests, where new rows replace old ones and could take ticks or typed text
 * with them.
 */
export const followingList = <List extends { items: Partial<ReviewRequest>[] }>(
  shown: List,
  load: () => Promise<List>,
  markup: (list: List) => Markup,
): Following =>
  following(
    {
      shown,
      load,
      // Just these fields decide whether a list counts as new. Others, such as the age in seconds,
      // are left out, because an age that grows by itself would make each poll look like a change.
      compare: ({ items }) =>
        items.map(({ key, version, status, reviewer, appeal }) => [key, version, status, reviewer, appeal]),
      // A text here is the reason for holding new rows back, and an empty one lets them through. A
      // ticked box or a typed word that differs from the record is enough. Without a review root
      // the whole document is searched.
      withheld: () =>
        editedForms(document.querySelector('[data-staff-reviews]') ?? document).length
          ? 'Refresh queue to replace these rows. Selected decisions will need a fresh preview.'
          : '',
    },
    markup,
  );

/**
 * Sums up the newest record for comparison with what is being typed. `ready` is what tells a
 * reviewer's item from a member's own review; for the latter the spread adds nothing, so no
 * reviewer or readiness appears.
 */
const latestSource = (record: OwnReview | ReviewItem): Markup =>
  fold(
    'Latest source and readiness',
    evidence({
      status: words(record.status),
      verification: record.verification,
      ...('ready' in record && {
        reviewer: record.reviewer?.name ?? 'Not assigned',
        readiness_issues: record.ready.issues,
        submitted_information: record.evidence,
      }),
      member_message: record.memberMessage,
    }),
    { open: true, boxed: true },
  );

/**
 * Follows a single request. Unlike the list it offers a summary of the latest source, so that
 * typed text can stay while the reader compares. The texts are spread before `taken` is added, as
 * the passed object replaces the default one as a whole.
 */
export const followingItem = <Item extends OwnReview | ReviewItem>(
  shown: Item,
  load: () => Promise<Item>,
  markup: (item: Item) => Markup,
): Following => {
  const taken = 'Latest source loaded. Your typed text is retained; preview again before confirming.';
  return following({ shown, load, latest: latestSource, texts: { ...texts, taken } }, markup);
};

/**
 * The refresh that a person asks for, which may discard typing. The question comes first, and a
 * refusal leaves forms and page untouched.
 */
export const refreshByHand = async (shell: ScreenHelpers, button: HTMLElement): Promise<void> => {
  const page = button.closest('[data-staff-reviews]') as Element;
  if (!mayDropTyping(editedForms(page), 'Refresh and discard these unsaved review edits?')) return;
  // Every form is reset and marked as saved before the page is read again. In the other order, the
  // redraw would still meet forms that count as edited.
  for (const form of page.querySelectorAll('form')) {
    form.reset();
    formSaved(form);
  }
  await shell.render({ again: 'read' });
};
