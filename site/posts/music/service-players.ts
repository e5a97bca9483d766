/** The three outside players with a common interface for reports and controls. */
import type { PlayerService } from '../../records/music-records.ts';
import { playerHost } from '../shared/music-hosts.ts';
import { playerApi, type WidgetEvent, youtubeOptions } from './player-scripts.ts';

/**
 * What the sample player can ask of a service. Leaving out `mute` is meaningful: the Mute button
 * then unloads the player.
 */
export interface SampleController {
  play(): void;
  pause(): void;
  /** Spotify has no volume control. */
  mute?(on: boolean): void;
  destroy(): void;
}

export type Reported = 'playing' | 'paused' | 'buffering' | 'ended' | 'gesture';
export type SampleFailure = 'blocked' | 'unavailable' | 'failed';

/** The sample for which a player is created. It ignores all reports once another player is active. */
export interface Sample {
  id: string;
  url: string;
  name: string;
  /**
   * To be asked again after each wait, since another sample may have taken the turn in the
   * meantime.
   */
  owns(): boolean;
  slot(): HTMLElement;
  /** Runs when the player exists, so that stopping removes it. */
  built(player: Pick<SampleController, 'destroy'>): void;
  /** Runs when the player can be used. Returns whether the sample still needs it. */
  ready(controller: SampleController): boolean;
  report(state: Reported): void;
  fail(kind: SampleFailure): void;
  /** In seconds. */
  time(position: number, duration: number): void;
}

const spotify = async (sample: Sample): Promise<void> => {
  const api = await playerApi('spotify');
  // The script can take seconds to come. A sample stopped by then must not fill a slot.
  if (!sample.owns()) return;
  const uri = `spotify:track:${sample.id}`;
  api.createController(sample.slot(), { uri, width: '100%', height: 152 }, (player) => {
    const controller = { play: () => player.play(), pause: () => player.pause(), destroy: () => player.destroy() };
    // Told first even if the turn is lost, because `built` is what discards a player nobody needs.
    sample.built(controller);
    if (!sample.owns()) return;
    player.addListener('ready', () => sample.ready(controller));
    player.addListener('playback_update', ({ data }) => {
      // Spotify's player can move on to another item. Consent was given for this one track, so a
      // different URI ends the sample as unavailable.
      if (data.playingURI && data.playingURI !== uri) return sample.fail('unavailable');
      // Buffering is checked first, so an update marked both buffering and paused is reported as
      // 'buffering'.
      sample.report(data.isBuffering ? 'buffering' : data.isPaused ? 'paused' : 'playing');
      // Spotify counts in milliseconds: 65400 becomes 65.4 seconds.
      sample.time(data.position / 1000, data.duration / 1000);
    });
  });
};

const soundcloud = async (sample: Sample): Promise<void> => {
  const { Widget } = await playerApi('soundcloud');
  if (!sample.owns()) return;
  const frame = Object.assign(document.createElement('iframe'), {
    src: `${playerHost('soundcloud')}/player/?url=${encodeURIComponent(sample.url)}&auto_play=false&single_active=true`,
    title: `SoundCloud sample by ${sample.name}`,
    height: '166',
    allow: 'autoplay',
  });
  // The widget controls an existing iframe, so the frame is put in the page before `Widget` wraps
  // it.
  sample.slot().replaceWith(frame);
  const widget = Widget(frame);
  const controller: SampleController = {
    play: () => widget.play(),
    pause: () => widget.pause(),
    // The volume runs from 0 to 100. Unmuting sets full volume, not the level from before.
    mute: (on) => widget.setVolume(on ? 0 : 100),
    destroy() {
      // The listeners are removed while the frame is still there to talk to.
      for (const event of Object.values(Widget.Events)) widget.unbind(event);
      frame.remove();
    },
  };
  sample.built(controller);
  // The record type demands a listener for each event name, so a new name in `WidgetEvent` does
  // not compile until it is handled here.
  const listeners: Record<WidgetEvent, (progress: { currentPosition: number }) => void> = {
    READY: () => sample.ready(controller),
    PLAY: () => sample.report('playing'),
    PAUSE: () => sample.report('paused'),
    FINISH: () => sample.report('ended'),
    ERROR: () => sample.fail('unavailable'),
    PLAY_PROGRESS({ currentPosition }) {
      // The length arrives through a callback, so the turn may be lost between question and
      // answer; `time` checks it once more.
      if (sample.owns()) widget.getDuration((duration) => sample.time(currentPosition / 1000, duration / 1000));
    },
  };
  for (const [event, listener] of Object.entries(listeners)) widget.bind(Widget.Events[event as WidgetEvent], listener);
};

/**
 * Other state numbers find no entry here and are not reported, so the row keeps its last state.
 */
const youtubeStates: Record<number, Reported> = { 0: 'ended', 1: 'playing', 2: 'paused', 3: 'buffering' };
/**
 * These error codes end the sample as 'unavailable'; another code, such as 2, ends it as 'failed'.
 */
const youtubeRefusals = [100, 101, 150];

const youtube = async (sample: Sample): Promise<void> => {
  const { Player } = await playerApi('youtube');
  if (!sample.owns()) return;
  let ticker: number | undefined;
  // Its methods use `player`, which is declared further down, so none of them may run before `new
  // Player` has returned.
  const controller: SampleController = {
    play: () => player.playVideo(),
    pause: () => player.pauseVideo(),
    mute: (on) => (on ? player.mute() : player.unMute()),
    destroy() {
      // The ticker stops first, so that it does not ask a destroyed player for its time.
      clearInterval(ticker);
      player.destroy();
    },
  };
  const player = new Player(sample.slot(), {
    ...youtubeOptions(sample.id, 240),
    events: {
      onReady() {
        // A sample that has lost its turn gets no ticker. `??=` keeps a single interval even if
        // `onReady` comes twice.
        if (sample.ready(controller))
          ticker ??= window.setInterval(() => sample.time(player.getCurrentTime(), player.getDuration()), 500);
      },
      onStateChange({ data }) {
        const state = youtubeStates[data];
        if (state) sample.report(state);
      },
      onError: ({ data }) => sample.fail(youtubeRefusals.includes(data) ? 'unavailable' : 'failed'),
      onAutoplayBlocked: () => sample.report('gesture'),
    },
  });
  sample.built(controller);
};

export const servicePlayers: Record<PlayerService, (sample: Sample) => Promise<void>> = {
  spotify,
  soundcloud,
  youtube,
};
