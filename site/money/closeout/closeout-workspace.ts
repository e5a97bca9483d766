/** The closeout workspace: which page an address means. Its forms, typing and poll are those of the ledger desk. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { CloseoutPreview, CloseoutReview } from '../../records/closeout-records.ts';
import { createLedgerDesk } from '../shared/ledger-desk.ts';
import { type CloseoutPage, type Context, frame } from './closeout-parts.ts';
import { indexPage } from './index-page.ts';
import { coachingPage, followupPage } from './item-pages.ts';
import { showPage } from './show-page.ts';

type Draw<View, Page = CloseoutPage> = (view: View, context: Context) => Page;

export const createCloseoutUI = (shell: ScreenHelpers) => {
  const desk = createLedgerDesk<CloseoutPreview>(shell, {
    frame,
    texts: {
      failed: 'Closeout',
      saved: 'Saved.',
      recorded: 'Recorded. Other work and privacy settings remain independent.',
      changed: 'This source changed. Your typing is retained. Review latest before recording a decision.',
      review: 'Review latest / keep typed text',
      tick: 'I reviewed these exact facts, people and effect.',
      unticked: 'Confirm the exact effect first.',
    },
  });

  const read = async <View, Page>({ query, options }: Visit, route: string, draw: Draw<View, Page>): Promise<Page> => {
    const view = await shell.api<View>(query.size ? `${route}?${query}` : route);
    const isAgain = options.afterWrite || options.preserveOnError;
    const shownQuery = isAgain ? new URLSearchParams() : query;
    return draw(view, { route, query: shownQuery, api: shell.api, frame: desk.frame });
  };

  return {
    list: (visit: Visit): Promise<Markup> => desk.page(visit, read(visit, '/workspace/closeout', indexPage)),
    show(visit: Visit<{ show: string }>): Promise<Markup> {
      const { show } = visit.at;
      const draw = watched((view: CloseoutReview, context) => showPage(view, show, context));
      return desk.page(visit, read(visit, path`/workspace/closeout/show/${show}`, draw));
    },
    followup: (visit: Visit<{ task: string }>): Promise<Markup> =>
      desk.page(visit, read(visit, path`/workspace/closeout/followup/${visit.at.task}`, watched(followupPage))),
    coaching: (visit: Visit<{ note: string }>): Promise<Markup> =>
      desk.page(visit, read(visit, path`/workspace/closeout/coaching/${visit.at.note}`, watched(coachingPage))),
    failed: desk.failed,
    mount: desk.mount,
    stop: desk.stop,
  };
};

interface Watched {
  revision: number;
  basis?: string;
  handoffs?: unknown;
}

const tokenOf = ({ revision, basis, handoffs }: Watched): string => JSON.stringify([revision, basis, handoffs]);

/** The page says so when its record has changed. */
const watched =
  <View extends Watched>(draw: Draw<View>) =>
  (view: View, context: Context) => ({
    ...draw(view, context),
    watch: { path: context.route, shown: view, token: tokenOf },
  });

export type CloseoutUI = ReturnType<typeof createCloseoutUI>;
