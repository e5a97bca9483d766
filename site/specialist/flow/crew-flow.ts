/** The frame of all tools: their filters, their pages, and the sending of their forms. */
import { apiError, beforeWrite, path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { entriesOf } from '../../kit/forms/path-form.ts';
import { hasTyping, keepTyping } from '../../kit/forms/typing.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { deskHead, linkButton, titleOfShow, workSpace } from '../../kit/parts.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { type Fields, type FlowTool, tools } from './tools.ts';
import './flow.css';

/**
 * One loaded page: its address, its tool and the data it was drawn from. They travel together from
 * page to mount and on to the form handlers.
 */
interface Opened {
  section: string;
  show: string;
  tool: FlowTool;
  view: unknown;
}

/**
 * Names of tick boxes. The browser leaves out an unticked one, and a ticked one is sent as true in
 * place of its text.
 */
const ticks = ['shared', 'reviewed', 'conflictChecked'];

const isPreview = ({ dataset }: HTMLFormElement): boolean => Boolean(dataset.flowMode?.endsWith('preview'));
const isFilter = ({ dataset }: HTMLFormElement): boolean => Boolean(dataset.flowMode?.endsWith('filter'));

/**
 * Loads and draws a tool in page, brings it to life in mount, and sends its forms through form.
 * The read map hands the loaded data from page to mount; shown tells the form handlers what is on
 * screen, so they depend on mount having run.
 */
export const createCrewFlowUI = (shell: ScreenHelpers) => {
  let actor = '';
  // Kept by section and not by show, so a tool opens with the same filters for the next show.
  const filters = new Map<string, Fields>();
  /** The loaded data of each page, until it is mounted. */
  const read = new Map<string, Opened>();
  // The mounted page with its element, and the last review shown in it.
  let shown: (Opened & { surface: HTMLElement; review?: Markup }) | undefined;
  let life = new AbortController();

  // Gives the mounted page only if it is still this one. Work that ends after the member moved on
  // gets undefined and leaves the new page alone.
  const shownTool = (section: string, show: string) =>
    shown?.section === section && shown.show === show ? shown : undefined;

  const page = async (section = '', show = ''): Promise<Markup> => {
    // Another member starts without the filters and the review of the one before.
    if (actor !== shell.userId()) {
      actor = shell.userId();
      filters.clear();
      shown = undefined;
    }
    const row = tools.get(section);
    if (!row) throw apiError('This crew tool is unavailable.', 404);
    if (row.show === 'required' && !show) throw apiError('Open this tool from a show workspace.', 404);
    // The show is spread last, so the one in the address wins over a stored filter named show. A
    // row that puts the show in the path gets it from the tail below.
    const query = new URLSearchParams({ ...filters.get(section), ...(row.show === 'query' && show && { show }) });
    const tail = show && row.show && row.show !== 'query' ? path`/${show}` : '';
    // The tool's code and its records are fetched side by side, as neither needs the other.
    const [tool, view] = await Promise.all([
      row.load(shell),
      shell.api<{ title?: string }>(withQuery(`/workspace/flow/${section}${tail}`, query)),
    ]);
    // mount builds the same key from data-flow-section and data-flow-id. If the two spellings
    // differ, it finds nothing and the tool is not started.
    read.set(`${section}/${show}`, { section, show, tool, view });
    const title = show && (tool.title?.(view) ?? view.title);
    const { surface, review } = shownTool(section, show) ?? {};
    // A redraw repeats the review only while one of its forms holds typed text. Otherwise the
    // review is dropped.
    const isReviewInUse = [...(surface?.querySelectorAll('[data-flow-result] form') ?? [])].some(hasTyping);
    return workSpace(
      [
        deskHead({
          title: title ? titleOfShow(title, row.heading) : row.heading,
          line: row.line,
          ways: row.leadsToShow && show && linkButton(path`#/work/show/${show}`, 'Open show workspace'),
        }),
        tool.draw(view, show, isReviewInUse ? review : undefined),
      ],
      {
        className: section === 'day' ? 'crew-flow night-size' : 'crew-flow',
        attributes: html`data-flow-section="${section}" data-flow-id="${show}" data-work-event="${show}" ${section === 'rehearsal' && html`data-rehearsal-surface`}`,
      },
    );
  };

  /**
   * Shows other records of a tool. Text that was written about the earlier ones is offered for copying. Filters that
   * cannot be loaded are not stored: the tool would always open with the error.
   */
  const filter = async (section: string, fields: Fields): Promise<void> => {
    const before = filters.get(section) ?? {};
    // Stored before drawing because page builds its query from this map.
    filters.set(section, fields);
    const forms = shown?.surface.querySelectorAll('form') ?? [];
    const isDrawn = await drawBeside(forms, () => shell.render({ again: 'read' }));
    // The earlier filters return only if these are still the stored ones. A later choice made
    // during the loading is not overwritten.
    if (isDrawn === false && filters.get(section) === fields) filters.set(section, before);
  };

  const stop = (): void => life.abort();

  const mount = (root: HTMLElement): void => {
    // Comes first, so that the listeners of the earlier page end even when the new one is not a
    // crew tool.
    stop();
    const surface = root.querySelector<HTMLElement>('.crew-flow');
    const opened = surface && read.get(`${surface.dataset.flowSection}/${surface.dataset.flowId}`);
    const before = opened && shownTool(opened.section, opened.show);
    // The fresh data goes over the earlier, and a review of the same section and show is carried
    // along.
    shown = opened ? { ...before, ...opened, surface } : undefined;
    if (!opened) return;
    life = new AbortController();
    opened.tool.mount?.({
      shell,
      surface,
      view: opened.view,
      signal: life.signal,
      before: before?.surface,
      filter: (fields) => filter(opened.section, fields),
    });
  };

  /** Text typed in the last review is kept in the next one. */
  const showReview = (review: Markup): void => {
    const outlet = shown?.surface.querySelector('[data-flow-result]');
    if (!shown || !outlet) return;
    // The typed text has to be taken before fill replaces the old review, and goes back into the
    // new one afterwards.
    const typing = keepTyping(outlet);
    shown.review = review;
    fill(outlet, review);
    typing.restore(outlet);
    // Focus must not scroll, since the next line does that and puts the start of the review at the
    // top.
    outlet.querySelector<HTMLElement>('h2[tabindex]')?.focus({ preventScroll: true });
    outlet.scrollIntoView({ block: 'start' });
  };

  const form = sending({
    beside: (element: HTMLFormElement) => shown?.tool.body?.(element),
    async send(element: HTMLFormElement, data: FormData, requestId: string) {
      // Remembered at sending, so that saved deals with the page the form came from, even if
      // another one is open by then.
      const opened = shown as Opened;
      const sent = entriesOf(data);
      // A filter form sends nothing here; saved hands its fields to filter, which loads the
      // records.
      if (isFilter(element)) return { opened, sent, answer: {} };
      // Later parts win: the ticks replace the raw form text, the tool's own body replaces both,
      // and requestId goes last so that nothing can replace it.
      const asked = shell.api<Fields>(`/workspace/flow/${element.dataset.flowForm}`, 'POST', {
        ...sent,
        ...Object.fromEntries(ticks.filter((name) => data.has(name)).map((name) => [name, true])),
        ...opened.tool.body?.(element),
        requestId,
      });
      return { opened, sent, answer: await (isPreview(element) ? beforeWrite(asked) : asked) };
    },
    async saved({ opened: { section, show, tool, view }, sent, answer }, element) {
      if (isFilter(element)) return filter(section, sent);
      // A review whose page is no longer open is not shown.
      if (isPreview(element))
        return shownTool(section, show) && tool.preview && showReview(tool.preview(answer, show, sent, view));
      // A tool without a saved hook, or one that returns nothing, gets these defaults.
      const {
        message = 'Saved.',
        approval = sent.status === 'passed',
        filters: next,
      } = tool.saved?.(answer, element) || {};
      // Set before the redraw, which reads the filters again.
      if (next) filters.set(section, next);
      // If the member has moved on, a toast tells of the saving and the current page is not
      // redrawn.
      if (shownTool(section, show)) await drawAfterWrite(shell, { message, success: true, approval });
      else shell.toast(message);
    },
    /** A form can be sent again after loading the newest record, but a review must be repeated. */
    async onConflict(element: HTMLFormElement) {
      // A field named proof marks a review form. The error stops it here, before the redraw that
      // other forms get.
      if (element.elements.namedItem('proof')) throw new Error('A review has no newer record.');
      element.dataset.flowConflict = '';
      await drawLatest(shell);
    },
  });

  return { page, mount, stop, form };
};

export type CrewFlowUI = ReturnType<typeof createCrewFlowUI>;
