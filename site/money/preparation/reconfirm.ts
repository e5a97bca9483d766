/** Confirmed crew reconfirm their shifts. If somebody cannot come or does not answer, a backup can take the shift. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { roleOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { sentByButton } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, fold, foldList, hint, hinted, panel, stamp } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { DeskShow } from '../../records/desk-records.ts';
import type { ReconfirmationView, ShiftReconfirmation } from '../../records/preparation-records.ts';
import { reconfirmation } from '../shared/crew-hours.ts';
import { operationsLink, quiet, shortInstant } from '../shared/staff-page-parts.ts';

/**
 * Each entry is a form or a falsy value, by who is looking and the shift's status. For an
 * 'overdue' shift of a member who also manages, all four forms appear. For somebody else's shift
 * with 'cannot attend', a manager gets the backup form alone.
 */
const formsOf = (row: ShiftReconfirmation, { manage, members }: ReconfirmationView, place: StaffPlace): Value => {
  const { show } = place;
  const { id, revision, reconfirmRevision, status, role, mine } = row;
  // The four forms share one path and are told apart by `action`. Both revisions from the row go
  // with every one of them.
  const form = (action: string, fields: Value, label: string, options = {}) =>
    kit.form(kit.showPath(show, 'reconfirm'), fields, label, { id, revision, reconfirmRevision, action }, options);
  const isUnanswered = status === 'reconfirm now' || status === 'overdue';
  // A function, so the member list is built only for a row that draws the backup form. Choices are
  // narrowed by the shift's role and by door scopes for this show or '*'.
  const backup = () =>
    searchableSelect('owner', 'Backup crew member', roleOptions(members, role, { doorScopes: [show, '*'] }), {
      empty: 'First available ranked backup',
      placeholder: 'Name or @username',
    });
  return [
    mine && isUnanswered && form('confirm', '', 'Reconfirm my shift'),
    mine &&
      status !== 'arrived' &&
      form('decline', kit.input('note', 'Reason you can’t make it', '', 'text', true), 'I can’t make it', quiet),
    manage && isUnanswered && form('request', kit.input('note', 'Request note'), 'Send reconfirmation request', quiet),
    manage &&
      (status === 'overdue' || status === 'cannot attend') &&
      form(
        'backup',
        hinted(backup(), `${row.owner} is released from the shift when the offer goes out.`),
        'Offer this shift to a backup',
      ),
  ];
};

const shiftFold = (row: ShiftReconfirmation, view: ReconfirmationView, place: StaffPlace): Markup => {
  const { id, role, owner, status, date, call, venue, due, backups } = row;
  // Backups are listed by id. An id that is not among the view's members still keeps its place in
  // the ranking, as 'Assigned backup'.
  const nameOf = (backup: string) => view.members.find((one) => one.id === backup)?.name ?? 'Assigned backup';
  return fold(
    capitalised(role),
    [
      facts([
        ['Call', dotted(dayLabel(date), clockText(call), venue)],
        ['Reply by', shortInstant(due)],
        ['Note', row.note],
        ['Ranked backups', backups.map(nameOf).join(' → ')],
      ]),
      formsOf(row, view, place),
    ],
    {
      line: owner,
      stamp: stamp(status),
      className: 'agency-record',
      attributes: html`data-view-anchor="${id}"`,
    },
  );
};

/**
 * What `read` returns and `draw` expects: the reconfirmation answer plus one flag worked out from
 * a second request.
 */
interface Opened extends ReconfirmationView {
  /** Whether the show's operations desk is open to the member. It is closed to crew. */
  hasDesk: boolean;
}

export const reconfirm: StaffTool<Opened> = {
  async read({ shell: { api }, show }) {
    // The requests run side by side. A failed navigation request becomes `undefined` and merely
    // costs the link, while a failed reconfirmation request rejects the whole read, as there is
    // nothing to draw without it.
    const [view, rights] = await Promise.all([
      api<ReconfirmationView>(path`/workspace/staff/show/${show}/reconfirm`),
      api<DeskShow>(path`/workspace/desk/show/${show}/navigation`).then(
        (about) => about.rights,
        () => undefined,
      ),
    ]);
    // Managing the crew is enough by itself; otherwise the desk's rights decide. A member with
    // `view.manage` false and `rights.manage` true gets the link, and with no rights answer the
    // result is false.
    return { ...view, hasDesk: view.manage || Boolean(rights?.manage) };
  },
  draw: (view, place) => [
    kit.showTop('Crew reconfirmation', view.title, view.hasDesk && operationsLink(place.show)),
    panel('Confirmed shifts', [
      hint(`Reconfirm ${reconfirmation.from}–${reconfirmation.until} hours before call time. Times are in Morvane.`),
      foldList(
        view.rows.map((row) => shiftFold(row, view, place)),
        { empty: 'No confirmed shifts yet.', columns: true, attributes: sentByButton },
      ),
    ]),
  ],
};
