/**
 * The fields of the page editor. Some are on the live card, beside the part they change; the others are in panels
 * below.
 */

import { path } from '../../kit/answers.ts';
import { area, checked, choiceField, input, selectField } from '../../kit/forms/form-controls.ts';
import { photoCreditFields } from '../../kit/forms/photo-credit-fields.ts';
import { formattedField } from '../../kit/forms/rich-text-editor.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { smallPhotoAddress } from '../../kit/widgets/photo-address.ts';
import { editorSections, sharedKindBoxes } from '../../pages/shared/editor-sections.ts';
import type { Privacy } from '../../records/account-records.ts';
import type { Profile, ProfileOptions, ProfileType } from '../../records/profile-records.ts';
import { boroughPanel } from '../boroughs/borough-panel.ts';
import { profilePresetPicker } from '../shared/community-cosmetic-presets.ts';
import {
  connectionPlatforms,
  type LookOption,
  profileBackgrounds,
  profileBannerStyles,
  profileColorLabels,
  profileColors,
  profileFonts,
  profileFrames,
  profileOptionAllowed,
  profilePhotoStyles,
  profileSurfaceColors,
  recognitionName,
} from '../shared/community-customization.ts';
import { profileSections, sectionLayout, shownRoles, trackHost } from '../shared/profile-presentation.ts';
import { type LookField, lookDropdown } from './look-picker.ts';

/**
 * A bare attribute, passed as the last argument of `input`. It only narrows the file picker, so a
 * wrong file can still arrive and the editor has to check the type itself.
 */
const ofPictures = html`accept="${pictures}"`;
/**
 * The browser applies `maxlength` to typing and pasting, not to a value set by a script. The
 * fragment can stand inside a longer one, as in `required ${limit(60)}`.
 */
const limit = (length: number) => html`maxlength="${length}"`;
const address = html`placeholder="https://"`;
/**
 * An HTML parser drops one newline directly after the opening textarea tag. The extra newline is
 * there to be dropped; without it, a value that begins with an empty line would lose that line. An
 * empty list gives an empty box.
 */
const lines = (name: string, label: string, value: readonly string[]): Markup =>
  html`<label>${label}<textarea name="${name}" rows="3">${'\n'}${value.join('\n')}</textarea></label>`;

/**
 * The middle, 50, stands in only for an undefined value. A stored 0 is a real position at the edge
 * and stays 0.
 */
const slider = (name: string, label: string, value = 50): Markup =>
  input(name, label, value, 'range', html`min="0" max="100" step="1"`);

/* ---- On the card ---- */

const looks: Record<LookField, [title: string, options: readonly LookOption[]]> = {
  bannerStyle: ['Banner treatment', profileBannerStyles],
  bannerColor: [profileColorLabels.bannerColor, profileSurfaceColors],
  photoStyle: ['Photo treatment', profilePhotoStyles],
  photoColor: [profileColorLabels.photoColor, profileSurfaceColors],
  font: ['Profile font', profileFonts],
  fontColor: [profileColorLabels.fontColor, profileSurfaceColors],
  background: ['Background', profileBackgrounds],
  backgroundColor: [profileColorLabels.backgroundColor, profileSurfaceColors],
  frame: ['Card frame', profileFrames],
  accent: ['Frame color', profileColors],
};

/**
 * Filters each list by the member's `cosmeticAccess` before drawing it, so a look that was not
 * given never becomes a choice. With `profile:frame:chain`, for instance, the frame menu offers
 * `plain` and `chain`. A field with no stored value passes an empty string as the current choice.
 */
const lookSlot = (profile: Profile, slot: string, label: string, ...fields: LookField[]): Markup =>
  html`<div data-card-controls="${slot}" role="group" aria-label="${label}">${fields.map((field) => {
    const [title, all] = looks[field];
    const allowed = all.filter((option) => profileOptionAllowed(all, option, profile.cosmeticAccess));
    return lookDropdown(field, title, allowed, profile[field] ?? '');
  })}</div>`;

/**
 * The folds share one `name`, so a browser that supports exclusive details closes the open fold
 * when another opens. Fields in a closed fold still belong to the form and are sent with it.
 */
const fold = (title: string, body: Markup): Markup =>
  html`<details class="kx-card-edit-fold" name="profile-card-edit"><summary>${title}</summary><div class="kx-card-popover">${body}</div></details>`;

