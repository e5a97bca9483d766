/**
 * Stand-ins for the scripts of the three outside players. These functions are sent to the browser as source text, so
 * none of them may use anything from outside itself. Their frames come from this server too, so they can read what is
 * in them.
 */
import type {
  SoundCloudApi,
  SpotifyApi,
  YouTubeApi,
  YouTubeOptions,
} from '../../../site/posts/music/player-scripts.ts';

/** Calls `loaded` with the audio or video in a frame, or with null if the item may not be embedded. */
export const whenLoaded = (frame: HTMLIFrameElement, loaded: (media: HTMLMediaElement | null) => void): void =>
  frame.addEventListener('load', () => loaded(frame.contentDocument?.querySelector('audio, video') ?? null));

/** Puts a frame in place of a slot. */
export const putFrame = (slot: HTMLElement, src: string, height: number): HTMLIFrameElement => {
  const frame = Object.assign(document.createElement('iframe'), { src, height, title: 'Stand-in player' });
  // The frame starts to load only once it is in the page, and its load event comes later, so a
  // caller can still pass the returned frame to whenLoaded in time.
  slot.replaceWith(frame);
  return frame;
};

/**
 * The helpers come in as parameters because the source text travels without its module's scope.
 */
type StandIn = (host: string, loaded: typeof whenLoaded, put: typeof putFrame) => void;

export const spotify: StandIn = (host, loaded, put) => {
  const createController: SpotifyApi['createController'] = (slot, { uri, height }, made) => {
    // The id is the third part of the address: "spotify:track:abc" asks for /embed/track/abc.
    const frame = put(slot, `${host}/embed/track/${uri.split(':')[2]}`, height);
    const listeners = new Map<string, (event: never) => void>();
    // Unset until the frame has loaded, and null for a refused item; play and pause do nothing in
    // both cases.
    let media: HTMLMediaElement | null;
    // The media counts in seconds and the listener in milliseconds, so 12.5 becomes 12500. Without
    // media it names a different track as the one playing, which is how a refusal shows.
    const say = (event: string) =>
      listeners.get(event)?.({
        data: {
          playingURI: media ? uri : 'spotify:track:another',
          isPaused: media?.paused,
          position: (media?.currentTime ?? 0) * 1000,
          duration: (media?.duration ?? 0) * 1000,
        },
      } as never);
    loaded(frame, (found) => {
      media = found;
      say(media ? 'ready' : 'playback_update');
      for (const event of ['play', 'pause', 'timeupdate']) media?.addEventListener(event, () => say('playback_update'));
    });
    // Handed over before the load event can arrive, so listeners added inside this callback do not
    // miss the first event.
    made({
      addListener: (event, listener) => listeners.set(event, listener),
      // A browser that blocks playback rejects the promise; catching it avoids an unhandled
      // rejection, and the listener simply hears no play event.
      play: () => media?.play().catch(() => {}),
      pause: () => media?.pause(),
      destroy: () => frame.remove(),
    });
  };
  window.onSpotifyIframeApiReady?.({ createController });
};

export const soundcloud: StandIn = (_, loaded) => {
  // Apart from READY, the values are names of media events, so the loop below can listen for them
  // unchanged.
  const Events = {
    READY: 'ready',
    PLAY: 'play',
    PAUSE: 'pause',
    FINISH: 'ended',
    ERROR: 'error',
    PLAY_PROGRESS: 'timeupdate',
  };
  // Wraps a frame that already exists, so it puts none. It has to be called before that frame's
  // load event, or no event is ever reported.
  const widget = (frame: HTMLIFrameElement): ReturnType<SoundCloudApi['Widget']> => {
    const listeners = new Map<string, (progress: { currentPosition: number }) => void>();
    let media: HTMLMediaElement | null;
    const say = (event: string) => listeners.get(event)?.({ currentPosition: (media?.currentTime ?? 0) * 1000 });
    loaded(frame, (found) => {
      media = found;
      say(media ? Events.READY : Events.ERROR);
      for (const event of Object.values(Events)) media?.addEventListener(event, () => say(event));
    });
    return {
      bind: (event, listener) => listeners.set(event, listener),
      unbind: (event) => listeners.delete(event),
      play: () => media?.play().catch(() => {}),
      pause: () => media?.pause(),
      // Volume runs from 0 to 1 on a media element, so 40 percent becomes 0.4. Without media the
      // value lands on a throwaway object.
      setVolume: (percent) => Object.assign(media ?? {}, { volume: percent / 100 }),
      getDuration: (answer) => answer((media?.duration ?? 0) * 1000),
    };
  };
  window.SC = { Widget: Object.assign(widget, { Events }) };
};

export const youtube: StandIn = (_, loaded, put) => {
  // A plain function, because an arrow function cannot be called with new. As it returns an
  // object, new yields that object.
  function Player(
    slot: HTMLElement,
    { host, videoId, height, events }: YouTubeOptions,
  ): InstanceType<YouTubeApi['Player']> {
    const frame = put(slot, `${host}/embed/${videoId}`, height);
    let media: HTMLMediaElement | null;
    loaded(frame, (found) => {
      media = found;
      // A refused item gets the error alone: returning here skips onReady and the state listeners.
      if (!media) return events.onError({ data: 150 });
      events.onReady();
      // The position in this list is the state number sent: 0 for ended, 1 for play and 2 for
      // pause. Reordering it would change what the page is told.
      for (const [data, event] of ['ended', 'play', 'pause'].entries())
        media.addEventListener(event, () => events.onStateChange?.({ data }));
    });
    return {
      playVideo: () => media?.play().catch(() => events.onAutoplayBlocked?.()),
      pauseVideo: () => media?.pause(),
      mute: () => Object.assign(media ?? {}, { muted: true }),
      unMute: () => Object.assign(media ?? {}, { muted: false }),
      getCurrentTime: () => media?.currentTime ?? 0,
      getDuration: () => media?.duration ?? 0,
      destroy: () => frame.remove(),
    };
  }
  // Set before the ready callback below, which may create a player at once.
  window.YT = { Player } as unknown as YouTubeApi;
  window.onYouTubeIframeAPIReady?.();
};
