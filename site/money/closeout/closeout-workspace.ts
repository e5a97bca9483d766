/**
 * The closeout workspace: finds the page for an address. Its forms, typing and polling are handled by the ledger desk.
 */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { CloseoutPreview, CloseoutReview, CloseoutTicks } from '../../records/closeout-records.ts';
import { createLedgerDesk, type LedgerForm } from '../shared/ledger-desk.ts';
import { type CloseoutPage, type Context, frame } from './closeout-parts.ts';
import { indexPage } from './index-page.ts';
import { coachingPage, followupPage } from './item-pages.ts';
import { showPage } from './show-page.ts';

/** A checkbox that a form does not have counts as not ticked. */
const ticksIn = (data: FormData): CloseoutTicks => ({
  lineupReviewed: data.has('lineupReviewed'),
  creditConsent: data.has('creditConsent'),
  confirmActual: data.has('confirmActual'),
});

/**
 * Wraps a form so that what it writes also carries the three ticks. `read` does this for all forms
 * of a page, so the single forms need not collect them.
 */
const withTicks =
  (form: LedgerForm): LedgerForm =>
  (entries, data, element) => {
    const write = form(entries, data, element);
    // A string is not a write and passes through unchanged. The form's own body is spread last, so
    // a tick it sets itself wins over the one read from the data.
    return typeof write === 'string' ? write : { ...write, body: { ...ticksIn(data), ...write.body } };
  };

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

  // Loads a record, draws its page and wraps the forms. The callers give the promise to
  // `desk.page` without awaiting it, so a failed request reaches the desk as a rejection.
  const read = async <View, Page extends CloseoutPage>(
    { query, options }: Visit,
    route: string,
    draw: Draw<View, Page>,
  ): Promise<Page> => {
    const view = await shell.api<View>(withQuery(route, query));
    // The request above still uses the full query; only the drawing gets the empty one.
    const shownQuery = options.again ? new URLSearchParams() : query;
    const page = draw(view, { route, query: shownQuery, api: shell.api, frame: desk.frame });
    const forms = Object.entries(page.forms ?? {}).map(([kind, form]) => [kind, withTicks(form)]);
    return { ...page, forms: Object.fromEntries(forms) };
  };

  return {
    // Drawn without `watched`, so the list has no `watch` entry.
    list: (visit: Visit): Promise<Markup> => desk.page(visit, read(visit, '/workspace/closeout', indexPage)),
    show(visit: Visit<{ show: string }>): Promise<Markup> {
      const { show } = visit.params;
      // `showPage` also needs the id from the address, which `read` does not pass on; the closure
      // supplies it.
      const draw = watched((view: CloseoutReview, context) => showPage(view, show, context));
      return desk.page(visit, read(visit, path`/workspace/closeout/show/${show}`, draw));
    },
    followup: (visit: Visit<{ task: string }>): Promise<Markup> =>
      desk.page(visit, read(visit, path`/workspace/closeout/followup/${visit.params.task}`, watched(followupPage))),
    coaching: (visit: Visit<{ note: string }>): Promise<Markup> =>
      desk.page(visit, read(visit, path`/workspace/closeout/coaching/${visit.params.note}`, watched(coachingPage))),
    failed: desk.failed,
    mount: desk.mount,
    stop: desk.stop,
  };
};

/**
 * The parts of a record that decide whether it counts as changed. A change anywhere else in the
 * view leaves the token as it was.
 */
interface Watched {
  revision: number;
  basis?: string;
  handoffs?: unknown;
}

/**
 * Missing parts become null in the JSON: revision 4 alone gives `[4,null,null]`. The text makes
 * `handoffs` comparable by content, not by identity.
 */
const tokenOf = ({ revision, basis, handoffs }: Watched): string => JSON.stringify([revision, basis, handoffs]);

/** Polls the record, and shows a note on the page when it has changed. */
const watched =
  <View extends Watched>(draw: Draw<View>) =>
  (view: View, context: Context) => ({
    ...draw(view, context),
    watch: { path: context.route, shown: view, token: tokenOf },
  });

export type CloseoutUI = ReturnType<typeof createCloseoutUI>;
