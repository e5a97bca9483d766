/**
 * Who is in command of a show on its day, who supervises a department, and what each may do on the Lead Desk. Both
 * last only as long as the confirmed shift behind them.
 */
import type { HandoffSnapshot, LeadRights } from '../../../site/records/lead-records.ts';
import type { ShiftStatus } from '../../../site/records/shift-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import { rowsOn, type ShowRow } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { confirmedCrew, isCovered, type Shift } from '../../staffing/shifts/shifts.ts';

export interface Handoff {
  id: string;
  from: string;
  to: string;
  effectiveAt: string;
  reason: string;
  status: 'scheduled' | 'in_effect' | 'cancelled' | 'blocked';
  snapshot: HandoffSnapshot;
}

export interface Command {
  /** The person named last. They are on duty only while `onDutyLead` says so. */
  lead: string;
  revision: number;
  /** Whether the last handoff could not take effect, and nobody has looked into it. */
  blocked: boolean;
  /** The oldest first. */
  handoffs: Handoff[];
}

export interface Supervision extends ShowRow {
  account: string;
  department: string;
  by: string;
  reason: string;
}

export const stores = () => ({
  /** By show. */
  commands: new Map<string, Command>(),
  supervisions: new Map<string, Supervision>(),
});

/** `crew` is every role at once. */
export const departments: Record<string, { label: string; roles?: string[] }> = {
  crew: { label: 'Whole crew' },
  front_of_house: { label: 'Front of house', roles: ['door'] },
  production: { label: 'Production', roles: ['sound', 'stage'] },
  media: { label: 'Media', roles: ['photo', 'video'] },
  security: { label: 'Security', roles: ['security'] },
  street_team: { label: 'Street team', roles: ['street_team'] },
};

export const covers = (department: string, role: string): boolean =>
  departments[department]?.roles?.includes(role) ?? department === 'crew';

export const commandOf = (town: Town, show: string): Command =>
  town.commands.get(show) ?? { lead: '', revision: 0, blocked: false, handoffs: [] };

/** Every write to a show's command ends here. */
export const changeCommand = (town: Town, show: string, changes: Partial<Command> = {}): void => {
  const command = commandOf(town, show);
  town.commands.set(show, { ...command, ...changes, revision: command.revision + 1 });
};

const confirmedWork = (town: Town, show: string): Shift[] =>
  confirmedCrew(town, show).filter(({ account = '' }) => {
    const worker = town.accounts.get(account);
    return worker && isHere(worker);
  });

/** Everybody with a confirmed Show lead shift; of two shifts the one that ends later counts. */
export const qualifiedLeads = (town: Town, show: string): { id: string; status: ShiftStatus; endsAt: string }[] => {
  const shifts = confirmedWork(town, show)
    .filter(({ terms }) => terms.role === 'show_lead')
    .map(({ account: id = '', status, terms: { endsAt } }) => ({ id, status, endsAt }))
    .sort((one, other) => one.endsAt.localeCompare(other.endsAt));
  return [...new Map(shifts.map((lead) => [lead.id, lead])).values()];
};

/** The lead on duty; empty if there is none. */
export const onDutyLead = (town: Town, show: string): string => {
  const { lead } = commandOf(town, show);
  return lead && qualifiedLeads(town, show).some(({ id }) => id === lead) ? lead : '';
};

export const worksIn = (town: Town, show: string, account: string, department: string): boolean =>
  confirmedWork(town, show).some((shift) => shift.account === account && covers(department, shift.terms.role));

export const supervisorsOf = (town: Town, show: string): Supervision[] =>
  rowsOn(town.supervisions, show).filter(({ account, department }) => worksIn(town, show, account, department));

/** Undefined for members without access to the show's Lead Desk. */
export const leadRights = (town: Town, account: Account, show: string): LeadRights | undefined => {
  const { manage, edit, global, assignShifts } = showRights(town, account, show, []);
  const onDuty = onDutyLead(town, show);
  const isOnDuty = onDuty === account.id;
  const full = manage || isOnDuty;
  const own = supervisorsOf(town, show).flatMap((grant) => (grant.account === account.id ? grant.department : []));
  const isQualified = () => qualifiedLeads(town, show).some(({ id }) => id === account.id);
  if (!full && !assignShifts && !own.length && !isQualified()) return undefined;
  return {
    full,
    oversight: global,
    producer: edit,
    canAppoint: manage,
    departments: own,
    staffing: assignShifts && !full,
    sourceStaffing: assignShifts,
    // Until somebody is named, the producers are in command.
    canCommand: global || isOnDuty || (manage && !onDuty),
    canHandoff: Boolean(onDuty) && (global || isOnDuty),
  };
};

/** A show, with one member's rights on the Lead Desk. */
export interface ShowOnDesk extends ShowAtWork {
  lead: LeadRights;
}

export const showOnDesk = (town: Town, account: Account, id: string): ShowOnDesk => {
  const work = showAtWork(town, account, id);
  const lead = leadRights(town, account, work.show.id);
  return lead ? { ...work, lead } : refuse(403, 'The Lead Desk is for a show’s leads, supervisors and staffers.');
};

/** Whether the shifts of a role are within somebody's scope. */
export const seesRole = ({ lead }: ShowOnDesk, role: string): boolean =>
  lead.full || lead.staffing || lead.departments.some((department) => covers(department, role));

/** Whether a member could be in command of a show, or supervises a department of one. */
export const hasDeskWork = (town: Town, account: string): boolean =>
  [...town.shifts.values()].some(
    (shift) =>
      shift.account === account &&
      isCovered(shift) &&
      (shift.terms.role === 'show_lead' || supervisorsOf(town, shift.show).some((one) => one.account === account)),
  );
