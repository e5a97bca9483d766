/** Auditors' scores of a show. Only its author sees a draft; a submitted audit cannot be changed. */
import { path } from '../../../site/kit/answers.ts';
import type { AuditCriterion, ShowAuditData, ShowAuditView } from '../../../site/records/show-review-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { type ShowAtWork, showAtWork, workOn } from '../../production/productions.ts';
import {
  changeRow,
  fieldsFrom,
  namedRow,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { toolRoutes } from '../tool-routes.ts';

export interface ShowAudit extends ShowRow, ShowAuditData {
  /** Not called `account`, so that the audit stays when the auditor's account is removed. */
  by: string;
}

export const stores = () => ({ showAudits: new Map<string, ShowAudit>() });

/**
 * The first word is both the field name in a request and the key of the stored score. Scores are
 * read by walking this list, so if a key is removed or renamed, a draft loses that score the next
 * time it is saved.
 */
const criteria: readonly AuditCriterion[] = [
  ['entry', 'Door and entry', 'The line, the list and the welcome'],
  ['timing', 'Timing', 'Doors, changeovers and curfew'],
  ['sound', 'Sound', 'On stage and in the room'],
  ['safety', 'Safety and access', 'Exits, crowding, water and step-free routes'],
  ['artists', 'Artist care', 'Load-in, hospitality and pay'],
  ['crew', 'Crew', 'Who knew what, and when'],
];

export const submittedAudits = (town: Town, show: string): ShowAudit[] =>
  rowsOn(town.showAudits, show).filter(({ status }) => status === 'submitted');

/** Whether an audit asks for something that the operations team has not finished yet. */
export const needsFollowUp = ({ followupStatus, immediate, priority, followupDue, actions }: ShowAudit): boolean =>
  followupStatus !== 'done' && Boolean(immediate || priority || followupDue || actions);

/**
 * Both kinds of news below link here, so the auditor and the Operations Leads land on the same
 * page.
 */
export const auditHref = (show: string): string => path`#/staff-show/${show}/audit`;

const observation = read.upTo(3500);

const auditFields = {
  attendance: read.count,
  doors: read.time,
  firstSet: read.time,
  headliner: read.time,
  end: read.time,
  wentWell: observation,
  needsFixing: observation,
  highlights: observation,
  redFlags: observation,
  actions: observation,
  notes: observation,
  // A missing priority becomes the empty choice, which `needsFollowUp` treats as no priority.
  priority: (sent: unknown) => oneOf(['', 'low', 'medium', 'high', 'urgent'], sent ?? '', 'Choose a priority.'),
  followupDue: read.day,
  immediate: (sent: unknown) => sent === true,
};

/**
 * Merges the sent scores with those of the draft. With 4 stored for `sound`, leaving the field out
 * keeps 4, an empty string removes it, 2 replaces it, and 6 is refused. Areas without a score get
 * no key at all, so the number of keys is the number of scored areas.
 */
const scoresFrom = (sent: Sent, before: ShowAudit['scores'] = {}): ShowAudit['scores'] =>
  Object.fromEntries(
    criteria.flatMap(([key, name]) => {
      const score = String(sent[key] ?? before[key] ?? '');
      // The pattern also accepts an empty string, since a draft may leave areas open.
      if (!/^[1-5]?$/.test(score)) refuse(400, `${name}: choose a score from 1 to 5.`);
      return score ? [[key, Number(score)]] : [];
    }),
  );

/**
 * Changes just the follow-up status and note of a submitted audit; what the auditor wrote is not
 * read from the request, so it stays as submitted.
 */
const followUp = (work: ShowAtWork, audit: ShowAudit | undefined, sent: Sent): ShowAudit => {
  if (!work.rights.global) refuse(403, 'Operations staff track the follow-up of an audit.');
  if (audit?.status !== 'submitted') return refuse(400, 'Only a submitted audit is followed up.');
  const followupStatus = read.choice(['todo', 'in_progress', 'done'], 'Choose a follow-up status.');
  const fields = fieldsFrom(sent, { followupStatus, followupNote: read.passage }, audit);
  // The auditor hears of it only when the status turns to done. Saving a note on a finished
  // follow-up sends nothing.
  if (fields.followupStatus === 'done' && audit.followupStatus !== 'done')
    tellPeople(work, [audit.by], 'the follow-up of your audit is done', auditHref(work.show.id));
  return changeRow(audit, fields);
};

/**
 * Handles all three actions of the audit page. An audit starts as a draft or is submitted at once,
 * and after submission only its follow-up can change.
 */
export const writeAudit = (work: ShowAtWork, sent: Sent): ShowAudit => {
  const { town, account, show, rights } = work;
  const status = oneOf(['draft', 'submitted', 'followup'], sent.action, 'Save the audit as a draft, or submit it.');
  // Undefined for a new audit, so the checks on author and status apply only to one that exists.
  const before = namedRow(town.showAudits, show.id, sent);
  // Has to branch off before the author check, because the operations staff who follow up are
  // usually not the audit's author.
  if (status === 'followup') return followUp(work, before, sent);
  if (!rights.audit || (before && before.by !== account.id)) refuse(403, 'An audit is written by its own auditor.');
  // Covers saving as a draft too, so a submitted audit cannot be turned back into one.
  if (before?.status === 'submitted') refuse(409, 'This audit was submitted and can no longer be edited.');
  const fields = { ...fieldsFrom(sent, auditFields, before), scores: scoresFrom(sent, before?.scores) };
  // The author is taken from the account at work, never from the request.
  const kept = { ...fields, status, by: account.id, followupNote: '' };
  // Drafts leave here: they need no score, and nobody is told about them.
  if (status === 'draft') return saveRow(town.showAudits, show.id, before, kept);
  // Scores carried over from the draft count as well, so submitting need not send them again.
  if (!Object.keys(fields.scores).length) refuse(400, 'Score at least one area before submitting.');
  const news = fields.immediate ? 'an audit asks for an immediate fix' : 'an audit was submitted';
  tellPeople(work, holdersOf(town, 'operations_lead'), news, auditHref(show.id), { urgent: fields.immediate });
  return saveRow(town.showAudits, show.id, before, { ...kept, followupStatus: 'todo' });
};

export const routes = toolRoutes('/show/:id/audit', {
  // The right to audit all shows does not include shows that are still being planned.
  open: (call) => showAtWork(call.var.town, workOn(call).account, call.req.param('id') ?? '', 'audit', 'global'),
  // An auditor sees their own audits in any state, and operations staff also see submitted ones by
  // others. Since other people's drafts are filtered out first, `canEdit` needs to check only the
  // right and the draft status. The account id in `by` is replaced by the person's name.
  read: ({ town, account, show, rights }): ShowAuditView => ({
    event: { title: show.title, date: show.date },
    criteria,
    mayWrite: rights.audit,
    operations: rights.global,
    reports: rowsOn(town.showAudits, show.id)
      .filter(({ by, status }) => by === account.id || (rights.global && status === 'submitted'))
      .map(({ id, revision, show: _, by, ...data }) => ({
        id,
        revision,
        data,
        author: personName(town, by),
        canEdit: rights.audit && data.status === 'draft',
      })),
  }),
  write: writeAudit,
});
