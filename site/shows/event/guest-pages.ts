/** Loads the pages that visitors may read, and explains why one cannot be shown. */
import { path, statusOf } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { closedPage } from '../../kit/small-markup.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import type { GuestSceneView, GuestShowView, PageKind, ScenePack, ScenePackList } from '../../records/show-answers.ts';
import { mountGuestShowActions } from '../shared/guest-show-actions.ts';
import { guestScenePage, publicShowPage, scenePackPage } from './public-show-page.ts';

/**
 * Derived from the factory, so a method added to the returned object reaches the `Screens` type in
 * the room without a second declaration.
 */
export type GuestPages = ReturnType<typeof createGuestPages>;

/** A link to the current page would do nothing, so a button draws the page again. */
const wayOn = (href: string, words: string): Markup =>
  html`<a class="pill" href="${href}" ${href === location.hash && html`data-action="page-retry"`}>${words}</a>`;

const tryAgain = html`<button type="button" class="pill" data-action="page-retry">Try again</button>`;

const signIn = html`<button type="button" class="pill" data-action="signin">Sign in</button>`;

/**
 * The actions are mounted on the document when the screen is created, not at each draw. The
 * returned methods share `answered`, which turns a failed request into an explanatory page, so a
 * caller gets markup in both cases.
 */
export const createGuestPages = ({ admitted, api, state, userId }: ScreenHelpers) => {
  mountGuestShowActions(document);

  /** The page for an answer, or the explanation in its place. */
  const answered = async <View>(
    route: string,
    draw: (view: View) => Markup,
    failed: (isGone: boolean) => Markup,
  ): Promise<Markup> => {
    // Only the request stands inside the `try`. An error thrown while drawing passes on to the
    // caller instead of being shown as a page that could not be loaded.
    let view: View;
    try {
      view = await api<View>(route);
    } catch (failure) {
      // Status 404 means that the page is gone or closed to this reader; every other failure gets
      // the wording that suggests trying again.
      return failed(statusOf(failure) === 404);
    }
    return draw(view);
  };

  return {
    // Somebody with a user id is not offered a sign-in, neither on the page nor in the
    // explanation, even if they are not admitted yet. A 404 leads on to other shows, since asking
    // again is unlikely to help.
    show: (id: string): Promise<Markup> =>
      answered<GuestShowView>(
        path`/entry/shows/${id}`,
        (view) => publicShowPage(view, { canSignIn: !userId() }),
        (isGone) =>
          isGone
            ? closedPage(
                'Show unavailable',
                'This link may be out of date or the show may require Community access.',
                html`${wayOn('/#shows', 'Find another show')}${!userId() && signIn}`,
              )
            : closedPage('Couldn’t load this show', 'Try loading this show again.', tryAgain),
      ),

    scenePage: (kind: PageKind, id: string): Promise<Markup> =>
      answered<GuestSceneView>(path`/entry/scene/${kind}/${id}`, guestScenePage, (isGone) =>
        closedPage(
          'Scene page unavailable',
          isGone ? 'This page may require Community access.' : 'Try loading this page again.',
          wayOn('/#shows', 'Browse public shows'),
        ),
      ),

    // Without an id this asks for the list. Here `actor` depends on admission and not on `userId`,
    // so a member who still waits gets no follow buttons.
    packs: (id?: string): Promise<Markup> =>
      answered<ScenePack | ScenePackList>(
        id ? path`/entry/scene-packs/${id}` : '/entry/scene-packs',
        (view) => scenePackPage(view, { follow: (kind, id) => followButton(state, kind, id), actor: admitted() }),
        (isGone) =>
          closedPage(
            'Scene pack unavailable',
            isGone ? 'This selection may have been withdrawn.' : 'Try opening the selection again.',
            wayOn('#/scene-packs', 'Browse scene packs'),
          ),
      ),
  };
};
