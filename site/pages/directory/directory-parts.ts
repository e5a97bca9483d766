/** What the pages of the directory have in common. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';
import { pageBackLink, pathOf } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { serviceRoles, workAvailability } from '../shared/directory-options.ts';
import { labelIn } from '../shared/page-vocabulary.ts';

/**
 * Small helpers for the directory and inquiry pages: addresses, labels for stored keys, the row of
 * tools, and a status line for forms. The label helpers look keys up in shared vocabularies, so
 * that a role or an availability reads the same wherever it appears. The tools come in a short
 * form for the foot of the listing and a full one that heads pages of their own.
 */
export const settingsAddress = (kind: string, id: string): string => path`#/directory/edit/${kind}/${id}`;

/** Only an address of this site becomes a link to a record. */
export const listingAddress = (href: string): string => (href.startsWith('#/') ? href : '#/search');

export const roleLabel = (role: string): string => labelIn(serviceRoles, role);

export const availabilityLabel = (availability: string): string => labelIn(workAvailability, availability);

export const proposedDay = (day: string | undefined): string => dayLabel(day, { empty: 'Not decided' });

/**
 * For values that are their own wording, such as genres, in contrast to roles, which are keys with
 * labels.
 */
export const asChoices = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

/**
 * The short form stops at two plain links. The full one adds a way back and the content search,
 * and marks as current the tool whose address equals the path of the present one.
 */
export const directoryTools = (member: string, short = false): Markup => {
  const own = [
    { href: '#/inquiries', label: 'Your work inquiries' },
    { href: settingsAddress('person', member), label: 'Work & directory settings' },
  ];
  if (short)
    return html`<nav class="cluster" aria-label="Directory tools">${own.map(
      ({ href, label }) => html`<a href="${href}" class="text-button small">${label}</a>`,
    )}</nav>`;
  const tools = [...own, { href: '#/search/content', label: 'Search shows, photos & posts' }];
  return html`${pageBackLink('#/search', 'Back to Scene')}${sectionSwitch(
    tools.map((tool) => ({ ...tool, current: tool.href === pathOf(location.hash) })),
    { tabs: 'Directory tools', selector: 'Section' },
  )}`;
};

/** Shows the state of a write in the form's own line. A failure replaces it. */
export const say = (form: HTMLFormElement, words: string): void => {
  // The line must be a direct child of the form. The cast hides a missing one, in which case the
  // next statement throws.
  const line = form.querySelector(':scope > .form-error') as HTMLElement;
  // The words are set as text, so markup in them is not interpreted. Empty words leave the line
  // blank.
  line.replaceChildren(
    ...(words ? [Object.assign(document.createElement('span'), { className: 'muted', textContent: words })] : []),
  );
};
