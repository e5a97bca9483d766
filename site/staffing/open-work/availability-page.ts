/** The page on which members enter when they are available. */
import { timeField } from '../../kit/forms/clock-fields.ts';
import { area, box, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { isWide } from '../../kit/page/wide-folds.ts';
import {
  actionBar,
  actions,
  button,
  cluster,
  fieldset,
  fold,
  foldList,
  formFrame,
  formGrid,
  hint,
  linkButton,
  recordList,
  recordRow,
  stack,
  submitButton,
  toneOf,
  wide,
} from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { AvailabilityDay, CrewAvailability } from '../../records/open-work-records.ts';
import { dateLabel, stateBadge } from '../shared/work-tools.ts';
import { guarded, hoursLabel, toolPage, unsavedQuestion, zonedLabel, zoneField } from './frame.ts';
import type { RuleDraft } from './rule-draft.ts';

/**
 * The position is the stored weekday number, from 0 for Sunday. The rule form sends these
 * positions and the rule list looks names up by them, so the order must not change.
 */
const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
/**
 * Serves both as the choices of the rule form and as the names in the rule list. The keys are the
 * values of a rule's `kind`.
 */
const ruleKinds = { exception: 'One-date override', range: 'Date range', recurring: 'Recurring weekdays' };

/**
 * Carries its date and state as data attributes, so a handler can tell which day was pressed
 * without reading the visible text.
 */
const dayButton = ({ date, state, partial, label }: AvailabilityDay): Markup =>
  html`<button type="button" class="day-item" data-availability-day="${date}" data-state="${state}" data-tone="${toneOf(state)}">
    <span>${dayLabel(date, { as: 'Fri' })},</span>
    <strong>${dayLabel(date)}</strong>
    <small>${spaced(state)}${partial && ' · part of day'}</small>
    ${label && html`<small>${clockText(label)}</small>`}
  </button>`;

/**
 * Cuts the days into at most six folds of seven. 28 days give four folds, and days after the 42nd
 * would not be shown. A week is seven days from the start of the list, not from a fixed weekday.
 * The first fold starts open, the others just on a wide page.
 */
const weekFolds = (days: readonly AvailabilityDay[]): Markup[] =>
  [0, 1, 2, 3, 4, 5].flatMap((at) => {
    // A slice past the end is empty and makes no fold; a last week may be shorter than seven days.
    // The heading cuts the year off, so `2027-01-08` reads `01-08`.
    const week = days.slice(at * 7, at * 7 + 7);
    if (!week.length) return [];
    return fold(
      `Week ${at + 1} · ${week[0]?.date.slice(5)} — ${week.at(-1)?.date.slice(5)}`,
      html`<div class="availability-week">${week.map(dayButton)}</div>`,
      {
        due: `${week.filter(({ state }) => state === 'unavailable').length} unavailable / partial`,
        open: at === 0 || isWide(),
        attributes: html`data-key="week-${at}" ${at > 0 && html`data-open-when-wide`}`,
      },
    );
  });

/**
 * Shows the rules as they stand in the draft, saved or not. The form below draws it into
 * `data-rule-list`, and as an exported function it can also be called alone to redraw the list
 * after a change.
 */
export const draftList = (draft: RuleDraft): Markup =>
  recordList(
    [...draft].map(([key, rule]) => {
      // `weekdays` is renamed because the list of weekday names above would otherwise be hidden,
      // and the lookup of names needs both.
      const { state, kind, from, until, start, end, weekdays: days, note } = rule;
      // A rule whose two dates are equal shows one date. Weekdays are named for recurring rules
      // alone, and a rule without a start time counts as all day. The two buttons are alike in
      // every row; `data-key` on the row tells which rule is meant.
      return recordRow({
        stamp: stateBadge(state),
        title: from === until ? dayLabel(from) : `${dayLabel(from)} — ${dayLabel(until)}`,
        line: [
          ruleKinds[kind],
          kind === 'recurring' && days.map((day) => weekdays[day]).join(', '),
          start ? hoursLabel(start, end) : 'all day',
          note,
        ],
        actions: [
          button('Edit rule', { small: true, kind: 'text', attributes: html`data-rule="edit"` }),
          button('Remove rule', { small: true, kind: 'text', attributes: html`data-rule="remove"` }),
        ],
        attributes: html`data-key="${key}"`,
      });
    }),
    { empty: 'No saved or draft rules.', className: 'rule-list' },
  );

/**
 * A period that ends on another date is marked: 22:00 to 02:00 would otherwise look as if it ended
 * before it began.
 */
export const dayDetail = ({ date, periods }: AvailabilityDay): Markup =>
  html`<strong>${dateLabel(date)}</strong><ul>${periods.map(
    ({ start, end, endDay, state }) =>
      html`<li>${hoursLabel(start, end)}${endDay !== date && ' (next day)'} · ${state}</li>`,
  )}</ul>`;

/**
 * Holds the preferences together with the rule list, and its submit button saves both. An empty
 * travel time means unknown, which is not the same as 0 minutes. Interests are shown as one text
 * joined by commas, so an interest that contains a comma cannot be told from two.
 */
const preferencesForm = (record: CrewAvailability, draft: RuleDraft): Markup =>
  formFrame({
    boxed: true,
    attributes: html`data-availability-form ${guarded}`,
    body: [
      html`<h2>Preferences & rules</h2>`,
      formGrid(
        [
          zoneField('Availability time zone', record.timeZone),
          selectField(
            'sharing',
            'Who can see this calendar',
            Object.entries({ private: 'Only me', staff: 'Me and authorized staffing staff' }),
            record.sharing,
          ),
          input(
            'travelMinutes',
            'My known travel buffer in minutes (blank = unknown)',
            record.travelMinutes,
            'number',
            html`min="0" max="1440"`,
          ),
          input('interests', 'Roles I’m interested in (comma separated)', record.interests.join(', ')),
        ],
        { columns: 2 },
      ),
      hint(
        'Interests are self-described. They do not verify skills or grant permissions. A blank time zone or unknown travel duration is never guessed.',
      ),
      // The hidden field counts changes to the rules, so that leaving asks about them like any typing.
      html`<input hidden name="ruleChanges"><div data-rule-list>${draftList(draft)}</div>`,
    ],
    bar: actionBar(
      [
        button('Discard unsaved changes', { kind: 'text', attributes: html`data-rule="discard"` }),
        submitButton('Save all availability changes'),
      ],
      { status: html`<span data-availability-status>No unsaved changes.</span>` },
    ),
  });

/**
 * A form of its own beside the preferences, as HTML does not allow one form inside another.
 * Submitting it is labelled as adding to the unsaved changes; saving belongs to the other form.
 * Both dates start at the first day shown, so an untouched form covers one day. The weekday boxes
 * are tied to the kind `recurring`, and their values are the positions in `weekdays`.
 */
const ruleForm = ({ from }: CrewAvailability): Markup =>
  formFrame({
    boxed: true,
    attributes: html`data-rule-form data-key="rule" ${unsavedQuestion}`,
    body: [
      html`<h2>Add availability rule</h2><div class="hint" role="status" data-day-detail></div><input hidden name="entry">`,
      formGrid(
        [
          wide([
            selectField('kind', 'Rule type', Object.entries(ruleKinds)),
            selectField(
              'state',
              'Availability',
              Object.entries({ available: 'Available', unavailable: 'Unavailable' }),
            ),
          ]),
          input('from', 'From', from, 'date', required),
          input('until', 'Through', from, 'date', required),
          wide([
            timeField('start', 'From time (optional, both blank = all day)'),
            timeField('end', 'Until time (optional)'),
          ]),
        ],
        { short: true },
      ),
      fieldset(
        'Recurring weekdays',
        cluster(
          weekdays.map((name, at) => box('weekdays', name, String(at), false, chooses('kind', 'recurring'))),
          { className: 'rule-weekdays' },
        ),
      ),
      area('note', 'Private note (optional)', '', html`maxlength="500" rows="2"`),
    ],
    actions: button('Add to unsaved changes', { submit: true }),
  });

export const availabilityPage = (record: CrewAvailability, draft: RuleDraft): Markup => {
  const { from, until, legacy, history, timeZone } = record;
  // Steps from the first day shown, not from today: from 2027-01-08, 28 days on is 2027-02-05 and
  // 28 days back is 2026-12-11. Whole weeks keep the weekday on which the folds begin.
  const moved = (days: number) => `#/work/availability?from=${dayAfter(from, days)}`;
  // Older blocks have a date and a time zone of their own, which may differ from the member's
  // present zone, so the zone is written beside each one. They are listed apart from the rules and
  // have no buttons to edit or remove them.
  const blocks = legacy.map(
    (block) => html`<li>${dayLabel(block.date)} · ${eventLocalTimeLabel(block.timeZone)} · Unavailable</li>`,
  );
  // `toReversed` returns a new list, so the last entry comes first here while the record keeps its
  // order. The times are shown in the zone of the record.
  const edits = history
    .toReversed()
    .map(({ revision, at }) => html`<li>Revision ${revision} · ${zonedLabel(at, timeZone)}</li>`);
  // The calendar is drawn from the saved days in the record, while the rule list comes from the
  // draft. An unsaved rule therefore appears in the list but not in the weeks, which the hint
  // above the calendar tells the member.
  return toolPage(
    'availability',
    {
      title: 'Your availability',
      line: 'Available, unavailable and not specified are different. Availability does not accept any work.',
    },
    [
      html`<div class="availability-desk">
        <div class="stack loose">
          ${stack(
            [
              cluster(
                [
                  actions([
                    linkButton(moved(-28), 'Previous 4 weeks', { small: true, attributes: html`rel="prev"` }),
                    linkButton(moved(28), 'Next 4 weeks', { small: true, attributes: html`rel="next"` }),
                    linkButton('#/work/availability', 'Today', { small: true }),
                  ]),
                  html`<strong>${dateLabel(from)} – ${dateLabel(until)}</strong>`,
                ],
                { apart: true },
              ),
              hint('Calendar reflects saved availability. Add or edit rules below, then Save.'),
              foldList(weekFolds(record.days), { className: 'availability-weeks' }),
            ],
            { gap: 'tight' },
          )}
          ${preferencesForm(record, draft)}
        </div>
        ${ruleForm(record)}
      </div>`,
      foldList([
        fold(`Existing date blocks (${legacy.length})`, [
          hint(
            'These earlier blocks are still honored. Add an Available date override to supersede a block without losing its history.',
          ),
          html`<ul class="work-history">${blocks}</ul>`,
        ]),
        fold('Private edit history', html`<ol class="work-history">${edits}</ol>`),
      ]),
    ],
  );
};
