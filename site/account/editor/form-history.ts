/** Undo for everything that can be changed in a form, including chosen files. */
import { type Control, controlsByKey } from '../../kit/forms/form-values.ts';

interface Kept {
  value: string;
  checked: boolean;
  files: FileList | null;
}

/** The values of some controls by their keys, which stay the same when the form is drawn again. */
type Step = Map<string, Kept>;

const longest = 20;

const snapshot = (form: HTMLFormElement): Step =>
  new Map(
    [...controlsByKey(form)]
      .filter(([, { name }]) => name)
      .map(([key, control]) => {
        const { checked = false, files = null } = control as Partial<HTMLInputElement>;
        return [key, { value: control.value, checked, files }];
      }),
  );

const putBack = (control: Control, { value, checked, files }: Kept): void => {
  const isBox = control instanceof HTMLInputElement;
  const isChanged = control.value !== value || (isBox && control.checked !== checked);
  if (control.type === 'file') (control as HTMLInputElement).files = files;
  else control.value = value;
  if (isBox) control.checked = checked;
  // A formatted text then draws its box again, and a list that depends on this field updates its options.
  if (isChanged) control.dispatchEvent(new CustomEvent('kx-typing-restored', { bubbles: true }));
};

export const formHistory = (form: HTMLFormElement) => {
  let present = snapshot(form);
  const past: Step[] = [];
  return {
    /** Records what has changed since the last call. */
    note(): void {
      const now = snapshot(form);
      const changed = [...present].filter(([key, { value, checked }]) => {
        const next = now.get(key);
        return next && (next.value !== value || next.checked !== checked);
      });
      present = now;
      if (!changed.length) return;
      past.push(new Map(changed));
      if (past.length > longest) past.shift();
    },
    /** Called when the form was drawn from a newer record. This is not a step that can be undone. */
    renewed(): void {
      present = snapshot(form);
    },
    /** Undoes the last step. Changes that `after` makes to adapt other fields are not recorded as a step. */
    undo(after: () => void): void {
      const controls = controlsByKey(form);
      for (const [key, kept] of past.pop() ?? []) {
        const control = controls.get(key);
        if (control) putBack(control, kept);
      }
      after();
      present = snapshot(form);
    },
    canUndo: (): boolean => past.length > 0,
  };
};
