/** The screen of all flyer pages: loads their data. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { liveDesk } from '../../operations/shared/live-desk.ts';
import { taskSeen } from '../../production/shared/task-seen.ts';
import type {
  ClaimQuote,
  FlyerAnswer,
  FlyerCommission,
  FlyerListView,
  FlyerOptions,
  FlyerRow,
  OpenBoardView,
  OpenFlyerCard,
  PriorClaimView,
  Sparse,
} from '../../records/flyer-records.ts';
import { artworkFiles } from './artwork-files.ts';
import type { ClaimView } from './board-pages.ts';
import { base } from './flyer-words.ts';
import { wholeCommission, wholeRow } from './whole-commission.ts';
import './flyers.css';

/**
 * The board pages are needed from several places. The module is evaluated once however often it is
 * imported, so repeated calls are cheap.
 */
const boardPages = () => import('./board-pages.ts');

/**
 * Two desks share one shell. List, creation and commission pages go through desk, while the board,
 * claim and attempt pages go through board. The forms need to know this split, because they read
 * the view on screen from the desk that drew it.
 */
export const createFlyerUI = (shell: ScreenHelpers) => {
  const { api } = shell;
  const deskOf = (title: string, root: string, marks: Markup) =>
    liveDesk(shell, {
      title,
      root,
      back: { href: '#/work/home', label: 'My work' },
      hooks: {
        root: marks,
        live: html`data-flyer-live`,
        retry: html`data-flyer-retry`,
        success: html`data-flyer-success`,
      },
      texts: {
        newer: 'This commission changed. Your input is retained. ',
        take: 'Review latest version',
        down: (message) => `Updates unavailable. Your input stays here. ${message}`,
        ended: 'This commission is not available to your account.',
      },
    });
  const desk = deskOf('My flyers', 'data-flyers', html`data-flyers`);
  const board = deskOf('Open commissions', 'data-open-flyers', html`data-open-flyers`);
  // One instance serves the mounted page, openFile and the forms, so they work on the same state.
  const files = artworkFiles(api);
  /** Binds the page that was loaded last, once it is in the document. */
  let bind: ((section: HTMLElement) => unknown) | undefined;

  const list = async (visit: Visit): Promise<Markup> => {
    // The list has nothing to bind. Without this reset, the function left by the page before it
    // would run on the list when it is mounted.
    bind = undefined;
    const { listPage } = await visit.fresh(import('./list-page.ts'));
    return desk.page(visit, {
      async load() {
        // Rows arrive sparse, so wholeRow completes each one before drawing and listPage can rely
        // on full rows.
        const view = await api<FlyerListView<Sparse<FlyerRow>>>(withQuery(base, visit.query));
        return { ...view, items: view.items.map(wholeRow) };
      },
      draw: (view) => listPage(view, visit.hash),
    });
  };

  const creation = async (visit: Visit, isOpen: boolean): Promise<Markup> => {
    const { creationPage, followShow } = await visit.fresh(import('./terms-editor.ts'));
    // The view is read when the page is mounted and not when this function is made, because the
    // options are only loaded afterwards. Without a view nothing is bound.
    bind = (section) => desk.view() && followShow(section, desk.view());
    return desk.page(visit, {
      load: () => api<FlyerOptions>(`${base}/options`),
      draw: (options) => creationPage(options, isOpen, visit.hash, visit.actor),
    });
  };

  const commission = async (visit: Visit<{ commission: string }>): Promise<Markup> => {
    const id = visit.params.commission;
    const { commissionPage, tabOf } = await visit.fresh(import('./commission-page.ts'));
    // Filled in by beside and read by draw, which cannot wait for an import itself. Both are
    // shared by all loads of this visit, so beside has to be done before draw runs for the same
    // view.
    let past: Awaited<ReturnType<typeof boardPages>>;
    let tab: Value;
    // The task is marked as seen only for the artist whose commission it is; a manager looking at
    // the page leaves it as it was.
    bind = () => desk.view<FlyerCommission | undefined>()?.own && taskSeen(shell, id);
    // A claim can end while its page is open.
    return desk.page<FlyerCommission | PriorClaimView>(visit, {
      every: 1000,
      triesAgain: false,
      ends: () => false,
      async load() {
        const view = await api<FlyerAnswer>(base + path`/${id}`);
        // An answer with history is a past claim and is passed on as it came. Only a current
        // commission is completed by wholeCommission.
        return view.history ? view : wholeCommission(view);
      },
      // The test for attempt must be the same here and in draw. It decides whether past or tab
      // gets filled, and draw reads just the one that belongs to the view.
      async beside(view) {
        if ('attempt' in view) past = await boardPages();
        else tab = await tabOf(view, visit.hash, visit.actor);
      },
      draw: (view) => ('attempt' in view ? past.pastClaim(view) : commissionPage(view, visit.hash, tab)),
    });
  };

  // A quote is requested only for a card that is still available; otherwise the claim page gets
  // the card alone. Each load makes a new request id, so a reload asks for a new quote and does
  // not repeat the old request.
  const quoted = async (job: string): Promise<ClaimView> => {
    const address = base + path`/board/${job}`;
    const card = await api<OpenFlyerCard>(address);
    if (!card.available) return { card };
    return { card, quote: await api<ClaimQuote>(`${address}/quote`, 'POST', { requestId: crypto.randomUUID() }) };
  };

  return {
    list,
    creation,
    commission,
    async board(visit: Visit): Promise<Markup> {
      const { boardPage } = await visit.fresh(boardPages());
      return board.page(visit, {
        load: () => api<OpenBoardView>(withQuery(`${base}/board`, visit.query)),
        draw: boardPage,
      });
    },
    async claim(visit: Visit): Promise<Markup> {
      const { claimPage } = await visit.fresh(boardPages());
      // The dash stands in for a missing or empty job, so the address keeps its shape and has no
      // empty segment. The attempt page does the same for both of its values.
      return board.page(visit, { load: () => quoted(visit.query.get('job') || '-'), draw: claimPage });
    },
    async attempt(visit: Visit): Promise<Markup> {
      const { pastClaim } = await visit.fresh(boardPages());
      const job = visit.query.get('job') || '-';
      const attempt = visit.query.get('attempt') || '-';
      return board.page(visit, {
        load: () => api<PriorClaimView>(base + path`/attempt/${job}/${attempt}`),
        draw: pastClaim,
      });
    },
    // The board is mounted first because the function returns early when the desk has no section
    // in this root. The binding runs last, once the section is known to be there.
    mount(root: HTMLElement): void {
      board.mount(root);
      const section = desk.mount(root);
      if (!section) return;
      files.follow(section);
      bind?.(section);
    },
    stop(): void {
      desk.stop();
      files.stop();
    },
    openFile: files.open,
    // Loaded on demand and given the same desks and files as the pages, so that a form sends the
    // id and revision of the view being shown.
    forms: async () => (await import('./flyer-forms.ts')).flyerForms(shell, { desk, board, files }),
  };
};

export type FlyerUI = ReturnType<typeof createFlyerUI>;
