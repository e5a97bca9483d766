/** The Lead Desk: its list of shows, one show, and every write of its panels. */
import { Hono } from 'hono';
import { crewNoteAudiences } from '../../../site/operations/shared/audiences.ts';
import type { LeadDeskOverview, LeadList, LeadShowCard, LeadShowView } from '../../../site/records/lead-records.ts';
import type { Account } from '../../account/people.ts';
import { documentsSharedWith, fileIdOf } from '../../pages/band-workspace.ts';
import { showsWith } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { twoPaths } from '../../server/two-steps.ts';
import { matches, pageAt } from '../../staff/paging.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { checkShift, type Shift } from '../../staffing/shifts/shifts.ts';
import { unaskedRoles } from '../../staffing/shifts/views.ts';
import { saveNotice } from '../day/day-notices.ts';
import { isShowDay, logProgress } from '../day/progress.ts';
import { attentionActions } from './attention.ts';
import { leadRights, onDutyLead, type ShowOnDesk, seesRole, showOnDesk } from './command.ts';
import { commandActions, planHandoff } from './handoffs.ts';
import { isOver, issuesOn } from './issues.ts';
import { isConfirmed, leadShowView, panelsOf, placesOn, statusOfShow } from './show-view.ts';
import { named } from './team.ts';

/* ---- The list ---- */

const isToday = ({ town, show }: ShowOnDesk): boolean =>
  show.date === town.clock.day(0, show.timeZone) || isShowDay(town, show);

/** Today's show stays in the list until midnight, so that its lead can close it. */
const isCurrent = (desk: ShowOnDesk): boolean => !isOver(desk) || isToday(desk);

/**
 * The test behind each `view`. They overlap: a show that ended this evening can be in `upcoming`,
 * `today` and `past` at once, until the date changes.
 */
const lists: Record<LeadList, (desk: ShowOnDesk) => boolean> = {
  upcoming: isCurrent,
  today: isToday,
  // An issue of any severity is enough here, while the number on the card counts only the urgent
  // ones.
  needs_attention: (desk) => issuesOn(desk).length > 0,
  all: () => true,
  past: isOver,
};

const cardOf = (desk: ShowOnDesk): LeadShowCard => {
  const { town, show, lead } = desk;
  const { id, title, date, venue = '' } = show;
  const places = placesOn(desk);
  const issues = issuesOn(desk);
  // Roles that nobody has been asked to fill count as missing crew. With three places, two of them
  // confirmed, and one such role, the card reads 2 of 4. Once the show is over they no longer
  // count.
  const unasked = isOver(desk) ? [] : unaskedRoles(town, id).filter((role) => seesRole(desk, role));
  return {
    id,
    title,
    date,
    venue,
    status: statusOfShow(town, show),
    lead: named(town, onDutyLead(town, id)),
    urgent: issues.filter(({ severity }) => severity >= 3).length,
    coverage: {
      confirmed: places.filter((shift) => isConfirmed(town, shift)).length,
      total: places.length + unasked.length,
    },
    rights: { staffing: lead.staffing, canCommand: lead.canCommand, oversight: lead.oversight },
  };
};

const overviewOf = (town: Town, account: Account, asked: Record<string, string>): LeadDeskOverview => {
  const q = text(asked.q, 200);
  // An unknown or absent view falls back to `upcoming` instead of being refused.
  const view = (Object.keys(lists) as LeadList[]).find((key) => key === asked.view) ?? 'upcoming';
  // Collected once, so that the filter below does not walk through all shifts again for every
  // show.
  const staffed = new Set([...town.shifts.values()].map(({ show }) => show));
  const found = showsWith(town, account)
    // A listing that nobody here produces or works has nothing to lead.
    .filter(({ id, title, venue }) => (town.productions.get(id)?.lead || staffed.has(id)) && matches(q, title, venue))
    .filter(({ id }) => leadRights(town, account, id))
    .map(({ id }) => showOnDesk(town, account, id))
    .filter(lists[view]);
  // Current shows keep the order of `showsWith`, and the others follow in reverse. If A and B are
  // past and C and D current, the list reads C, D, B, A.
  const ordered = [...found.filter(isCurrent), ...found.filter((desk) => !isCurrent(desk)).reverse()];
  const { items, page, more: hasMore } = pageAt(asked.page, ordered, 12);
  // `total` counts every match, but cards are made only for the page at hand, at most twelve.
  return { q, view, page, hasMore, total: found.length, shows: items.map(cardOf) };
};

/* ---- Writes ---- */

const shiftNamed = (desk: ShowOnDesk, sent: Sent): Shift => {
  // An unknown id, a shift of another show and a role outside the reader's scope all get the same
  // 404, so the answer does not tell which of them it was.
  const shift = desk.town.shifts.get(String(sent.id));
  return shift?.show === desk.show.id && seesRole(desk, shift.terms.role)
    ? shift
    : refuse(404, 'This shift is not within your scope.');
};

