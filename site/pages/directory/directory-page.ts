/** The scene directory. Its whole state is its address, so Back and Forward move through earlier listings. */
import { path } from '../../kit/answers.ts';
import { latest } from '../../kit/latest.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { button, dialogFrame, fold, formFrame, hint, linkButton, submitButton, tabs } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { bindSuggestions } from '../../kit/widgets/suggestions.ts';
import { sceneSearchHeader, searchScopes } from '../../posts/shared/scene-search.ts';
import { sceneSearchShortcuts } from '../../posts/shared/search-shortcuts.ts';
import type { DirectoryResults } from '../../records/directory-records.ts';
import type { Session } from '../../records/session-records.ts';
import { capabilitiesOf, directoryTabs } from '../shared/directory-options.ts';
import { labelIn } from '../shared/page-vocabulary.ts';
import {
  capabilityOptions,
  directoryAddress,
  filterActions,
  filterChips,
  filterFields,
  inForce,
  type Parameters,
  resultCount,
} from './directory-filters.ts';
import { directoryTools, listingAddress } from './directory-parts.ts';
import { listingCard } from './listing-card.ts';
import './directory-page.css';

const adminView = ({ tab, sceneId, includeGhost }: DirectoryResults, parameters: Parameters): Markup => {
  const switched = directoryAddress({ ...parameters, tab, sceneId, page: '', includeGhost: includeGhost ? '' : '1' });
  return html`<div class="cluster">${linkButton(switched, `${includeGhost ? 'Hide' : 'Show'} ghost, private & unlisted accounts`, { small: true })}${
    includeGhost && hint('Admin view includes hidden accounts across scenes.')
  }</div>`;
};

const suggesting = html`autocomplete="off" role="combobox" aria-expanded="false" aria-haspopup="dialog" aria-controls="directory-suggestions"`;

const searchForm = ({ tab, q }: DirectoryResults, hash: string): Markup => {
  const label = `Search ${labelIn(directoryTabs, tab)}`;
  return html`<form class="suggesting" role="search" data-dir-form="search" data-key="search ${hash}">
    <input type="hidden" name="tab" value="${tab}">
    <input type="search" name="q" value="${q}" aria-label="${label}" placeholder="${label}" maxlength="120" ${suggesting}>
    ${button('Find', { submit: true })}
    <div id="directory-suggestions" class="suggestions" role="dialog" aria-label="Suggestions" hidden></div>
  </form>`;
};

interface Place {
  href: string;
  label: string;
  current: boolean;
}

/** The other places in which the same words may be found. */
const otherPlaces = (q: string, places: readonly Place[]): Markup =>
  html`<p class="dir-elsewhere">Look for “${q}” in <a href="${path`#/shows?q=${q}`}">Shows</a>${places
    .filter(({ current }) => !current)
    .map(({ href, label }) => html` <a href="${href}">${label}</a>`)}</p>`;

const nothingFound = (results: DirectoryResults, { user }: Session, places: readonly Place[]): Markup => {
  const { tab, q, sceneId } = results;
  const reset = linkButton(directoryAddress({ tab, sceneId }), 'Reset search & filters');
  // Whoever misses a friend here is most often not listed either.
  const listing =
    tab === 'people' &&
    user &&
    linkButton(path`#/directory/edit/person/${user.id}`, 'Appear in this list', { kind: 'text' });
  const ways = html`${q && otherPlaces(q, places)}<div class="actions">${reset}${listing}</div>`;
  if (inForce(results).length)
    return empty(
      'No matches for these filters',
      `Try another name or remove a filter. Your scene will stay selected.${tab === 'people' ? ' Only people who chose to appear here are found.' : ''}`,
      ways,
    );
  const why =
    tab === 'people'
      ? 'People choose whether to appear here. A public profile is not automatically a directory listing.'
      : 'No eligible public listings have been added to this category yet.';
  return empty('No listings here yet', why, ways);
};

const scenePages: [href: string, label: string][] = [
  ['#/resources', 'Scene resources'],
  ['#/opportunities', 'Scene opportunities'],
  ['#/galleries', 'Photos & Editorial'],
];

/** The same pages as cards, with what members think of them. */
const listsOf: Partial<Record<string, typeof scenePages>> = {
  artist: [['#/bands', 'Bands by reactions']],
  venue: [['#/venues', 'Venue ratings']],
};

