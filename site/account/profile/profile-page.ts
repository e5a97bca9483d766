/**
 * A member's personal page: one card in the look they chose, with who they are and their sections in their own order.
 */

import { path, withoutNull } from '../../kit/answers.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { avatar, reaction } from '../../kit/small-markup.ts';
import { privateProfileMark, recognizedName } from '../../kit/widgets/community-identity.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import { photoActions } from '../../posts/shared/photo-actions.ts';
import type { PostList } from '../../records/post-records.ts';
import type { ConnectedPerson, Profile, ProfileType } from '../../records/profile-records.ts';
import { lookAttributes } from '../shared/look-attributes.ts';
import { loadLook } from '../shared/look-sheets.ts';
import { croppedPicture } from '../shared/profile-canvas.ts';
import { sectionLayout, shownRoles } from '../shared/profile-presentation.ts';
import { connectionPlatforms, recognitionName } from '../shared/profile-vocabulary.ts';
import {
  loadProfileSong,
  noName,
  scrollPortfolio,
  setupPortfolioRails,
  unloadProfileSongs,
  watchProfileMedia,
} from './profile-media.ts';
import { drawSection, extraLinks } from './profile-sections.ts';
import './profile-page.css';

/**
 * Parts that the caller has already drawn, each of them optional. The member's own page sends
 * `owner`, `tools`, `personal` and `social`, while `page` sends `follow` for somebody else's; both
 * send `posts` and `afterCard`.
 */
export interface ProfilePageOptions {
  /** The reader is the owner of the page. */
  owner?: boolean;
  /** At the top of the card. */
  tools?: Markup;
  /** Beside the number of shows they went to. */
  follow?: Markup;
  /** After the follow button, for owners only. */
  personal?: Markup;
  /** After both of them. */
  social?: Markup;
  /** At the end of the creative section. */
  posts?: Markup;
  /**
   * Drawn behind the card's section and not in it, so it stands outside the element that carries
   * the look.
   */
  afterCard?: Markup;
}

const typeNames: Record<ProfileType, string> = {
  fan: 'Fan',
  artist: 'Band member / artist',
  venue: 'Venue team',
  vendor: 'Vendor',
  photographer: 'Photographer',
};

/* ---- The look ---- */

const artCredit = ({ backgroundPhotoUrl, backgroundCredit, backgroundCreditUrl }: Profile): Markup => {
  // A credit needs both a photo and a name. The address alone does not decide: one that is not
  // https leaves the credit without a link.
  if (!backgroundPhotoUrl || !backgroundCredit) return nothing;
  return html`<p class="profile-art-credit">Background by ${outsideLink(backgroundCreditUrl, backgroundCredit)}</p>`;
};

/* ---- Name and photo ---- */

const connections = ({ connections = {} }: Profile): Markup => {
  // Filtered before drawing, so that a member whose addresses all fail gets no empty navigation.
  // With 'javascript:alert(1)' for Instagram and an https address for YouTube, only YouTube
  // remains. The icons have an empty alt text, so each link takes its name from the aria-label.
  const linked = connectionPlatforms.filter(({ value }) => httpsAddress(connections[value]));
  return linked.length
    ? html`<nav class="profile-connections" aria-label="Connections">${linked.map(({ value, label, icon }) =>
        outsideLink(
          connections[value],
          html`<img src="${icon}" alt="" width="20" height="20">`,
          '',
          html`aria-label="${label}"`,
        ),
      )}</nav>`
    : nothing;
};

/**
 * A stated preference wins over the links: somebody with 'no_contact' is shown as not open to
 * requests even with links on the page. Links only matter when neither preference applies, and an
 * empty string means that the line is left out.
 */
const contactLine = (profile: Profile): string => {
  if (profile.contactPreference === 'no_contact') return 'Not open to contact requests';
  if (profile.contactPreference === 'bookings') return 'Open to bookings';
  const hasLinks = profile.links?.length || extraLinks(profile).length || Object.keys(profile.connections ?? {}).length;
  return hasLinks ? 'Contact through my links' : '';
};

