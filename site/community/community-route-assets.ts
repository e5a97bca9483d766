/** Style sheets that only some pages need. Each is switched on by the first page of its groups, and stays on. */
import type { Sheet } from '../kit/room.ts';
import { switchOn } from '../kit/style-sheets.ts';
import { takeApart } from './addresses.ts';

/** The groups of a page are those of all the addresses that it begins with. */
const addressesOf: Readonly<Record<string, string>> = {
  looks:
    'me profile edit book wallet benefit band band-edit band-workspace venue venue-edit my-bands team organization search people settings/visitor',
  book: 'book wallet benefit',
  geography: 'admin work production assignment show-day operations staff-show archive work-inquiries settings edit',
  resources:
    'admin work production assignment show-day operations staff-show archive work-inquiries editorial resources opportunities measurements integrations',
  staff: 'admin integrations records',
  'staff-tools': 'work/staff staff-show show-day operations',
  vendors: 'work/vending work/staff/vendors organization/vendor',
  members: 'access admin/members admin/access',
  lead: 'work/lead',
  roles: 'work/roles',
  media: 'media photo edit feed post',
  photography: 'work/photography',
  video: 'video work/video',
  participation: 'participation work/participation',
  notifications: 'notifications settings/notifications work/notifications',
  'my-work': 'work/home',
  opportunities: 'work/opportunities work/availability work/qualifications',
  shifts: 'work/shifts',
  door: 'work/door work/show-team admin/door',
  technical: 'work/technical',
  safety: 'work/safety',
  volunteer: 'work/volunteer',
  ambassador: 'work/ambassador',
  flyers: 'work/flyers work/flyer-assignments',
  booking: 'work/booking',
  marketing: 'editorial work/marketing',
  finance: 'work/finance',
  closeout: 'archive work/closeout',
  reviews: 'reviews admin/account-approvals admin/profile-approvals admin/band-access admin/reviews',
  cases: 'cases feedback admin/inbox',
  content: 'admin/content admin/homepage-feature admin/duplicate-shows',
  moderation: 'decisions admin/moderation admin/audit',
  cities: 'work/cities',
  rehearsals: 'production band-workspace work/flow',
};

const styled = Object.entries(addressesOf).map(([group, addresses]) => [group, addresses.split(' ')] as const);

export const communityStyleGroups = (hash: string): Set<string> => {
  const [page, area, part] = takeApart(hash).segments;
  const beginnings = [page, `${page}/${area}`, `${page}/${area}/${part}`];
  return new Set(
    styled.filter(([, addresses]) => addresses.some((address) => beginnings.includes(address))).map(([group]) => group),
  );
};

/** Puts the sheets on the page, all of them switched off. */
export const offerSheets = (sheets: readonly Sheet[]): void =>
  document.head.append(
    ...sheets.map(({ groups, href }) => {
      const link = document.createElement('link');
      link.dataset.communityStyle = groups.join(' ');
      link.href = href;
      return link;
    }),
  );

/** Switches on what a page needs. */
export const loadCommunityStyles = async (hash: string): Promise<void> => {
  const groups = communityStyleGroups(hash);
  if (!groups.size) return;
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[data-community-style]')];
  const wanted = links.filter(({ dataset }) => dataset.communityStyle?.split(' ').some((group) => groups.has(group)));
  await Promise.all(wanted.map(switchOn));
};
