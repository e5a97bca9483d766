/** Reviewed changes to members: the right that each needs, the checks they all share, and how they are recorded. */
import { Hono } from 'hono';
import type {
  ChangeEffect,
  MemberChange,
  MemberChanged,
  MemberChangePreview,
  MemberIntent,
  MemberRecord,
} from '../../../site/records/member-desk-records.ts';
import { bulkRecognitions } from '../../../site/staff/shared/member-vocabulary.ts';
import { provePassword } from '../../account/accounts.ts';
import type { Account } from '../../account/people.ts';
import { checkRevision, type Env, oneOf, ownedBy, refuse, text } from '../../server/http.ts';
import { administrator, holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { workOf } from '../active-work.ts';
import { audit } from '../audit.ts';
import { planRemoval, planRestriction } from './account-state.ts';
import { planAssociation } from './associations.ts';
import { planAdminDecision, planPermission } from './full-admin.ts';
import { planAttendance } from './participation.ts';
import { planGrant, planRevoke } from './permissions.ts';
import { type ChangePlan, type Changing, itemsFrom, type Planner } from './plans.ts';
import { planAward, planContribution, planRecognitions, recognitionPlan, recognitionStep } from './recognitions.ts';
import { deskWorker, memberHref, memberInScope, nameOf, versionOf } from './standing.ts';

/**
 * The bulk change has a route of its own and is recorded as `recognitions` for each member, so it
 * needs no entry in `intents`.
 */
type Intent = Exclude<MemberIntent, 'bulk'>;
/**
 * The plans supply everything but the signature, which belongs to the exchange in `twoSteps`.
 */
type Preview = Omit<MemberChangePreview, 'signature'>;

/**
 * `account` lets `ownedBy` find a member's changes and is taken off again before they are shown.
 * `actor` holds the name as it was at the time, not an id.
 */
interface ReviewedChange {
  account: string;
  action: Intent;
  at: string;
  actor: string;
  reason: string;
  effects: ChangeEffect[];
}

/** By the id of their audit line. */
export const stores = () => ({ memberChanges: new Map<string, ReviewedChange>() });

/** Every change, by the name that the page sends: the right it needs, its audit category and its planner. */
const intents: { [Name in Intent]: [needs: string, category: string, plan: Planner<Name>] } = {
  association: ['content', 'member', planAssociation],
  attendance: ['attendance_review', 'member', planAttendance],
  permission: ['admin', 'access', planPermission],
  grant: ['admin', 'access', planGrant],
  revoke: ['admin', 'access', planRevoke],
  admin_decide: ['admin', 'access', planAdminDecision],
  recognitions: ['admin', 'member', planRecognitions],
  award: ['admin', 'member', planAward],
  contribution: ['admin', 'member', planContribution],
  restrict: ['moderation', 'moderation', planRestriction(true)],
  restore: ['moderation', 'moderation', planRestriction(false)],
  delete: ['admin', 'member', planRemoval],
};

/** Writes the audit line of something that was done to a member. */
export const auditMember = (
  { town, actor, account, reason, at }: Changing,
  action: string,
  did: string,
  name = nameOf(town, account),
) => {
  // After a removal the account is no longer in the town, so its audit line gets no link to a
  // history page.
  const href = town.accounts.has(account.id) ? memberHref(account, 'history') : '';
  const object = { id: account.id, name: `${name} @${account.username}`, href };
  return audit(town, { actor, action, did: `${did} ${name}`, object, reason, ...(at && { at }) });
};

export const planOf = (changing: Changing, intent: Intent, sent: object): ChangePlan =>
  intents[intent][2](changing, sent);

/** Carries a plan out and writes it down, for the audit and in the member's history. */
export const carryOut = (changing: Changing, intent: Intent, plan: ChangePlan, late = {}, handoff = ''): void => {
  const { town, actor, account } = changing;
  // Taken before the plan is applied, because a removal deletes the records of the member that is
  // to be named in the audit.
  const name = nameOf(town, account);
  // If the plan refuses here, for instance over a mistyped username, the error leaves this method
  // before anything is written to the audit or the history.
  plan.apply(late);
  // The handoff note becomes part of the reason, so it shows wherever the reason does: `Left the
  // crew` with the note `Sol takes over` is kept as `Left the crew · Handoff: Sol takes over`.
  const reason = handoff ? `${changing.reason} · Handoff: ${handoff}` : changing.reason;
  // The category and the intent make up the action, such as `access.grant` or
  // `moderation.restrict`.
  const { id, at } = auditMember({ ...changing, reason }, `${intents[intent][1]}.${intent}`, plan.did, name);
  // A removed member has no history left to write to. The audit line above is what remains.
  if (plan.answer?.deleted) return;
  // A change that still awaits a decision is marked as proposed, so the history does not claim
  // that it took effect.
  const effects = plan.changes.map(({ field, scope, before, after }) => ({
    field: scope ? `${field} · ${scope}` : field,
    before,
    after: plan.answer?.pending ? `${after} (proposed)` : after,
  }));
  // Filed under the id of its audit line. `historyOf` uses that to leave the line out of the
  // general history, where the change would otherwise appear twice.
  town.memberChanges.set(id, { account: account.id, action: intent, at, actor: nameOf(town, actor), reason, effects });
};

/** Staff see changes that they may make themselves. Administrators also see all other audit lines about the member. */
export const historyOf = (town: Town, viewer: Account, { id }: Account): Partial<MemberRecord> => ({
  reviewHistory: ownedBy(town.memberChanges, id)
    .filter(({ action }) => holds(viewer, intents[action][0]))
    .map(({ account, ...change }) => change)
    .reverse(),
  history: (isAdministrator(viewer) ? [...town.audit.values()] : [])
    .filter(({ entry }) => entry.technical.objectId === id && !town.memberChanges.has(entry.id))
    .map(({ entry: { technical, at, reason }, actorName }) => ({
      action: technical.action.replace('.', ' '),
      created: at,
      actor: actorName,
      reason,
    }))
    .reverse(),
});

export const reasonFrom = (sent: unknown): string =>
  text(sent, 1000) || refuse(400, 'Give the reason for this change.');

/**
 * The current work of members who lose something. Refuses the preview until the reviewer confirms having looked at it.
 */
const affectedWork = (town: Town, losing: readonly Account[], sent: Partial<MemberChange>): Pick<Preview, 'work'> => {
  // Members without active work drop out, so the message and the items concern only those who have
  // something to hand over.
  const busy = losing.filter((account) => workOf(town, account).length);
  const items = busy.flatMap((account) => workOf(town, account));
  // An empty object adds no `work` to the preview, and no handoff box is demanded.
  if (!items.length) return {};
  const named = busy.map(
    (account) =>
      `${nameOf(town, account)} (${workOf(town, account)
        .map(({ title }) => title)
        .join(', ')})`,
  );
  // Only a literal true counts as confirmed. The refusal names each member with the titles of
  // their work, so the reviewer knows what to look at.
  if (sent.handoffAcknowledged !== true)
    refuse(400, `Review the active work of ${named.join(', ')} and tick the handoff box first.`);
  return {
    work: { count: items.length, notice: 'Nothing is reassigned by this change. Completed work stays.', items },
  };
};

const outdated = (town: Town, account: Account): string =>
  `The records of ${nameOf(town, account)} changed since you opened them.`;

export const routes = new Hono<Env>()
  .post('/admin/members/bulk', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const answer = await twoSteps<MemberChange & { intent: 'bulk' }, Preview, MemberChanged>(call, (sent) => {
      const people = itemsFrom(sent.people, ({ id }) => id, 'Select at least one member.');
      // 50 members pass and 51 are refused.
      if (people.length > 50) refuse(400, 'Select up to 50 members.');
      const role = oneOf(bulkRecognitions, sent.role, 'Choose a recognition.');
      const assigned = sent.assigned === true;
      const reason = reasonFrom(sent.reason);
      // All the members are checked and planned before any of them is changed. One outdated
      // version or one member without access stops the whole batch, and nobody is left half done.
      const each = people.map(({ id, version }) => {
        const account = memberInScope(town, actor, id);
        checkRevision(version, versionOf(town, account), outdated(town, account));
        // Only giving a recognition needs current access. One can be taken from a member who is
        // shut out.
        if (assigned && account.entry !== 'accepted')
          refuse(400, `${nameOf(town, account)} has no community access now. Leave them out.`);
        const changing = { town, actor, account, reason };
        const step = recognitionStep(changing, { role, assigned, accessChoice: text(sent.accessChoice), bandIds: [] });
        return { changing, account, plan: recognitionPlan([step], !assigned) };
      });
      return {
        preview: {
          action: 'bulk',
          itemsPreview: each.map(({ account, plan }) => ({
            name: nameOf(town, account),
            username: account.username,
            changes: plan.changes,
          })),
          ...affectedWork(town, assigned ? [] : each.map(({ account }) => account), sent),
        },
        apply() {
          // Each member gets their own audit line and history entry, under an intent that
          // `historyOf` can look up when it decides who may see it.
          for (const { changing, plan } of each) carryOut(changing, 'recognitions', plan);
          return {};
        },
      };
    });
    return call.json(answer);
  })
  .post('/admin/members/:id', async (call) => {
    const { town } = call.var;
    const actor = deskWorker(call);
    const answer = await twoSteps<MemberChange, Preview, MemberChanged>(call, (sent) => {
      const account = memberInScope(town, actor, call.req.param('id'));
      // `bulk` is no key of `intents` and is refused here, so it cannot slip past the checks of
      // its own route.
      const intent = oneOf(Object.keys(intents) as Intent[], sent.intent, 'There is no such change.');
      // This is the right that the change needs in general. Some planners ask for more, such as
      // full administrators for band and venue links.
      if (!holds(actor, intents[intent][0])) refuse(403, 'This change is not granted to your account.');
      // Refuses a change that was drawn up from records which have since moved on, before any plan
      // is made from them.
      checkRevision(sent.version, versionOf(town, account), outdated(town, account));
      const changing = { town, actor, account, reason: reasonFrom(sent.reason) };
      const handoff = text(sent.handoffNote, 1000);
      const plan = planOf(changing, intent, sent);
      // `did`, `takesAway`, `answer` and `apply` stay on the server. What is left goes into the
      // preview, including `reauthRequired`, from which the page can tell that a password is
      // needed.
      const { did, takesAway, answer = {}, apply, ...shown } = plan;
      return {
        preview: {
          action: intent,
          userId: account.id,
          name: nameOf(town, account),
          username: account.username,
          ...shown,
          ...affectedWork(town, takesAway ? [account] : [], sent),
        },
        apply(late) {
          // The password comes only with the confirmation, and it is that of the acting staff
          // member, not of the member being changed. It is proved before `carryOut`, so a wrong
          // one changes and records nothing.
          if (plan.reauthRequired) provePassword(actor, late.currentPassword);
          carryOut(changing, intent, plan, late, handoff);
          return answer;
        },
      };
    });
    return call.json(answer);
  });
