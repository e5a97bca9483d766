/** The screen behind every flyer page: what each one reads, and the two ways in which they write. */
import { path } from '../../kit/answers.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { instantOf, presentForm } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pathOf, queryOf, withReturn } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { liveDesk, withQueryOf } from '../../operations/shared/live-desk.ts';
import { taskSeen } from '../../production/shared/task-seen.ts';
import type {
  ClaimAnswer,
  ClaimQuote,
  FlyerCommission,
  FlyerListView,
  FlyerOptions,
  FlyerSaved,
  OpenBoardView,
  OpenFlyerCard,
  PriorClaimView,
} from '../../records/flyer-records.ts';
import { artworkFiles, sayOfUpload } from './artwork-files.ts';
import type { ClaimView } from './board-pages.ts';
import { commissionPath } from './flyer-rules.ts';
import { backToList, boardPath, toTheSecond } from './flyer-words.ts';
import './flyers.css';

const base = '/workspace/flyers';
const boardPages = () => import('./board-pages.ts');

const successes: Record<string, string> = {
  upload: 'Artwork version saved. Submit that exact version when it is ready.',
  create: 'Commission offered. Artist acceptance is still required.',
  prior_payment: 'Prior-claim payment evidence recorded. No transfer was performed.',
  set_window: 'Claim window revised. Review the new availability.',
  close: 'Unclaimed commission closed. Prior work and obligations remain.',
};

/** A form's texts as typed, its ticks as true or false, and its times as instants. */
const bodyOf = (form: HTMLFormElement, data: FormData): Record<string, unknown> => {
  const fields = (selector: string) => [...form.querySelectorAll<HTMLInputElement>(selector)];
  const ticks = fields('[type=checkbox]').map(({ name }) => [name, data.has(name)] as const);
  const facts = ticks.flatMap(([name, ticked]) => (name.startsWith('fact_') ? [[name.slice(5), ticked]] : []));
  return {
    ...(facts.length > 0 && { confirmations: Object.fromEntries(facts), draftDue: '', fixedDue: '' }),
    ...Object.fromEntries([...data].filter(([, value]) => typeof value === 'string')),
    ...Object.fromEntries(ticks.filter(([name]) => !name.startsWith('fact_'))),
    ...Object.fromEntries(fields('[type=datetime-local]').map(({ name }) => [name, instantOf(data, name)])),
  };
};

