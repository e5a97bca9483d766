/** What the pickers of the Content Desk offer. */

import { recognitionRoles } from '../../../site/account/shared/community-customization.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { RemoteChoice } from '../../../site/records/choice-records.ts';
import type { MediaUse } from '../../../site/records/media-records.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { stickerDefinitions } from '../../book/sticker-catalogue.ts';
import { cityOf } from '../../cities/scenes.ts';
import { publicPhotos } from '../../posts/album.ts';
import { permits, type StoredMedia } from '../../posts/media.ts';
import { asPhoto } from '../../posts/photo-view.ts';
import { comingFirst } from '../../production/productions.ts';
import { genres } from '../../sample/roster.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { ShowsMedia, Town } from '../../server/town.ts';

/**
 * An offer takes the actor because some pickers depend on who asks, such as those with uploads.
 * Offers that are the same for everyone leave the parameter out.
 */
type Offer = (town: Town, actor: Account) => RemoteChoice[];

const byLabel = (choices: RemoteChoice[]) => choices.sort((one, other) => one.label.localeCompare(other.label));

/** Uploads of content staff that are used in a draft: other content staff who review it must see them too. */
const draftedUploads = (town: Town): StoredMedia[] =>
  [...town.deskFiles.values()]
    .flatMap(({ draft }) => {
      // A draft can use an upload in three places: as artwork, as the main image of an editorial,
      // or in its list of images. A new field for images must be added here too, or other
      // reviewers could not see its uploads.
      const { artwork, editorial, images = [] } = draft?.edited ?? {};
      return [artwork, editorial?.heroId, ...images.map(({ id }) => id)];
    })
    .flatMap((id) => town.media.get(id ?? '') ?? [])
    .filter(({ account }) => holds(town.accounts.get(account), 'content'));

/**
 * Worked out from the current drafts on each call, so this access ends when the image leaves the
 * draft or when its uploader loses the content right.
 */
export const showsMedia: ShowsMedia = (town, viewer, id) =>
  holds(viewer, 'content') && draftedUploads(town).some((media) => media.id === id);

/**
 * An actor's own upload may also be used in a draft and so come from both sources. The Set keeps
 * it once, provided both give the same object. Hidden uploads are left out and the newest come
 * first.
 */
const uploadsOf = (town: Town, actor: Account): StoredMedia[] =>
  [...new Set([...ownedBy(town.media, actor.id), ...draftedUploads(town)])]
    .filter(({ hidden }) => !hidden)
    .sort((one, other) => other.at - one.at);

const picture = (town: Town, actor: Account, media: StoredMedia): RemoteChoice => {
  const { id, label } = asPhoto(town, actor, media);
  const image = `${media.url}/thumbnail`;
  // The first non-empty text becomes the label, so an empty caption falls through to the
  // alternative text and then to the label of the photo.
  return { id, label: media.caption || media.alt || label || 'Untitled image', detail: label, image };
};

/** The reader's own uploads and all published photos. Those whose creator forbids this use cannot be selected. */
const photosFor =
  (use: MediaUse): Offer =>
  (town, actor) => {
    const published = publicPhotos(town, actor).flatMap(({ id }) => town.media.get(id) ?? []);
    // Photos that may not be used stay in the list with canSelect set to false, so the picker can
    // show them and checkChosen can name them in its refusal.
    return [...new Set([...uploadsOf(town, actor), ...published])].map((media) => ({
      ...picture(town, actor, media),
      canSelect: permits(media, use),
    }));
  };

/**
 * Checking with satisfies keeps the exact keys, from which ChoiceType is derived. An annotation as
 * a Record would widen them to any string.
 */
export const offers = {
  venue: (town) =>
    byLabel(
      [...town.venues.values()].map(({ id, name, address, sceneId }) => ({
        id,
        label: name,
        detail: address || cityOf(town, sceneId),
      })),
    ),
  // Inside this function genres means those of the band and hides the imported list of the same
  // name.
  artist: (town) =>
    byLabel(
      [...town.bands.values()].map(({ id, name, hometown, genres }) => ({
        id,
        label: name,
        detail: [hometown, ...genres].join(' · '),
      })),
    ),
  // Joins the imported genres with those that bands use, each once. The plain sort goes by
  // character codes, so capitals come before small letters, unlike in byLabel.
  genre: (town) =>
    [...new Set([...genres, ...[...town.bands.values()].flatMap(({ genres }) => genres)])]
      .sort()
      .map((id) => ({ id, label: id })),
  event(town) {
    const shows = [...town.shows.values()].filter(({ mergedInto }) => !mergedInto);
    // Keeps the order of comingFirst instead of sorting by label. Empty parts of the detail are
    // dropped, so a draft without a venue reads as its day and "not public".
    return comingFirst(town, shows).map(({ id, title, date, venue, published }) => ({
      id,
      label: title,
      detail: [dayLabel(date), venue, !published && 'not public'].filter(Boolean).join(' · '),
    }));
  },
  art(town, actor) {
    // The artwork of a sticker is either a path that starts with a slash, which is itself the
    // image, or the id of an upload. Stickers whose upload is not found are skipped.
    const inUse = [...town.stickers.values()].flatMap(({ artwork: id, name }) => {
      const image = id.startsWith('/') ? id : town.media.get(id)?.url;
      return image ? [{ id, image, label: `Art of ${name}` }] : [];
    });
    const all = [...uploadsOf(town, actor).map((media) => picture(town, actor, media)), ...inUse];
    // Keeps the first choice for each id. Uploads stand before the art in use, so an upload that
    // is also on a sticker keeps its own label and detail.
    return all.filter(({ id }, index) => all.findIndex((other) => other.id === id) === index);
  },
  achievement: (town) =>
    stickerDefinitions(town).map(({ id, name, description = '' }) => ({ id, label: name, detail: description })),
  recognition: () => Object.entries(recognitionRoles).map(([id, label]) => ({ id, label })),
  person: (town) =>
    byLabel(
      [...town.accounts.values()]
        // Members with the privacy "ghost" are not offered, unless they belong to the staff.
        .filter((one) => isHere(one) && (one.permissions.length || town.profiles.get(one.id)?.privacy !== 'ghost'))
        .map((one) => ({ id: one.id, label: cardOf(town, one).display_name, detail: `@${one.username}` })),
    ),
  photo: photosFor('event_gallery'),
  feature: photosFor('site_feature'),
} satisfies Record<string, Offer>;

export type ChoiceType = keyof typeof offers;

export const choicesOf = (town: Town, actor: Account, type: ChoiceType): RemoteChoice[] => offers[type](town, actor);

/** Refuses new selections that are not offered or not permitted. Earlier ones (`placed`) may stay. */
export const checkChosen = (town: Town, actor: Account, type: ChoiceType, chosen: string[], placed: string[]): void => {
  const offered = choicesOf(town, actor, type);
  // Empty ids and those already placed are skipped. With a and b chosen and a placed, only b is
  // checked, and the first one that fails ends the check.
  for (const id of chosen.filter((id) => id && !placed.includes(id))) {
    const choice =
      offered.find((one) => one.id === id) ?? refuse(400, 'One of the selections is not available to you. Remove it.');
    // Only an explicit false refuses. Most pickers do not set canSelect, and their choices count
    // as permitted.
    if (choice.canSelect === false) refuse(400, `The creator of “${choice.label}” does not permit this use.`);
  }
};
