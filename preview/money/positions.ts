/** Reading and changing the positions of a show. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import type {
  PositionChange,
  PositionList,
  PositionPeople,
  PositionShow,
  ShowPositions,
} from '../../site/records/position-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { type Account, isHere } from '../account/people.ts';
import { changeLead } from '../crew/calendar/assign-promoter.ts';
import { personName, personOf, qualifiesOf } from '../crew/crew-members.ts';
import { changeTeam } from '../crew/promoter-team.ts';
import { byName, matcher, paged } from '../pages/access/listing.ts';
import { tell } from '../posts/notices.ts';
import {
  changeProduction,
  checkProduction,
  comingFirst,
  type ShowAtWork,
  showsWith,
  workOn,
} from '../production/productions.ts';
import { body, type Env, member, refuse, text, texts } from '../server/http.ts';
import { mayMeet } from '../server/rights.ts';
import { isOpen } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { audit } from '../staff/audit.ts';
import { setPermission } from '../staff/members/permissions.ts';
import { isHeld, shiftsOn } from '../staffing/shifts/shifts.ts';
import { holdersOf, isHolder, positionsOf, type Slot, slots } from './position-slots.ts';

/**
 * The right to assign is always required, and a slot's own `changedBy` can only narrow it.
 * `staffing` has none, so assign is enough there, while `finance` also needs `rights.admin`.
 */
const mayChange = (work: ShowAtWork, slot: Slot): boolean => work.rights.assign && (slot.changedBy?.(work) ?? true);

const lineOf = (show: ShowRecord): PositionShow => {
  const { id, title, date, venue = '' } = show;
  return { id, title, date, time: startTimeOf(show), venue };
};

/**
 * `own` lists what the reader holds. The full list with its holders is added only with the right
 * to assign; for others the spread of `false` leaves the key out.
 */
const viewOf = (work: ShowAtWork): ShowPositions => {
  const { town, account, show, production, rights } = work;
  const told = (slot: Slot) => {
    const holders = holdersOf(town, show.id, slot).flatMap(({ id }) => personOf(town, id) ?? []);
    const canEdit = mayChange(work, slot);
    return {
      key: slot.key,
      label: slot.label,
      single: Boolean(slot.single),
      canEdit,
      holders,
    };
  };
  return {
    show: { ...lineOf(show), ...(isOpen(show) && { publicId: show.id }) },
    own: slots
      .filter((slot) => isHolder(town, show.id, slot, account))
      .map(({ key, label, tool = key }) => ({ label, tool })),
    ...(rights.assign && { positions: slots.map(told) }),
    canAssign: rights.assign,
    revision: production.revision,
  };
};

/**
 * Runs only for members being added. Present holders are not checked again, so one who has since
 * lost a qualification does not block other changes to the position.
 */
const checkHolder = ({ town, account, production }: ShowAtWork, { key, label, needs }: Slot, id: string): Account => {
  const one = town.accounts.get(id);
  if (!one || !isHere(one) || !mayMeet(town, account, one))
    return refuse(400, 'Choose members who are active in the community.');
  // One matching kind is enough: a lead may be verified as `show_lead` or as `promoter`.
  if (needs && !qualifiesOf(town, one).some((kind) => needs.includes(kind)))
    refuse(400, `${personName(town, id)} is not verified for the position ${label}.`);
  if (key === 'promoter' && id === production.lead) refuse(400, `${personName(town, id)} already leads this show.`);
  return one;
};

/**
 * `ids` is the whole list of holders after the change, so leaving someone out removes them. The
 * checks here all come before the first write, and a refusal by one of them stores nothing.
 */
