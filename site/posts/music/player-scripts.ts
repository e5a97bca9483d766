/**
 * The scripts of the three outside players: the types we use, and loading each script once, after the visitor agreed.
 */
import type { PlayerService } from '../../records/music-records.ts';
import { playerHost } from '../shared/music-hosts.ts';

export interface SpotifyUpdate {
  playingURI?: string;
  isBuffering?: boolean;
  isPaused: boolean;
  position: number;
  duration: number;
}

export interface SpotifyController {
  addListener(event: 'ready' | 'playback_update', listener: (event: { data: SpotifyUpdate }) => void): void;
  play(): void;
  pause(): void;
  destroy(): void;
}

/**
 * The controller arrives through `made`, not as a return value.
 */
export interface SpotifyApi {
  createController(
    slot: HTMLElement,
    options: { uri: string; width: string; height: number },
    made: (controller: SpotifyController) => void,
  ): void;
}

export type WidgetEvent = 'READY' | 'PLAY' | 'PAUSE' | 'FINISH' | 'ERROR' | 'PLAY_PROGRESS';

/**
 * `bind` takes the event names found in `Widget.Events`, not the keys of `WidgetEvent`.
 * `getDuration` answers through a callback, unlike the YouTube player's method, which returns the
 * number.
 */
export interface SoundCloudWidget {
  bind(event: string, listener: (progress: { currentPosition: number }) => void): void;
  unbind(event: string): void;
  play(): void;
  pause(): void;
  setVolume(percent: number): void;
  getDuration(answer: (milliseconds: number) => void): void;
}

export interface SoundCloudApi {
  /**
   * `Widget` is called without `new` and also carries the event names as a property.
   */
  Widget: ((frame: HTMLIFrameElement) => SoundCloudWidget) & { Events: Record<WidgetEvent, string> };
}

export interface YouTubeOptions {
  host: string;
  width: string;
  height: number;
  videoId: string;
  playerVars: Record<string, string | number>;
  events: {
    onReady(): void;
    onError(event: { data: number }): void;
    onStateChange?(event: { data: number }): void;
    onAutoplayBlocked?(): void;
  };
}

export interface YouTubePlayer {
  playVideo(): void;
  pauseVideo(): void;
  mute(): void;
  unMute(): void;
  getCurrentTime(): number;
  getDuration(): number;
  destroy(): void;
}

export interface YouTubeApi {
  Player: new (slot: HTMLElement, options: YouTubeOptions) => YouTubePlayer;
}

/**
 * All are optional, because none exists until a script or this code has set it.
 */
declare global {
  interface Window {
    SC?: SoundCloudApi;
    YT?: YouTubeApi;
    onSpotifyIframeApiReady?(api: SpotifyApi): void;
    onYouTubeIframeAPIReady?(): void;
  }
}

/**
 * Links each service name to its interface, so that `playerApi('youtube')` is typed as a promise
 * of `YouTubeApi`.
 */
interface Apis {
  spotify: SpotifyApi;
  soundcloud: SoundCloudApi;
  youtube: YouTubeApi;
}

interface Script<Api> {
  path: string;
  /** Returns the script's interface, once it is available. */
  found(): Api | undefined;
  /** Calls `arrived` when the script reports that it is ready. */
  expect(script: HTMLScriptElement, arrived: () => void): void;
}

/**
 * Spotify hands its interface to the ready callback, so it is kept here for `found` to return on
 * later calls.
 */
let spotifyHandle: SpotifyApi | undefined;

const scripts: { [Service in PlayerService]: Script<Apis[Service]> } = {
  spotify: {
    path: '/embed/iframe-api/v1',
    found: () => spotifyHandle,
    expect(_, arrived) {
      window.onSpotifyIframeApiReady = (api) => {
        spotifyHandle = api;
        arrived();
      };
    },
  },
  soundcloud: {
    path: '/player/api.js',
    found: () => (window.SC?.Widget ? window.SC : undefined),
    // This script has no ready callback here; its `load` event comes after it has run, when
    // `window.SC` can be checked.
    expect: (script, arrived) => script.addEventListener('load', arrived),
  },
  youtube: {
    path: '/iframe_api',
    // The YouTube script can create `YT` before `Player` is in it, so `YT` alone does not mean
    // ready.
    found: () => (window.YT?.Player ? window.YT : undefined),
    expect(_, arrived) {
      window.onYouTubeIframeAPIReady = arrived;
    },
  },
};

const pending = new Map<PlayerService, Promise<unknown>>();

/** Returns a service's interface, or fails with "blocked". After a failure, the next call loads the script again. */
export const playerApi = <Service extends PlayerService>(service: Service): Promise<Apis[Service]> => {
  const { path, found, expect } = scripts[service];
  // An interface that is already there comes first, then a load still under way. Two players
  // opened at once therefore share one script element.
  const held = found() ?? pending.get(service);
  if (held) return Promise.resolve(held as Apis[Service]);
  const script = Object.assign(document.createElement('script'), { async: true, src: playerHost(service) + path });
  const loading = new Promise<Apis[Service]>((resolve, reject) => {
    const blocked = () => reject(new Error('blocked'));
    // Covers a script that loads but never reports, and one that gets no answer: after 12 seconds
    // the call fails like a blocked script.
    const timer = setTimeout(blocked, 12_000);
    const settle = () => {
      clearTimeout(timer);
      // Both success and a load error end here, and the interface itself decides: if it is
      // missing, the promise fails even though the script reported.
      const api = found();
      if (api) resolve(api);
      else blocked();
    };
    script.addEventListener('error', settle);
    // Runs at once, inside the promise's constructor, so the callback is in place before the
    // script is added to the page below.
    expect(script, settle);
  });
  pending.set(service, loading);
  // This `catch` handles the failure for the cleanup alone; callers still get the rejection from
  // `loading`. Removing the script and the pending entry is what allows another attempt. After a
  // success the script stays and `found` answers.
  loading.catch(() => script.remove()).finally(() => pending.delete(service));
  // Adding the element starts the download, so this comes after the listeners and the pending
  // entry.
  document.head.append(script);
  return loading;
};

export const youtubePlayerApi = (): Promise<YouTubeApi> => playerApi('youtube');

/** Options for every YouTube player of the site: a host without cookies, and no automatic start. */
export const youtubeOptions = (videoId: string, height: number, more = {}): Omit<YouTubeOptions, 'events'> => ({
  host: playerHost('youtube-private'),
  width: '100%',
  height,
  videoId,
  playerVars: { autoplay: 0, playsinline: 1, ...more, origin: location.origin },
});
