/** Holds controls, or whole forms, while their write runs; whoever had the focus there has it again afterwards. */
export const whileHeld = async <Result>(
  controls: readonly (HTMLButtonElement | HTMLSelectElement | HTMLInputElement | HTMLFormElement)[],
  work: () => Promise<Result>,
): Promise<Result> => {
  const { activeElement } = document;
  const focused = controls.some((control) => control.contains(activeElement)) ? (activeElement as HTMLElement) : null;
  const hold = (busy: boolean) => {
    for (const control of controls) {
      if (control instanceof HTMLFormElement) control.inert = busy;
      else control.disabled = busy;
      control.ariaBusy = busy ? 'true' : null;
    }
  };
  hold(true);
  try {
    return await work();
  } finally {
    hold(false);
    if (document.activeElement === document.body) focused?.focus({ preventScroll: true });
  }
};

/** Whoever writes keeps the field, and on a phone the keyboard, while they press one of these buttons. */
export const keepFocusOnPress = (buttons: string): void =>
  document.addEventListener('mousedown', (event) => {
    const isWriting = document.activeElement?.matches('input, textarea, select, [data-rich-editor]');
    if (isWriting && event.target instanceof Element && event.target.closest(buttons)) event.preventDefault();
  });
