/** Starts the member page: sets up the rooms, loads the session and draws the first page. */

import { openEntryRoom } from '../account/entry/entry-room.ts';
import { messageOf } from '../kit/answers.ts';
import { openFields } from '../kit/forms/field-rows.ts';
import { watchTyping } from '../kit/forms/typing.ts';
import { fill, html, type Markup } from '../kit/markup.ts';
import { trackPageControls } from '../kit/page/page-position.ts';
import type { Route, ScreenHelpers } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import { empty } from '../kit/small-markup.ts';
import type { Session } from '../records/session-records.ts';
import { findRoute, sharedPage, takeApart } from './addresses.ts';
import { createCommunityNavigation } from './community-navigation.ts';
import { loadCommunityStyles } from './community-route-assets.ts';
import { createDialog } from './dialog.ts';
import { installDispatch } from './dispatch.ts';
import { openFrameRoom } from './frame-room.ts';
import { createHashChange } from './hash-change.ts';
import { endHeadStart } from './head-start.ts';
import { createLateRooms } from './late-rooms.ts';
import { createLiveCounts } from './live-counts.ts';
import { createLiveStatus } from './live-status.ts';
import { mountNavigationGuard } from './navigation-guard.ts';
import { createPageFrame } from './page-frame.ts';
import { createRoomRegistry } from './room-registry.ts';
import { rooms } from './rooms.ts';
import { createRouter } from './router.ts';
import { createApi } from './server-calls.ts';
import { createSessionKeeper, createState } from './session-keeper.ts';
import { startAnew } from './start-anew.ts';
import { createToast } from './toast.ts';

const element = (id: string) => document.getElementById(id) as HTMLElement;
const main = element('community-main');
const tabs = element('community-nav');
const dialog = element('community-dialog') as HTMLDialogElement;

const shared = sharedPage();
// Replaces the address without a new history entry and without a `hashchange`, before anything
// below reads `location.hash`.
if (shared) history.replaceState(history.state, '', location.pathname + location.search + shared);

const state = createState();
const navigation = createCommunityNavigation(main, tabs);
const toast = createToast(element('toast'));

/**
 * The parts from here on need each other in a circle: `live` is built with `api`, and `api` pauses
 * `live`. Arrow functions break the circle, as they look up `live`, `counts`, `registry` or
 * `router` only when called. None of them may be called before the module has run past the
 * declaration it uses, so keep the wrappers when reordering.
 */
const api = createApi({
  state,
  pause: () => live.beginUpdate(),
  // Counts go into the session first, so that the steps for `answered` read the new ones.
  answered(route, answer) {
    if ('pendingApprovals' in answer || 'workspace' in answer || 'unreadFollowPosts' in answer)
      counts.updateLiveStatus(answer);
    registry.runStepsInBackground('answered', { route, answer });
  },
  checkSession: () => checkSession(),
});
const live = createLiveStatus({
  api,
  getSession: () => state.session,
  onUpdate: (result) => counts.updateLiveStatus(result),
});
/** Tells other tabs the id of a member who has signed in, or an empty text when somebody has signed out. */
const otherTabs = new BroadcastChannel('kx-member');
const keeper = createSessionKeeper({
  state,
  api,
  live,
  // An address without a route gives `false` here, and only a failure to load its room gives
  // `true`.
  opensLight: (hash) =>
    routeAt(hash).then(
      (route) => route?.catalogue === 'none',
      // The page tries to load its room again, and shows the error.
      () => true,
    ),
  replaced(about) {
    const { user } = about.session;
    // Only a sign-in is told here; the empty text for a sign-out is sent by `tell` below.
    if (about.newActor && user) otherTabs.postMessage(user.id);
    navigation.setActor(user?.id ?? '');
    registry.runStepsInBackground('session', about);
    router.prefetch();
  },
});
const counts = createLiveCounts({
  state,
  syncShell: () => frame.syncCommunityShell(),
  runSteps: (result) => registry.runSteps('status', result),
});
const frame = createPageFrame({
  state,
  currentTab: navigation.currentTab,
  communityReturn: () => hashChange.communityReturn(),
  feedBadge: counts.updateFeedBadge,
});
const modal = createDialog({
  dialog,
  filled: (one) => registry.runStepsInBackground('dialog', one),
  closed: (one) => registry.runStepsInBackground('dialogClosed', one),
});

const shell: ScreenHelpers = {
  state,
  api,
  toast,
  modal,
  dialog,
  signOut: async () =>
    (await import('./sign-out.ts')).createSignOut({
      registry,
      late,
      keeper,
      mayLeave,
      tell: () => otherTabs.postMessage(''),
    })(),
  render: (options) => router.render(options),
  refresh: keeper.refresh,
  loadCatalog: keeper.needCatalog,
  discoveryRequest: keeper.discoveryRequest,
  auth: (mode) => registry.runStepsInBackground('signIn', mode),
  screen: (name) => registry.screen(name),
  go(hash) {
    // Setting the hash that is already there fires no `hashchange`, so the page is drawn directly.
    if (location.hash === hash) void router.render();
    else location.hash = hash;
  },
  readdress(hash, push) {
    navigation.readdress(hash, push);
    router.readdress(hash);
  },
  admitted: () => isAdmitted(state.session),
  userId: () => state.session.user?.id ?? '',
  updateLiveStatus: counts.updateLiveStatus,
  async staffFrame(section, body) {
    // Rooms that frame staff pages may still be closed, and a closed room has no steps in the
    // registry. Only the result of the first step is used; without one, or when it gives nothing,
    // the body is returned unframed.
    await late.forMoment('staffPage');
    const [framed] = registry.runSteps('staffPage', { section, body });
    return ((await framed) as Markup | undefined) ?? body;
  },
};

