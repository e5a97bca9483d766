/** The live door tally: the number of people inside, and the counts that door staff log by hand. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { emptyLine, foldList, hint, note, panel, recordList, recordRow, shortFields, wide } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import { poll } from '../../kit/sync/poller.ts';
import type { DoorTally, TallyCounts, TallyKind } from '../../records/night-records.ts';
import { shortInstant } from '../shared/staff-page-parts.ts';
import './night.css';

/**
 * Shows how full a show is and lets door staff add counts by hand. The page is drawn once with
 * both forms, then a poll fetches the tally again and redraws just the figures and the recent
 * activity. The first drawing and the later ones go through the same two functions, so they can't
 * drift apart. The label tables here name the activities in the form, the list and the figures.
 */
const admissions = { paid: 'Paid', cash: 'Cash', comp: 'Comp', guest: 'Guest list' };
const activities: Record<TallyKind, string> = { ...admissions, exit: 'Exit', reentry: 'Re-entry' };
/**
 * The order of these keys is the order in which the small figures appear. The names differ from
 * the activity kinds: one logged exit is of kind exit, but its total is under exits.
 */
const countLabels: Record<keyof TallyCounts, string> = {
  ...admissions,
  other: 'Other',
  exits: 'Exits',
  reentries: 'Re-entries',
};

/**
 * Here admissions is the tally's number of first entries, not the label table of that name above.
 */
export const tallyStats = ({ inside, capacity, remaining, admissions, counts }: DoorTally): Markup => {
  // An unknown number of spots is null and must not count as full, hence the test before the
  // comparison. With 0 left the note says at capacity; with 3 too many inside, remaining is -3 and
  // it says over capacity.
  const isFull = remaining !== null && remaining <= 0;
  return html`${[
    figures(
      [
        { label: 'Inside now', value: inside },
        { label: 'Capacity', value: capacity ?? 'Unknown' },
        { label: 'Spots left', value: remaining ?? 'Unknown', ...(isFull && { tone: 'stopped' }) },
        { label: 'First entries', value: admissions },
      ],
      { className: 'tally-main' },
    ),
    figures(
      Object.entries(countLabels).flatMap(([key, label]) => {
        const value = counts[key as keyof TallyCounts];
        return value === undefined ? [] : { label, value };
      }),
      { plain: true, className: 'tally-kinds' },
    ),
    isFull && note('warning', remaining < 0 ? 'Over capacity' : 'At capacity', { attributes: html`role="status"` }),
  ]}`;
};

export const tallyRecent = ({ recent }: DoorTally): Markup =>
  recordList(
    recent.map(({ at, kind, count, note }) =>
      recordRow({ title: `${shortInstant(at)} · ${activities[kind]} × ${count}`, line: note }),
    ),
    { empty: 'No manual door activity recorded.' },
  );

/**
 * Starts on one cash admission. The note is a required field, so each manual count comes with a
 * word on how it was verified.
 */
const countForm = ({ show, tab }: StaffPlace): Value =>
  kit.form(
    kit.showPath(show, tab),
    [
      shortFields([
        selectField('kind', 'Activity', Object.entries(activities), 'cash', { attributes: preselected }),
        kit.input('count', 'People', 1, 'number', true),
      ]),
      wide(kit.input('note', 'How staff verified the count', '', 'text', true)),
    ],
    'Record count',
    { action: 'record', operationId: '' },
  );

/**
 * Posts to the same path as the count form and is told apart by its action. The field stays blank
 * while no capacity is known.
 */
const capacityForm = ({ capacity, configRevision }: DoorTally, { show, tab }: StaffPlace): Value =>
  kit.form(
    kit.showPath(show, tab),
    kit.input('capacity', 'Confirmed capacity', capacity ?? '', 'number'),
    'Save capacity',
    {
      action: 'capacity',
      revision: configRevision,
    },
  );

export const doorTally: StaffTool<DoorTally> = {
  // The two data-door-tally attributes mark the areas that mount looks up later, so renaming one
  // here breaks the live update there.
  draw(view, place) {
    const { show } = place;
    return [
      kit.showTop('Door tally', view.title, [kit.dayLink(show)]),
      panel('Live door count', [
        html`<div class="stack" data-door-tally-stats>${tallyStats(view)}</div>`,
        hint(
          'Member check-ins and guest admissions count automatically. Log anonymous admissions, exits and re-entry here.',
        ),
        view.record ? countForm(place) : emptyLine('Tally entry opens on show day for authorized door staff.'),
        foldList([
          view.editCapacity && kit.sub('Set show capacity', capacityForm(view, place)),
          kit.sub('Recent manual activity', html`<div data-door-tally-recent>${tallyRecent(view)}</div>`),
        ]),
      ]),
    ];
  },
  /** Polling only redraws the two live areas, so that no form is changed. After a failure the last figures stay. */
  mount(section, view, { shell, show, tab }, signal) {
    // Looks the area up at each redraw. The cast hides a missing element from the type check, so
    // both areas must be on the page however little the viewer may do.
    const area = (name: string) => section.querySelector(`[data-door-tally-${name}]`) as Element;
    const { stop } = poll<DoorTally>({
      every: 10_000,
      longest: 10_000,
      shown: view,
      // Reads the same show and tab path that the forms post to, under the staff workspace
      // address.
      load: () => shell.api(`/workspace/staff${kit.showPath(show, tab)}`),
      apply(next) {
        redraw(area('stats'), tallyStats(next));
        redraw(area('recent'), tallyRecent(next));
      },
    });
    // Ends the polling with the page's own signal; otherwise the timer would go on fetching for a
    // section that is gone.
    signal.addEventListener('abort', stop);
  },
};
