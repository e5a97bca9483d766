/**
 * Draws the page of the current address. Each call cancels the ones before it: when their data arrives, they end
 * silently and change nothing.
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
  /** Loads the session again. */
  refresh(): Promise<void>;
  /** Loads the session again, and draws the page again if it has changed. */
  checkSession(): Promise<void>;
  /** The catalogue for the current session. */
  catalog: { need(): Promise<void>; renew(): Promise<void>; isLight(): boolean };
}

interface Placing {
  page?: string | undefined;
  quiet?: boolean | undefined;
  redraws: boolean;
  /** The page shows a gate. */
  gated?: boolean | undefined;
}

/** Thrown to end a drawing that was replaced by a newer one. */
const stale = Symbol('stale');
/** Thrown to end a drawing that was redirected. The new address is drawn next. */
const redirected = Symbol('redirected');

/** How many milliseconds a page may take before a skeleton is shown. Faster pages replace the old page directly. */
const patience = 80;

export const createRouter = (routerOptions: RouterOptions) => {
  const { state, main, registry, navigation } = routerOptions;
  const committed = { hash: '', actor: undefined as string | undefined };

  const actorNow = () => state.session.user?.id ?? '';

  const replaceAddress = (hash: string, forget = false): void =>
    history.replaceState(forget ? null : history.state, '', location.pathname + location.search + hash);

  /** When another page is shown, the shareable address of the show is replaced by the usual one. */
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
    // Fields that were only added just now also get their typing back.
    typing?.restore(main);
    mountShowReturn(main, visit, navigation);
    if (!quiet) {
      retainSectionNavigation(main, routerOptions.tabs);
      finishPage(main, page === visit.page ? visit : { page, segments: [page] });
    }
    restorePagePosition(main, position);
    if (nearby && document.activeElement === document.body) focusNearby(main, nearby);
  };

  /** The drawing that was started last. */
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
      // A getter, as the titles of Crew HQ are only known when its rooms are open.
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
        // A drawing that was replaced must not change the address.
        if (isStale()) throw stale;
        replaceAddress(next, true);
        throw redirected;
      },
    } satisfies Visit;

    // The old page stays until the new one is ready if it is only drawn again, if a tab was pressed, or if the answer
    // is quick.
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

    /** A page that is only drawn again stays as it is if that fails. */
    const staysOnError = options.again === 'read' && redraws;
    /** After a write, the page stays if it cannot be drawn again, unless the member has lost access to it. */
    const outlives = (failure: unknown) => options.again === 'saved' && redraws && !isRefusal(failure);

    const stopAt = async (gate: Gate): Promise<Markup | undefined> => {
      try {
        return await visit.fresh(gate.ask(visit));
      } catch (failure) {
        // A 401 means that the member is signed out, which is handled below.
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
        // Public pages have their own link back for visitors.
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
      // If drawing the page again fails, it stays when somebody has typed something on it.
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
        // The session has ended in another window, so the page is drawn for whoever is signed in now.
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
    /**
     * Draws the page and waits until it is on the screen, even if a write or a poll starts another drawing meanwhile.
     */
    async arrive(): Promise<void> {
      let awaited = render();
      while ((await awaited) === undefined && newest && newest !== awaited) awaited = newest;
    },
    committedRoute: () => committed.hash,
    /** Changes the address of the current page without drawing it again. */
    readdress(hash: string): void {
      if (committed.hash) committed.hash = hash;
    },
    replaceAddress,
    followMoves,
    /** Loads the code of the next page while the catalogue is still loading. */
    prefetch(): void {
      const route = findRoute(registry.rows.routes, takeApart(location.hash).segments, isForPresentReader);
      if (route?.screen) fetchScreen(route.screen);
    },
  };
};
