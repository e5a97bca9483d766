/** Naming the lead on duty, passing the command on at a set time, and approving supervisors. No other rights change. */
import { path } from '../../../site/kit/answers.ts';
import { instantLabel } from '../../../site/kit/time/labels.ts';
import type { HandoffSnapshot, LeadCommand, LeadHandoffPreview } from '../../../site/records/lead-records.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { noteActivity, productionOf } from '../../production/productions.ts';
import { type Sent, saveRow } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse } from '../../server/http.ts';
import { holds, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { Plan } from '../../server/two-steps.ts';
import { audit } from '../../staff/audit.ts';
import { isOff, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { tellPeople } from '../desk-news.ts';
import { checkStillOn } from '../show-facts.ts';
import {
  changeCommand,
  commandOf,
  departments,
  type Handoff,
  onDutyLead,
  qualifiedLeads,
  type ShowOnDesk,
  showOnDesk,
  supervisorsOf,
  worksIn,
} from './command.ts';
import { commandHref, issuesOn } from './issues.ts';
import { instantFrom, memberFrom, named, reasonFrom } from './team.ts';

const isPending = ({ status }: Handoff): boolean => status === 'scheduled';

/** `detailed` for those who may read the reasons and what was outstanding. */
export const commandView = (town: Town, show: string, detailed: boolean): LeadCommand => {
  const { revision, blocked, handoffs } = commandOf(town, show);
  const active = personOf(town, onDutyLead(town, show));
  // The handoffs with their reasons stay out of the plain view, but who is on duty and who is
  // qualified is in both. The history is turned round to the newest first on a new array, so the
  // stored order stays as it is.
  const readable = detailed ? handoffs : [];
  return {
    revision,
    blocked,
    active: active && { id: active.id, name: active.name },
    qualified: qualifiedLeads(town, show).map(({ id, status }) => ({ id, status, person: named(town, id) })),
    scheduled: readable.filter(isPending).map(({ id, from, to, effectiveAt, reason }) => ({
      id,
      from: named(town, from),
      to: named(town, to),
      effectiveAt,
      reason,
    })),
    history: readable
      .filter((handoff) => !isPending(handoff))
      .map(({ id, from, to, ...kept }) => kept)
      .reverse(),
  };
};

/** The open issues that the incoming lead takes over. Those of the closeout need rights of their own. */
const snapshotOf = (desk: ShowOnDesk): HandoffSnapshot => ({
  outstanding: issuesOn({ ...desk, rights: { ...desk.rights, financial: false } }).map(({ label, owner, due }) => ({
    label,
    owner: named(desk.town, owner),
    ...(due && { due }),
  })),
});

/**
 * Appointments, handoffs and cancellations raise this revision, so a form drawn before one of them
 * is refused.
 */
const checkCommand = ({ town, show }: ShowOnDesk, sent: Sent): void =>
  checkRevision(
    sent.revision,
    commandOf(town, show.id).revision,
    'The command of this show changed since u opened it.',
  );

const checkConfirmed = (sent: Sent): void => {
  if (sent.confirm !== true) refuse(400, 'Tick the box to confirm this.');
};

/** Adds a step to the show's activity and, with its reason, to the audit. */
const record = ({ town, account, show }: ShowOnDesk, deed: string, did: string, reason: string): void => {
  // The phrase comes in lower case because it is used twice: “cancelled a lead handoff” gets a
  // capital in the activity, and in the audit it is followed by the show's title.
  noteActivity(town, show.id, account.id, `${did.charAt(0).toUpperCase()}${did.slice(1)}`);
  const object = { id: show.id, name: show.title, href: commandHref(show.id) };
  audit(town, {
    actor: account,
    action: `operations.${deed}`,
    did: `${did} on ${show.title}`,
    object,
    reason,
    scene: show.sceneId,
  });
};

/**
 * Asked when a handoff is planned and again when it falls due, since a shift can change in
 * between. A shift that ends exactly at the time of the handoff does not count.
 */
const mayTakeOver = (town: Town, show: string, { to, effectiveAt }: Pick<Handoff, 'to' | 'effectiveAt'>): boolean =>
  qualifiedLeads(town, show).some(
    ({ id, status, endsAt }) => id === to && status !== 'completed' && endsAt > effectiveAt,
  );

/**
 * Nothing is written until apply runs. The plan's revision lists what the preview rests on: the
 * command's revision, the lead on duty and the open issues.
 */
export const planHandoff = (
  desk: ShowOnDesk,
  sent: Sent,
): Plan<Omit<LeadHandoffPreview, 'signature'>, { ok: true }> => {
  const { town, show, production, lead } = desk;
  if (!lead.canHandoff) refuse(403, 'Only the on-duty lead and operations oversight hand the command on.');
  checkStillOn(town, show.id);
  const { revision, handoffs } = commandOf(town, show.id);
  const from = onDutyLead(town, show.id);
  const to = String(sent.to);
  const reason = reasonFrom(sent);
  const effectiveAt = instantFrom(sent.effectiveAt, 'Choose when the handoff takes effect.');
  // Keeps a show to one pending handoff, together with appoint, which cancels what is pending.
  if (handoffs.some(isPending)) refuse(409, 'A handoff is already pending. Cancel it before scheduling another.');
  // Times are typed to the minute and previewed first, so "now" may be a few minutes ago.
  if (effectiveAt < town.clock.stamp(-5 * 60_000)) refuse(400, 'This time has passed. Choose now or a later one.');
  if (to === from || !mayTakeOver(town, show.id, { to, effectiveAt }))
    refuse(400, 'Choose another confirmed Show Lead whose shift has not ended by then.');
  // What is open now, for the preview and the scheduled handoff. When the command moves,
  // takeEffect replaces it with what is open by then.
  const snapshot = snapshotOf(desk);
  const warning =
    'Only show-day command moves. Outstanding work keeps its owners, and nothing here is resolved by the handoff.';
  return {
    revision: [revision, from, snapshot],
    preview: { effectiveAt, to, reason, snapshot: { ...snapshot, warning } },
    apply() {
      const handoff: Handoff = {
        id: crypto.randomUUID(),
        from,
        to,
        effectiveAt,
        reason,
        status: 'scheduled',
        snapshot,
      };
      // The lead stays the same here; due makes the change once the time has come, and that
      // includes a handoff set for now.
      changeCommand(town, show.id, { handoffs: [...handoffs, handoff] });
      const news = `${personName(town, to)} takes command at ${instantLabel(effectiveAt, { zone: show.timeZone })}`;
      tellPeople(desk, [to, from, production.lead], news, commandHref(show.id));
      record(desk, 'handoff', `scheduled a lead handoff to ${personName(town, to)}`, reason);
      return { ok: true };
    },
  };
};

/**
 * Changes the stored handoff in place and leaves the command's revision alone, so both callers
 * follow it with changeCommand. The first reason is kept above the reason for cancelling.
 */
const cancel = (handoff: Handoff, reason: string): void =>
  void Object.assign(handoff, { status: 'cancelled', reason: `${handoff.reason}\nCancelled: ${reason}` });

export const commandActions = {
  appoint(desk: ShowOnDesk, sent: Sent): void {
    const { town, show, lead } = desk;
    if (!lead.canAppoint) refuse(403, 'Only the people who produce this show name its on-duty lead.');
    checkCommand(desk, sent);
    checkStillOn(town, show.id);
    const { blocked, handoffs } = commandOf(town, show.id);
    const former = onDutyLead(town, show.id);
    // A lead on duty passes the command on by a handoff. The exception is oversight stepping in
    // after a blocked one. With nobody on duty, whoever may appoint can go on.
    if (former && !(blocked && lead.oversight))
      refuse(409, 'This show has an on-duty lead. Hand the command on instead.');
    const { id } =
      qualifiedLeads(town, show.id).find((one) => one.id === sent.owner) ??
      refuse(400, 'Choose a confirmed Show Lead.');
    const reason = reasonFrom(sent);
    checkConfirmed(sent);
    // Left pending, an earlier handoff could take the command from the new lead when its time
    // came. This follows the refusals, so a refused form cancels nothing.
    for (const pending of handoffs.filter(isPending)) cancel(pending, 'Another on-duty lead was named.');
    changeCommand(town, show.id, { lead: id, blocked: false });
    const news = `${personName(town, id)} is the on-duty Show Lead`;
    tellPeople(desk, [id], news, commandHref(show.id), { note: reason });
    // Oversight can name the same lead again to clear a blocked handoff, and that person has had
    // the news above.
    if (former !== id) tellPeople(desk, [former], news, commandHref(show.id));
    record(desk, 'appoint', `named ${personName(town, id)} the on-duty lead`, reason);
  },

  cancel_handoff(desk: ShowOnDesk, sent: Sent): void {
    const { town, show, production, lead } = desk;
    if (!lead.canHandoff) refuse(403, 'Only the on-duty lead and operations oversight cancel a handoff.');
    checkCommand(desk, sent);
    const pending = commandOf(town, show.id).handoffs.find((one) => one.id === sent.id && isPending(one));
    const handoff = pending ?? refuse(409, 'This handoff is no longer pending.');
    const reason = reasonFrom(sent);
    cancel(handoff, reason);
    // No field changes, but the revision goes up, so forms drawn before the cancellation are out
    // of date.
    changeCommand(town, show.id);
    tellPeople(
      desk,
      [handoff.to, handoff.from, production.lead],
      'the lead handoff was cancelled',
      commandHref(show.id),
    );
    record(desk, 'cancel_handoff', 'cancelled a lead handoff', reason);
  },

  supervisor(desk: ShowOnDesk, sent: Sent): void {
    const { town, account: by, show, lead } = desk;
    if (!lead.full) refuse(403, 'Only the leads of this show approve its supervisors.');
    checkStillOn(town, show.id);
    const account = memberFrom(desk, sent.owner);
    const reason = reasonFrom(sent);
    const department = oneOf(Object.keys(departments), sent.department, 'Choose a department.');
    const name = personName(town, account);
    const label = departments[department]?.label;
    checkConfirmed(sent);
    // The role has to fit the department: a confirmed sound shift allows production but not media,
    // while the whole crew goes with any confirmed shift.
    if (!worksIn(town, show.id, account, department))
      refuse(400, `${name} has no confirmed work in ${label} on this show.`);
    // A grant without confirmed work behind it is left out by supervisorsOf. It counts again once
    // the member has such work, so no second row is needed then.
    if (supervisorsOf(town, show.id).some((one) => one.account === account && one.department === department))
      refuse(400, `${name} already supervises ${label}.`);
    saveRow(town.supervisions, show.id, undefined, { account, department, reason, by: by.id });
    tellPeople(desk, [account], `u supervise ${label}`, path`#/work/lead/${show.id}`, { note: reason });
    record(desk, 'supervisor', `approved ${name} to supervise ${label}`, reason);
  },
};

const takeEffect = (town: Town, id: string, handoff: Handoff): void => {
  const incoming = town.accounts.get(handoff.to);
  // The conditions are tested anew, because the account, the show or the shift may have changed
  // since the handoff was planned. The shift has to outlast the planned time, not the moment at
  // which this runs.
  const takes = incoming && !isOff(town, id) && mayTakeOver(town, id, handoff) && showRights(town, incoming, id).view;
  // A blocked handoff changes no lead: the person named before stays named, and the mark lets
  // oversight appoint somebody else.
  changeCommand(town, id, takes ? { lead: handoff.to, blocked: false } : { blocked: true });
  handoff.status = takes ? 'in_effect' : 'blocked';
  // Has to follow changeCommand: by now leadRights finds the incoming member on duty, so the
  // snapshot is taken from the desk of a lead with full rights.
  if (takes) handoff.snapshot = snapshotOf(showOnDesk(town, incoming, id));
  const news = takes
    ? `${personName(town, handoff.to)} is now the on-duty lead`
    : 'a lead handoff could not take effect';
  const oversight = takes
    ? []
    : [...town.accounts.values()].flatMap((one) => (holds(one, 'operations_lead') ? one.id : []));
  const about = {
    kind: 'work',
    show: id,
    text: `${titleOfShow(town, id)}: ${news}`,
    href: commandHref(id),
    urgent: true,
  } as const;
  // The set gives one notice to a person with two parts, such as an outgoing lead who also leads
  // the production.
  for (const account of new Set([handoff.from, takes ? handoff.to : '', productionOf(town, id).lead, ...oversight]))
    if (town.accounts.has(account)) tell(town, { ...about, account });
};

/** A handoff takes effect by the clock, or is blocked when its incoming lead is no longer confirmed. */
export const due = (town: Town): void => {
  // A handoff whose time passed between two runs is still caught, because any time up to now
  // counts. Its status changes in takeEffect, so the next run skips it. Writing to a key that the
  // map already has adds no further turn to the loop.
  for (const [show, { handoffs }] of town.commands)
    for (const handoff of handoffs)
      if (isPending(handoff) && handoff.effectiveAt <= town.clock.stamp() && town.shows.has(show))
        takeEffect(town, show, handoff);
};
