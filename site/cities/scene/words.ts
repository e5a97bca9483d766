/** Texts for dates, budgets and choices, and the type of the place that every scene page receives. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { capitalised } from '../../kit/words.ts';
import type { OpportunityBudget, SceneChoice, SceneListingKind } from '../../records/scene-listing-records.ts';

export interface ScenePlace {
  kind: SceneListingKind;
  /** `list`, `manage`, `edit`, `detail`, or the last part of a record's address. */
  mode: string;
  /** The record's id. */
  target: string;
  /** The page is part of the Admin Desk. */
  staff: boolean;
  /** The desk's frame is around the page, with a heading of its own. Not every editor has a desk. */
  framed: boolean;
  userId: string;
  /** The list to go back to, with its last filters. */
  back: string;
}

export const budgetText = ({ budgetState, budgetAmount }: OpportunityBudget): string => {
  if (budgetState === 'amount') return `$${Number(budgetAmount).toFixed(2)} USD proposed`;
  return budgetState === 'unpaid' ? 'Unpaid proposal' : 'Budget not decided';
};

export const itemsOf = (choices: readonly SceneChoice[] = []): PickerItem[] =>
  choices.map((choice) => {
    if (typeof choice === 'string') return [choice, capitalised(choice)];
    return Array.isArray(choice) ? choice : [choice.id, choice.name ?? choice.title ?? choice.id];
  });