/**
 * The keys are the action names that a post may send. The desk is only a view of the reader's
 * rights, so each action has to check the right it needs by itself.
 */
const leadActions = {
  ...attentionActions,
  ...commandActions,
  progress(desk: ShowOnDesk, sent: Sent): void {
    if (!desk.lead.canCommand) refuse(403, 'The on-duty lead logs actual progress.');
    logProgress(desk, sent);
  },
  confirm_shift(desk: ShowOnDesk, sent: Sent): void {
    if (!desk.lead.sourceStaffing) refuse(403, 'Show staffing access is required.');
    const shift = shiftNamed(desk, sent);
    checkShift(shift, sent.revision);
    makeMove(desk.town, desk.account.id, shift, 'confirm');
  },
  // Asks for no staffing right, unlike `confirm_shift`: a supervisor may log arrivals for the
  // roles they see.
  arrive_shift(desk: ShowOnDesk, sent: Sent): void {
    const shift = shiftNamed(desk, sent);
    // Somebody else has already logged this arrival.
    if (shift.arrivedAt) return;
    // Has to stay behind the early return. A second report of the same arrival, sent with an old
    // revision, then still succeeds instead of being refused.
    checkShift(shift, sent.revision);
    if (shift.terms.startsAt > desk.town.clock.stamp()) refuse(409, 'An arrival is logged once the shift has begun.');
    makeMove(desk.town, desk.account.id, shift, 'arrive');
  },
  note(desk: ShowOnDesk, sent: Sent): void {
    const { audience, urgent } = sent;
    // The sender's rights limit whom they can address. The supervisor in the tests reaches
    // `production`, but not `all`.
    if (!crewNoteAudiences(desk.lead).includes(String(audience))) refuse(403, 'You cannot address this team.');
    const message = text(sent.message, 2500) || refuse(400, 'Write the instruction, or what changed.');
    // The notice starts out open, so an urgent one meets both conditions that `issues.ts` sets for
    // listing a notice.
    saveNotice(desk, undefined, { title: text(sent.title, 160), audience, message, urgent, status: 'open' });
  },
};

/**
 * Built anew for each request, so a right that has ended since the last one no longer counts.
 * Somebody without any lead right on the show is refused with 403.
 */
const deskOf = (call: Call): ShowOnDesk => showOnDesk(call.var.town, member(call), call.req.param('id') ?? '');

/**
 * The preview and the handoff itself both come through here and share one plan. The desk is built
 * inside the callback, so planning works on the state at that moment.
 */
const handoff = async (call: Call) =>
  call.json(await twoPaths(call, `handoff ${call.req.param('id')}`, (sent) => planHandoff(deskOf(call), sent)));

export const routes = new Hono<Env>()
  .basePath('/workspace/lead')
  .get('/', (call) => call.json(overviewOf(call.var.town, member(call), call.req.query())))
  .get('/:id', (call) => call.json(leadShowView(deskOf(call), call.req.query()) satisfies LeadShowView))
  .get('/:id/documents/:band/:kind', (call) => {
    const desk = deskOf(call);
    const { band, kind } = call.req.param();
    // Without the artists' panel the list is empty, so a reader who lacks the panel gets the same
    // refusal as one who asks for a document that is not shared.
    const shared = panelsOf(desk).includes('artists') ? documentsSharedWith(desk.town, desk.show) : [];
    const document = shared.find((one) => one.artistId === band && one.kind === kind);
    const file =
      (document && desk.town.privateFiles.get(fileIdOf(band, document.kind))) ??
      refuse(403, 'The band has not shared this document with u.');
    // In the `filename*` form apostrophes separate the character set and language from the name.
    // `encodeURIComponent` leaves them as they are, so they are replaced separately. `no-store`
    // keeps the document out of caches.
    return call.body(new Uint8Array(file.bytes), 200, {
      'Content-Type': file.type ?? 'application/octet-stream',
      'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(file.name ?? kind).replaceAll("'", '%27')}`,
      'Cache-Control': 'private, no-store',
    });
  })
  .post('/:id/preview', handoff)
  .post('/:id', async (call) => {
    const sent = await body(call);
    // A handoff takes its own path in two steps, so it branches off before an action is looked up.
    if (sent.action === 'handoff') return handoff(call);
    const desk = deskOf(call);
    // Only the object's own keys are accepted, which makes the lookup below certain to find a
    // function.
    const action = oneOf(Object.keys(leadActions) as (keyof typeof leadActions)[], sent.action, 'Choose what to do.');
    await once(desk.town, desk.account, sent.requestId, () => leadActions[action](desk, sent));
    return call.json({ ok: true });
  });
