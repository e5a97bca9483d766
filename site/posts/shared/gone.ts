/** The heading and the line that stand in place of a post or photo which the server shows no more. */
export const goneWords = [
  'This item is no longer available',
  'It may have been removed, hidden or become unavailable to your account.',
] as const;
