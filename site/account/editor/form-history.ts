/** Steps back through everything that was changed in a form, chosen files included. */

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

interface Kept {
  control: Control;
  value: string;
  checked: boolean;
  files: FileList | null;
}

const longest = 20;

const snapshot = (form: HTMLFormElement): Kept[] =>
  ([...form.elements] as Control[])
    .filter((control) => control.name && !(control instanceof HTMLButtonElement))
    .map((control) => ({
      control,
      value: control.value,
      checked: control instanceof HTMLInputElement && control.checked,
      files: control instanceof HTMLInputElement ? control.files : null,
    }));

const differs = (one: Kept[], other: Kept[]): boolean =>
  one.length !== other.length ||
  one.some(({ value, checked }, at) => value !== other[at]?.value || checked !== other[at]?.checked);

const putBack = ({ control, value, checked, files }: Kept): void => {
  if (control instanceof HTMLInputElement && control.type === 'file') {
    control.files = files;
    return;
  }
  const isBox = control instanceof HTMLInputElement;
  const isChanged = control.value !== value || (isBox && control.checked !== checked);
  control.value = value;
  if (isBox) control.checked = checked;
  // A formatted text draws its box again, a list that depends on this field its choices.
  if (isChanged) control.dispatchEvent(new CustomEvent('kx-typing-restored', { bubbles: true }));
};

export const formHistory = (form: HTMLFormElement) => {
  let present = snapshot(form);
  const past: Kept[][] = [];
  return {
    /** Notes what has changed since the last call. */
    note(): void {
      const now = snapshot(form);
      if (!differs(now, present)) return;
      past.push(present);
      if (past.length > longest) past.shift();
      present = now;
    },
    /** Takes back the last step; what `after` brings in line with it is no step of its own. */
    undo(after: () => void): void {
      past.pop()?.forEach(putBack);
      after();
      present = snapshot(form);
    },
    canUndo: (): boolean => past.length > 0,
  };
};