const listingPage = (results: DirectoryResults, parameters: Parameters, session: Session): Markup => {
  const { tab, q, sceneId, total, items, page, hasMore } = results;
  const hash = directoryAddress(parameters);
  const categories = Object.entries(directoryTabs).map(([key, label]) => ({
    href: directoryAddress({ tab: key, q, sceneId }),
    label,
    current: key === tab,
  }));
  const filters = formFrame({
    body: filterFields(results),
    actions: filterActions(results, button('Apply filters', { submit: true })),
    attributes: html`data-dir-form="filters" data-mode="desktop" data-key="filters ${hash}"`,
  });
  return html`<section class="scene-directory">
    ${sceneSearchHeader(hash)}
    <div class="dir-pages">${[...scenePages, ...(listsOf[tab] ?? [])].map(([href, label]) => linkButton(href, label, { kind: 'text' }))}</div>
    ${tabs('Scene directory', categories, { className: 'dir-tabs' })}
    ${results.canIncludeGhost && adminView(results, parameters)}
    <div class="dir-narrow line-folds">
      <div class="dir-search">
        ${searchForm(results, hash)}
        ${button('Filters', { attributes: html`data-dir-filters aria-haspopup="dialog"` })}
      </div>
      ${fold('Filter directory', filters, { className: 'dir-filter-panel' })}
      <p class="dir-total" role="status">${resultCount(total)} in ${labelIn(directoryTabs, tab)}</p>
    </div>
    ${filterChips(results, parameters)}
    ${total === 0 && sceneSearchShortcuts(q, session)}
    ${items.length ? html`<div class="dir-cards">${items.map(listingCard)}</div>` : nothingFound(results, session, [...categories, ...searchScopes(hash)])}
    ${items.some(({ work }) => work) && html`<p class="dir-total">Skills are self-described.</p>`}
    ${pager({ hash, page, more: hasMore, previous: 'Previous results', next: 'More results', label: 'Directory pages' })}
    ${directoryTools(session.user?.id ?? '', true)}
  </section>`;
};

const valuesOf = (form: HTMLFormElement) => Object.fromEntries(new FormData(form)) as Parameters;

export const createDirectory = (shell: ScreenHelpers) => {
  const { api, state } = shell;
  const counts = latest();
  /** The listing on the page, and the parameters that it was asked for with. */
  let shown: { results: DirectoryResults; parameters: Parameters };

  const read = (parameters: Parameters) => {
    const sceneId = parameters.sceneId || state.session.navigation?.sceneId || 'scene-morvane';
    return api<DirectoryResults>(`/scene-directory?${new URLSearchParams({ ...parameters, sceneId })}`);
  };
  const inSameView = (parameters: Parameters) =>
    read({ ...parameters, includeGhost: shown.results.includeGhost ? '1' : '' });

  bindSuggestions({
    controls: '[data-dir-form="search"]',
    box: '.suggestions',
    async lookUp(q) {
      const { items } = await inSameView({ ...shown.parameters, tab: shown.results.tab, q, page: '1' });
      const links = items
        .slice(0, 6)
        .map(
          ({ href, name, scene }) => html`<a href="${listingAddress(href)}"><b>${name}</b> <small>${scene}</small></a>`,
        );
      return links.length ? html`${links}` : html`<p role="status">No matching results.</p>`;
    },
    failure: html`<p role="status">Suggestions unavailable. Use Find to retry.</p>`,
    /** The way back from a suggestion leads to the search that found it. */
    followed(q, _, { ctrlKey, metaKey, shiftKey, altKey }) {
      if (!(ctrlKey || metaKey || shiftKey || altKey))
        shell.readdress(directoryAddress({ ...shown.parameters, q, page: '' }));
    },
  });

  return {
    async page({ query, fresh }: Visit, overrides: Parameters = {}): Promise<Markup> {
      const parameters = { ...Object.fromEntries(query), ...overrides };
      const seesHidden = state.session.user?.permissions.some(
        ({ capability, event_id }) => capability === 'admin' && event_id === '*',
      );
      if (parameters.tab !== 'people' || !seesHidden) delete parameters.includeGhost;
      shown = { results: await fresh(read(parameters)), parameters };
      return listingPage(shown.results, parameters, state.session);
    },

    openFilters(): void {
      shell.modal(
        dialogFrame({
          title: 'Filter directory',
          line: 'Choices apply when u tap Apply filters.',
          form: true,
          className: 'phone-sheet',
          attributes: html`data-dir-form="filters" data-mode="mobile"`,
          body: filterFields(shown.results),
          foot: filterActions(shown.results, submitButton('Apply filters')),
        }),
      );
    },

    /** Counts what the filters would leave; nothing is applied by that. */
    async count({ form, name, value }: HTMLSelectElement): Promise<void> {
      if (!form) return;
      const isLatest = counts.begin();
      if (name === 'role')
        fill(
          form.elements.namedItem('capability') as Element,
          capabilityOptions(capabilitiesOf(value ? [value] : undefined)),
        );
      const line = form.querySelector('[data-dir-count]') as HTMLElement;
      line.dataset.dirCount = 'changed';
      line.textContent = 'Counting matches…';
      const words = await inSameView(valuesOf(form)).then(
        ({ total }) => `${total} results`,
        () => 'Count unavailable. Apply to retry.',
      );
      if (isLatest()) line.textContent = words;
    },

    apply(form: HTMLFormElement): void {
      const address = directoryAddress({ ...shown.parameters, ...valuesOf(form), page: '' });
      shell.dialog.close();
      shell.go(address);
    },
  };
};

export type Directory = ReturnType<typeof createDirectory>;