/**
 * Holds the folds for one part of the card. The name is the hook by which the controls are found,
 * so renaming a slot breaks the selectors that use it.
 */
const slot = (name: string, ...folds: Markup[]): Markup =>
  html`<div class="line-folds" data-card-controls="${name}">${folds}</div>`;
/**
 * Starts empty and is filled while editing. It stands beside the control slots and never around
 * them: replacing its content would otherwise destroy the inputs, with their focus and chosen
 * files.
 */
const live = (part: string): Markup => html`<div data-live-part="${part}"></div>`;

/**
 * A file input cannot be given a value by markup, so the stored banner is represented only by the
 * removal box, which is offered when there is a banner to remove. The two sliders hold the crop
 * position, 0 to 100 on each axis.
 */
const bannerFields = (profile: Profile): Markup =>
  html`${input('bannerFile', 'Banner', '', 'file', ofPictures)}
    ${profile.banner && checked('clearBanner', 'Remove current banner')}
    <fieldset>
      <legend>banner framing</legend>
      <p class="muted">Move the crop without changing your original photo. Only cropped areas have room to move.</p>
      ${slider('bannerX', 'Side to side', profile.bannerX)}
      ${slider('bannerY', 'Up and down', profile.bannerY)}
    </fieldset>`;

/**
 * The removal box and the file field can both be filled in at once. Removal wins then: nothing is
 * uploaded and the photo is saved as an empty string.
 */
const photoFields = (profile: Profile): Markup =>
  html`${input('photoFile', 'Profile photo', '', 'file', ofPictures)}${profile.photo && checked('clearPhoto', 'Remove current profile photo')}`;

/**
 * A test account's username is `readonly`, not `disabled`, because a disabled input would be left
 * out of the form data and the username would be missing on saving. Both names are required, with
 * at most 60 and 24 characters.
 */
const nameFields = (profile: Profile, isTestAccount: boolean): Markup =>
  html`${input('display_name', 'Display name', profile.display_name, 'text', html`required ${limit(60)}`)}${input(
    'username',
    isTestAccount ? 'Username / managed by K.X' : 'Unique username',
    profile.username,
    'text',
    html`required ${limit(24)} ${isTestAccount && html`readonly`}`,
  )}`;

/**
 * The prefix keeps a platform's name from meeting another field of the form: `youtube` becomes
 * `connection_youtube`. Of a platform's hosts, only the first is used, as the example in the
 * placeholder. A profile without connections gives empty fields.
 */
const connectionFields = ({ connections = {} }: Profile): Markup =>
  html`<p class="muted">Add profile links. Connected logos appear beside your username.</p>${connectionPlatforms.map(
    ({ value, label, hosts: [host] }) =>
      input(`connection_${value}`, label, connections[value], 'url', html`placeholder="https://${host}/…"`),
  )}`;

/** The bio field has no maximum length. It shows a count, and a text that is too long is refused on saving. */
const bioFields = (profile: Profile): Markup =>
  html`${formattedField('bio', 'Bio', profile.bio)}
    <small data-profile-bio-count role="status"></small>
    ${area('firstShowMemory', 'First show memory / optional', profile.firstShowMemory, limit(350))}`;

/**
 * The genre boxes are the union of three lists: the artists' genres, the catalogue's own and the
 * member's favourites. The set joins only identical spellings. With `Punk` in the catalogue and
 * `zydeco` only among the favourites, both get a box, and the plain sort puts `Punk` first because
 * capitals come before small letters.
 */
const rotationFields = (profile: Profile, catalog: EditorCatalog): Markup => {
  // Interests that the member named themselves also need a checkbox, or saving would remove them.
  const genres = new Set([
    ...catalog.artists.flatMap(({ genres }) => genres),
    ...catalog.categories.genres,
    ...(profile.favorite_genres ?? []),
  ]);
  return html`${choiceField(
    'favorite_genres',
    'Favorite genres',
    [...genres].sort().map((genre) => ({ value: genre, label: genre })),
    { selected: profile.favorite_genres ?? [] },
  )}${choiceField(
    'favorite_artist_ids',
    'Favorite artists',
    catalog.artists.map(({ id, name }) => ({ value: id, label: name })),
    { selected: profile.favorite_artist_ids ?? [] },
  )}
    ${selectField('featured_artist_id', 'Pin one favorite artist', pinnedChoices(catalog), profile.featured_artist_id)}
    ${input('featured_artist_note', 'Why this artist is in rotation / optional', profile.featured_artist_note, 'text', limit(120))}`;
};

