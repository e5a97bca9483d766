/**
 * The table of rooms: what opens each of them. Only the frame, the fields and the entry gate are open from the start.
 * When rows of two rooms have the same place, the room that is higher in this table comes first.
 */
import { crewHQ } from '../crew/shared/crew-routes.ts';
import type { LateRoom } from '../kit/room.ts';

/**
 * The paths and the verbs of a row are each one string with spaces between them, `hooks` is a
 * selector, and screens and moments are lists. `load` imports the module only when it is called,
 * and the module has to export `openRoom`. A verb or a screen may belong to one room only, as the
 * registry throws when a second room brings the same name. After a change here or in a room,
 * `rooms.test.ts` tells whether the two still agree.
 */
export const rooms: readonly LateRoom[] = [
  /* ---- Account ---- */
  {
    paths: 'me journal work/signup-invites',
    hooks: '[data-show-memory], [data-signup-invite]',
    actions: 'connections follow-request remove-follower',
    screens: ['myPage'],
    // A path may stand in several rows: `me` is also in the rows of the profile and the looks.
    // Each verb named here has to be among the actions of the room.
    load: () => import('../account/room.ts'),
  },
  {
    paths: 'settings access context',
    hooks: '[data-entry-form]',
    load: () => import('../account/settings/room.ts'),
  },
  {
    paths: 'me profile edit',
    actions: 'compose-portfolio remove-portfolio',
    screens: ['profile'],
    // If the screen is wanted before this room is open, the registry first calls `openScreen` and
    // then looks for the loader that the room brought. It throws if there is still none under this
    // name.
    load: () => import('../account/profile/profile-room.ts'),
  },
  {
    paths:
      'me profile edit book wallet benefit band band-edit band-workspace venue venue-edit my-bands team organization search people settings/visitor',
    // Shares `me`, `profile` and `edit` with rows above, so at an equal place the rows of those
    // rooms come before the ones of this room.
    load: () => import('../account/looks/room.ts'),
  },
  {
    paths: `${crewHQ} settings/borough edit`,
    screens: ['geography'],
    // `crewHQ` is itself a string of paths, so the space behind it is needed. Without it, its last
    // path and `settings/borough` would become one word.
    load: () => import('../account/boroughs/borough-room.ts'),
  },
  { paths: 'admin/geographical-intelligence', load: () => import('../account/boroughs/geography-room.ts') },
  { paths: crewHQ, load: () => import('../account/measurement/acknowledgement-room.ts') },
  {
    paths: 'measurements work/measurements',
    addsTo: '*',
    hooks: 'a[data-measure-ticket]',
    screens: ['measurement'],
    // The test expects the listener for this hook to be the last of all that listen for clicks.
    // The place of the listener decides that before the order of this table does.
    load: () => import('../account/measurement/measurement-room.ts'),
  },

  /* ---- Shows ---- */
  {
    paths: 'shows',
    addsTo: '*',
    hooks: '[data-react]',
    actions: 'save follow',
    // The routes of the room have to begin with one of its `paths`. What stands in `addsTo` does
    // not count for that.
    load: () => import('../shows/room.ts'),
  },
  {
    paths: 'event event-edit band venue organization/promoter scene-packs',
    hooks: '[data-correction-review], [data-show-correction], [data-check-receipt]',
    moments: ['missing'],
    load: () => import('../shows/event/event-room.ts'),
  },
  { paths: 'archive', load: () => import('../shows/archive/room.ts') },
  {
    paths: 'saved',
    hooks: '[data-plans-action], [data-going-form], [data-public-calendar]',
    actions: 'export-calendar',
    screens: ['plans'],
    load: () => import('../shows/plans/plans-room.ts'),
  },

  /* ---- Pages ---- */
  {
    paths: 'my-bands claims team organization/vendor organization/media_team organization/service',
    actions: 'request-shared request-band',
    // The kinds of organization are told apart by the second segment and spread over several rows.
    // The plain `organization` stands in the row of the looks.
    load: () => import('../pages/teams/room.ts'),
  },
  {
    paths: 'search people directory inquiries work-inquiries',
    addsTo: 'me profile organization',
    load: () => import('../pages/directory/room.ts'),
  },
  { actions: 'feedback', load: () => import('../pages/feedback/room.ts') },
  {
    paths: 'band band-edit band-workspace band-inquiry',
    hooks: 'button[data-artist-document]',
    load: () => import('../pages/bands/room.ts'),
  },
  {
    paths: 'band-edit venue-edit',
    load: () => import('../pages/collaboration/room.ts'),
  },
  { screens: ['rehearsals'], load: () => import('../pages/rehearsals/room.ts') },
  {
    actions: 'show-repost-options remove-show-repost',
    hooks: '[data-band-tag-row]',
    // This row has no paths. Its verbs and its hook are all that it names.
    load: () => import('../pages/reposts/room.ts'),
  },
  {
    paths: 'venue venue-edit admin/venue-feedback',
    load: () => import('../pages/venue/room.ts'),
  },
  {
    addsTo: 'operations/:show/booking',
    hooks: '[data-event-practical]',
    load: () => import('../pages/venue/policies-room.ts'),
  },
  {
    paths: 'organization/promoter organization/partner',
    addsTo: 'work/show/:show',
    load: () => import('../pages/organization/room.ts'),
  },
  { paths: 'bands venues galleries gallery', load: () => import('../pages/lists/room.ts') },

  /* ---- Posts ---- */
  { paths: 'feed', load: () => import('../posts/feed/room.ts') },
  {
    paths: 'search',
    hooks: '[data-discover-bands]',
    // `search` also stands in the rows of the looks and the directory. Both are higher, so they
    // come first where places are equal.
    load: () => import('../posts/search/room.ts'),
  },
  {
    paths: 'post',
    actions: 'new-post compose-normal post-drafts edit-post delete-post',
    load: () => import('../posts/composer/room.ts'),
  },
  {
    hooks: '[data-kind=report]',
    screens: ['reports'],
    load: () => import('../posts/reports/room.ts'),
  },
  { paths: 'media', load: () => import('../posts/library/room.ts') },
  {
    paths: 'photo band-photos venue-photos',
    hooks: '#community-dialog [data-photo-credit-link]',
    actions: 'view-photo photo-repost-options remove-page-repost more-page-reposts',
    screens: ['photoViewer'],
    // The hook only matches inside `#community-dialog`. A link with the same attribute elsewhere
    // on the page does not match.
    load: () => import('../posts/photos/room.ts'),
  },
  {
    hooks: '[data-music-action], [data-music-return]',
    load: () => import('../posts/music/room.ts'),
  },
  { paths: 'video', hooks: '.kx-videos', load: () => import('../posts/video/room.ts') },
  {
    paths: 'notifications settings/notifications work/notifications',
    load: () => import('../posts/notifications/room.ts'),
  },
  { paths: 'editorial', load: () => import('../posts/editorial/room.ts') },

  /* ---- The scene's own pages ---- */
  {
    paths: 'resources opportunities series prompts co-publication',
    addsTo: 'event band venue post',
    screens: ['sceneResources', 'roadmap'],
    load: () => import('../cities/scene/room.ts'),
  },

  /* ---- The sticker book ---- */
  { paths: 'book wallet', load: () => import('../book/room.ts') },
  { actions: 'member-code copy-code', load: () => import('../book/checkin/room.ts') },
  {
    paths: 'benefit work/benefits admin/redemptions',
    load: () => import('../book/benefits/room.ts'),
  },
  {
    paths: 'participation work/participation',
    load: () => import('../book/participation/room.ts'),
  },

  /* ---- Crew HQ ---- */
  { paths: crewHQ, moments: ['signedOut'], load: () => import('./crew-rooms.ts') },

  /* ---- The Admin Desk ---- */
  {
    paths: 'admin',
    moments: ['staffPage'],
    // The rows below name longer paths under `admin`. At an equal place, the rows of this room
    // come before theirs.
    load: () => import('../staff/room.ts'),
  },
  {
    paths: 'admin/moderation admin/audit decisions',
    load: () => import('../staff/moderation/room.ts'),
  },
  {
    paths: 'reviews admin/reviews admin/account-approvals admin/profile-approvals admin/band-access',
    load: () => import('../staff/reviews/room.ts'),
  },
  { paths: 'cases admin/inbox', load: () => import('../staff/cases/room.ts') },
];
