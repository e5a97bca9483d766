/** What private feedback can be about, in the order in which it is offered. */
export const submissionKinds = [
  'suggestion',
  'complaint',
  'tip',
  'safety',
  'information',
  'attendance',
  'image_removal',
  'attribution',
  'report',
  'ambassador',
  'appeal',
  'access',
] as const;
