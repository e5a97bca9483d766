/**
 * Follow-ups give an outstanding item of a closeout an owner and a date. The operations desk stores them with its own.
 */
import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { CloseoutFollowup } from '../../../site/records/closeout-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { productionOf, type ShowAtWork } from '../../production/productions.ts';
import { changeRow, checkRow, read, rowsOn, type Sent, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { changeCloseout, type Followup, reasonFrom } from '../closeouts.ts';
import { assemble, type Need } from './needs.ts';
import { ownersOf } from './people.ts';

export const followupHref = (id: string): string => path`#/work/closeout/followup/${id}`;

/**
 * Also finds a follow-up that is done; assignFollowup then reuses that row instead of adding a
 * second one for the same need.
 */
export const followupOf = ({ town, show }: ShowAtWork, need: string): Followup | undefined =>
  rowsOn(town.followups, show.id).find((row) => row.need === need);

/** Whether an item has an open follow-up whose owner still has an account. */
export const isCovering = (town: Town, followup: Followup | undefined): followup is Followup => {
  const owner = town.accounts.get(followup?.owner ?? '');
  // A follow-up marked done does not count, so an item that is still outstanding needs it reopened
  // before planClose accepts it.
  return Boolean(followup?.status === 'open' && owner && isHere(owner));
};

export const readsFollowup = ({ account, rights }: ShowAtWork, { owner }: Followup): boolean =>
  rights.financial || owner === account.id;

/** Whether the viewer may open the page of an outstanding item. */
export const opensNeed = ({ rights }: ShowAtWork, { restricted, withheld }: Need): boolean =>
  !withheld && (restricted !== 'finance' || rights.financial);

export const assignFollowup = (work: ShowAtWork, id: string, sent: Sent): Followup => {
  const { town, show } = work;
  const need =
    assemble(work).needs.find(({ key }) => key === sent.key) ?? refuse(409, 'This item is no longer outstanding.');
  const before = followupOf(work, need.key);
  // The id says what the sender saw: `new` for an item without a follow-up, otherwise the id of
  // its row. If f1 exists and `new` arrives, the request is refused and f1 is not overwritten.
  if ((before?.id ?? 'new') !== id) refuse(409, 'Somebody assigned this item in the meantime.');
  checkRow(before, sent);
  // For a restricted item, the value of `restricted` is also the name of the flag that the new
  // owner must have.
  const owner =
    ownersOf(work).find((one) => one.id === sent.owner && (!need.restricted || one[need.restricted])) ??
    refuse(400, 'Choose an accepted owner.');
  const due = read.day(sent.due) || refuse(400, 'Enter the actual due date.');
  // A date that has passed is accepted when it is unchanged, so an overdue follow-up can still get
  // a new owner or note. Today in the show's time zone is allowed as well.
  if (due !== before?.due && due < town.clock.day(0, show.timeZone))
    refuse(400, 'This due date has passed. Choose an upcoming one.');
  const note = read.passage(sent.note);
  const reason = reasonFrom(sent);
  // The title is copied into the row, so it can still be shown once the item is no longer
  // outstanding. Setting the status to open revives a follow-up that was done.
  const fields = {
    need: need.key,
    restricted: Boolean(need.restricted),
    title: need.title ?? need.label,
    owner: owner.id,
    due,
    note,
    status: 'open',
  } as const;
  const row = saveRow(town.followups, show.id, before, fields);
  changeCloseout(work, 'followup_assigned', reason);
  tellPeople(work, [owner.id], `the follow-up “${row.title}” is yours, due ${due}`, followupHref(row.id));
  return row;
};

/** A follow-up and its show. Refuses everybody but its owner and those who close the show, as if it did not exist. */
export const followupFor = (town: Town, account: Account, id: string): [ShowAtWork, Followup] => {
  const row = town.followups.get(id);
  const gone = 'This follow-up is not available to your account.';
  // A missing row leads to no show and ends in the same words as a row that the account may not
  // read.
  const show = town.shows.get(row?.show ?? '') ?? refuse(404, gone);
  const work = {
    town,
    account,
    show,
    production: productionOf(town, show.id),
    rights: showRights(town, account, show.id),
  };
  return row && readsFollowup(work, row) ? [work, row] : refuse(404, gone);
};

export const followupView = (work: ShowAtWork, row: Followup): CloseoutFollowup => {
  const { title, status, note, due, revision } = row;
  // Undefined once the item is settled; the follow-up is still shown, with an empty href.
  const need = assemble(work).needs.find(({ key }) => key === row.need);
  // This looks at the owner of the item itself, not of the follow-up, and at the start of its key:
  // `task:7` passes, `subtask:7` does not.
  const isOwnWork = need?.owner === work.account.id && /^(?:task|shift):/.test(need.key);
  return {
    title,
    status,
    note,
    due,
    revision,
    event: { title: work.show.title, date: work.show.date, timeZone: work.show.timeZone ?? sceneZone },
    href: need && (isOwnWork || (work.rights.manage && opensNeed(work, need))) ? need.href : '',
  };
};

export const recordOutcome = (work: ShowAtWork, row: Followup, sent: Sent): void => {
  checkRow(row, sent);
  const status = oneOf(['done', 'open'], sent.action, 'Choose an outcome.');
  const note = read.text(sent.note);
  const reason = reasonFrom(sent);
  // A follow-up that stays open may have an empty note, which then replaces the earlier one.
  if (status === 'done' && !note) refuse(400, 'Say what the actual outcome was.');
  const news = `the follow-up “${row.title}” is ${status === 'done' ? 'done' : 'still open'}`;
  // Marks the follow-up alone. The item behind it stays outstanding for as long as assemble lists
  // it.
  changeRow(row, { status, note });
  changeCloseout(work, `followup_${status}`, reason);
  tellPeople(work, [work.production.lead, row.owner], news, followupHref(row.id));
};
