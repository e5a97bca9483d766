/** The panels for the night itself: the run of show, the crew, the contacts, and the messages to the crew. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, checked, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { parted } from '../../kit/parts/parted.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  actions,
  asTyped,
  facts,
  hint,
  panel,
  recordList,
  recordRow,
  stamp,
  toned,
  toneOf,
  wide,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type { LeadBrief, LeadStaffingRow } from '../../records/lead-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { crewNoteAudiences } from '../shared/audiences.ts';
import { smallLink, timeOfDay } from '../shared/desk-words.ts';
import { instant, type LeadShow, leadForm } from './lead-markup.ts';

/* ---- The run of show ---- */

export const clockOf = ({ event: { timeZone } }: LeadShow): string =>
  dayLabel(now(), { zone: timeZone, as: '7:00:00 PM' });

export const liveRunOfShow = (view: LeadShow): Markup => {
  // `timing` holds positions in `entries`, or null, and the step sent to the server is the same
  // position.
  const { entries, timing, revision, canProgress } = view.schedule;
  const { canCommand } = view.rights;
  // What is running comes before what is scheduled, and that before what is next. `??` is needed
  // because 0 is a valid position: with `||`, a running first activity would be skipped. If all
  // are missing, the step is -1.
  const step = timing.running ?? timing.scheduled ?? timing.next ?? -1;
  // For step -1 this is undefined, which selects the texts for an empty schedule and also leaves
  // out the progress form.
  const entry = entries[step];
  // Compared with null, as position 0 would count as false.
  const runs = timing.running !== null;
  // With nothing running and `scheduled` at 2 this reads "Scheduled now"; with both null it reads
  // "Next on the run of show", whether or not there is a next entry.
  const caption = runs ? 'Running now' : timing.scheduled === null ? 'Next on the run of show' : 'Scheduled now';
  // One form serves both presses: it sends `running` for a waiting activity and `done` for a
  // running one, along with the `revision` that the viewer saw. The clock is left blank here,
  // because the desk finds it by `data-lead-clock` after mounting and fills it every second.
  return panel(
    'Live run of show',
    [
      html`<div class="lead-cue" data-cue-state="${runs ? 'running' : 'waiting'}">
        <p class="eyebrow">${caption}</p>
        <h3 data-lead-cue>${entry?.activity ?? 'No activity scheduled'}</h3>
        <p>${entry ? `${timeOfDay(entry.time)} / ${entry.owner || 'Show Lead'}` : 'Add or review the schedule from Show Sheet.'}</p>
      </div>`,
      hint(
        canCommand
          ? 'Scheduled time is separate from actual Start / Done logs. Live updates open on the show’s date.'
          : 'Read-only for your current role. The on-duty lead logs actual progress.',
      ),
      entry &&
        canCommand &&
        canProgress &&
        leadForm(view, 'progress', {
          about: { revision, step, status: runs ? 'done' : 'running' },
          button: runs ? 'Mark current activity done' : 'Start this activity',
        }),
    ],
    { className: 'lead-live', actions: html`<span class="lead-clock" data-lead-clock data-keep="clock"></span>` },
  );
};

/**
 * Unlike the live panel, this lists all entries with what was logged for each. An entry without a
 * log reads "scheduled" and gets no tone, and one without an end shows just its start.
 */
export const schedule = ({ show, rights, schedule: { entries, progress } }: LeadShow): Markup =>
  panel('Schedule', [
    timeline(
      entries.map(({ time, end, activity, owner, dayOffset }, at) => {
        // Progress is tied to an entry by its position, so `entries` must not be sorted or
        // filtered before this `map`, or the logs would land on other activities.
        const status = progress.find(({ step }) => step === at)?.status;
        return {
          time: [timeOfDay(time), end && ` – ${timeOfDay(end)}`],
          title: activity,
          line: `${dayOffset ? 'Next day / ' : ''}${owner || 'Show Lead'}`,
          stamp: stamp(status ?? 'quiet', status ?? 'scheduled'),
          tone: status ? toneOf(status) : undefined,
          now: status === 'running',
        };
      }),
      { empty: 'No run of show recorded.', history: true },
    ),
    // Inside a `nav`, the link opens the editor's own page.
    (rights.producer || rights.oversight) &&
      html`<nav class="actions" aria-label="Run of show">${smallLink(path`#/operations/${show}/schedule`, 'Edit the shared run of show')}</nav>`,
  ]);

const briefLine = ({ role, brief, version, stale, waiting }: LeadBrief): Markup => {
  // Staleness outranks the count. A stale brief with 3 people waiting reads "changed / needs
  // review"; the same brief, when not stale, reads "3 awaiting acknowledgement".
  const state = stale
    ? 'changed / needs review'
    : waiting.length
      ? `${waiting.length} awaiting acknowledgement`
      : 'current';
  return recordRow({
    title: parted(crewRoleName(role), brief ? `version ${version}` : 'not shared', state),
  });
};

export const briefs = (view: LeadShow): Markup =>
  panel('Brief readiness', recordList(view.briefs.map(briefLine), { empty: 'No role briefs recorded.' }));

/* ---- Who works ---- */

