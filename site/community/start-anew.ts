/** Loads the page anew for whoever is there now. Nothing of the member before them stays: no typing, timer or queue. */

let isOver = false;
// "Leave site?" would ask the next person about the words of the last one, and could keep them on the old page.
addEventListener('beforeunload', (event) => isOver && event.stopImmediatePropagation(), true);

/** Whoever waits for this waits until the page is gone. */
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
