/** The signed-in member's book. Its fields are on their profile, and are read again at most twice a minute. */
import type { CosmeticAccess } from '../../account/shared/community-customization.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import type { BookDesign, BookDesignAction } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { StickerBook } from '../../records/sticker-records.ts';
import { ownerBook } from '../shared/book-routes.ts';

declare module '../../kit/room.ts' {
  interface State {
    /** Delete it after a change to the book, so that the book is read again. */
    ownerBookSnapshot?: { profile: Profile; request?: Promise<void> | undefined; loaded?: number };
    /** The member whose book was visited last. */
    visitedProfile?: Profile;
    /** The member who has just filed their last sealed sticker. */
    bookCompletion?: string;
  }
}

type Shell = Pick<ScreenHelpers, 'api' | 'state'>;

const FRESH_MS = 30_000;

export const loadOwnerBook = (
  { api, state }: Shell,
  profile: Profile,
  freshFor = FRESH_MS,
): Promise<void> | undefined => {
  const held = state.ownerBookSnapshot?.profile === profile ? state.ownerBookSnapshot : undefined;
  if (held?.request) return held.request;
  if (held?.loaded !== undefined && Date.now() - held.loaded < freshFor) return undefined;
  const snapshot: NonNullable<State['ownerBookSnapshot']> = { profile };
  state.ownerBookSnapshot = snapshot;
  snapshot.request = api<StickerBook>('/sticker-book')
    .then((book) => {
      if (state.ownerBookSnapshot !== snapshot || state.session.profile !== profile) return;
      Object.assign(profile, book);
      snapshot.loaded = Date.now();
    })
    .finally(() => {
      snapshot.request = undefined;
    });
  return snapshot.request;
};

/**
 * The member's profile including their book. When the session is read again, its profile comes without the book, so
 * always use this function. Only a page asks for a `fresh` one.
 */
export const ownBook = async (shell: Shell, { fresh = false } = {}): Promise<Profile> => {
  const { profile } = shell.state.session;
  if (!profile) throw new Error('Sign in to continue.');
  await loadOwnerBook(shell, profile, fresh ? FRESH_MS : Number.POSITIVE_INFINITY);
  const { session, ownerBookSnapshot } = shell.state;
  return session.profile === profile && ownerBookSnapshot?.loaded !== undefined ? profile : ownBook(shell);
};

/** The book that is open now, own or visited. */
export const shownBook = async (shell: Shell): Promise<Profile | undefined> =>
  ownerBook(location.hash) ? ownBook(shell) : shell.state.visitedProfile;

/** The looks that the signed-in member may use. */
export const accessOf = ({ session }: State): CosmeticAccess =>
  isAdministrator(session) || (session.profile?.cosmeticAccess ?? []);

/** Saves a change of the design. Returns `false` if somebody else has signed in and the answer was dropped. */
export const saveDesign = async ({ api, state }: Shell, action: BookDesignAction): Promise<boolean> => {
  const member = state.session.profile?.id;
  const design = await api<BookDesign>('/sticker-book/design', 'PUT', action);
  const { profile } = state.session;
  if (!profile || profile.id !== member) return false;
  profile.bookDesign = design;
  return true;
};