const setPosition = (work: ShowAtWork, key: unknown, ids: string[], reason: string): void => {
  const { town, account, show, production } = work;
  const slot = slots.find((one) => one.key === key) ?? refuse(400, 'Choose one of the positions.');
  if (!mayChange(work, slot)) refuse(403, 'You cannot change this position.');
  if (slot.single && ids.length > 1) refuse(400, 'This position has one holder.');
  if (!reason) refuse(400, 'Give a reason for this assignment.');
  const before = holdersOf(town, show.id, slot);
  const added = ids.filter((id) => !before.some((one) => one.id === id)).map((id) => checkHolder(work, slot, id));
  // With holders A and B and `ids` of B and C, `added` is C and `changed` is C and A. B is neither
  // checked nor told.
  const changed = [...added, ...before.filter(({ id }) => !ids.includes(id))];
  if (!changed.length) return;
  // `changeLead` takes over completely: the notices and the audit entry below are not reached for
  // a lead. An empty list is passed on as an empty id.
  if (slot.key === 'lead') return void changeLead(work, ids[0] ?? '', reason);

  const isTeam = slot.key === 'promoter';
  // Writes only the slots that `isHolder` reads from `positions`. The team and the permissions are
  // changed one member at a time in the loop.
  if (!isTeam && !slot.grants) production.positions = { ...production.positions, [slot.key]: ids };
  const names = ids.map((id) => personName(town, id)).join(', ') || 'Unassigned';
  if (!isTeam) changeProduction(town, show.id, account.id, `${slot.label}: ${names}`);
  const href = path`#/work/positions/${show.id}`;
  for (const one of changed) {
    // Compares by identity, which works because `checkHolder` returns the account object from the
    // town itself.
    const granted = added.includes(one);
    if (isTeam) {
      changeTeam(work, granted ? 'add' : 'remove', one.id);
      // Skips the notice below for the team, but the audit entry after the loop still covers it.
      continue;
    }
    if (slot.grants) setPermission(town, one, { capability: slot.grants, eventId: show.id, granted });
    tell(town, {
      account: one.id,
      kind: 'work',
      actor: account.id,
      show: show.id,
      text: `You ${granted ? 'now' : 'no longer'} hold the position ${slot.label} on ${show.title}.`,
      href: granted ? href : '#/work/positions',
    });
  }
  const object = { id: `event:${show.id}`, name: show.title, href };
  // One entry for the whole change, however many members were added or removed.
  audit(town, {
    actor: account,
    action: 'production.position',
    did: `changed ${slot.label} on ${show.title}`,
    object,
    reason,
  });
};

export const routes = new Hono<Env>()
  .get('/workspace/positions', (call) => {
    const { town } = call.var;
    const account = member(call);
    return call.json({
      shows: comingFirst(town, showsWith(town, account, 'assign').map(lineOf)),
      own: comingFirst(
        town,
        positionsOf(town, account).map(({ show, label }) => ({ ...lineOf(show), label })),
      ),
    } satisfies PositionList);
  })
  .get('/workspace/positions/:id', (call) => {
    // The path serves two answers with different rights: the view needs `positions`, the search
    // for members needs `assign`.
    if (call.req.query('picker') !== 'people') return call.json(viewOf(workOn(call, 'positions')));
    const { town, account, show } = workOn(call, 'assign');
    // People who already work on the show are listed first.
    const crew = new Set(shiftsOn(town, show.id).flatMap((shift) => (isHeld(shift) ? (shift.account ?? []) : [])));
    const fits = matcher(call.req.query('q'));
    const people = [...town.accounts.values()]
      .filter((one) => isHere(one) && mayMeet(town, account, one))
      .flatMap(({ id }) => personOf(town, id) ?? [])
      .filter(({ name, username }) => fits(name, username));
    // Sorting comes before paging, so crew members fill the first pages. A crew member counts 1
    // and others 0, and names decide between equals.
    const { items, hasMore } = paged(
      people.sort((one, other) => +crew.has(other.id) - +crew.has(one.id) || byName(one, other)),
      call.req.query('page'),
      20,
    );
    return call.json({ items, more: hasMore } satisfies PositionPeople);
  })
  .put('/workspace/positions/:id', async (call) => {
    const sent = await body<PositionChange>(call);
    const work = workOn(call, 'assign');
    // Must come before `setPosition`, or a list made from old holders could remove someone added
    // meanwhile.
    checkProduction(work.production, sent.revision);
    // Duplicates are dropped first, as the limit for a single position counts ids: the same member
    // sent twice is one holder.
    setPosition(work, sent.position, [...new Set(texts(sent.memberIds))], text(sent.reason, 1000));
    return call.json({});
  });
