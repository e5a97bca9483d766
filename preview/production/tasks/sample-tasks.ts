/** Tasks of every kind and in every state, made through the steps that a person takes. */

import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { TaskKind, TaskVerb } from '../../../site/records/task-records.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { keepPrivateFile } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { instantOf } from '../../staffing/local-time.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { drawProof } from './drawn-proof.ts';
import { createTask, editTask } from './edits.ts';
import { moveTask } from './moves.ts';
import { assignPractice } from './practice.ts';
import type { Task } from './tasks.ts';

/** Its id is `<show>-<key>`. `due` counts days from today; a step `draft` or `final` adds a version. */
type Sample = [
  key: string,
  kind: TaskKind,
  title: string,
  owner: string,
  due: number | null,
  steps?: string,
  more?: Partial<Task>,
];

/**
 * Pay is kept in cents: `flat(120)` gives 12000.
 */
const flat = (dollars: number) => ({ pay: { payoutBasis: 'flat', expectedPayout: dollars * 100 } });
const printed = { ...flat(120), flyerSpec: { promoter: 'K.X', format: '11 × 17 in, and a square for feeds' } };

// biome-ignore format: a table
const samples: Record<string, Sample[]> = {
  'exit-sign': [
    ['flyer', 'flyer', 'Main flyer', 'bea.o', 3, 'accept start', { ...printed, brief: 'Two inks. The lamp from the stage should be in it somewhere.' }],
    ['story-art', 'flyer', 'Story frames for the final week', 'bea.o', 12, '', { ...flat(60), channel: 'Stories, 9:16', brief: 'Three frames cut from the main flyer.' }],
    ['print-run', 'decision', 'Pick up the print run', 'bea.o', null, '', { dependencies: ['exit-sign-flyer'], brief: '150 copies, at the shop behind the laundromat.' }],
    ['announce', 'promo', 'Announce the show', 'rafa.d', -9, 'accept start submit complete', { ...flat(0), channel: 'Feed post' }],
    ['radio', 'promo', 'Send the single to college radio', 'rafa.d', -2, 'accept start', { ...flat(25), channel: 'E-mail' }],
    ['posters', 'promo', 'Poster the record shops', 'ruth.n', null, 'accept', { ...flat(40), dueOffset: -10, dependencies: ['exit-sign-flyer'] }],
    ['newsletter', 'promo', 'Write the newsletter paragraph', 'ruth.n', 1, 'accept start submit', flat(0)],
    ['photos', 'coverage', 'Photograph the night', 'mara.voss', null, 'accept', { ...flat(150), dueOffset: 3, brief: 'All three sets, no flash. Twenty edited pictures.' }],
    ['haze', 'decision', 'Clear the haze with the venue', 'kit.a', -1, 'accept start block'],
    ['inputs', 'decision', 'Collect the input lists', 'kit.a', 5, 'accept start'],
    ['backline', 'decision', 'Settle who brings the backline', 'kit.a', 6, 'accept start submit revise'],
    ['run-of-show', 'decision', 'Draft the run of show', 'ines.k', null, 'accept', { dueOffset: -7, guidePhase: 'structure' }],
    ['riders', 'decision', 'Read the hospitality riders', '', 4, '', { workTool: 'booking' }],
    ['parking', 'decision', 'Reserve van parking', 'omar.b', 9, 'decline'],
    ['afterparty', 'decision', 'Find a room for the afterparty', '', null, 'cancel'],
  ],
  'rust-carnival': [
    ['flyer', 'flyer', 'Carnival poster', 'bea.o', -12, 'accept start draft submit approve final submit approve', printed],
    ['map', 'flyer', 'Site map for the gate', 'bea.o', 2, 'accept start draft submit', flat(45)],
    ['signs', 'flyer', 'Signs for the vendor row', 'bea.o', 5, 'accept start draft submit approve', flat(45)],
    ['photos', 'coverage', 'Photograph both stages', 'mara.voss', null, 'accept confirm', { dueOffset: 4 }],
    ['permit', 'decision', 'Bring the yard permit on site', 'rafa.d', null, 'accept', { dueOffset: 0 }],
  ],
  'untitled-spring-thing': [
    ['tent', 'decision', 'Ask Ruth about the tent', 'rafa.d', 2, 'accept start'],
    ['announce', 'promo', 'Announce the date', '', null, '', { dueOffset: -42, gates: ['date', 'lineup'] }],
  ],
  'low-tide-signal': [['photos', 'coverage', 'Photograph tonight', 'mara.voss', 3, 'accept confirm attended', flat(120)]],
  'coat-check-blues': [['photos', 'coverage', 'Gallery of the night', 'mara.voss', 2, 'accept confirm attended final deliver']],
  'last-warm-night': [
    ['photos', 'coverage', 'Gallery of the last warm night', 'mara.voss', -3, 'accept confirm attended final deliver complete', flat(120)],
    ['lost-found', 'decision', 'Empty the lost and found', 'tomas.r', -4],
  ],
};

