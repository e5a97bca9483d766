/** The saved view that was picked on Today, for the task list of its show. */
let picked: { show: string; view: string } | undefined;

export const pickView = (show: string, view: string): void => {
  picked = { show, view };
};

/** Returns the id of the picked view for a show once, and forgets it. */
export const takePickedView = (show: string): string | undefined => {
  const view = picked?.show === show ? picked.view : undefined;
  picked = undefined;
  return view;
};
