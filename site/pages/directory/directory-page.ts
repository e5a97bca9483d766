/** The scene directory. All of its state is in the address, so Back and Forward move through earlier listings. */
import { input } from '../../kit/forms/form-controls.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { button, dialogFrame, fold, formFrame, hint, linkButton, submitButton, tabs } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { bindSuggestions } from '../../kit/widgets/suggestions.ts';
import { sceneSearchHeader } from '../../posts/shared/scene-search.ts';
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

/**
 * Draws the directory and handles its searching, filtering and counting. A visit turns the address
 * into parameters, fetches a listing and remembers both; suggestions, the filter dialog, live
 * counts and applying filters then all work from that remembered pair. Because of this, a page
 * must have loaded before the other actions run. Changes to the listing are made by moving to a
 * new address, not by redrawing in place.
 */
const adminView = ({ tab, sceneId, includeGhost }: DirectoryResults, parameters: Parameters): Markup => {
  // Tab and scene come from the results, so the link names what is on screen even when the address
  // left them out. The page is blanked because hiding or showing accounts changes how many entries
  // there are.
  const switched = directoryAddress({ ...parameters, tab, sceneId, page: '', includeGhost: includeGhost ? '' : '1' });
  return html`<div class="cluster">${linkButton(switched, `${includeGhost ? 'Hide' : 'Show'} ghost, private & unlisted accounts`, { small: true })}${
    includeGhost && hint('Admin view includes hidden accounts across scenes.')
  }</div>`;
};

/**
 * The form marker, the suggestions box and its id must agree with the selectors given to
 * bindSuggestions and with aria-controls.
 */
const searchForm = ({ tab, q }: DirectoryResults, hash: string): Markup =>
  html`<form class="suggesting" role="search" data-dir-form="search" data-key="search ${hash}">
    <input type="hidden" name="tab" value="${tab}">
    ${input('q', `Search ${labelIn(directoryTabs, tab)}`, q, 'search', html`maxlength="120" autocomplete="off" role="combobox" aria-expanded="false" aria-haspopup="dialog" aria-controls="directory-suggestions"`)}
    ${submitButton('Find')}
    <div id="directory-suggestions" class="suggestions" role="dialog" aria-label="Suggestions" hidden></div>
  </form>`;

/**
 * An empty list has two explanations: filters in force, or a category with nothing in it. The
 * reset link keeps tab and scene, whereas "Clear filters" keeps the tab alone.
 */
const nothingFound = (results: DirectoryResults): Markup => {
  const { tab, sceneId } = results;
  const reset = linkButton(directoryAddress({ tab, sceneId }), 'Reset search & filters');
  if (inForce(results).length)
    return empty(
      'No matches for these filters',
      'Try another name or remove a filter. Your scene will stay selected.',
      reset,
    );
  const why =
    tab === 'people'
      ? 'People choose whether to appear here. A public profile is not automatically a directory listing.'
      : 'No eligible public listings have been added to this category yet.';
  return empty('No listings here yet', why, reset);
};

const scenePages: [href: string, label: string][] = [
  ['#/resources', 'Scene resources'],
  ['#/opportunities', 'Scene opportunities'],
  ['#/galleries', 'Photos & Editorial'],
];

/** The pages with the same entries as cards, with members' reactions. */
const listsOf: Partial<Record<string, typeof scenePages>> = {
  artist: [['#/bands', 'Bands by reactions']],
  venue: [['#/venues', 'Venue ratings']],
};

/**
 * The results say what is shown, and the parameters say how it was asked for. Links that must
 * preserve the whole request, such as the pager and the chips, are built from the parameters.
 */
const listingPage = (results: DirectoryResults, parameters: Parameters, session: Session): Markup => {
  const { tab, q, sceneId, total, items, page, hasMore } = results;
  const hash = directoryAddress(parameters);
  // Changing category keeps the search text and the scene but drops filters such as role or genre,
  // which not every tab offers.
  const categories = Object.entries(directoryTabs).map(([key, label]) => ({
    href: directoryAddress({ tab: key, q, sceneId }),
    label,
    current: key === tab,
  }));
  // The mode marker tells this form from the dialog's copy, which has the same fields.
  const filters = formFrame({
    body: filterFields(results),
    actions: filterActions(results),
    attributes: html`role="search" data-dir-form="filters" data-mode="desktop" data-key="filters ${hash}"`,
  });
  return html`<section class="scene-directory">
    ${sceneSearchHeader(hash)}
    ${tabs('Scene directory', categories, { className: 'dir-tabs' })}
    ${results.canIncludeGhost && adminView(results, parameters)}
    <div class="dir-find">
      ${searchForm(results, hash)}
      <div class="actions">${[...scenePages, ...(listsOf[tab] ?? [])].map(([href, label]) => linkButton(href, label, { kind: 'text' }))}</div>
    </div>
    <div class="cluster apart">
      <p class="dir-total" role="status">${resultCount(total)} in ${labelIn(directoryTabs, tab)}</p>
      ${button('Filters', { attributes: html`data-dir-filters aria-haspopup="dialog"` })}
    </div>
    ${filterChips(results, parameters)}
    ${fold('Filter directory', filters, { boxed: true, className: 'dir-filter-panel' })}
    ${total === 0 && sceneSearchShortcuts(q, session)}
    ${items.length ? html`<div class="dir-cards">${items.map(listingCard)}</div>` : html`<h2 class="sr-only">${labelIn(directoryTabs, tab)}</h2>${nothingFound(results)}`}
    ${pager({ hash, page, more: hasMore, previous: 'Previous results', next: 'More results', label: 'Directory pages' })}
    ${directoryTools(session.user?.id ?? '', true)}
  </section>`;
};

