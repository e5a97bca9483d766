/**
 * Important writes take two steps: the server first says exactly what a write would do, and the person then confirms
 * just that. This file handles the steps without a page; a desk says how its server is asked, brings its own texts, and
 * draws each state.
 */
import { type Api, messageOf, statusOf } from '../answers.ts';
import { loadGuard } from '../load-guard.ts';
import { beforeSending, underRequestId } from './request-ids.ts';

export type Review<Preview, Answer> =
  /** The person is filling in the form; the message says why the last step failed. */
  | { at: 'input'; message: string; failure: unknown }
  /** The preview is shown; a message says why the last confirmation failed. */
  | { at: 'preview'; preview: Preview; message: string; failure?: unknown }
  | { at: 'done'; answer: Answer };

/** How the server is asked in each step. */
export interface TwoSteps<Input, Preview, Answer> {
  /** Saves nothing. */
  preview(input: Input): Promise<Preview>;
  apply(input: Input, preview: Preview, requestId: string): Promise<Answer>;
}

interface Reviewing<Input, Preview, Answer> extends TwoSteps<Input, Preview, Answer> {
  /**
   * Follow the server's message: `refused` when there is no preview, `failed` when the write could not be carried out.
   */
  texts: { refused: string; failed: string };
  show(review: Review<Preview, Answer>): unknown;
}

/** A text that is the same for every write, or depends on its input. */
type Word<Input> = string | ((input: Input) => string);

/** Uses the same path for both steps. The confirmation carries the signature of the preview. */
export const signed = <Input extends object, Preview extends { signature: string }, Answer = unknown>(
  api: Api,
  route: Word<Input>,
  action: Word<Input> = 'apply',
  previewAction: Word<Input> = 'preview',
): TwoSteps<Input, Preview, Answer> => {
  const read = (word: Word<Input>, input: Input) => (typeof word === 'string' ? word : word(input));
  return {
    preview: (input) => api<Preview>(read(route, input), 'POST', { ...input, action: read(previewAction, input) }),
    apply: (input, { signature }, requestId) =>
      api<Answer>(read(route, input), 'POST', {
        ...input,
        action: read(action, input),
        preview: signature,
        confirm: true,
        requestId,
      }),
  };
};

export const reviewedWrite = <Input extends object, Preview, Answer>({
  preview,
  apply,
  texts,
  show,
}: Reviewing<Input, Preview, Answer>) => {
  const previews = loadGuard();
  let held: { input: Input; preview: Preview; sender: string } | undefined;
  let applying = false;

  const drop = (): void => {
    previews.drop();
    held = undefined;
  };

  const backToInput = (failure: unknown, text: string) =>
    show({ at: 'input', message: messageOf(failure) + text, failure });

  return {
    /** Asks the server what a write would do. `sender` names the form or button that asks for it. */
    async preview(input: Input, sender = ''): Promise<void> {
      if (applying) return;
      drop();
      const isNewest = previews.begin();
      try {
        const answer = await beforeSending(sender, preview(input));
        if (!isNewest()) return;
        held = { input, preview: answer, sender };
        show({ at: 'preview', preview: answer, message: '' });
      } catch (failure) {
        if (isNewest()) backToInput(failure, texts.refused);
      }
    },

    /**
     * Carries out the write that was previewed. `more` holds the fields that are only needed now, as a password.
     * Confirming again after a failure repeats the same request, so that nothing is saved twice when an answer was
     * lost.
     */
    async confirm(more: Partial<Input> = {}): Promise<void> {
      if (!held || applying) return;
      const looked = held;
      const input = { ...looked.input, ...more };
      applying = true;
      try {
        const answer = await underRequestId(looked.sender, [input, looked.preview], (requestId) =>
          apply(input, looked.preview, requestId),
        );
        drop();
        show({ at: 'done', answer });
      } catch (failure) {
        // The preview no longer matches what would happen, or the input has changed meanwhile.
        if (statusOf(failure) === 409 || held !== looked) {
          drop();
          backToInput(failure, texts.failed);
        } else show({ at: 'preview', preview: looked.preview, message: messageOf(failure) + texts.failed, failure });
      } finally {
        applying = false;
      }
    },

    /** Forgets the preview, because the input is being changed or the page is left. */
    drop,
  };
};
