/** Style sheets that only some pages need. Each loads with the first page that needs it, and then stays. */
import type { Sheet } from '../kit/room.ts';
import { switchOn } from '../kit/style-sheets.ts';
import { beginsWith } from './addresses.ts';

/** Adds the sheets without loading them. In the body, they override the sheets of late code that are already there. */
export const offerSheets = (sheets: readonly Sheet[]): void =>
  document.body.append(
    ...sheets.map(({ paths = '*', href }) => {
      const link = document.createElement('link');
      link.dataset.communityStyle = paths;
      link.href = href;
      return link;
    }),
  );

/** Loads the sheets that a page needs. */
export const loadCommunityStyles = async (hash: string): Promise<void> => {
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[data-community-style]')];
  await Promise.all(links.filter(({ dataset }) => beginsWith(hash, dataset.communityStyle)).map(switchOn));
};
