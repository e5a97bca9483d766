/**
 * Shared by both sides of a case page: polling, marking a case as seen, uploading and opening evidence, and redrawing
 * in place after a write, so that typing in other forms stays.
 */
import { isRefusal, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { fileData } from '../../kit/forms/files.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { errorLine, fold, linkButton, note, stack, stamp } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type LivePage, liveLine, livePage } from '../../kit/sync/live-page.ts';
import type { CaseList, CaseWritten, PrivateCase } from '../../records/case-records.ts';
import { caseWords } from '../shared/case-vocabulary.ts';
import { closeEvidence, openEvidence } from '../shared/evidence-files.ts';

/**
 * Drives a case page or a case list while it is on screen. createCaseView keeps one mounted page
 * in a closure: show stores the view and returns its markup, mount finds that markup in the
 * document and starts polling, and stop ends it. Later drawings go through draw, which redraws in
 * place and marks an unread case as seen. Slow steps remember the page they began on and compare
 * it after waiting, so that a late answer can be dropped.
 */
export const retained = ' Your typed information is retained.';

const gone = 'This private case is no longer available in your current scope.';

/**
 * The text for taken is absent because it depends on whether a case or a list is shown; mount adds
 * it.
 */
const texts = {
  newer: 'New case information is available. Your typed text stays here.',
  take: 'Read latest without discarding text',
  outdated: 'The recorded case changed. Read latest and preview again.',
  recheck: 'Read latest case',
  down: 'Refresh failed. Last successful case information remains; decisions still need a current preview.',
  retry: 'Read latest case',
  ended: gone,
  endedByWrite: note('error', gone, { actions: linkButton('#/me', 'Open your account') }),
  endedByConfirmation: 'Your case access changed. Private content cleared.',
};

export const caseLines = (): Markup =>
  html`${liveLine(html`data-case-live`)}${errorLine('', { attributes: html`data-case-error` })}`;

export type CaseVisit = Visit<{ case?: string }>;

/** The case in an address, and the query of its list. */
export const caseAddress = (visit: CaseVisit) => {
  // A case is named either by the path or by review in the query; with neither, id is empty.
  // Removing review and return leaves the list's own parameters, so the result can be used to
  // address the list.
  const query = new URLSearchParams(visit.query);
  const id = visit.params.case ?? query.get('review') ?? '';
  query.delete('review');
  query.delete('return');
  return { id, query };
};

const latestState = ({ state, messages }: PrivateCase): Markup =>
  fold(
    'Latest state and private conversation',
    [stamp(state, caseWords(state)), messages.map(({ body }) => html`<p class="ci-text">${body}</p>`)],
    { open: true, boxed: true },
  );

type Shown = PrivateCase | CaseList;

/**
 * Inside this interface, Record is the type parameter and hides TypeScript's built-in Record.
 */
export interface CaseView<Record extends Shown> {
  /** The server path of the case, or of the list with its query. */
  route: string;
  /**
   * The record behind the first markup, and the one that polling starts from.
   */
  shown: Record;
  markup(record: Record): Markup;
  /** Reads the list beside the record again, after writes of this page only. */
  renewBeside?(record: Record): Promise<unknown>;
  /** Runs after every drawing. */
  drawn?(): void;
}

export const createCaseView = (shell: ScreenHelpers, side: 'own' | 'staff') => {
  const { api } = shell;
  // Written by show and read by mount, so show has to run first.
  let coming: CaseView<Shown> | undefined;
  // Undefined before mount and after stop. mount makes a new object each time, so comparing
  // objects tells whether a slow step still belongs to the page on screen.
  let page: { view: CaseView<Shown>; root: HTMLElement; live: LivePage<Shown> } | undefined;

  // Use this only while a case page is mounted: a list is no PrivateCase, and without a page the
  // result is undefined, whatever the cast says.
  const held = () => page?.live.record as PrivateCase;

  const sayFailure = (root: Element, failure: unknown): void => {
    const line = root.querySelector('[data-case-error]');
    if (line) line.textContent = messageOf(failure);
    line?.scrollIntoView({ block: 'nearest' });
  };

  /** Never mark a version as seen that the page has not shown: it is offered as news instead. */
  const markSeen = async (root: HTMLElement, route: string, record: PrivateCase): Promise<void> => {
    try {
      const { version } = await api<CaseWritten>(route, 'POST', { action: 'seen' });
      // The reader may have left during the request; then neither the record nor its marks are
      // touched.
      if (page?.root !== root) return;
      record.unread = false;
      for (const mark of root.querySelectorAll('.ci-head .ci-unread, :has([aria-current]) > .record-stamp .ci-unread'))
        mark.remove();
      // A version other than the shown one means that the page is behind, so the check runs now
      // instead of at the next poll.
      if (version !== held().version) await page.live.check();
    } catch (failure) {
      if (page?.root === root) sayFailure(root, failure);
    }
  };

  const draw = (root: HTMLElement, view: CaseView<Shown>, record: Shown): void => {
    redraw(root, view.markup(record));
    view.drawn?.();
    // Only cases have a version, so lists are never marked. markSeen clears unread on this same
    // record, so drawing it again sends no second mark once the first has succeeded.
    if ('version' in record && record.unread) void markSeen(root, view.route, record);
  };

  /** Shows the case as it is after a write of this page. */
  const renew = async (): Promise<void> => {
    const asked = page;
    if (!asked) return;
    const { view, root, live } = asked;
    try {
      const record = await api<Shown>(view.route);
      await view.renewBeside?.(record);
      // Both reads above take time, and the page may be gone after either. The test stands after
      // them, so that nothing is drawn for a page that was left.
      if (page !== asked) return;
      root.dispatchEvent(new CustomEvent('kx-record-renewed', { bubbles: true }));
      // The forms are collected before draw runs, while they still hold what was typed.
      await drawBeside(root.querySelectorAll('form'), () => draw(root, view, record));
      // Follows the drawing, so that the poller is told of a record that is already on the page.
      live.shown(record);
    } catch (failure) {
      // Only a refusal leads to the check below; any other failure goes on to the caller.
      if (!isRefusal(failure)) throw failure;
      // If the write itself took away access to the case, this shows it.
      await live.check();
    }
  };

  /** A form that is sent without a preview. */
  const direct = (
    message: string,
    send: (form: HTMLFormElement, data: FormData, requestId: string) => Promise<unknown>,
  ): Sending<unknown> => ({
    inert: true,
    tail: retained,
    onConflict: 'kept',
    send,
    async saved() {
      shell.toast(message);
      await renew();
    },
  });

  return {
    held,
    renew,
    direct,
    // These are functions because page changes with each mount and stop; a value copied here would
    // stay undefined.
    root: () => page?.root,
    route: () => page?.view.route ?? '',

    /** The page's markup. Polling starts once it is mounted. */
    show<Record extends Shown>(view: CaseView<Record>, className: string): Markup {
      coming = view as CaseView<Shown>;
      const hasCase = 'version' in view.shown;
      return stack(view.markup(view.shown), {
        className,
        attributes: html`data-case-inbox="${side}" ${hasCase && html`data-has-case`}`,
      });
    },

    mount(main: HTMLElement): void {
      const root = main.querySelector<HTMLElement>(`[data-case-inbox="${side}"]`);
      const view = coming;
      // Without markup for this side, or without an earlier show, there is nothing to poll.
      if (!root || !view) return;
      const { shown, route } = view;
      const hasCase = 'version' in shown;
      const live = livePage<Shown>(root, {
        every: 7000,
        shown,
        load: () => api(route),
        // Cases are compared by version. Cards are compared without ageSeconds, which grows with
        // time alone and would make an unchanged list look new at each poll.
        compare: (record) =>
          'version' in record ? record.version : record.items.map(({ ageSeconds, ...card }) => card),
        // On a case page the list beside it is read first. The root may leave the document during
        // that wait, hence the test before drawing.
        draw: async (record) => {
          if (hasCase) await view.renewBeside?.(record);
          if (root.isConnected) draw(root, view, record);
        },
        ended: closeEvidence,
        texts: { ...texts, taken: hasCase ? 'Latest version loaded. Typed text is retained; preview again.' : '' },
        ...(hasCase && { latest: (record) => latestState(record as PrivateCase) }),
      });
      // Set before markSeen starts, since its answer is applied only if page.root is still this
      // root.
      page = { view, root, live };
      // The first drawing was made by show and not by draw, so its follow-up steps run here.
      view.drawn?.();
      if (hasCase) void markSeen(root, route, shown);
    },

    stop(): void {
      if (page) closeEvidence();
      page?.live.stop();
      // From here on, each pending comparison with the old page fails, and its late answer is
      // dropped.
      page = undefined;
    },

    async openFile(button: HTMLElement): Promise<void> {
      const asked = page;
      if (!asked) return;
      const route = asked.view.route + path`/files/${button.dataset.id ?? ''}`;
      asked.root.querySelector('[data-case-error]')?.replaceChildren();
      // The last argument lets openEvidence ask whether the page that wanted the file is still the
      // mounted one.
      await whileDisabled([button as HTMLButtonElement], () => openEvidence(api, route, () => page === asked)).catch(
        (failure) => sayFailure(asked.root, failure),
      );
    },

    upload: direct('Evidence saved privately.', async (_, data, requestId) => {
      const route = `${page?.view.route}/files`;
      // Route and version are taken before the file is read. If a poll brings a newer record
      // during that wait, the upload still names the version that was current when it was sent.
      const { version } = held();
      const file = data.get('file') as File;
      const base64 = await fileData(file, {
        megabytes: 4,
        refusal: 'Choose an image or PDF up to4MB.',
        unreadable: 'File could not be read.',
      });
      // Only staff send an audience; a member's upload leaves the field out.
      return api(route, 'POST', {
        name: file.name,
        mime: file.type,
        base64,
        version,
        requestId,
        ...(side === 'staff' && textsOf(data, 'audience')),
      });
    }),
  };
};
