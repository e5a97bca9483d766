/**
 * Every part in every state. The specimen page prints each export below beside what it draws, under the words
 * of its comment; so a new part needs a comment and an export here, and nothing else.
 */
import { html } from '../../site/kit/markup.ts';
import { actionForms } from '../../site/kit/parts/action-forms.ts';
import { actionBar, filterBar, filterChip } from '../../site/kit/parts/bars.ts';
import { board, boardCard } from '../../site/kit/parts/board.ts';
import {
  actions,
  button,
  iconButton,
  linkButton,
  moreMenu,
  segmented,
  submitButton,
} from '../../site/kit/parts/buttons.ts';
import { copyBox } from '../../site/kit/parts/copy-box.ts';
import { dialogFrame } from '../../site/kit/parts/dialog-frame.ts';
import { figures, meter } from '../../site/kit/parts/figures.ts';
import { fieldset, fileLine, formFrame, formGrid, hint, hinted, moneyField } from '../../site/kit/parts/form-grid.ts';
import { cards, cluster, deskHead, panel, section, split, workSpace } from '../../site/kit/parts/layout.ts';
import { dayItem, daysOfMonth, monthGrid } from '../../site/kit/parts/month-grid.ts';
import { lowLightButton } from '../../site/kit/parts/night.ts';
import { emptyLine, errorLine, note, reviewPanel, statusLine } from '../../site/kit/parts/notes.ts';
import { pager } from '../../site/kit/parts/pager.ts';
import { facts, fold, foldList, recordList, recordRow, tick } from '../../site/kit/parts/rows.ts';
import { checklist, nextStep, steps } from '../../site/kit/parts/steps.ts';
import { amount, table } from '../../site/kit/parts/table.ts';
import { rail, tabs, withRail } from '../../site/kit/parts/tabs.ts';
import { timeline } from '../../site/kit/parts/timeline.ts';
import { badge, countBadge, priority, stamp, toned } from '../../site/kit/parts/tones.ts';
import { tryAgain } from '../../site/kit/parts/try-again.ts';

/* The fields of the site need a browser; these draw the same. */
const input = (name: string, label: string, value = '', type = 'text') =>
  html`<label>${label}<input name="${name}" type="${type}" value="${value}"></label>`;
/**
 * The label wraps its control, which ties the two together without an id, so the same helper can
 * be used many times on one page. It takes no starting value, unlike `input`, and the textarea
 * always opens empty. `form`, `pressed` and `dialog` use it under the names `about`, `why` and
 * `brief`. Like the other helpers here it is neither exported nor given a doc comment, so the
 * specimen page prints calls to it inside a specimen but gives it no article of its own.
 */
const area = (name: string, label: string) => html`<label>${label}<textarea name="${name}"></textarea></label>`;
/**
 * This box has no `value` attribute, so the browser sends `on` under its name when it is ticked
 * and sends nothing at all when it is not. That suits a single yes-or-no question such as `news`,
 * where the name alone carries the meaning. Several boxes sharing one name could not be told apart
 * this way; `box` below exists for that case. It also has no way to start ticked, so a specimen
 * that needs a ticked box has to use `box`.
 */
const checked = (name: string, label: string) =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}">${label}</label>`;
/**
 * Boxes of one group share a name and differ by value. In `form` both boxes are called `formats`:
 * as drawn, the form would send `formats=poster`, and ticking the second as well would add
 * `formats=story` as another entry under the same name. `checked` is passed as markup because it
 * is a bare attribute, not a text value. When `isTicked` is false the expression yields `false`,
 * so this relies on the template drawing `false` as nothing. Poster passes `true`, while Story
 * card leaves the argument out and starts unticked.
 */
const box = (name: string, label: string, value: string, isTicked = false) =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" value="${value}" ${isTicked && html`checked`}><span>${label}</span></label>`;
/**
 * `required` makes the browser hold back the form until this box is ticked, and no `submit` event
 * fires before then. On the specimen page that check therefore still comes first, and the page's
 * own listener cancels the sending only after the box has been ticked. The helper takes no
 * argument for a starting state, so the box is always drawn unticked and the consent has to be
 * given by hand. Keep `required` here and out of `checked`, whose boxes may be left empty.
 */
