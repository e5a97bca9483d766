/**
 * Draws the page of the present address. Every call makes the ones before it stale: whatever they
 * still wait for, they end without a word and touch nothing.
 */
import { isRefusal, retryMessage, statusOf } from '../kit/answers.ts';
import { hasTyping, keepRefusals, keepTyping } from '../kit/forms/typing.ts';
import { fill, html, type Markup } from '../kit/markup.ts';
import {
  capturePagePosition,
  focusNearby,
  type PagePosition,
  restorePagePosition,
  samePageView,
} from '../kit/page/page-position.ts';
import { readAddress } from '../kit/places.ts';
import { calendarReturn, pathOf } from '../kit/return-links.ts';
import type { Gate, RenderOptions, Route, Screens, State, Visit } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import { findRoute, moved, sharedPage, takeApart } from './addresses.ts';
import type { CommunityNavigation } from './community-navigation.ts';
import { loadCommunityStyles } from './community-route-assets.ts';
import { finishPage, workspacePageTitle } from './kx-page-style.ts';
import type { LateRooms } from './late-rooms.ts';
import { retainSectionNavigation } from './related-destinations.ts';
import type { RoomRegistry } from './room-registry.ts';
import { notFound, routeNotice } from './route-notice.ts';
import { loadWorkspaceRoute, mountShowReturn } from './show-workspace.ts';

interface RouterOptions {
  state: State;
  main: HTMLElement;
  tabs: HTMLElement;
  registry: RoomRegistry;
  navigation: CommunityNavigation;
  late: Pick<LateRooms, 'forPage' | 'forMoment'>;
  header(): void;
  toast(message: string): void;
  communityReturn(): string;
  /** Asks again who is signed in. */
  refresh(): Promise<void>;
  /** Reads the session anew, and has the page drawn again where it says something else. */
  checkSession(): Promise<void>;
  /** The catalogue of the present session. */
  catalog: { need(): Promise<void>; renew(): Promise<void>; isLight(): boolean };
}

interface Placing {
  page?: string | undefined;
  quiet?: boolean | undefined;
  redraws: boolean;
  /** A gate stands in the page's place. */
  gated?: boolean | undefined;
}

/** Ends a drawing that nobody waits for any more. */
const stale = Symbol('stale');
/** Ends a drawing whose address moved; the new address is drawn instead. */
const redirected = Symbol('redirected');

/** Pages that answer within this time replace the old page directly; for slower ones a skeleton stands in. */
const patience = 80;

