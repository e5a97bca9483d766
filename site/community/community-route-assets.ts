/** Style sheets that only some pages need. Each is switched on by the first page it names, and stays on. */
import type { Sheet } from '../kit/room.ts';
import { switchOn } from '../kit/style-sheets.ts';
import { beginsWith } from './addresses.ts';

/** Puts the sheets on the page, all of them switched off. */
export const offerSheets = (sheets: readonly Sheet[]): void =>
  document.head.append(
    ...sheets.map(({ paths = '*', href }) => {
      const link = document.createElement('link');
      link.dataset.communityStyle = paths;
      link.href = href;
      return link;
    }),
  );

/** Switches on what a page needs. */
export const loadCommunityStyles = async (hash: string): Promise<void> => {
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[data-community-style]')];
  await Promise.all(links.filter(({ dataset }) => beginsWith(hash, dataset.communityStyle)).map(switchOn));
};
