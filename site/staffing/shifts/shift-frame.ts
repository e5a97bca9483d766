/** The frame of every shift page, and the forms and boxes that several of them draw. */
import { path } from '../../kit/answers.ts';
import { area, consent } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  type ButtonLooks,
  button,
  cardLinks,
  deskHead,
  formFrame,
  isPhone,
  linkButton,
  note,
  tabs,
  workSpace,
} from '../../kit/parts.ts';
import { pathOf, type WayBack } from '../../kit/return-links.ts';
import type { ScheduleCheck } from '../../records/shift-records.ts';
import './shifts.css';

/** What every page knows of where it is. */
export interface Place {
  hash: string;
  query: URLSearchParams;
  /** The member may open the positions of shows. */
  positions: boolean;
}

interface Frame {
  title: string;
  help?: string;
  /** The name, day and place of the show, where the page is one of that show's own. */
  about?: Value;
  back?: WayBack | undefined;
  /** The show that the page is about. */
  show?: string;
  manager: boolean;
  /** The address of the tab that it stands under; the page of one record has none, and so no tabs. */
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
) => {
  const staffed = manager && (show || place.query.get('show'));
  // On a phone the last tab lies outside the window, so a list has it in its head.
  const offer = staffed ? path`#/work/shifts/new?show=${staffed}` : '#/work/shifts/new';
  const offersInHead = manager && isPhone() && tab !== undefined && tab !== '/new';
  const positions =
    place.positions && linkButton(staffed ? path`#/work/positions/${staffed}` : '#/work/positions', 'Show positions');
  return workSpace(
    [
      deskHead({
        title,
        back,
        line: help,
        show: about,
        actions: [
          offersInHead && linkButton(offer, 'Offer a shift', { kind: 'primary' }),
          actions,
          !isPhone() && positions,
        ],
        // The header leads there too, but whoever came from there looks for the way back above the title.
        attributes: pathOf(back?.href ?? '') === '#/work/home' ? html`data-way-out` : undefined,
      }),
      tab !== undefined &&
        tabs(
          'Shift tools',
          tools
            .slice(0, manager ? undefined : 2)
            .filter(([end]) => !offersInHead || end !== '/new')
            .map(([end, label]) => ({
              href: end === '/new' ? offer : `#/work/shifts${end}`,
              label,
              current: end === tab,
            })),
        ),
      body,
      // Few need it, and there it would take a line above what was asked for.
      isPhone() && positions && cardLinks(positions),
    ],
    { attributes: html`data-shift-tools ${show && html`data-work-event="${show}"`}` },
  );
};

interface ActionForm extends Pick<ButtonLooks, 'kind'> {
  /** Whether it acts on the agreement or on a replacement. */
  hook: 'action' | 'swap';
  record: { id: string; revision: number };
  action: string;
  label: string;
  /** The other answer that the same entries can go with. */
  other?: Pick<ActionForm, 'action' | 'label'>;
  body?: Value;
}

/** An answer to an offer and one to new terms are one form to whoever types in it, so their key is the same. */
export const shiftForm = ({ hook, record, action, label, other, body, kind }: ActionForm): Markup =>
  formFrame({
    attributes: html`data-shift-${hook}="${action}" data-key="${record.id} ${action.replace('_changes', '')}" data-id="${record.id}" data-revision="${record.revision}"`,
    body,
    actions: [
      button(label, { submit: true, ...(kind && { kind }) }),
      other && button(other.label, { submit: true, attributes: html`name="action" value="${other.action}"` }),
    ],
  });

export const noteField = (label: string, required = false): Markup =>
  area('note', label, '', html`maxlength="2500" rows="2" ${required && html`required`}`);

export const scheduleNotes = ({ reasons, warnings }: ScheduleCheck): Markup[] =>
  [...reasons, ...warnings].map((line) => note('warning', line));

export const scheduleBox = ({ warnings, ack }: ScheduleCheck): Value =>
  warnings.length > 0 &&
  consent('scheduleAck', 'I reviewed the current travel warning', { value: ack, optional: true });
