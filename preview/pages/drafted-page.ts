/** Everything that shared editing needs to know of a kind of page, and the checks of text fields before publishing. */
import { httpsAddress } from '../../site/kit/outside-link.ts';
import type { DraftValues } from '../../site/records/shared-edit-records.ts';
import type { Account } from '../account/people.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface DraftedPage {
  /**
   * The values of the published page, as its form has them. A draft has exactly these fields, and those of the look.
   */
  values(town: Town, id: string): DraftValues;
  /** The pictures used in the values. The page's photo and banner are handled elsewhere. */
  pictures?(values: DraftValues): string[];
  /** Whether an editor may use a picture in a field although it belongs to somebody else. */
  offers?(town: Town, id: string, picture: string): boolean;
  /** Publishes the values. Refuses an unfit draft before anything is written. */
  publish(town: Town, id: string, values: DraftValues, editor: Account): void;
}

/** A typed text, trimmed. The refusal names the field, as the form is long. */
export const textIn = (value: unknown, label: string, longest: number): string => {
  const typed = typeof value === 'string' ? value.trim() : '';
  return typed.length > longest ? refuse(400, `${label}: keep it to ${longest} characters.`) : typed;
};

/** A typed link, or none. */
export const linkIn = (value: unknown, label: string): string => {
  const typed = textIn(value, label, 2048);
  return !typed || httpsAddress(typed) ? typed : refuse(400, `${label}: use a complete https link.`);
};

/** Links that were typed one to a line. */
export const linksIn = (value: unknown, label: string): string[] => [
  ...new Set(
    String(value ?? '')
      .split('\n')
      .map((line) => linkIn(line, label))
      .filter(Boolean),
  ),
];
