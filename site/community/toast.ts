/** A status message that is shown for six seconds. A new one replaces it. */
export const createToast = (line: HTMLElement) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (message: string, { success = false, approval = false } = {}): void => {
    line.textContent = message;
    line.hidePopover();
    // Reading the width makes the browser apply the style, so that the animation starts again.
    void line.offsetWidth;
    const mark = approval ? 'approval' : 'saved';
    line.dataset.success = success ? mark : '';
    // Opening it again puts it in front of a dialog that was opened meanwhile.
    line.showPopover();
    void import('../kit/page/clear-of-bars.ts').then((code) => code.standClear(line)).catch(() => {});
    clearTimeout(timer);
    timer = setTimeout(() => line.hidePopover(), 6_000);
  };
};
