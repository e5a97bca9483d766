/** Short loops, in place of the films that people make of shows. */
import { readFileSync } from 'node:fs';
import type { PublicShow } from '../../site/records/show-records.ts';
import { hang, hangPhoto, nameOf } from './darkroom.ts';

/** The names of the clips beside this file. */
export type Clip = 'carnival' | 'skates' | 'train' | 'wheel';

/** How the clips are used: as a slide on the home page, behind the show's row there, or only as the show's own film. */
export interface Film {
  as: 'feature' | 'partial' | 'own';
  clips: Clip[];
}

/** The project's folder is two levels up, both from here and from the built server. */
export const bytesOf = (clip: Clip): Buffer =>
  readFileSync(new URL(`../../preview/art/clips/${clip}.mp4`, import.meta.url));

const size = { width: 640, height: 360 };

export const hangFilm = (
  show: string,
  { as, clips }: Film,
): Pick<PublicShow, 'video' | 'homepageFeature' | 'featured'> => {
  const still = (address: string) => hangPhoto({ shot: 'stage', seed: show.length, ...size }, address).src;
  const film = (address: string, clip: Clip) => hang(address, () => bytesOf(clip));
  if (as === 'own') {
    const [clip = 'train'] = clips;
    const src = film(`/assets/film-${show}.mp4`, clip);
    return { video: { src, background: src, poster: still(`/assets/film-${show}.webp`), ...size } };
  }
  const folder = `/homepage-show-media/${show}`;
  return {
    featured: true,
    homepageFeature: {
      mode: as,
      videos: clips.map((clip) => ({ src: film(`${folder}/${nameOf(clip)}.mp4`, clip), mime: 'video/mp4' })),
      background: { src: still(`${folder}/${nameOf(show)}.webp`), mime: 'image/webp' },
    },
  };
};