/**
 * The registry starts empty because rooms are opened with `shell`, and `shell` itself uses the
 * registry.
 */
const registry = createRoomRegistry([], {
  openScreen: (name): Promise<unknown> => late.forScreen(name),
  failed: (failure) => toast(messageOf(failure)),
});
// `late` does not exist yet while these three open. They may keep `shell` for later, but calling
// `staffFrame` right away would fail.
for (const open of [openFrameRoom({ navigation, keeper, frame }), openFields, openEntryRoom])
  registry.join(open(shell));
const late = createLateRooms(rooms, registry, shell);

/** The route of an address, whoever may see it. */
const routeAt = async (hash: string): Promise<Route | undefined> => {
  // `findRoute` sees only routes that are in the registry, so the rooms of the address must have
  // joined before it looks.
  await late.forPage(hash);
  return findRoute(registry.rows.routes, takeApart(hash).segments, () => true);
};

const router = createRouter({
  state,
  main,
  tabs,
  registry,
  navigation,
  late,
  header: frame.header,
  toast,
  refresh: keeper.refresh,
  checkSession: async () => void (await checkSession()),
  communityReturn: () => hashChange.communityReturn(),
  catalog: { need: keeper.needCatalog, renew: keeper.renewCatalog, isLight: keeper.isLight },
});

/**
 * Any failure, of loading the code or of the check itself, ends as `undefined`, so event listeners
 * can call this without handling errors.
 */
const checkSession = (): Promise<Session | undefined> =>
  import('./session-check.ts')
    .then((code) => code.checkSession({ state, refresh: keeper.refresh, render: () => router.render() }))
    .catch(() => undefined);

watchTyping();
// The guard must be the first to hear of every move.
const mayLeave = mountNavigationGuard(() => registry.rows.guarded);
const hashChange = createHashChange({ main, registry, navigation, router, member: shell.userId });
trackPageControls(main);
trackPageControls(dialog);
// Reaches the rooms that have joined so far. A late room gets its own `start` when it opens.
registry.runStepsInBackground('start', undefined);
installDispatch(registry, { render: router.render, toast }, { late });
history.scrollRestoration = 'manual';

const openFirstPage = async (): Promise<void> => {
  // `#/invite/abc` and `#/unlock` become `#/me`, but `#/unlock/abc` does not match. This comes
  // before the address is read, so that the rooms and the session are loaded for the new one.
  if (/^#\/(?:invite\/|unlock$)/.test(location.hash)) router.replaceAddress('#/me', true);
  const { hash } = location;
  // The rooms and style sheets of the first page load at the same time as the session.
  const firstRooms = late.forPage(hash).then(
    () => void loadCommunityStyles(hash),
    () => {},
  );
  await keeper.refresh({ initialRoute: hash });
  element('local-notice').hidden = !state.session.local;
  const query = new URLSearchParams(location.search);
  // Waits for the rooms but not for their style sheets. A room that failed to load does not stop
  // the start here; drawing the page asks for it again.
  await firstRooms;
  // These steps run one after the other, before any move is listened to. One that fails leads to
  // the error page in `start`.
  for (const step of registry.steps('opened')) await step.run({ query });
  // The address may have changed while the session was loading. The current one is drawn.
  hashChange.listen();
  document.addEventListener('visibilitychange', () => document.hidden || checkSession());
  addEventListener('online', checkSession);
  otherTabs.addEventListener('message', ({ data: member }) => {
    // An empty text means a sign-out, which matters only to a tab that has a member. An id matters
    // only when it differs: a tab of member `a` ignores `a`, and checks its session on `b`.
    if (!member && keeper.member()) void startAnew();
    else if (member && member !== state.session.user?.id) void checkSession();
  });
  await hashChange.arrive();
};

const start = (): Promise<void> =>
  openFirstPage()
    .finally(endHeadStart)
    .catch((failure) => {
      main.setAttribute('aria-busy', 'false');
      fill(
        main,
        empty(
          'Community Unavailable',
          `Accounts need the community server to be running. ${messageOf(failure)}`,
          html`<div class="actions"><a class="pill primary" href="/">Public shows</a></div>`,
        ),
      );
      frame.header();
      // Nobody knows who is reading, so the sections are shown. Each of them asks the server again.
      document.body.classList.remove('community-gated');
      // When the session could not be loaded, `hashChange` is not listening yet and a new address
      // would draw nothing. The next change therefore runs the whole start again. `once` removes
      // the listener, so repeated failures do not pile up retries.
      addEventListener('hashchange', start, { once: true });
      return import('./without-server.ts').then(({ helpWithoutServer }) =>
        helpWithoutServer(main.querySelector('.actions')),
      );
    })
    .then(() => import('./after-start.ts'))
    .then(
      ({ awaitSignedOut }) => awaitSignedOut(shell),
      () => {},
    );

// Not awaited: the screens of the first page import this file, so each would wait for the other.
void start();
