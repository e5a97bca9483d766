/** The station with an open show: its heading, the lookup, the verdict, and the panels beside them. */
import { openCopy, passphraseField } from '../../door-offline/copy-controls.ts';
import type { DoorState } from '../../door-offline/queue.ts';
import { path } from '../../kit/answers.ts';
import { consent, input, selectField, sentByEnter } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  deskHead,
  facts,
  fold,
  formFrame,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  split,
  submitButton,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { DoorContext, DoorOverview, DoorVerdict } from '../../records/door-records.ts';
import { admissionForm, connectionLine, lookupMethods } from '../shared/door-forms.ts';
import { doorCopyHours } from '../shared/door-rules.ts';
import type { Asked } from './arrival.ts';

export interface ShowView {
  door: DoorContext;
  /**
   * The last lookup with its answer. While it is undefined there is no result section, and the
   * lookup form starts empty.
   */
  asked: Asked | undefined;
  /** The number of answers so far. Each one resets the lookup form. */
  turn: number;
  /**
   * Whether the question about leaving this show is unfolded.
   */
  switching: boolean;
  /**
   * The opened device copy. While it is undefined, the device panel offers the form that prepares
   * one.
   */
  copy: DoorState | undefined;
}

/**
 * The show's own zone is passed along, so a device set to another zone still prints the times of
 * the venue.
 */
const timeAt = ({ event }: DoorContext, instant: string): string =>
  instantLabel(instant, { zone: event.timeZone, empty: 'Time not recorded' });

/**
 * The question about switching is part of the markup at all times. Only its hidden attribute
 * follows the switching flag, in step with aria-expanded on the button, so the two must change
 * together.
 */
const head = ({ door, switching }: ShowView): Markup => {
  const { title, date, venue, timeZone, closeAt } = door.event;
  return html`${deskHead({
    eyebrow: 'Door open',
    title,
    line: html`${dayLabel(date)} · ${venue} <small>${eventLocalTimeLabel(timeZone)} · closes ${timeAt(door, closeAt)}</small>`,
    actions: [
      connectionLine(),
      button('Switch show', {
        name: 'switch',
        attributes: html`data-door-switch aria-expanded="${String(switching)}"`,
      }),
    ],
  })}${note('warning', 'Device entries stay with their original show.', {
    attributes: html`data-door-switch-confirmation ${!switching && html`hidden`}`,
    actions: [
      button('Choose another show', { attributes: html`data-door-switch-confirm` }),
      button('Stay on this show', { attributes: html`data-door-switch-cancel` }),
    ],
  })}`;
};

/**
 * Shared by both links to the companion. The new tab leaves this page loaded behind it.
 */
const toCompanion = html`target="_blank" rel="noopener"`;

/** Warns that leaving the page without a connection means not coming back to it. */
const cutOffNote = (copy: DoorState | undefined): Value =>
  !navigator.onLine &&
  note(
    'warning',
    html`Do not close or reload this page.${copy && html` Entries continue in the <a href="/door-offline/" ${toCompanion}>offline companion</a>.`}`,
    { title: 'No connection.' },
  );

const checkIn = ({ asked, turn }: ShowView): Markup => {
  // These three answers call for another try, so the typed value and method are filled in again.
  // After 'valid', 'admitted' or 'already_admitted' the fields are empty for the next person.
  const isKept = asked && ['expired', 'wrong_event', 'needs_review'].includes(asked.answer.status);
  const kept = isKept ? asked.body : undefined;
  // The key goes from lookup-3 to lookup-4 with the next answer, which makes it a new form. A
  // redraw within the same turn repeats the key, so it must not depend on anything that changes
  // between answers.
  const form = formFrame({
    attributes: html`data-door-lookup data-key="lookup-${turn}" ${sentByEnter}`,
    body: formGrid([
      selectField('kind', 'Lookup method', lookupMethods, kept?.kind, { attributes: html`id="lookup-method"` }),
      input(
        'value',
        'Code or exact identifier',
        kept?.value,
        'text',
        html`maxlength="180" autocomplete="off" autocapitalize="none" spellcheck="false" enterkeyhint="search" aria-describedby="lookup-method"`,
      ),
    ]),
    actions: [
      button('Look up', { submit: true }),
      button('Offline backup', { kind: 'text', attributes: html`data-door-backup` }),
    ],
  });
  return panel(
    'Check in',
    [
      form,
      hint(
        'Camera unavailable? Use a backup code, exact member handle or individual ticket. Attendees do not need a smartphone.',
      ),
    ],
    { actions: button('Scan QR', { kind: 'primary', name: 'scan', attributes: html`data-door-scan` }) },
  );
};

const headings = new Map([
  ['valid', 'Valid'],
  ['admitted', 'Entry recorded'],
  ['already_admitted', 'Already admitted'],
  ['wrong_event', 'Wrong event'],
  ['expired', 'Expired'],
]);

/**
 * 'needs_review' has no row in the table and gets its heading from the fallback. A status that the
 * table does not know gets the same one, so it can't read as a recorded entry.
 */
export const headingOf = ({ status }: DoorVerdict): string => headings.get(status) ?? 'Needs review';

