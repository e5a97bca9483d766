/**
 * Keeps the reader on the page when they have refused to leave it. By then, the browser has already changed the
 * address, so this goes back to the history entry they came from, without overwriting any.
 */
let left: NavigationHistoryEntry | undefined;
let walkingBack = false;

/** Call it before other listeners are added, as they must not hear of the way back. */
export const watchMoves = (): void => {
  window.navigation?.addEventListener('currententrychange', ({ from, navigationType }) => {
    left = navigationType === 'push' || navigationType === 'traverse' ? from : undefined;
  });
  // When the path changes too, as on the way back to a show's shareable address, browsers send no `hashchange`.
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