export const createFlyerUI = (shell: ScreenHelpers) => {
  const { api } = shell;
  const deskOf = (title: string, root: string, marks: Markup) =>
    liveDesk(shell, {
      ...{ title, root, back: { href: '#/work/home', label: 'My work' } },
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
  const files = artworkFiles(api);
  /** What the page that was read last does once it stands. */
  let bind: ((section: HTMLElement) => unknown) | undefined;

  const list = async (visit: Visit) => {
    const { listPage } = await visit.fresh(import('./list-page.ts'));
    return desk.page(visit, {
      load: () => api<FlyerListView>(withQueryOf(visit, base)),
      draw: (view) => listPage(view, visit.hash),
    });
  };

  const creation = (isOpen: boolean) => async (visit: Visit) => {
    const { creationPage, followShow } = await visit.fresh(import('./terms-editor.ts'));
    bind = (section) => desk.view() && followShow(section, desk.view());
    return desk.page(visit, {
      load: () => api<FlyerOptions>(`${base}/options`),
      draw: (options) => creationPage(options, isOpen, visit.hash, visit.actor),
    });
  };

  const commission = async (visit: Visit) => {
    const { commissionPage, tabOf } = await visit.fresh(import('./commission-page.ts'));
    const id = visit.segments[2] ?? '';
    let past: Awaited<ReturnType<typeof boardPages>>;
    let tab: Value;
    bind = () => desk.view<FlyerCommission | undefined>()?.own && taskSeen(shell, id);
    // A claim may end while its page stands.
    return desk.page<FlyerCommission | PriorClaimView>(visit, {
      every: 1000,
      ends: () => false,
      load: () => api(base + path`/${id}`),
      async beside(view) {
        if (view.history) past = await boardPages();
        else tab = await tabOf(view, visit.hash, visit.actor);
      },
      draw: (view) => (view.history ? past.pastClaim(view) : commissionPage(view, visit.hash, tab)),
    });
  };

  const quoted = async (job: string): Promise<ClaimView> => {
    const address = base + path`/board/${job}`;
    const card = await api<OpenFlyerCard>(address);
    if (!card.available) return { card };
    return { card, quote: await api<ClaimQuote>(`${address}/quote`, 'POST', { requestId: crypto.randomUUID() }) };
  };

  const onBoard = async (visit: Visit) => {
    const { boardPage, claimPage, pastClaim } = await visit.fresh(boardPages());
    const [mode, job, attempt] = [visit.segments[2], visit.query.get('job') || '-', visit.query.get('attempt') || '-'];
    if (mode === 'claim') return board.page(visit, { load: () => quoted(job), draw: claimPage });
    if (mode === 'attempt')
      return board.page(visit, {
        load: () => api<PriorClaimView>(base + path`/attempt/${job}/${attempt}`),
        draw: pastClaim,
      });
    return board.page(visit, { load: () => api<OpenBoardView>(withQueryOf(visit, `${base}/board`)), draw: boardPage });
  };

  const pages = new Map([
    ['', list],
    ['new', creation(false)],
    ['open-new', creation(true)],
    ...['board', 'claim', 'attempt'].map((mode) => [mode, onBoard] as const),
  ]);

  /** Whoever has turned to another page meanwhile stays there, and is told. */
  const goOn = (form: HTMLFormElement, hash: string, message: string): void =>
    presentForm(form).isConnected ? shell.go(hash) : shell.toast(message);

  const shown = () => desk.view<FlyerCommission>();

  const action: Sending<FlyerSaved> = {
    async send(form, data, requestId) {
      const action = form.dataset.flyerAction ?? '';
      const body = { ...bodyOf(form, data), action, requestId };
      if (action.startsWith('create'))
        return api<FlyerSaved>(action === 'create' ? base : `${base}/board`, 'POST', body);
      const { id, revision } = shown();
      const image = action === 'upload' ? await files.image(form, data.get('url')) : undefined;
      const tail = image ? '/files' : action === 'upload' ? '/delivery' : '';
      return api<FlyerSaved>(base + path`/${id}` + tail, 'POST', { ...body, ...image, revision });
    },
    failed: (_, form) => sayOfUpload(form, ''),
    saved({ id }, form) {
      const action = form.dataset.flyerAction ?? '';
      const message =
        successes[action] ?? 'Saved. Current version, next actor and separate handoff/payment states are shown.';
      sayOfUpload(form, '');
      if (!action.startsWith('create')) return desk.saved(message);
      desk.say(message);
      const made = withReturn(commissionPath(id), backToList(location.hash).href);
      return goOn(form, action === 'create' ? made : `${boardPath}?scope=manage`, message);
    },
  };

  const boardAction: Sending<{ message: string; to?: string }> = {
    async send(form, data, requestId) {
      const action = form.dataset.openAction ?? '';
      const post = (id: string, more: object) =>
        api<ClaimAnswer>(base + path`/board/${id}/${action}`, 'POST', { ...bodyOf(form, data), ...more, requestId });
      if (action !== 'claim') {
        await post(shown().id, { revision: shown().revision });
        return { message: successes[action] ?? 'Deadline action saved. The artist and reviewer were notified.' };
      }
      const { card, quote } = board.view<ClaimView>();
      const offered = quote?.outcome === 'confirm' ? quote : undefined;
      const answer = await post(card.id, {
        quoteId: offered?.quoteId,
        termsVersion: offered?.terms.version,
        revision: null,
      });
      if (answer.outcome !== 'claimed' && answer.outcome !== 'already_yours')
        return { message: answer.message || 'This commission is no longer available.', to: boardPath };
      const deadline = toTheSecond(answer.deadline ?? offered?.deadline ?? '', card.timeZone);
      return { message: `Yours until ${deadline} to submit the first draft`, to: commissionPath(card.id) };
    },
    saved({ message, to }, form) {
      if (!to) return desk.saved(message);
      board.say(message);
      if (to !== boardPath) desk.say(message);
      return goOn(form, to, message);
    },
  };

  const filter: Sending<void> = {
    passing: true,
    send(form, data) {
      const query = queryOf(location.hash);
      query.set('scope', form.dataset.scope ?? '');
      query.delete('page');
      for (const [name, value] of data) query.set(name, String(value).trim());
      if (!query.get('q')) query.delete('q');
      forgetTyping(form);
      shell.go(`${pathOf(location.hash)}?${query}`);
    },
  };

  return {
    page(visit: Visit): Promise<Markup> {
      bind = undefined;
      return (pages.get(visit.segments[2] ?? '') ?? commission)(visit);
    },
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
    forms: { action, boardAction, filter },
  };
};

export type FlyerUI = ReturnType<typeof createFlyerUI>;