/** First with all artists, so that a choice from a stored draft exists. Later, only favourites are offered. */
export const pinnedChoices = ({ artists }: EditorCatalog, favorites?: readonly string[]): [string, string][] => [
  ['', 'No pinned artist'],
  ...artists
    .filter(({ id }) => !favorites || favorites.includes(id))
    .map(({ id, name }): [string, string] => [id, name]),
];

const linkFields = ({ links = [] }: Profile): Markup =>
  lines(
    'links',
    'Website / social links, one label | https link per line',
    links.map(({ label, url }) => `${label} | ${url}`),
  );

/**
 * Typed as a full record, so a new privacy value does not compile until it has a sentence here.
 */
const audiences: Record<Privacy, string> = {
  public: 'Anyone in Community can open your page.',
  private: 'People can find you. Approved followers can open your page.',
  ghost: 'Hidden from member search. Existing followers still receive your posts.',
};

/**
 * Without a stored privacy the text is that of `ghost`, the most closed choice, so the page is not
 * described as more open than is known. There is no input here: privacy is changed in the
 * settings, and saving has to carry the stored value along.
 */
const visibility = ({ privacy = 'ghost' }: Profile): Markup =>
  html`<p>Control profile access, saved plans, attendance, stickers and activity from <a href="#/settings/visibility">Settings → My visibility</a> and <a href="#/settings/borough">Borough and profile visibility</a></p>
    <p data-profile-audience>${audiences[privacy]}</p>`;

/** The member's page, which is drawn again while they edit. The controls on it stay. */
const card = (profile: Profile, catalog: EditorCatalog, isTestAccount: boolean): Markup => {
  // The picker can return `nothing`. That is checked before the fold is built, since a fold around
  // it would open to an empty popover.
  const presets = profilePresetPicker(profile.cosmeticAccess);
  // Each edit area pairs a live part with the slots that change it. The order of the folds matters
  // in the identity slot, where the tests find the name fields as the second fold. The stickers
  // part has no controls, and the history part sits beside the visibility fold.
  return html`<section class="profile-canvas kx-personal-page kx-profile-edit-card" data-profile-part="look" aria-label="Live profile editor">
    <div class="edit-area">
      ${live('banner')}
      ${slot('banner', fold('Banner image', bannerFields(profile)))}
      ${lookSlot(profile, 'banner-look', 'Banner appearance', 'bannerStyle', 'bannerColor')}
    </div>
    <div class="edit-area">
      ${live('identity')}
      ${slot('identity', fold('Profile photo', photoFields(profile)), fold('Name + username', nameFields(profile, isTestAccount)), fold('Edit connections', connectionFields(profile)))}
      ${lookSlot(profile, 'photo-look', 'Photo appearance', 'photoStyle', 'photoColor')}
      ${lookSlot(profile, 'type-look', 'Text appearance', 'font', 'fontColor')}
    </div>
    <div class="edit-area">
      ${lookSlot(profile, 'background-look', 'Background appearance', 'background', 'backgroundColor')}
      ${lookSlot(profile, 'frame-look', 'Frame appearance', 'frame', 'accent')}
      ${presets !== nothing && slot('look-tools', fold('Theme preset', presets))}
    </div>
    <div class="edit-grid">
      <div class="edit-area">${live('about')}${slot('about', fold('Edit bio', bioFields(profile)))}</div>
      <div class="edit-area">
        ${live('rotation')}
        ${slot('rotation', fold('Edit favorites', rotationFields(profile, catalog)))}
      </div>
      <div class="edit-area edit-links"><h3>Links</h3>${live('links')}${slot('links', fold('Edit links', linkFields(profile)))}</div>
      <div class="edit-area">${live('history')}${slot('privacy', fold('Edit visibility', visibility(profile)))}</div>
      <div class="edit-area">${live('stickers')}</div>
    </div>
  </section>`;
};

/* ---- In the panels ---- */

const panel = (tab: EditorTab, title: string, body: Markup): Markup =>
  html`<section class="panel" data-profile-editor-panel="${tab}"><h2>${title}</h2>${body}</section>`;

/**
 * Draws the member's own details and one box for each role they hold. The empty scene value means
 * that no scene is shown.
 */
