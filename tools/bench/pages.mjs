/** The pages and actions that the bench measures. To add a page, add a row. */

/**
 * The most script, in compressed kB, that a page may load until it is drawn. The last half is for changes elsewhere: files
 * name each other by their hashes, so any change moves this by up to 0.1 kB.
 */
export const limits = { shell: 30.5, front: 20, member: 60.5, work: 80.5 };

/**
 * @typedef {object} BenchPage
 * @property {string} name
 * @property {string} path
 * @property {string} [person] Who is signed in.
 * @property {string} drawn Something that only the finished page has: no skeleton and no notice.
 * @property {number} script
 * @property {NodeJS.ProcessEnv} [env] Settings that make the preview server hold many records.
 */

/** @type {BenchPage[]} */
export const pages = [
  { name: 'front page', path: '/', drawn: '#shows-list .show-row', script: limits.front },
  { name: 'shows', path: '/community/#/shows', person: 'juno.park', drawn: '[data-show-id]', script: limits.member },
  {
    name: 'a show',
    path: '/community/#/event/low-tide-signal',
    person: 'juno.park',
    drawn: '.ev-page #event-admission',
    script: limits.member,
  },
  {
    name: 'the show archive',
    path: '/community/#/archive',
    person: 'juno.park',
    drawn: '.archive-card',
    script: limits.member,
  },
  {
    name: 'a band',
    path: '/community/#/band/velvet-hinge',
    person: 'juno.park',
    drawn: '.band-public .band-dates',
    script: limits.member,
  },
  {
    name: 'updates',
    path: '/community/#/feed',
    person: 'juno.park',
    drawn: '[data-motion-card]',
    script: limits.member,
  },
  {
    name: 'a library of 1,000 files',
    path: '/community/#/media',
    person: 'mara.voss',
    drawn: '.media-card',
    script: limits.member,
    env: { FILES: '1000' },
  },
  {
    name: 'a book of 500 stickers',
    path: '/community/#/book/~/shows',
    person: 'juno.park',
    drawn: '[data-book-sticker]',
    script: limits.member,
    env: { STICKERS: '500' },
  },
  {
    name: 'a directory of 1,000 listings',
    path: '/community/#/search',
    person: 'juno.park',
    drawn: '.dir-card',
    script: limits.member,
    env: { LISTINGS: '1000' },
  },
  {
    name: 'scene resources',
    path: '/community/#/resources',
    drawn: '.resource-card',
    script: limits.member,
  },
  {
    name: 'a venue',
    path: '/community/#/venue/union-hall-9',
    person: 'juno.park',
    drawn: '.venue-guide',
    script: limits.member,
  },
  {
    name: 'a promoter',
    path: '/community/#/organization/promoter/the-saturday-committee',
    person: 'juno.park',
    drawn: '.org-body',
    script: limits.member,
  },
  {
    name: 'my page',
    path: '/community/#/me',
    person: 'mara.voss',
    drawn: '[data-page=me] .my-tools',
    script: limits.member,
  },
  { name: 'today', path: '/community/#/work/today', person: 'ines.k', drawn: '.desk-do-next', script: limits.work },
  {
    name: 'a show’s workspace',
    path: '/community/#/work/show/exit-sign',
    person: 'ines.k',
    drawn: '.show-columns',
    script: limits.work,
  },
  {
    name: 'a flyer commission',
    path: '/community/#/work/flyers/exit-sign-screenprint',
    person: 'wren.i',
    drawn: '.flyer-next',
    script: limits.work,
  },
  {
    name: 'a flyer commission, managed',
    path: '/community/#/work/flyers/exit-sign-sticker',
    person: 'ines.k',
    drawn: '.flyer-next',
    script: limits.work,
  },
  {
    name: 'a photo delivery',
    path: '/community/#/work/photography/coat-check-blues-photo?tab=deliverables',
    person: 'mara.voss',
    drawn: '[data-photo-batch]',
    script: limits.work,
  },
  {
    name: 'a video project',
    path: '/community/#/work/video/coat-check-recap/versions',
    person: 'ines.k',
    drawn: '[data-video-version]',
    script: limits.work,
  },
  {
    name: 'the staff desk’s home',
    path: '/community/#/work/staff',
    person: 'ines.k',
    drawn: '.ops-launch',
    script: limits.work,
  },
  {
    name: 'the crew dispatch',
    path: '/community/#/work/flow/day/low-tide-signal',
    person: 'ines.k',
    drawn: '[data-flow-live-day]',
    script: limits.work,
  },
  {
    name: 'a show on the Lead Desk',
    path: '/community/#/work/lead/low-tide-signal',
    person: 'jo.m',
    drawn: '[data-lead-cue]',
    script: limits.work,
  },
  {
    name: 'the promotion calendar',
    path: '/community/#/work/marketing',
    person: 'ines.k',
    drawn: '.marketing-calendar',
    script: limits.work,
  },
  {
    name: 'a show’s closeout',
    path: '/community/#/work/closeout/show/coat-check-blues',
    person: 'rafa.d',
    drawn: '[data-co-group]',
    script: limits.work,
  },
  {
    name: 'a show’s operations desk',
    path: '/community/#/operations/rust-carnival/booking',
    person: 'ines.k',
    drawn: '.booking-checklist',
    script: limits.work,
  },
  {
    name: 'a show’s booking page',
    path: '/community/#/work/booking/untitled-spring-thing',
    person: 'rafa.d',
    drawn: '[data-booking-workspace] .desk-heading',
    script: limits.work,
  },
  {
    name: 'the crew tab of the operations desk',
    path: '/community/#/operations/rust-carnival/crew',
    person: 'ines.k',
    drawn: '.agency-record',
    script: limits.work,
  },
  {
    name: 'a Show Sheet',
    path: '/community/#/work/show/exit-sign/sheet',
    person: 'ines.k',
    drawn: '.sheet-paper',
    script: limits.work,
  },
  {
    name: 'the control room',
    path: '/community/#/show-day/low-tide-signal',
    person: 'ines.k',
    drawn: '.show-live-clock',
    script: limits.work,
  },
  {
    name: 'the cue sheet',
    path: '/community/#/staff-show/low-tide-signal/cues',
    person: 'ines.k',
    drawn: '[data-cue-snapshot]',
    script: limits.work,
  },
  {
    name: 'the door station',
    path: '/community/#/admin/door',
    person: 'tomas.r',
    drawn: '[data-door-open]',
    script: limits.work,
  },
  {
    name: 'admin overview',
    path: '/community/#/admin',
    person: 'sol',
    drawn: '[data-review-lane]',
    script: limits.work,
  },
  {
    name: 'a review queue of 2,000',
    path: '/community/#/admin/account-approvals',
    person: 'sol',
    drawn: '.review-table',
    script: limits.work,
    env: { APPLICANTS: '2000' },
  },
  {
    name: 'a phase of the show guide',
    path: '/community/#/production/exit-sign/structure',
    person: 'ines.k',
    drawn: '[data-guide-row]',
    script: limits.work,
  },
  {
    name: 'a calendar of 500 shows',
    path: '/community/#/work',
    person: 'ines.k',
    drawn: '.kx-calendar-show',
    script: limits.work,
    env: { SHOWS: '500' },
  },
  {
    name: 'a show’s finances with 500 lines',
    path: '/community/#/work/finance/show/coat-check-blues',
    person: 'sol',
    drawn: '[data-finance-workspace] .record-row.leads',
    script: limits.work,
    env: { PAY_LINES: '500' },
  },
  {
    name: 'a task desk of 1,000 tasks',
    path: '/community/#/work/show/rust-carnival/tasks',
    person: 'ines.k',
    drawn: '.task-table',
    script: limits.work,
    env: { TASKS: '1000' },
  },
  {
    name: 'shifts',
    path: '/community/#/work/shifts',
    person: 'tomas.r',
    drawn: '.record-list',
    script: limits.work,
  },
  {
    name: 'My Work, 500 items',
    path: '/community/#/work/home',
    person: 'kit.a',
    drawn: '[data-work-key]',
    env: { MY_WORK: '500' },
    script: limits.work,
  },
  {
    name: 'open work',
    path: '/community/#/work/opportunities',
    person: 'kit.a',
    drawn: '.record-list',
    script: limits.work,
  },
  {
    name: 'staffing, a batch of offers',
    path: '/community/#/work/staff/staffing',
    person: 'faye.o',
    drawn: '[data-staffing-row]',
    script: limits.work,
  },
];