/** The name is a heading of level 2 when the page around the card has a title of its own. */
const identity = (profile: Profile, roles: readonly string[], level: 1 | 2): Markup => {
  // `||` and not `??`, because an empty name has to become the placeholder as well.
  const name = profile.display_name || noName;
  // Either part may be missing; filtering first keeps a lone dot from standing beside the other.
  const place = [profile.scene?.name, profile.publicBorough].filter(Boolean).join(' · ');
  const contact = contactLine(profile);
  // A name of 24 characters keeps the normal size, and one of 25 gets the class.
  const size = name.length > 24 && html`class="long-name"`;
  return html`<div class="profile-identity">
    ${avatar(profile)}
    <div class="profile-name">
      ${privateProfileMark(profile)}
      <h${level} ${size}>${recognizedName({ ...profile, roles }, name)}</h${level}>
      <div class="profile-handle"><span>@${profile.username || '[username]'}</span>${connections(profile)}</div>
      ${profile.pronouns && html`<p>${profile.pronouns}</p>`}
      ${place && html`<p>${place}</p>`}
      ${contact && html`<p>${contact}</p>`}
    </div>
  </div>`;
};

/**
 * Hidden attendance is replaced by a word and a missing total counts as 0. `personal` is checked
 * against `owner` here, so handing it in for a visitor shows nothing.
 */
const stats = (profile: Profile, { follow, social, personal, owner }: ProfilePageOptions): Markup =>
  html`<div class="profile-stats">
    <p class="attendance-marker"><strong>${profile.attendanceHidden ? 'private' : Number(profile.attendanceTotal ?? 0)}</strong> attendance</p>
    ${follow}${owner && personal}${social}
  </div>`;

const badges = (profile: Profile, roles: readonly string[]): Markup => {
  // Awarded roles that are not among the shown ones. They are only named in the staff note, which
  // needs both the administrator's view and a `publicRoles` choice; if nothing is left over, the
  // note says 'none'.
  const hidden = (profile.roles ?? []).filter((role) => !roles.includes(role));
  return html`<div class="chips">
      ${roles.map((role) => html`<span class="chip recognition-pin ${role === 'crew_lead' ? 'crew-lead' : 'gold'}">${recognitionName(role)}</span>`)}
      ${(profile.types ?? []).map((type) => html`<span class="chip">${typeNames[type] ?? type}</span>`)}
    </div>
    ${profile.adminPresentationView && profile.publicRoles && html`<p class="profile-note">Other awarded roles · staff only: ${hidden.map(recognitionName).join(', ') || 'none'}</p>`}`;
};

const connectionLists = ({ connectionLists: lists }: Profile): Markup => {
  // Missing lists remove the whole block, while empty lists still draw both folds.
  if (!lists) return nothing;
  const list = (title: string, people: readonly ConnectedPerson[]) =>
    html`<details>
      <summary>${title}</summary>
      <ul class="profile-shows">
        ${people.map((person) => html`<li><a href="${person.href}">${person.display_name} · @${person.username}</a></li>`)}
      </ul>
    </details>`;
  return html`<div class="profile-block profile-follows"><h2>connections</h2>${list('followers', lists.followers)}${list('following', lists.following)}</div>`;
};

/* ---- The page ---- */

export type ProfileUI = ReturnType<typeof createProfileUI>;

/**
 * Builds the functions of the personal page around the shell's helpers. `profileMarkup` only draws
 * from what it is given and from `state`, while `preview` and `page` load what is needed first and
 * then call it. Create it once for a document, because each call registers another listener for
 * broken pictures.
 */
