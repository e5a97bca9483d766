/** Heading and text for a post or photo that is no longer available. */
export const goneWords = [
  'This item is no longer available',
  'It may have been removed, hidden or become unavailable to your account.',
] as const;
