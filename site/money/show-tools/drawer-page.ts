/** The door's cash drawer: handing it over, with a receipt for each handover. */
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import {
  deskHead,
  dotted,
  emptyLine,
  facts,
  formFrame,
  formGrid,
  hint,
  panel,
  submitButton,
  titleOfShow,
  toneOf,
  wide,
  workSpace,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DoorDrawer, DrawerHandoff } from '../../records/show-tool-records.ts';

/**
 * Headings by receipt state. A state without an entry is shown by its own name, through spaced.
 */
const states = new Map([
  ['awaiting', 'Waiting for the incoming count'],
  ['acknowledged', 'Both counts recorded'],
  ['discrepancy', 'Count discrepancy · lead review'],
  ['resolved', 'Discrepancy resolved'],
]);

/**
 * Takes cents. A count of 0 is an integer and prints as an amount, while undefined prints as
 * 'Pending', so an empty drawer differs from one not yet counted.
 */
const money = (cents: number | undefined): string => (Number.isInteger(cents) ? moneyLabel(cents) : 'Pending');

/**
 * The sender in show-tools.ts reads the action, id and revision back from these attributes. A
 * receipt passed as the last argument supplies its own id and revision. A new handover has
 * neither, so it gets '' and 0, and the sender then leaves the id out of the request.
 */
const form = (action: string, fields: Value, label: string, { id = '', revision = 0 } = {}): Markup =>
  formFrame({
    attributes: html`data-drawer-action="${action}" data-key="${`drawer ${action} ${id}`}" data-id="${id}" data-revision="${revision}"`,
    body: formGrid(fields),
    actions: submitButton(label),
  });

const isFinal = 'A count cannot be changed once it is recorded.';
const countsAll = 'Count all the cash in the drawer, the float too';

/**
 * Shared by the send and acknowledge forms, so both post an amount and a note under the same
 * names. The amount is typed in dollars with cents as decimals, whereas the receipts hold whole
 * cents.
 */
const countFields = [
  input(
    'amount',
    'Counted cash (USD)',
    '',
    'number',
    html`min="0" max="9999999.99" step="0.01" inputmode="decimal" required`,
  ),
  area('note', 'Note', '', html`maxlength="1000" rows="2"`),
];

/**
 * Draws one handover. Who may act is decided by the data: canAcknowledge on the receipt opens the
 * incoming count, while resolving takes both the discrepancy state and the drawer's manage flag.
 */
const receiptCard = (receipt: DrawerHandoff, { members, manage }: DoorDrawer): Markup => {
  // An undefined sent does not mean that the count is missing: it was recorded and is held back
  // until the incoming worker has counted. That is why it gets its own words and does not go
  // through money, which would say 'Pending'. A difference of 0 or undefined adds no figure; any
  // other is highlighted until the state is 'resolved'.
  const { id, state, sent, received, difference } = receipt;
  // Someone who is not among the members has no name here, and the figures then fall back to a
  // general description.
  const nameOf = (member: string) => members.find((one) => one.id === member)?.name;
  return html`<section class="panel stack" data-drawer-receipt="${id}" data-drawer-state="${state}">
    <h2 class="toned" tabindex="-1" data-tone="${toneOf(state)}">${states.get(state) ?? spaced(state)}</h2>
    ${figures([
      {
        label: 'Outgoing count',
        value: sent === undefined ? 'Recorded · shown after your count' : money(sent),
        line: nameOf(receipt.from) ?? 'Outgoing worker',
      },
      { label: 'Incoming count', value: money(received), line: nameOf(receipt.to) ?? 'Incoming worker' },
      ...(difference
        ? [
            {
              label: 'Difference',
              value: money(difference),
              tone: state === 'resolved' ? 'quiet' : 'attention',
            } as const,
          ]
        : []),
    ])}
    ${facts(
      [
        ['Outgoing note', receipt.note],
        ['Incoming note', receipt.receiverNote],
        ['Resolution', receipt.resolution],
      ],
      { className: 'show-tool-text' },
    )}
    ${receipt.canAcknowledge && form('acknowledge', [wide(hint(`${countsAll}, but not what u have taken at the door since. ${isFinal}`)), countFields], 'Confirm my count', receipt)}
    ${state === 'discrepancy' && manage && form('resolve', area('note', 'Resolution', '', html`maxlength="1000" rows="2" required`), 'Record resolution', receipt)}
  </section>`;
};

/**
 * A capacity of 0 counts as unknown and reads as unconfirmed. With a capacity but no source name,
 * the venue's production sheet is given as the source, and a verification date is added when there
 * is one.
 */
const capacityLine = ({ capacity, capacitySource: source }: DoorDrawer['event']): Value =>
  capacity
    ? dotted(
        `Capacity ${capacity}`,
        source?.name || 'Venue production sheet',
        source?.verified && `Verified ${dayLabel(source.verified)}`,
      )
    : 'Room capacity unconfirmed';

/**
 * The route is stored on the page as data-drawer-tool, and the sender posts to whatever it finds
 * there. Existing receipts are listed even when the send form is left out, which happens if the
 * viewer may not send or nobody can receive.
 */
export const drawerPage = (drawer: DoorDrawer, route: string): Markup => {
  const { event, items, canSend } = drawer;
  // Members who are unavailable are left out of the choices only. Receipts look names up in the
  // full list, so an earlier handover still shows who took part.
  const receivers = drawer.members.filter(({ available }) => available).map(({ id, name }) => [id, name] as const);
  // The empty first choice together with required makes the sender pick a person; nobody is chosen
  // in advance.
  const receiver = selectField('receiver', 'Incoming Door worker', [['', 'Choose worker'], ...receivers], '', {
    attributes: html`required`,
  });
  return workSpace(
    [
      deskHead({
        title: titleOfShow(event.title, 'Drawer handoff'),
        show: dotted(dayLabel(event.date), event.room || 'Room unconfirmed'),
        line: capacityLine(event),
      }),
      canSend &&
        receivers.length > 0 &&
        panel(
          'Hand over the drawer',
          form('send', [wide(hint(`${countsAll}. ${isFinal}`)), receiver, countFields], 'Record and send count'),
        ),
      items.map((receipt) => receiptCard(receipt, drawer)),
      !items.length && emptyLine('No drawer handoffs recorded.'),
    ],
    { width: 'form', className: 'show-tools', attributes: html`data-drawer-tool="${route}"` },
  );
};
