/** What the pages of the directory have in common. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pageBackLink, pathOf } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { serviceRoles, workAvailability } from '../shared/directory-options.ts';
import { labelIn } from '../shared/page-vocabulary.ts';
import './directory-tools.css';

export const settingsAddress = (kind: string, id: string): string => path`#/directory/edit/${kind}/${id}`;

/** Only an address of this site becomes a link to a record. */
export const listingAddress = (href: string): string => (href.startsWith('#/') ? href : '#/search');

export const roleLabel = (role: string): string => labelIn(serviceRoles, role);

export const availabilityLabel = (availability: string): string => labelIn(workAvailability, availability);

export const proposedDay = (day: string | undefined): string => dayLabel(day, { empty: 'Not decided' });

/** Beside other facts that may be open, the day says what it is. */
export const dayFact = (day: string | undefined): string => dayLabel(day, { empty: 'Date not decided' });

export const asChoices = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

export const directoryTools = (member: string, short = false): Markup => {
  const tools = [
    ['#/inquiries', 'Your work inquiries'],
    [settingsAddress('person', member), 'Work & directory settings'],
    ['#/search/content', 'Search shows, photos & posts'],
  ];
  return html`<nav class="${short ? 'cluster' : 'page-tabs directory-tools'}" aria-label="Directory tools">${!short && pageBackLink('#/search', 'Back to Scene')}${(
    short ? tools.slice(0, 2) : tools
  ).map(
    ([href, label]) =>
      html`<a href="${href}" ${short ? html`class="text-button small"` : href === pathOf(location.hash) && html`aria-current="page"`}>${label}</a>`,
  )}</nav>`;
};

/** Says in a form's own line how its write stands. A failure takes the line over. */
export const say = (form: HTMLFormElement, words: string): void => {
  const line = form.querySelector(':scope > .form-error') as HTMLElement;
  line.replaceChildren(
    ...(words ? [Object.assign(document.createElement('span'), { className: 'muted', textContent: words })] : []),
  );
};
