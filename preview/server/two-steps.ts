/**
 * Writes that are previewed first and then confirmed. A signature is valid once, for one person, one path, one body and
 * one revision.
 */
import { type AuditLine, audit } from '../staff/audit.ts';
import { body, type Call, digest, once, refuse, secret, signedIn } from './http.ts';

export const stores = () => ({
  /** By signature: the previews that can be confirmed. */
  previews: new Map<string, { over: string; action: string }>(),
});

export interface Plan<Preview, Answer> {
  /** A value that must be the same at the confirmation as it was at the preview. */
  revision?: unknown;
  preview: Preview;
  /** Carries out the action. `late` has the fields that only the confirmation sends. */
  apply(late: Record<string, unknown>): Promise<Answer> | Answer;
  /** The audit line, added after `apply`. */
  audit?: Omit<AuditLine, 'actor'>;
}

const outdated = 'This changed since it was previewed.';

const inOrder = (value: unknown): unknown =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? Object.entries(value)
        .sort(([a], [b]) => (a < b ? -1 : 1))
        .map(([key, inner]) => [key, inOrder(inner)])
    : value;

/**
 * Answers both steps. Check the caller's right before. `plan` checks the body and changes nothing; it runs for each
 * step, so that a confirmation is refused if it is no longer possible. It gets only the signed fields, with the
 * `action` of the preview both times (`preview`, one that ends so, or any with `previewOnly`).
 */
export const twoSteps = async <Body, Preview extends object, Answer>(
  call: Call,
  plan: (sent: Partial<Body>) => Plan<Preview, Answer>,
  lateFields: readonly string[] = ['currentPassword', 'confirmation'],
  about?: string,
): Promise<(Preview & { signature: string }) | Answer> => {
  const { town } = call.var;
  const account = signedIn(call);
  const { action, preview, previewOnly, confirm, requestId, ...rest } = await body(call);
  const part = (isLate: boolean) =>
    Object.fromEntries(Object.entries(rest).filter(([name]) => lateFields.includes(name) === isLate));
  const planned = (action: string) => {
    const sent: object = { ...part(false), action };
    const made = plan(sent as Partial<Body>);
    return { made, over: digest([account.id, about ?? call.req.path, inOrder(sent), made.revision]) };
  };

  if (typeof action === 'string' && ((about ? call.req.path : action).endsWith('preview') || previewOnly === true)) {
    const { made, over } = planned(action);
    const signature = secret();
    town.previews.set(signature, { over, action });
    return { ...made.preview, signature };
  }
  return once(town, account, requestId, async () => {
    if (confirm !== true) refuse(400, 'Preview this first, then confirm it.');
    const signature = String(preview);
    const looked = town.previews.get(signature) ?? refuse(409, outdated);
    const { made, over } = planned(about ? String(action) : looked.action);
    if (over !== looked.over) refuse(409, outdated);
    town.previews.delete(signature);
    try {
      const answer = await made.apply(part(true));
      if (made.audit) audit(town, { ...made.audit, actor: account });
      return answer;
    } catch (failure) {
      // After a failure, such as a wrong password, the same preview can be confirmed again.
      town.previews.set(signature, looked);
      throw failure;
    }
  });
};

/**
 * Like `twoSteps`, for a preview that has a path of its own, which ends in `preview`. Both paths pass the same `about`,
 * and the `action` is part of what is signed.
 */
export const twoPaths = <Preview extends object, Answer>(
  call: Call,
  about: string,
  plan: (sent: Record<string, unknown>) => Plan<Preview, Answer>,
) => twoSteps<Record<string, unknown>, Preview, Answer>(call, plan, [], about);
