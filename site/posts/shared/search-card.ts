/** One search result as a card. Members and bands have their own look. */
import {
  appearanceChoice,
  profileBackgrounds,
  profileColorHex,
  profileColors,
  profileFont,
  profileFrames,
  profileTypeNames,
} from '../../account/shared/community-customization.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { avatar, chips, reaction } from '../../kit/small-markup.ts';
import { privateProfileMark, recognizedName } from '../../kit/widgets/community-identity.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type { SearchResult } from '../../records/search-records.ts';
import { saveButton } from '../../shows/shared/save-button.ts';
import { followedOnBill, photoButton, reactionCount } from './result-parts.ts';

/**
 * Builds the card in three parts: dress supplies the attributes of the article, photoHit or
 * linkedHit the body, and the foot holds the actions that depend on the type and on the viewer.
 */
export const searchCard = (state: State, hit: SearchResult): Markup => {
  const { type, id } = hit;
  const isOwn = type === 'profile' && id === state.session.user?.id;
  // Only a profile can be closed, and one without profileAccessible counts as closed.
  const isOpen = type !== 'profile' || Boolean(hit.profileAccessible);
  // Artists and venues need no further condition. A profile needs canFollow and must not be the
  // viewer's own.
  const mayFollow = type === 'artist' || type === 'venue' || (type === 'profile' && hit.canFollow && !isOwn);
  // A closed profile shows a note in place of the count and gets no reaction button. With
  // reactionDisabled set, the count or note goes as well as the button.
  return html`<article ${dress(hit)} data-result-type="${type}" data-result-id="${id}">
    ${type === 'photo' ? photoHit(hit) : linkedHit(hit)}
    <div class="result-foot">
      ${!hit.reactionDisabled && html`<p class="result-count">${isOpen ? reactionCount(hit.reactionTotal) : closedNote(state, isOwn)}</p>`}
      ${type === 'event' && followedOnBill(state, id)}
      ${!hit.reactionDisabled && isOpen && reaction(type, id)}
      ${mayFollow && followButton(state, type, id)}
      ${type === 'event' && html`<div class="actions"><a class="pill" href="${hit.href}"><span>info</span></a>${saveButton(state, hit)}</div>`}
    </div>
  </article>`;
};

const wearsLook = ({ type }: SearchResult): boolean => type === 'profile' || type === 'artist';

/**
 * Returns attributes for the opening tag, not an element. The class is among them, so the article
 * must not set a second one.
 */
const dress = (hit: SearchResult): Markup => {
  if (!wearsLook(hit)) return html`class="card search-card${hit.type === 'photo' && ' search-photo'}"`;
  const accent = appearanceChoice(profileColors, hit.accent, 'white');
  const background = appearanceChoice(profileBackgrounds, hit.background, 'plain');
  const frame = appearanceChoice(profileFrames, hit.frame, 'plain');
  // The data attribute and the CSS colour come from the same accent, so they cannot disagree.
  const ink = html`data-accent="${accent}" style="--profile-accent-color:${profileColorHex(accent)}"`;
  return html`class="card search-card profile-result ${background}-bg" data-font="${profileFont(hit.font)}" data-frame="${frame}" ${ink}`;
};

/**
 * The photo is itself a button, so this body is not wrapped in a link as linkedHit's is: HTML does
 * not allow a button inside a link.
 */
const photoHit = (hit: SearchResult): Markup =>
  html`<p class="eyebrow">photo</p>
    ${photoButton(hit)}
    <div class="result-words"><h2>${photoCreditsMarkup(hit)}</h2>${labels(hit.tags)}</div>`;

/**
 * The whole body is one link. Anything else that can be pressed belongs in the foot, outside it.
 */
const linkedHit = (hit: SearchResult): Markup => {
  const { age, doorsTime, showTime, profileTypes = [] } = hit;
  // Missing values are filtered out: age "18+" with doors at "19:00" and no show time gives "18+"
  // and "Doors 19:00". The stamps are drawn for events only.
  const facts = [age, doorsTime && `Doors ${doorsTime}`, showTime && `Music ${showTime}`].filter(Boolean);
  return html`<a class="result-link" href="${hit.href}">
    ${picture(hit)}
    <div class="result-words">
      ${privateProfileMark(hit)}
      <h2>${recognizedName(hit)}</h2>
      ${hit.subtitle && html`<p class="muted">${hit.subtitle}</p>`}
      ${hit.type === 'event' && facts.length > 0 && html`<p class="result-facts">${facts.map((fact) => html`<span class="stamp">${fact}</span>`)}</p>`}
      ${hit.matchReason && html`<p class="result-reason">${hit.matchReason}</p>`}
      ${hit.type === 'profile' && labels(profileTypes.map((type) => profileTypeNames[type] ?? type))}
      ${labels(hit.tags)}
    </div>
  </a>`;
};

/**
 * The order of the checks matters: a profile or artist gets a cover and avatar even without an
 * image, then a real image wins, and the fallback comes last.
 */
const picture = (hit: SearchResult): Markup => {
  const { type, title, image, banner } = hit;
  if (wearsLook(hit))
    return html`<div class="result-cover">${banner && html`<img src="${banner}" alt="" loading="lazy">`}${avatar({ photoUrl: image ?? null, display_name: title })}</div>`;
  if (image)
    return html`<img class="${type === 'event' ? 'search-flyer' : 'result-picture'}" src="${image}" alt="${hit.imageAlt || title}" loading="lazy">`;
  // A post without an image gets no placeholder, unlike the types that reach the fallback below.
  if (type === 'post') return nothing;
  // Spreading the title splits it by code point, so an emoji at the start is not cut in half.
  // "Tide" shows "T", while the label read aloud stays the full title.
  const [label, words] = type === 'event' ? ['Flyer not added', 'flyer not added'] : [title, [...title][0]];
  return html`<div class="result-fallback" role="img" aria-label="${label}">${words}</div>`;
};

const labels = (items: readonly string[] = []): Markup => (items.length ? chips(items) : nothing);

/**
 * The viewer's own profile is tested first, so administrators see the owner's wording on their own
 * profile and the admin wording on others.
 */
const closedNote = ({ session }: State, isOwn: boolean): string => {
  if (isOwn) return 'your private profile';
  return isAdministrator(session) ? 'private profile / admin access' : 'Follow request required.';
};