/**
 * The cast holds because the directory's filter fields are hidden inputs and selects, which yield
 * strings. If a name occurred twice, the last value would win.
 */
const valuesOf = (form: HTMLFormElement) => Object.fromEntries(new FormData(form)) as Parameters;

export const createDirectory = (shell: ScreenHelpers) => {
  const { api, state } = shell;
  // Lets a count find out, after its request, whether a newer one has begun.
  const counts = loadGuard();
  /** The listing on the page, and the parameters of its request. */
  let shown: { results: DirectoryResults; parameters: Parameters };

  // The scene falls back from the parameters to the session's navigation and then to a fixed id.
  // An empty string counts as missing too. The scene is spread last so that it replaces the one in
  // the parameters.
  const read = (parameters: Parameters) => {
    const sceneId = parameters.sceneId || state.session.navigation?.sceneId || 'scene-morvane';
    return api<DirectoryResults>(`/scene-directory?${new URLSearchParams({ ...parameters, sceneId })}`);
  };
  // Hidden accounts are included just as in the listing on screen. The filter form has no field
  // for this, so without it a count could cover a different set of entries than the listing does.
  const inSameView = (parameters: Parameters) =>
    read({ ...parameters, includeGhost: shown.results.includeGhost ? '1' : '' });

  // Bound once, when the directory is created. The callbacks read the remembered listing at the
  // time they run, so they follow later visits.
  bindSuggestions({
    controls: '[data-dir-form="search"]',
    box: '.suggestions',
    async lookUp(q) {
      // Keeps the filters of the current listing but asks for the first page; the page the reader
      // is on means nothing for a new search text.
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
      // With a modifier key the browser handles the link in its own way, usually in a new tab, and
      // this page stays. Its address is then left alone.
      if (!(ctrlKey || metaKey || shiftKey || altKey))
        shell.readdress(directoryAddress({ ...shown.parameters, q, page: '' }));
    },
  });

  return {
    // Overrides win over the query of the address.
    async page({ query, fresh }: Visit, overrides: Parameters = {}): Promise<Markup> {
      const parameters = { ...Object.fromEntries(query), ...overrides };
      const seesHidden = state.session.user?.permissions.some(
        ({ capability, event_id }) => capability === 'admin' && event_id === '*',
      );
      // The flag survives only on the people tab and for a member with the admin capability for
      // all events. Anyone else who has it in the address gets the ordinary listing, and the links
      // built from these parameters lose it as well.
      if (parameters.tab !== 'people' || !seesHidden) delete parameters.includeGhost;
      // The assignment happens after the request succeeds, so a failed load leaves the previous
      // listing remembered.
      shown = { results: await fresh(read(parameters)), parameters };
      return listingPage(shown.results, parameters, state.session);
    },

    // Filled from the last listing, so choices that were made in an earlier dialog but not applied
    // are gone.
    openFilters(): void {
      shell.modal(
        dialogFrame({
          title: 'Filter directory',
          line: 'Choices apply when u tap Apply filters.',
          form: true,
          className: 'phone-sheet',
          attributes: html`role="search" data-dir-form="filters" data-mode="mobile"`,
          body: filterFields(shown.results),
          foot: filterActions(shown.results),
        }),
      );
    },

    /** Counts the results that the chosen filters would leave, without applying them. */
    async count({ form, name, value }: HTMLSelectElement): Promise<void> {
      if (!form) return;
      // Must come before the request, so that each change of a select makes the counts before it
      // outdated.
      const isLatest = counts.begin();
      // The capabilities on offer depend on the role. They are refilled before the form is read
      // below, so a capability chosen for the previous role is not sent along; the select is back
      // at its blank first choice.
      if (name === 'role')
        fill(
          form.elements.namedItem('capability') as Element,
          capabilityOptions(capabilitiesOf(value ? [value] : undefined)),
        );
      const line = form.querySelector('[data-dir-count]') as Element;
      line.textContent = 'Counting matches…';
      // A failed request becomes a message here and is not thrown to the caller.
      const words = await inSameView(valuesOf(form)).then(
        ({ total }) => `${total} results`,
        () => 'Count unavailable. Apply to retry.',
      );
      // Answers can arrive out of order. If role is changed twice and the first answer comes last,
      // it is dropped and the line keeps the newer count.
      if (isLatest()) line.textContent = words;
    },

    apply(form: HTMLFormElement): void {
      // Form values are laid over the parameters on screen. A select set back to blank overwrites
      // the old value with an empty string, which the address builder then drops, so the filter
      // really goes away.
      const address = directoryAddress({ ...shown.parameters, ...valuesOf(form), page: '' });
      shell.dialog.close();
      shell.go(address);
    },
  };
};

export type Directory = ReturnType<typeof createDirectory>;
