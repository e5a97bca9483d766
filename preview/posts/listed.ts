/** Shows, pages, members and photos as the feed and the search list them. */
import { path } from '../../site/kit/answers.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { smallPhotoAddress } from '../../site/kit/widgets/photo-address.ts';
import type { CommunityPhoto } from '../../site/records/photo-records.ts';
import { type Account, cardOf } from '../account/people.ts';
import type { MemberPage } from '../account/profile-view.ts';
import { pageCard } from '../pages/teams.ts';
import { homeScene } from '../sample/places.ts';
import type { Town } from '../server/town.ts';
import { publicListing } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';

export const showDay = (date: string): string => dayLabel(date, { as: 'Fri, Mar 5' });

export const listedShow = (show: ShowRecord) => {
  const { id, title, date, venue, flyer, status } = publicListing(show);
  const subtitle = [status === 'cancelled' && 'Cancelled', showDay(date), venue].filter(Boolean).join(' · ');
  return { type: 'event' as const, id, href: path`#/event/${id}`, title, subtitle, ...(flyer && { image: flyer.src }) };
};

export const listedPage = <Kind extends string>(town: Town, type: Kind, id: string, subtitle: string) => {
  const { name = '', href = '', photoUrl } = pageCard(town, `${type}:${id}`) ?? {};
  return { type, id, href, title: name, subtitle, ...(photoUrl && { image: photoUrl }) };
};

export const listedMember = (town: Town, account: Account, { roles }: MemberPage) => {
  const { display_name: title, username, href, photoUrl } = cardOf(town, account);
  const face = photoUrl && { image: photoUrl };
  return { type: 'profile' as const, id: account.id, href, title, subtitle: `@${username}`, roles, ...face };
};

export const listedPhoto = (photo: CommunityPhoto) => {
  const { src, url, preview, alt, eventIds, owner, ...listed } = photo;
  return {
    ...listed,
    type: 'photo' as const,
    href: path`#/photo/${photo.id}`,
    title: alt,
    image: smallPhotoAddress(photo),
  };
};

/** The profile types of a member that staff have approved. */
export const memberTypes = ({ reviews, types, legacyTypes }: MemberPage): string[] => [
  ...new Set([
    ...types.filter((type) => reviews.some((review) => review.type === type && review.status === 'approved')),
    ...legacyTypes,
  ]),
];

export const sceneOfMember = (page: MemberPage): string => page.profileSceneId || homeScene;

/** A band on tour from a town without a scene belongs to none. */
export const sceneOfBand = (town: Town, id: string): string => {
  const { local, hometown } = town.bands.get(id) ?? {};
  return local ? homeScene : ([...town.scenes.values()].find(({ name }) => name === hometown)?.id ?? '');
};

/** Where a photo was taken; without a listed venue, it counts as taken at home. */
export const sceneOfPhoto = (town: Town, { venueId = '' }: CommunityPhoto): string =>
  town.venues.get(venueId)?.sceneId ?? homeScene;

/** One page of a list, from the offset that an address asks for. */
export const pageOf = <Item>(all: readonly Item[], asked: string | undefined, size: number) => {
  const offset = Math.max(0, Math.trunc(Number(asked)) || 0);
  return { items: all.slice(offset, offset + size), nextOffset: offset + size < all.length ? offset + size : null };
};
