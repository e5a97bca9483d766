/**
 * The markup of the photo viewer: the stage, the controls to move through the group, and the information about the
 * photo.
 */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { chips, reaction } from '../../kit/small-markup.ts';
import { photoAddress, smallPhotoAddress } from '../../kit/widgets/photo-address.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type { CommunityPhoto } from '../../records/photo-records.ts';
import { photoActions } from '../shared/photo-actions.ts';
import { findPhoto } from '../shared/photo-cache.ts';
import './community-photo-viewer.css';

/**
 * The photos through which the viewer moves, by id only. The records themselves are looked up in
 * the photo cache.
 */
export interface Group {
  /**
   * Their order is the order of the steps and of the thumbnails.
   */
  ids: readonly string[];
  /** The index of the current photo. */
  index: number;
}

/** The number of thumbnails on each side of the current one. */
const reach = 3;

/**
 * The photo's own label comes first. Otherwise the credits that exist are joined, so a band `A`
 * and a credit `B` without a venue give `A • B`; with none of them the result is empty.
 */
const labelOf = ({ label, band, venue, credit }: CommunityPhoto): string =>
  label || [band, venue, credit].filter(Boolean).join(' • ');

/** Screen readers read the photo's title and its position with the focused control. */
const described = html`aria-describedby="photo-shown photo-place"`;

const thumbnail = (state: State, { ids, index }: Group, place: number): Markup => {
  // A photo that is not in the cache, or has no small address, gets no thumbnail. The others keep
  // their numbers, because `place` is the index in the whole group and not in the strip. The
  // viewer's controls pass that same index to `move`.
  const photo = findPhoto(state, ids[place] ?? '');
  const image = photo && smallPhotoAddress(photo);
  return image
    ? html`<button type="button" data-photo-index="${place}" aria-label="Photo ${place + 1}" aria-pressed="${String(place === index)}" ${place === index && described}>
        <img src="${image}" alt="" loading="lazy">${place === index && html`<i class="kx-photo-marker"></i>`}
      </button>`
    : nothing;
};

const steps = (state: State, group: Group): Markup => {
  const { ids, index } = group;
  // At index 5 of 20 photos this takes the places 2 to 8. At index 1 it takes 0 to 4: without
  // `Math.max` the start would be -2, which `slice` counts from the end, and the strip would be
  // empty.
  const near = [...ids.keys()].slice(Math.max(0, index - reach), index + reach + 1);
  // The group does not wrap around: the first photo disables the button back and the last one the
  // button forward. The index starts at 0, so the visible position adds 1.
  return html`<div class="kx-photo-steps">
      <button type="button" class="pill" data-photo-step="-1" aria-label="Previous photo" ${described} ${index === 0 && html`disabled`}>←</button>
      <span role="status" id="photo-place">${index + 1} of ${ids.length}</span>
      <button type="button" class="pill" data-photo-step="1" aria-label="Next photo" ${described} ${index === ids.length - 1 && html`disabled`}>→</button>
    </div>
    <div class="kx-photo-strip">${near.map((place) => thumbnail(state, group, place))}</div>`;
};

const relatedShows = ({ catalogue }: State, { eventIds = [] }: CommunityPhoto): Markup => {
  // An id without a show in the catalogue adds an empty array, which `flatMap` drops. Before the
  // catalogue is loaded this applies to every id, and the whole block is left out.
  const shows = eventIds.flatMap((id) => catalogue?.events.find((show) => show.id === id) ?? []);
  return shows.length
    ? html`<nav class="kx-photo-shows" aria-label="Related shows">
        <p class="eyebrow">Related shows</p>
        ${shows.map(({ id, title }) => html`<a href="${path`#/event/${id}`}">${title}</a>`)}
      </nav>`
    : nothing;
};

/**
 * Only the private report has the type before the id. For a photo `p` it passes `photo:p`, the
 * form that the report dialog splits into type and id; the two requests pass the bare id.
 */
const reports = (id: string): Markup =>
  html`<details class="kx-photo-reports">
    <summary>More / report</summary>
    ${[
      ['attribution', id, 'Request a credit correction'],
      ['image_removal', id, 'Request image removal'],
      ['report', `photo:${id}`, 'Report photo privately'],
    ].map(
      ([kind, about, label]) =>
        html`<button type="button" class="text-button" data-action="feedback" data-kind="${kind}" data-id="${about}">${label}</button>`,
    )}
  </details>`;

/**
 * Draws the whole viewer for one photo, with the zoom off. Other code depends on this structure.
 * The share button must be followed directly by its status line and have the text field in the
 * same parent. The motion finds the image by `data-viewed-photo`, and the swipes look for the
 * stage around it. Steps and strip appear only if the group has more than one photo.
 */
export const viewerMarkup = (state: State, photo: CommunityPhoto, group: Group): Markup => {
  const { id, caption, genres = [] } = photo;
  // Undefined without a profile or portfolio, and then the button to remove the photo is left out.
  const isOwn = state.session.profile?.portfolio?.some((own) => own.id === id);
  return html`<div class="kx-photo-viewer">
    <h2 class="sr-only">Photo viewer</h2>
    <div class="kx-photo-show">
      <div class="kx-photo-frame">
        <div class="kx-photo-stage">
          <button type="button" class="kx-photo-zoom" aria-label="Zoom photo" ${described} aria-pressed="false" autofocus>
            <img id="photo-shown" src="${photoAddress(photo)}" alt="${photo.alt || labelOf(photo)}" data-viewed-photo="${id}" decoding="sync" draggable="false">
          </button>
        </div>
        <p class="kx-photo-loading" role="status"></p>
      </div>
      ${group.ids.length > 1 && steps(state, group)}
    </div>
    <div class="kx-photo-notes">
      <p class="kx-photo-credit">${photoCreditsMarkup(photo, { liner: true })}</p>
      ${genres.length > 0 && chips(genres)}
      ${caption && html`<p class="kx-photo-caption">${caption}</p>`}
      ${relatedShows(state, photo)}
      ${reaction('photo', id)}
      <div class="kx-photo-share">
        <button type="button" class="pill small" data-photo-share="${id}">Share photo</button>
        <p class="muted small" role="status"></p>
        <input type="text" aria-label="Photo share link" readonly hidden>
      </div>
      <div class="actions">${photoActions(state, photo)}${
        isOwn &&
        html`<button type="button" class="pill small" data-action="remove-portfolio" data-id="${id}">Remove photo</button>`
      }</div>
      ${reports(id)}
    </div>
  </div>`;
};
