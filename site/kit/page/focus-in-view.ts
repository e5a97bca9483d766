/** Gives the focus to something that may stand outside the window, and moves the page no further than it has to. */
export const focusInView = (control: HTMLElement | null | undefined): void => {
  control?.focus({ preventScroll: true });
  control?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};
