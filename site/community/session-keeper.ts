/** Holds the current session and the catalogue that belongs to it. */
import { type Api, statusOf } from '../kit/answers.ts';
import { loadGuard } from '../kit/load-guard.ts';
import type { Moments, State } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import type { Catalog, FollowRecord, MemberCatalog } from '../records/catalog-records.ts';
import type { Session } from '../records/session-records.ts';
import { startAnew } from './start-anew.ts';

interface SessionKeeperOptions {
  state: State;
  api: Api;
  /** Whether a page can be drawn without the catalogue. */
  opensLight(hash: string): Promise<boolean> | boolean;
  /** The session was replaced. */
  replaced(about: Moments['session']): void;
  live: { start(): void; stop(): void };
}

export const createState = (): State => ({
  session: {},
  saved: new Set(),
  following: new Set(),
  followers: new Set(),
  requested: new Set(),
  photoCredits: { photographers: [] },
  renderRevision: 0,
});

const emptyCatalog = (): Catalog =>
  ({
    events: [],
    artists: [],
    venues: [],
    photos: [],
    achievements: [],
    editorial: [],
    galleries: [],
    categories: { genres: [], services: [] },
  }) as unknown as Catalog;

export const createSessionKeeper = ({ state, api, opensLight, replaced, live }: SessionKeeperOptions) => {
  const loads = loadGuard();
  /** Whether there is a catalogue for the current session. */
  let held = false;
  const isMissing = (): boolean => !held && isAdmitted(state.session);
  let catalogRequest: { session: Session; answer: Promise<void> } | undefined;
  let showsRequest: { session: Session; answer: Promise<unknown> } | undefined;

  const applyFollows = (record: FollowRecord): void => {
    state.following = new Set(record.follows.map(({ type, id }) => `${type}:${id}`));
    state.followers = new Set(record.followers);
    state.requested = new Set(record.requested);
    state.connectionCounts = record.counts ?? {};
  };

  const forget = (): void => {
    held = false;
    state.catalogue = emptyCatalog();
    state.photoCache?.clear();
    delete state.viewedProfile;
    state.photoCredits = { photographers: [] };
    state.saved = new Set();
    applyFollows({ follows: [] });
  };

  /** The member who was signed in last, even after their session has run out. */
  let member: string | undefined;

  const replace = (session: Session): void => {
    const newActor = session.user?.id !== state.session.user?.id;
    state.session = session;
    member = session.user?.id ?? member;
    if (newActor || !isAdmitted(session)) forget();
    replaced({ session, newActor });
  };

  const loadCatalog = (): Promise<void> => {
    const session = state.session;
    if (catalogRequest?.session === session) return catalogRequest.answer;
    const load = async () => {
      const { member, ...catalog } = await api<Catalog & { member: MemberCatalog }>('/bootstrap?include=member');
      if (state.session !== session) return;
      state.catalogue = catalog as Catalog;
      state.photoCredits = member.photoCredits;
      state.saved = new Set(member.savedEventIds);
      applyFollows(member.follows);
      held = true;
    };
    const request = { session, answer: load() };
    catalogRequest = request;
    const over = () => {
      if (catalogRequest === request) catalogRequest = undefined;
    };
    request.answer.then(over, over);
    return request.answer;
  };

  /** Loads the catalogue if it is missing. If the session is replaced meanwhile, it is loaded again for the new one. */
  const needCatalog = async (): Promise<void> => {
    while (isMissing()) await loadCatalog();
  };

  return {
    isLight: isMissing,
    /** The member whose typing may be on the page. */
    member: () => member,
    needCatalog,

    /** Loads the catalogue again, for pages that always show the newest records. */
    renewCatalog: async (): Promise<void> => {
      const session = state.session;
      const catalog = await api<Catalog>('/bootstrap');
      if (state.session === session) state.catalogue = catalog;
    },

    async refresh({ session, initialRoute }: { session?: Session; initialRoute?: string } = {}): Promise<void> {
      const isNewest = loads.begin();
      const answer = session ?? (await api<Session>('/session'));
      const light = initialRoute !== undefined && isAdmitted(answer) && (await opensLight(initialRoute));
      if (!isNewest()) return;
      // Another member has signed in after a session ran out. They did not ask for the page of the one before.
      if (member && answer.user && answer.user.id !== member)
        return startAnew(state.session.user ? initialRoute : '#/shows');
      held = false;
      replace(answer);
      if (!isAdmitted(answer)) return live.stop();
      try {
        if (!light) await needCatalog();
      } finally {
        if (isAdmitted(state.session)) live.start();
      }
    },

    /** Only loads the session again. The member is the same, but their settings or rights may have changed. */
    async reload(): Promise<void> {
      const isNewest = loads.begin();
      const answer = await api<Session>('/session');
      if (isNewest()) replace(answer);
    },

    /** Ends the session on the server and removes the member's data from this page at once. */
    async end(): Promise<void> {
      await api('/logout', 'POST', {}).catch((failure) => {
        if (statusOf(failure) !== 401) throw failure;
      });
      loads.drop();
      live.stop();
      state.renderRevision++;
      replace({});
    },

    async discoveryRequest<Answer>(route: string): Promise<Answer> {
      const session = state.session;
      if (showsRequest?.session === session) return showsRequest.answer as Promise<Answer>;
      const load = async () => {
        const asked = isMissing() ? `${route}?include=member` : route;
        const { member, ...answer } = await api<{ member?: MemberCatalog }>(asked);
        if (member && state.session.user?.id === session.user?.id && isMissing()) {
          state.saved = new Set(member.savedEventIds);
          applyFollows(member.follows);
        }
        return answer;
      };
      const request = { session, answer: load() };
      showsRequest = request;
      try {
        return (await request.answer) as Answer;
      } finally {
        if (showsRequest === request) showsRequest = undefined;
      }
    },
  };
};
