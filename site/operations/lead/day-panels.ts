/** The panels of the night itself: what runs, who works, whom to ask, and what the crew was told. */

import { path } from '../../kit/answers.ts';
import { area, checked, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { isWide } from '../../kit/page/wide-folds.ts';
import { parted } from '../../kit/parts/parted.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  asTyped,
  facts,
  fold,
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
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import type { LeadBrief, LeadShowView, LeadStaffingRow } from '../../records/lead-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { audienceName, crewNoteAudiences } from '../shared/audiences.ts';
import { dayFromToday } from '../shared/day-from-today.ts';
import { smallLink, timeOfDay } from '../shared/desk-words.ts';
import { isLate, lateWords } from '../shared/lateness.ts';
import type { LeadShowPage } from './kept-places.ts';
import { instant, leadForm } from './lead-markup.ts';

/* ---- The run of show ---- */

/** The server lets a night's activities be logged for as long as it lasts, also after midnight. */
export const clockOf = ({ event: { date, timeZone }, schedule }: LeadShowView): string => {
  const today = dayInZone(now(), timeZone);
  return schedule.canProgress || date === today
    ? dayLabel(now(), { zone: timeZone, as: '7:00:00 PM' })
    : dayFromToday(date, today);
};

export const liveRunOfShow = (view: LeadShowView): Markup => {
  const { entries, timing, revision, canProgress } = view.schedule;
  const { canCommand } = view.rights;
  const step = timing.running ?? timing.scheduled ?? timing.next ?? -1;
  const entry = entries[step];
  const runs = timing.running !== null;
  const caption = runs ? 'Running now' : timing.scheduled === null ? 'Next on the run of show' : 'Scheduled now';
  return panel(
    'Live run of show',
    [
      html`<div class="lead-cue" data-cue-state="${runs ? 'running' : 'waiting'}">
        <div>
          <p class="eyebrow">${caption}</p>
          <h3 data-lead-cue>${entry?.activity ?? 'No activity scheduled'}</h3>
          <p>${entry ? `${timeOfDay(entry.time)} / ${entry.owner || 'Show Lead'}` : 'Add or review the schedule from Show Sheet.'}</p>
        </div>
        <p class="lead-clock" data-lead-clock data-keep="clock"></p>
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
    { className: 'lead-live' },
  );
};

export const schedule = ({ event, rights, schedule: { entries, progress } }: LeadShowView): Markup =>
  panel('Schedule', [
    timeline(
      entries.map(({ time, end, activity, owner, dayOffset }, at) => {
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
    // In a `nav` it leads to the editor's own page.
    (rights.producer || rights.oversight) &&
      html`<nav class="actions" aria-label="Run of show">${smallLink(path`#/operations/${event.id}/schedule`, 'Edit the shared run of show')}</nav>`,
  ]);

const briefLine = ({ role, brief, version, stale, waiting }: LeadBrief): Markup => {
  const state = stale
    ? 'changed / needs review'
    : waiting.length
      ? `${waiting.length} awaiting acknowledgement`
      : 'current';
  return recordRow({
    title: parted(crewRoleName(role), brief ? `version ${version}` : 'not shared', state),
  });
};

export const briefs = (view: LeadShowView): Markup =>
  panel('Brief readiness', recordList(view.briefs.map(briefLine), { empty: 'No role briefs recorded.' }));

/* ---- Who works ---- */

export const mayArrive = ({ rights }: LeadShowView, { confirmed, interval, arrivedAt }: LeadStaffingRow): boolean =>
  confirmed &&
  !arrivedAt &&
  interval !== undefined &&
  interval[0] <= now() &&
  (rights.full || rights.staffing || rights.departments.length > 0);

/** Once a shift is over, nobody waits for its worker any more. */
const isMissed = ({ interval: [start, end] = [0, 0] }: LeadStaffingRow): boolean =>
  now() < end && isLate(now() - start);

/** Whoever is late is known by that: only a confirmed shift is waited for. */
const shiftStamp = (view: LeadShowView, row: LeadStaffingRow): Markup => {
  const { pending, status, interval: [start] = [0] } = row;
  if (pending) return stamp('changed', 'Changed terms pending');
  if (!mayArrive(view, row) || !isMissed(row)) return stamp(status);
  return stamp('missing', html`<span class="sr-only">${spaced(status)}, </span>${lateWords(now() - start)}`);
};

const doorWarning = ({ doorReadiness, status }: LeadStaffingRow): Value => {
  if (doorReadiness === 'no_listing') return hint('Door needs a linked show listing.');
  const isMissing = doorReadiness === 'missing_access' && ['accepted', 'confirmed', 'attended'].includes(status);
  return isMissing && html`<p><strong>${toned('attention', 'Door access missing for this show.')}</strong></p>`;
};

const press = (view: LeadShowView, { id, revision }: LeadStaffingRow, action: string, button: string, done = false) =>
  leadForm(view, action, { about: { id, revision }, button, quiet: true, done });

/** Also who was logged just now still has the button, or the rows below would move up. */
const isAwaited = (view: LeadShowPage, row: LeadStaffingRow): boolean =>
  mayArrive(view, row) || view.logged.has(row.id);

const staffingRow = (view: LeadShowPage, row: LeadStaffingRow): Markup => {
  const { id, role, owner, date, call, out, timeZone, location } = row;
  const awaited = isAwaited(view, row);
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: parted(crewRoleName(role), owner?.name ?? 'Unassigned'),
    stamp: shiftStamp(view, row),
    line: [
      html`<span class="${date === view.event.date && 'phone-sr-only'}">${dayLabel(date)} / </span>${timeOfDay(call)} – ${timeOfDay(out)}`,
      timeZone !== view.event.timeZone && eventLocalTimeLabel(timeZone),
      location !== view.event.venue && location,
    ],
    body: doorWarning(row),
    actions: [
      row.canConfirm && press(view, row, 'confirm_shift', 'Confirm accepted coverage'),
      awaited && press(view, row, 'arrive_shift', 'Log actual arrival', view.logged.has(id)),
      smallLink(view.rights.sourceStaffing && path`#/work/shifts/${id}`, 'Open shift agreement'),
    ],
  });
};

