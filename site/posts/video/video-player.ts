/** The player of a video card. Nothing is loaded from YouTube before the visitor agrees on that card. */
import { focusAndReveal } from '../../kit/page/page-position.ts';
import { type YouTubePlayer, youtubeOptions, youtubePlayerApi } from '../music/player-scripts.ts';
import { discard, takeTurn } from '../shared/one-player.ts';

/**
 * Shared by all cards: it stops the player that was started last, and is undefined when none is
 * running.
 */
let stopActive: (() => void) | undefined;

/** Handles a press on one of a card's player buttons. */
export const pressVideo = (button: HTMLElement): void => {
  const card = button.closest<HTMLElement>('.kx-video-card');
  if (!card?.isConnected) return;
  const { consent, status } = partsOf(card);
  if (button.matches('[data-video-load]')) consent.hidden = !consent.hidden;
  else if (button.matches('[data-video-consent]')) void load(card);
  else {
    // The text is set after stopping, and a press with no active player changes only the text.
    stopActive?.();
    status.textContent = 'Player unloaded.';
  }
};

/**
 * Each card must contain all five parts, because the cast hides a missing one until it is used.
 */
const partsOf = (card: HTMLElement) => {
  const part = (selector: string) => card.querySelector(selector) as HTMLElement;
  return {
    watch: part('[data-video-load]'),
    consent: part('.kx-video-consent'),
    holder: part('[data-video-frame]'),
    status: part('[data-video-state]'),
    unload: part('[data-video-stop]'),
  };
};

const load = async (card: HTMLElement): Promise<void> => {
  const { watch, consent, holder, status, unload } = partsOf(card);
  let player: YouTubePlayer | undefined;

  // stop and fail use turn and timer, which are declared further down, so neither may run before
  // those lines.
  const stop = (): void => {
    // Read before the unload button is hidden, since hiding it can drop the focus that should go
    // to the watch button.
    const hadFocus = card.contains(document.activeElement);
    stopActive = undefined;
    clearTimeout(timer);
    turn.end(player);
    unload.hidden = true;
    if (hadFocus) focusAndReveal(watch);
  };

  const fail = (): void => {
    // A late error or timeout, after the turn has passed on, must not overwrite the card's newer
    // status.
    if (!turn.owns()) return;
    stop();
    status.textContent =
      'The embedded player is unavailable. Open on YouTube, or read the transcript here when available.';
  };

  const onReady = (): void => {
    clearTimeout(timer);
    // A player can become ready after its turn is over. It is then discarded without touching the
    // card.
    if (!turn.owns()) {
      discard(player);
      return;
    }
    status.textContent = 'Player ready. Use YouTube’s controls to play.';
    // The player has pushed the focused button down, so bring it into view.
    if (document.activeElement === unload) focusAndReveal(unload);
  };

  const turn = takeTurn(holder, stop);
  // Covers a script or player that never answers: after 12 seconds the card reports failure,
  // unless onReady or stop clears the timer.
  const timer = setTimeout(fail, 12_000);
  // Set after takeTurn, because the stop function of an earlier player clears this variable.
  stopActive = stop;
  status.textContent = 'Loading YouTube…';
  unload.hidden = false;
  // The button must be visible to take the focus, and it takes it before the consent part is
  // hidden.
  unload.focus({ preventScroll: true });
  consent.hidden = true;
  try {
    const { Player } = await youtubePlayerApi();
    const options = youtubeOptions(card.dataset.videoId ?? '', 320, { cc_load_policy: 1 });
    // Ownership is checked again because the turn may have ended while the script was loading.
    if (turn.owns()) player = new Player(turn.slot(), { ...options, events: { onReady, onError: fail } });
  } catch {
    fail();
  }
};
