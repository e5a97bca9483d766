/** The sections of the Admin Desk, and who may open them. */
import { path } from '../kit/answers.ts';
import type { Permission } from '../records/session-records.ts';

/**
 * The order here is the order of the headings in the side bar and the select. The constant array
 * also gives the type of a section's group, so a group name that is not listed here fails type
 * checking.
 */
export const sectionGroups = ['Reviews', 'Operations', 'People & access', 'Safety & records', 'Integrations'] as const;

/**
 * One entry drives the access check, the links, the head of the page and its counts. Sections
 * without a queue get no badge and no number in the select.
 */
export interface StaffSection {
  /**
   * Matched exactly against the page name given to frameStaffPage, spaces included, and also the
   * source of the route. Renaming it therefore changes the address too, unless the route is listed
   * in elsewhere.
   */
  id: string;
  title: string;
  /** The section's purpose, in one line. */
  description: string;
  /** The overview is in no group. */
  group?: (typeof sectionGroups)[number];
  /** Any of these capabilities opens it; without a list it is always open. */
  access?: readonly string[];
  /** The name of the count of waiting items. */
  queue?: string;
}

/**
 * Within a group, sections appear in the order of this list, even when their entries are not
 * adjacent. An access list of just 'admin' keeps a section to administrators; on the other entries
 * administrators need no mention, since staffSections lets them in everywhere.
 */
const allSections: readonly StaffSection[] = [
  {
    id: 'overview',
    title: 'Admin Desk',
    description: 'See what needs attention and open the tools you have access to.',
  },
  {
    id: 'account approvals',
    title: 'Account approvals',
    group: 'Reviews',
    access: ['admin'],
    queue: 'accounts',
    description: 'Review new members after they confirm their email.',
  },
  {
    id: 'profile approvals',
    title: 'Profile approvals',
    group: 'Reviews',
    access: ['profile_approval'],
    queue: 'profiles',
    description: 'Review profile submissions and send a decision to the member.',
  },
  {
    id: 'band access',
    title: 'Band + venue access',
    group: 'Reviews',
    access: ['page_approval'],
    queue: 'bands',
    description: 'Approve shared-page access and manage existing team links.',
  },
  {
    id: 'inbox',
    title: 'Inbox',
    group: 'Reviews',
    access: ['submissions'],
    queue: 'inbox',
    description: 'Handle private submissions and review proposed photo credit changes.',
  },
  {
    id: 'door',
    title: 'Door',
    group: 'Operations',
    access: ['checkin'],
    description: 'Verify attendees and record admission for the show you’re working.',
  },
  {
    id: 'content',
    title: 'Content',
    group: 'Operations',
    access: ['content'],
    description: 'Create and edit shows, venues, galleries and editorial content.',
  },
  {
    id: 'duplicate-shows',
    title: 'Duplicate shows',
    group: 'Operations',
    access: ['admin'],
    description: 'Compare same-day matches and merge confirmed duplicates.',
  },
  {
    id: 'homepage-feature',
    title: 'Homepage features',
    group: 'Operations',
    access: ['operations_lead'],
    description: 'Choose the homepage layout and media for a public show.',
  },
  {
    id: 'members',
    title: 'Members',
    group: 'People & access',
    access: ['attendance_review', 'content', 'moderation'],
    description: 'Review members, participation, recognitions and staff access.',
  },
  {
    id: 'access',
    title: 'Access management',
    group: 'People & access',
    access: ['admin'],
    description: 'Choose a member to review staff grants and scopes.',
  },
  {
    id: 'geographical-intelligence',
    title: 'K.X Geographical Intelligence',
    group: 'Operations',
    access: ['admin'],
    description: 'See venue locations and member counts by borough.',
  },
  {
    id: 'integrations',
    title: 'Integrations',
    group: 'Integrations',
    access: ['admin'],
    description: 'Review import failures, skipped records and source conflicts.',
  },
  {
    id: 'redemptions',
    title: 'Redemptions',
    group: 'Operations',
    access: ['admin'],
    description: 'Review reward reservations, fulfillment and cancellations.',
  },
  {
    id: 'moderation',
    title: 'Moderation',
    group: 'Safety & records',
    access: ['moderation'],
    description: 'Manage restrictions and the visibility of posts and uploaded media.',
  },
  {
    id: 'audit',
    title: 'Audit',
    group: 'Safety & records',
    access: ['admin'],
    description: 'Find recorded staff actions and the reasons behind them.',
  },
];

/**
 * Routes that don't follow from the id: the overview sits at the root of the desk, and the
 * integrations lie outside '#/admin/'.
 */
const elsewhere: Record<string, string> = { overview: '#/admin', integrations: '#/integrations' };

/**
 * Spaces become hyphens, so 'account approvals' leads to '#/admin/account-approvals', while
 * 'duplicate-shows' keeps its form.
 */
export const sectionRoute = ({ id }: StaffSection): string => elsewhere[id] ?? path`#/admin/${id.replaceAll(' ', '-')}`;

/** The sections that a member may open. Permissions for a single show only count for the door. */
export const staffSections = (permissions: readonly Permission[] = []): StaffSection[] => {
  // The scope is checked before the capability names are collected, because the names alone no
  // longer tell which show they were for. An admin grant for one show is dropped here and so never
  // reaches the administrator shortcut below. Checkin grants for several shows collapse into one
  // entry.
  const held = new Set(
    permissions
      .filter(({ capability, event_id }) => event_id === '*' || capability === 'checkin')
      .map(({ capability }) => capability),
  );
  // One matching capability is enough: content alone opens the members section, which lists three.
  // The result keeps the order of the full list and holds the very same objects, which the frame
  // relies on when it compares sections by identity. Without permissions only the overview
  // remains.
  return allSections.filter(
    ({ access }) => !access || held.has('admin') || access.some((capability) => held.has(capability)),
  );
};
