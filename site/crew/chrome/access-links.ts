/** Brings the header of Crew HQ in line with access that changed while a page stands. */

/** The links that come and go with somebody's access between two pages, each under the place where it stands. */
const accessLinks = [
  ['[aria-label="Production workspace"]', '[data-vendor-desk-tab]'],
  ['[data-work-specialists]', '[href="#/work/flyer-assignments"]'],
  ['[aria-label="Shows sections"]', '[href="#/work/flow/month"]'],
  ['[aria-label="Shows sections"]', '[href="#/work/directory"]'],
  ['.production-tools', '.production-create'],
] as const;

/** `now` is the header as it would be drawn today. */
export const syncCrewAccess = (root: ParentNode, now: ParentNode): void => {
  const sticky = root.querySelector('.production-sticky');
  if (!sticky?.querySelector(accessLinks[0][0])) return;
  for (const [place, link] of accessLinks) {
    const [standing, allowed] = [sticky, now].map((header) => header.querySelector(`${place} > ${link}`));
    if (!allowed) standing?.remove();
    else if (!standing) sticky.querySelector(place)?.append(allowed);
  }
};
