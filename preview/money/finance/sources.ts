/** The accepted commitments of a show. They become money that is owed only when finance links them to a line. */
import { path } from '../../../site/kit/answers.ts';
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { dayInZone } from '../../../site/kit/time/scene-clock.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { FinanceSource, RevisedPay } from '../../../site/records/finance-records.ts';
import type { PayoutTerms } from '../../../site/records/payout-records.ts';
import { commissionPath } from '../../../site/specialist/flyers/flyer-rules.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { offerName, plays, standingTermsOf, versionOf } from '../../booking/offers.ts';
import { personName } from '../../crew/crew-members.ts';
import { assignmentHref } from '../../operations/desk-news.ts';
import { isEngaged, isPaidOffer } from '../../operations/partners.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isCovered, isHeld, shiftHref } from '../../staffing/shifts/shifts.ts';
import type { KeptPay } from '../line-amounts.ts';
import { noPay, type PayLine } from '../pay-lines.ts';

export interface Source extends Required<FinanceSource> {
  terms: KeptPay;
  /** The id of the commitment, and its version. */
  id: string;
  version: string;
  /** The line that is linked to the commitment, in this version or an earlier one. */
  lineId?: string | undefined;
  /** The page where the payee reads the exact terms. */
  href: string;
  /** For artist offers: the band. */
  artistId?: string | undefined;
  /** The amount that may be paid before a share can be calculated. */
  deposit?: number | null;
  /** The most that is owed, where finance enters the actual amount. */
  cap?: number;
}

type Accepted = Omit<Source, 'key' | 'version' | 'terms' | 'lineId'> & {
  version: number | string;
  terms: Partial<KeptPay>;
};

type Kind = (town: Town, show: ShowRecord) => Accepted[];

/** A deposit is the first part of the pay. Expenses up to a cap are owed beside it, on a line of their own. */
const offers: Kind = (town, show) =>
  rowsOn(town.offers, show.id)
    .filter(plays)
    .flatMap((offer) => {
      const agreed = standingTermsOf(show, offer);
      const { basis, guarantee, percent, splitBasis, paymentDue: due, deposit, depositDue, expenses } = agreed;
      const { id, artistId, answers = [], acceptedVersionId } = offer;
      const number = versionOf(offer, acceptedVersionId)?.number;
      const cap = agreed.expensesCap;
      const evidence = (...more: unknown[]) =>
        [number ? `Artist offer, accepted version ${number}` : 'Artist offer, confirmed on the desk', ...more]
          .filter(Boolean)
          .join('; ');
      const band = {
        artistId,
        kind: 'artist',
        label: offerName(town, offer),
        version: number ?? 'on the desk',
        payeeId: (number && answers.findLast(({ action }) => action === 'accept')?.by) || '',
        href: path`#/work/roles/artist/${artistId ?? ''}`,
      };
      const pay: Accepted = {
        ...band,
        id,
        deposit,
        evidence: evidence(
          deposit && `deposit ${moneyLabel(deposit)}${depositDue && `, due ${dayLabel(depositDue)}`}`,
          !cap && expenses && `expenses: ${expenses}`,
        ),
        terms: {
          basis: basis && basis !== 'to_be_agreed' ? basis : 'unknown',
          due,
          amount: basis.startsWith('flat') ? guarantee : null,
          ...(basis.endsWith('split') && { percentBps: percent && Math.round(percent * 100), splitNote: splitBasis }),
        },
      };
      if (!cap) return pay;
      const covered: Accepted = {
        ...band,
        id: `${id}:expenses`,
        label: `${band.label} (expenses)`,
        cap,
        terms: { basis: 'flat', due },
        evidence: evidence(`expenses up to ${moneyLabel(cap)}${expenses && `: ${expenses}`}`),
      };
      return [pay, covered];
    });

const jobPay = (pay: PayoutTerms): Partial<KeptPay> => ({
  currency: pay.payoutCurrency || 'USD',
  ...(pay.payoutBasis === 'hourly'
    ? { basis: 'hourly', rate: pay.payoutRate ?? null, plannedMinutes: pay.payoutMinutes ?? null }
    : { basis: 'flat', amount: pay.expectedPayout ?? null }),
});

