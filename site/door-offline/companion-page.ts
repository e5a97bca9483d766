/**
 * The markup of the door's companion page: the locked device, and an open copy with its roster and the form for an
 * arrival.
 */
import { preselected } from '../kit/forms/decisions.ts';
import { input, selectField, sentByEnter } from '../kit/forms/form-controls.ts';
import { html, type Markup } from '../kit/markup.ts';
import { lowLightButton } from '../kit/parts/night.ts';
import {
  button,
  deskHead,
  dotted,
  emptyLine,
  fold,
  formFrame,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  split,
  stamp,
  submitButton,
} from '../kit/parts.ts';
import { dayLabel, instantLabel } from '../kit/time/labels.ts';
import { sought } from '../kit/words.ts';
import type { RosterEntry } from '../records/door-records.ts';
import { admissionForm, connectionLine, lookupMethods } from '../specialist/shared/door-forms.ts';
import { lockedNote, openCopy, unlockForm, waitingNote } from './copy-controls.ts';
import type { DoorFile } from './copy-store.ts';
import type { DoorDeviceEntry, DoorPayload, DoorState } from './queue.ts';

/** The person whose entry is being written. */
export interface Arriving extends Omit<RosterEntry, 'admitted'> {
  operationId: string;
}

export interface CompanionView {
  query: string;
  arriving?: Arriving | undefined;
  /** The name of the person whose entry was saved last. */
  saved?: string | undefined;
  /** How many entries were saved. Each save empties the forms. */
  turn: number;
}

export const lockedPage = (files: readonly DoorFile[], trouble = ''): Markup => html`
  ${deskHead({
    title: 'Door offline',
    line: 'Write entries down without a signal. They count once they are synced.',
    actions: lowLightButton(),
  })}
  ${trouble && note('error', trouble)}
  ${lockedNote(files)}
  ${
    files.length
      ? panel('Unlock an encrypted copy', unlockForm(files))
      : emptyLine(
          'No copy is saved on this device. While connected, open the show at the door station and choose “Offline backup”.',
        )
  }`;

type Known = Pick<RosterEntry, 'kind' | 'value' | 'label'>;

/**
 * The entry on this device for a person. The station may have found the same person by other search words, with the
 * same label.
 */
export const entryOf = ({ operations }: DoorState, { kind, value, label }: Known, roster: readonly Known[]) => {
  const isUnique = roster.filter((other) => other.label === label).length === 1;
  return operations.findLast(
    ({ body, label: entered }) =>
      body.kind !== 'walkup' &&
      ((body.kind === kind && body.value.toLowerCase() === value.toLowerCase()) || (isUnique && entered === label)),
  );
};

const kindNames: Partial<Record<RosterEntry['kind'], string>> = {
  guest: 'Guest list',
  benefit: 'Benefit reservation',
  ticket: 'Paid online',
};
const mostRows = 40;

const rosterRow = (entry: RosterEntry, own: DoorDeviceEntry['state'] | undefined): Markup => {
  const isIn = entry.admitted || own === 'synced';
  const pick =
    !isIn &&
    own !== 'pending' &&
    button('Enter', { value: entry.value, attributes: html`data-door-pick aria-label="Enter ${entry.label}"` });
  return recordRow({
    title: [
      entry.label,
      html`<small class="door-kind">${dotted(kindNames[entry.kind], entry.entitlement?.guests ? 'Holder + one guest' : '')}</small>`,
    ],
    stamp: html`<span class="door-pick">${isIn ? stamp('checked_in', 'Already admitted') : own && stamp(own)}${pick}</span>`,
    attributes: html`data-key="${entry.value}"`,
  });
};

const nameOfWalkUp = new Map(lookupMethods).get('walkup');

const rosterPanel = ({ roster, event }: DoorPayload, state: DoorState, { query, turn }: CompanionView): Markup => {
  const words = sought(query).split(/\s+/);
  const found = roster.entries.filter(({ label, value, kind }) =>
    words.every((word) => sought(`${label} ${kind === 'ticket' ? value : ''}`).includes(word)),
  );
  const other = formFrame({
    attributes: html`data-door-other data-key="other-${turn}" ${sentByEnter}`,
    body: [
      selectField(
        'kind',
        'Lookup method',
        lookupMethods.filter(([kind]) => !['code', 'benefit'].includes(kind)),
        'walkup',
        { attributes: preselected },
      ),
      input('value', 'Exact identifier', '', 'text', html`maxlength="180" autocomplete="off" autocapitalize="none"`),
      hint('Check-in codes cannot be verified offline. Ask for the member’s handle.'),
    ],
    actions: submitButton('Continue'),
  });
  return panel(
    'Roster',
    html`${button(nameOfWalkUp, { className: 'door-walkup', attributes: html`data-door-walkup` })}
      <div data-key="search-${turn}">${input('search', 'Find a name or ticket', '', 'search', html`autocomplete="off" data-door-find`)}</div>
      ${fold('Walk-up, member or not on the roster', other, { attributes: html`data-key="fold-${turn}"` })}
      ${recordList(
        found.slice(0, mostRows).map((entry) => rosterRow(entry, entryOf(state, entry, roster.entries)?.state)),
        { empty: roster.entries.length ? 'Nobody on the roster matches.' : 'Nobody is on this roster.' },
      )}
      ${found.length > mostRows && hint(`${found.length - mostRows} more. Type to narrow the list.`)}`,
    {
      line: `As of ${instantLabel(roster.preparedAt, { zone: event.timeZone })}. Other doors may have admitted people since.`,
    },
  );
};

const arrivalPanel = (arriving: Arriving): Markup =>
  html`<section class="door-result stack" data-state="pending" data-key="${arriving.operationId}">
    <h2 tabindex="-1">Provisional entry</h2>
    <p class="door-who">${arriving.label}</p>
    ${admissionForm(arriving, { operationId: arriving.operationId, canCorrect: false, submit: 'Save provisional entry' })}
    ${button('Back to the roster', { attributes: html`data-door-back` })}
  </section>`;

export const openPage = (payload: DoorPayload, state: DoorState, view: CompanionView): Markup => {
  const { title, date, venue } = payload.event;
  const waits = state.operations.some((entry) => entry.state === 'pending');
  const saved =
    waits &&
    view.saved &&
    note('saved', 'Saved encrypted and provisional. It counts once it is sent; do not admit again.', {
      title: view.saved,
      attributes: html`tabindex="-1" data-door-saved`,
    });
  return html`${deskHead({ eyebrow: 'Door offline', title, line: `${dayLabel(date)} · ${venue}`, actions: [connectionLine(), lowLightButton()] })}
    ${split(view.arriving ? arrivalPanel(view.arriving) : [saved, waitingNote(state), rosterPanel(payload, state, view)], panel('On this device', openCopy(state), { className: 'door-device' }))}`;
};