const finished = [
  'Done, and checked twice.',
  'Finished. Pictures are in the crew chat.',
  'All set, nothing is missing.',
  'Done. Two spares are in the van.',
  'Ready, please take a look.',
];

const notes: Partial<Record<TaskVerb, string>> = {
  block: 'The venue has not answered since Tuesday.',
  revise: 'The second band is still missing from the list.',
  cancel: 'Everybody has an early start the next day.',
};

/**
 * Steps taken by the show's lead; the assignee takes the others. A task without an owner can
 * therefore only have steps from this list, as `afterparty` does with `cancel`.
 */
const byLead = ['approve', 'revise', 'confirm', 'attended', 'complete', 'cancel'];

/** Final artwork is the show's own flyer, where it has one; photos are a link. */
const deliveryOf = (town: Town, task: Task, version: number, stage: string) => {
  const { kind, title } = task;
  // False for a draft and undefined for a show without a flyer; both fall through to the drawn
  // proof on the next line.
  const ownFlyer = stage === 'final' && town.shows.get(task.show)?.flyer?.src;
  const sample = kind === 'flyer' && (ownFlyer || drawProof(task, { kind: 'stencil', title, seed: version }));
  if (!sample) return { url: `https://files.example.org/${task.id}/v${version}` };
  const id = `${task.id}-file-${version}`;
  const name = `${task.id}-v${version}.webp`;
  const type = 'image/webp';
  // The file is on the task before the delivery that names it, because the caller spreads this
  // result while it builds the delivery.
  task.files.push({ id: keepPrivateFile(town, { bytes: new Uint8Array(), sample, type, name }, id), name, mime: type });
  return { fileId: id };
};

/**
 * Makes one task and then plays its steps nine hours apart, each by the person who would take it.
 */
const seedTask = (town: Town, show: string, [key, kind, title, owner, days, steps = '', more]: Sample): void => {
  const lead = town.productions.get(show)?.lead ?? '';
  // Without a number of days the date stays empty, and `more` may bring a `dueOffset` instead.
  const due = days === null ? '' : town.clock.day(days);
  // `more` is spread last, so a row can add to these fields or replace them. An empty owner stays
  // empty and is not turned into an id.
  const given = { id: `${show}-${key}`, show, kind, title, due, assignee: owner && sampleId(owner), ...more };
  const make = () => createTask(town, lead, given);
  // Days overdue push the start back, so a late task was still made before its date. With `due` at
  // -9 that is 216 + 120 = 336 hours ago, plus 0 to 39 more from the number of tasks so far, which
  // spreads the times.
  const start = town.clock.now() - (24 * Math.max(0, -(days ?? 0)) + 120 + (town.tasks.size % 40)) * hour;
  // An open offer is made now, everything else some days ago.
  const task = !steps && (days ?? 0) >= 0 && show === 'exit-sign' ? make() : earlier(town, start, make);
  // The first step falls 9 hours after the start, the third 27. The longest list has eight steps,
  // or 72 hours, which fits in the 120 hours that the start leaves at the least. The filter drops
  // the empty string that splitting an empty list gives.
  for (const [at, step] of steps.split(' ').filter(Boolean).entries())
    earlier(town, start + 9 * hour * (at + 1), () => {
      // Counted when the step runs, so a `draft` followed by a `final` gives versions 1 and 2.
      const version = task.deliveries.length + 1;
      const verb = step as TaskVerb;
      // These two are no verbs. They put a delivery on the task directly, ready for the `submit`
      // or `deliver` that comes after them.
      if (step === 'draft' || step === 'final') {
        task.deliveries.push({
          id: `${task.id}-v${version}`,
          version,
          stage: step,
          note: '',
          ...deliveryOf(town, task, version, step),
          created: town.clock.stamp(),
        });
        return;
      }
      // The cast needs a lead or an assignee with an account.
      const actor = town.accounts.get(byLead.includes(step) ? lead : task.assignee) as Account;
      // The length of the title picks the sentence, so each run gives the same one: “Announce the
      // show” has 17 letters and spaces, 17 % 5 is 2, and the third sentence is used.
      const done = kind === 'flyer' ? 'Ready for a look.' : finished[title.length % finished.length];
      moveTask(town, actor, task, verb, { note: (verb === 'submit' ? done : notes[verb]) ?? '' });
    });
};

