/** How the pages of both kinds write dates, budgets and choices, and what all of them are told about where they stand. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { capitalised } from '../../kit/words.ts';
import type { OpportunityBudget, SceneChoice, SceneListingKind } from '../../records/scene-listing-records.ts';

export interface ScenePlace {
  kind: SceneListingKind;
  /** `list`, `manage`, `edit`, `detail`, or the part of a record's address. */
  mode: string;
  /** The record's id. */
  target: string;
  /** At the Admin Desk. */
  staff: boolean;
  /** The desk's frame stands around it, with a first heading of its own; not everybody who works here has one. */
  framed: boolean;
  userId: string;
  /** The list that this page leads back to, as it was last shown. */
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
