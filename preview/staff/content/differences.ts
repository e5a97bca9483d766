/** Compares two versions of a record field by field, with names in place of ids. */

import { sameValue } from '../../../site/kit/sync/merge.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import { venueFactLabels } from '../../../site/pages/shared/venue-facts.ts';
import type { ContentEffect, ContentFields } from '../../../site/records/content-records.ts';
import type { Account } from '../../account/people.ts';
import { cityOf } from '../../cities/scenes.ts';
import type { Town } from '../../server/town.ts';
import { type ChoiceType, choicesOf } from './choices.ts';

/** Fields that hold ids: their label, and the picker that knows the names. */
const picked: Record<string, [field: string, type: ChoiceType]> = {
  venueId: ['venue', 'venue'],
  artistIds: ['bands', 'artist'],
  eventId: ['show', 'event'],
  eventIds: ['shows', 'event'],
  achievementIds: ['required_stickers', 'achievement'],
  roles: ['recognitions', 'recognition'],
  artwork: ['artwork', 'art'],
  images: ['photos', 'photo'],
  heroId: ['image', 'feature'],
  fulfillmentOwnerId: ['fulfillment_owner', 'person'],
};

/** Records within the record, whose fields are compared one by one. */
const blocks = ['guide', 'benefit', 'editorial', 'criteria'];

/**
 * Names for fields that have no picker. A field found in neither table is named after its key.
 */
const called: Record<string, string> = { ...venueFactLabels, sceneId: 'scene', imageAlts: 'image_descriptions' };

/**
 * Turns any value into one line of text by calling itself on the parts. Lists are joined with
 * commas and records with dots; empty parts are dropped, but `false` stays as `No` and 0 as `0`.
 */
const inWords = (value: unknown): string => {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (typeof value === 'string') return validDay(value) ? dayLabel(value) : value;
  if (typeof value !== 'object') return String(value);
  return Object.values(value ?? {})
    .map(inWords)
    .filter(Boolean)
    .join(Array.isArray(value) ? ', ' : ' · ');
};

type Fields = Record<string, unknown>;

export const differences = (town: Town, actor: Account, was: ContentFields, now: ContentFields) => {
  const read = (key: string, value: unknown): string => {
    if (key === 'sceneId') return cityOf(town, String(value));
    if (key === 'time') return clockText(inWords(value));
    const type = picked[key]?.[1];
    if (!type) return inWords(value);
    const choices = choicesOf(town, actor, type);
    // A single id and a list of ids take the same path. An id that the picker does not offer is
    // shown as it is.
    const ids = [value].flat().map(inWords);
    return inWords(ids.map((id) => choices.find((choice) => choice.id === id)?.label ?? id));
  };
  // Walks the keys of the later version, so a field that is missing or undefined there is not
  // reported. A threshold in `criteria` that goes from 1 to 5 gives one entry, `threshold`, with
  // `1` and `5`.
  const between = (before: Fields, after: Fields): NonNullable<ContentEffect['diff']> =>
    Object.entries(after).flatMap(([key, value]) => {
      if (value === undefined || sameValue(before[key], value)) return [];
      // The entries of a block join the flat list without the block's name. The earlier version
      // must hold the block too, since its fields are read from there.
      if (blocks.includes(key) && typeof value === 'object') return between(before[key] as Fields, value as Fields);
      // The last resort turns camel case into snake case: `artistCredit` becomes `artist_credit`.
      const field = picked[key]?.[0] ?? called[key] ?? key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
      return { field, before: read(key, before[key]), after: read(key, value) };
    });
  return between(was, now);
};
