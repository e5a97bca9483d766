/** Approves or refuses an account, for tests that are about something else. */
import type { ReviewDecision, ReviewQueue } from '../site/records/review-records.ts';

/** A request by a signed-in administrator. */
type Call = (method: string, path: string, body?: unknown) => Promise<{ body: Record<string, unknown> }>;

/**
 * Works in three requests: find the review, preview the decision, then confirm it. It throws if
 * the preview or the decision reports an error.
 */
export const decideAccount = async (
  call: Call,
  username: string,
  decision: ReviewDecision,
  memberMessage = 'Thank you for writing.',
): Promise<void> => {
  const { items } = (await call('GET', `/admin/reviews?queue=accounts&q=@${username}`)).body as unknown as ReviewQueue;
  // The search may return other people too, so the username is compared exactly.
  const { key = '', version } = items.find(({ person }) => person.username === username) ?? {};
  // Both steps send the same decision, version and message; `step` adds only what differs.
  const post = (step: object) =>
    call('POST', `/admin/reviews/item/${encodeURIComponent(key)}`, {
      decision,
      version,
      memberMessage,
      reason: 'Read it.',
      ...step,
    });
  const { body: looked } = await post({ action: 'preview' });
  // The signature from the preview ties this confirmation to it, so the order matters.
  const { body: done } = await post({ action: 'decide', preview: looked.signature, confirm: true });
  if (looked.error ?? done.error) throw new Error(String(looked.error ?? done.error));
};
