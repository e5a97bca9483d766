/** A member's own page: their card as others see it, with tools and notes around it that only they see. */

import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { isStaff } from '../../kit/session.ts';
import { empty } from '../../kit/small-markup.ts';
import { badgeCount } from '../../kit/widgets/badges.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import type { PostList } from '../../records/post-records.ts';
import type { Profile, ProfileReview } from '../../records/profile-records.ts';
import type { SavedShows } from '../../records/show-answers.ts';
import { isNightOver } from '../../shows/shared/show-hours.ts';
import { associatedShows, showRows } from '../../shows/shared/show-rows.ts';
import { profileTypeNames } from '../shared/profile-vocabulary.ts';
import { followCount, renewFollows } from './follow-counts.ts';
import { hideOnboarding, isOnboardingHidden, onboardingMarkup } from './getting-started.ts';
import './my-page.css';
// Imported here, so that both screens load at the same time.
import './profile-page.ts';

/**
 * Typed over every status, so a status added to the type does not compile until it has words here.
 */
const reviewStates: Record<ProfileReview['status'], string> = {
  draft: 'not submitted',
  pending: 'in review',
  approved: 'approved',
  rejected: 'changes requested',
  denied: 'denied',
};

/** The state of the review of the member's profile types. */
export const approvalNotice = ({ reviews = [], approvalNoticeSeen }: Profile): Markup => {
  // `every` is true for an empty list, so without this line a member with no reviews would be told
  // that their profile is approved.
  if (!reviews.length) return nothing;
  const rows = html`<ul class="my-reviews">${reviews.map(
    ({ type, status, note }) =>
      html`<li><strong>${profileTypeNames[type]}</strong> <span>${reviewStates[status]}</span>${note && html`<p>${note}</p>`}</li>`,
  )}</ul>`;
  // Only a full set of approvals counts as news, and it disappears once it was seen. A single
  // other status leads to the section below, whatever `approvalNoticeSeen` says.
  if (reviews.every(({ status }) => status === 'approved'))
    return approvalNoticeSeen
      ? nothing
      : html`<details class="panel" data-approval-notice><summary>profile approved</summary>${rows}</details>`;
  // One pending review is enough to change the link: approved with pending gives 'review your
  // submitted page'. Without a pending one, a draft, rejected or denied review gives 'finish +
  // submit your page'.
  const waits = reviews.some(({ status }) => status === 'pending');
  return html`<section class="panel my-notice"><h2>Profile types under review</h2>${rows}
    <p class="muted">This review applies to the profile type listed. You can still use your existing tools.</p>
    <a href="#/edit">${waits ? 'review your submitted page' : 'finish + submit your page'}</a></section>`;
};

/**
 * The order decides. `publicVisible` wins over everything, `public` alone means that approval is
 * still awaited, and only then does the privacy count. Any privacy other than 'private' is
 * described as ghost, also a missing one.
 */
const accessState = ({ publicVisible, public: isPublic, privacy }: Profile): string => {
  if (publicVisible) return 'Public profile';
  if (isPublic) return 'Profile awaiting approval';
  return privacy === 'private' ? 'Private profile · approve new followers' : 'Ghost profile · hidden from search';
};

/**
 * The number of page updates is written even when it is 0, but with the hidden attribute, so the
 * element is on the page in both cases.
 */
const tools = (canActivate: boolean, pageUpdates: number): Markup => html`<div class="my-tools">
  <a class="pill" href="#/edit">Edit my page</a>
  <a class="pill" href="#/my-bands">Shared pages <b class="navigation-count" data-page-updates${pageUpdates ? nothing : html` hidden`}>${pageUpdates}</b></a>
  <details class="account-tools">
    <summary class="pill" data-account-menu>Profile tools</summary>
    <div class="my-tools-menu">
      <a href="#/reviews">your private reviews</a>
      <a href="#/settings">settings</a>
      <a href="#/media">Media library</a>
      <a href="#/journal">Show journal</a>
      <button type="button" class="text-button" data-action="onboarding-show">Show getting started</button>
      <a href="#/cases">private cases & feedback</a>
      <a href="#/decisions">decisions & appeals</a>
      ${
        canActivate &&
        html`<button type="button" class="text-button" data-action="admin-setup"><span>activate administrator</span></button>`
      }
    </div>
  </details>
</div>`;

