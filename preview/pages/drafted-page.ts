/** What a kind of page brings to shared editing, and the checks that publishing makes of typed values. */
import { httpsAddress } from '../../site/kit/outside-link.ts';
import type { DraftValues } from '../../site/records/shared-edit-records.ts';
import type { Account } from '../account/people.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface DraftedPage {
  /** The published page as its form says it. The draft holds exactly these fields, and the look. */
  values(town: Town, id: string): DraftValues;
  /** The pictures that the values name, beside the page's photo and banner. */
  pictures?(values: DraftValues): string[];
  /** Whether an editor may bring a picture that is not their own into a field. */
  offers?(town: Town, id: string, picture: string): boolean;
  /** Refuses a draft that is not fit to be published, before it writes anything; else makes it the page. */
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
