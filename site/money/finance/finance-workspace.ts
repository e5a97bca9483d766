/** Pay & finance: finds the page for an address, and loads its data. */
import type { Markup } from '../../kit/markup.ts';
import { withQuery } from '../../kit/return-links.ts';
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

/**
 * Each reader below turns a visit into a FinancePage with a head and a body, and framed hands the
 * promise of it to the desk. The four pages share this one desk, which also supplies failed, mount
 * and stop.
 */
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

  const listPage = async ({ query }: Visit): Promise<FinancePage> => {
    const route = withQuery('/workspace/finance', query);
    // The page's module and its data are asked for at the same time, so neither waits for the
    // other; if one of them fails, the whole read fails.
    const [{ indexPage }, index] = await Promise.all([import('./index-page.ts'), api<FinanceIndex>(route)]);
    return indexPage(index);
  };

  const pageOfLine = async ({ params, query }: Visit<{ show: string; line?: string }>): Promise<FinancePage> => {
    // An address without a line means the same as one that ends in 'new', for which there is no
    // saved line to load.
    const { show, line = 'new' } = params;
    const route = showRoute(show);
    const [{ linePage, personalPage }, found] = await Promise.all([
      import('./line-page.ts'),
      line === 'new' ? undefined : api<FinanceLineView>(`${route}/line/${encodeURIComponent(line)}`),
    ]);
    // A payee or a reviewer of hours leaves here, before the request for the whole show below is
    // made. Moving that request into the Promise.all above would send it for them too.
    if (found?.own || found?.hoursOnly) return personalPage(found, show);
    return linePage(await api<FinanceShowView>(route), found, { api, query, member: shell.userId() });
  };

  const pageOfSettlement = async ({ params: { show } }: Visit<{ show: string }>): Promise<FinancePage> => {
    const [{ settlementPage }, view] = await Promise.all([
      import('./settlement-page.ts'),
      api<FinanceSettlementView>(`${showRoute(show)}/settlement`),
    ]);
    return settlementPage(view, shell.userId());
  };

  // Takes head and body off the page and passes on the rest, such as watch, forms and mount,
  // untouched. A failed read reaches desk.page as a rejected promise.
  const framed =
    <Places>(read: (visit: Visit<Places>) => Promise<FinancePage>) =>
    (visit: Visit<Places>): Promise<Markup> =>
      desk.page(
        visit,
        read(visit).then(({ head, body, ...page }) => ({
          ...page,
          markup: desk.frame(head, body),
          preview: previewOf,
        })),
      );

  return {
    list: framed(listPage),
    show: framed(async ({ params: { show } }: Visit<{ show: string }>) =>
      showPage(await api<FinanceShowView>(showRoute(show))),
    ),
    line: framed(pageOfLine),
    settlement: framed(pageOfSettlement),
    failed: desk.failed,
    mount: desk.mount,
    stop: desk.stop,
  };
};

export type FinanceUI = ReturnType<typeof createFinanceUI>;
