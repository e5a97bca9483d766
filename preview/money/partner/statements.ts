/**
 * The statement shared with a co-promoter. An administrator prepares a version; the show's lead approves it for K.X.,
 * and an owner of the co-promoting organization for the partner; an administrator releases it. Released versions stay.
 */
import { bothSides } from '../../../site/money/shared/statement-facts.ts';
import type { NextAction, Side, StatementVersion } from '../../../site/records/partner-settlement-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { ownersOf } from '../../pages/teams.ts';
import { rowsOn, type ShowRow } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { financeHref, financeOf, type ShowFinance } from '../finance/figures.ts';
import { financeRights } from '../finance/rights.ts';
import { isOwed } from '../pay-lines.ts';

export interface KeptVersion extends Omit<StatementVersion, 'approvals' | 'stale'> {
  organizationId: string;
  /** The ids of the pay lines behind the shared expenses, in the same order. */
  costIds: string[];
  preparedBy: string;
  approvals: Partial<Record<Side, { by: string; at: string }>>;
  /** Digests of the finance figures and of the approvers at the time it was prepared. */
  source: string;
  approvers: string;
}

export interface Statements extends ShowRow {
  /** Oldest first. A version that was replaced before its release is not shown. */
  versions: KeptVersion[];
}

export const stores = () => ({ partnerStatements: new Map<string, Statements>() });

export const statementHref = (show: string): string => `${financeHref(show)}/partner-settlement`;

/** The organizations that have accepted to be named as its co-promoter. */
export const coPromotersOf = (town: Town, show: ShowRecord): { id: string; name: string }[] =>
  (town.organizerCredits.get(show.id) ?? []).flatMap(({ page, role, state, date }) => {
    const organization = town.organizers.get(page.replace(/^promoter:/, ''));
    const stands = role === 'co_promoter' && state === 'accepted' && date === show.date;
    return organization && stands ? { id: organization.id, name: organization.name } : [];
  });

const organizersOf = (town: Town, organization: string): string[] => ownersOf(town, `promoter:${organization}`);

/** The possible approvers of each side. Nobody approves for both sides, or a version that they prepared. */
export const approversOf = (
  town: Town,
  show: ShowRecord,
  { organizationId, preparedBy }: Pick<KeptVersion, 'organizationId' | 'preparedBy'>,
): Record<Side, string[]> => {
  const lead = town.productions.get(show.id)?.lead ?? '';
  const isNamed = coPromotersOf(town, show).some(({ id }) => id === organizationId);
  const may = (id: string) => {
    const account = town.accounts.get(id);
    return id !== preparedBy && account && isHere(account);
  };
  const partners = isNamed ? organizersOf(town, organizationId).filter((id) => id !== lead) : [];
  return { kx: [lead].filter(may), partner: partners.filter(may).sort() };
};

/** Commitments whose amount is known. */
export const sharableOf = ({ lines }: ShowFinance) =>
  lines.flatMap(({ line, amount }) => (isOwed(line) && amount !== null ? { line, amount } : []));

/** A digest of the revenue and the amounts owed. Paying them does not change a statement. */
export const sourceBasis = (finance: ShowFinance): string =>
  digest([
    finance.sales?.revision,
    finance.revenue.net,
    sharableOf(finance).map(({ line, amount }) => [line.id, amount]),
  ]);

export const statementsOf = (town: Town, show: ShowRecord, finance = financeOf(town, show)) => {
  const [row] = rowsOn(town.partnerStatements, show.id);
  const { revision = 0, versions = [] } = row ?? {};
  const latest = versions.at(-1);
  const source = sourceBasis(finance);
  const pending = latest?.state === 'released' ? undefined : latest;
  const released = versions.filter(({ state }) => state === 'released');
  const approvers = pending && approversOf(town, show, pending);
  const stale = pending !== undefined && (pending.source !== source || pending.approvers !== digest(approvers));
  const isOpen = pending?.state === 'awaiting_organizers' && !stale;
  return {
    row,
    revision,
    versions,
    pending,
    released,
    finance,
    stale,
    isOpen,
    needsAmendment: released.length > 0 && released.at(-1)?.source !== source,
    isApproved: isOpen && Boolean(pending.approvals.kx && pending.approvals.partner),
    sideOf: ({ id }: Account) => (['kx', 'partner'] as const).find((side) => approvers?.[side].includes(id)),
  };
};

export type StatementState = ReturnType<typeof statementsOf>;

/** The next actions. None for a show without a co-promoter. */
export const nextActionsOf = (town: Town, show: ShowRecord, state: StatementState): NextAction[] => {
  const { pending, released, finance, stale, isOpen, isApproved, needsAmendment } = state;
  const href = statementHref(show.id);
  const byFinance = (label: string, to = href) => [{ owner: 'K.X. Finance', label, href: to }];
  if (isApproved) return byFinance(`Release version ${pending?.number}.`);
  if (pending && isOpen)
    return Object.entries({ kx: 'K.X.', partner: pending.statement.partner.name })
      .filter(([side]) => !pending.approvals[side as Side])
      .map(([, name]) => ({
        owner: `${name} organizer`,
        label: `Approve version ${pending.number} or request a change.`,
        href,
      }));
  const isDue = pending || (released.length ? needsAmendment : coPromotersOf(town, show).length > 0);
  if (!isDue) return [];
  if (finance.revenue.net === null) return byFinance('Reconcile the revenue and its policy.', financeHref(show.id));
  if (pending && !stale) return byFinance('Prepare a new version with the requested change.');
  return byFinance(pending || needsAmendment ? 'Submit a current version.' : 'Prepare the shared statement.');
};

/** The summary of the shared statement on a show's finance page. */
export const sharedStatementOf = (town: Town, show: ShowRecord) => {
  const state = statementsOf(town, show);
  const last = state.released.at(-1);
  return {
    sharedBlockers: nextActionsOf(town, show, state),
    released: last && {
      net: bothSides(last.statement.revenue),
      number: last.number,
      at: last.releasedAt ?? '',
      href: statementHref(show.id),
    },
  };
};

/** K.X.'s finance readers see every version, organizers only those for their own organization. */
export const readsVersion = (town: Town, account: Account, show: string) => {
  const readsAll = financeRights(town, account, show).read;
  return ({ organizationId }: KeptVersion): boolean =>
    readsAll || organizersOf(town, organizationId).includes(account.id);
};

/** The statements that a member may open. */
export const statementsFor = (town: Town, account: Account): { href: string; title: string }[] =>
  [...town.partnerStatements.values()].flatMap(({ show: id, versions }) => {
    const show = town.shows.get(id);
    return show && versions.some(readsVersion(town, account, id)) ? { href: statementHref(id), title: show.title } : [];
  });
