/** The staff's inbox: the filtered list with one case beside it, and the two steps of every action on it. */
import { path } from '../../kit/answers.ts';
import { refreshChoicePicker } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button } from '../../kit/parts.ts';
import { queryOf, returnFrom, scopedReturn, withQuery } from '../../kit/return-links.ts';
import type { Arrival, ScreenHelpers } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type { CasePreview, CaseWritten, StaffCase, StaffCaseList } from '../../records/case-records.ts';
import type { Photographers } from '../../records/catalog-records.ts';
import { showPicture } from '../shared/evidence-files.ts';
import { actionPanel } from './action-preview.ts';
import { type CaseVisit, caseAddress, createCaseView, retained } from './case-view.ts';
import { inboxPage } from './inbox-page.ts';
import { type Channel, openCasePane } from './open-case.ts';

/**
 * Runs the staff's inbox: it reads the list and, when the address names a case, that case beside
 * it, and it puts every action through a preview and a confirmation. `createStaffInbox` holds the
 * state that outlives one drawing: the selected channel, the loaded credit code, the route of the
 * list and the last card clicked. `page` sets the route and the channel, the case view draws and
 * redraws, and `place` later uses the remembered click to restore the reader's position. The
 * review flow takes version and route from the case on show, so it needs a drawn case.
 */
export type StaffInbox = ReturnType<typeof createStaffInbox>;

type Input = Record<string, unknown> & { intent: string };

const inbox = '#/admin/inbox';

/** The preview and confirm actions, where they are not "preview" and the form's own kind. */
const steps: Record<string, [look: string, confirm: string]> = {
  email: ['email_preview', 'email_send'],
  credit: ['credit_preview', 'credit_apply'],
};

/**
 * Only an email has a result worth telling apart. Any state other than `accepted` is reported as
 * uncertain, so that nobody sends again before checking the receipt.
 */
const doneWords = ({ emailState }: CaseWritten, { intent }: Input): string => {
  if (intent !== 'email') return 'Case action recorded.';
  return emailState === 'accepted'
    ? 'Provider accepted the email; delivery is unconfirmed.'
    : 'Email receipt is uncertain. Review it before sending again.';
};

