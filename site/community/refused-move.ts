/**
 * Keeps the page that stands when a move to another address was refused. The browser has moved by then, so we walk
 * back to the entry the reader came from; nothing in their history is written over.
 */
let left: NavigationHistoryEntry | undefined;
let walkingBack = false;

/** Stands before everybody else who hears of moves: the walk back is none. */
export const watchMoves = (): void => {
  window.navigation?.addEventListener('currententrychange', ({ from, navigationType }) => {
    left = navigationType === 'push' || navigationType === 'traverse' ? from : undefined;
  });
  // Where the path changes too, as on the way back to a show's shareable address, the browser tells nobody.
  addEventListener('popstate', () => {
    if (left?.url && new URL(left.url).pathname !== location.pathname)
      dispatchEvent(new HashChangeEvent('hashchange', { oldURL: left.url, newURL: location.href }));
  });
  addEventListener(
    'hashchange',
    (event) => {
      if (!walkingBack) return;
      walkingBack = false;
      event.stopImmediatePropagation();
    },
    true,
  );
};

export const refuseMove = ({ oldURL }: HashChangeEvent): void => {
  if (!left) {
    history.replaceState(history.state, '', oldURL);
    return;
  }
  walkingBack = true;
  navigation.traverseTo(left.key).committed?.catch(() => {
    walkingBack = false;
  });
};
