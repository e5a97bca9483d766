/** Shared markup for the panels of the Lead Desk. */
import { path } from '../../kit/answers.ts';
import { hiddenFields, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { formFrame, formGrid, submitButton } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { LeadPanel, LeadShowView } from '../../records/lead-records.ts';

/** A show for its page, with the id from the page's address. */
export interface LeadShow extends LeadShowView {
  show: string;
}

export const panelHref = (show: string, panel: LeadPanel): string => path`#/work/lead/${show}?panel=${panel}`;

type When = string | null | undefined;

export const instant = ({ event }: LeadShow, at: When): string =>
  instantLabel(at, { zone: event.timeZone, empty: 'No deadline recorded' });

export const isDay = (due: When): boolean => due?.length === 10;

export const leadPager = (hash: string, { page, hasMore }: { page: number; hasMore: boolean }): Markup =>
  pager({ hash, page, more: hasMore, next: 'More items' });

interface Action {
  button: string;
  /** The fields that identify its record. `key` or `id` distinguishes it from other forms with the same action. */
  about?: Record<string, string | number>;
  fields?: Value;
  /** A single button, among others in its row. */
  quiet?: boolean;
}

export const leadForm = ({ show }: LeadShow, action: string, form: Action): Markup => {
  const { button, about = {}, fields, quiet } = form;
  return formFrame({
    className: fields ? undefined : 'lead-press',
    attributes: html`data-lead-action="${action}" data-lead-show="${show}" data-key="${action}|${about.key ?? about.id}"`,
    body: [hiddenFields(about), fields && formGrid(fields)],
    actions: quiet ? html`<button class="pill small">${button}</button>` : submitButton(button),
  });
};

/** Nobody is preselected. */
export const personField = (name: string, label: string, people: readonly PickerItem[]): Markup =>
  select(name, label, [['', 'Choose a person'], ...people], '', html`required`);

export const memberField = ({ members }: LeadShow, label: string): Markup =>
  personField(
    'owner',
    label,
    members.map(({ id, name, username }) => [id, `${name} / @${username}`]),
  );
