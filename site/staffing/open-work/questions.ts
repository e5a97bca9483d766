/** The extra questions of an opportunity, typed one per line. */
import { typedLines } from '../../kit/forms/typed-lists.ts';
import type { OpportunityQuestion } from '../../records/open-work-records.ts';

export const questionLines = (questions: readonly OpportunityQuestion[]): string =>
  questions.map(({ label, required }) => (required ? `${label} *` : label)).join('\n');

/**
 * Answers are stored by question id. A question keeps its id when it moves, and a new one never gets an `answered` id.
 */
export const questionsFrom = (
  text: string,
  before: readonly OpportunityQuestion[] = [],
  answered: readonly string[] = [],
): OpportunityQuestion[] => {
  const unclaimed = [...before];
  let next = Math.max(
    -1,
    ...[...before.map(({ id }) => id), ...answered].map((id) => Number(/^q(\d+)$/.exec(id)?.[1] ?? -1)),
  );
  return typedLines(text).map((line) => {
    const label = line.replace(/\s*\*$/, '');
    const at = unclaimed.findIndex((question) => question.label === label);
    const [known] = at < 0 ? [] : unclaimed.splice(at, 1);
    return { id: known?.id ?? `q${++next}`, label, required: line.endsWith('*') };
  });
};