const consent = (name: string, label: string) =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" required data-consent>${label}</label>`;
/**
 * The options carry no `value` attribute, so the visible words are also what the form sends:
 * choosing "Flyer" in the first filter gives `kind=Flyer`. Rewording an item changes the sent
 * value too, and two items with the same words could not be told apart. None is marked as
 * selected, so the browser starts on the first item, which is why "All" and "Anybody" stand at the
 * head of their lists in `filters`. An empty list would draw a select with nothing to choose, and
 * it would send nothing.
 */
const select = (name: string, label: string, items: string[]) =>
  html`<label>${label}<select name="${name}">${items.map((item) => html`<option>${item}</option>`)}</select></label>`;

/**
 * Rows are read by position in the columns of `desk`: title, kind, person, due, state code, state
 * label. `as const` keeps each row a tuple, so destructuring such as `([, , , due])` gets the
 * exact type of its place; a cell inserted in the middle would shift every column after it. The
 * due cell may be plain text, as in "Due Jan 1", or a toned mark, as in "Overdue 1 day". The title
 * is also the value of the row's tick box, so titles must differ. The list has to stand above
 * `desk`, which reads it while the module loads.
 */
const tasks = [
  [
    'Approve the flyer for Rust Carnival',
    'Flyer',
    'Mara V.',
    toned('stopped', 'Overdue 1 day'),
    'in_review',
    'In review',
  ],
  [
    'Send the advance packet to Velvet Hinge',
    'Advance',
    'Ines K.',
    toned('attention', 'Due today'),
    'not_started',
    'Not started',
  ],
  ['Confirm door crew for Union Hall 9', 'Crew', 'Unassigned', 'Due Jan 1', 'blocked', 'Blocked'],
  ['Post the weekend story cards', 'Promotion', 'Tomas R.', 'Due Jan 2', 'in_progress', 'In progress'],
  ['Collect stage plots', 'Technical', 'Dev P.', 'Due Jan 3', 'done', 'Done'],
] as const;

/**
 * Amounts are whole cents with a sign: money in is positive, money out negative, so -22_500 stands
 * for 225.00 paid out. The first two entries come to 184_000 - 22_500 = 161_500, the same figure
 * that `numbers` shows as Net; counting the void entry as well would give 155_050. Change one of
 * those amounts and the two specimens stop agreeing, since nothing links them. `state` serves
 * twice in `tables`: it is stamped in its own column, and the value `void` also marks the whole
 * row. The underscores only group digits.
 */
const entries = [
  { what: 'Door takings', day: 'Jan 8', cents: 184_000, state: 'recorded' },
  { what: 'Sound engineer', day: 'Jan 8', cents: -22_500, state: 'due' },
  { what: 'Poster run, entered twice', day: 'Jan 2', cents: -6_450, state: 'void' },
];

/** A whole desk */
export const desk = workSpace([
  deskHead({
    title: 'Tasks',
    ways: linkButton('#desk', 'Work Board'),
    actions: button('Assign task', { kind: 'primary' }),
  }),
  tabs('Crew HQ', [
    { href: '#today', label: 'Today' },
    { href: '#desk', label: 'Tasks', count: 12, current: true },
    ...['Shows', 'Crew', 'Calendar'].map((label) => ({ href: '#desk', label })),
  ]),
  split(
    table({
      label: 'Tasks',
      rows: tasks,
      columns: [
        { label: 'Select', kind: 'tick', cell: ([title]) => tick('task', `Select ${title}`, title) },
        { label: 'Task', cell: ([title]) => html`<a href="#desk">${title}</a>` },
        { label: 'Kind', cell: ([, kind]) => kind },
        { label: 'Who', cell: ([, , who]) => who },
        { label: 'Due', cell: ([, , , due]) => due },
        { label: 'State', kind: 'stamp', cell: ([, , , , state, label]) => stamp(state, label) },
      ],
    }),
    panel('Rust Carnival', [
      facts([
        ['Date', 'Fri 8 Jan'],
        ['Venue', 'The Anvil Room'],
      ]),
      meter({ label: 'Crew', value: 4, max: 6 }),
      linkButton('#desk', 'Open the show'),
    ]),
  ),
]);

