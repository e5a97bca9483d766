/** The closeout workspace: which page an address means. Its forms, typing and poll are those of the ledger desk. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { CloseoutPreview } from '../../records/closeout-records.ts';
import { createLedgerDesk } from '../shared/ledger-desk.ts';
import { type CloseoutPage, type Context, frame } from './closeout-parts.ts';
import { indexPage } from './index-page.ts';
import { coachingPage, followupPage } from './item-pages.ts';
import { showPage } from './show-page.ts';

// biome-ignore lint/suspicious/noExplicitAny: each page names the record that it is read with
type Draw = (view: any, context: Context) => CloseoutPage;

const pages = new Map<string, Draw>([
  ['show', showPage],
  ['followup', followupPage],
  ['coaching', coachingPage],
]);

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

  const read = async ({ segments: [, , kind = '', id = ''], query, options }: Visit) => {
    const draw = id ? pages.get(kind) : undefined;
    const route = draw ? path`/workspace/closeout/${kind}/${id}` : '/workspace/closeout';
    const view = await shell.api<Watched>(query.size ? `${route}?${query}` : route);
    const isAgain = options.afterWrite || options.preserveOnError;
    const context = { id, route, query: isAgain ? new URLSearchParams() : query, api: shell.api, frame: desk.frame };
    if (!draw) return indexPage(view as never, context);
    return { ...draw(view, context), watch: { path: route, shown: view, token: tokenOf } };
  };

  return {
    page: (visit: Visit): Promise<Markup> => desk.page(visit, read(visit)),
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

export type CloseoutUI = ReturnType<typeof createCloseoutUI>;
