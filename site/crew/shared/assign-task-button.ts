import { html, type Markup } from '../../kit/markup.ts';

/** Opens the dialog that assigns a task, for one show or for any. `title` names the show on a compact button. */
export const assignTaskButton = (show = '', compact = false, title = ''): Markup => {
  const looks = compact
    ? html`class="pill small quick-assign-compact" aria-label="Assign task${title && ` for ${title}`}"`
    : html`class="pill primary quick-assign-trigger"`;
  return html`<button type="button" ${looks} data-quick-assign="${show}" aria-haspopup="dialog"><span class="plus" aria-hidden="true">+</span> ${compact ? 'Task' : 'Assign task'}</button>`;
};
