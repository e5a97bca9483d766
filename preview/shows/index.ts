/** Shows, and what members do with them. */
import * as calendars from './calendars.ts';
import * as corrections from './corrections.ts';
import * as featureRequests from './feature-requests.ts';
import * as finding from './finding.ts';
import * as guests from './guests.ts';
import * as plans from './plans.ts';
import * as saves from './saves.ts';
import * as showEditor from './show-editor.ts';
import * as showPage from './show-page.ts';

/**
 * Lists the modules of this folder as whole namespace objects, so that a consumer can reach their
 * exports, with `as const` keeping the exact type at each position.
 */
export const showsRoom = [
  calendars,
  corrections,
  featureRequests,
  finding,
  guests,
  plans,
  saves,
  showEditor,
  showPage,
] as const;
