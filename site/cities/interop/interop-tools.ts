/** The screen of connections and exports. Every change and every export is previewed, then confirmed. */
import { beforeWrite, messageOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { stack, workSpace } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type {
  ConnectionsView,
  ExportFile,
  InteropPreview,
  PublicCalendarPreview,
} from '../../records/interop-records.ts';
import { exactData } from '../shared/exact-data.ts';
import { connectionsPage } from './connections.ts';
import { exportsPage } from './exports.ts';
import type { InteropPage } from './interop-page.ts';
import { calendarResult } from './public-calendar.ts';
import { narrowShowChoices } from './show-export.ts';
import './interop.css';

/**
 * Draws the connection and export pages and runs their forms. A route method loads a page and
 * keeps it in `read`; `mount` then takes it as `shown`, from which the form handlers get the route
 * and body to send, so a page must be drawn before it is mounted. Forms with a `write` pass
 * through the shared review: input, preview, panel, apply, done. The public calendar form has its
 * own sender, which only fills a result area. After a conflict, the page is loaded again through
 * its own `load`, and `listening` ends whatever belongs to an earlier mount.
 */
interface Asked {
  route: string;
  body: Record<string, unknown>;
}

/** A page, and a function that loads it again. */
type Loaded = InteropPage & { load(): Promise<InteropPage> };

const part = (hook: string) => document.querySelector<HTMLElement>(`[data-interop] ${hook}`);
const latestButton = '[data-interop-action=latest]';

/** Shows one message at a time in the form. */
const say = (line: 'error' | 'said', message: string): void => {
  // Both lines are rewritten on each call, so the line not named is emptied. An empty message
  // therefore clears both.
  for (const one of ['error', 'said']) part(`[data-interop-${one}]`)?.replaceChildren(one === line ? message : '');
};

/** Only an export has no intent. */
const isExport = ({ body }: Asked): boolean => !body.intent;

const attributes = html`data-interop`;

export const createInteropTools = (shell: ScreenHelpers) => {
  const { api } = shell;
  let read: Loaded | undefined;
  let shown: Loaded | undefined;
  let listening: AbortController | undefined;

  // The steps are built for the route at hand, because one review serves pages that write to
  // different routes.
  const stepsAt = (route: string) => signed<object, InteropPreview, ExportFile>(api, route);

  const review = reviewPage<Asked, InteropPreview, ExportFile>(shell, {
    preview: ({ route, body }) => stepsAt(route).preview(body),
    apply: ({ route, body }, preview, requestId) => stepsAt(route).apply(body, preview, requestId),
    input(_, data) {
      // A page without `write` stops here, before a request is made. The message line is cleared
      // next, so that the words of an earlier download don't stand beside a new preview.
      if (!shown?.write) throw new Error('Open this page again.');
      say('said', '');
      return { route: shown.write.route, body: shown.write.body(data) };
    },
    panel(preview, asked) {
      const { effect, consent, rows, entry, url } = preview;
      const { intent, accountLabel: account, purposeNote: purpose } = asked.body;
      // Only null or undefined moves on to the next choice, so an export with no rows still shows
      // an empty list. For a preview with neither rows nor an entry, the typed account and purpose
      // are shown with the URL; JSON leaves out those that are undefined.
      const data = rows ?? entry ?? { account, url, purpose };
      return {
        title: `Review exact ${isExport(asked) ? 'export scope' : intent}`,
        body: html`<p>${effect || consent}</p>${exactData(JSON.stringify(data, null, 2))}`,
        confirm: isExport(asked) ? 'Download this exact export' : 'Confirm this change',
      };
    },
    texts: { refused: ' Your entries are retained.', failed: ' Your proposed entries remain here.' },
    done(file, asked) {
      // A change is followed by a redraw with its message. An export changes no record here, so
      // the page stays and the returned file is saved.
      if (!isExport(asked)) return drawAfterWrite(shell, { message: 'Reviewed change saved.' });
      saveFile(new Blob([file.body], { type: file.type }), file.filename);
      return say('said', 'Selected export downloaded. Consent applies to this show only; no marketing rights.');
    },
    hooks: {
      panel: html`data-interop-preview`,
      confirm: html`data-interop-action="confirm"`,
      cancel: html`data-interop-action="cancel"`,
    },
  });

  /** Unchanged fields get the newest values, typed ones stay, and consent must be given again. */
  const readLatest = async (section: Element, page: Loaded, signal: AbortSignal): Promise<void> => {
    try {
      const latest = await page.load();
      // The page may have been left during the load. Going on would put the old page's record into
      // `shown` and draw over the new one.
      if (signal.aborted) return;
      // The open preview belongs to the record read before, so it goes before the newer record
      // takes its place.
      review.drop();
      // The page's `load` is carried over, so that a second conflict can be resolved in the same
      // way.
      shown = { ...latest, load: page.load };
      redraw(section, latest.markup);
      say('said', latest.renewed ?? '');
      part('[name=intent]')?.focus();
    } catch (failure) {
      if (!signal.aborted) say('error', messageOf(failure));
    }
  };

  const calendar: Sending<PublicCalendarPreview> = {
    inert: true,
    tail: ' Your entries are retained.',
    onConflict: 'kept',
    // Every form entry becomes a query pair, and blank fields are sent too: an open date range
    // gives `from=&to=`.
    send: (_, data) =>
      beforeWrite(api(`/integration-tools/public-preview?${new URLSearchParams([...data] as string[][])}`)),
    saved(preview, form) {
      // An answer that comes after the form has left the document is dropped, and so is one with
      // no result area to fill.
      const result = form.isConnected && part('[data-public-result]');
      if (!result) return;
      fill(result, calendarResult(preview));
      result.focus();
    },
  };

  // The abort removes the section's listeners and also tells a running `readLatest` not to draw.
  const stop = (): void => {
    listening?.abort();
    review.stop();
  };

  return {
    async connections({ params, fresh }: Visit<{ connection?: string }>): Promise<Markup> {
      // `load` keeps this visit's parameters, so reading again after a conflict returns the same
      // connection. Only the first read goes through `fresh`.
      const load = async () =>
        connectionsPage(await api<ConnectionsView>('/admin/integration-connections'), params.connection);
      read = { ...(await fresh(load())), load };
      return stack(read.markup, { gap: 'loose', attributes });
    },
    async exports({ params, fresh }: Visit<{ tab?: string; show?: string }>): Promise<Markup> {
      const load = () => exportsPage(shell, params.tab, params.show);
      read = { ...(await fresh(load())), load };
      return workSpace(read.markup, { attributes });
    },
    mount(root: HTMLElement): void {
      const section = root.querySelector('[data-interop]');
      if (!section) return;
      // The handlers use `shown`, not `read`, since a later draw can replace `read` while this
      // page is still the mounted one.
      shown = read;
      // Without this, mounting twice on one section would run each handler twice.
      listening?.abort();
      listening = new AbortController();
      const { signal } = listening;
      const on = (type: string, run: (event: Event) => unknown) => section.addEventListener(type, run, { signal });
      // Applies a search text that is already in the field when the page is mounted.
      narrowShowChoices(section);
      on('input', ({ target }) => {
        if ((target as HTMLInputElement).name === 'search') narrowShowChoices(section);
        // Clear the result, so that only the scope in the form can be copied.
        const result = part('[data-public-result]');
        // Input inside the result itself, such as in its copy box, must not clear it.
        if (result && !result.contains(target as Node)) fill(result, nothing);
      });
      // Only a 409 on a page with a `renewed` message is handled here, by offering the button to
      // read the source again. Other refusals keep their default handling.
      on('kx-write-refused', (event) => {
        if ((event as CustomEvent).detail !== 409 || !shown?.renewed) return;
        event.preventDefault();
        part(latestButton)?.removeAttribute('hidden');
      });
      // The listener sits on the section, so it still works after a redraw has replaced the
      // button. The button is disabled during the read, which prevents a second one from the same
      // click target.
      on('click', ({ target }) => {
        const button = (target as Element).closest<HTMLButtonElement>(latestButton);
        const page = shown;
        if (button && page) void whileDisabled([button], () => readLatest(section, page, signal));
      });
    },
    stop,
    calendar: calendar as Sending<unknown>,
    reviewed: review.form,
  };
};

export type InteropTools = ReturnType<typeof createInteropTools>;
