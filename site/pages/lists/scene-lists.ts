/** The bands and the venues of the catalogue, as cards. */
import { path } from '../../kit/answers.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, filterBar, submitButton } from '../../kit/parts.ts';
import type { State } from '../../kit/room.ts';
import { chips, empty, reaction } from '../../kit/small-markup.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import { sought } from '../../kit/words.ts';
import './scene-lists.css';

/**
 * The shared card of bands and venues. type chooses the address and also goes to the reaction and
 * follow controls, so it must match the kind of record. Without a photo the first character of the
 * name stands in; spreading the name keeps an emoji's surrogate pair whole.
 */
const card = (
  state: State,
  type: 'artist' | 'venue',
  { id, name, photoUrl }: { id: string; name: string; photoUrl?: string },
  words: Value,
): Markup =>
  html`<article class="scene-card">
    <a href="${type === 'artist' ? path`#/band/${id}` : path`#/venue/${id}`}">
      ${photoUrl ? html`<img src="${photoUrl}" alt="" loading="lazy" decoding="async">` : html`<span class="scene-card-letter" aria-hidden="true">${[...name][0]}</span>`}
      ${words}
    </a>
    ${reaction(type, id)}
    ${followButton(state, type, id)}
  </article>`;

/**
 * A record without the archived mark counts as in use.
 */
const inUse = ({ archived }: { archived?: boolean }): boolean => !archived;

export const bands = (state: State): Markup => {
  // Unset values mean no search text, every genre and local bands. They are also drawn back into
  // the filter, so the form shows what the list obeys.
  const { searchQuery: q = '', tag = '', bandLocation = 'MV' } = state;
  const all = state.catalogue?.artists.filter(inUse) ?? [];
  // Collected from every band in use, not just the found ones, so choosing a genre does not remove
  // the others from the select.
  const genres = [...new Set(all.flatMap((band) => band.genres))].sort();
  // A location other than all leaves local bands only. Both sides of the text search go through
  // sought, so they compare in the same form. Equal totals go by name: Ash with 4, Cole with 9 and
  // Birch with 9 give Birch, Cole, Ash. The filters return new arrays, so sort leaves the
  // catalogue as it is.
  const found = all
    .filter(({ local }) => local || bandLocation === 'all')
    .filter(({ name, hometown = '' }) => sought(`${name} ${hometown}`).includes(sought(q)))
    .filter((band) => !tag || band.genres.includes(tag))
    .sort((one, other) => other.reactionTotal - one.reactionTotal || one.name.localeCompare(other.name));
  const cards = found.map((band) =>
    card(
      state,
      'artist',
      band,
      html`<p class="eyebrow">${band.hometown || 'artist'}</p><h2>${band.name}</h2>${chips(band.genres)}<p class="hint">${band.reactionTotal} reactions</p>`,
    ),
  );
  return html`<div class="scene-list">
    ${deskHead({ title: 'Bands & Artists', line: 'Morvane first. Browse by genre, sorted by total reactions.' })}
    ${filterBar({
      attributes: html`id="band-filter"`,
      search: input('q', 'Search bands', q, 'search', html`placeholder="band or hometown"`),
      filters: [
        select('tag', 'Genre', [['', 'all genres'], ...genres.map((value) => ({ value, label: value }))], tag),
        select(
          'location',
          'Location',
          [
            ['MV', 'Morvane (MV)'],
            ['all', 'all locations'],
          ],
          bandLocation,
        ),
        submitButton(html`<span>find</span>`),
      ],
    })}
    ${cards.length ? html`<div class="scene-cards">${cards}</div>` : empty('No Matching Bands', 'Try another band, genre or location.')}
  </div>`;
};

/**
 * Venues keep the order of the catalogue, without the archived ones.
 */
export const venues = (state: State): Markup =>
  html`<div class="scene-list">
    ${deskHead({ title: 'Venues', line: 'Send safety concerns and written feedback privately to staff.' })}
    <div class="scene-cards">${state.catalogue?.venues
      .filter(inUse)
      .map((venue) =>
        card(
          state,
          'venue',
          venue,
          html`<h2>${venue.name}</h2><p class="hint">${venue.ratings.count} ratings • ${venue.ratings.verifiedCount} from verified attendees</p>`,
        ),
      )}</div>
  </div>`;
