/** Photos that photographers show on their pages. */
import type { PortfolioPhoto } from '../../site/records/profile-records.ts';
import { mediaUrl } from '../posts/media.ts';
import type { Town } from '../server/town.ts';

/** What is kept of a portfolio photo; its picture, and whose it is, come from the media record of the same id. */
export type StoredPhoto = Omit<PortfolioPhoto, 'src' | 'alt' | 'label' | 'owner' | 'revision'> & {
  account: string;
  noBand?: boolean;
};

export const stores = () => ({ portfolio: new Map<string, StoredPhoto>() });

export const portfolioOf = (town: Town, account: string): PortfolioPhoto[] =>
  [...town.portfolio.values()].flatMap(({ account: owner, ...photo }) => {
    const src = mediaUrl(town, photo.id);
    if (owner !== account || !src) return [];
    const credits = [photo.band, photo.venue, photo.credit].filter(Boolean).join(' • ');
    return [
      {
        ...photo,
        src,
        alt: credits || 'Portfolio photo',
        label: credits,
        owner: town.accounts.get(account)?.username ?? '',
        revision: town.media.get(photo.id)?.revision ?? 1,
      },
    ];
  });
