/** The two parts of the control room that change with the time: the live cue, and the run of show with its buttons. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import { badge, panel, toneOf } from '../../kit/parts.ts';
import { clockText, localTime } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { form } from '../shared/desk-form.ts';
import { joined, pill } from '../shared/desk-parts.ts';
import { liveCue, progressRows } from './cues.ts';
import type { ShownDay } from './day-copy.ts';

/**
 * `\s` also matches the no-break spaces that time formatting can put before AM or PM, so the label
 * contains plain spaces only.
 */
export const clockLabel = (now: number): string => `${dayLabel(now, { as: '7:00:00 PM' }).replace(/\s/g, ' ')} PT`;

/**
 * Callers can pass the clock's text themselves; otherwise it is made from the same `now` that
 * selects the cue.
 */
export const cueBlock = (day: ShownDay, now: number, clock = clockLabel(now)): Markup => {
  const { cue, state, label, elapsed, after } = liveCue(day, now);
  // A cue comes from the timing rows and holds only a step, which is the index of its activity in
  // the schedule. Without a cue or a matching activity, `row` is undefined, the facts are left out
  // and the heading falls back.
  const row = cue && day.schedule[cue.step];
  const next = after && day.schedule[after.step];
  const facts = row && [row.dayOffset > 0 && 'Next day', clockText(row.time), row.owner];
  // `elapsed` is compared with undefined because 0 is a real value: an activity that has just
  // started shows "0 min elapsed".
  return html`<div class="live-cue" data-cue-state="${state}">
    <p class="live-cue-label">${label}</p>
    <p class="show-live-clock night-figure" role="timer" aria-label="Morvane time">${clock}</p>
    <h2>${row?.activity ?? (day.schedule.length ? 'No activity scheduled now' : 'No cues scheduled')}</h2>
    ${facts && html`<p class="live-cue-facts">${joined(...facts, elapsed !== undefined && `${elapsed} min elapsed`)}</p>`}
    ${next && html`<p class="live-cue-after"><small>After this</small> <strong>${next.activity}</strong> <span>${joined(clockText(next.time), next.owner)}</span></p>`}
  </div>`;
};

export const scheduleSection = (day: ShownDay, show: string, now: number): Markup => {
  const rows = progressRows(day, now);
  // While an activity runs, it is the only one that can have a move, "done". Otherwise several
  // activities may be startable at once.
  const startable = rows.filter(({ move }) => move);
  // One button stands out and the others are quiet. With activities at 21–22 and 23:30 both still
  // open, at 22:00 the live cue is the later one, so its button stands out although the earlier
  // one comes first in the list.
  const likeliest = startable.find(({ step }) => step === liveCue(day, now).cue?.step) ?? startable[0];
  const entries = rows.map((entry) => {
    const { row, step, progress, marker, move } = entry;
    const logged = joined(
      progress?.startedAt && `Started ${localTime(progress.startedAt)}`,
      progress?.status === 'done' && progress.at && `Finished ${localTime(progress.at)}`,
    );
    // The key contains the move as well as the step, so "2 running" and "2 done" are different
    // forms. The day's revision is sent with either.
    const press =
      move &&
      form(path`/show/${show}/day-progress`, [], {
        values: { type: 'schedule', step, projectRevision: day.revision, status: move },
        button: move === 'done' ? 'Mark done' : 'Start activity',
        key: `${step} ${move}`,
        quiet: entry !== likeliest,
      });
    // An activity without a marker gets the state "waiting" but no badge and no tone.
    return {
      time: html`${row.dayOffset > 0 && html`<small>Next day</small> `}${clockText(row.time)}`,
      title: row.activity,
      line: joined(row.end && `to ${clockText(row.end)}`, row.owner),
      stamp: marker && badge(marker),
      body: html`${logged && html`<p class="timeline-line">${logged}</p>`}${press}`,
      tone: marker ? toneOf(marker) : undefined,
      now: marker === 'running',
      attributes: html`data-key="cue-${step}" data-cue-state="${marker ?? 'waiting'}"`,
    };
  });
  return panel('Run of show', timeline(entries, { empty: 'No set times saved.' }), {
    // Inside a `nav`, the link opens the editor's own page. Elsewhere the editor would open in place, and the next
    // redraw would remove it.
    actions:
      day.access.manager &&
      html`<nav aria-label="Run of show editor">${pill(path`#/operations/${show}/schedule`, 'Edit Run of Show')}</nav>`,
  });
};
