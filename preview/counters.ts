/**
 * Every counter of the town. A new one is a file and a line here. The file may export
 * - `stores`, the records it keeps: they stand in the town from then on,
 * - `counter`, what it answers under `/api/community`,
 * - `settle`, which brings its sample records once the sample people and their shows are there.
 */
export * as access from './access.ts';
export * as accounts from './accounts.ts';
export * as adminOverview from './admin-overview.ts';
export * as attendance from './attendance.ts';
export * as boroughs from './boroughs.ts';
export * as catalogue from './catalogue.ts';
export * as connections from './connections.ts';
export * as entry from './entry.ts';
export * as files from './files.ts';
export * as followGraph from './follow-graph.ts';
export * as identity from './identity.ts';
export * as invites from './invites.ts';
export * as journal from './journal.ts';
export * as mail from './mail.ts';
export * as measurementResults from './measurement-results.ts';
export * as measurements from './measurements.ts';
export * as media from './media.ts';
export * as notices from './notices.ts';
export * as operatorLedger from './operator-ledger.ts';
export * as people from './people.ts';
export * as portfolio from './portfolio.ts';
export * as posts from './posts.ts';
export * as preferences from './preferences.ts';
export * as previewPage from './preview-page.ts';
export * as profileView from './profile-view.ts';
export * as profiles from './profiles.ts';
export * as reactions from './reactions.ts';
export * as release from './release.ts';
export * as rewards from './rewards.ts';
export * as sampleLives from './sample-lives.ts';
export * as sampleWork from './sample-work.ts';
export * as album from './scene/album.ts';
export * as calendars from './scene/calendars.ts';
export * as corrections from './scene/corrections.ts';
export * as featureRequests from './scene/feature-requests.ts';
export * as finding from './scene/finding.ts';
export * as guests from './scene/guests.ts';
export * as plans from './scene/plans.ts';
export * as policies from './scene/policies.ts';
export * as productions from './scene/productions.ts';
export * as saves from './scene/saves.ts';
export * as scene from './scene/scene.ts';
export * as showEdits from './scene/show-edits.ts';
export * as showPage from './scene/show-page.ts';
export * as sessions from './sessions.ts';
export * as standing from './standing.ts';
export * as teams from './teams.ts';
export * as workspace from './workspace.ts';
