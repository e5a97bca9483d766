/** One update of the feed: its card, with a line about its kind above and its buttons below. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { reaction } from '../../kit/small-markup.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { recognizedName } from '../../kit/widgets/community-identity.ts';
import { type FollowType, followButton } from '../../kit/widgets/follow-button.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type { FeedPreferences, FeedSource, FeedUpdate, PlainUpdate, UpdateFacts } from '../../records/feed-records.ts';
import { savedUpdateMarkup } from '../../shows/shared/show-rows.ts';
import { type CardFrame, postCard } from '../shared/community-posts-ui.ts';
import { contentKinds } from '../shared/feed-vocabulary.ts';
import { photoActions, repostCard } from '../shared/page-photos.ts';
import { rememberPhotos } from '../shared/photo-cache.ts';
import { followedOnBill, photoButton, reactionCount, viewable } from '../shared/result-parts.ts';

/**
 * Turns one feed record into a card. The key, the head and the foot are made first and travel
 * together as a frame to feedCard, which picks one of three card builders, so that the
 * surroundings are made the same way for each kind of update. The key joins type and id, which
 * keeps event:7 and photo:7 apart, and it comes back in the buttons that hide or report the
 * update. Most functions here only return markup, but plainCard also hands viewable photos to the
 * cache in state.
 */
export const updateKey = ({ type, id }: FeedUpdate): string => `${type}:${id}`;

export const updateCard = (state: State, preferences: FeedPreferences, update: FeedUpdate): Markup =>
  feedCard(state, update, { key: updateKey(update), head: head(update), foot: foot(state, preferences, update) });

/**
 * The markup in about lands bare inside the opening tag, so it has to consist of finished
 * attributes, such as data-item with its value.
 */
export const choiceButton = (label: string, choice: string, about: Markup): Markup =>
  html`<button type="button" class="text-button" data-feed-choice="${choice}" ${about}>${label}</button>`;

/** The notifications button is only visible beside a pressed follow button. The style sheet takes care of that. */
export const sourceControl = (state: State, { notifications }: FeedPreferences, source: FeedSource): Markup => {
  const { key, kind, id } = source;
  // The member's own account gets a plain label, without the buttons to follow, notify or mute.
  if (kind === 'profile' && id === state.session.user?.id) return html`<p class="feed-source">Your account</p>`;
  // Only a stored false means off, so a source without an entry counts as on. The button's label
  // and value both name the opposite, which is the setting that a press asks for.
  const isOff = notifications[key] === false;
  return html`<div class="feed-source" role="group" aria-label="${source.name}">
    <b>${named(source)}</b>
    ${followButton(state, kind as FollowType, id)}
    ${choiceButton(`Turn notifications ${isOff ? 'on' : 'off'}`, 'notifications', html`data-source="${key}" value="${isOff ? 'on' : 'off'}"`)}
    ${choiceButton('Mute updates', 'mute', html`data-source="${key}"`)}
  </div>`;
};

const named = ({ name, href }: { name: string; href?: string }): Markup =>
  href ? html`<a href="${href}">${name}</a>` : html`${name}`;

/* ---- Around the card ---- */

const head = ({ type, contentType, category, sceneLabel, authorIdentity, publishedAt = '' }: FeedUpdate): Markup => {
  // A missing date becomes an empty text, which parses to NaN just like an unreadable one, so both
  // end in the same fallback words.
  const at = Date.parse(publishedAt);
  const published = Number.isNaN(at)
    ? 'Publication time unconfirmed'
    : instantLabel(at, { zone: 'device', as: 'Mar 5, 7:00 PM' });
  // A contentType that is missing or has no entry in contentKinds falls back to the category.
  // Updates of the type post get no author line here.
  return html`<header class="feed-meta" data-content="${contentType}">
    <b>${(contentType && contentKinds[contentType]) || category}</b>
    <span>${sceneLabel}</span>
    ${type !== 'post' && html`<p data-initial="${[...authorIdentity.name][0]}"><span>${named(authorIdentity)} · <time>${published}</time></span></p>`}
  </header>`;
};

/**
 * The separator stands before each band except the first, so two bands read "A · B" with nothing
 * left over at the ends.
 */
