/** Said wherever a ticket link is saved. */
export const publishingRule =
  'Save a ticket link to publish this show. Without a link, only an enabled Sneak Peek can appear.';
