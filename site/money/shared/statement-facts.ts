/** A shared statement as text, for its page and for the released file. */
import { moneyLabel } from '../../kit/forms/money.ts';
import type { Pair, SharedLine, SharedStatement, Side } from '../../records/partner-settlement-records.ts';

/**
 * Both parts are finished text: amounts and shares are formatted before they enter a line, so a
 * reader of the facts needs no rules about money.
 */
type Line = readonly [label: string, value: string];

/**
 * This order is also the order of the rows wherever both sides are listed.
 */
export const sides = ['kx', 'partner'] as const;

export const sideNames = ({ partner }: SharedStatement): Record<Side, string> => ({
  kx: 'K.X.',
  partner: partner.name,
});

/**
 * A missing amount reads "Unreconciled", so it cannot be mistaken for a sum of zero.
 */
export const statementMoney = (cents: number | null | undefined): string =>
  moneyLabel(cents, { empty: 'Unreconciled' });

/**
 * Adds cents, so 12000 and 3000 give 15000. Both sides must be numbers.
 */
export const bothSides = ({ kx, partner }: Pair): number => kx + partner;

/** Its facts in order, in groups. */
export const statementFacts = (statement: SharedStatement) => {
  const { revenue, expenses, transfers, allocation, fixed, remaining, transferEvidence } = statement;
  const names = sideNames(statement);
  const usd = statementMoney;
  // Basis points, of which 10,000 are the whole. The partner's share is the rest, so the two add
  // up to 100%: 6250 gives "62.5% K.X. / 37.5%" and the partner's name.
  const shares = (bps: number) => `${bps / 100}% K.X. / ${(10_000 - bps) / 100}% ${names.partner}`;
  const ofSide = (side: Side): Line[] => [
    [`${names[side]} collected`, usd(revenue[side])],
    [`${names[side]} paid toward shared costs`, usd(expenses[side])],
    [`${names[side]} already transferred`, usd(transfers[side])],
    [`${names[side]} allocated result`, usd(allocation[side])],
  ];
  // The side that does not owe. With no debtor this still yields a name, but `owed` is then not a
  // sentence and the name goes unused.
  const creditor = names[remaining.from === 'kx' ? 'partner' : 'kx'];
  // With `from` as `kx`, K.X. owes the partner. Without a debtor the missing value itself passes
  // through, and `??` below swaps null or undefined for "No remaining transfer"; an empty string
  // would slip past it.
  const owed = remaining.from && `${names[remaining.from]} owes ${creditor} ${usd(remaining.amount)}`;
  // `satisfies` checks every group yet keeps the exact group names in the type, so a misspelt
  // group fails to compile. The row for prior transfers is left out if there is no evidence text.
  return {
    terms: [
      ['Agreement', statement.agreement],
      ['Included and excluded scope', statement.scope],
      ['Why this version was prepared', statement.revisionNote],
      ['Profit shares', shares(statement.profitBps)],
      ['Loss shares', shares(statement.lossBps)],
    ],
    result: [
      ['Shared receipts', usd(bothSides(revenue))],
      ['Shared expenses', usd(bothSides(expenses))],
      ['Shared show result', usd(statement.result)],
      ...sides.map((side): Line => [`${names[side]} fixed allocation`, usd(fixed[side])]),
      ['Remainder after fixed allocations', usd(statement.residual)],
    ],
    kx: ofSide('kx'),
    partner: ofSide('partner'),
    remaining: [['Remaining transfer', owed ?? 'No remaining transfer']],
    evidence: [
      ['Shared revenue evidence', statement.revenueEvidence],
      ...(transferEvidence ? [['Prior transfer evidence', transferEvidence] as const] : []),
    ],
  } satisfies Record<string, Line[]>;
};

/**
 * The total is the line's own `amount`, not the sum of what the two sides paid, so the rows can
 * differ.
 */
export const expenseFacts = (statement: SharedStatement, { amount, paid, evidence }: SharedLine): Line[] => [
  ['Total', statementMoney(amount)],
  ...sides.map((side): Line => [`${sideNames(statement)[side]} paid`, statementMoney(paid[side])]),
  ['Evidence', evidence],
];
