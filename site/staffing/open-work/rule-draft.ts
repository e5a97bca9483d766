/** The availability rules as somebody has changed them and not yet saved. */
import type { AvailabilityRule } from '../../records/open-work-records.ts';

/** By the rule's id, or by a key of the page's own for one that was never saved. */
export type RuleDraft = Map<string, AvailabilityRule>;

export const draftOf = (rules: readonly AvailabilityRule[]): RuleDraft =>
  new Map(rules.map((rule) => [rule.id ?? crypto.randomUUID(), rule]));

const words = ({ id: _id, weekdays = [], note, ...rule }: AvailabilityRule): string =>
  JSON.stringify([Object.entries(rule).sort(), weekdays.toSorted(), note.trim()]);

/** The saved rule that a new one has become. */
export const savedAs = (rule: AvailabilityRule, saved: readonly AvailabilityRule[]): AvailabilityRule | undefined =>
  saved.find((one) => words(one) === words(rule));

/** Lays what was changed since `base` over rules that were saved elsewhere meanwhile. */
export const rebasedDraft = (
  base: readonly AvailabilityRule[],
  draft: RuleDraft,
  newest: readonly AvailabilityRule[],
): RuleDraft => {
  const rebased = draftOf(newest.filter(({ id = '' }) => draft.has(id) || !base.some((rule) => rule.id === id)));
  for (const [key, rule] of draft) {
    // A new rule is there already when only the answer to its save was lost.
    const isKnown = rule.id ? base.includes(rule) : savedAs(rule, newest);
    if (!isKnown) rebased.set(key, rule);
  }
  return rebased;
};
