/** The tools of the review tabs: search and filter, the count of a batch, and sections that stay open or closed. */
import { options } from '../../kit/forms/form-controls.ts';
import { built, html, type Value } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { button, emptyLine, note } from '../../kit/parts.ts';
import { sought } from '../../kit/words.ts';

/**
 * The inner keys are compared with `data-staff-status`, so they must match the statuses given to
 * the sections. A tab that is missing here gets no search or filter.
 */
const statusChoices: Record<string, Record<string, string>> = {
  'account approvals': { ready: 'email confirmed', unconfirmed: 'waiting for email' },
  'profile approvals': { pending: 'pending', approved: 'approved', rejected: 'changes requested', denied: 'denied' },
  'band access': { pending: 'pending requests', approved: 'approved links' },
};

/** Kept until the site is reloaded or another member signs in. */
const memory = {
  user: '',
  sections: new Map<string, boolean>(),
  filters: new Map<string, { search: string; status: string }>(),
};

export const listControls = (tab: string): Value =>
  statusChoices[tab] &&
  html`<div class="stack tight" data-staff-tools>
    <div class="filter-bar">
      <div class="filter-search"><input type="search" data-staff-search placeholder="Search records" aria-label="Search this staff list"></div>
      <div class="filter-choices"><select data-staff-filter aria-label="Filter staff list">${options(Object.entries({ all: 'all', ...statusChoices[tab] }))}</select></div>
      <p class="filter-count" aria-live="polite" data-staff-list-count></p>
    </div>
    ${emptyLine(html`No records match these filters. ${button('Reset filters', { small: true })}`, { attributes: html`data-staff-empty hidden` })}
  </div>`;

/**
 * To be used only on a list that has its tools; without them both fields are null despite the
 * casts.
 */
const controlsOf = (list: Element) => ({
  search: list.querySelector('[data-staff-search]') as HTMLInputElement,
  filter: list.querySelector('[data-staff-filter]') as HTMLSelectElement,
});

/** The text of a record, without its form: that text is the same for every record, and would match all of them. */
const wordsOf = (node: Node): string =>
  node instanceof HTMLFormElement
    ? ''
    : node.firstChild
      ? [...node.childNodes].map(wordsOf).join('')
      : (node.textContent ?? '');

/**
 * Hides each item that fails the search or the filter, then updates the count and the line for an
 * empty result.
 */
export const filterStaffList = (list: Element): void => {
  const { search, filter } = controlsOf(list);
  const wanted = sought(search.value.trim());
  const items = [...list.querySelectorAll<HTMLElement>('[data-staff-item]')];
  for (const item of items) {
    // The text is gathered at the first real search and kept on the element, so later keystrokes
    // need not walk the record again. Text supplied when the section was drawn is left alone.
    if (wanted) item.dataset.staffSearchText ??= wordsOf(item);
    const { staffStatus, staffSearchText = '' } = item.dataset;
    // With the filter at `pending`, an approved item is hidden because neither `all` nor
    // `approved` equals it. An empty search is contained in every text, so it hides nothing.
    item.hidden = !['all', staffStatus].includes(filter.value) || !sought(staffSearchText).includes(wanted);
  }
  const shown = items.filter(({ hidden }) => !hidden).length;
  list.querySelector('[data-staff-list-count]')?.replaceChildren(`${shown} of ${items.length} shown`);
  list.querySelector('[data-staff-empty]')?.toggleAttribute('hidden', shown > 0);
};

/**
 * Values set from code fire no event. The single `input` event is enough, because its listener
 * reads both fields, stores them and filters again.
 */
const resetFilters = (list: Element): void => {
  const { search, filter } = controlsOf(list);
  search.value = '';
  filter.value = 'all';
  search.dispatchEvent(new Event('input', { bubbles: true }));
};

const mountList = (list: HTMLElement, tab: string): void => {
  const tools = list.querySelector('[data-staff-tools]');
  // Without any items there is nothing to search, so the tools are taken off the page.
  if (!tools || !list.querySelector('[data-staff-item]')) return void tools?.remove();
  list.dataset.staffList = 'true';
  const { search, filter } = controlsOf(list);
  const kept = memory.filters.get(tab);
  search.value = kept?.search ?? '';
  filter.value = kept?.status ?? 'all';
  // Listens on the tools as a whole, since events from both fields bubble up to them.
  for (const type of ['input', 'change'])
    tools.addEventListener(type, () => {
      memory.filters.set(tab, { search: search.value, status: filter.value });
      filterStaffList(list);
      // The links are in a section of their own, which must be open to show what was found.
      if (search.value.trim() || filter.value !== 'all')
        list.querySelector('.staff-section:has([data-staff-item]:not([hidden]))')?.setAttribute('open', '');
    });
  tools.querySelector('button')?.addEventListener('click', () => {
    resetFilters(list);
    search.focus();
  });
  // Applies the restored filters and writes the first count. No event is fired, so this does not
  // open a section.
  filterStaffList(list);
};

/**
 * Another user starts with nothing remembered. This check has to come before the lists and
 * sections read the memory, or they would show the previous member's searches.
 */
export const mountStaffUI = (page: HTMLElement, tab: string, userId: string): void => {
  if (memory.user !== userId) Object.assign(memory, { user: userId, sections: new Map(), filters: new Map() });
  mountList(page, tab);
  for (const form of page.querySelectorAll('form[id^=bulk-]')) {
    const count = () =>
      form
        .querySelector('.action-bar [role=status]')
        ?.replaceChildren(`${form.querySelectorAll('[data-picker] input:checked').length} selected`);
    form.addEventListener('change', count);
    // Boxes may already be checked when the page is drawn, so the count is not left until the
    // first change.
    count();
  }
  for (const section of page.querySelectorAll<HTMLDetailsElement>('.staff-section')) {
    // The tab is part of the key, so equal anchors in two tabs do not share a state. A section not
    // seen before starts closed.
    const key = `${tab}:${section.dataset.viewAnchor}`;
    section.open = memory.sections.get(key) ?? false;
    section.addEventListener('toggle', () => memory.sections.set(key, section.open));
  }
};

/**
 * Rebuilds the key used in the address from the form's markers. A band form with user 3 and band 7
 * gives `band:3|7`, and a profile form gives the user, a bar and the type. Other forms give
 * `undefined`, which matches no key.
 */
const reviewKeyOf = ({ dataset: marks }: HTMLFormElement): string | undefined =>
  marks.accountReview ??
  (marks.sharedReview && `page:${marks.sharedReview}`) ??
  (marks.bandReview && `band:${marks.userId}|${marks.bandReview}`) ??
  (marks.profileReview && `${marks.profileReview}|${marks.type}`);

const notLoaded =
  'This item is not in the loaded page. It may have been handled or fall outside the current filter. Refresh the queue and check its recorded status.';

/** Moves the reader to the form of the record in the address. */
export const focusReviewItem = (page: HTMLElement, key: string): void => {
  const form = [...page.querySelectorAll('form')].find((one) => reviewKeyOf(one) === key);
  if (!form) return void page.prepend(built(note('stale', notLoaded)));
  // A remembered filter could be hiding the record, so it is cleared before the form is opened.
  resetFilters(page);
  unfold(form);
  // Lets a script focus the form without making it a stop for the Tab key.
  form.tabIndex = -1;
  // Waits for the next frame, after the section has been opened. Focus is told not to scroll, so
  // that only the centring below moves the page.
  requestAnimationFrame(() => {
    form.focus({ preventScroll: true });
    form.scrollIntoView({ block: 'center' });
  });
};
