/** The station while a show is open: its head, the lookup, the verdict, and what stands beside them. */
import { countPending, lockedNote, openCopy, passphraseField, waitingNote } from '../../door-offline/copy-controls.ts';
import type { DoorFile } from '../../door-offline/copy-store.ts';
import type { DoorState } from '../../door-offline/queue.ts';
import { path } from '../../kit/answers.ts';
import { consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { formatMoney } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { lowLightButton } from '../../kit/parts/night.ts';
import {
  actions,
  button,
  deskHead,
  dotted,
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
import { withReturn } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type {
  DoorAdmission,
  DoorContext,
  DoorLookup,
  DoorLookupKind,
  DoorOverview,
} from '../../records/door-records.ts';
import { admissionForm, admissionName, connectionLine, lookupMethods } from '../shared/door-forms.ts';
import { doorCopyHours } from '../shared/door-rules.ts';
import type { EntryAnswer } from './admissions.ts';
import { entriesHref } from './show-list.ts';

/** A lookup and its answer come and go together: an admission is built on the very body that its verdict is about. */
export interface Asked {
  body: DoorLookup;
  answer: EntryAnswer;
  /** As it was chosen in the form: what was typed may have been found in another way. */
  method: DoorLookupKind;
  /** What was sent to let them in. */
  entry?: DoorAdmission;
  /** Another lookup has begun since, and has no answer yet. */
  isEarlier?: boolean;
}

export interface ShowView {
  door: DoorContext;
  asked: Asked | undefined;
  /** Counts the answers: each begins the lookup form anew. */
  turn: number;
  switching: boolean;
  copy: DoorState | undefined;
  /** What the device keeps for this member, whether or not one of them is unlocked. */
  copies: readonly DoorFile[];
  /** The people inside, as far as somebody counts them. */
  inside: number | undefined;
  /** The device has a line, and the server answers. */
  isConnected: boolean;
}

const timeAt = ({ event }: DoorContext, instant: string): string =>
  instantLabel(instant, { zone: event.timeZone, empty: 'Time not recorded' });

const head = ({ door, switching, inside, isConnected }: ShowView): Markup => {
  const { id, title, date, venue, timeZone, closeAt } = door.event;
  return html`${deskHead({
    eyebrow: 'Door open',
    title,
    line: html`${dayLabel(date)} · ${venue} <small>${eventLocalTimeLabel(timeZone)} · closes ${timeAt(door, closeAt)}</small>`,
    actions: [
      connectionLine(isConnected),
      inside !== undefined &&
        isConnected &&
        html`<a class="door-inside" href="${withReturn(path`#/staff-show/${id}/door-tally`, '#/admin/door')}"><b class="night-figure">${inside}</b> inside</a>`,
      button('Switch show', {
        name: 'switch',
        attributes: html`data-door-switch aria-expanded="${String(switching)}"`,
      }),
      lowLightButton(),
    ],
  })}${note(
    'warning',
    `Device entries stay with their original show.${isConnected ? '' : ' Without a connection this door cannot be opened again.'}`,
    {
      attributes: html`data-door-switch-confirmation ${!switching && html`hidden`}`,
      actions: [
        button('Choose another show', { attributes: html`data-door-switch-confirm` }),
        button('Stay on this show', { attributes: html`data-door-switch-cancel` }),
      ],
    },
  )}`;
};

const toCompanion = html`target="_blank" rel="noopener"`;

const nameOfWalkUp = new Map(lookupMethods).get('walkup');

/** Whoever has to be looked up needs a connection, or the device's own copy. */
const cutOffNote = ({ copy }: ShowView): Markup =>
  note(
    'warning',
    html`Do not close or reload this page: cash, comp and free entries go on here. ${
      copy
        ? html`Everybody else goes in on the <a href="/door-offline/" ${toCompanion}>offline companion</a>.`
        : 'Names, codes and tickets cannot be looked up until it is back.'
    }`,
    { title: 'No connection.' },
  );

/** A backup can be prepared only while nobody needs it yet. */
const lacksBackup = ({ copy, copies, isConnected }: ShowView): boolean => isConnected && !copy && !countPending(copies);

const backupButton = button('Offline backup', { kind: 'text', attributes: html`data-door-backup` });

const backupNote = (view: ShowView): Value => {
  const { copy, copies, isConnected } = view;
  if (!isConnected) return cutOffNote(view);
  if (copy)
    return (
      waitingNote(copy) ||
      note('saved', 'If the line drops, this page says how to go on.', { title: 'The offline backup is ready.' })
    );
  if (countPending(copies))
    return lockedNote(
      copies,
      'in the offline companion',
      linkButton('/door-offline/', 'Unlock and send', { attributes: toCompanion }),
    );
  return note(
    'info',
    copies.length
      ? 'No offline backup is open. An earlier one can be unlocked under “Switch show”.'
      : 'No backup is prepared yet in case the line drops.',
    { actions: backupButton },
  );
};

const receiptHref = ({ drawerHref, receipt }: DoorOverview): string =>
  drawerHref + (receipt ? path`?receipt=${receipt.id}` : '');

const checkIn = (view: ShowView): Markup => {
  const { asked, turn, isConnected } = view;
  const kept = asked && ['expired', 'wrong_event', 'needs_review'].includes(asked.answer.status) ? asked : undefined;
  const form = formFrame({
    attributes: html`data-door-lookup data-key="lookup-${turn}"`,
    body: formGrid([
      selectField('kind', 'Lookup method', lookupMethods, kept?.method),
      input(
        'value',
        'Code or exact identifier',
        kept?.body.value,
        'text',
        html`maxlength="180" autocomplete="off" autocapitalize="none" spellcheck="false" enterkeyhint="search" placeholder="Name, code, @handle or ticket"`,
      ),
    ]),
    // Below it stands the same while there is none.
    actions: [button('Look up', { submit: true }), !lacksBackup(view) && backupButton],
  });
  return panel('Check in', [
    actions(
      [
        // While somebody stands there, the main button is the one that answers them.
        button('Scan QR', {
          ...(!asked && isConnected && { kind: 'primary' }),
          name: 'scan',
          attributes: html`data-door-scan`,
        }),
        button(nameOfWalkUp, {
          ...(!asked && !isConnected && { kind: 'primary' }),
          name: 'walkup',
          attributes: html`data-door-walkup`,
        }),
      ],
      { className: 'door-ways' },
    ),
    form,
    hint(
      'Camera unavailable? Use a backup code, exact member handle or individual ticket. Attendees do not need a smartphone.',
    ),
  ]);
};

const headings = new Map([
  ['valid', 'Valid'],
  ['admitted', 'Entry recorded'],
  ['pending', 'Entry kept'],
  ['already_admitted', 'Already admitted'],
  ['wrong_event', 'Wrong event'],
  ['expired', 'Expired'],
]);

export const headingOf = ({ status }: EntryAnswer): string => headings.get(status) ?? 'Needs review';

/** Who somebody is says nothing of their admission, and a guest without an account has still to pay. */
const isUnproven = ({ status, admission }: EntryAnswer): boolean =>
  status === 'valid' && !['paid', 'guest', 'voucher'].includes(admission ?? '');

/** What it is down as, so that a wrong amount is seen while they still stand there. */
const entryLine = ({ answer, entry }: Asked): Value =>
  entry &&
  (answer.isCopied || ['admitted', 'pending'].includes(answer.status)) &&
  html`<p class="door-entered">${dotted(admissionName(entry.admission), formatMoney(entry.amount))}</p>`;

const mistakeLine = ({ event, canCorrect }: DoorContext): Markup =>
  hint(
    canCorrect
      ? html`Recorded by mistake? <a href="${entriesHref(event.id)}">Take it back in attendance review</a>`
      : html`Recorded by mistake? Note the time, and ask the staff after the show to take it back: <a href="#/cases">Send a private request</a>`,
  );

const result = ({ door }: ShowView, shown: Asked): Markup => {
  const { body, answer, isEarlier, entry } = shown;
  const { status, person, label, message, admittedAt, recordedAt, choices } = answer;
  const who = `${person?.name ?? label ?? ''}${person?.username ? ` · @${person.username}` : ''}`;
  const when = admittedAt
    ? `Admitted ${timeAt(door, admittedAt)}`
    : recordedAt && `Recorded ${timeAt(door, recordedAt)} · original door time unavailable`;
  const heading = html`<h2 tabindex="-1">${headingOf(answer)}</h2>`;
  return html`<section class="door-result stack" data-state="${answer.isCopied ? 'pending' : status}" aria-live="polite" data-key="result" ${answer.isCopied && html`data-copied`} ${isEarlier && html`data-earlier`} ${isUnproven(answer) && html`data-unproven`}>
    ${isEarlier && html`<p class="eyebrow">Previous lookup</p>`}
    ${answer.isCopied && html`<p class="door-cleared">They can come in.</p>`}
    ${!answer.isCopied && heading}
    ${who && html`<p class="door-who">${who}</p>`}
    ${entryLine(shown)}
    ${answer.isCopied && heading}
    <p class="${answer.isCopied ? 'hint' : 'door-message'}">${message}</p>
    ${when && html`<p>${when}</p>`}
    ${choices?.map(({ id, name }) => button(name, { value: id, attributes: html`data-door-choice` }))}
    ${
      status === 'valid'
        ? admissionForm(answer, { operationId: body.operationId, canCorrect: door.canCorrect })
        : actions([
            button('Next attendee', {
              ...(!choices?.length && { kind: 'primary' }),
              name: 'next',
              attributes: html`data-door-next`,
            }),
            body.kind === 'walkup' &&
              button('Next without an account', { name: 'walkup-next', attributes: html`data-door-walkup` }),
            !entry &&
              !choices?.length &&
              ['needs_review', 'wrong_event', 'expired'].includes(status) &&
              button('They pay at the door', { name: 'walkup-instead', attributes: html`data-door-walkup` }),
            button('Scan the next code', { name: 'scan-next', attributes: html`data-door-scan-next` }),
          ])
    }
    ${status === 'admitted' && mistakeLine(door)}
    ${door.canCorrect && ['already_admitted', 'needs_review'].includes(status) && html`<a href="#/work/participation">Open attendance review</a>`}
  </section>`;
};

const receiptStates: Record<string, string> = {
  awaiting: 'Incoming count due',
  acknowledged: 'Both counts recorded',
  discrepancy: 'Lead review required',
  resolved: 'Discrepancy resolved',
};

const roomAndDrawer = (overview: DoorOverview): Markup => {
  const { room, capacity, capacitySource: source, drawerHref, receipt } = overview;
  const basis = `${source?.name || 'Venue production sheet'}${source?.verified ? ` · Verified ${source.verified}` : ''}`;
  const drawer = html`<a href="${receiptHref(overview)}">${receipt ? 'Open current drawer receipt' : 'Open drawer handoff'}</a>`;
  // A receipt may be that of the beginning of the night.
  const handOver = drawerHref.startsWith('#/') &&
    receipt &&
    receipt.state !== 'awaiting' && [
      hint('At the end of your shift, count the cash and hand the drawer over.'),
      actions(linkButton(withReturn(drawerHref, '#/admin/door'), 'Hand over the drawer')),
    ];
  return panel(
    '',
    [
      facts([
        ['Room', room || 'Unconfirmed'],
        ['Capacity', capacity ?? 'Unconfirmed', capacity !== null && basis],
        drawerHref.startsWith('#/') && [
          'Drawer',
          html`${receiptStates[receipt?.state ?? ''] ?? 'No receipt yet'}<br>${drawer}`,
        ],
      ]),
      handOver,
    ],
    { attributes: html`aria-label="Room and drawer"` },
  );
};

const prepareForm = (): Markup => {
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

const offlineForm = note('warning', 'No connection. A backup can only be prepared while there is one.');

const devicePanel = (copy: DoorState | undefined): Markup =>
  fold(
    'Offline backup · encrypted on this device',
    [
      hint(
        `A separate device passphrase unlocks the roster and provisional entries. Do not use your account password. Records expire ${doorCopyHours} hours after the show; browsers remove expired copies when this app runs. Closing or reloading requires the passphrase again.`,
      ),
      copy
        ? openCopy(copy, linkButton('/door-offline/', 'Open offline companion', { attributes: toCompanion }))
        : [!navigator.onLine && offlineForm, prepareForm()],
    ],
    { boxed: true, open: Boolean(copy), className: 'door-device' },
  );

export const openShow = (view: ShowView): Markup => {
  const { door, asked, copy } = view;
  // Whoever waits at the door comes before a precaution.
  const isPrecaution = lacksBackup(view);
  return html`${head(view)}${!isPrecaution && backupNote(view)}${split(
    [checkIn(view), asked && result(view, asked), isPrecaution && backupNote(view)],
    [door.overview && roomAndDrawer(door.overview), devicePanel(copy)],
  )}`;
};