export const createProfileUI = ({
  state,
  api,
  userId,
  screen,
}: Pick<ScreenHelpers, 'state' | 'api' | 'userId' | 'screen'>) => {
  watchProfileMedia();

  const sections = (profile: Profile, preview: boolean, { owner = false, posts = nothing }: ProfilePageOptions) => {
    // A preview prefers the editor's catalogue and falls back to the scene's when that is not
    // loaded. With neither, the sections get an empty list of artists.
    const catalog = (preview && state.profileOptions?.editorCatalog) || state.catalogue;
    const { order, hidden } = sectionLayout(profile.sections);
    return order.map((key) => {
      const isHidden = hidden.includes(key);
      // Hidden sections are drawn too, because only the finished markup tells whether there is
      // anything to show to an administrator.
      const section = drawSection[key](profile, {
        preview,
        owner,
        posts,
        // Binds `state` here, so that the functions that draw sections need not know about it.
        photoActions: (photo) => photoActions(state, photo),
        artists: catalog?.artists ?? [],
      });
      // An empty section gets no frame for anybody. A hidden one with content is dropped as well,
      // unless the profile came with the administrator's view, and then it carries the note below.
      if (isEmpty(section) || (isHidden && !profile.adminPresentationView)) return nothing;
      return html`<section class="profile-module" data-profile-module="${key}">${isHidden && html`<p class="profile-note">Hidden on public profile · staff view</p>`}${section}</section>`;
    });
  };

  /** In a preview, nothing on the page can be pressed. */
  const profileMarkup = (profile: Profile, preview = false, options: ProfilePageOptions = {}): Markup => {
    // Worked out once and handed to both the name and the badges, so that the two agree on which
    // roles are shown.
    const roles = shownRoles(profile.roles, profile.publicRoles);
    return html`<section class="profile-canvas kx-personal-page ${profile.background || 'plain'}-bg" ${lookAttributes(profile)}>
        ${
          profile.backgroundPhotoUrl &&
          croppedPicture(
            profile.backgroundPhotoUrl,
            profile.backgroundX,
            profile.backgroundY,
            html`class="profile-wallpaper"`,
          )
        }${options.tools}
        <div class="profile-cover">${profile.bannerUrl && croppedPicture(profile.bannerUrl, profile.bannerX, profile.bannerY)}</div>
        <div class="profile-showcase">${identity(profile, roles, preview || options.owner ? 2 : 1)}${stats(profile, options)}</div>
        <div class="profile-inner">
          <div class="profile-facts">${badges(profile, roles)}${!preview && reaction('profile', profile.id)}${connectionLists(profile)}</div>
          <div class="profile-module-grid">${sections(profile, preview, options)}</div>
          ${artCredit(profile)}
        </div>
      </section>
      ${options.afterCard}`;
  };

  /* Parts that few pages have are only loaded for these. */
  const reliability = async ({ username }: Profile): Promise<Markup> =>
    isAdministrator(state.session)
      ? (await import('../../crew/shared/reliability-panel.ts')).loadReliability(api, username)
      : nothing;
  const shows = async ({ associatedEvents = [] }: Profile): Promise<Markup> =>
    associatedEvents.length
      ? (await import('../../shows/shared/show-rows.ts')).associatedShows(
          state,
          'associated upcoming events',
          associatedEvents,
        )
      : nothing;

  return {
    profileMarkup,
    loadProfileSong,
    unloadProfileSongs,
    scrollPortfolio,
    setupPortfolioRails,
    /** Call it early, so that the look loads at the same time as other things. */
    loadLook,
    /** A member's page in their look, without anything that can be pressed. */
    async preview(profile: Profile): Promise<Markup> {
      // Awaited before drawing, so that the markup is not handed over ahead of its look.
      await loadLook(profile);
      return profileMarkup(profile, true);
    },
    /** A member's page as others see it. For the member themselves, it is the page with the tools. */
    async page({ params: { member }, fresh }: Visit<{ member: string }>): Promise<Markup> {
      const view = isAdministrator(state.session) ? '?adminView=1' : '';
      // Helpers in this document rely on defaults such as `connections = {}`, which step in for
      // undefined but not for null.
      const profile = withoutNull(await fresh(api<Profile>(path`/profiles/${member}` + view)));
      // Set before the early returns, so it holds the profile in all three outcomes.
      state.viewedProfile = profile;
      // Compared by id, since the address holds whatever `member` was given. The other screen does
      // its own loading, so none of the requests below are made.
      if (profile.id === userId()) return screen('myPage').call('myPage');
      const follow = followButton(state, 'profile', profile.id, 'primary');
      // A locked profile ends here, before its posts or look are requested. Only the photo, the
      // names and the follow button are shown.
      if (profile.locked)
        return html`<section class="panel locked-profile">
          ${avatar(profile)}
          <h1>${profile.display_name}</h1>
          <p>@${profile.username}</p>
          <p>This profile is private. Request to follow to see their page.</p>
          ${follow}
        </section>`;
      // The follows are stored with their kind in front, as in 'profile:u1'. A ghost offers no
      // follow button to strangers, but somebody who already follows them keeps it.
      const isHiding = profile.privacy === 'ghost' && !state.following.has(`profile:${profile.id}`);
      // All four run together and one failure fails the page. The result of the look is not
      // needed, only that it has loaded. The posts are asked for by the username in the answer,
      // and by the address only if that is missing.
      const [{ posts }, score, coming] = await fresh(
        Promise.all([
          api<PostList>(path`/posts?author=${profile.username ?? member}`),
          reliability(profile),
          shows(profile),
          loadLook(profile),
        ]),
      );
      // Without `owner` and outside a preview, the member's name becomes the page's heading of
      // level 1.
      return profileMarkup(profile, false, {
        follow: isHiding ? nothing : follow,
        posts: postSection(posts),
        afterCard: html`${score}${coming}
          <div class="actions"><button type="button" class="text-button" data-action="feedback" data-kind="report" data-id="profile:${profile.id}"><span>report profile</span></button></div>`,
      });
    },
  };
};