export const createStaffInbox = (shell: ScreenHelpers) => {
  const { api, state } = shell;
  const view = createCaseView(shell, 'staff');
  // Stays undefined until a case that can be credited has been opened. The type is taken from the
  // module without loading it.
  let credits: typeof import('./case-credits.ts') | undefined;
  /** The selected tab of the open case. */
  let chosen: { id: string; channel: Channel } = { id: '', channel: 'reply' };
  // The hash of the latest list, filters included. `keepPlace` stores it with a click and `place`
  // compares it, so a position is restored only in the same filtered list.
  let listRoute = inbox;
  let lastClick: { listRoute: string; id: string; top: number } | undefined;

  // Loads code, photographers and catalogue together and returns early when the case cannot be
  // credited. Both assignments come after the wait, so if one of the three fails, neither the code
  // nor the photographers are replaced.
  const ensureCredits = async ({ canCredit }: StaffCase): Promise<void> => {
    if (!canCredit) return;
    const [code, photographers] = await Promise.all([
      import('./case-credits.ts'),
      api<Photographers>('/photo-credits'),
      shell.loadCatalog(),
    ]);
    credits = code;
    state.photoCredits = photographers;
  };

  const syncCredits = (): void => credits?.syncCredits(view.root());

  // The two functions pick the action names for the confirm and the preview step. `email` gives
  // `email_send` and `email_preview`; a kind missing from `steps`, such as `note`, confirms as
  // `note` and previews as `preview`.
  const review = reviewPage<Input, CasePreview, CaseWritten>(shell, {
    ...signed(
      api,
      view.route,
      ({ intent }) => steps[intent]?.[1] ?? intent,
      ({ intent }) => steps[intent]?.[0] ?? 'preview',
    ),
    // Turns the submitted form into the input of both steps. The form kind becomes `intent`, which
    // later chooses the action names, the panel and the closing words.
    input({ dataset: { caseForm: intent = '' } }, data) {
      const boxes = { triaged: data.has('triaged'), email: data.has('email') };
      const read = intent === 'credit' && credits?.readCredits(data);
      // Later entries win over earlier ones. A ticked `triaged` box arrives as text and is
      // replaced by `true`, and an unticked one, which a form does not submit at all, becomes
      // `false`. `read` is false or undefined for other kinds and then adds nothing. `version` and
      // `intent` come last, so no form field can replace them.
      return { ...Object.fromEntries(data), ...boxes, ...read, version: view.held().version, intent };
    },
    panel: (preview, { intent }) => actionPanel(preview, view.held() as StaffCase, intent),
    done: view.renew,
    texts: { refused: retained, failed: retained, done: doneWords },
    hooks: { panel: html`data-case-preview`, confirm: html`data-ci="confirm"`, cancel: html`data-ci="cancel"` },
  });

  // Updates the open page in place and also remembers the choice, so that a later redraw of the
  // same case starts on the same tab. Each tab finds its panel through `aria-controls`.
  const chooseChannel = (tab: HTMLElement): void => {
    chosen.channel = tab.dataset.id as Channel;
    for (const other of view.root()?.querySelectorAll<HTMLElement>('[data-ci="channel"]') ?? []) {
      other.ariaSelected = String(other === tab);
      other.tabIndex = other === tab ? 0 : -1;
      document.getElementById(other.getAttribute('aria-controls') ?? '')?.toggleAttribute('hidden', other !== tab);
    }
  };

  const verbs: Record<string, (pressed: HTMLElement) => unknown> = {
    file: view.openFile,
    channel: chooseChannel,
    photo: (pressed) =>
      showPicture(pressed.querySelector('img')?.src ?? '', 'Photo submitted for credit review', button('Close photo')),
  };

  return {
    async page(visit: CaseVisit): Promise<Markup> {
      const { id, query } = caseAddress(visit);
      // The list the reader came from, taken from the address and limited to the inbox. It is used
      // twice: for the filters of the list beside the case and for the back link.
      const from = scopedReturn(returnFrom(visit.hash), inbox);
      // The list beside a case has the filters of the list that the reader came from.
      if (id) for (const [name, value] of queryOf(from)) if (!query.has(name)) query.set(name, value);
      // Must follow the copying of filters above, as that changes `query`. A filter already in the
      // address is kept, and only the missing names are filled in.
      const hash = withQuery(inbox, query);
      const ways = { hash, back: from || hash };
      const readList = () => api<StaffCaseList>(`/admin/cases?${query}`);
      const route = path`/admin/cases/${id}`;
      // List and case are read at the same time. Without an id the second entry is undefined, and
      // `held` then leads to the plain list below.
      let [list, held] = await visit.fresh(Promise.all([readList(), id ? api<StaffCase>(route) : undefined]));
      // Waits before the first drawing, because the credit fold needs both the code and the
      // photographers.
      if (held) await visit.fresh(ensureCredits(held));
      listRoute = hash;
      // A different case starts on the reply tab, while the same case drawn again keeps its tab. A
      // visit to the plain list resets it too, as no case is open there.
      if (chosen.id !== id) chosen = { id, channel: 'reply' };
      if (!held) {
        const markup = (next: StaffCaseList) => inboxPage(next, ways);
        return shell.staffFrame(
          'inbox',
          view.show({ route: `/admin/cases?${query}`, shown: list, markup }, 'ci-inbox'),
        );
      }
      const body = view.show<StaffCase>(
        {
          route,
          shown: held,
          markup(next) {
            const pane = openCasePane(
              next,
              ways.back,
              chosen.channel,
              next.canCredit && credits?.creditFold(state, next),
            );
            // The list and the case are separate reads, so the card of the open case takes its
            // `unread` value from the case itself. The cards are copied, not changed.
            const items = list.items.map((card) => (card.id === id ? { ...card, unread: next.unread } : card));
            return inboxPage({ ...list, items }, ways, { id, pane });
          },
          async renewBeside(next) {
            // Replaces the `list` that `markup` closes over, so the next drawing shows new rows.
            // Credits are fetched here only if their code was not loaded before.
            [list] = await Promise.all([readList(), credits ? undefined : ensureCredits(next)]);
          },
          // Needs the new markup in the page, since both calls look up elements under the view's
          // root.
          drawn() {
            syncCredits();
            refreshChoicePicker(view.root()?.querySelector('[data-picker]'));
          },
        },
        'ci-inbox',
      );
      return shell.staffFrame('inbox', body);
    },

    mount: view.mount,

    stop(): void {
      review.stop();
      view.stop();
    },

    /** Scrolls to the case that was opened, or back to its card in the list. */
    place({ root, scroll, returning }: Arrival): boolean {
      if (!view.root()) return false;
      const title = root.querySelector<HTMLElement>('.ci-case-title');
      if (title) {
        const row = root.querySelector('[data-case-card][aria-current]')?.closest('li');
        const list = row?.parentElement;
        // Scrolls the list, not the page. A row at offset 540 in a list at 120 gives 420, which
        // brings that row to the top of the list.
        if (row && list) list.scrollTo({ top: row.offsetTop - list.offsetTop, behavior: 'instant' });
        scroll();
        // A reader who is returning keeps the scroll position; on a first arrival the title is
        // brought to the top. The focus that follows is told not to scroll, so it cannot undo
        // either.
        if (!returning) title.scrollIntoView({ block: 'start', behavior: 'instant' });
        title.focus({ preventScroll: true });
        return true;
      }
      // Also ends here when no click was stored, because undefined differs from the route.
      // Returning false reports that nothing was placed.
      if (lastClick?.listRoute !== listRoute) return false;
      const { id, top } = lastClick;
      // Cleared before the card is looked up, so one click restores a position once, even if its
      // card is no longer in the list.
      lastClick = undefined;
      const card = root.querySelector<HTMLElement>(`[data-case-card="${CSS.escape(id)}"]`);
      if (card) scrollTo({ top, behavior: 'instant' });
      card?.focus({ preventScroll: true });
      return Boolean(card);
    },

    keepPlace(card: HTMLElement): void {
      lastClick = { listRoute, id: card.dataset.caseCard ?? '', top: scrollY };
    },

    // A press whose `data-ci` has no entry in `verbs`, such as `confirm` or `cancel`, does nothing
    // here.
    press: (pressed: HTMLElement) => verbs[pressed.dataset.ci ?? '']?.(pressed),

    stepChannel(tab: HTMLElement, { key }: KeyboardEvent): void {
      const { firstElementChild: first, lastElementChild: last } = tab.parentElement as Element;
      // The row wraps round: ArrowLeft on the first tab goes to the last, and ArrowRight on the
      // last goes to the first. Other keys find no entry, so the check below returns and leaves
      // them to the browser.
      const next = { ArrowLeft: tab.previousElementSibling ?? last, ArrowRight: tab.nextElementSibling ?? first }[key];
      if (!(next instanceof HTMLElement)) return;
      chooseChannel(next);
      next.focus();
    },

    syncCredits,
    upload: view.upload,
    reviewed: review.form,
  };
};
