/** The availability rules with the member's unsaved changes. */
import type { AvailabilityRule } from '../../records/open-work-records.ts';

/** By the rule's id, or by a temporary key if it was never saved. */
export type RuleDraft = Map<string, AvailabilityRule>;

export const draftOf = (rules: readonly AvailabilityRule[]): RuleDraft =>
  new Map(rules.map((rule) => [rule.id ?? crypto.randomUUID(), rule]));

const words = ({ id: _id, weekdays = [], note, ...rule }: AvailabilityRule): string =>
  JSON.stringify([Object.entries(rule).sort(), weekdays.toSorted(), note.trim()]);

/** The saved version of a new rule. */
export const savedAs = (rule: AvailabilityRule, saved: readonly AvailabilityRule[]): AvailabilityRule | undefined =>
  saved.find((one) => words(one) === words(rule));

/** Applies the changes made since `base` to rules that were saved elsewhere in the meantime. */
export const rebasedDraft = (
  base: readonly AvailabilityRule[],
  draft: RuleDraft,
  newest: readonly AvailabilityRule[],
): RuleDraft => {
  const rebased = draftOf(newest.filter(({ id = '' }) => draft.has(id) || !base.some((rule) => rule.id === id)));
  for (const [key, rule] of draft) {
    // A new rule may already be saved, if only the answer was lost.
    const isKnown = rule.id ? base.includes(rule) : savedAs(rule, newest);
    if (!isKnown) rebased.set(key, rule);
  }
  return rebased;
};
