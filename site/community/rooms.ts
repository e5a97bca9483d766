/**
 * The one table of rooms: what opens each of them. Only the frame, the fields and the entry gate stand open from the
 * start. Where rows of two rooms have the same place, the room that stands higher here comes first.
 */
import { crewHQ } from '../crew/shared/crew-routes.ts';
import type { LateRoom } from '../kit/room.ts';

export const rooms: readonly LateRoom[] = [
  /* ---- Account ---- */
  {
    at: 'me journal work/signup-invites',
    hooks: '[data-show-memory], [data-signup-invite]',
    verbs: 'connections follow-request remove-follower',
    screens: ['myPage'],
    load: () => import('../account/room.ts'),
  },
  {
    at: 'settings access context',
    hooks: '[data-entry-form]',
    load: () => import('../account/settings/room.ts'),
  },
  {
    at: 'me profile edit',
    verbs: 'compose-portfolio remove-portfolio',
    screens: ['profile'],
    load: () => import('../account/profile/profile-room.ts'),
  },
  {
    at: 'me profile edit book wallet benefit band band-edit band-workspace venue venue-edit my-bands team organization search people settings/visitor',
    load: () => import('../account/looks/room.ts'),
  },
  {
    at: `${crewHQ} settings/borough edit`,
    screens: ['geography'],
    load: () => import('../account/boroughs/borough-room.ts'),
  },
  { at: 'admin/geographical-intelligence', load: () => import('../account/boroughs/geography-room.ts') },
  { at: crewHQ, load: () => import('../account/measurement/acknowledgement-room.ts') },
  {
    at: 'measurements work/measurements',
    addsTo: '*',
    hooks: 'a[data-measure-ticket]',
    screens: ['measurement'],
    load: () => import('../account/measurement/measurement-room.ts'),
  },

  /* ---- Shows ---- */
  {
    at: 'shows',
    addsTo: '*',
    hooks: '[data-react]',
    verbs: 'save follow',
    load: () => import('../shows/room.ts'),
  },
  {
    at: 'event event-edit band venue organization/promoter scene-packs',
    hooks: '[data-correction-review], [data-show-correction], [data-check-receipt]',
    moments: ['missing'],
    load: () => import('../shows/event/event-room.ts'),
  },
  { at: 'archive', load: () => import('../shows/archive/room.ts') },
  {
    at: 'saved',
    hooks: '[data-plans-action], [data-going-form], [data-public-calendar]',
    verbs: 'export-calendar',
    screens: ['plans'],
    load: () => import('../shows/plans/plans-room.ts'),
  },

  /* ---- Pages ---- */
  {
    at: 'my-bands claims team organization/vendor organization/media_team organization/service',
    verbs: 'request-shared request-band',
    load: () => import('../pages/teams/room.ts'),
  },
  {
    at: 'search people directory inquiries work-inquiries',
    addsTo: 'me profile organization',
    load: () => import('../pages/directory/room.ts'),
  },
  { verbs: 'feedback', load: () => import('../pages/feedback/room.ts') },
  {
    at: 'band band-edit band-workspace band-inquiry',
    hooks: 'button[data-artist-document]',
    load: () => import('../pages/bands/room.ts'),
  },
  {
    at: 'band-edit venue-edit',
    load: () => import('../pages/collaboration/room.ts'),
  },
  { screens: ['rehearsals'], load: () => import('../pages/rehearsals/room.ts') },
  {
    verbs: 'show-repost-options remove-show-repost',
    hooks: '[data-band-tag-row]',
    load: () => import('../pages/reposts/room.ts'),
  },
  {
    at: 'venue venue-edit admin/venue-feedback',
    load: () => import('../pages/venue/room.ts'),
  },
  {
    addsTo: 'operations/:show/booking',
    hooks: '[data-event-practical]',
    load: () => import('../pages/venue/policies-room.ts'),
  },
  {
    at: 'organization/promoter organization/partner',
    addsTo: 'work/show/:show',
    load: () => import('../pages/organization/room.ts'),
  },
  { at: 'bands venues galleries gallery', load: () => import('../pages/lists/room.ts') },

  /* ---- Posts ---- */
  { at: 'feed', load: () => import('../posts/feed/room.ts') },
  {
    at: 'search',
    hooks: '[data-discover-bands]',
    load: () => import('../posts/search/room.ts'),
  },
  {
    at: 'post',
    verbs: 'new-post compose-normal post-drafts edit-post delete-post',
    load: () => import('../posts/composer/room.ts'),
  },
  {
    hooks: '[data-kind=report]',
    screens: ['reports'],
    load: () => import('../posts/reports/room.ts'),
  },
  { at: 'media', load: () => import('../posts/library/room.ts') },
  {
    at: 'photo band-photos venue-photos',
    hooks: '#community-dialog [data-photo-credit-link]',
    verbs: 'view-photo photo-repost-options remove-page-repost more-page-reposts',
    screens: ['photoViewer'],
    load: () => import('../posts/photos/room.ts'),
  },
  {
    hooks: '[data-music-action], [data-music-return]',
    load: () => import('../posts/music/room.ts'),
  },
  { at: 'video', hooks: '.kx-videos', load: () => import('../posts/video/room.ts') },
  {
    at: 'notifications settings/notifications work/notifications',
    load: () => import('../posts/notifications/room.ts'),
  },
  { at: 'editorial', load: () => import('../posts/editorial/room.ts') },

  /* ---- The scene's own pages ---- */
  {
    at: 'resources opportunities series prompts co-publication',
    addsTo: 'event band venue post',
    screens: ['sceneResources', 'roadmap'],
    load: () => import('../cities/scene/room.ts'),
  },

  /* ---- The sticker book ---- */
  { at: 'book wallet', load: () => import('../book/room.ts') },
  { verbs: 'member-code copy-code', load: () => import('../book/checkin/room.ts') },
  {
    at: 'benefit work/benefits admin/redemptions',
    load: () => import('../book/benefits/room.ts'),
  },
  {
    at: 'participation work/participation',
    load: () => import('../book/participation/room.ts'),
  },

  /* ---- Crew HQ ---- */
  { at: crewHQ, moments: ['signedOut'], load: () => import('./crew-rooms.ts') },

  /* ---- The Admin Desk ---- */
  {
    at: 'admin',
    moments: ['staffPage'],
    load: () => import('../staff/room.ts'),
  },
  {
    at: 'admin/moderation admin/audit decisions',
    load: () => import('../staff/moderation/room.ts'),
  },
  {
    at: 'reviews admin/reviews admin/account-approvals admin/profile-approvals admin/band-access',
    load: () => import('../staff/reviews/room.ts'),
  },
  { at: 'cases admin/inbox', load: () => import('../staff/cases/room.ts') },
];