export const createRouter = (routerOptions: RouterOptions) => {
  const { state, main, registry, navigation } = routerOptions;
  const committed = { hash: '', actor: undefined as string | undefined };

  const actorNow = () => state.session.user?.id ?? '';

  const replaceAddress = (hash: string, forget = false): void =>
    history.replaceState(forget ? null : history.state, '', location.pathname + location.search + hash);

  /** Once another page is shown, the address no longer names the show it was opened for. */
  const leaveSharedAddress = (): void => {
    const shared = sharedPage();
    if (shared && pathOf(location.hash) !== shared)
      history.replaceState(history.state, '', `/community/${location.search}${location.hash}`);
  };

  const followMoves = (): void => {
    for (const { to, forgets } of moved) {
      const next = to(location.hash, state.session);
      if (next && next !== location.hash) replaceAddress(next, forgets);
    }
  };

  const isForPresentReader = ({ for: readers = 'members' }: Route): boolean => {
    const admitted = isAdmitted(state.session);
    return { members: admitted, everyone: true, guests: !admitted, 'signed-in': Boolean(state.session.user) }[readers];
  };

  const fetchScreen = (name: keyof Screens): void =>
    void registry
      .screen(name)
      .ready()
      .catch(() => {});

  let placed = '';
  const place = (visit: Visit, markup: Markup, how: Placing): void => {
    const { page = visit.page, quiet, redraws, gated } = how;
    const typing = redraws ? keepTyping(main, placed === `${markup}` || undefined) : undefined;
    const tellAgain = redraws ? keepRefusals(main) : undefined;
    placed = `${markup}`;
    const position: PagePosition | undefined = redraws
      ? capturePagePosition(main, { anchor: committed.hash === visit.hash })
      : undefined;
    const nearby = position ? position.headings : main.dataset.page && 1;
    registry.runSteps('leaving', { root: main });
    for (const screen of registry.screens()) screen.stop();
    main.setAttribute('aria-busy', 'false');
    main.dataset.page = page;
    main.dataset.workspaceActor = visit.actor;
    fill(main, markup);
    if (!gated) registry.runSteps('framing', { root: main, visit });
    committed.hash = visit.hash;
    committed.actor = visit.actor;
    typing?.restore(main);
    tellAgain?.(main);
    for (const screen of registry.screens()) screen.mount(main);
    registry.runStepsInBackground('drawn', { root: main, visit });
    // Fields that the page's behaviour made only now get their typing back as well.
    typing?.restore(main);
    mountShowReturn(main, visit, navigation);
    if (!quiet) {
      retainSectionNavigation(main, routerOptions.tabs);
      finishPage(main, page === visit.page ? visit : { page, segments: [page] });
    }
    restorePagePosition(main, position);
    if (nearby && document.activeElement === document.body) focusNearby(main, nearby);
  };

  /** The drawing that began last. */
  let newest: Promise<boolean | undefined> | undefined;
  const render = (options?: RenderOptions): Promise<boolean | undefined> => {
    newest = drawPage(options);
    return newest;
  };

  const drawPage = async (options: RenderOptions = {}): Promise<boolean | undefined> => {
    leaveSharedAddress();
    const revision = ++state.renderRevision;
    followMoves();
    routerOptions.header();
    const { hash } = location;
    const actor = actorNow();
    const redraws = committed.actor === actor && samePageView(committed.hash, hash);
    const isStale = () => revision !== state.renderRevision || actorNow() !== actor;

    const address = takeApart(hash);
    const visit = {
      ...address,
      params: {} as unknown,
      hash,
      // Pages of Crew HQ have a name once its rooms are open.
      get title() {
        return workspacePageTitle(address);
      },
      actor,
      options,
      async fresh(work) {
        try {
          const result = await work;
          if (isStale()) throw stale;
          return result;
        } catch (failure) {
          throw isStale() ? stale : failure;
        }
      },
      redirect(next) {
        // Only the page that is still wanted may change the address.
        if (isStale()) throw stale;
        replaceAddress(next, true);
        throw redirected;
      },
    } satisfies Visit;

    // The old page stays while a redraw, another tab or a quick answer is on its way.
    main.setAttribute('aria-busy', 'true');
    const staysInView = redraws || main.querySelector(`.page-tabs > a:focus[href="${CSS.escape(hash)}"]`);
    const skeleton = staysInView
      ? undefined
      : setTimeout(() => {
          if (isStale() || registry.runSteps('waiting', { root: main, visit }).includes(true)) return;
          committed.hash = '';
          loadWorkspaceRoute(main, visit);
          scrollTo({ top: 0, behavior: 'instant' });
        }, patience);

    /** A page that is only drawn again stays as it is when that fails. */
    const staysOnError = options.again === 'read' && redraws;
    /** After a write the page stays, unless the write has taken the page or the right to it away. */
    const outlives = (failure: unknown) => options.again === 'saved' && redraws && !isRefusal(failure);

    const stopAt = async (gate: Gate): Promise<Markup | undefined> => {
      try {
        return await visit.fresh(gate.ask(visit));
      } catch (failure) {
        // Whoever was signed out is no longer the one to ask.
        if (failure === stale || failure === redirected || outlives(failure) || statusOf(failure) === 401)
          throw failure;
        return gate.failed(failure, visit);
      }
    };

    const compose = (route: Route): Promise<Markup> => {
      let page = (async () => route.draw(visit))();
      for (const step of registry.steps('composing'))
        page = (step.run({ visit, page }) as Promise<Markup> | undefined) ?? page;
      return page;
    };

    const draw = async (): Promise<boolean> => {
      await visit.fresh(routerOptions.late.forPage(hash));
      const styles = loadCommunityStyles(hash);
      const route = findRoute(
        registry.rows.routes,
        visit.segments,
        (row) => isForPresentReader(row) && (row.when?.(visit) ?? true),
      );
      if (route) visit.params = readAddress(route.path, visit.segments)?.places ?? {};
      if (route?.screen) fetchScreen(route.screen);
      const show = async (markup: Markup, page?: string, gated?: boolean) => {
        await visit.fresh(styles);
        clearTimeout(skeleton);
        place(visit, markup, { page, quiet: route?.quiet, redraws, gated });
        return true;
      };
      if ((route?.for ?? 'members') === 'members') {
        for (const gate of registry.rows.gates) {
          const markup = await stopAt(gate);
          if (markup) return show(markup, gate.page, true);
        }
        const wanted = route?.catalogue ?? 'held';
        if (wanted !== 'none' && routerOptions.catalog.isLight()) await visit.fresh(routerOptions.catalog.need());
        else if (wanted === 'new') await visit.fresh(routerOptions.catalog.renew());
      }
      if (!route) return show(notFound());
      try {
        const markup = await visit.fresh(compose(route));
        // A public page has a way back of its own.
        const wayBack = (isAdmitted(state.session) || calendarReturn(hash)) && navigation.breadcrumb();
        return await show(html`${wayBack}${markup}`, route.page);
      } catch (failure) {
        const stays = outlives(failure) || (staysOnError && !isRefusal(failure));
        if (failure === stale || failure === redirected || !route.failed || stays) throw failure;
        return show(await visit.fresh(route.failed(failure, visit)), route.page);
      }
    };

    try {
      return await draw();
    } catch (failure) {
      clearTimeout(skeleton);
      if (failure === redirected) return render(options);
      if (failure === stale || isStale()) return undefined;
      // A redraw that fails does not take what people have typed with it.
      const typed = redraws && [...main.querySelectorAll('form')].some(hasTyping);
      if (staysOnError || typed || outlives(failure)) {
        main.setAttribute('aria-busy', 'false');
        if (options.again !== 'saved') routerOptions.toast(retryMessage(failure));
        return false;
      }
      if (statusOf(failure) === 403) await routerOptions.checkSession();
      if (statusOf(failure) === 401 && actor) await routerOptions.refresh().catch(() => {});
      if (isRefusal(failure)) {
        if (revision !== state.renderRevision) return undefined;
        // The session ended elsewhere, as in another window: the page is drawn for whoever is there now.
        if (actorNow() !== actor) return render(options);
      }
      if (statusOf(failure) === 404) {
        await routerOptions.late.forMoment('missing').catch(() => {});
        if (isStale()) return undefined;
        for (const answer of registry.runSteps('missing', visit)) {
          const next = await answer;
          if (isStale()) return undefined;
          if (typeof next !== 'string' || !next) continue;
          replaceAddress(next);
          return render(options);
        }
      }
      const ways = {
        session: state.session,
        communityReturn: routerOptions.communityReturn(),
        hasParent: navigation.hasParent,
      };
      place(visit, routeNotice(visit, failure, ways), { redraws });
      return false;
    }
  };

  return {
    render,
    /** Draws the page and waits until it stands, also when a write or a poll has it drawn anew meanwhile. */
    async arrive(): Promise<void> {
      let awaited = render();
      while ((await awaited) === undefined && newest && newest !== awaited) awaited = newest;
    },
    committedRoute: () => committed.hash,
    /** The page that stands goes by another address from now on. */
    readdress(hash: string): void {
      if (committed.hash) committed.hash = hash;
    },
    replaceAddress,
    followMoves,
    /** Fetches the code of the page to come while the catalogue is still on its way. */
    prefetch(): void {
      const route = findRoute(registry.rows.routes, takeApart(location.hash).segments, isForPresentReader);
      if (route?.screen) fetchScreen(route.screen);
    },
  };
};
