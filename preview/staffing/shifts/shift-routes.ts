/** The routes of the shift pages. */
import { Hono } from 'hono';
import type {
  CrewShift,
  ShiftAnswer,
  ShiftList,
  ShiftOffer,
  ShiftOptions,
  ShiftSwapList,
} from '../../../site/records/shift-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personName } from '../../crew/crew-members.ts';
import { showAtWork } from '../../production/productions.ts';
import { body, type Call, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { skills } from '../skills.ts';
import { moveShift, shiftActions } from './moves.ts';
import { offerShift, reviseShift } from './offers.ts';
import { checkShift, isLive, isOff, openProposal, type Shift, shiftFor, staffsShow, titleOfShow } from './shifts.ts';
import { shownTerms } from './stored-terms.ts';
import { swapsFor } from './swaps.ts';
import { completeTerms, shiftRoles, type Wanted, wantedFrom } from './terms.ts';
import { doorReadinessOf, shiftStatusLabels, shiftView, showsToStaff, staffedShow, uncoveredRoles } from './views.ts';

/**
 * Also the step for the page count and for hasMore in listOf.
 */
const pageSize = 20;

/**
 * For each view: whether it lists the shifts that the member staffs or their own, which of them, and in which order.
 */
const views: Record<string, { staffed?: boolean; latestFirst?: boolean; lists(shift: Shift, today: string): boolean }> =
  {
    mine: { lists: isLive },
    history: { latestFirst: true, lists: (shift) => !isLive(shift) },
    confirm: { staffed: true, lists: ({ status }) => status === 'accepted' },
    coverage: {
      staffed: true,
      // A place that was passed on is listed through the shift that took it, not twice. The times
      // are compared as text, so an empty `since` lets every end time through; otherwise a shift
      // that is over stays just while it is live.
      lists: (shift, since) => !shift.next && (shift.terms.endsAt >= since || isLive(shift)),
    },
  };

/**
 * Serves both the member's own lists and the staffing lists. The view decides which shifts count
 * and in what order, and the query then narrows them by show, role and words.
 */
const listOf = (town: Town, account: Account, query: Record<string, string>): ShiftList => {
  const { view = '', role = '', show = '' } = query;
  // The own-property check keeps a view such as "constructor" from finding something inherited.
  // Unknown and empty views fall back to `mine`.
  const { staffed, latestFirst, lists } = (Object.hasOwn(views, view) ? views[view] : views.mine) ?? { lists: isLive };
  const staffsChosen = town.shows.has(show) && staffsShow(town, account, show);
  const canManage = staffsChosen || showsToStaff(town, account).length > 0;
  // With a show in the query, rights for that very show are needed; staffing another one is not
  // enough. Without one, a single show to staff will do, and the filter below leaves out the rest.
  if (staffed && !(show ? staffsChosen : canManage)) refuse(403, 'Show staffing access is required.');
  // An empty search still splits into one empty word, which the filter lets pass.
  const words = text(query.q).toLowerCase().split(/\s+/);
  // Title, role, name and username form one text, and each word may match anywhere in it. The
  // order of the words does not matter, and part of a name is enough.
  const wordsOf = (shift: Shift) =>
    [
      titleOfShow(town, shift.show),
      shiftRoles[shift.terms.role],
      shift.account && `${personName(town, shift.account)} @${town.accounts.get(shift.account)?.username ?? ''}`,
    ]
      .join(' ')
      .toLowerCase();
  // The coverage of one show is listed whole, also after its night.
  const since = show ? '' : town.clock.stamp();
  const found = [...town.shifts.values()]
    .filter((shift) => (!show || shift.show === show) && (!role || shift.terms.role === role) && lists(shift, since))
    .filter((shift) => (staffed ? staffsShow(town, account, shift.show) : shift.account === account.id))
    .filter((shift) => words.every((word) => !word || wordsOf(shift).includes(word)))
    .sort((one, other) => (latestFirst ? -1 : 1) * one.terms.startsAt.localeCompare(other.terms.startsAt));
  // Kept between 1 and the last page: with 45 shifts found, page 9 becomes 3. Text that is no
  // number, and 0, become 1, and so does any page when nothing was found, because the outer
  // maximum is applied last.
  const page = Math.max(1, Math.min(Math.floor(Number(query.page)) || 1, Math.ceil(found.length / pageSize)));
  // The missing roles and the show's id are added just for a chosen show that the member staffs;
  // otherwise the spread adds nothing.
  return {
    items: found.slice((page - 1) * pageSize, page * pageSize).map((shift) => ({
      id: shift.id,
      status: shift.status,
      terms: shownTerms(shift.terms),
      updated: shift.updated,
      statusLabel: isLive(shift) && isOff(town, shift.show) ? 'Show cancelled' : shiftStatusLabels[shift.status],
      title: titleOfShow(town, shift.show),
      owner: shift.account ? { name: personName(town, shift.account) } : undefined,
      doorReadiness: doorReadinessOf(town, shift),
      pending: openProposal(town, shift),
    })),
    total: found.length,
    page,
    hasMore: page * pageSize < found.length,
    canManage,
    ...(staffsChosen && { missing: uncoveredRoles(town, show), eventId: show }),
  };
};

/** The terms from the editor. Only administrators may promise pay or benefits; others can send unchanged ones. */
const editedTerms = (town: Town, account: Account, sent: Partial<ShiftOffer>, shift?: Shift): Wanted => {
  // The two blanks come first, so that a value in the request replaces them and a field left out
  // is still handed to wantedFrom as empty.
  const wanted = wantedFrom({ compensation: '', deadlineLocal: '', ...sent }, shift?.terms);
  const asked = [
    'compensation',
    'payoutBasis',
    'payoutRate',
    ...(wanted.compensation === 'benefit' ? ['benefits'] : []),
  ];
  // For a new offer there is no shift to compare with, so any value given here counts as new. In
  // an edit, sending the same rate again passes, while 2200 changed to 2500 does not.
  const isNew = (asked as (keyof Wanted)[]).some((name) => name in wanted && wanted[name] !== shift?.terms[name]);
  // Longer hours at an hourly rate are more money too.
  const costsMore = () =>
    shift &&
    (completeTerms(town, shift.show, wanted, shift.terms).expectedPayout ?? 0) > (shift.terms.expectedPayout ?? 0);
  // The cheap tests come first, so the terms are completed for the cost comparison just when the
  // pay fields are unchanged and the member is no administrator.
  if (wanted.compensation !== 'unpaid' && !isAdministrator(account) && (isNew || costsMore()))
    refuse(403, 'Paid and benefit commitments require admin approval. Ask an administrator to send these terms.');
  if (!wanted.briefing || !wanted.location) refuse(400, 'Say where to report and what the duties are.');
  return wanted;
};

/** Makes a write once for each request id, and returns the shift as it is afterwards. */
const write = async <Body extends { requestId: string }>(
  call: Call,
  work: (town: Town, account: Account, sent: Partial<Body>) => Shift,
) => {
  const { town } = call.var;
  const account = member(call);
  const sent = await body<Body>(call);
  // The id alone is kept for the request, not the answer. A repeated request therefore gets the
  // shift as it stands by then. The id can differ from the one in the path, since giving the shift
  // to another worker makes a new shift.
  const { id } = await once(town, account, sent.requestId, () => ({ id: work(town, account, sent).id }));
  return call.json(shiftView(town, account, shiftFor(town, account, id)) satisfies CrewShift);
};

/**
 * The fixed paths `options` and `swaps` must be registered before `:id`, or Hono would match them
 * as shift ids.
 */
export const routes = new Hono<Env>()
  .get('/workspace/shifts', (call) => call.json(listOf(call.var.town, member(call), call.req.query())))
  .get('/workspace/shifts/options', (call) => {
    const { town } = call.var;
    const shows = showsToStaff(town, member(call), call.req.query('eventId')).map((show) => staffedShow(town, show));
    // Members are listed just for somebody with a show to staff, and without their door scopes.
    const members = shows.length ? crewPeople(town).map(({ doorScopes, ...person }) => person) : [];
    return call.json({ roles: shiftRoles, skills, shows, members } satisfies ShiftOptions);
  })
  .get('/workspace/shifts/swaps', (call) => {
    const { town } = call.var;
    const account = member(call);
    const canManage = showsToStaff(town, account).length > 0;
    return call.json({ items: swapsFor(town, account), canManage } satisfies ShiftSwapList);
  })
  .get('/workspace/shifts/:id', (call) => {
    const { town } = call.var;
    const account = member(call);
    return call.json(shiftView(town, account, shiftFor(town, account, call.req.param('id'))));
  })
  .post('/workspace/shifts', (call) =>
    write<ShiftOffer>(call, (town, account, sent) => {
      const id = text(sent.eventId) || refuse(400, 'Choose a show.');
      // This is the check that Offer leaves to its caller: offerShift itself does not look at the
      // rights of `by`.
      const { show } = showAtWork(town, account, id, 'assignShifts');
      // refuse throws, so the code after it can count on a value. Without this, draftShift would
      // open an unfilled place instead of making an offer.
      const worker = text(sent.owner) || refuse(400, 'Choose the worker this offer is for.');
      return offerShift(town, account.id, { show: show.id, account: worker, terms: editedTerms(town, account, sent) });
    }),
  )
  .put('/workspace/shifts/:id', (call) =>
    write<ShiftOffer>(call, (town, account, sent) => {
      const shift = shiftFor(town, account, call.req.param('id'));
      // Checked separately because shiftFor also serves the route where workers answer their own
      // shifts.
      if (!staffsShow(town, account, shift.show)) refuse(403, 'Show staffing access is required.');
      checkShift(shift, sent.revision);
      const worker = text(sent.owner) || refuse(400, 'Choose the worker this offer is for.');
      // Copied before the change, because reviseShift alters this same object.
      const { revision } = shift;
      const next = reviseShift(town, account.id, shift, editedTerms(town, account, sent, shift), worker);
      // reviseShift returns the shift untouched when the terms are the same or already proposed,
      // and an unchanged revision reveals that. The old shift is compared, not `next`: when the
      // worker changes, readdress calls changeShift on the old one as well, so that a move to a
      // new shift is not taken for no change.
      return shift.revision === revision
        ? refuse(400, 'These terms are in force, or wait for the worker. Change something first.')
        : next;
    }),
  )
  .post('/workspace/shifts/:id', (call) =>
    write<ShiftAnswer & { requestId: string }>(call, (town, account, sent) => {
      const shift = shiftFor(town, account, call.req.param('id'));
      const action = oneOf(shiftActions, sent.action, 'Choose what to do with this shift.');
      checkShift(shift, sent.revision);
      // The prefix covers each action that begins with "accept". The confirmation may be the
      // boolean or the text "true"; a missing one is refused.
      if (action.startsWith('accept') && String(sent.confirmTerms) !== 'true')
        refuse(400, 'Confirm u reviewed the terms before accepting.');
      return moveShift(town, account, shift, action, sent);
    }),
  );
