/** The sections of a page: tabs, or a dropdown on a phone. It needs nothing from the screen. */
import { html, type Markup } from '../markup.ts';
import { type Tab, tabs } from './tabs.ts';
import './section-switch.css';

interface Names {
  tabs: string;
  selector: string;
  /** Extra attributes of the dropdown. */
  attributes?: Markup;
}

export const sectionSwitch = (sections: readonly Tab[], names: Names): Markup => html`<div class="section-switch">
  <label>${names.selector}<select data-section-choice ${names.attributes}>
    ${!sections.some(({ current }) => current) && html`<option value="" selected disabled></option>`}
    ${sections.map(({ href, label, current }) => html`<option value="${href}" ${current && html`selected`}>${label}</option>`)}
  </select></label>
  ${tabs(names.tabs, sections)}
</div>`;

document.addEventListener('change', ({ target }) => {
  if (!(target instanceof HTMLSelectElement && 'sectionChoice' in target.dataset)) return;
  const chosen = target.value;
  // The dropdown goes back to the current section, as people may choose to stay on the page when they have unsaved
  // typing.
  target.value = target.querySelector<HTMLOptionElement>('[selected]')?.value ?? '';
  location.hash = chosen;
});
