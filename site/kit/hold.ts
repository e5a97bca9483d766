/** Holds controls while their write runs; whoever had the focus on one of them has it again afterwards. */
export const whileHeld = async <Result>(
  controls: readonly (HTMLButtonElement | HTMLSelectElement)[],
  work: () => Promise<Result>,
): Promise<Result> => {
  const focused = document.activeElement as HTMLElement | null;
  const hold = (busy: boolean) => {
    for (const control of controls) {
      control.disabled = busy;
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
