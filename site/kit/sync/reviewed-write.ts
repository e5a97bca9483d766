/**
 * Consequential work is looked at twice: the server says exactly what a write would do, the person
 * confirms just that, and only then it is done. This is the course of it without a page around it; a
 * desk brings the way its server is asked and its own texts, and draws each state.
 */
import { type Api, messageOf, statusOf } from '../answers.ts';
import { loadGuard } from '../load-guard.ts';
import { beforeSending, underRequestId } from './request-ids.ts';

export type Review<Preview, Answer> =
  /** Something is being entered, and this is why the last step failed. */
  | { at: 'input'; message: string; failure: unknown }
  /** What the write would do is looked at; a message says why the last confirmation failed. */
  | { at: 'preview'; preview: Preview; message: string; failure?: unknown }
  | { at: 'done'; answer: Answer };

/** How the server is asked for both steps. */
export interface TwoSteps<Input, Preview, Answer> {
  /** Changes nothing. */
  preview(input: Input): Promise<Preview>;
  apply(input: Input, preview: Preview, requestId: string): Promise<Answer>;
}

interface Reviewing<Input, Preview, Answer> extends TwoSteps<Input, Preview, Answer> {
  /** Said after the server's message, when there is no preview and when the preview could not be carried out. */
  texts: { refused: string; failed: string };
  show(review: Review<Preview, Answer>): unknown;
}

/** A word that is the same for every write, or follows from its input. */
type Word<Input> = string | ((input: Input) => string);

/** One path for both steps; the confirmation carries the signature of what was shown. */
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
    /** Asks what the write would do that the form or button known as `sender` asks for. */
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
     * Does what was looked at, with what is only asked for now: a password, a choice among the effects.
     * After a failure the same confirmation is the same request, so an answer that was lost does no harm.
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
        // What was looked at is no longer what would happen, or the input has moved on meanwhile.
        if (statusOf(failure) === 409 || held !== looked) {
          drop();
          backToInput(failure, texts.failed);
        } else show({ at: 'preview', preview: looked.preview, message: messageOf(failure) + texts.failed, failure });
      } finally {
        applying = false;
      }
    },

    /** The input is being changed, or the page is left: what was looked at no longer counts. */
    drop,
  };
};
