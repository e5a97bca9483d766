/**
 * What leads can do about an open issue without resolving it. An acknowledgement is seen by everybody; hiding an issue
 * concerns one lead alone. Both end when the issue itself changes.
 */
import { path } from '../../../site/kit/answers.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { AttentionFilter, LeadAttentionItem, LeadShowView } from '../../../site/records/lead-records.ts';
import { personOf } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { noteActivity } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { isOpenWork } from '../../production/tasks/tasks.ts';
import { read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { checkRevision, digest, refuse, text } from '../../server/http.ts';
import { matches, pageAt } from '../../staff/paging.ts';
import { covers, departments, onDutyLead, type ShowOnDesk } from './command.ts';
import { type Issue, issuesOn } from './issues.ts';
import { instantFrom, memberFrom, named, reasonFrom } from './team.ts';

/**
 * An issue can have one shared mark and one for each member who has hidden it, told apart by the
 * account. The acknowledgement and the follow-up task go on the shared mark, the reminder time and
 * its reason on a member's own.
 */
interface AttentionMark extends ShowRow {
  key: string;
  /** The member who has hidden it. Absent on the mark that everybody shares. */
  account?: string;
  /** The issue's signature when it was acknowledged or hidden. */
  signature?: string;
  until?: string;
  reason?: string;
  /** The task that was created last as a follow-up. */
  task?: string;
}

export const stores = () => ({ attentionMarks: new Map<string, AttentionMark>() });

const markOf = ({ town, show }: ShowOnDesk, key: string, account?: string): AttentionMark | undefined =>
  rowsOn(town.attentionMarks, show.id).find((mark) => mark.key === key && mark.account === account);

/**
 * The account in the fields decides which mark is written. Leaving it out for a personal change
 * would write to the mark that everybody shares.
 */
const setMark = (desk: ShowOnDesk, key: string, fields: Partial<AttentionMark>): void =>
  void saveRow(desk.town.attentionMarks, desk.show.id, markOf(desk, key, fields.account), { key, ...fields });

const itemOf = (desk: ShowOnDesk, issue: Issue) => {
  const { town, account, show, rights } = desk;
  const { key, label, severity, due, href, opens, assigned } = issue;
  const shared = markOf(desk, key);
  const own = markOf(desk, key, account.id);
  // A new label, severity, owner or deadline gives another signature, and that ends an
  // acknowledgement or a hiding made under the old one. The owner is the issue's own, so handing
  // out a follow-up does not have this effect.
  const signature = digest([label, severity, issue.owner, due]).slice(0, 16);
  // Stamps compare as text in order of time, so a mark whose reminder time has passed or was
  // cleared hides nothing.
  const isHidden = own?.signature === signature && (own.until ?? '') > town.clock.stamp();
  const task = town.tasks.get(shared?.task ?? '');
  // A finished follow-up no longer counts: the issue goes back to its own owner and can be
  // delegated again.
  const followUp = task && isOpenWork(task) ? task : undefined;
  const owner = followUp?.assignee || issue.owner;
  // The revision adds up those of both marks, so that a change to either shows. A deadline of ten
  // characters is a day and is late from the next day in the show's zone; a longer one is an
  // instant and is held against the clock. Hidden wins over acknowledged.
  const item: LeadAttentionItem = {
    key,
    label,
    severity,
    signature,
    owner: named(town, owner),
    ...(due && { due }),
    ...(opens && { href }),
    attentionRevision: (shared?.revision ?? 0) + (own?.revision ?? 0),
    late: Boolean(due) && due < (due.length > 10 ? town.clock.stamp() : town.clock.day(0, show.timeZone)),
    state: isHidden ? 'dismissed' : shared?.signature === signature ? 'acknowledged' : 'open',
    canDelegate: !assigned && !followUp && (rights.assign || onDutyLead(town, show.id) === account.id),
    canDismiss: severity < 3,
    ...(isHidden && { dismissedUntil: own.until ?? '', dismissReason: own.reason ?? '' }),
  };
  return { issue, item, owner, followUp };
};

const filters: Record<AttentionFilter, (state: LeadAttentionItem['state']) => boolean> = {
  active: (state) => state !== 'dismissed',
  all: () => true,
  dismissed: (state) => state === 'dismissed',
  acknowledged: (state) => state === 'acknowledged',
};

/**
 * Lets a search find issues by department: the role sound gives “Whole crew Production”, because
 * the crew entry covers every role.
 */
const departmentNames = (role?: string): string =>
  Object.entries(departments)
    .flatMap(([key, { label }]) => (role && covers(key, role) ? label : []))
    .join(' ');

/**
 * The totals are taken from all issues, before the state filter and the search, so they do not
 * depend on what a lead is looking for or on the page of 20 shown. An unknown filter falls back to
 * active, which includes acknowledged issues.
 */
export const attentionOf = (desk: ShowOnDesk, asked: Record<string, string>) => {
  const all = issuesOn(desk).map((issue) => itemOf(desk, issue));
  const q = text(asked.q, 200);
  const attentionState = (Object.keys(filters) as AttentionFilter[]).find((key) => key === asked.attention) ?? 'active';
  const found = all
    .filter(({ item }) => filters[attentionState](item.state))
    .filter(({ item, issue }) => matches(q, item.label, item.owner?.name, departmentNames(issue.role)));
  const { items, page, more: hasMore } = pageAt(asked.page, found, 20);
  const count = (test: (item: LeadAttentionItem) => boolean) => all.filter(({ item }) => test(item)).length;
  return {
    q,
    attentionState,
    page,
    hasMore,
    unresolved: all.length,
    issues: items.map(({ item }) => item),
    acknowledged: count(({ state }) => state === 'acknowledged'),
    dismissed: count(({ state }) => state === 'dismissed'),
    urgent: count(({ severity }) => severity >= 3),
  } satisfies Partial<LeadShowView>;
};

/** A write on the issue that a form names. Refuses if the issue has changed since the form was drawn. */
const onItem =
  (write: (desk: ShowOnDesk, found: ReturnType<typeof itemOf>, sent: Sent) => void) =>
  (desk: ShowOnDesk, sent: Sent): void => {
    // The issues are worked out anew, so one that was resolved in the meantime is no longer found.
    // After that the signature shows whether the issue itself changed, and the revision whether
    // its marks did.
    const issue = issuesOn(desk).find(({ key }) => key === sent.key);
    const found = itemOf(desk, issue ?? refuse(409, 'This item is no longer unresolved.'));
    const changed = 'This item changed since u opened it. Review the latest version.';
    checkRevision(sent.basis, found.item.signature, changed);
    checkRevision(sent.revision, found.item.attentionRevision, changed);
    write(desk, found, sent);
  };

const showAgain = (desk: ShowOnDesk, key: string): void => setMark(desk, key, { account: desk.account.id, until: '' });

export const attentionActions = {
  acknowledge: onItem((desk, { item: { key, signature, state } }) => {
    setMark(desk, key, { signature });
    // Acknowledging an issue that the lead had hidden also brings it back to their active list.
    if (state === 'dismissed') showAgain(desk, key);
  }),

  reopen: onItem((desk, { item }) => showAgain(desk, item.key)),

  dismiss: onItem((desk, { item: { key, signature, canDismiss } }, sent) => {
    if (!canDismiss) refuse(400, 'An urgent item cannot be hidden.');
    const until = instantFrom(sent.until, 'Choose when to be reminded.');
    if (until <= desk.town.clock.stamp()) refuse(400, 'Choose a reminder time that is still to come.');
    setMark(desk, key, { account: desk.account.id, signature, until, reason: reasonFrom(sent) });
  }),

  request_update: onItem(({ town, account, show }, { issue, owner, followUp }, sent) => {
    const note = reasonFrom(sent);
    // The owner here is the assignee of an open follow-up if there is one, so the request goes to
    // the person who has the work now.
    if (!town.accounts.has(owner)) refuse(409, 'This item has no owner. Assign a follow-up.');
    if (owner === account.id)
      refuse(400, 'This item is your own, so there is nobody to ask. Resolve it or assign a follow-up.');
    const href = followUp ? assignmentPath(followUp.id) : issue.ownerHref || issue.href || path`#/work/lead/${show.id}`;
    const news = `${show.title}: ${personOf(town, account.id)?.name} asks for an update on “${issue.label}”`;
    tell(town, { account: owner, actor: account.id, kind: 'work', show: show.id, text: news, note, href });
    noteActivity(town, show.id, account.id, `Update requested: ${issue.label}`);
  }),

  delegate: onItem((desk, { item: { key, label, canDelegate } }, sent) => {
    const { town, account, show } = desk;
    if (!canDelegate) refuse(403, 'You cannot assign a follow-up for this item.');
    const assignee = memberFrom(desk, sent.owner);
    const brief = reasonFrom(sent);
    const due = read.needed(read.day, 'Enter the follow-up deadline.')(sent.due);
    if (due < town.clock.day(0, show.timeZone)) refuse(400, 'This deadline has passed. Choose today or a later day.');
    // The prefix has 11 characters, which leaves 169 for the label.
    const title = `Follow up: ${label}`.slice(0, 180);
    // The task is created after the checks above, so their refusals leave none behind. Its id
    // replaces that of an earlier, finished follow-up on the shared mark.
    setMark(desk, key, {
      task: createTask(town, account.id, { show: show.id, title, brief, due, assignee, workTool: 'none' }).id,
    });
  }),
};
