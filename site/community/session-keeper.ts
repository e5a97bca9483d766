/** Keeps the signed-in session and the scene's catalogue that belongs to it. */
import { type Api, statusOf } from '../kit/answers.ts';
import { latest } from '../kit/latest.ts';
import type { Moments, State } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import type { Catalog, FollowRecord, MemberCatalog } from '../records/catalog-records.ts';
import type { Session } from '../records/session-records.ts';

interface Around {
  state: State;
  api: Api;
  /** Whether a page does without the catalogue. */
  opensLight(hash: string): boolean;
  /** The session was replaced. */
  replaced(about: Moments['session']): void;
  live: { start(): void; stop(): void };
}

export const createState = (): State => ({
  s: {},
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

export const createSessionKeeper = ({ state, api, opensLight, replaced, live }: Around) => {
  const loads = latest();
  /** The session began on a page that does without the catalogue, and nothing has needed it since. */
  let light = false;
  let catalogRequest: { session: Session; answer: Promise<void> } | undefined;
  let showsRequest: { session: Session; answer: Promise<unknown> } | undefined;

  const applyFollows = (record: FollowRecord): void => {
    state.following = new Set(record.follows.map(({ type, id }) => `${type}:${id}`));
    state.followers = new Set(record.followers);
    state.requested = new Set(record.requested);
    state.connectionCounts = record.counts ?? {};
  };

  const forget = (): void => {
    state.b = emptyCatalog();
    state.photoCredits = { photographers: [] };
    state.saved = new Set();
    applyFollows({ follows: [] });
  };

  const replace = (session: Session): void => {
    const newActor = session.user?.id !== state.s.user?.id;
    state.s = session;
    replaced({ session, newActor });
  };

  const loadCatalog = (): Promise<void> => {
    const session = state.s;
    if (catalogRequest?.session === session) return catalogRequest.answer;
    const load = async () => {
      const { member, ...catalog } = await api<Catalog & { member: MemberCatalog }>('/bootstrap?include=member');
      if (state.s !== session) return;
      state.b = catalog as Catalog;
      state.photoCredits = member.photoCredits;
      state.saved = new Set(member.savedEventIds);
      applyFollows(member.follows);
      light = false;
    };
    const request = { session, answer: load() };
    catalogRequest = request;
    const over = () => {
      if (catalogRequest === request) catalogRequest = undefined;
    };
    request.answer.then(over, over);
    return request.answer;
  };

  return {
    isLight: () => light,
    loadCatalog,

    /** Loads the catalogue when the visit began without it. */
    needCatalog: async (): Promise<void> => {
      if (light) await loadCatalog();
    },

    /** Asks for the catalogue's records anew, for pages that always show the newest. */
    renewCatalog: async (): Promise<void> => {
      const session = state.s;
      const catalog = await api<Catalog>('/bootstrap');
      if (state.s === session) state.b = catalog;
    },

    async refresh({ session, initialRoute }: { session?: Session; initialRoute?: string } = {}): Promise<void> {
      const isNewest = loads.begin();
      const answer = session ?? (await api<Session>('/session'));
      if (!isNewest()) return;
      replace(answer);
      const admitted = isAdmitted(answer);
      light = admitted && initialRoute !== undefined && opensLight(initialRoute);
      if (!admitted || light) forget();
      if (!admitted) return live.stop();
      if (!light) await loadCatalog();
      live.start();
    },

    /** Reads the session alone again: who they are has not changed, what holds for them may have. */
    async reload(): Promise<void> {
      const isNewest = loads.begin();
      const answer = await api<Session>('/session');
      if (isNewest()) replace(answer);
    },

    /** Ends the session on the server, and here in the same moment: nothing of the member stays or comes back. */
    async end(): Promise<void> {
      await api('/logout', 'POST', {}).catch((failure) => {
        if (statusOf(failure) !== 401) throw failure;
      });
      loads.drop();
      live.stop();
      light = false;
      state.renderRevision++;
      replace({});
      forget();
    },

    async discoveryRequest<Answer>(route: string): Promise<Answer> {
      const session = state.s;
      if (showsRequest?.session === session) return showsRequest.answer as Promise<Answer>;
      const load = async () => {
        const { member, ...answer } = await api<{ member?: MemberCatalog }>(light ? `${route}?include=member` : route);
        if (member && state.s === session && light) {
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