/** A festival's long list: the same chores for every corner of the yard. */
const corners = [
  'main stage',
  'turntable stage',
  'north gate',
  'vendor row',
  'bar',
  'green room',
  'first-aid tent',
  'bike corral',
];
const chores = [
  'Run power to',
  'Hang the lights at',
  'Put up signs at',
  'Walk the exits of',
  'Stock water at',
  'Place bins at',
  'Test the radio at',
];
const hands = ['kit.a', 'omar.b', 'faye.o', '', 'dev.p', 'rafa.d', 'ines.k'];
/**
 * Five entries against seven hands, so one person's chores differ in progress: `kit.a` has the
 * first entry on `yard-1` and the fourth on `yard-14`.
 */
const progress = ['accept', 'accept start', 'accept', 'accept start submit', 'accept start'];

/**
 * Eight corners times seven chores make 56 tasks.
 */
const yardWork = corners.flatMap((corner, row) =>
  chores.map((chore, column): Sample => {
    // Row 2 and column 3 give 2 × 7 + 3 = 17, which becomes `yard-18`, “Walk the exits of the
    // north gate”. It goes to hand 5, `rafa.d`, with progress 17 % 5 = 2, `accept`, and is due two
    // days before the show.
    const at = row * chores.length + column;
    // Adding the row shifts the hands by one at each corner, so a chore changes hands from corner
    // to corner. One chore of each corner falls on the empty name and stays open.
    const owner = hands[(row + column) % hands.length] ?? '';
    // An empty owner ends this early: nobody could take the steps.
    const steps = (owner && progress[at % progress.length]) ?? '';
    return [`yard-${at + 1}`, 'decision', `${chore} the ${corner}`, owner, null, steps, { dueOffset: -(at % 5) }];
  }),
);

/**
 * The order matters. The chores come first, then the activity is put back, and only then are the
 * tasks of the table made, so that their lines stay.
 */
export const seed = (town: Town): void => {
  // `slice` makes a copy, as lines added to the same array later would otherwise end up in the
  // saved one too.
  const activity = [...town.productions.values()].map((one) => [one, one.activity.slice()] as const);
  for (const sample of yardWork) seedTask(town, 'rust-carnival', sample);
  // `TASKS=1000` makes a list of that length for the benchmark.
  for (let at = yardWork.length; at < Number(process.env.TASKS ?? 0); at++) {
    // Goes through the 56 rows again. The first extra task has `at` 56, takes row 0 and becomes
    // `yard-57`, “round 2”, since 57 / 56 is rounded up. Without `TASKS` the limit is 0 and the
    // loop does not run.
    const [, kind, title, ...rest] = yardWork[at % yardWork.length] as Sample;
    seedTask(town, 'rust-carnival', [
      `yard-${at + 1}`,
      kind,
      `${title}, round ${Math.ceil((at + 1) / yardWork.length)}`,
      ...rest,
    ]);
  }
  // Restore the activity: the chores would bury everything else that happened on the show.
  for (const [production, lines] of activity) production.activity = lines;
  // In the table's order, so `exit-sign-flyer` exists before the tasks that name it as a
  // dependency.
  for (const [show, tasks] of Object.entries(samples)) for (const sample of tasks) seedTask(town, show, sample);
  const ines = sampleId('ines.k');
  // This lookup and the next need the ids from the table; renaming `inputs` or `newsletter` there
  // breaks them.
  const inputs = town.tasks.get('exit-sign-inputs') as Task;
  editTask(town, inputs, ines, { due: town.clock.day(7) }, 'Deadline changed');
  // The newsletter goes out at five.
  const newsletter = town.tasks.get('exit-sign-newsletter') as Task;
  // Set on the task directly, and after it was made, because the time is combined with the date it
  // already has.
  newsletter.dueAt = instantOf('deadline', newsletter.due, '17:00', sceneZone);
  // No former lead is named, so this is about the new practice: a task for each phase that has
  // none yet.
  assignPractice(town, ines, 'untitled-spring-thing', '', true);
};