const identityPanel = (profile: Profile, scenes: ProfileOptions['scenes']): Markup => {
  const roles = profile.roles ?? [];
  // `shownRoles` decides the ticks from the held roles and the stored choice together. The boxes
  // are drawn from `roles`, so a stored public role that is no longer held gets no box.
  const shown = shownRoles(roles, profile.publicRoles);
  return panel(
    'identity',
    'Your identity',
    html`<p class="muted">Your personal page is separate from a shared band or venue page.</p>${input('pronouns', 'Pronouns / optional', profile.pronouns, 'text', limit(60))}${selectField(
      'profileSceneId',
      'Scene shown on your page',
      [['', 'Do not show a scene'], ...scenes.map(({ id, name }): [string, string] => [id, name])],
      profile.profileSceneId,
    )}${selectField(
      'contactPreference',
      'Contact preference',
      [
        ['links', 'Contact through my links'],
        ['bookings', 'Open to bookings · use my links'],
        ['no_contact', 'Not open to contact requests'],
      ],
      profile.contactPreference,
    )}<fieldset><legend>Public recognition badges</legend>${
      roles.length
        ? html`<p class="muted">Choose which badges appear on your public profile.</p>${roles.map(
            (role) =>
              html`<label class="checkbox-line"><input type="checkbox" name="publicRoles" value="${role}" ${shown.includes(role) && html`checked`}>${recognitionName(role)}</label>`,
          )}`
        : html`<p class="muted">No optional recognition badges yet.</p>`
    }</fieldset>`,
  );
};

/**
 * The artist credit is not marked as required here, because it only becomes so once a background
 * file is chosen; the editor sets that itself. The contrast line is empty until the editor writes
 * to it. The reset button has `type="button"`, without which it would submit the form.
 */
const stylePanel = (profile: Profile): Markup =>
  panel(
    'style',
    'Style & artwork',
    html`<p class="muted">Existing K.X house styles. Uploaded artwork keeps the credit u supply.</p>
      ${input('backgroundFile', 'Upload background artwork / JPEG, PNG or WebP under 12 MB', '', 'file', ofPictures)}
      ${checked('clearBackground', 'Remove uploaded background')}
      ${input('backgroundCredit', 'Background artist credit', profile.backgroundCredit, 'text', limit(120))}
      ${input('backgroundCreditUrl', 'Artist credit link / optional', profile.backgroundCreditUrl, 'url', address)}
      ${slider('backgroundX', 'Background crop · horizontal', profile.backgroundX)}
      ${slider('backgroundY', 'Background crop · vertical', profile.backgroundY)}
      ${selectField(
        'profileMotion',
        'Profile motion',
        [
          ['system', 'Follow device preference'],
          ['reduced', 'Reduce profile motion'],
        ],
        profile.profileMotion,
      )}
      <p data-profile-contrast role="status"></p>
      <div class="actions"><button type="button" class="pill" data-profile-reset>Reset style only</button></div>
      <p class="muted">Reset keeps your biography, links, photos, uploaded background and section choices.</p>`,
  );

/**
 * Draws the sections in their stored order, with hidden ones in their place so that they can be
 * ticked again.
 */
const sectionsPanel = (profile: Profile): Markup => {
  const { order, hidden } = sectionLayout(profile.sections);
  const rows = order.map((key) => {
    const label = profileSections.find((section) => section.key === key)?.label ?? key;
    // The record lists what is hidden, while the box means visible, so the tick is the reverse:
    // with `hidden` equal to `['plans']`, only the plans box is empty.
    const tick = !hidden.includes(key) && html`checked`;
    return html`<li data-profile-section="${key}">
      <label class="checkbox-line"><input type="checkbox" name="sectionVisible" value="${key}" ${tick}>${label}</label>
      <button type="button" class="pill" data-section-move="up" aria-label="Move ${label} up">↑</button>
      <button type="button" class="pill" data-section-move="down" aria-label="Move ${label} down">↓</button>
    </li>`;
  });
  // Form data holds only the ticked boxes, so a hidden section would lose its position. The full
  // order therefore travels as JSON in a field of its own. That is a text input with the `hidden`
  // attribute: its `defaultValue` keeps the first order when a script sets `value`, whereas on
  // `type="hidden"` setting the value changes both.
  return panel(
    'sections',
    'Your sections',
    html`<p class="muted">Move sections up or down; uncheck one to hide it on your page. Your saved data stays intact. Audience rules in <a href="#/settings/visibility">My visibility</a> still apply.</p>
      <input type="text" name="sectionOrder" value="${JSON.stringify(order)}" hidden>
      <ol class="profile-section-order">${rows}</ol>
      ${input('songUrl', 'Profile song / optional Spotify track link', profile.songUrl, 'url', html`placeholder="https://${trackHost}/track/…"`)}
      <p class="muted">Shown in In rotation. The player loads only after a visitor chooses; no autoplay.</p>`,
  );
};

