/** The desk's page with its ten tabs, and the tools that other pages use. A tab's code loads together with its data. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { deskHead, panel, stack, statusLine } from '../../kit/parts.ts';
import { readAddress } from '../../kit/places.ts';
import type { Drawn, ScreenHelpers, Visit } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ShowOperationsView } from '../../records/operations-records.ts';
import type { RunOfShow } from '../../records/run-of-show-records.ts';
import { aboutShow, agencySpace, details, joined, pill } from '../shared/desk-parts.ts';
import { flyerPhaseReturn } from '../shared/phase-return.ts';
import { rememberPeople } from './known-people.ts';
import './operations-desk.css';

/**
 * The drawing itself is synchronous: code is awaited before, so a tab can show just what the view
 * already holds.
 */
type Draw = (view: ShowOperationsView) => Value;

const booking = () => import('./booking-tab.ts');
/**
 * Resolves once the lineup batch has loaded too, because lineupPanel and bookingTab are then drawn
 * without waiting. If that load fails, the draw that asked for it fails as well.
 */
const wholeBooking = async () => {
  const tab = await booking();
  await tab.loadLineupBatch();
  return tab;
};
const flyers = () => import('./flyers-tab.ts');
const crew = () => import('./crew-tab.ts');

/**
 * Keyed by the tab's name in the address. The schedule is left out because it draws from a request
 * of its own; page handles it.
 */
const tabs: Record<string, () => Promise<Draw>> = {
  booking: async () => (await booking()).bookingTab,
  budget: async () => (await import('./budget-tab.ts')).budgetTab,
  flyers: async () => (await flyers()).flyersTab,
  promotion: async () => (await import('./promotion-tab.ts')).promotionTab,
  partners: async () => (await import('./partners-tab.ts')).partnersTab,
  crew: async () => (await crew()).crewTab,
  changes: async () => (await import('./changes-tab.ts')).changesTab,
  publishing: async () => (await import('./publishing-tab.ts')).publishingTab,
  closeout: async () => (await import('./closeout-tab.ts')).closeoutTab,
};

/** Finance readers without financial rights are sent the ledger, but not the closeout. */
const mayOpen = ({ rights, ledger }: ShowOperationsView, tab: string): boolean =>
  rights.financial || (tab === 'budget' ? Boolean(ledger) : tab !== 'closeout');

/** Pages that consist of a single form, by tab and focus. */
const createPages: Record<string, { title: string; load: () => Promise<Draw> }> = {
  'crew/new-shift': { title: 'Post crew role', load: async () => (await crew()).postCrewRole },
  'crew/new-photo': { title: 'Post photographer role', load: async () => (await crew()).postPhotoRole },
  'flyers/new-flyer': { title: 'Commission a flyer', load: async () => (await flyers()).commissionForm },
  'flyers/new-upload': { title: 'Upload an existing flyer', load: async () => (await flyers()).uploadForm },
};

/**
 * The key that another page uses may differ from the tab it opens: release leads to the publishing
 * tab.
 */
const tools: Record<string, [label: string, tab: string]> = {
  booking: ['Lineup and offers', 'booking'],
  flyers: ['Flyer desk', 'flyers'],
  crew: ['Crew coverage', 'crew'],
  release: ['Publishing handoffs', 'publishing'],
  closeout: ['Show closeout', 'closeout'],
};

/**
 * Keys can come from the address, so inherited names must not count: a plain lookup of
 * "constructor" would find a function of Object.prototype.
 */
const entry = <Entry>(table: Record<string, Entry>, key: string): Entry | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined;

/**
 * An unknown name gets the booking tab, so a mistyped address still draws a page.
 */
const loadTab = (tab: string): Promise<Draw> => (entry(tabs, tab) ?? (tabs.booking as () => Promise<Draw>))();

/**
 * The entries of `more` are spread last and so replace the defaults. A show with neither date nor
 * venue text repeats its title there.
 */
const heading = ({ event }: ShowOperationsView, more: Partial<Parameters<typeof deskHead>[0]> = {}): Markup =>
  deskHead({
    title: event.title,
    show: joined(dayLabel(event.date), event.venue) || event.title,
    ...more,
  });

/**
 * The way back leads to Phase 2 just for flyer forms whose address yields a phase return;
 * otherwise it leads to Create. The other link knows two tabs, which suffices because createPages
 * has forms for crew and flyers alone.
 */
const createHeading = (view: ShowOperationsView, tab: string, hash: string): Markup => {
  const { id } = view.event;
  const phase = tab === 'flyers' && flyerPhaseReturn(id, hash);
  return heading(view, {
    back: phase
      ? { href: phase, label: 'Back to Phase 2' }
      : { href: path`#/work/create/${id}`, label: 'Back to Create' },
    ways: pill(path`#/operations/${id}/${tab}`, tab === 'crew' ? 'View crew coverage' : 'View flyer desk'),
  });
};

/* ---- The part of the page that an address names ---- */

const newForms: Record<string, string> = {
  'new-hold': 'hold',
  'new-flyer': 'commission',
  'new-upload': 'upload-flyer',
  'new-shift': 'shift',
};

/**
 * Scrolls to what the focus names: "shift-12" is the record with id 12, "new-shift" the form for a
 * new shift. A record wins over a form, and if neither is on the page, nothing moves.
 */
