/** Loads the page again for whoever is there now. No typing, timer or queue of the member before them remains. */

let isOver = false;
// The browser's question "Leave site?" would be about the typing of the person before, and answering it with "Cancel"
// would keep their page open.
addEventListener('beforeunload', (event) => isOver && event.stopImmediatePropagation(), true);

/** The result never resolves, as the page is about to be replaced. */
export const startAnew = (hash = location.hash): Promise<never> => {
  isOver = true;
  document.body.hidden = true;
  try {
    sessionStorage.clear();
  } catch {}
  history.replaceState({ left: true }, '', hash);
  location.reload();
  return new Promise(() => {});
};
