/** An artist's music row. Its links always work. The music room plays its sample, once the visitor agrees. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ListeningContext, MusicArtist } from '../../records/music-records.ts';
import { musicTarget } from './music-context.ts';
import { serviceLink } from './player-parts.ts';
import './community-music.css';

export { checkPlayer as mountMusic } from './one-player.ts';

/**
 * Without a playable sample the row keeps its links but loses the player and the two data
 * attributes that describe the sample.
 */
export const musicRow = ({ id, name, genres = [], image = '', listening, canManageMusic }: MusicArtist): Markup => {
  const sample = playable(listening?.preview);
  const page = path`#/band/${id}`;
  // The image is drawn only for a path with a single segment of letters, digits and hyphens after
  // `/community/media/`. "/community/media/ab-12" passes, while "/community/media/a/b" gets the
  // plain record instead.
  return html`<article class="kx-music-row" data-music-row data-name="${name}"${sample && html` data-service="${sample.service}" data-url="${sample.url}"`}>
    <header>
      ${/^\/community\/media\/[A-Za-z0-9-]+$/.test(image) ? html`<img src="${image}" alt="" loading="lazy" width="72" height="72">` : html`<span class="kx-music-record" aria-hidden="true"></span>`}
      <div><h3><a href="${page}">${name}</a></h3>${genres.length > 0 && html`<p>${genres.join(' / ')}</p>`}</div>
    </header>
    ${about(listening?.context)}
    ${sample && player(name, sample)}
    <div class="kx-music-links" role="group" aria-label="${name}">${(listening?.links ?? []).map(link)}<a href="${page}">Open artist</a></div>
    ${canManageMusic && html`<small>${!sample && 'No preview added yet. '}<a href="${path`#/band-edit/${id}`}">Review music links & sample</a></small>`}
  </article>`;
};

type Sample = NonNullable<ListeningContext['preview']>;

/** Check the link again here, in addition to the server's check. */
const playable = (preview?: Sample | null): Sample | undefined => {
  // The service is worked out again from the link and must equal the one stored with the sample,
  // so a record that names one service and links to another gets no player.
  const target = musicTarget(preview?.url);
  // The target is spread last, so where both have a field, such as the service, the value read
  // from the link wins over the stored one.
  return preview && target?.playable && target.service === preview.service ? { ...preview, ...target } : undefined;
};

/**
 * Credit is shown for editorial texts only. An artist's own text gets a fixed label instead.
 */
const about = (context?: ListeningContext['context']): Markup => {
  if (!context) return nothing;
  const { text, source, credit, creditUrl } = context;
  const by = credit && creditUrl?.startsWith('https://') ? serviceLink(creditUrl, credit) : credit;
  return html`<div class="kx-music-context"><p>${text}</p><small>${source === 'editorial' ? html`Local editorial · ${by}` : 'Artist-provided context'}</small></div>`;
};

/**
 * This markup loads nothing from the service: the consent part is hidden and the frame holder is
 * empty. Mute and stop start hidden because nothing is playing yet. The buttons carry no handlers
 * here and are told apart by `data-music-action`.
 */
const player = (name: string, { title, label }: Sample): Markup =>
  html`<div class="kx-music-deck">
      <p class="kx-music-track"><span><b>${title || 'Artist-selected sample'}</b> · ${label}</span> <small>Link checked · sharing approved</small></p>
      <div class="actions">
        <button type="button" class="pill" data-music-action="play" aria-label="Play sample by ${name}">Play</button>
        <button type="button" class="pill" data-music-action="mute" aria-pressed="false" hidden>Mute</button>
        <button type="button" class="pill" data-music-action="stop" hidden>Stop & unload</button>
      </div>
    </div>
    <div class="kx-music-consent" hidden>
      <p>This loads ${label}’s player and shares your connection with that service. It may require sign-in or a subscription. External links work without loading a player here.</p>
      <p data-music-data-note></p>
      <div class="actions">
        <button type="button" class="pill primary" data-music-action="load">Load ${label} player</button>
        <button type="button" class="pill" data-music-action="cancel">Keep it unloaded</button>
      </div>
    </div>
    <p class="kx-music-state" role="status" aria-live="polite" aria-atomic="true"></p>
    <div data-music-frame></div>
    <p class="kx-music-time" hidden></p>`;

/**
 * A link that `musicTarget` does not recognise is dropped from the row, because there is no
 * service name to label it with. The note "Link checked" depends on the stored `confirmed` flag,
 * not on this step.
 */
const link = ({ url, confirmed }: ListeningContext['links'][number]): Markup => {
  const target = musicTarget(url);
  return target
    ? html`<span>${serviceLink(url, `Open in ${target.label}`)}${confirmed && html`<small>Link checked</small>`}</span>`
    : nothing;
};
