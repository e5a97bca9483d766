/**
 * The title, tone, tab and link back of each page, by the first segment of its address. A page that needs none of them
 * has no row. The titles and tones of Crew HQ are in `crew-rooms.ts`.
 */
import type { PageTone } from '../kit/page-tone.ts';

/** The section tabs. */
export const communityDestinations = {
  shows: 'Shows',
  search: 'Scene',
  feed: 'Updates',
  me: 'My page',
  book: 'Sticker Book',
} as const;

export type Tab = keyof typeof communityDestinations;

interface PageFacts {
  /** The title of the browser window. */
  title?: string;
  tone?: PageTone;
  /** The highlighted tab. The default is "Scene". */
  tab?: Tab;
  /**
   * For pages that are opened from a list: the tab to go back to when that list is unknown. This can be another tab
   * than the highlighted one.
   */
  fallbackTab?: Tab;
  /** The text of a link back to this page, when neither the name of its tab nor the first segment fits. */
  backLabel?: string;
  /** The top bar shows visitors the sign-in buttons. All other pages have them in their content. */
  signIn?: boolean;
}

const pages: Record<string, PageFacts> = {
  /* ---- Shows ---- */
  shows: { title: 'Shows', tone: 'booking', tab: 'shows' },
  event: {
    title: 'Show Details',
    tone: 'booking',
    tab: 'shows',
    fallbackTab: 'shows',
    backLabel: 'show',
    signIn: true,
  },
  'event-edit': { tone: 'artwork', tab: 'shows' },
  /* ---- The scene, and whatever belongs to no other tab ---- */
  search: { title: 'Scene', backLabel: 'results' },
  profile: { title: 'Profile', tone: 'people', fallbackTab: 'search' },
  galleries: { title: 'Galleries', tone: 'artwork' },
  gallery: { title: 'Gallery', tone: 'artwork', fallbackTab: 'search' },
  reviews: { title: 'My Reviews', tone: 'safety' },
  cases: { title: 'My Cases', tone: 'safety' },
  decisions: { title: 'My Decisions', tone: 'safety' },
  video: { title: 'K.X TV', fallbackTab: 'shows' },
  measurements: { title: 'Crew Acknowledgement' },
  entry: { title: 'Join K.X', tone: 'people' },
  bands: { tone: 'booking' },
  venues: { tone: 'booking' },
  venue: { tone: 'booking', fallbackTab: 'search' },
  organization: { tone: 'booking' },
  band: { tone: 'booking', fallbackTab: 'search' },
  people: { tone: 'people' },
  join: { tone: 'people' },
  post: { tone: 'artwork', fallbackTab: 'feed' },
  photo: { fallbackTab: 'search' },
  editorial: { fallbackTab: 'feed', backLabel: 'article' },
  archive: { backLabel: 'Show Archive' },
  resources: { signIn: true },
  opportunities: { signIn: true },
  'forgot-password': { signIn: true },
  'reset-password': { signIn: true },
  'account-help': { signIn: true },
  /* ---- Updates ---- */
  feed: { title: 'Updates', tone: 'artwork', tab: 'feed' },
  /* ---- My page ---- */
  me: { title: 'My Page', tone: 'people', tab: 'me' },
  saved: { title: 'Saved Shows', tone: 'booking', tab: 'me', backLabel: 'Saved Shows' },
  edit: { title: 'Edit Profile', tone: 'people', tab: 'me' },
  settings: { title: 'Account Settings', tone: 'people', tab: 'me' },
  access: { title: 'Access & Invitations', tab: 'me' },
  'venue-edit': { tone: 'booking', tab: 'me' },
  'my-bands': { tone: 'booking', tab: 'me', backLabel: 'Shared Pages' },
  'band-edit': { tone: 'booking', tab: 'me' },
  'band-photos': { tone: 'artwork', tab: 'me' },
  'venue-photos': { tone: 'artwork', tab: 'me' },
  feedback: { tone: 'safety', tab: 'me' },
  participation: { tab: 'me' },
  context: { tab: 'me' },
  journal: { tab: 'me', fallbackTab: 'me' },
  claims: { tab: 'me' },
  team: { tab: 'me' },
  media: { tab: 'me' },
  work: { tab: 'me' },
  production: { tab: 'me' },
  assignment: { tab: 'me' },
  operations: { tab: 'me' },
  'show-day': { tab: 'me' },
  'staff-show': { tab: 'me' },
  admin: { tab: 'me' },
  /* ---- The sticker book ---- */
  book: { title: 'Sticker Book', tone: 'book', tab: 'book' },
  wallet: { tone: 'book', tab: 'book' },
  benefit: { tab: 'book', fallbackTab: 'book' },
};

const rows = new Map(Object.entries(pages));
export const pageFacts = (page: string): PageFacts => rows.get(page) ?? {};

export const tabNames: ReadonlyMap<string, string> = new Map(Object.entries(communityDestinations));

/** The text of a link back to this page. Without one, the link is called by the first segment. */
export const backLabel = (page: string): string | undefined => pageFacts(page).backLabel ?? tabNames.get(page);
