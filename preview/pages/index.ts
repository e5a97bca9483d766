/** Bands, venues and the people who put shows on. */
import * as claims from './access/claims.ts';
import * as invitations from './access/invitations.ts';
import * as kits from './kits.ts';
import * as pageLooks from './page-looks.ts';
import * as partnerPages from './partner-pages.ts';
import * as policies from './policies.ts';
import * as rehearsalPolls from './rehearsal-polls.ts';
import * as rehearsals from './rehearsals.ts';
import * as sampleRehearsals from './sample-rehearsals.ts';
import * as sharedDrafts from './shared-drafts.ts';
import * as showReposts from './show-reposts.ts';
import * as teams from './teams.ts';

export const pagesRoom = [
  /* ---- Teams, claims and the directory ---- */
  teams,
  invitations,
  claims,

  /* ---- Venues and organizations ---- */
  partnerPages,
  showReposts,
  policies,

  /* ---- Editing a page together ---- */
  pageLooks,
  sharedDrafts,

  /* ---- Bands ---- */
  kits,

  /* ---- Rehearsals ---- */
  rehearsalPolls,
  rehearsals,
  sampleRehearsals,
] as const;
