/** Corrects a member's verified attendance. Every show has a checkbox, and only changes are sent. */
import { messageOf, path } from '../../kit/answers.ts';
import { setDisabled } from '../../kit/forms/disabling.ts';
import { type Choice, input, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import {
  actions,
  button,
  emptyLine,
  fieldset,
  formFrame,
  formGrid,
  sectionHead,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { sought } from '../../kit/words.ts';
import type { BulkChange, ListedShow, VerifiedAttendance } from '../../records/console-records.ts';
import { attendanceLimit } from '../shared/member-vocabulary.ts';

/**
 * Draws the correction form, loads one member's attendance into it, and turns the ticks into
 * additions and revocations. Choosing a member runs `load`, which draws a row per show and notes
 * in `loaded` whose attendance the form holds. Ticks and filters run `update`, which refreshes the
 * rows, the counts and the submit button. On submit, `attendancePayload` compares the boxes with
 * that note and refuses if the chosen member is a different one. The note is tied to the form
 * element, so a redrawn form has to load again.
 */
const chooseMember = 'Choose a member to load their check-ins.';

/**
 * The values are padded, as in "03" for March, because they are compared with the two month digits
 * of a date.
 */
const months = 'January February March April May June July August September October November December'
  .split(' ')
  .map((label, at) => ({ value: String(at + 1).padStart(2, '0'), label }));

export const attendanceCorrectionForm = (members: Choice[], selected: string, events: ListedShow[]): Markup => {
  // Only years that have a show are offered, each once and the latest first.
  const years = [...new Set(events.map(({ date }) => date.slice(0, 4)))].sort().reverse();
  const tool = (verb: string, label: string) =>
    button(label, { small: true, attributes: html`data-attendance-action="${verb}"` });
  // The empty value of month and year means no restriction.
  const filters = [
    selectField('attendanceFilter', 'Show', Object.entries({ all: 'all shows', unchecked: 'unchecked shows only' })),
    selectField(
      'attendanceSort',
      'Date order',
      Object.entries({ newest: 'newest to oldest', oldest: 'oldest to newest' }),
    ),
    selectField('attendanceMonth', 'Month', [['', 'all months'], ...months]),
    selectField('attendanceYear', 'Year', [['', 'all years'], ...years.map((year) => [year, year] as const)]),
  ];
  // The controls and the submit button start disabled and the option list starts empty; loading a
  // member opens them.
  return formFrame({
    boxed: true,
    attributes: html`id="correction-form"`,
    body: [
      sectionHead('attendance correction', {
        line: 'Checked shows are verified attendance. Check to add; uncheck to revoke. Only changed shows are saved after review.',
      }),
      formGrid([
        input(
          'memberSearch',
          'Find a member',
          '',
          'search',
          html`data-attendance-member-search data-select-search-target="userId" placeholder="name or username"`,
        ),
        selectField('userId', 'Member', [['', 'choose a member'], ...members], selected, {
          attributes: html`required`,
        }),
      ]),
      statusLine(chooseMember, { attributes: html`data-attendance-status` }),
      fieldset(
        'Show attendance',
        [
          html`<div class="attendance-filters">${filters}</div>`,
          input('showSearch', 'Find a show', '', 'search', html`placeholder="show name or date"`),
          actions([tool('check', 'check visible'), tool('uncheck', 'uncheck visible'), tool('reset', 'reset changes')]),
          html`<div class="attendance-options" role="group" aria-label="Show attendance options"></div>`,
          emptyLine('No matching shows.', { attributes: html`data-attendance-empty hidden` }),
          statusLine('', { attributes: html`data-attendance-count` }),
        ],
        { attributes: html`data-attendance-controls disabled` },
      ),
      reasonField('Reason / verification', 1000),
    ],
    actions: submitButton('review attendance changes', { disabled: true }),
  });
};

/* ---- The change list ---- */

export const attendanceChanges = (
  userId: string,
  attended: string[],
  selected: string[],
  reason: string,
): BulkChange => {
  // The union is needed because a revoked show is only in the first list and an added one only in
  // the second. With A and B attended and B and C selected, A becomes a revocation, C an addition,
  // and B is filtered out as unchanged.
  const items = [...new Set([...attended, ...selected])]
    .map((eventId) => ({
      userId,
      eventId,
      reason,
      active: selected.includes(eventId),
      expectedActive: attended.includes(eventId),
    }))
    .filter(({ active, expectedActive }) => active !== expectedActive);
  // An unchanged form is an error and not an empty batch. The limit below counts changes, so a
  // member with many attended shows can still be corrected.
  if (!items.length) throw new Error('No attendance changes yet. Check a show to add it or uncheck one to revoke it.');
  if (items.length > attendanceLimit)
    throw new Error(
      `Apply at most ${attendanceLimit} attendance changes at a time. Existing checked shows do not count toward this limit.`,
    );
  return { action: 'attendance', items };
};

/** The member that a form was loaded for, and the shows they had attended. */
const loaded = new WeakMap<HTMLFormElement, { userId: string; attended: string[] }>();

/**
 * Expects a control of that name in the form and fails if there is none.
 */
const valueIn = (form: HTMLFormElement, name: string): string =>
  (form.elements.namedItem(name) as HTMLInputElement).value;

/**
 * Includes the boxes in hidden rows, which the counts and the payload rely on.
 */
const boxesIn = (form: Element): HTMLInputElement[] => [
  ...form.querySelectorAll<HTMLInputElement>('[data-attendance-event]'),
];

export const attendancePayload = (form: HTMLFormElement): BulkChange => {
  // Without a note the id is `undefined`, which equals no field value. The one check thus covers
  // both a load that has not finished and a form that holds another member.
  const { userId, attended = [] } = loaded.get(form) ?? {};
  if (userId !== valueIn(form, 'userId')) throw new Error('Wait for this member’s attendance to load before saving.');
  // Ticks in rows hidden by a filter count too, so filtering does not change what is saved.
  const selected = boxesIn(form).flatMap(({ checked, value }) => (checked ? value : []));
  return attendanceChanges(userId, attended, selected, valueIn(form, 'reason'));
};

/* ---- The editor ---- */

const showRow = ({ id, title, date }: ListedShow, attended: boolean): Markup =>
  html`<label class="attendance-option" data-date="${date}" data-search="${title} ${date} ${dayLabel(date)}">
    <input type="checkbox" data-attendance-event value="${id}" ${attended && html`checked`}>
    <span>${title}</span> <span class="attendance-option-date">${dayLabel(date)}</span> <small></small>
  </label>`;

/**
 * Depends on the checkbox being a direct child of the label in `showRow`.
 */
const rowOf = (box: Element): HTMLElement => box.parentElement as HTMLElement;

/**
 * `defaultChecked` reflects the attribute drawn at load, which is the stored attendance, while
 * `checked` is the present tick.
 */
const stateOf = ({ checked, defaultChecked }: HTMLInputElement): string => {
  if (checked) return defaultChecked ? 'checked in' : 'will add attendance';
  return defaultChecked ? 'will revoke attendance' : 'not checked in';
};

/** Binds a newly drawn form: loads the chosen member's attendance, and follows the filters and ticks. */
export const mountAttendanceEditor = (root: ParentNode, { api, state }: Pick<ScreenHelpers, 'api' | 'state'>): void => {
  const form = root.querySelector<HTMLFormElement>('#correction-form');
  if (!form) return;
  // The cast hides a missing element, so the selectors used here must match the form's markup.
  const find = <Found extends HTMLElement>(hook: string) => form.querySelector(hook) as Found;
  const say = (line: string, words: string) => find(`[data-attendance-${line}]`).replaceChildren(words);
  const list = find('.attendance-options');
  const submit = find<HTMLButtonElement>('[type=submit]');
  const group = find<HTMLFieldSetElement>('[data-attendance-controls]');
  const loads = loadGuard();

  const sort = (): void => {
    // The direction applies to the date only. Shows on the same day are in alphabetical order
    // either way, as their search text begins with the title.
    const way = valueIn(form, 'attendanceSort') === 'oldest' ? 1 : -1;
    const by = (name: string, a: HTMLElement, b: HTMLElement) =>
      (a.dataset[name] ?? '').localeCompare(b.dataset[name] ?? '');
    // Appending rows that are already in the list moves them, so their ticks are kept.
    list.append(
      ...boxesIn(form)
        .map(rowOf)
        .sort((a, b) => way * by('date', a, b) || by('search', a, b)),
    );
  };

  const update = (): void => {
    // Until a load has finished there are no rows to filter or count, and the submit button must
    // stay disabled.
    if (!loaded.has(form)) return;
    const wanted = sought(valueIn(form, 'showSearch').trim());
    const [only, month, year = ''] = ['Filter', 'Month', 'Year'].map((name) => valueIn(form, `attendance${name}`));
    const boxes = boxesIn(form);
    for (const box of boxes) {
      const row = rowOf(box);
      const { date = '', search = '' } = row.dataset;
      // The date 2024-03-09 passes for the year "2024" and the month "03". An empty year passes
      // too, since any text starts with an empty one.
      const isInTime = date.startsWith(year) && (!month || date.slice(5, 7) === month);
      // With "unchecked shows only", a row disappears as soon as it is ticked, but its change
      // still counts.
      row.hidden = !sought(search).includes(wanted) || (only === 'unchecked' && box.checked) || !isInTime;
      row.dataset.changed = String(box.checked !== box.defaultChecked);
      row.querySelector('small')?.replaceChildren(stateOf(box));
    }
    // Must follow the loop, which decides what is hidden.
    find('[data-attendance-empty]').hidden = boxes.some((box) => !rowOf(box).hidden);
    const changed = boxes.filter((box) => box.checked !== box.defaultChecked);
    // Counts the ticked boxes first among all, then among the changed. If four boxes are ticked
    // and three were changed, two of them to ticked, the line reads 4 checked, 2 to add, 1 to
    // revoke.
    const [checked, added = 0] = [boxes, changed].map((some) => some.filter((box) => box.checked).length);
    const tooMany = changed.length > attendanceLimit;
    const limit = tooMany ? ` • apply at most ${attendanceLimit} changes at a time` : '';
    say('count', `${checked} checked • ${added} to add • ${changed.length - added} to revoke${limit}`);
    // Opens the button under the same two conditions that `attendanceChanges` checks again on
    // submit.
    setDisabled(submit, !changed.length || tooMany);
  };

  const load = async (): Promise<void> => {
    const isNewest = loads.begin();
    const userId = valueIn(form, 'userId');
    // The choice is also kept in the shared state, outside the form.
    state.attendanceMember = userId;
    // Removed before the request, so that a submit during the wait is refused and `update` does
    // nothing.
    loaded.delete(form);
    group.disabled = true;
    setDisabled(submit, true);
    fill(list, nothing);
    say('count', '');
    say('status', userId ? 'Loading this member’s attendance…' : chooseMember);
    // Comes after the load has begun, so clearing the choice also outdates a request that is still
    // running for the previous member.
    if (!userId) return;
    // Sorts a copy and leaves the overview's own list in its order.
    const shows = (state.adminOverview?.events ?? []).toSorted(
      (a, b) => b.date.localeCompare(a.date) || a.title.localeCompare(b.title),
    );
    try {
      const { eventIds } = await api<VerifiedAttendance>(path`/admin/attendance?userId=${userId}`);
      if (!isNewest()) return;
      fill(list, html`${shows.map((show) => showRow(show, eventIds.includes(show.id)))}`);
      // Only shows that have a row are noted. A check-in for an unlisted show has no box, so it
      // would look unticked and be sent as a revocation.
      loaded.set(form, { userId, attended: shows.map(({ id }) => id).filter((id) => eventIds.includes(id)) });
      group.disabled = false;
      say(
        'status',
        'Attendance loaded. Review changes before applying; earned stickers remain in the member’s collection.',
      );
      // Applies the filters and order that are already set to the new rows. Both steps need the
      // rows, and `update` also needs the note made above.
      sort();
      update();
    } catch (failure) {
      if (!isNewest()) return;
      say('status', `${messageOf(failure)} Choose the member again to retry.`);
      // Clear the choice: choosing the same member again would not be a change event.
      (form.elements.namedItem('userId') as HTMLSelectElement).value = '';
    }
  };

  // One listener on the form is enough: changes bubble up from the checkboxes, including those
  // drawn later.
  form.addEventListener('change', ({ target }) => {
    const { name } = target as HTMLInputElement;
    // Loading calls `update` itself once the rows are there.
    if (name === 'userId') return void load();
    if (name === 'attendanceSort') sort();
    update();
  });
  // Follows each keystroke, whereas a change event would wait until the field is left.
  find('[name=showSearch]').addEventListener('input', update);
  for (const tool of form.querySelectorAll<HTMLElement>('[data-attendance-action]'))
    tool.addEventListener('click', () => {
      const verb = tool.dataset.attendanceAction;
      // Check and uncheck touch visible rows only, so a filter sets their scope. Reset also
      // restores hidden rows. Ticking by script fires no change event, hence the direct call to
      // `update` afterwards.
      for (const box of boxesIn(form))
        if (verb === 'reset') box.checked = box.defaultChecked;
        else if (!rowOf(box).hidden) box.checked = verb === 'check';
      update();
    });
  // A form drawn with a member already selected gets no change event, so it is loaded here.
  if (valueIn(form, 'userId')) void load();
};
