/** One status line for six seconds; a new one takes the place of the old. */
export const createToast = (line: HTMLElement) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (message: string, { success = false, approval = false } = {}): void => {
    line.textContent = message;
    // Opened anew, it stands above a dialog that was opened meanwhile.
    line.hidePopover();
    line.showPopover();
    delete line.dataset.success;
    if (success) {
      // Laid out once without the mark, the line plays its animation from the start.
      void line.offsetWidth;
      line.dataset.success = approval ? 'approval' : 'saved';
    }
    clearTimeout(timer);
    timer = setTimeout(() => line.hidePopover(), 6_000);
  };
};
