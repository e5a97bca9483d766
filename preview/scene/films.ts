/** Short loops that stand for the films people make of shows. */
import type { PublicShow } from '../../site/shows/show-records.ts';
import carnival from './clips/carnival.mp4?inline';
import skates from './clips/skates.mp4?inline';
import train from './clips/train.mp4?inline';
import wheel from './clips/wheel.mp4?inline';
import { type Darkroom, hangPhoto, keepFile, nameOf } from './darkroom.ts';

const clips = { carnival, skates, train, wheel };
export type ClipName = keyof typeof clips;

/** A slide on the home page, moving paper behind the show's row, or simply the show's own film. */
export interface Film {
  as: 'feature' | 'partial' | 'own';
  clips: ClipName[];
}

const size = { width: 640, height: 360 };

/**
 * An inline import is a data URL, so the bytes are the base64 after its comma. Without a comma the
 * result is an empty buffer, not an error.
 */
export const bytesOf = (clip: ClipName): Buffer => Buffer.from(clips[clip].split(',')[1] ?? '', 'base64');

export const hangFilm = (
  darkroom: Darkroom,
  show: string,
  film: Film,
): Pick<PublicShow, 'video' | 'homepageFeature' | 'featured'> => {
  // The seed is the length of the show's name: two names of equal length share it, and one name
  // gives the same seed each time.
  const still = { shot: 'stage', seed: show.length, ...size } as const;
  if (film.as === 'own') {
    const [src, poster] = [`/assets/film-${show}.mp4`, `/assets/film-${show}.webp`];
    // A show's own film takes the first clip alone, or the train when the list is empty.
    const [clip = 'train'] = film.clips;
    // Passed as a function, so decoding waits until the darkroom calls it.
    darkroom.set(src, () => bytesOf(clip));
    hangPhoto(darkroom, still, poster);
    return { video: { src, background: src, poster, ...size } };
  }
  const folder = `/homepage-show-media/${show}`;
  const { src } = hangPhoto(darkroom, still, `${folder}/${nameOf(show)}.webp`);
  return {
    featured: true,
    homepageFeature: {
      mode: film.as,
      videos: film.clips.map((clip) => ({
        src: keepFile(darkroom, folder, bytesOf(clip), 'mp4'),
        mime: 'video/mp4',
      })),
      background: { src, mime: 'image/webp' },
    },
  };
};
