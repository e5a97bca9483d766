/**
 * An iPhone closes and reloads a page without a question, and drops one that waits in the background. What was typed
 * in a guarded form and not saved then stays with the tab, and is there again when the same page opens.
 */
import { formsByKey } from '../kit/forms/form-values.ts';
import { putBack, type TypedFields, typedIn } from '../kit/forms/typing.ts';
import { deviceStore } from '../kit/sync/device-store.ts';

interface Interrupted {
  hash: string;
  forms: [form: string, typed: [string, { value: string; recorded: string }][]][];
}

const kept = deviceStore<Interrupted>('kx-interrupted-typing', { tab: true, keptFor: 24 * 60 * 60 * 1000 });

export const keepInterruptedTyping = (guarded: () => readonly string[], member: () => string): void => {
  const typing = (): Interrupted['forms'] =>
    [...formsByKey(document)]
      .filter(([, form]) => form.matches(guarded().join() || 'none'))
      .map(([name, form]): Interrupted['forms'][number] => [name, [...typedIn(form)]])
      .filter(([, typed]) => typed.length > 0);

  const before = kept.get(member());
  kept.remove(member());
  if (before?.hash === location.hash) {
    const forms = formsByKey(document);
    for (const [name, typed] of before.forms) {
      const form = forms.get(name);
      if (form) putBack(form, new Map(typed) satisfies TypedFields);
    }
  }

  /** Whoever was asked has answered that it may go. */
  let isAsked = false;
  addEventListener('beforeunload', () => {
    isAsked = true;
  });
  addEventListener(
    'input',
    () => {
      isAsked = false;
    },
    true,
  );
  const keep = () => {
    const forms = isAsked ? [] : typing();
    if (forms.length) kept.set(member(), { hash: location.hash, forms });
    else kept.remove(member());
  };
  addEventListener('pagehide', keep);
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') keep();
    else kept.remove(member());
  });
};
