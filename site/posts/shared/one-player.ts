/** Only one outside player lives in the page, be it a sample or a video; here it is told when to stop. */

/** `left`: the address changed. `closed`: so did the dialog around it. */
export type StopCause = 'left' | 'closed' | 'other';

interface Live {
  /** What the player is built in. A redraw that takes it away ends the player, even where its row stays. */
  stage: HTMLElement;
  stop(cause: StopCause): void;
}

let live: Live | undefined;
let changes: MutationObserver | undefined;

/** Every other player unloads. */
export const announcePlayer = (): void => void document.dispatchEvent(new Event('kx:music-intent'));

/** Stops the player when its place has left the page. */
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

/** Stops whatever plays and gives the turn to a player in `holder`, until `stop` ends it. */
export const takeTurn = (holder: HTMLElement, stop: Live['stop']) => {
  announcePlayer();
  const stage = document.createElement('div');
  holder.replaceChildren(stage);
  const mine = { stage, stop };
  live = mine;
  changes ??= listen();
  changes.observe(document.documentElement, { childList: true, subtree: true });
  return {
    /** Late reports of a player ask this first. */
    owns: (): boolean => live === mine && stage.isConnected,
    /** A fresh element for the service to put its frame in place of. */
    slot: (): HTMLElement => stage.appendChild(document.createElement('div')),
    /** Gives the turn back and takes the player out. */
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
    // Its frame is taken out all the same.
  }
};