/** Heads, tabs and the rail */
export const heads = [
  deskHead({
    back: { href: '#heads', label: 'Back to Shows' },
    title: 'Settlement',
    line: 'Rust Carnival · The Anvil Room',
    actions: [
      moreMenu('More', [linkButton('#heads', 'Print'), button('Reopen', { kind: 'danger' })]),
      submitButton('Sign'),
    ],
  }),
  tabs('Show', [
    { href: '#heads', label: 'Money', current: true },
    { href: '#heads', label: 'Crew', count: 3 },
  ]),
  tabs(
    'Money',
    ['Budget', 'Costs', 'Sales'].map((label, at) => ({ href: '#heads', label, current: at === 1 })),
    { level: 2 },
  ),
  withRail(
    rail('Sections', [
      { items: [{ href: '#heads', label: 'Overview' }] },
      { title: 'Reviews', items: [{ href: '#heads', label: 'Inbox', count: 4, current: true }] },
    ]),
    section('Costs', emptyLine('No costs recorded yet.'), { count: 0, actions: button('Add', { small: true }) }),
  ),
];

/** Record rows */
export const rows = recordList([
  recordRow({
    title: 'Collect stage plots',
    href: '#rows',
    line: ['Technical', 'Dev P.'],
    due: 'Jan 3',
    stamp: stamp('open'),
  }),
  recordRow({
    lead: tick('row', 'Select the door shift', '2', { checked: true }),
    title: 'Door shift',
    stamp: stamp('offered'),
  }),
  recordRow({
    title: 'Flyer proof',
    line: 'Mara V.',
    due: 'Overdue 1 day',
    state: 'overdue',
    actions: button('Remind', { small: true }),
  }),
  recordRow({
    title: 'Version 3 came in',
    line: 'Last night',
    state: 'unread',
    onward: linkButton('#rows', 'Open version'),
  }),
  recordRow({ title: 'Book the van', state: 'done', stamp: stamp('done') }),
  recordRow({ title: 'Poster run', due: amount(6450), state: 'void', stamp: stamp('void') }),
]);

/** Folds and facts */
export const folds = [
  foldList([
    fold(
      'Velvet Hinge',
      facts([
        ['Guarantee', amount(30_000)],
        ['Load-in', '5:00 PM, by the alley door', 'From the venue, Dec 12'],
      ]),
      {
        line: 'Headliner · 45 minutes',
        stamp: stamp('confirmed'),
        open: true,
      },
    ),
    fold('Paper Lanterns', emptyLine('No terms yet.'), { stamp: stamp('terms_needed') }),
  ]),
  fold('Add an artist', input('artist', 'Name'), { boxed: true }),
];

/** Ledger and matrix */
export const tables = [
  table({
    label: 'Ledger',
    rows: entries,
    // This runs for a whole row, while the `cell` functions below run for one column of it. Only
    // the void entry passes a state on: the poster run gives `'void'`, and the door takings and
    // the sound engineer give `false`. Handing over `state` unchanged would turn `recorded` and
    // `due` into row states as well, though they are meant to appear only as stamps. The void
    // entry is marked, not filtered out, so it keeps its line and its amount of -6_450 in the
    // ledger.
    row: ({ state }) => ({ state: state === 'void' && 'void' }),
    columns: [
      { label: 'Entry', cell: ({ what }) => what },
      { label: 'Day', cell: ({ day }) => day },
      { label: 'State', kind: 'stamp', cell: ({ state }) => stamp(state) },
      { label: 'Amount', kind: 'number', cell: ({ cents }) => amount(cents) },
    ],
  }),
  table({
    label: 'Free dates',
    matrix: true,
    rows: ['The Anvil Room', 'Union Hall 9'],
    columns: [
      { label: 'Venue', cell: (venue) => venue },
      ...[7, 8, 9, 14, 15, 16].map((day) => ({
        label: `Jan ${day}`,
        // An odd day leaves a remainder of 1, which counts as true, so 7, 9 and 15 are stamped
        // `available`, while 8, 14 and 16 leave 0 and are stamped `held`. The function takes no
        // row, so both venues show the same pattern. Each column keeps its own `day` from the
        // surrounding `map`, which is how one function body can answer for six dates. The rows
        // here are plain strings, not records, so the Venue column simply returns its argument;
        // with the six dates spread after it the matrix has seven columns.
        cell: () => stamp(day % 2 ? 'available' : 'held'),
      })),
    ],
  }),
];

