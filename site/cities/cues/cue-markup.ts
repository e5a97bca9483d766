/*
 * Turns one `CueSheetView` into the markup of the show-day page and keeps no state of its own.
 * `cuePage` draws the whole page and puts the snapshot, order, actions and checks into elements
 * with their own data attributes. cue-sheet.ts finds those elements again and redraws them one by
 * one with the same functions, so the attributes and the functions have to stay in step. The forms
 * carry the step or key, the action and the revision they were drawn from, and these fields become
 * the queued update.
 */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type Figure, figures } from '../../kit/parts/figures.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  button,
  dotted,
  emptyLine,
  fold,
  foldList,
  panel,
  recordList,
  recordRow,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { Cue, CueSheetView, RoleCheck } from '../../records/cue-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace } from '../shared/staff-tool.ts';
import './cues.css';

/**
 * Any offset above 0 reads "Next day"; the number of days is not shown.
 */
const timeOf = ({ dayOffset, time }: Cue): Markup => dotted(dayOffset > 0 && 'Next day', clockText(time));

/**
 * null means that the delay is unknown and shows a dash, while 0 means "On time". The tone starts
 * at 10 minutes: 9 gives a plain "9 min", 10 asks for attention. For the tone, null counts as 0.
 */
const delayFigure = (delay: number | null): Figure => ({
  label: 'Schedule delay',
  value: delay === null ? '—' : delay ? `${delay} min` : 'On time',
  ...((delay ?? 0) >= 10 && { tone: 'attention' }),
});

export const cueSnapshot = ({ cues, running, next, delay, door }: CueSheetView): Value => {
  // A running cue takes precedence; `next` fills the main figure only while nothing runs.
  const cue = running ?? next;
  // Without a cue the text depends on the list: a sheet with cues is complete, an empty one never
  // had a cue.
  const current: Figure = {
    label: running ? 'Running now' : 'Up next',
    value: html`${cue?.activity ?? (cues.length ? 'Run of show complete' : 'No cue scheduled')}`,
    line: cue && dotted(timeOf(cue), cue.owner),
    className: running ? 'cue-current cue-running' : 'cue-current',
  };
  // A capacity of null or 0 leaves only the count: "12" instead of "12 / 300".
  const inside = door && { label: 'Inside', value: `${door.inside}${door.capacity ? ` / ${door.capacity}` : ''}` };
  // The extra line needs both cues, because without a running one `next` is already the main
  // figure.
  return [
    figures([current, delayFigure(delay), ...(inside ? [inside] : [])]),
    running && next && kit.line('Next after this', dotted(clockText(next.time), next.activity)),
  ];
};

export const cueActions = ({ canCue, running, next, revision }: CueSheetView, { show }: StaffPlace): Value => {
  // The same choice as in `cueSnapshot`, so the button acts on the cue shown there. Without the
  // right to cue, or without a cue left, no form is drawn.
  const cue = canCue && (running ?? next);
  // Depends on `running` just like the cue above, which keeps the action and the step in
  // agreement.
  const [label, action] = running ? ['Finish current cue', 'finish'] : ['Start next cue', 'start'];
  return cue && kit.form(kit.showPath(show, 'cues'), '', label, { action, step: cue.index, revision });
};

export const cueSchedule = ({ cues }: CueSheetView): Value =>
  timeline(
    cues.map((cue) => ({
      time: html`${cue.dayOffset > 0 && html`<small>Next day</small> `}${clockText(cue.time)}`,
      title: cue.activity,
      stamp: stamp(cue.status),
      now: cue.status === 'running',
      tone: cue.status === 'done' ? 'good' : undefined,
    })),
    { empty: 'No activities saved.' },
  );

/**
 * Keys of `RoleCheck.team` with their headings, in the order of the folds. A new team needs a row
 * here before its checks appear.
 */
const teams = [
  ['lead', 'Show lead'],
  ['production', 'Production'],
  ['door', 'Door and security'],
  ['media', 'Media'],
  ['vendors', 'Vendors'],
  ['care', 'Artist care'],
];

/**
 * `edit` decides between a button and a badge, so a member who may not change the check still sees
 * its state. The revision sent is that of the check, not of the sheet.
 */
const checkRow = ({ key, label, done, edit, revision }: RoleCheck, { show }: StaffPlace): Markup => {
  return recordRow({
    title: label,
    state: done && 'done',
    attributes: html`data-key="${key}"`,
    stamp: !edit && kit.badge(done ? 'done' : 'open'),
    actions:
      edit &&
      kit.form(
        kit.showPath(show, 'cues'),
        '',
        done ? 'Reopen' : 'Mark done',
        { key, action: done ? 'reopen' : 'done', revision },
        { kind: done ? 'text' : undefined, small: true },
      ),
  });
};

export const cueChecks = ({ checklist }: CueSheetView, place: StaffPlace): Value =>
  foldList(
    teams.map(([team, name]) => {
      const checks = checklist.filter((check) => check.team === team);
      // With one of three checks done, the door team reads "Door and security · 1/3".
      const title = `${name} · ${checks.filter(({ done }) => done).length}/${checks.length}`;
      // A team without checks gets no fold. A fold starts open only if this member can still do
      // something in it.
      return (
        checks.length > 0 &&
        fold(
          title,
          recordList(
            checks.map((check) => checkRow(check, place)),
            { oneButton: true },
          ),
          {
            open: checks.some(({ edit, done }) => edit && !done),
            attributes: html`data-team="${team}"`,
          },
        )
      );
    }),
    { empty: 'Checklists appear for your assigned role.' },
  );

export const cuePage = (sheet: CueSheetView, place: StaffPlace): Value => {
  const { show } = place;
  // The connection line starts empty and the skip button hidden; `paint` in cue-sheet.ts fills the
  // one and reveals the other when the server has refused an update.
  const runOfShow = html`<div data-cue-snapshot>${cueSnapshot(sheet)}</div>
    <div data-cue-actions>${cueActions(sheet, place)}</div>
    ${statusLine('', { attributes: html`data-cue-connection` })}
    ${button('Skip this conflicting update', { attributes: html`data-cue-discard hidden` })}
    ${emptyLine(
      sheet.live
        ? 'Keep this tab open in low signal. Cue and checklist updates will sync when the connection returns.'
        : 'Live cue controls open on show day.',
    )}`;
  return html`${kit.showTop('Show-day cues', dotted(sheet.title, dayLabel(sheet.date), sheet.venue), kit.dayLink(show))}
    <div class="cue-sheet">
      <div class="stack">
        ${panel('Run of show', runOfShow)}
        ${fold('Full run of show', html`<div data-cue-order>${cueSchedule(sheet)}</div>`)}
      </div>
      ${panel('Role checks', html`<div data-cue-checks>${cueChecks(sheet, place)}</div>`)}
    </div>`;
};