/**
 * Only a 'valid' answer brings the admission form, which takes over the operationId of the lookup.
 * Each other status ends with the button for the next attendee, and that button is not primary
 * while there are choices to pick from.
 */
const result = (door: DoorContext, { body, answer, isEarlier }: Asked): Markup => {
  const { status, person, label, message, admittedAt, recordedAt, choices } = answer;
  const who = `${person?.name ?? label ?? ''}${person?.username ? ` · @${person.username}` : ''}`;
  // The time at the door wins. The time of recording only stands in for it, and says so; without
  // either there is no line.
  const when = admittedAt
    ? `Admitted ${timeAt(door, admittedAt)}`
    : recordedAt && `Recorded ${timeAt(door, recordedAt)} · original door time unavailable`;
  // An earlier lookup is not announced again by screen readers, hence 'off'. The tabindex of -1
  // lets a script focus the heading without making it a tab stop.
  return html`<section class="door-result stack" data-state="${status}" aria-live="${isEarlier ? 'off' : 'polite'}" data-key="result" ${isEarlier && html`data-earlier`}>
    ${isEarlier && html`<p class="eyebrow">Previous lookup</p>`}
    <h2 tabindex="-1">${headingOf(answer)}</h2>
    ${who && html`<p class="door-who">${who}</p>`}
    <p>${message}</p>
    ${when && html`<p>${when}</p>`}
    ${choices?.map(({ id, name }) => button(name, { value: id, attributes: html`data-door-choice` }))}
    ${
      status === 'valid'
        ? admissionForm(answer, { operationId: body.operationId, canCorrect: door.canCorrect })
        : button('Next attendee', {
            ...(!choices?.length && { kind: 'primary' }),
            name: 'next',
            attributes: html`data-door-next`,
          })
    }
    ${door.canCorrect && ['already_admitted', 'needs_review'].includes(status) && html`<a href="#/work/participation">Open attendance review</a>`}
  </section>`;
};

const receiptStates: Record<string, string> = {
  awaiting: 'Incoming count due',
  acknowledged: 'Both counts recorded',
  discrepancy: 'Lead review required',
  resolved: 'Discrepancy resolved',
};

const drawer = (href: string, receipt: DoorOverview['receipt']): Markup => {
  // No receipt and a state without a row in the table both end at 'No receipt yet'. The link below
  // still depends on the receipt itself.
  const state = receiptStates[receipt?.state ?? ''] ?? 'No receipt yet';
  const link = receipt
    ? html`<a href="${href + path`?receipt=${receipt.id}`}">Open current drawer receipt</a>`
    : html`<a href="${href}">Open drawer handoff</a>`;
  return html`${state}<br>${link}`;
};

const roomAndDrawer = ({ room, capacity, capacitySource: source, drawerHref, receipt }: DoorOverview): Markup => {
  const basis = `${source?.name || 'Venue production sheet'}${source?.verified ? ` · Verified ${source.verified}` : ''}`;
  // A capacity of null reads 'Unconfirmed' and gets no source line, while 0 is shown as a number
  // with its source. The drawer has a row only if its address starts with '#/', a place within
  // this app.
  return panel(
    '',
    facts([
      ['Room', room || 'Unconfirmed'],
      ['Capacity', capacity ?? 'Unconfirmed', capacity !== null && basis],
      drawerHref?.startsWith('#/') && ['Drawer', drawer(drawerHref, receipt)],
    ]),
    { attributes: html`aria-label="Room and drawer"` },
  );
};

const prepareForm = (): Markup => {
  // Both fields get the same rules. The browser checks the 12 characters on sending; prepareCopy
  // itself only compares the two entries.
  const rules = html`minlength="12" autocomplete="new-password"`;
  return formFrame({
    attributes: html`data-door-prepare data-keep`,
    body: [
      passphraseField('Separate device passphrase · at least 12 characters', rules),
      passphraseField('Confirm device passphrase', rules),
      consent('confirm', 'Prepare only this show’s minimal roster for authorized Door use'),
    ],
    actions: submitButton('Prepare encrypted backup'),
  });
};

/**
 * Starts unfolded once a copy is open, and folded while there is only the form to prepare one.
 */
const devicePanel = (copy: DoorState | undefined): Markup =>
  fold(
    'Offline backup · encrypted on this device',
    [
      hint(
        `A separate device passphrase unlocks the roster and provisional entries. Do not use your account password. Records expire ${doorCopyHours} hours after the show; browsers remove expired copies when this app runs. Closing or reloading requires the passphrase again.`,
      ),
      copy
        ? openCopy(copy, linkButton('/door-offline/', 'Open offline companion', { attributes: toCompanion }))
        : prepareForm(),
    ],
    { boxed: true, open: Boolean(copy), className: 'door-device' },
  );

/**
 * Puts the work at the door, lookup and verdict, in the first column and the panels about room and
 * device in the second. A show without an overview has just the device panel there.
 */
export const openShow = (view: ShowView): Markup => {
  const { door, asked, copy } = view;
  return html`${head(view)}${cutOffNote(copy)}${split(
    [checkIn(view), asked && result(door, asked)],
    [door.overview && roomAndDrawer(door.overview), devicePanel(copy)],
  )}`;
};
