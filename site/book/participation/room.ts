/** Participation: a member's private evidence, and its review by staff. */
import { isRefusal, messageOf } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import { closedPage } from '../../kit/small-markup.ts';
import type { ParticipationUI } from './community-participation.ts';

/**
 * Connects the participation pages to the app: addresses, forms and events are registered here,
 * while the code behind them is loaded when it is needed. Pages are drawn through the
 * participation screen, and the import and apply forms go straight to import-page.ts. The same
 * drawing functions serve a member's addresses and those under work/. Forms and listeners are tied
 * together by the data-participation-form kind that page-parts.ts writes. The declaration gives
 * the screen its type in the shared Screens interface.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    participation: ParticipationUI;
  }
}

/** Confirmation questions, asked before these forms are sent. */
const questions: Record<string, string> = {
  review: 'Apply this reviewed decision and recalculate the affected credit?',
  apply: 'Import only the reviewed seat-level evidence? Unmatched admissions stay anonymous.',
};

/**
 * True means that the reader was asked and refused. A kind without a question, such as 'filter',
 * gives false with no dialog. The submit listener below takes the event just when this is true and
 * stops it with an empty run, so a refused form goes no further.
 */
const isDeclined = ({ dataset }: HTMLElement): boolean => {
  const question = questions[dataset.participationForm ?? ''];
  return question !== undefined && !confirm(question);
};

/** If a record cannot be shown, the page offers the list of records. */
const failed = (failure: unknown): Markup =>
  closedPage(
    'Page unavailable',
    messageOf(failure),
    html`<a class="pill" href="#/participation">Your Participation</a>${
      !isRefusal(failure) && html`<button type="button" class="pill" data-action="page-retry">Try again</button>`
    }`,
  );

/**
 * The browser evaluates a module once however often it is imported, so the change, click and
 * submit handlers share the same kept reports and members.
 */
const importing = () => import('./import-page.ts');

export const openRoom: OpenRoom = (shell) => {
  // Asks the shell at each use, not once when the room opens.
  const screen = () => shell.screen('participation');
  const page = { catalogue: 'none', screen: 'participation' } as const;
  const list = { ...page, draw: (visit: Visit) => screen().call('list', visit) };
  const report = { ...page, draw: (visit: Visit) => screen().call('report', visit) };
  const entry = { ...page, draw: (visit: Visit) => screen().call('entry', visit) };
  const ticketReport = { ...page, draw: (visit: Visit) => screen().call('ticketReport', visit) };
  const provider = { ...page, draw: (visit: Visit<{ report: string }>) => screen().call('provider', visit) };
  const review = { ...page, draw: (visit: Visit<{ correction: string }>) => screen().call('review', visit) };
  const record = { ...page, draw: (visit: Visit<{ record: string }>) => screen().call('record', visit) };
  // Must match the attribute that participationForm writes, or the form is not picked up.
  const form = (kind: string) => `[data-participation-form="${kind}"]`;
  // The pattern participation/:record also fits participation/report by shape, so the fixed paths
  // are listed first; keep that order unless the router is known to rank them itself. The failed
  // page is given to the member's addresses with an id, and its link leads to the member's list.
  return {
    name: 'participation',
    screens: { participation: async () => (await import('./community-participation.ts')).createParticipationUI(shell) },
    routes: [
      { ...list, path: 'participation' },
      { ...report, path: 'participation/report' },
      { ...entry, path: 'participation/entry' },
      { ...ticketReport, path: 'participation/import' },
      route({ ...provider, path: 'participation/provider/:report', failed }),
      route({ ...review, path: 'participation/review/:correction', failed }),
      route({ ...record, path: 'participation/:record', failed }),
      { ...list, path: 'work/participation' },
      { ...report, path: 'work/participation/report' },
      { ...entry, path: 'work/participation/entry' },
      { ...ticketReport, path: 'work/participation/import' },
      route({ ...provider, path: 'work/participation/provider/:report' }),
      route({ ...review, path: 'work/participation/review/:correction' }),
      route({ ...record, path: 'work/participation/:record' }),
    ],
    forms: [
      ...(['filter', 'report', 'entry', 'propose', 'review', 'seen'] as const).map((kind) =>
        deferredForm(form(kind), async () => (await screen().ready()).forms[kind]),
      ),
      ...(['import', 'apply'] as const).map((kind) =>
        deferredForm(form(kind), async () => (await importing()).importForms(shell)[kind]),
      ),
    ],
    guarded: ['[data-participation-form]'],
    listeners: [
      { on: 'submit', hook: '[data-participation-form]', takes: isDeclined, stops: true, run() {} },
      { on: 'change', hook: form('report'), run: (report) => screen().call('showMemory', report as HTMLFormElement) },
      {
        on: 'change',
        hook: `${form('import')} [name=file]`,
        // The chooser is passed on, not the file, so loadReport reads whatever is chosen once the
        // module has arrived.
        run: async (chooser) => (await importing()).loadReport(chooser as HTMLInputElement),
      },
      {
        on: 'click',
        hook: '[data-participation-build-rows]',
        // The report is kept under the form, and the column choices are read from it, so the
        // button's surrounding form is what reviewSeats needs.
        run: async (button) => (await importing()).reviewSeats(button.closest('form') as HTMLFormElement),
      },
    ],
  };
};