/** Tones, priorities and the count */
export const tones = [
  cluster(['approved', 'submitted', 'changes_requested', 'blocked', 'expired'].map((state) => stamp(state))),
  cluster([badge('signed'), badge('outstanding', 'Still outstanding', 'needs_review')]),
  cluster([priority('urgent'), priority('high'), priority('normal'), priority('low'), countBadge(7)]),
];

/** Notes and status lines */
export const notes = [
  note('info', 'Offers go out when the date is confirmed.'),
  note('warning', 'Two sets overlap by ten minutes.', { title: 'Check the schedule' }),
  note('error', 'The file could not be read.'),
  note('saved', 'Budget saved.'),
  note('stale', 'The line is down. This is how it stood at 9:41 PM.'),
  note('newer', 'Ines saved a newer version.', { actions: button('Show latest', { small: true }) }),
  statusLine('Draft kept on this device.'),
  errorLine('Choose a file up to 4 MB.'),
];

/** In place of what could not be read (`parts/try-again.ts`) */
export const failed = tryAgain('The list could not be read.');

/** Review and receipt */
export const review = [
  reviewPanel({
    title: 'What changes',
    changes: [
      ['Date', 'Fri 8 Jan', 'Sat 9 Jan'],
      ['Doors', '', '7:00 PM'],
    ],
    warnings: ['Three accepted calls must be answered again.'],
    actions: [submitButton('Confirm change'), button('Keep editing')],
  }),
  reviewPanel({ title: 'Change sent', body: facts([['Told', '14 people']]), done: true }),
];

/** Buttons */
export const buttons = [
  actions([
    submitButton('Save'),
    button('Plain'),
    button('Delete', { kind: 'danger' }),
    button('Text', { kind: 'text' }),
    button('Small', { small: true }),
    iconButton('↻', 'Refresh'),
  ]),
  actions([button('Pinned', { pressed: true }), button('Not yet', { disabled: true })]),
  segmented('View', [button('List', { pressed: true }), button('Board', { pressed: false })]),
];

/** A form */
export const form = formFrame({
  boxed: true,
  body: [
    formGrid([
      input('title', 'Show title', 'Low Tide Signal'),
      hinted(moneyField('price', 'Ticket price', 1200), 'Before fees.'),
      area('about', 'Description'),
      fileLine('proof', 'Written confirmation', { hint: 'PDF or image up to 4 MB' }),
    ]),
    formGrid([input('date', 'Date', '2027-01-02', 'date'), input('doors', 'Doors', '7:00 PM')], { short: true }),
    fieldset('Formats', [box('formats', 'Poster', 'poster', true), box('formats', 'Story card', 'story')]),
    checked('news', 'Tell everybody who follows the show'),
    consent('confirm', 'I checked the date with the venue.'),
    copyBox('Handoff', 'Low Tide Signal, Sat 2 Jan. Doors at seven.'),
  ],
  bar: actionBar([button('Cancel'), submitButton('Save show')], { status: 'Unsaved changes' }),
});

/** Forms that do one thing each (`parts/action-forms.ts`) */
export const pressed = [
  actionForms('booth')('accept', hint('The booth is yours until midnight.'), 'Accept this booth', {
    hidden: { booth: 7 },
    before: button('Ask a question'),
  }),
  actionForms('booth')('release', area('why', 'Reason'), 'Release this booth', { quiet: true }),
];

/** Filter bar and pager */
export const filters = [
  filterBar({
    search: input('q', 'Search', '', 'search'),
    filters: [select('kind', 'Kind', ['All', 'Flyer']), select('who', 'Who', ['Anybody', 'Me']), button('Apply')],
    chosen: filterChip('Overdue', '#filters'),
    count: '12 tasks',
  }),
  pager({ hash: '#filters?kind=flyer&page=2', more: true, line: '120 entries; page 2' }),
];

