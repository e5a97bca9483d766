/** Shown in the frame of the Admin Desk when a section has no such record. */
import { messageOf } from '../kit/answers.ts';
import { html, type Markup } from '../kit/markup.ts';
import { sectionHead, stack } from '../kit/parts.ts';
import { pageBackLink } from '../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../kit/room.ts';
import { sectionRoute, staffSections } from './staff-sections.ts';

/**
 * Turns a failure into a page inside the staff frame, with the failure's message as its line and a
 * link back to a section.
 */
export const missingRecord = async (
  { state, staffFrame }: Pick<ScreenHelpers, 'state' | 'staffFrame'>,
  { segments: [page, name] }: Pick<Visit, 'segments'>,
  failure: unknown,
): Promise<Markup> => {
  // Only sections for this user's permissions are considered, so the way back leads to one of
  // those.
  const sections = staffSections(state.session.user?.permissions);
  // The first two path segments pick the section: `admin` and `members` look for the route
  // `#/admin/members`. Without a match the first section is used.
  const section = sections.find((one) => sectionRoute(one) === `#/${page}/${name}`) ?? sections[0];
  // With no section at all there is no frame to draw in, so the original failure is passed on to
  // the caller.
  if (!section) throw failure;
  const way = pageBackLink(sectionRoute(section), section.title);
  const head = sectionHead('Tool unavailable', { className: 'record-head', line: messageOf(failure) });
  return staffFrame(section.id, stack([html`<div data-way-out>${way}</div>`, head], { gap: 'tight' }));
};
