/** The saved view that Today hands to the task list of a show. */
let picked: { show: string; view: string } | undefined;

export const pickView = (show: string, view: string): void => {
  picked = { show, view };
};

/** The id of the view that was picked for a show, once. */
export const takePickedView = (show: string): string | undefined => {
  const view = picked?.show === show ? picked.view : undefined;
  picked = undefined;
  return view;
};