const turnTo = (root: HTMLElement, focus: string): void => {
  const [, id] = /^(?:cost|shift|offer)-(.+)/.exec(focus) ?? [];
  // The id comes from the address, so it is escaped: a quote in it would otherwise make the
  // selector invalid, and querySelector would throw.
  const record = id && root.querySelector(`.agency-record[data-id="${CSS.escape(id)}"]`);
  // Forms with an id field edit a saved record, so they are passed over in favour of the one that
  // creates.
  const form = root.querySelector(`details [data-agency-form$="/${entry(newForms, focus)}"]:not(:has([name=id]))`);
  const target = record || form;
  if (!target) return;
  // Unfolding comes before scrolling, since content of a closed fold has no position to scroll to.
  unfold(target);
  const turn = () => {
    target.scrollIntoView({ block: record ? 'start' : 'center' });
    // Focusing would scroll by itself and spoil the position just set, hence preventScroll. A
    // record has no field focused.
    form?.querySelector<HTMLElement>('select:not([hidden]), input:not([type=hidden])')?.focus({ preventScroll: true });
  };
  // The sticky header is measured within the first frame, so wait for the second.
  requestAnimationFrame(() => requestAnimationFrame(turn));
};

/**
 * Derived from the factory, so a method added to the returned object is at once part of the type
 * that room.ts registers.
 */
export type OperationsDesk = ReturnType<typeof createAgencyUI>;

export const createAgencyUI = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  // The address at the last arrival. It is how arrive tells a new visit from a redraw.
  let standsAt = '';
  // The view passes through rememberPeople so that followField can later find the people for a
  // form whose picker changes.
  const load = async (show: string): Promise<ShowOperationsView> =>
    rememberPeople(await api<ShowOperationsView>(path`/workspace/agency/show/${show}`));

  const runOfShow = async (show: string): Promise<Markup> => {
    const [view, { runOfShowPanel }] = await Promise.all([
      api<RunOfShow>(path`/workspace/agency/show/${show}/schedule`),
      import('../../production/shared/run-of-show-panel.ts'),
    ]);
    return runOfShowPanel(view);
  };

  return {
    runOfShow,

    // Starts the view, the tab's code and a form's code together, then decides what to draw,
    // because the rights arrive with the view.
    async page(visit: Visit<{ show: string; tab?: string; focus?: string }>): Promise<Markup> {
      const { show, tab = 'booking', focus } = visit.params;
      // Without a focus the key is "crew/undefined", which the table does not have.
      const createPage = entry(createPages, `${tab}/${focus}`);
      const isForLineup = focus === 'focus-lineup';
      // The finished schedule panel is wrapped in a function that ignores the view, so it can be
      // called like the other tabs.
      const asked = tab === 'schedule' ? runOfShow(show).then((panel) => () => panel) : loadTab(tab);
      const [view, drawTab, drawForm] = await Promise.all([
        load(show),
        asked,
        createPage?.load(),
        isForLineup && wholeBooking(),
      ]);
      const { title } = view.event;
      // Without the right to assign, the address of a form falls through to its tab:
      // crew/new-shift shows crew coverage.
      if (createPage && drawForm && view.rights.assign)
        return agencySpace([createHeading(view, tab, visit.hash), panel(createPage.title, drawForm(view))], title);
      if (!mayOpen(view, tab)) visit.redirect(path`#/operations/${show}/booking`);
      // True for unknown names as well, since loadTab draws booking for them; they then get the
      // venue's parts too.
      const isBooking = tab === 'booking' || !(tab === 'schedule' || entry(tabs, tab));
      const draw = isBooking ? await loadTab('booking') : drawTab;
      // The venue's policies are loaded once the page is shown, and its production sheet when it is opened.
      const ofVenue = [
        details('Venue production sheet', statusLine('Loading…'), {
          boxed: true,
          attributes: html`data-venue-sheet="${show}"`,
        }),
        html`<div data-event-practical></div>`,
      ];
      return agencySpace([heading(view), draw(view), isBooking && ofVenue], title);
    },

    /** A redraw after a save keeps the scroll position. */
    arrive({ root, visit }: Drawn): void {
      const at = readAddress('operations/:show/:tab?/:focus?', visit.segments)?.places;
      // An equal address means a redraw, which must not move the page. Without a focus, turnTo
      // gets an empty text and finds no record.
      if (at && visit.hash !== standsAt) turnTo(root, at.focus ?? '');
      // Recorded for addresses outside the desk too, so returning to the same record scrolls to it
      // again.
      standsAt = visit.hash;
      const slot = root.querySelector('[data-lineup-slot]');
      // Not awaited: the slot fills after the page is shown.
      if (slot) void booking().then((tab) => tab.fillLineupSlot(slot));
    },

    /** One tool, for the page of an assignment or another workspace; empty for an unknown key. */
    async inlineWork(show: string, key: string): Promise<Markup> {
      if (key === 'run-of-show') return runOfShow(show);
      // An unknown key leaves both undefined and returns before a request is made.
      const [label, tab] = entry(tools, key) ?? [];
      if (!label || !tab) return nothing;
      const [view, draw] = await Promise.all([load(show), loadTab(tab), tab === 'booking' && wholeBooking()]);
      // Returns nothing instead of redirecting, because the tool sits inside another page.
      if (!mayOpen(view, tab)) return nothing;
      const options = { open: true, boxed: true, className: 'agency-space', attributes: aboutShow(view.event.title) };
      return details(label, stack(draw(view), { gap: 'loose' }), options);
    },

    // Needs no mayOpen check, as that is true of booking for all rights.
    async lineup(show: string): Promise<Markup> {
      const [view, { lineupPanel }] = await Promise.all([load(show), wholeBooking()]);
      return html`<section class="agency-space" ${aboutShow(view.event.title)}>${lineupPanel(view)}</section>`;
    },
  };
};
