/** One scene resource, as every reader sees it. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, spaced } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { actions, asTyped, deskHead, type Fact, facts, hint, linkButton, note, panel, toned } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { venueFactLabels } from '../../pages/shared/venue-facts.ts';
import type { ResourceVenue, SceneResource } from '../../records/scene-listing-records.ts';
import type { ScenePlace } from './words.ts';

/**
 * Draws the public page of one scene resource: its maintainer and review dates, the text, the
 * sources, and the related venues, artists and shows. The page is one template, with small
 * functions that draw its parts and leave out those with nothing to show. The state in freshness
 * steers two of them in opposite ways, so a reader sees either the reviewed line or the warning,
 * never both. The buttons at the end follow the flags canCorrect and canManage on the record.
 */
const kinds: Record<string, string> = { guide: 'Guide', scene_history: 'Scene history' };
const factNames: Record<string, string> = venueFactLabels;
const factStates: Record<string, string> = { yes: 'Yes', no: 'No', contact: 'Contact venue' };

const reviewed = ({ freshness: { state }, reviewedAt }: SceneResource): Markup =>
  state === 'current' ? html`<p>${toned('good', `Reviewed guidance / ${recordedLabel(reviewedAt)}`)}</p>` : nothing;

/**
 * Whatever isn't 'current' gets the warning. 'owner_needed' has its own reason, and all other
 * states share the text about the deadline and the sources, so a newly added state would show that
 * text until it gets a case here.
 */
const needsReview = ({ freshness: { state } }: SceneResource): Markup => {
  if (state === 'current') return nothing;
  const why =
    state === 'owner_needed'
      ? 'A current maintainer needs to be assigned.'
      : 'The review deadline passed or a linked source changed. Treat practical details as unconfirmed.';
  return note('warning', why, { title: 'Needs review' });
};

/**
 * Staleness is tested first, so an outdated answer is hidden whatever its state says. After that,
 * 'provided' shows the venue's own detail and other states are looked up in the table. The || also
 * catches empty text: state 'yes' gives 'Yes', but 'provided' with an empty detail gives
 * 'Unknown', as does a state missing from the table. A key without a label is shown as its own
 * name, spaced.
 */
const factOf = ([key, { stale, state, detail }]: [string, NonNullable<ResourceVenue['guide']>[string]]): Fact => [
  factNames[key] ?? spaced(key),
  stale
    ? toned('attention', 'Needs review / unknown')
    : (state === 'provided' ? detail : factStates[state]) || 'Unknown',
];

/**
 * Uses || for the area, so an empty generalArea moves on to the municipality and then to the fixed
 * text. A venue without a guide gets an empty list of facts.
 */
const venueBlock = ({ id, name, generalArea, location, guide }: ResourceVenue): Markup =>
  html`<div class="stack tight">
    <h3><a href="${path`#/venue/${id}`}">${name}</a></h3>
    ${hint(generalArea || location?.municipality || 'General area not provided')}
    ${facts(Object.entries(guide ?? {}).map(factOf))}
  </div>`;

/**
 * Gives false for an empty list, so that no panel is left with a title and nothing under it.
 */
const linkPanel = (title: string, links: Markup[]) =>
  links.length > 0 && panel(title, html`<ul class="scene-links">${links.map((link) => html`<li>${link}</li>`)}</ul>`);

export const resourcePage = (resource: SceneResource, { back }: ScenePlace): Markup => {
  const { id, title, scene, topic, owner, contributor, editorialCredit, reviewContext, venues } = resource;
  // Sources may be saved without a label; the URL then serves as the link's text.
  const sources = resource.sources.map(({ label, url }) => outsideLink(url, label || url));
  // The id here is the artist's and hides the resource's own id inside this function. The shows
  // below do the same with id and title, while the template uses the resource's.
  const artists = resource.artists.map(({ id, name }) => html`<a href="${path`#/band/${id}`}">${name}</a>`);
  const shows = resource.events.map(
    ({ id, title, date }) => html`<a href="${path`#/event/${id}`}">${title} / ${recordedLabel(date)}</a>`,
  );
  return html`${deskHead({ back: { href: back, label: 'Back to scene resources' }, eyebrow: `${scene.name} · ${spaced(topic)}`, title })}
    <div class="stack tight">
      <p>${owner ? html`Maintained by <b>${owner}</b> · contribution` : 'Contribution'} ${contributor}</p>
      ${hint(`Editorial credit: ${editorialCredit} · ${reviewContext}`)}
      ${hint(`Last reviewed ${recordedLabel(resource.reviewedAt)} · next review ${recordedLabel(resource.reviewBy)}`)}
      ${reviewed(resource)}
    </div>
    ${needsReview(resource)}
    <div class="scene-spread">
      <section class="scene-sheet on-paper"><h2>${kinds[resource.kind] ?? 'Release / interview'}</h2>${asTyped(resource.body)}</section>
      ${linkPanel('Sources', sources)}
    </div>
    ${venues.length > 0 && panel('Venue information', html`<div class="resource-venues">${venues.map(venueBlock)}</div>`)}
    ${linkPanel('Related artists', artists)}
    ${linkPanel('Related shows', shows)}
    ${hint(resource.notice)}
    ${actions([
      resource.canCorrect
        ? linkButton(path`#/resources/${id}/correction`, 'Suggest a correction')
        : linkButton('#/me', 'Sign in to suggest a correction'),
      resource.canManage && linkButton(path`#/admin/resources/${id}`, 'Edit resource'),
    ])}`;
};