const bill = ({ relatedBands = [] }: FeedUpdate): Markup =>
  relatedBands.length
    ? html`<p class="feed-bill">On the bill: ${relatedBands.map((band, at) => html`${at > 0 && ' · '}${named(band)}`)}</p>`
    : nothing;

/**
 * The same key goes into data-item for hiding and data-id for reporting. An update with several
 * sources gets one group of controls for each of them.
 */
const foot = (state: State, preferences: FeedPreferences, update: FeedUpdate): Markup => {
  const { why, sources } = update;
  const key = updateKey(update);
  return html`${bill(update)}
    <footer class="feed-foot line-folds">
      <details><summary>Why this?</summary><p>${why}</p></details>
      <details>
        <summary>Update options</summary>
        <div>
          ${choiceButton('Hide this update', 'hide', html`data-item="${key}"`)}
          ${sources.map((source) => sourceControl(state, preferences, source))}
          <button type="button" class="text-button" data-action="feedback" data-kind="report" data-id="${key}">Report privately</button>
          <a class="text-button" href="#/settings/visibility">Block or privacy settings</a>
        </div>
      </details>
    </footer>`;
};

/* ---- The card ---- */

const feedCard = (state: State, update: FeedUpdate, frame: CardFrame): Markup => {
  // The order of these checks matters. Having a photo property decides first, whatever the type
  // says, and only the remaining updates are divided into posts and plain cards.
  if ('photo' in update) return repostCard(state, update, { frame });
  if (update.type !== 'post') return plainCard(state, update, frame);
  // The double bars also skip an empty text, so an empty credit with a creditLine of "House photo"
  // shows the latter. With neither, the credit is an empty text instead of undefined.
  const post = { ...update, published: true, credit: update.credit || update.creditLine || '' };
  return postCard(post, { owner: update.author.id === state.session.user?.id, frame });
};

const plainCard = (state: State, update: PlainUpdate & UpdateFacts, { key, head, foot }: CardFrame): Markup => {
  // An update about a show can have an id of its own. With id 9 and eventId 4, the reaction, the
  // followed bands and the saved note all use 4; without an eventId they use 9.
  const { type, repostedBy, eventId: about = update.id } = update;
  // This is false for other types, and falsy for a photo that viewable turns down. Such a photo is
  // then drawn as an ordinary link, without photo actions and without entering the cache.
  const photo = type === 'photo' && viewable(update);
  if (photo) rememberPhotos(state, [photo]);
  return html`<article class="feed-card${photo && ' feed-photo'}" data-feed-kind="${type}" data-motion-card="${key}">
    ${head}
    ${repostedBy && html`<p class="feed-reposted">reposted by ${named(repostedBy)}</p>`}
    ${photo ? html`${photoButton(update)}<div class="result-words"><h2>${photoCreditsMarkup(update)}</h2></div>` : link(update)}
    <div class="result-foot">
      <p class="result-count">${reactionCount(update.reactionTotal)} in this period</p>
      ${type === 'event' && html`${followedOnBill(state, about)}${savedNote(state, update, about)}`}
      ${reaction(type, about)}
      ${photo && photoActions(state, photo)}
    </div>
    ${foot}
  </article>`;
};

/**
 * The image has an empty alt text because the heading in the same link already names the subject.
 * Without an image or subtitle, that part is left out.
 */
const link = (update: PlainUpdate): Markup => {
  const { type, href, image, subtitle } = update;
  return html`<a class="result-link" href="${href}">
    ${image && html`<img class="${type === 'event' ? 'feed-flyer' : 'feed-avatar'}" src="${image}" alt="" loading="lazy">`}
    <div class="result-words"><h2>${recognizedName(update)}</h2>${subtitle && html`<p class="muted">${subtitle}</p>`}</div>
  </a>`;
};

const savedNote = (
  { feedScope, saved }: State,
  { savedUpdate, updateDetails = [] }: PlainUpdate,
  show: string,
): Markup => {
  // The note needs both the private feed and a saved show. The lookup uses the show's id that
  // plainCard worked out, since the update's own id may differ. After that, savedUpdate decides
  // between a note with the changes and a plain reminder.
  if (feedScope !== 'private' || !saved.has(show)) return nothing;
  return savedUpdate
    ? html`<p class="feed-saved">A show u saved changed</p>${savedUpdateMarkup({ unreadUpdate: true, updateDetails })}`
    : html`<p class="feed-saved">Show u saved</p>`;
};
