/** Which page of Pay & finance an address stands for, and what is read for it. */
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  FinanceIndex,
  FinanceLineView,
  FinancePreview,
  FinanceSettlementView,
  FinanceShowView,
} from '../../records/finance-records.ts';
import { createLedgerDesk } from '../shared/ledger-desk.ts';
import { type FinancePage, frame, showRoute } from './finance-parts.ts';
import { previewOf } from './preview.ts';
import { showPage } from './show-page.ts';
import './finance.css';

export const createFinanceUI = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'go' | 'userId'>) => {
  const { api } = shell;
  const desk = createLedgerDesk<FinancePreview>(shell, {
    frame,
    texts: {
      failed: 'Pay & finance',
      saved: 'Saved. Records updated.',
      recorded: 'Recorded. No money was transferred by this app.',
      changed: 'This record changed. Your typing is retained. Review latest before saving or confirming.',
      review: 'Review latest / keep typed fields',
      tick: 'I reviewed these exact facts, payees and effect.',
      unticked: 'Confirm the exact facts first.',
    },
  });

  const lineOf = async (show: string, id: string, source: string): Promise<FinancePage> => {
    const route = showRoute(show);
    const [{ linePage, personalPage }, found] = await Promise.all([
      import('./line-page.ts'),
      id === 'new' ? undefined : api<FinanceLineView>(`${route}/line/${encodeURIComponent(id)}`),
    ]);
    if (found?.own || found?.hoursOnly) return personalPage(found);
    return linePage(await api<FinanceShowView>(route), found, { api, source, member: shell.userId() });
  };

  const pageOf = async ({ segments: [, , kind, show, part, line], query }: Visit): Promise<FinancePage> => {
    if (kind !== 'show' || !show) {
      const route = `/workspace/finance${query.size ? `?${query}` : ''}`;
      const [{ indexPage }, index] = await Promise.all([import('./index-page.ts'), api<FinanceIndex>(route)]);
      return indexPage(index);
    }
    if (part === 'line') return lineOf(show, line || 'new', query.get('source') ?? '');
    if (part !== 'settlement') return showPage(await api<FinanceShowView>(showRoute(show)));
    const [{ settlementPage }, view] = await Promise.all([
      import('./settlement-page.ts'),
      api<FinanceSettlementView>(`${showRoute(show)}/settlement`),
    ]);
    return settlementPage(view, shell.userId());
  };

  return {
    page: (visit: Visit): Promise<Markup> =>
      desk.page(
        visit,
        pageOf(visit).then(({ head, body, ...page }) => ({
          ...page,
          markup: desk.frame(head, body),
          preview: previewOf,
        })),
      ),
    failed: desk.failed,
    mount: desk.mount,
    stop: desk.stop,
  };
};

export type FinanceUI = ReturnType<typeof createFinanceUI>;