/** Figures and meters */
export const numbers = [
  figures([
    { label: 'Tickets sold', value: 148, line: 'of 220' },
    { label: 'Guests still expected at the door', value: 12 },
    { label: 'Net', value: amount(161_500), tone: 'good' },
    { label: 'Bar', value: 'Unknown', line: 'Not counted yet' },
  ]),
  figures(
    ['Paid', 'Cash', 'Comp', 'Guest list', 'Exits'].map((label, at) => ({ label, value: 7 * at })),
    { plain: true },
  ),
  meter({ label: 'Promotion', value: 420, max: 600, text: '$420 of $600' }),
  meter({ label: 'Sound', value: 260, max: 225, text: '$35 over' }),
];

/** Cards, and a list beside its detail */
export const arranged = [
  cards(['Booking', 'Show day'].map((title) => panel(title, linkButton('#arranged', 'Open'), { line: 'Four tools' }))),
];

/** Steps, a checklist and the next step (`parts/steps.ts`) */
export const progress = split(
  [
    steps(
      'Phases',
      [
        { label: 'Proposal', line: 'Passed', tone: 'good', href: '#progress' },
        { label: 'Booking', line: 'In review', tone: 'waiting', href: '#progress' },
        { label: 'Artwork', line: 'Needs revision', tone: 'attention', href: '#progress', current: true },
        { label: 'Promotion', line: 'Draft', href: '#progress' },
      ],
      { across: true },
    ),
    checklist([
      { state: 'done', label: 'Date approved' },
      { state: 'waiting', label: 'Venue hold', line: 'Asked on Monday' },
      { state: 'attention', label: 'Final flyer', actions: linkButton('#progress', 'Open') },
      { state: 'open', label: 'Ticket link' },
    ]),
  ],
  nextStep({
    eyebrow: 'Next on Rust Carnival',
    title: 'Flyer proof is waiting for you',
    body: html`<p>Version 3 came in last night.</p>`,
    actions: linkButton('#progress', 'Open the proof'),
  }),
);

/** A timeline (`parts/timeline.ts`) */
export const times = timeline([
  { time: '5:00 PM', title: 'Load-in', line: 'Back door', tone: 'good', stamp: stamp('done') },
  { time: '7:00 PM', title: 'Doors', now: true, stamp: stamp('running', 'Running now') },
  { time: '12:30 AM', title: 'Curfew', line: 'Next day' },
]);

/** A month (`parts/month-grid.ts`) */
export const month = monthGrid(
  daysOfMonth('2027-04').map((date, at) => ({
    date,
    hatched: at === 12,
    items: at % 7 === 1 && dayItem({ title: 'Rust Carnival', line: 'Union Hall 9', tone: 'good', href: '#month' }),
  })),
  { label: 'April', today: '2027-04-08' },
);

/** A board (`parts/board.ts`) */
export const lanes = board([
  {
    title: 'To do',
    tone: 'attention',
    cards: [
      boardCard({ title: 'Collect stage plots', href: '#lanes', line: ['Dev P.', 'Jan 3'], foot: stamp('open') }),
    ],
  },
  { title: 'In review', tone: 'waiting', cards: [], empty: 'Nothing here.' },
  { title: 'Done', tone: 'good', cards: [boardCard({ title: 'Book the van', foot: stamp('complete') })] },
]);

/** The night size and its low light (`parts/night.ts`; `mountLowLight` binds the button) */
export const night = workSpace(
  [
    html`<p class="night-figure">11:42:07 PM PT</p>`,
    actions([button('Mark done', { kind: 'primary' }), lowLightButton()]),
    recordList(
      [
        recordRow({ title: 'Wen Takeda', line: 'Paper Lanterns', actions: button('Admit guest', { small: true }) }),
        recordRow({ title: 'Odile Ferreira', actions: button('Admitted', { small: true, disabled: true }) }),
      ],
      { className: 'one-button' },
    ),
  ],
  { className: 'night-size' },
);

/** A dialog */
export const dialog = dialogFrame({
  title: 'Assign task',
  line: 'Rust Carnival',
  form: true,
  body: formGrid([input('task', 'Task'), input('due', 'Due', '', 'date'), area('brief', 'Brief')]),
  foot: submitButton('Assign'),
});
