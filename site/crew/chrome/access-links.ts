/** Updates the header of Crew HQ when the member's access changes while a page is open. */

/** The links that depend on the member's access, each with the selector of its place. */
const accessLinks = [
  ['[aria-label="Production workspace"]', '[data-vendor-desk-tab]'],
  ['[data-work-specialists]', '[href="#/work/flyer-assignments"]'],
  ['[aria-label="Shows sections"]', '[href="#/work/flow/month"]'],
  ['[aria-label="Shows sections"]', '[href="#/work/directory"]'],
  ['.production-tools', '.production-create'],
] as const;

/** `now` is the header as it would be drawn now. */
export const syncCrewAccess = (root: ParentNode, now: ParentNode): void => {
  const sticky = root.querySelector('.production-sticky');
  if (!sticky?.querySelector(accessLinks[0][0])) return;
  for (const [place, link] of accessLinks) {
    const [shown, allowed] = [sticky, now].map((header) => header.querySelector(`${place} > ${link}`));
    if (!allowed) shown?.remove();
    else if (!shown) sticky.querySelector(place)?.append(allowed);
  }
};