export const staffing = (view: LeadShowPage): Markup =>
  panel('Staffing / same shift records', [
    hint('Accepted is waiting for confirmation. Changed terms never count as confirmed coverage.'),
    recordList(
      view.staffing.map((row) => staffingRow(view, row)),
      {
        empty: 'No staffing records are visible in this role’s scope.',
        className: 'lead-staffing whole-rows in-columns',
      },
    ),
  ]);

export const contacts = (view: LeadShowView): Markup =>
  panel(
    'Operational contacts',
    [
      facts(
        view.contacts.map(({ label, person, value }) => [
          label,
          person ? `${person.name} / @${person.username}` : value || 'Not recorded',
        ]),
      ),
      hint('Personal email, pay terms and private incident details are not listed here.'),
    ],
    { className: 'lead-contacts' },
  );

/* ---- What they were told ---- */

export const changes = (view: LeadShowView): Value =>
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

const noteForm = (view: LeadShowView, audiences: string[]): Markup =>
  leadForm(view, 'note', {
    button: 'Post this crew note',
    fields: [
      input('title', 'Short note title', '', 'text', html`required maxlength="160"`),
      select(
        'audience',
        'Show team to notify',
        audiences.map((key) => [key, audienceName(key)]),
      ),
      area('message', 'Operational instruction / what changed', '', html`required maxlength="2500" rows="3"`),
      wide(checked('urgent', 'Time-critical operational change')),
    ],
  });

export const crewNotes = (view: LeadShowView): Markup => {
  const audiences = crewNoteAudiences(view.rights);
  return panel(
    'Quick operational notes',
    [
      hint('For the shared plan and crew instructions. Put sensitive reports in Security & care.'),
      recordList(
        view.notes.map(({ title, audience, message, by, at }) =>
          recordRow({
            title,
            stamp: stamp('quiet', audienceName(audience)),
            body: [asTyped(message), hint(`${by?.name ?? 'Authorized crew'} / ${instant(view, at)}`)],
          }),
        ),
      ),
      audiences.length > 0 &&
        fold('New crew note', noteForm(view, audiences), {
          open: isWide(),
          attributes: html`data-open-when-wide`,
        }),
    ],
    { className: 'lead-notes', actions: smallLink(path`#/work/safety/show/${view.event.id}`, 'Open Security & care') },
  );
};