export const mayArrive = ({ rights }: LeadShow, { confirmed, interval, arrivedAt }: LeadStaffingRow): boolean =>
  confirmed &&
  !arrivedAt &&
  Boolean(interval && interval[0] <= now()) &&
  (rights.full || rights.staffing || rights.departments.length > 0);

/**
 * A missing listing is reported whatever the shift's status, since it concerns the show. Missing
 * access is reported just for people who have agreed to work or have attended, so an offer still
 * unanswered raises no warning.
 */
const doorWarning = ({ doorReadiness, status }: LeadStaffingRow): Value => {
  if (doorReadiness === 'no_listing') return hint('Door needs a linked show listing.');
  const isMissing = doorReadiness === 'missing_access' && ['accepted', 'confirmed', 'attended'].includes(status);
  return isMissing && html`<p><strong>${toned('attention', 'Door access missing for this show.')}</strong></p>`;
};

/**
 * The `id` keeps the same button on different rows apart in `data-key`, and the `revision` states
 * which version of the shift the viewer acted on.
 */
const press = (view: LeadShow, { id, revision }: LeadStaffingRow, action: string, button: string) =>
  leadForm(view, action, { about: { id, revision }, button, quiet: true });

/**
 * The times are labelled with the row's own `timeZone`, not the event's. The arrival button
 * depends on the clock through `mayArrive`, so the desk compares that result too when it decides
 * whether the view has changed.
 */
const staffingRow = (view: LeadShow, row: LeadStaffingRow): Markup => {
  const { id, role, owner, date, call, out, timeZone, location } = row;
  // Pending terms replace the status: a confirmed shift whose terms are changing shows "Changed
  // terms pending" and not "confirmed", in line with the hint above the list.
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: parted(crewRoleName(role), owner?.name ?? 'Unassigned'),
    stamp: row.pending ? stamp('changed', 'Changed terms pending') : stamp(row.status),
    line: [`${dayLabel(date)} / ${timeOfDay(call)} – ${timeOfDay(out)} / ${eventLocalTimeLabel(timeZone)}`, location],
    body: doorWarning(row),
    actions: [
      row.canConfirm && press(view, row, 'confirm_shift', 'Confirm accepted coverage'),
      mayArrive(view, row) && press(view, row, 'arrive_shift', 'Log actual arrival'),
    ],
    onward: smallLink(view.rights.sourceStaffing && path`#/work/shifts/${id}`, 'Open shift agreement'),
  });
};

export const staffing = (view: LeadShow): Markup =>
  panel('Staffing / same shift records', [
    hint('Accepted is waiting for confirmation. Changed terms never count as confirmed coverage.'),
    recordList(
      view.staffing.map((row) => staffingRow(view, row)),
      {
        empty: 'No staffing records are visible in this role’s scope.',
        columns: true,
      },
    ),
  ]);

/**
 * A linked person is preferred to the plain `value`. `||` also turns an empty string into "Not
 * recorded".
 */
export const contacts = (view: LeadShow): Markup =>
  panel('Operational contacts', [
    facts(
      view.contacts.map(({ label, person, value }) => [
        label,
        person ? `${person.name} / @${person.username}` : value || 'Not recorded',
      ]),
    ),
    hint('Personal email, pay terms and private incident details are not listed here.'),
  ]);

/* ---- Messages to the crew ---- */

export const changes = (view: LeadShow): Value =>
  view.changes.length > 0 &&
  panel(
    'Change review',
    recordList(
      view.changes.map(({ status, at, fields }) =>
        recordRow({
          stamp: stamp(status),
          title: fields.length ? `Fields reviewed: ${fields.join(', ')}` : 'Run of show / production details',
          line: instant(view, at),
        }),
      ),
    ),
  );

/**
 * The checkbox has to keep the name `urgent`: `bodyOf` looks for it to send an explicit true or
 * false, where a plain form would leave an unticked box out.
 */
const noteForm = (view: LeadShow, audiences: string[]): Markup =>
  leadForm(view, 'note', {
    button: 'Post this crew note',
    fields: [
      input('title', 'Short note title', '', 'text', html`required maxlength="160"`),
      select(
        'audience',
        'Show team to notify',
        audiences.map((key) => [key, spaced(key)] as const),
        '',
        preselected,
      ),
      area('message', 'Operational instruction / what changed', '', html`required maxlength="2500" rows="3"`),
      wide(checked('urgent', 'Time-critical operational change')),
    ],
  });

export const crewNotes = (view: LeadShow): Markup => {
  // The viewer's rights decide which audiences can be addressed. With none, the form is left out
  // but the posted notes can still be read.
  const audiences = crewNoteAudiences(view.rights);
  return panel('Quick operational notes', [
    hint('For the shared plan and crew instructions. Put sensitive reports in Security & care.'),
    recordList(
      view.notes.map(({ title, audience, message, by, at }) =>
        recordRow({
          title,
          stamp: stamp('quiet', spaced(audience)),
          body: [asTyped(message), hint(`${by?.name ?? 'Authorized crew'} / ${instant(view, at)}`)],
        }),
      ),
    ),
    audiences.length > 0 && noteForm(view, audiences),
    actions(smallLink(path`#/work/safety/show/${view.show}`, 'Open Security & care')),
  ]);
};