/**
 * `collected` is the size of the whole book, including stickers that the card does not show. The
 * status element starts empty; it is filled after `mount` has noticed that the fold is open, and
 * its role lets screen readers announce the text when it arrives.
 */
const rewardsPocket = (
  collected: number,
): Markup => html`<details class="account-tools my-rewards" data-profile-rewards>
  <summary><span>view rewards</span></summary>
  <div class="my-tools-menu">
    <a href="#/book/rewards">rewards <span role="status" data-reward-counts></span></a>
    <a href="#/book">sticker book <span>${collected} collected • choose your featured stickers</span></a>
  </div>
</details>`;

interface Additions {
  /** A new member's first choices. Absent once they are made. */
  setup?: Markup;
  /** The request for the scene's catalogue. */
  catalog?: Promise<void>;
}

/**
 * Binds the shell's helpers to the actions of the page. The profile is read from `state.session`
 * at each call and not kept here, so a new drawing picks up what changed in the session. `mount`
 * belongs after `myPage`, once the markup stands in the document.
 */
export const createMyPage = ({ api, render, state, screen, userId }: ScreenHelpers) => {
  // Only a private profile has followers to approve, so the button for requests is left out for
  // the other kinds of privacy.
  const connections = (privacy: Profile['privacy']): Markup => {
    const open = (tab: string, text: Markup) =>
      html`<button type="button" class="text-button" data-action="connections" data-tab="${tab}"><span>${text}</span></button>`;
    return html`<div class="my-connections" role="group" aria-label="Your followers and following">
      ${open('followers', followCount(state, 'followers', 'words'))}
      ${open('following', followCount(state, 'following', 'words'))}
      ${privacy === 'private' && open('requests', html`requests ${followCount(state, 'requests', 'badge')}`)}
    </div>`;
  };

  const savedShows = (events: SavedShows['events']): Markup => {
    // `isNightOver` decides and not the status, so a cancelled show of tonight still stands among
    // the upcoming ones.
    const upcoming = events.filter((show) => !isNightOver(show));
    // `filter` has made a new array, so reversing it in place leaves the answer's own order alone.
    // Upcoming shows keep that order and past ones run the other way.
    const past = events.filter((show) => isNightOver(show)).reverse();
    const rows = (shows: SavedShows['events']) => html`<div>${showRows(state, shows, { compact: true })}</div>`;
    return html`<section class="my-saved">
      <div class="page-head">
        <h2>saved shows</h2>
        <div class="actions">
          <button type="button" class="pill" data-action="export-calendar"><span>export calendar</span></button>
          <a class="pill" href="#/shows"><span>find a show</span></a>
        </div>
      </div>
      <p class="muted">Saved shows don’t include tickets.</p>
      ${upcoming.length ? rows(upcoming) : empty('No Upcoming Saved Shows', 'Save a show from Upcoming Shows to keep it here.')}
      ${past.length > 0 && html`<details><summary>past saved shows / ${past.length}</summary>${rows(past)}</details>`}
    </section>`;
  };

  // Without an available workspace, neither the module nor its data is requested, and the page
  // simply has no such panel.
  const reliability = async (): Promise<Markup> =>
    state.session.workspace?.available
      ? (await import('../../crew/shared/reliability-panel.ts')).loadReliability(api)
      : nothing;

  return {
    // Collects everything first and draws afterwards. The session must already hold a profile: the
    // cast below only satisfies the compiler and does not check it.
    async myPage({ setup = nothing, catalog }: Additions = {}): Promise<Markup> {
      const profile = state.session.profile as Profile;
      // All of these run at the same time, and one failure makes the whole page fail. Only the
      // first three results are used; the look, the catalogue and the follows are awaited for
      // their effects, so `state.following` and the follow counts are read after this point.
      const [{ events }, { posts }, score] = await Promise.all([
        api<SavedShows>('/saves'),
        api<PostList>('/posts?mine=1'),
        reliability(),
        screen('profile').call('loadLook', profile),
        catalog,
        renewFollows({ api, state, userId }),
      ]);
      const { book = [], roles = [], associatedEvents = [], privacy } = profile;
      // The card gets a copy, so the session's profile keeps its plans and all its stickers. With
      // one published sticker out of two, the card holds one while `book.length` below still says
      // 2.
      const card = { ...profile, plans: [], book: book.filter(({ definition }) => definition.published) };
      const { following } = state;
      // The two parts are joined first, so that one emptiness check further down decides whether
      // the setup fold is drawn at all.
      const first = html`${setup}${onboardingMarkup({ profile, saves: events, following, hidden: isOnboardingHidden(userId()) })}`;
      // `owner` adds the rewards pocket to the card and makes the member's name a heading of level
      // 2, because 'Your Profile' below is the title of this page.
      const page = await screen('profile').call('profileMarkup', card, false, {
        owner: true,
        posts: postSection(posts, { owner: true, canPost: profile.canPost ?? false }),
        tools: tools(Boolean(state.session.adminSetupEligible), badgeCount(state.session.pageUpdates)),
        personal: rewardsPocket(book.length),
        social: connections(privacy),
        afterCard: html`${!isEmpty(first) && html`<details class="panel my-setup" open><summary>Set up your K.X. page</summary>${first}</details>`}
          ${score}${savedShows(events)}${associatedEvents.length > 0 && associatedShows(state, 'associated upcoming shows', associatedEvents)}`,
      });
      return html`<div class="my-page"><div class="my-head"><h1>Your Profile</h1><p class="muted">${accessState(profile)}</p></div>
        ${
          roles.includes('discord_mod') &&
          !isStaff(state.session) &&
          html`<p class="muted">Discord mod is a community recognition. Website moderation appears in Admin Desk when you have that access.</p>`
        }
        ${approvalNotice(profile)}${page}</div>`;
    },

    /** Shows the first steps, or hides them on this device. */
    async showFirstSteps(shown: boolean): Promise<void> {
      // The choice is stored before the drawing, because `myPage` reads it while it builds the
      // setup fold. In the other order the old state would be drawn again.
      hideOnboarding(userId(), !shown);
      await render();
      // Looked up after the drawing, since the fold may be a new element. When the steps are
      // hidden there may be none, and then nothing is opened or focused.
      const setup = document.querySelector('.my-setup');
      setup?.setAttribute('open', '');
      setup?.querySelector('summary')?.focus();
    },

    /** The rewards are only counted when somebody opens them. */
    mount(root: HTMLElement): void {
      for (const fold of root.querySelectorAll<HTMLDetailsElement>('.my-rewards')) {
        const look = async () => {
          // The toggle event also comes when the fold closes, and then there is nothing to count.
          if (!fold.open) return;
          fold.lastElementChild?.scrollIntoView({ block: 'nearest' });
          await (await import('./reward-counts.ts')).countRewards({ api, userId }, fold);
        };
        fold.addEventListener('toggle', look);
        // A fold that is already open when the page is mounted may send no further toggle, so it
        // is looked at once right away.
        void look();
      }
    },

    /** The member has seen that their profile types were approved. */
    async approvalSeen(): Promise<void> {
      const { profile } = state.session;
      // Without a profile, or when the notice was seen before, no request is sent, so repeated
      // calls do no harm.
      if (!profile || profile.approvalNoticeSeen) return;
      await api('/profile/approval-seen', 'POST', {});
      // Marked only after the server has accepted it. If the request fails, the error goes to the
      // caller and the notice is still there at the next drawing.
      profile.approvalNoticeSeen = true;
    },
  };
};

export type MyPage = ReturnType<typeof createMyPage>;
