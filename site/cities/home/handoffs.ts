/** The handoffs of a show: who delivers what to whom, and who acts next. */

import type { Markup } from '../../kit/markup.ts';
import { facts, foldList, panel, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { handoffPeople } from '../../production/shared/review-comparisons.ts';
import type { HandoffRecord, HandoffsView } from '../../records/staff-home-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import { batchForm, bindBatch, handoffFields } from './handoff-batch.ts';

/**
 * Names the side that acts next while a handoff is open: a 'waiting' one needs its giver, a
 * 'ready' one its receiver. A status outside this table gives undefined, and that switches off
 * each form in the fold.
 */
const sides: Record<string, string> = { waiting: 'from', ready: 'to' };

/**
 * Draws one handoff. The people and facts show to each viewer, while the forms depend on status
 * and on who is looking. A member who is both giver and receiver still sees one of the two step
 * forms at a time, because `next` holds a single side. A manager may get the reassign forms beside
 * their own step. `owner` lies on the record and not in `data`, so it is merged in before the
 * fields are drawn.
 */
const handoffFold = (record: HandoffRecord, view: HandoffsView, { show }: StaffPlace): Markup => {
  const { owner, fromName, toName, fromMe, toMe, late, data } = record;
  const to = kit.showPath(show, 'handoffs');
  const next = sides[data.status];
  return recordFold(
    record.id,
    [data.title],
    [
      handoffPeople({ from: fromName, to: toName, next, due: data.due, formatDate: dayLabel }),
      facts([
        ['Due', dayLabel(data.due)],
        ['Instructions', data.note],
        ['Delivered', data.deliveredNote],
      ]),
      fromMe &&
        next === 'from' &&
        kit.form(to, kit.area('note', 'What did you hand over?'), 'Mark ready', kit.recordAction(record, 'ready')),
      toMe && next === 'to' && kit.form(to, '', 'Acknowledge receipt', kit.recordAction(record, 'ack')),
      view.manage &&
        next &&
        kit.sub('Reassign or update', [
          kit.form(
            to,
            handoffFields(view.members, { ...data, owner }),
            'Save handoff',
            kit.recordAction(record, 'assign'),
          ),
          kit.form(to, '', 'Cancel handoff', kit.recordAction(record, 'cancel'), { kind: 'danger' }),
        ]),
    ],
    { stamp: [late && stamp('overdue', 'late'), kit.badge(data.status)] },
  );
};

export const handoffs: StaffTool<HandoffsView> = {
  draw: (view, place) => [
    kit.showTop('Handoffs', view.event.title),
    panel(
      'Show handoffs',
      foldList(
        view.records.map((record) => handoffFold(record, view, place)),
        { empty: 'No handoffs recorded.' },
      ),
    ),
    view.manage && panel('Prepare handoffs', batchForm(view.members, place)),
  ],
  // This runs for viewers without `manage` too, for whom `draw` leaves the batch form out, so
  // `bindBatch` has to accept a section that lacks it. It gets the same members that filled the
  // form.
  mount: (section, view, _place, signal) => bindBatch(section, view.members, signal),
};