/**
 * The boxes share the name `types`, so the form gives a list of the ticked ones. The Fan box in
 * the panel below has no name and is disabled, so it sends nothing, and saving has to add `fan`
 * itself.
 */
const typeBox = (type: ProfileType, label: string, { types = [] }: Profile): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="types" value="${type}" ${types.includes(type) && html`checked`}>${label}</label>`;

/**
 * Belongs to the identity tab too, which therefore shows several panels. The `return` value in the
 * first link is percent-encoded, because a second bare `#` and `/` would be hard to tell from the
 * route around it.
 */
const basicsPanel = (profile: Profile, requests: ProfileOptions['requests']): Markup =>
  panel(
    'identity',
    'Profile types + page access',
    html`<a class="pill" href="${path`#/directory/edit/person/${profile.id}`}?return=%23%2Fedit">Work & directory settings / optional</a>
      <p class="muted">Every person is a Fan. Bands / artists and venues have shared pages run by approved people. <a href="#/my-bands">Your shared pages</a></p>
      <fieldset>
        <legend>Profile types / choose all that apply</legend>
        <label class="checkbox-line"><input type="checkbox" checked disabled>Fan / automatic</label>${typeBox('vendor', 'Vendor', profile)}${typeBox('photographer', 'Photographer', profile)}
      </fieldset>
      ${sharedKindBoxes(profile, requests)}`,
  );

/** Disabled and hidden while the member does not have this type. */
const rolePanel = (role: ProfileType, title: string, { types = [] }: Profile, body: Markup): Markup =>
  html`<fieldset class="panel" data-profile-editor-panel="identity" data-profile-role="${role}" ${!types.includes(role) && html`hidden disabled`}><legend>${title}</legend>${body}</fieldset>`;

/**
 * While the fieldset is disabled, its fields are neither validated nor part of the form data, so
 * saving cannot take their absence for emptied values. Categories are shown joined by commas,
 * `Print, Tape`, and have to be split again on saving.
 */
const vendorPanel = (profile: Profile): Markup =>
  rolePanel(
    'vendor',
    'vendor',
    profile,
    html`${formattedField('business', 'Business description', profile.business, limit(1000))}
      ${input('categories', 'Product / service categories, separated by commas', (profile.categories ?? []).join(', '))}
      ${lines('shop_links', 'Shop links / one https link per line', profile.shop_links ?? [])}`,
  );

/**
 * The photo credits below are a second panel with the same role. Ticking or clearing Photographer
 * must switch both, so a lookup by `data-profile-role` has to expect more than one element.
 */
const photographerPanel = (profile: Profile): Markup =>
  rolePanel(
    'photographer',
    'photographer',
    profile,
    html`${lines('portfolio_links', 'External portfolio links / one https link per line', profile.portfolio_links ?? [])}
      ${lines('booking_links', 'Contact / booking links / one https link per line', profile.booking_links ?? [])}
      <p class="muted">Photographer portfolios are separate from community posts. Bands and venues can use these contact links to request portfolio coverage.</p>`,
  );

/**
 * The name is a parameter because a form can hold several captions, one for each photo. A photo
 * without a caption gives an empty box.
 */
export const caption = (name: string, value = ''): Markup =>
  area(name, 'Personal caption / optional', value, html`maxlength="600"`);

/**
 * Every photo repeats the same fields, so the photo's id is added to each name; otherwise the
 * values of different photos would fall under one name. `options` is spread after `suffix`, but
 * its type has only the catalogue and the photographers, so it does not replace the suffix.
 */
const creditsPanel = (state: State, profile: Profile, options: CreditOptions): Markup =>
  rolePanel(
    'photographer',
    'your photo credits',
    profile,
    html`${(profile.portfolio ?? []).map(
      (photo) =>
        html`<div class="profile-photo-credits">
          <img src="${smallPhotoAddress(photo)}" alt="${photo.alt}" width="100" loading="lazy">
          ${photoCreditFields(state, photo, { suffix: `_${photo.id}`, ...options })}
          ${caption(`caption_${photo.id}`, photo.caption)}
          <button type="button" class="text-button" data-action="remove-portfolio" data-id="${photo.id}"><span>remove from profile</span></button>
        </div>`,
    )}
      <p class="muted">Credit the band, venue and photographer.</p>`,
  );

/* ---- The form ---- */

export type EditorTab = 'identity' | 'style' | 'sections';
/**
 * Taken from the options' own type, so the two cannot drift apart.
 */
type EditorCatalog = NonNullable<ProfileOptions['editorCatalog']>;
/**
 * Picks the two settings from the third parameter of `photoCreditFields`. If that function renames
 * one of them, this line stops compiling.
 */
export type CreditOptions = Pick<NonNullable<Parameters<typeof photoCreditFields>[2]>, 'catalog' | 'photographers'>;

/**
 * The order of the keys is the order of the tab buttons, since `Object.entries` keeps it.
 */
const tabs: Record<EditorTab, string> = { identity: 'Identity', style: 'Style', sections: 'Sections' };

/**
 * Prefers the catalogue that came with the editor's options, then the one the site already has.
 * The last resort is empty but complete, so the fields that map over artists and genres can be
 * drawn before either is loaded.
 */
export const editorCatalog = ({ profileOptions, catalogue }: State): EditorCatalog =>
  profileOptions?.editorCatalog ?? catalogue ?? { artists: [], venues: [], categories: { genres: [], services: [] } };

/**
 * Falls back to the photographers of the credits only when the options are absent. An empty list
 * in the options counts as an answer and is kept.
 */
export const creditOptions = (state: State): CreditOptions => ({
  catalog: editorCatalog(state),
  photographers: state.profileOptions?.photographers ?? state.photoCredits.photographers,
});

/**
 * Both panels get the same `requests`, so they agree on what has been asked for. Before the
 * options are loaded this is an empty list.
 */
const pagePanels = (state: State, profile: Profile): Markup => {
  const requests = state.profileOptions?.requests ?? [];
  return html`${basicsPanel(profile, requests)}${editorSections(profile, requests, editorCatalog(state))}`;
};

/**
 * Returns the content of the form, not the form element. All tabs are drawn at once, so fields in
 * a tab that is not open are still part of what is saved. The error line has to stay a direct
 * child of the form, because a panel can have an error line of its own. Only Save changes lacks
 * `type="button"`, which makes it the submit button; the approval button works through its action
 * instead.
 */
export const profileFields = (state: State, profile: Profile): Markup =>
  html`<div class="page-tabs" role="tablist" aria-label="Edit my page">${Object.entries(tabs).map(
    ([tab, label]) =>
      html`<button type="button" role="tab" id="profile-tab-${tab}" data-profile-tab="${tab}" aria-controls="profile-editor-workspace">${label}</button>`,
  )}</div>
    <div id="profile-editor-workspace" class="profile-editor-work" role="tabpanel">
      ${card(profile, editorCatalog(state), state.session.user?.testAccount === true)}
      <div class="profile-editor-panels">
        ${identityPanel(profile, state.profileOptions?.scenes ?? [])}
        ${boroughPanel}
        ${stylePanel(profile)}
        ${sectionsPanel(profile)}
        ${pagePanels(state, profile)}
      </div>
      ${vendorPanel(profile)}
      ${photographerPanel(profile)}
      ${creditsPanel(state, profile, creditOptions(state))}
    </div>
    <p class="form-error" role="alert"></p>
    <p class="muted" data-review-explanation>Photographer profiles need administrator approval. Shared band and venue access is reviewed separately. Once a type is approved, u can keep editing your profile. Only a new, unapproved profile type needs another review.</p>
    <div class="kx-profile-save profile-edit-savebar">
      <button type="button" class="pill" data-profile-cancel>Cancel</button>
      <button type="button" class="pill" data-profile-undo-all disabled>Undo</button>
      <span data-draft-status role="status"></span>
      <button class="pill primary" data-profile-save>Save changes</button>
      <button type="button" class="pill" data-action="submit-profile-review" data-profile-save data-review-submit><span>save + submit for approval</span></button>
    </div>`;
