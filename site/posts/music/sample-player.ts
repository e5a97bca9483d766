/**
 * The sample player of a music row. Nothing is loaded from a service before the visitor agrees, and they are asked
 * every time.
 */
import type { MusicTarget, PlayerService } from '../../records/music-records.ts';
import { musicTarget } from '../shared/music-context.ts';
import { discard, type StopCause, takeTurn } from '../shared/one-player.ts';
import { playTime } from '../shared/player-parts.ts';
import { type Reported, type SampleController, type SampleFailure, servicePlayers } from './service-players.ts';

/**
 * Also kept in the row's `data-playback`, from where `toggle` and `time` read it back.
 */
export type MusicPlaybackState = 'loading' | 'ready' | Reported | 'stopped' | SampleFailure | 'consent_declined';

/**
 * 'playing' is left out because its text needs the service's name, which `report` puts in.
 */
const messages: Record<Exclude<Reported, 'playing'> | SampleFailure, string> = {
  paused: 'Paused.',
  buffering: 'Buffering…',
  ended: 'Sample ended.',
  gesture: 'Playback needs another tap. Press Play in the service player.',
  blocked:
    'The player was blocked or did not respond. Check your browser’s third-party settings, retry, or open the service.',
  unavailable: 'This sample is unavailable for embedding. Open the service or choose another act.',
  failed: 'Playback failed. Try again or open the service.',
};

/**
 * 'silenced' is added to the causes of turn-taking, as it comes from the Mute button of a service
 * without volume control.
 */
const stopMessages: Record<StopCause | 'silenced', string> = {
  other: 'Stopped. Player unloaded.',
  left: 'Stopped when u left this page.',
  closed: 'Stopped when the preview closed.',
  silenced: 'Silenced by unloading Spotify. Press Play to start again; Spotify does not expose volume control here.',
};

const playLabels: Partial<Record<MusicPlaybackState, string>> = {
  playing: 'Pause',
  loading: 'Loading…',
  paused: 'Resume',
};

/**
 * The casts hide a missing element, so a row's markup must contain all these parts.
 */
const partsOf = (row: HTMLElement) => {
  const part = (selector: string) => row.querySelector(selector) as HTMLButtonElement;
  const control = (action: string) => part(`[data-music-action="${action}"]`);
  return {
    row,
    play: control('play'),
    mute: control('mute'),
    stop: control('stop'),
    load: control('load'),
    consent: part('.kx-music-consent'),
    dataNote: part('[data-music-data-note]'),
    status: part('.kx-music-state'),
    holder: part('[data-music-frame]'),
    timeLine: part('.kx-music-time'),
  };
};

type Parts = ReturnType<typeof partsOf>;

/**
 * The controls of the sample that is loading or loaded. `load` sets it and `end` clears it.
 */
let active: { row: HTMLElement; toggle(): void; mute(): void; stop(): void } | undefined;

/** Handles a press on one of a row's buttons. */
export const pressMusic = (button: HTMLElement): void => {
  const row = button.closest<HTMLElement>('[data-music-row]');
  if (!row?.isConnected) return;
  const parts = partsOf(row);
  // Undefined for a row whose sample is not loaded. Mute and Stop then do nothing, and Play asks
  // for consent instead of toggling.
  const own = active?.row === row ? active : undefined;
  const presses: Record<string, () => void> = {
    play: () => (own ? own.toggle() : ask(parts)),
    cancel: () => decline(parts),
    mute: () => own?.mute(),
    stop: () => own?.stop(),
    load() {
      // The target is worked out from the row's link at each press, and a link that is not
      // playable loads nothing.
      const target = musicTarget(row.dataset.url);
      if (target?.playable) load(parts, target);
    },
  };
  presses[button.dataset.musicAction ?? '']?.();
};

/**
 * The cast is needed because `connection` is missing from the standard DOM types and from some
 * browsers. The media query is a second way to learn the same wish.
 */
const savesData = (): boolean =>
  (navigator as { connection?: { saveData?: boolean } }).connection?.saveData === true ||
  matchMedia('(prefers-reduced-data: reduce)').matches;

const ask = ({ consent, dataNote }: Parts): void => {
  // A second press on Play closes the question again.
  consent.hidden = !consent.hidden;
  dataNote.textContent = savesData() ? 'Data saving is on. Loading anyway may use extra data.' : '';
};

const decline = ({ row, consent, status, play }: Parts): void => {
  consent.hidden = true;
  row.dataset.playback = 'consent_declined';
  status.textContent = 'Player kept unloaded. U can still open the music service.';
  play.focus();
};

const show = ({ row, status, play }: Parts, state: MusicPlaybackState, message: string): void => {
  const { name } = row.dataset;
  const line = `${name} · ${message}`;
  // Spotify reports every second, which a screen reader should not read aloud.
  if (status.textContent === line && row.dataset.playback === state) return;
  row.dataset.playback = state;
  status.textContent = line;
  play.textContent = playLabels[state] ?? 'Play';
  play.disabled = state === 'loading';
  play.ariaLabel = `${state === 'playing' ? 'Pause' : 'Play'} sample by ${name}`;
};

