/** Members' pages, and what each viewer is given of them. */
import type { Audience, ProfileSharing } from '../site/account/account-records.ts';
import type { Profile, ProfileContent, ProfileReview, ProfileType } from '../site/account/profile-records.ts';
import { mediaUrl } from './media.ts';
import type { Account } from './people.ts';
import { isAdministrator } from './rights.ts';
import type { Town } from './town.ts';

/** What is kept of a page. Everything else that a page shows is worked out from the records it speaks of. */
export interface MemberPage extends Omit<ProfileContent, 'username' | 'public' | 'publicRoles'> {
  publicRoles?: string[];
  legacyTypes: ProfileType[];
  /**
   * Approved reviews decide approvedTypes in ownProfile; the types that a member chose do not. A
   * new page starts with an approved 'fan' review to match its one type.
   */
  reviews: ProfileReview[];
  /** Badges that staff awarded. */
  roles: string[];
  /**
   * One audience for each section of the page. A new page gives them all to followers, separately
   * from its privacy setting.
   */
  sharing: ProfileSharing;
  /**
   * What is kept here is the member's own list. For an administrator, ownProfile answers true in
   * its place and leaves the list untouched.
   */
  cosmeticAccess: string[];
  approvalNoticeSeen: boolean;
  editRevision: number;
}

/**
 * The map is keyed by account id, and each call makes a new empty one, so two towns do not share
 * pages.
 */
export const profileStores = () => ({ profiles: new Map<string, MemberPage>() });

const everySection = (audience: Audience): ProfileSharing => ({
  plans: audience,
  attendance: audience,
  book: audience,
  follows: audience,
  media: audience,
  tags: audience,
  activity: audience,
});

/** A page as it is on its first day: private, and plain. */
export const newPage = (display_name: string): MemberPage => ({
  display_name,
  pronouns: '',
  bio: '',
  firstShowMemory: '',
  photo: '',
  banner: '',
  backgroundPhoto: '',
  bannerX: 50,
  bannerY: 50,
  backgroundX: 50,
  backgroundY: 50,
  backgroundCredit: '',
  backgroundCreditUrl: '',
  profileMotion: 'system',
  sections: { order: [], hidden: [] },
  songUrl: '',
  types: ['fan'],
  privacy: 'private',
  historyPublic: false,
  futurePublic: false,
  bookPublic: true,
  profileSceneId: '',
  contactPreference: 'links',
  links: [],
  connections: {},
  music_links: [],
  shop_links: [],
  booking_links: [],
  portfolio_links: [],
  genres: [],
  hometown: '',
  business: '',
  categories: [],
  favorite_genres: [],
  favorite_artist_ids: [],
  featured_artist_id: '',
  featured_artist_note: '',
  featured: [],
  accent: 'white',
  font: 'scene',
  fontColor: 'default',
  background: 'plain',
  backgroundColor: 'default',
  frame: 'plain',
  photoStyle: 'plain',
  photoColor: 'default',
  bannerStyle: 'plain',
  bannerColor: 'default',
  legacyTypes: [],
  reviews: [{ type: 'fan', status: 'approved' }],
  roles: [],
  sharing: everySection('followers'),
  cosmeticAccess: [],
  approvalNoticeSeen: true,
  editRevision: 1,
});

/**
 * A picture without an address leaves its field out altogether, because spreading an empty string
 * or undefined adds nothing. A page with just a photo thus gets photoUrl and neither of the other
 * two.
 */
const picturesOf = (town: Town, page: MemberPage): Pick<Profile, 'photoUrl' | 'bannerUrl' | 'backgroundPhotoUrl'> => {
  const photoUrl = mediaUrl(town, page.photo);
  const bannerUrl = mediaUrl(town, page.banner);
  const backgroundPhotoUrl = mediaUrl(town, page.backgroundPhoto);
  return {
    ...(photoUrl && { photoUrl }),
    ...(bannerUrl && { bannerUrl }),
    ...(backgroundPhotoUrl && { backgroundPhotoUrl }),
  };
};

/** The member's own page, with everything on it. */
export const ownProfile = (town: Town, account: Account): Profile => {
  // A member without a stored page gets a new one under their username. It is not put into the map
  // here, so reading a profile changes nothing.
  const page = town.profiles.get(account.id) ?? newPage(account.username);
  // The kept page is spread first so that the worked-out fields win, cosmeticAccess among them. A
  // page set to public by an account that is not yet accepted has public true but publicVisible
  // false.
  return {
    ...page,
    ...picturesOf(town, page),
    id: account.id,
    username: account.username,
    public: page.privacy === 'public',
    publicVisible: page.privacy === 'public' && account.entry === 'accepted',
    approvedTypes: page.reviews.filter(({ status }) => status === 'approved').map(({ type }) => type),
    cosmeticAccess: isAdministrator(account) || page.cosmeticAccess,
    canPost: account.entry === 'accepted',
  };
};
