/** Rows of fields that people add, move and remove. */
import { html, type Markup, type Value } from '../markup.ts';
import { button, iconButton } from './buttons.ts';
import { type Extras, outer } from './extras.ts';

/** One of several rows of fields. Its buttons move it among its neighbours and remove it; the form hears a `change`. */
export const repeatRow = (name: string, fields: Value, looks: Extras & { movable?: boolean } = {}): Markup => {
  const tool = (sign: string, label: string, verb: string) =>
    iconButton(sign, label, { attributes: html`data-repeat="${verb}"` });
  return html`<div ${outer('repeat-row', looks)} role="group" aria-label="${name}">
    <div class="repeat-fields">${fields}</div>
    <div class="actions">${looks.movable !== false && [tool('↑', 'Move up', 'up'), tool('↓', 'Move down', 'down')]}${tool('×', 'Remove', 'remove')}</div>
  </div>`;
};

/** Repeatable rows, and the button that adds a `blank` one. */
export const repeatList = (rows: Value, looks: Extras & { blank: Markup; add: string }): Markup =>
  html`<div ${outer('repeat-list agency-wide', looks)}>
    ${rows}
    <template>${looks.blank}</template>
    ${button(looks.add, { small: true, attributes: html`data-repeat="add"` })}
  </div>`;
