/** The checklist before doors, with the owner and the deadline of each item. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import { panel, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { OwnedReadinessItem, ReadinessView } from '../../records/preparation-records.ts';
import { operationsLink } from '../shared/staff-page-parts.ts';

/** The widths of owner and date, in rem. */
const columns = [9, 9];

/**
 * The stamp tests `done` first, so a finished item reads 'ready' whether or not it is required.
 * Only an explicit `required: false` gives 'optional'; an unfinished item without the flag needs
 * attention. The form is added while the item is not done and the view allows assigning, and it
 * carries `key` and `revision` along with the two fields.
 */
const itemRow = (item: OwnedReadinessItem, { assign, members }: ReadinessView, { show }: StaffPlace): Markup => {
  const { key, label, href, done, required, owner, ownerName, due, revision } = item;
  // Both fields start from the current assignment, so changing one of them sends the other as it
  // was.
  const fields = [kit.people('owner', 'Owner', members, owner), kit.input('due', 'Due date', due, 'date')];
  return recordRow({
    attributes: html`data-readiness-key="${key}" data-key="${key}"`,
    title: label,
    href,
    line: factColumns(columns, [ownerName || 'Unassigned', due && `due ${dayLabel(due)}`]),
    stamp: kit.badge(done ? 'ready' : required === false ? 'optional' : 'needs attention'),
    more:
      assign &&
      !done &&
      kit.sub(
        'Assign or change deadline',
        kit.form(kit.showPath(show, 'readiness'), fields, 'Save assignment', { key, revision }),
      ),
  });
};

/**
 * The whole view goes to `itemRow` with each item, because `assign` and the member list belong to
 * the view.
 */
export const readiness: StaffTool<ReadinessView> = {
  draw: (view, place) => [
    kit.showTop('Show readiness', view.title, operationsLink(place.show)),
    panel(
      'Before doors',
      recordList(
        view.rows.map((item) => itemRow(item, view, place)),
        { columns: true },
      ),
    ),
  ],
};
