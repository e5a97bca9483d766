/**
 * The one table of rooms: what opens each of them. Only the frame, the fields and the entry gate stand open from the
 * start. Where rows of two rooms have the same place, the room that stands higher here comes first.
 */
import { crewHQ } from '../crew/shared/crew-routes.ts';
import type { LateRoom } from '../kit/room.ts';

export const rooms: readonly LateRoom[] = [
  /* ---- Account ---- */
  {
    at: 'me journal settings access context work/signup-invites',
    hooks: '[data-show-memory], [data-signup-invite], [data-entry-form]',
    verbs: 'connections follow-request remove-follower',
    screens: ['myPage'],
    load: async () => (await import('../account/room.ts')).openAccountRoom,
  },
  {
    at: 'me profile edit',
    verbs: 'compose-portfolio remove-portfolio',
    screens: ['profile'],
    load: async () => (await import('../account/profile/profile-room.ts')).openProfileRoom,
  },
  {
    at: 'me profile edit book wallet benefit band band-edit band-workspace venue venue-edit my-bands team organization search people settings/visitor',
    load: async () => (await import('../account/looks/room.ts')).openLooksRoom,
  },
  {
    at: `${crewHQ} settings/borough edit`,
    screens: ['geography'],
    load: async () => (await import('../account/boroughs/borough-room.ts')).openBoroughRoom,
  },
  {
    at: `${crewHQ} measurements`,
    addsTo: '*',
    hooks: 'a[data-measure-ticket]',
    load: async () => (await import('../account/measurement/measurement-room.ts')).openMeasurementRoom,
  },

  /* ---- Shows ---- */
  {
    at: 'shows',
    addsTo: '*',
    hooks: '[data-react]',
    verbs: 'save follow',
    load: async () => (await import('../shows/room.ts')).openShowsRoom,
  },
  {
    at: 'event event-edit band venue organization/promoter scene-packs',
    hooks: '[data-correction-review], [data-show-correction], [data-check-receipt]',
    moments: ['missing'],
    load: async () => (await import('../shows/event/event-room.ts')).openEventRoom,
  },
  { at: 'archive', load: async () => (await import('../shows/archive/room.ts')).openArchiveRoom },
  {
    at: 'saved',
    hooks: '[data-plans-action], [data-going-form], [data-public-calendar]',
    verbs: 'export-calendar',
    screens: ['plans'],
    load: async () => (await import('../shows/plans/plans-room.ts')).openPlansRoom,
  },

  /* ---- Pages ---- */
  {
    at: 'my-bands claims team organization/vendor organization/media_team organization/service',
    verbs: 'request-shared request-band',
    load: async () => (await import('../pages/teams/room.ts')).openTeamsRoom,
  },
  {
    at: 'search people directory inquiries work-inquiries',
    addsTo: 'me profile organization',
    load: async () => (await import('../pages/directory/room.ts')).openDirectoryRoom,
  },
  { verbs: 'feedback', load: async () => (await import('../pages/feedback/room.ts')).openFeedbackRoom },
  {
    at: 'band band-edit band-workspace band-inquiry',
    hooks: 'button[data-artist-document]',
    load: async () => (await import('../pages/bands/room.ts')).openBandsRoom,
  },
  {
    at: 'band-edit venue-edit',
    load: async () => (await import('../pages/collaboration/room.ts')).openCollaborationRoom,
  },
  { screens: ['rehearsals'], load: async () => (await import('../pages/rehearsals/room.ts')).openRehearsalsRoom },
  {
    verbs: 'show-repost-options remove-show-repost',
    hooks: '[data-band-tag-row]',
    load: async () => (await import('../pages/reposts/room.ts')).openRepostsRoom,
  },
  {
    at: 'venue venue-edit admin/venue-feedback',
    load: async () => (await import('../pages/venue/room.ts')).openVenueRoom,
  },
  {
    addsTo: 'operations/:/booking',
    hooks: '[data-event-practical]',
    load: async () => (await import('../pages/venue/policies-room.ts')).openPoliciesRoom,
  },
  {
    at: 'organization/promoter organization/partner',
    addsTo: 'work/show/:',
    load: async () => (await import('../pages/organization/room.ts')).openOrganizationRoom,
  },
  { at: 'bands venues galleries gallery', load: async () => (await import('../pages/lists/room.ts')).openListsRoom },

  /* ---- Posts ---- */
  { at: 'feed', load: async () => (await import('../posts/feed/room.ts')).openFeedRoom },
  {
    at: 'search',
    hooks: '[data-discover-bands]',
    load: async () => (await import('../posts/search/room.ts')).openSearchRoom,
  },
  {
    at: 'post',
    verbs: 'new-post compose-normal post-drafts edit-post delete-post',
    load: async () => (await import('../posts/composer/room.ts')).openComposerRoom,
  },
  {
    hooks: '[data-action="feedback"][data-kind="report"]',
    load: async () => (await import('../posts/reports/room.ts')).openReportsRoom,
  },
  { at: 'media', load: async () => (await import('../posts/library/room.ts')).openLibraryRoom },
  {
    at: 'photo band-photos venue-photos',
    hooks: '#community-dialog [data-photo-credit-link]',
    verbs: 'view-photo photo-repost-options remove-page-repost more-page-reposts',
    screens: ['photoViewer'],
    load: async () => (await import('../posts/photos/room.ts')).openPhotosRoom,
  },
  {
    hooks: '[data-music-action], [data-music-return]',
    load: async () => (await import('../posts/music/room.ts')).openMusicRoom,
  },
  { at: 'video', hooks: '.kx-videos', load: async () => (await import('../posts/video/room.ts')).openVideoRoom },
  {
    at: 'notifications settings/notifications work/notifications',
    load: async () => (await import('../posts/notifications/room.ts')).openNotificationsRoom,
  },
  { at: 'editorial', load: async () => (await import('../posts/editorial/room.ts')).openEditorialRoom },

  /* ---- The scene's own pages ---- */
  {
    at: 'resources opportunities series prompts co-publication',
    addsTo: 'event band venue post',
    screens: ['sceneResources', 'roadmap'],
    load: async () => (await import('../cities/scene/room.ts')).openSceneRoom,
  },

  /* ---- The sticker book ---- */
  { at: 'book wallet', load: async () => (await import('../book/room.ts')).openBookRoom },
  { verbs: 'member-code copy-code', load: async () => (await import('../book/checkin/room.ts')).openCheckinRoom },
  {
    at: 'benefit work/benefits admin/redemptions',
    load: async () => (await import('../book/benefits/room.ts')).openBenefitsRoom,
  },
  {
    at: 'participation work/participation',
    load: async () => (await import('../book/participation/room.ts')).openParticipationRoom,
  },

  /* ---- Crew HQ ---- */
  { at: crewHQ, moments: ['signedOut'], load: async () => (await import('./crew-rooms.ts')).openCrewHQ },

  /* ---- The Admin Desk ---- */
  {
    at: 'admin',
    moments: ['staffPage'],
    load: async () => (await import('../staff/room.ts')).openStaffRoom,
  },
  {
    at: 'admin/moderation admin/audit decisions',
    load: async () => (await import('../staff/moderation/room.ts')).openModerationRoom,
  },
  {
    at: 'reviews admin/reviews admin/account-approvals admin/profile-approvals admin/band-access',
    load: async () => (await import('../staff/reviews/room.ts')).openReviewsRoom,
  },
  { at: 'cases admin/inbox', load: async () => (await import('../staff/cases/room.ts')).openCasesRoom },
];