const of = (town: Town, payeeId = '') => ({ payeeId, label: personName(town, payeeId) });

const shifts: Kind = (town, show) =>
  rowsOn(town.shifts, show.id)
    .filter((shift) => shift.terms.compensation === 'paid' && (isHeld(shift) || isCovered(shift)))
    .map((shift) => {
      const { id, account, version, terms } = shift;
      return {
        id,
        ...of(town, account),
        kind: 'crew',
        version,
        href: shiftHref(shift),
        evidence: `${crewRoleName(terms.role)} shift, accepted version ${version}`,
        terms: jobPay({ ...terms, payoutCurrency: terms.currency, payoutMinutes: terms.durationMinutes }),
      };
    });

const workKinds: Record<string, string> = {
  flyer: 'flyer',
  flyer_artist: 'flyer',
  photographer: 'photo',
  venue: 'venue',
};

const tasks: Kind = (town, show) =>
  rowsOn(town.tasks, show.id).flatMap(({ id, kind, title, status, assignee, commission, pay, acceptedAt, offer }) => {
    // For commissions, a declined or expired amendment does not cancel the terms accepted before.
    const ended = commission ? ['cancelled'] : ['declined', 'expired', 'cancelled'];
    if (!assignee || ended.includes(status)) return [];
    const work = { id, ...of(town, assignee), kind: workKinds[kind] ?? 'crew' };
    if (!commission)
      return acceptedAt && status !== 'offered' && pay.expectedPayout
        ? { ...work, version: offer, evidence: `Accepted task: ${title}`, href: assignmentPath(id), terms: jobPay(pay) }
        : [];
    // During an amendment, the version accepted last applies.
    const { version, terms } = commission.accepted.at(-1) ?? {};
    if (!version || !terms) return [];
    const { fee, currency, paymentDue, timeZone } = terms;
    const due = paymentDue && dayInZone(Date.parse(paymentDue), timeZone);
    return {
      ...work,
      version,
      href: commissionPath(id),
      evidence: `${title}, accepted commission version ${version}`,
      terms: { basis: 'flat' as const, amount: fee, currency, due },
    };
  });

const partners: Kind = (town, show) =>
  rowsOn(town.partners, show.id)
    .filter((partner) => partner.owner && isEngaged(partner) && isPaidOffer(partner))
    .map(({ id, owner, type, title, version, pay }) => ({
      id,
      ...of(town, owner),
      kind: workKinds[type] ?? 'other',
      version,
      href: assignmentHref(id),
      evidence: `Accepted offer: ${title}`,
      terms: jobPay(pay),
    }));

/** Whether a line belongs to a commitment. If work passes to somebody else, that is a new commitment. */
const standsFor = ({ terms }: PayLine, { id, kind, payeeId }: Accepted): boolean =>
  terms.sourceId === id && (kind === 'artist' || terms.payeeId === payeeId);

export const sourcesOf = (town: Town, show: ShowRecord): Source[] => {
  const lines = rowsOn(town.payLines, show.id).filter(({ status, terms }) => terms.sourceId && status !== 'void');
  return [offers, shifts, tasks, partners]
    .flatMap((kind) => kind(town, show))
    .map((source) => {
      const terms = { ...noPay, ...source.terms };
      // The terms are part of the key: a guarantee confirmed on the desk can change without a new version.
      const key = `${source.id}:${digest([source.version, source.payeeId, terms]).slice(0, 12)}`;
      const lineId = lines.find((line) => standsFor(line, source))?.id;
      return { ...source, key, terms, lineId, version: String(source.version) };
    });
};

/** Approved pay changes of these commitments. */
export const revisedPayOf = (town: Town, sources: Source[]): RevisedPay[] =>
  [...town.payChanges.values()].flatMap(({ type, id, requests }) => {
    const source = sources.find((one) => one.id === id);
    const { original, proposed } =
      requests.findLast(({ state, account }) => state === 'approved' && account === source?.payeeId) ?? {};
    return original && proposed ? { id, offerType: type, previous: original, revised: proposed } : [];
  });