/**
 * @typedef {Omit<BenchPage, 'script'> & { event: string, act(page: import('playwright').Page): Promise<void> }} BenchMove
 * Something that people do on a page; every `event` is timed until the frame that answers it.
 */

const manyShows = { SHOWS: '5000' };
/**
 * Spread into both moves on the shows page, so that typing and filtering are measured with the
 * same person and the same 5,000 shows. It has no name, event or action of its own; each move has
 * to add those.
 */
const showsList = { path: '/community/#/shows', person: 'juno.park', drawn: '[data-show-id]', env: manyShows };

/** @param {import('playwright').Page} page */
const search = (page) => page.getByRole('searchbox').pressSequentially('basement weather', { delay: 100 });

/** @type {BenchMove[]} */
export const moves = [
  {
    name: 'front page, a key among 5,000 shows',
    path: '/',
    drawn: '#shows-list .show-row',
    env: manyShows,
    event: 'input',
    act: search,
  },
  { name: 'shows, a key among 5,000', ...showsList, event: 'input', act: search },
  {
    name: 'shows, a filter among 5,000',
    ...showsList,
    event: 'click',
    // Seven clicks give seven times. When `answered` in frames.mjs measures them, the median is
    // the entry at index 7 >> 1 = 3 of the sorted times, the fourth fastest, and the first time is
    // that of `This weekend`.
    async act(page) {
      // The order matters, as each click starts from the state that the one before left. `Tonight`
      // comes twice and `This weekend` three times, the last two in a row. The names match
      // exactly, since a looser match for a short one such as `List` could find several buttons,
      // and Playwright refuses to click when a locator finds more than one. Holding the button
      // down for 100 ms also keeps the click events at least that far apart.
      for (const name of ['This weekend', 'Flyers', 'Tonight', 'List', 'Tonight', 'This weekend', 'This weekend'])
        await page.getByRole('button', { name, exact: true }).click({ delay: 100 });
    },
  },
  {
    name: 'sticker book, a page turn among 500',
    path: '/community/#/book/~/contents',
    person: 'juno.park',
    drawn: '.kx-category-covers',
    env: { STICKERS: '500' },
    event: 'click',
    // Six page turns give six click times, with the entry at index 6 >> 1 = 3 as the median, the
    // slower of the middle two.
    async act(page) {
      // The book is opened at `contents`, and no section follows itself, so every click asks for a
      // different page. `shows` comes three times, once as the first turn and twice as a return,
      // so both opening a section and coming back to it are among the times. Keep neighbours
      // different when changing this list, and do not start it with `contents`.
      for (const section of ['shows', 'attendance', 'shows', 'contributions', 'contents', 'shows']) {
        // The locator is looked up afresh for every section, so it also works if a turn redraws
        // the flaps. It has to match a single element inside `.kx-bound-flap`, or Playwright
        // throws.
        await page.locator(`.kx-bound-flap [data-section=${section}]`).click({ delay: 100 });
        // Waits until the frame of the new section is visible before the next click. Otherwise a
        // click could land in the middle of a turn, and its time would include work left over from
        // the one before. The wait after the last click keeps that turn within the action.
        await page.locator(`.kx-bound-frame[data-binding-page=${section}]`).waitFor();
      }
    },
  },
  {
    name: 'task desk, a key in the search of 1,000 tasks',
    path: '/community/#/work/show/rust-carnival/tasks',
    person: 'ines.k',
    drawn: '.task-table',
    env: { TASKS: '1000' },
    event: 'input',
    // The text has 17 characters, so this gives 17 input events, and the median is the ninth
    // fastest, at index 17 >> 1 = 8.
    async act(page) {
      // Keys are sent one by one, because filling the field in one go would cause a single input
      // event and so a single time. The pause of 100 ms leaves room for one key to be answered
      // before the next arrives. The label has to lead to just one field.
      await page.getByLabel('Find tasks').pressSequentially('lights at the bar', { delay: 100 });
    },
  },
  {
    name: 'staffing, a key among 250 offers',
    path: '/community/#/work/staff/staffing?show=exit-sign',
    person: 'faye.o',
    drawn: '[data-staffing-row]',
    event: 'input',
    // This move has no `env`: the many offers do not come from the server's records but are added
    // in the page before any typing. Only input events are timed, so the clicks that add rows get
    // no times of their own. They still run within the action, and the longest frame that
    // `answered` reports covers all work on that thread.
    async act(page) {
      // All clicks happen inside one call in the browser. Clicking through Playwright would take a
      // round trip and its checks before each of the 249 clicks. The element is looked up once and
      // reused, so the loop relies on the page keeping this same button while rows are added.
      await page.locator('[data-staffing-add]').evaluate((/** @type {HTMLElement} */ add) => {
        // Counting starts at 1 for the row that is there already, as `drawn` waits for one. The
        // loop then clicks for `rows` from 1 to 249, and 1 + 249 makes the 250 offers in the name.
        for (let rows = 1; rows < 250; rows++) add.click();
      });
      // Every offer may have such a field, and typing into a locator that matches several throws,
      // so `last()` picks the final one in document order. It is resolved only now, after the rows
      // were added. The 11 characters give 11 times, with the sixth fastest, at index 11 >> 1 = 5,
      // as the median.
      await page.locator('[name=briefing]').last().pressSequentially('Front table', { delay: 100 });
    },
  },
];
