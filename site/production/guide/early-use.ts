/** Protects typing and delays presses between the drawing of a guide and the loading of its code. */
import { messageOf } from '../../kit/answers.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { holdUnsavedWork, saveUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import type { DrawnGuide } from './guide-binding.ts';

/** The phase switcher has been moved out of the guide, into the header. */
const buttons = '[data-guide-shell] button, [data-guide-action]';

/** Starts loading the code. Returns a function that waits until it is bound, and that tries again after a failure. */
export const holdEarlyUse = <Code>(
  { root, signal }: Pick<DrawnGuide, 'root' | 'signal'>,
  load: () => Promise<Code>,
  bind: (code: Code) => void,
  toast: (message: string) => void,
): (() => Promise<void>) => {
  const waiting = new AbortController();
  const early = AbortSignal.any([signal, waiting.signal]);
  const held: (() => void)[] = [];

  const catchUp = async (): Promise<void> => {
    if (early.aborted) return;
    const code = await load();
    if (early.aborted) return;
    waiting.abort();
    bind(code);
    for (const again of held) again();
  };

  const ask = (): Promise<void> =>
    catchUp().catch((failure) => {
      held.length = 0;
      if (!early.aborted) toast(messageOf(failure));
    });

  const hold = (event: Event, again: () => void): void => {
    event.preventDefault();
    event.stopPropagation();
    held.push(again);
    void ask();
  };

  const listening = { capture: true, signal: early };
  const press = (event: Event): void => {
    const pressed = (event.target as Element).closest<HTMLButtonElement>(buttons);
    if (pressed) hold(event, () => pressed.click());
  };
  // Enter in a field presses the form's first button, so this also covers submitted forms.
  root.addEventListener('click', press, listening);
  root.addEventListener('change', () => void ask(), listening);

  const dirty = () => [...root.querySelectorAll('[data-guide-form="phase"]')].some(hasTyping);
  holdUnsavedWork(root, { dirty, toast, save: () => catchUp().then(() => saveUnsavedWork(root)) }, early);
  void ask();
  return catchUp;
};
