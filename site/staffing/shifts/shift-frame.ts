/** The frame of every shift page, and the forms and panels that several of them use. */
import { area, consent } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, button, deskHead, formFrame, linkButton, note, tabs, workSpace } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import type { ScheduleCheck } from '../../records/shift-records.ts';
import './shifts.css';

/** Facts about the place of a page. */
export interface Place {
  hash: string;
  query: URLSearchParams;
  /** The member may open the positions of shows. */
  positions: boolean;
}

interface Frame {
  title: string;
  help?: string;
  /** The name, date and venue of the show, if the page is about one. */
  about?: Value;
  back?: WayBack | undefined;
  /** The show that the page is about. */
  show?: string | undefined;
  manager: boolean;
  /** The address of the highlighted tab. */
  tab?: string;
  actions?: Value;
}

const tools = [
  ['', 'My shifts'],
  ['/swaps', 'Replacement requests'],
  ['?view=confirm', 'Confirm coverage'],
  ['?view=coverage', 'Coverage'],
  ['/new', 'Offer a shift'],
] as const;

export const shiftFrame = (
  place: Place,
  { title, help, about, back, show, manager, tab, actions }: Frame,
  body: Value,
) =>
  workSpace(
    [
      deskHead({
        title,
        back,
        line: help,
        show: about,
        ways: place.positions && linkButton('#/work/positions', 'Show positions'),
        actions,
      }),
      tabs(
        'Shift tools',
        tools
          .slice(0, manager ? undefined : 2)
          .map(([end, label]) => ({ href: `#/work/shifts${end}`, label, current: end === tab })),
      ),
      body,
    ],
    { attributes: html`data-shift-tools ${show && html`data-work-event="${show}"`}` },
  );

interface ActionForm extends Pick<ButtonOptions, 'kind'> {
  /** Whether it acts on the agreement or on a replacement. */
  hook: 'action' | 'swap';
  record: { id: string; revision: number };
  action: string;
  label: string;
  body?: Value;
}

/** For the member, accepting an offer and accepting new terms is the same form, so both have the same key. */
export const shiftForm = ({ hook, record, action, label, body, kind }: ActionForm): Markup =>
  formFrame({
    attributes: html`data-shift-${hook}="${action}" data-key="${record.id} ${action.replace('_changes', '')}" data-id="${record.id}" data-revision="${record.revision}"`,
    body,
    actions: button(label, { submit: true, ...(kind && { kind }) }),
  });

export const noteField = (label: string, required = false): Markup =>
  area('note', label, '', html`maxlength="2500" rows="2" ${required && html`required`}`);

export const scheduleNotes = ({ reasons, warnings }: ScheduleCheck): Markup[] =>
  [...reasons, ...warnings].map((line) => note('warning', line));

export const scheduleBox = ({ warnings, ack }: ScheduleCheck): Value =>
  warnings.length > 0 &&
  consent('scheduleAck', 'I reviewed the current travel warning', { value: ack, optional: true });
