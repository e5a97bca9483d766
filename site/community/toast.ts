/** One status line for six seconds; a new one takes the place of the old. */
export const createToast = (line: HTMLElement) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (message: string, { success = false, approval = false } = {}): void => {
    line.textContent = message;
    line.hidePopover();
    // Laid out once without a mark, the line plays its animation from the start.
    void line.offsetWidth;
    const mark = approval ? 'approval' : 'saved';
    line.dataset.success = success ? mark : '';
    // Opened anew, it stands above a dialog that was opened meanwhile.
    line.showPopover();
    void import('../kit/page/clear-of-bars.ts').then((code) => code.standClear(line)).catch(() => {});
    clearTimeout(timer);
    timer = setTimeout(() => line.hidePopover(), 6_000);
  };
};
