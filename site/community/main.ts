/** Opens the member page: lays the house together, learns who is signed in and draws the first page. */

import { isCrewHQ } from '../crew/shared/crew-routes.ts';
import { messageOf } from '../kit/answers.ts';
import { deferredPage } from '../kit/deferred.ts';
import { watchTyping } from '../kit/forms/typing.ts';
import { fill, html, type Markup } from '../kit/markup.ts';
import { trackDialogPosition, trackPageControls } from '../kit/page/page-position.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import { empty } from '../kit/small-markup.ts';
import { localToday } from '../kit/time/scene-clock.ts';
import { findRoute, sharedPage, takeApart } from './addresses.ts';
import { createCommunityNavigation } from './community-navigation.ts';
import { loadCommunityStyles, offerSheets } from './community-route-assets.ts';
import { createDialog } from './dialog.ts';
import { installDispatch } from './dispatch.ts';
import { openFrameRoom } from './frame-room.ts';
import { createHashChange } from './hash-change.ts';
import { layHouse } from './house.ts';
import { styleCrewPages } from './kx-page-style.ts';
import { createLiveCounts } from './live-counts.ts';
import { createLiveStatus } from './live-status.ts';
import { mountNavigationGuard } from './navigation-guard.ts';
import { createPageFrame } from './page-frame.ts';
import { bindCommunityKeyboard } from './phone-typing.ts';
import { rooms } from './rooms.ts';
import { createRouter } from './router.ts';
import { createApi } from './server-calls.ts';
import { createSessionKeeper, createState } from './session-keeper.ts';
import { createSignOut } from './sign-out.ts';
import { createToast } from './toast.ts';

const element = (id: string) => document.getElementById(id) as HTMLElement;
const main = element('community-main');
const tabs = element('community-nav');
const dialog = element('community-dialog') as HTMLDialogElement;

const shared = sharedPage();
if (shared) history.replaceState(history.state, '', location.pathname + location.search + shared);

const state = createState();
const navigation = createCommunityNavigation(main, tabs);
const toast = createToast(element('toast'));

const api = createApi({
  state,
  pause: () => live.beginUpdate(),
  answered(route, answer) {
    if ('pendingApprovals' in answer || 'workspace' in answer || 'unreadFollowPosts' in answer)
      counts.updateLiveStatus(answer);
    house.moment('answered', { route, answer });
  },
});
const live = createLiveStatus({
  api,
  getSession: () => state.s,
  onUpdate: (result) => counts.updateLiveStatus(result),
});
const keeper = createSessionKeeper({
  state,
  api,
  live,
  opensLight: (hash) => findRoute(house.rows.routes, takeApart(hash).segments, () => true)?.catalogue === 'none',
  replaced(about) {
    navigation.setActor(about.session.user?.id ?? '');
    house.moment('session', about);
    router.prefetch();
    // The first date that a browser works out takes it long: it does so while the page's records are on their way.
    setTimeout(localToday);
  },
});
const counts = createLiveCounts({
  state,
  syncShell: () => frame.syncCommunityShell(),
  moment: (result) => house.moment('status', result),
});
const frame = createPageFrame({
  state,
  currentTab: navigation.currentTab,
  communityReturn: () => hashChange.communityReturn(),
  feedBadge: counts.updateFeedBadge,
});
const modal = createDialog({
  dialog,
  filled: () => house.moment('dialog', dialog),
  closed: () => house.moment('dialogClosed', dialog),
});

const shell: ScreenHelpers = {
  state,
  api,
  toast,
  modal,
  dialog,
  signOut: () => signOut(),
  render: (options) => router.render(options),
  refresh: keeper.refresh,
  loadCatalog: keeper.needCatalog,
  discoveryRequest: keeper.discoveryRequest,
  auth: (mode) => house.moment('signIn', mode),
  screen: (name) => house.screen(name),
  go(hash) {
    if (location.hash === hash) void router.render();
    else location.hash = hash;
  },
  async hasPage(hash) {
    const { page, segments } = takeApart(hash);
    await openRooms(page);
    return findRoute(house.rows.routes, segments, () => true) !== undefined;
  },
  readdress(hash, push) {
    navigation.readdress(hash, push);
    router.readdress(hash);
  },
  admitted: () => isAdmitted(state.s),
  userId: () => state.s.user?.id ?? '',
  updateLiveStatus: counts.updateLiveStatus,
  async staffFrame(section, body) {
    const [framed] = house.moment('staffPage', { section, body });
    return ((await framed) as Markup | undefined) ?? body;
  },
};

const house = layHouse([...rooms, openFrameRoom({ navigation, keeper, frame })].map((open) => open(shell)));

const crewWing = deferredPage(async () => {
  const { crewPageStyle, crewRooms } = await import('./crew-rooms.ts');
  styleCrewPages(crewPageStyle);
  const opened = crewRooms.map((open) => open(shell));
  house.join(opened);
  offerSheets(opened.flatMap(({ sheets = [] }) => sheets));
  for (const step of opened.flatMap(({ steps = [] }) => steps)) if (step.at === 'start') step.run(undefined);
});
const openRooms = async (page: string): Promise<void> => {
  if (isCrewHQ(page)) await crewWing.ready();
};

const router = createRouter({
  state,
  main,
  tabs,
  house,
  navigation,
  openRooms,
  header: frame.header,
  toast,
  refresh: keeper.refresh,
  communityReturn: () => hashChange.communityReturn(),
  catalog: { need: keeper.needCatalog, renew: keeper.renewCatalog, isLight: keeper.isLight },
});

watchTyping();
// The guard hears every move before anybody else does.
const mayLeave = mountNavigationGuard(() => house.rows.guarded);
const signOut = createSignOut({ house, main, keeper, mayLeave, header: frame.header });
const hashChange = createHashChange({ main, house, navigation, router });
offerSheets(house.rows.sheets);
void loadCommunityStyles(location.hash);
trackPageControls(main);
trackPageControls(dialog);
trackDialogPosition();
house.moment('start', undefined);
installDispatch(house, toast);
// Code that comes late may not come at all; the browser would only name its address.
addEventListener('vite:preloadError', ({ payload }) => {
  payload.message = 'This could not be loaded. Try again.';
});
bindCommunityKeyboard();
history.scrollRestoration = 'manual';

const openFirstPage = async (): Promise<void> => {
  if (/^#\/(?:invite\/|unlock$)/.test(location.hash)) router.replaceAddress('#/me', true);
  await keeper.refresh({ initialRoute: location.hash });
  const notice = element('local-notice');
  notice.hidden = !state.s.local;
  notice.textContent =
    'Local preview. Accounts and uploads stay on this computer. Email, ticket-provider and Discord connections are not live.';
  const query = new URLSearchParams(location.search);
  for (const step of house.steps('opened')) await step.run({ query });
  // Wherever the reader turned before we knew them, this is the page they get.
  hashChange.listen();
  await hashChange.arrive();
};

const start = (): Promise<void> =>
  openFirstPage().catch((failure) => {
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
    // Another page asks the server again.
    addEventListener('hashchange', start, { once: true });
  });

// Nothing waits for the first page here: the screens it loads build on this file, and would wait for each other.
void start();
