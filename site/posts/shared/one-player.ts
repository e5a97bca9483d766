/** Makes sure that only one outside player is active, for samples and videos alike, and tells it when to stop. */

/** `left`: the address changed. `closed`: the dialog around it was closed. */
export type StopCause = 'left' | 'closed' | 'other';

interface Live {
  /** The element that contains the player. If a redraw removes it, the player stops, even if its row stays. */
  stage: HTMLElement;
  stop(cause: StopCause): void;
}

let live: Live | undefined;
let changes: MutationObserver | undefined;

/** Makes every other player unload. */
export const announcePlayer = (): void => void document.dispatchEvent(new Event('kx:music-intent'));

/** Stops the player if its element is no longer on the page. */
export const checkPlayer = (): void => {
  if (live && !live.stage.isConnected) live.stop('other');
};

const listen = (): MutationObserver => {
  document.addEventListener('kx:music-intent', () => live?.stop('other'));
  window.addEventListener('pagehide', () => live?.stop('other'));
  window.addEventListener('hashchange', () => live?.stop('left'));
  document.addEventListener(
    'close',
    ({ target }) => {
      if (live && target instanceof HTMLDialogElement && target.contains(live.stage)) live.stop('closed');
    },
    true,
  );
  return new MutationObserver(checkPlayer);
};

/** Stops the active player, and makes the one in `holder` active until `stop` ends it. */
export const takeTurn = (holder: HTMLElement, stop: Live['stop']) => {
  announcePlayer();
  const stage = document.createElement('div');
  holder.replaceChildren(stage);
  const mine = { stage, stop };
  live = mine;
  changes ??= listen();
  changes.observe(document.documentElement, { childList: true, subtree: true });
  return {
    /** Check this before handling late reports of a player. */
    owns: (): boolean => live === mine && stage.isConnected,
    /** A new element, which the service replaces by its frame. */
    slot: (): HTMLElement => stage.appendChild(document.createElement('div')),
    /** Ends the active player and removes it. */
    end(player?: { destroy(): void }): void {
      if (live === mine) {
        live = undefined;
        changes?.disconnect();
      }
      discard(player);
      stage.remove();
    },
  };
};

export const discard = (player?: { destroy(): void }): void => {
  try {
    player?.destroy();
  } catch {
    // Ignore the error: the caller removes the frame anyway.
  }
};
