/** A dialog with everything that the feed says about one show. */
import './show-dialog.css';
import { fill, html, type Markup } from '../kit/markup.ts';
import { clockText } from '../kit/time/clock-display.ts';
import type { PublicShow } from '../records/show-records.ts';
import { communityAdmission, otherZoneLabel } from '../shows/shared/event-admission.ts';
import { guestShowActions, mountGuestShowActions } from '../shows/shared/guest-show-actions.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatusMarkup } from '../shows/shared/public-show-status.ts';
import { listedDay } from '../shows/shared/show-utils.ts';
import { featuredClip } from './feature-slider.ts';
import { part } from './landing.ts';
import { deviceSaveButton } from './landing-plans.ts';
import { showVideos } from './show-media.ts';
import { admissionLink, showPage } from './show-row.ts';

/**
 * The dialog element is reused for each show, so its listeners are added once. Otherwise every
 * opening would add another set.
 */
let bound = false;

/**
 * Draws the show into the shared dialog, opens it and then hands over to the film controller. That
 * order matters, as the controller looks for the film in the new content and checks whether the
 * dialog is open.
 */
export const showDialog = (show: PublicShow): void => {
  const dialog = part<HTMLDialogElement>('show-dialog');
  if (!bound) {
    bound = true;
    mountGuestShowActions(dialog);
    // The clips are looked up at closing time, so this one listener also covers content that was
    // drawn later.
    dialog.addEventListener('close', () => {
      for (const clip of dialog.querySelectorAll<HTMLVideoElement>('.featured-clip')) clip.pause();
    });
  }
  fill(part('dialog-content'), content(show));
  // Another show may be drawn while the dialog is already open; then only its content changes.
  if (!dialog.open) dialog.showModal();
  // The reused element may still be scrolled from the show before, and a closed dialog has no box
  // to scroll, so this follows the opening.
  dialog.scrollTop = 0;
  showVideos().startDialog();
};

/**
 * Pairs of label and value in the order of display. Those with an empty value are dropped at the
 * end, but the ages always have a line.
 */
const facts = (show: PublicShow): [string, string][] => {
  const doors = show.doorsTime || show.doors;
  // The general `time` is listed only if there is neither a show time nor a doors time, so that it
  // does not compete with the exact ones.
  const all: [string, string][] = [
    ['DATE', listedDay(show.date, 'Friday, March 5, 2027')],
    ['VENUE', publicVenue(show)],
    ['SHOW', clockText(show.showTime)],
    ['DOORS', clockText(doors)],
    ['LISTED TIME', show.showTime || doors ? '' : clockText(show.time)],
    ['LOCAL TIME', otherZoneLabel(show)],
    ['AGES', show.age || 'Unconfirmed'],
    ['PRICE', communityAdmission(show).price.label],
  ];
  return all.filter(([, value]) => value);
};

const content = (show: PublicShow): Markup => {
  const { id, title, subtitle, description, homepageFeature } = show;
  const admission = communityAdmission(show);
  // Titles count from one, so the second clip of a show is called "video 2".
  const clips = (homepageFeature?.videos ?? []).map((film, index) => featuredClip(film, `${title} video ${index + 1}`));
  // The description takes the place of the subtitle; the two do not appear together.
  return html`
    <p class="eyebrow">Morvane.Nightfold presents</p>
    <h2 id="dialog-title">${title}</h2>
    <section class="dialog-facts" aria-label="Before u go"><h3>before u go</h3>${facts(show).map(([label, value]) => html`<p><b>${label}</b> <span>${value}</span></p>`)}</section>
    ${(description || subtitle) && html`<p class="dialog-description">${description || subtitle}</p>`}
    ${publicShowStatusMarkup(show)}
    ${ownVideo(show)}
    ${clips.length > 0 && html`<div class="dialog-clips">${clips}</div>`}
    ${flyerLink(show)}
    <p class="admission-note"><b>${admission.label}</b> · ${admission.message}</p>
    <div class="actions">${admissionLink(show, admission, 'show_details', 'pill primary')}${deviceSaveButton(id, { title })}<a class="pill" href="${showPage(id)}">Show page</a></div>
    ${guestShowActions(show)}`;
};

/**
 * The class names tie this to `startDialog`, which finds the film by its class and reveals the
 * hidden error line when loading fails.
 */
const ownVideo = ({ title, video }: PublicShow): Markup | undefined =>
  video &&
  html`<video class="dialog-show-video" src="${video.src}" poster="${video.poster}" width="${video.width}" height="${video.height}" autoplay muted playsinline controls preload="metadata" aria-label="${title} video"><a href="${video.src}">Watch the video.</a></video>
    <p class="show-video-error" role="alert" hidden>Video didn't load. <a href="${video.src}">Open the video here.</a></p>`;

const flyerLink = ({ title, flyer, flyerCredit }: PublicShow): Markup | undefined => {
  if (!flyer) return undefined;
  // The name in `flyerCredit` wins over the credit stored with the flyer. With neither, the link
  // text ends after "flyer".
  const credit = flyerCredit?.name || flyer.credit;
  return html`<a class="dialog-flyer" href="${flyer.src}" target="_blank" rel="noopener" aria-label="Open full-size flyer for ${title} (opens in a new tab)"><img src="${flyer.src}" alt="${flyer.alt}" width="${flyer.width}" height="${flyer.height}" decoding="async"><span>View full-size flyer${credit && `\u00A0· ${credit}`}</span></a>`;
};