/**
 * Runs one sample from consent to unloading. The service's callbacks can arrive long after the
 * sample has lost its turn, so they check `turn.owns()` before they touch the row.
 */
const load = (parts: Parts, { service, label, id = '' }: MusicTarget): void => {
  const { row, play, mute, timeLine } = parts;
  // Read before the consent box is hidden below, because hiding it takes the focus away from its
  // Load button.
  const focusOnReady = document.activeElement === parts.load;
  // The turn is taken before `active` is set. The previous sample's `end` empties `active`, and in
  // the other order it would wipe out the new entry.
  const turn = takeTurn(parts.holder, (cause) => stop(cause));
  const timer = setTimeout(() => fail('blocked'), 15_000);
  // `player` is set as soon as something exists to remove, `controller` only when it can take
  // commands. A stop while loading can thus still destroy the player.
  let player: Pick<SampleController, 'destroy'> | undefined;
  let controller: SampleController | undefined;
  let muted = false;

  // The text is shown first, since it depends on still owning the turn, which `turn.end` gives up.
  const end = (state: MusicPlaybackState, message: string): void => {
    if (turn.owns()) show(parts, state, message);
    active = undefined;
    clearTimeout(timer);
    turn.end(player);
    timeLine.textContent = '';
    timeLine.hidden = mute.hidden = parts.stop.hidden = true;
  };

  const stop = (cause: keyof typeof stopMessages = 'other'): void => {
    // Noted before `end` hides the Stop button. The focus goes to Play only if it was in this row,
    // so a stop caused elsewhere does not pull it away.
    const hadFocus = row.contains(document.activeElement);
    end('stopped', stopMessages[cause]);
    if (hadFocus) play.focus({ preventScroll: true });
  };

  // Once the sample has ended, a further failure finds the turn gone and does not replace the
  // first message.
  const fail = (kind: SampleFailure): void => {
    if (turn.owns()) end(kind, messages[kind]);
  };

  const showMute = (): void => {
    // With YouTube the label switches between 'Mute' and 'Unmute'. Spotify's controller has no
    // `mute`, so it reads 'Mute (unload)'.
    mute.textContent = controller?.mute ? (muted ? 'Unmute' : 'Mute') : 'Mute (unload)';
    mute.ariaPressed = String(muted);
    mute.hidden = false;
  };

  const command = (give: () => void): void => {
    try {
      give();
    } catch {
      fail('failed');
    }
  };

  active = {
    row,
    stop,
    // Any state but 'playing', such as 'paused' or 'ended', leads to `play`. Before the player is
    // ready there is no controller and nothing happens.
    toggle: () => command(() => (row.dataset.playback === 'playing' ? controller?.pause() : controller?.play())),
    mute() {
      if (!controller?.mute) return stop('silenced');
      muted = !muted;
      showMute();
      command(() => controller?.mute?.(muted));
    },
  };
  parts.consent.hidden = true;
  parts.stop.hidden = false;
  show(parts, 'loading', `Loading ${label} player…`);

  servicePlayers[service as PlayerService]({
    id,
    url: row.dataset.url ?? '',
    name: row.dataset.name ?? '',
    owns: turn.owns,
    slot: turn.slot,
    fail,
    built(made) {
      // A player that is finished after its sample was stopped would belong to nobody, so it is
      // discarded at once.
      if (turn.owns()) player = made;
      else discard(made);
    },
    ready(handed) {
      if (!turn.owns()) {
        discard(handed);
        return false;
      }
      clearTimeout(timer);
      controller = handed;
      showMute();
      const more = handed.mute ? '' : ' Spotify mute unloads the player.';
      show(parts, 'ready', `Ready. Press Play here or in the service player.${more}`);
      // The focus moves to Play only if the visitor pressed Load and has not gone elsewhere since.
      // It is on the body when the hidden button has lost it.
      if (focusOnReady && [document.body, parts.load].includes(document.activeElement as HTMLElement))
        play.focus({ preventScroll: true });
      return true;
    },
    report(state) {
      if (turn.owns()) show(parts, state, state === 'playing' ? `Playing on ${label}.` : messages[state]);
    },
    time(position, duration) {
      // Services may report a length of 0 or NaN before they know it. Such a report leaves the
      // time line as it was.
      const known = Number.isFinite(position) && Number.isFinite(duration) && duration > 0;
      if (!turn.owns() || row.dataset.playback !== 'playing' || !known) return;
      timeLine.textContent = `${playTime(position)} / ${playTime(duration)}`;
      timeLine.hidden = false;
    },
  }).catch((failure) => fail(failure?.message === 'blocked' ? 'blocked' : 'failed'));
};
