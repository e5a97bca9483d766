/**
 * The members' shows page. The catalogue is loaded once, and searched on the page itself. The address holds all
 * filters: each change writes a new address, and the page is drawn from that.
 */

import { keepFocusOnPress } from '../../kit/forms/disabling.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { redrawAs } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { Session } from '../../records/session-records.ts';
import type { ShowDiscoveryCatalog } from '../../records/show-answers.ts';
import { walkDays } from '../shared/month-sheet.ts';
import { type Discovery, discover, matchingShows } from './discovery.ts';
import { pulseCalendar } from './discovery-calendar.ts';
import { buttonChanges, buttonLandings, type Landing } from './discovery-changes.ts';
import { discoveryPage } from './discovery-page.ts';
import { prepareSearch } from './show-discovery.ts';
import type { FilterKey } from './show-filter-labels.ts';
import { readShowFilters, type ShowFilters, showFilterHash } from './show-filters.ts';

type Shell = Pick<ScreenHelpers, 'readdress' | 'render' | 'state'>;

export type ShowsUI = ReturnType<typeof createShowsUI>;

/** Milliseconds without typing before the address is updated: browsers limit how often it may change. */
const rest = 300;

/** The count changes with every letter, so it is only read aloud when typing pauses. */
const hushCount = (page: Element): void => page.querySelector('[role=status]')?.setAttribute('aria-live', 'off');
const tellCount = (): void => {
  const line = document.querySelector('.discovery-bar [role=status]');
  line?.removeAttribute('aria-live');
  // Replace the text, so that screen readers read only the new part.
  line?.replaceChildren(...[...line.childNodes].map((part) => part.cloneNode(true)));
};

export const createShowsUI = ({ readdress, render, state }: Shell) => {
  keepFocusOnPress('[data-action^="sd-"]');

  let held: { session: Session; catalog: ShowDiscoveryCatalog };
  /** A search whose results are already shown, but which is not in the address yet. */
  let typed: { from: string; to: string; form: Element } | undefined;
  let resting: ReturnType<typeof setTimeout> | undefined;
  const drawings = loadGuard();

  const settle = (): void => {
    clearTimeout(resting);
    const { from, to = '', form } = typed ?? {};
    if (typed) tellCount();
    typed = undefined;
    if (!form || from !== location.hash) return;
    readdress(to);
    forgetTyping(form);
  };

  const present = (): Discovery => {
    settle();
    return discover(held.catalog, location.hash, state);
  };

  /** Updates the current page for an address: the first cards in the next frame, the others right after it. */
  const draw = (hash: string, isTyped = false): Promise<void> => {
    const isNewest = drawings.begin();
    const section = document.querySelector('.discovery') as Element;
    const discovery = discover(held.catalog, hash, state);
    const matching = matchingShows(discovery);
    const { page } = discovery.filters;
    const put = (batches: number): void => {
      discovery.filters.page = batches;
      const next = built(discoveryPage(discovery, matching)).firstElementChild as Element;
      next.toggleAttribute('data-changed', true);
      if (isTyped) hushCount(next);
      redrawAs(section, next);
    };
    put(page - 2 / 3);
    return new Promise((painted) => requestAnimationFrame(() => setTimeout(painted))).then(() => {
      if (isNewest()) put(page);
    });
  };

  const commit = async (
    { filters }: Discovery,
    change: Partial<ShowFilters>,
    { focus, heir = '.discovery-results', push = false }: Landing = {},
  ): Promise<void> => {
    const chosen = { ...filters, ...change };
    const isOfArchive = chosen.view === 'timeline' || chosen.view === 'poster wall';
    if (filters.archive && !chosen.archive && isOfArchive) chosen.view = 'list';
    const hash = showFilterHash(chosen);
    readdress(hash, push);
    const land = (place: string): void => {
      if (location.hash === hash) document.querySelector<HTMLElement>(place)?.focus({ preventScroll: !push });
    };
    const whole = held.session === state.session ? draw(hash) : await render();
    if (focus) land(focus);
    // The focused control may disappear only with the last cards.
    await whole;
    if (document.activeElement === document.body) land(focus ?? heir);
  };

  /** Shows results while the member types. */
  const search = (field: HTMLInputElement): void => {
    const from = location.hash;
    const to = showFilterHash({ ...readShowFilters(from), q: field.value, day: '', page: 1 });
    void draw(to, true);
    typed = { from, to, form: field.form as Element };
    clearTimeout(resting);
    resting = setTimeout(settle, rest);
  };

  return {
    async page({ fresh }: Visit, catalog: Promise<ShowDiscoveryCatalog>): Promise<Markup> {
      const session = state.session;
      held = { session, catalog: await fresh(catalog) };
      return discoveryPage(present());
    },

    async action(button: HTMLElement): Promise<void> {
      const verb = button.dataset.action?.replace('sd-', '') ?? '';
      const discovery = present();
      const change = buttonChanges[verb]?.(discovery, button.dataset);
      if (change) await commit(discovery, change, buttonLandings[verb]?.(button));
      if (change?.day) pulseCalendar(document, change.day);
    },

    /** Opens the popup of a filter button. */
    async filter(button: HTMLElement): Promise<void> {
      const { openFilter } = await import('./show-filter-popups.ts');
      openFilter(button.nextElementSibling as HTMLDialogElement, button.dataset.sdOpen as FilterKey, present());
    },

    /** Handles the search form, and the form in a filter's popup. */
    async submit(form: HTMLFormElement, data: FormData): Promise<void> {
      const key = form.dataset.sdFilter as FilterKey | undefined;
      const discovery = present();
      const chosen = key
        ? (await import('./show-filter-changes.ts')).filterChanges[key](data, discovery)
        : { q: String(data.get('q')) };
      form.closest('dialog')?.close();
      await commit(discovery, { ...chosen, day: '', page: 1 }, key && { focus: `[data-sd-open="${key}"]` });
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector<HTMLElement>('.discovery');
      const field = section?.querySelector<HTMLInputElement>('#show-discovery-search input');
      if (!section || !field) return;
      field.addEventListener('focus', () => prepareSearch(held.catalog.events), { once: true });
      field.addEventListener('input', () => search(field));
      field.addEventListener('change', settle);
      showFilter(section.querySelector('.show-filters [data-filter-active]'));
      section.addEventListener('focusin', ({ target }) =>
        showFilter((target as Element).closest('.show-filters > :focus-visible')),
      );
      section.addEventListener('click', openCard);
      section.addEventListener('keydown', walkDays);
      section.addEventListener('error', loseFlyer, true);
    },
  };
};

const controls = 'a, button, input, select, textarea, label, summary';

/** A press anywhere on a card opens its show, but its text can still be selected. */
const openCard = ({ target }: Event): void => {
  const card = (target as Element).closest('[data-show-id]');
  if (card && !(target as Element).closest(controls) && getSelection()?.isCollapsed !== false)
    card.querySelector<HTMLElement>('h3 a')?.click();
};

/** On a phone, the filters are one scrolling row. Browsers leave a focused one half out of sight. */
const showFilter = (filter: Element | null): void =>
  filter?.scrollIntoView({ block: 'nearest', inline: 'center', behavior: 'instant' });

const loseFlyer = ({ target }: Event): void => {
  const card = (target as Element).closest<HTMLElement>('[data-show-id]');
  if (!card || !(target instanceof HTMLImageElement)) return;
  card.dataset.hasShowArt = 'false';
  target.replaceWith(built(html`<span class="lost-flyer">Flyer unavailable</span>`));
};
