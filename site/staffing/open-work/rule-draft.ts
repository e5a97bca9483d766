/** The availability rules as somebody has changed them and not yet saved. */
import type { AvailabilityRule } from '../../records/open-work-records.ts';

/** By the rule's id, or by a key of the page's own for one that was never saved. */
export type RuleDraft = Map<string, AvailabilityRule>;

export const draftOf = (rules: readonly AvailabilityRule[]): RuleDraft =>
  new Map(rules.map((rule) => [rule.id ?? crypto.randomUUID(), rule]));

/** Lays what was changed since `base` over rules that were saved elsewhere meanwhile. */
export const rebasedDraft = (
  base: readonly AvailabilityRule[],
  draft: RuleDraft,
  newest: readonly AvailabilityRule[],
): RuleDraft => {
  const words = ({ id: _id, ...rule }: AvailabilityRule) => JSON.stringify(Object.entries(rule).sort());
  const rebased = draftOf(newest.filter(({ id = '' }) => draft.has(id) || !base.some((rule) => rule.id === id)));
  for (const [key, rule] of draft) {
    // A new rule is there already when only the answer to its save was lost.
    const isKnown = rule.id ? base.includes(rule) : newest.some((saved) => words(saved) === words(rule));
    if (!isKnown) rebased.set(key, rule);
  }
  return rebased;
};
