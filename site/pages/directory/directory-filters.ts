/** The filters of the directory: their form, on the page and in a dialog, and the chips of the active filters. */
import { type Item, options, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { clearsForm, formGrid, linkButton, submitButton } from '../../kit/parts.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { DirectoryResults } from '../../records/directory-records.ts';
import { serviceRoles, workAvailability } from '../shared/directory-options.ts';
import { asChoices, availabilityLabel, roleLabel } from './directory-parts.ts';

/**
 * Turns a directory result into filter controls, chips and addresses. The parameters are a flat
 * map of strings, and an empty string means "not set": blanking a key is how the code removes a
 * filter, because the address builder drops empty values. The fields are filled from the values in
 * the results, while the chips rewrite the parameters of the current address. The same fields and
 * actions serve the form on the page and the one in the dialog.
 */
export type Parameters = Record<string, string>;

/** The address of a listing. Empty values are left out. */
export const directoryAddress = (parameters: Parameters): string =>
  withQuery('#/search', new URLSearchParams(Object.entries(parameters).filter(([, value]) => value)));

export const resultCount = (total: number): string => `${total} ${total === 1 ? 'result' : 'results'}`;

const capabilityChoices = (capabilities: readonly string[]): Item[] => [
  ['', 'Any capability'],
  ...asChoices(capabilities),
];

/**
 * Bare options, for refilling a select that is already on the page. They come from the same list
 * as the first rendering, so the blank choice stays first.
 */
export const capabilityOptions = (capabilities: readonly string[]): Markup => options(capabilityChoices(capabilities));

/**
 * The order of the keys matters: filterFields cuts off the first entry on tabs other than artist,
 * so "soon" must stay in front.
 */
const orders = { soon: 'Bands playing soon', name: 'Name A–Z', name_desc: 'Name Z–A' };

/**
 * The hidden tab and q make the form's data describe the search by itself, which the live count
 * relies on when it reads nothing but the form.
 */
export const filterFields = (results: DirectoryResults): Markup => {
  const { tab, q, sceneId, scenes, role, capability, availability, genre, sort } = results;
  return html`<input type="hidden" name="tab" value="${tab}"><input type="hidden" name="q" value="${q}">
    ${formGrid(
      [
        selectField(
          'sceneId',
          'Scene',
          scenes.map(({ id, name }) => [id, name] as const),
          sceneId,
        ),
        (tab === 'people' || tab === 'services') && [
          selectField('role', 'Service role', [['', 'Any role'], ...Object.entries(serviceRoles)], role),
          selectField('capability', 'Capability', capabilityChoices(results.capabilities), capability),
          selectField(
            'availability',
            'Availability',
            [['', 'Any / including not stated'], ...Object.entries(workAvailability)],
            availability,
          ),
        ],
        tab !== 'venue' &&
          selectField('genre', 'Genre', [['', 'Any genre'], ...asChoices(results.genres)], genre, { search: true }),
        selectField('sort', 'Sort', Object.entries(orders).slice(tab === 'artist' ? 0 : 1), sort),
      ],
      { columns: 3 },
    )}`;
};

/**
 * Clearing keeps the tab and drops all else, the search text and the scene included. The marked
 * count line is the one that the live count rewrites.
 */
export const filterActions = ({ tab, total }: DirectoryResults): Markup =>
  html`<p class="dir-count" role="status" data-dir-count>${resultCount(total)}</p>
    ${submitButton('Apply filters')}${linkButton(directoryAddress({ tab }), 'Clear filters', { attributes: clearsForm })}`;

export const inForce = ({ activeFilters }: DirectoryResults) =>
  Object.entries(activeFilters).filter(([, value]) => value);

/**
 * A filter without an entry here shows its raw value on the chip.
 */
const labels: Partial<Record<string, (value: string) => string>> = { role: roleLabel, availability: availabilityLabel };

/**
 * Each chip links to the current listing without its own filter. With tab=people, role=x and
 * page=3, the chip for role blanks role and page, which leaves tab=people. The page goes too,
 * since a wider result starts again at its first page.
 */
export const filterChips = (results: DirectoryResults, parameters: Parameters): Markup => {
  const chosen = inForce(results).map(
    ([key, value]) =>
      html`<a class="filter-chip" href="${directoryAddress({ ...parameters, [key]: '', page: '' })}" aria-label="Clear ${key} filter">${labels[key]?.(value) ?? value} ×</a>`,
  );
  return chosen.length
    ? html`<div class="cluster">${chosen}${linkButton(directoryAddress({ tab: results.tab }), 'Clear all', { kind: 'text' })}</div>`
    : nothing;
};
