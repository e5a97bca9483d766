/** The private terms of a shift, which only its worker and its staff may read: the directions and the exact route. */
import type { StoredTerms } from './stored-terms.ts';

const heading = '\n\nPrivate directions: ';

const dutiesIn = (briefing: string): string => briefing.split(heading, 1)[0] as string;

/** Appends the directions to the briefing, which is shown everywhere, and replaces earlier ones. */
export const withDirections = (terms: StoredTerms, directions: string): StoredTerms => ({
  ...terms,
  briefing: dutiesIn(terms.briefing) + (directions && heading + directions),
});

/** The terms for people who have not accepted the work. */
export const publicTerms = ({ preparation, ...terms }: StoredTerms): StoredTerms => ({
  ...withDirections(terms, ''),
  preparation: preparation && { ...preparation, route: '', routeSource: '', flyerUrl: '' },
});
