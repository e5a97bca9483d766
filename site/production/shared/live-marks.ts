/** Shows other people's work on a page: the fields they are in, their latest changes, and the states of the phases. */
import { setText } from '../../kit/page/set-text.ts';
import './live-marks.css';
import { toneOf } from '../../kit/parts/tones.ts';
import type { LiveField, Presence } from '../../records/live-records.ts';

/**
 * From the name of a control to the field name in reports. A name that is not listed here counts
 * as no field.
 */
const namedFields: Record<string, string> = {
  evidence: 'evidenceTaskIds',
  summary: 'summary',
  blocker: 'blocker',
  links: 'links',
  preferredDates: 'preferredDates',
  requestedVenueIds: 'requestedVenueIds',
};

/** The field name of a control in presence reports. */
export const liveField = (element: EventTarget | null): LiveField | undefined => {
  // The target of an event can also be the document or nothing at all, which have no attributes to
  // read.
  if (!(element instanceof HTMLElement)) return undefined;
  const name = element.getAttribute('name') ?? '';
  const form = element.closest<HTMLElement>('[data-guide-form="phase"]');
  // The control's own mark wins over that of its table, and the table's over the name. Empty marks
  // are passed over as well.
  const field =
    element.dataset.guideField ||
    element.closest<HTMLElement>('[data-guide-table]')?.dataset.guideTable ||
    namedFields[name];
  if (form && field) return { phase: form.dataset.phase ?? '', field };
  const row = element.closest<HTMLElement>('[data-schedule-row]');
  // A clock input may come without a name, so its mark is enough, even with an empty value.
  if (!row || !(name || 'clockInput' in element.dataset)) return undefined;
  // A row with the live id 7 is reported as `schedule:7`. A row without one can only be reported
  // as the schedule as a whole.
  return { phase: 'structure', field: row.dataset.liveRow ? `schedule:${row.dataset.liveRow}` : 'schedule' };
};

/**
 * Places are compared as text, since a Map would tell two equal objects apart. Phase `final` with
 * field `parking` gives `final|parking`. No place gives an empty text, which matches no group
 * because every group's key has a bar.
 */
const keyOf = (place: LiveField | undefined): string => (place ? `${place.phase}|${place.field}` : '');

/**
 * The element that gets the note: the row itself if the key names one, otherwise the nearest
 * table, field or schedule list, and failing these the parent of the label.
 */
const placeOf = (control: Element, key: string): Element | null | undefined =>
  key.includes('|schedule:')
    ? control.closest('[data-schedule-row]')
    : (control.closest('[data-guide-table], .guide-field, [data-schedule-list]') ??
      control.closest('label')?.parentElement);

/**
 * Finds the note by its key among the direct children, and adds it only if there is none. Repeated
 * updates thus rewrite one note and do not pile up new ones.
 */
const noteIn = (place: Element, hook: string, key = ''): Element => {
  const existing = [...place.children].find((child) => child.getAttribute(hook) === key);
  if (existing) return existing;
  const note = document.createElement('small');
  note.setAttribute(hook, key);
  return place.appendChild(note);
};

/**
 * Shows on each field who else is editing it. A run of show inside `root` has a channel of its own, so it is skipped.
 */
export const showPresence = (root: Element, presence: readonly Presence[], actor: string): void => {
  // Own means that both lie in the same run of show, or both in none.
  const isOwn = (element: Element) => element.closest('[data-ros-id]') === root.closest('[data-ros-id]');
  const groups = new Map<string, Set<string>>();
  // People who are in no field are left out. The set names somebody with two entries for the same
  // field only once.
  for (const entry of presence)
    if (entry.id !== actor && entry.field)
      groups.set(keyOf(entry), (groups.get(keyOf(entry)) ?? new Set<string>()).add(entry.name));

  const controls = groups.size ? [...root.querySelectorAll('input, select, textarea')].filter(isOwn) : [];
  const hints = new Set<Element>();
  for (const [key, names] of groups) {
    // The inputs of one table share a key, so the first of them stands for all, and the table gets
    // a single hint.
    const control = controls.find((one) => keyOf(liveField(one)) === key);
    const place = control && placeOf(control, key);
    if (!place) continue;
    const hint = noteIn(place, 'data-live-hint', key);
    setText(hint, `${[...names].join(', ')} editing`);
    place.toggleAttribute('data-live-editing', true);
    hints.add(hint);
  }
  // Whatever this pass did not renew is out of date. With nobody else present, that is every hint
  // of this part of the page.
  for (const hint of root.querySelectorAll('[data-live-hint]')) {
    if (hints.has(hint) || !isOwn(hint)) continue;
    const place = hint.parentElement;
    hint.remove();
    // The highlight stays as long as another hint is left in the same place.
    place?.toggleAttribute('data-live-editing', Boolean(place.querySelector(':scope > [data-live-hint]')));
  }
};

/**
 * The running timer of each marked element. The weak keys let elements that have left the page be
 * freed.
 */
const marked = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Shows briefly who has just changed a field. */
export const markLiveEdit = (target: Element | null | undefined, name: string | undefined): void => {
  if (!target || !name) return;
  const mark = noteIn(target, 'data-live-commit');
  // Inside a label, the mark would become part of the field's accessible name.
  mark.ariaHidden = String(target.matches('label'));
  setText(mark, `${name} updated this`);
  target.toggleAttribute('data-live-committed', true);
  // A second change within 3200 ms reuses the same mark. Without this, the first timer would take
  // it away too early.
  clearTimeout(marked.get(target));
  const unmark = () => {
    mark.remove();
    target.removeAttribute('data-live-committed');
  };
  marked.set(target, setTimeout(unmark, 3200));
};

const liveLabels: Record<string, string> = {
  draft: 'In progress',
  submitted: 'In review',
  passed: 'Passed',
  revision: 'Changes requested',
  failed: 'Needs decision',
  changed: 'Ready for another review',
};

type LivePhase = { id: string; status: string };

/** Briefly highlights a phase that has just passed. */
export const markApproved = (element: Element): void => {
  element.toggleAttribute('data-kx-phase-approved', true);
  setTimeout(() => element.removeAttribute('data-kx-phase-approved'), 550);
};

/** Updates the status badges and the navigation of the phases. */
export const updatePhaseMarkers = (root: Element, { steps = [] }: { steps?: readonly LivePhase[] }): void =>
  steps.forEach(({ id, status }, index) => {
    // A status without a label of its own is shown as it is.
    const label = liveLabels[status] ?? status;
    const isPassed = status === 'passed';
    for (const badge of root.querySelectorAll<HTMLElement>(`[data-live-phase-status="${CSS.escape(id)}"]`)) {
      // Must be asked before the classes are rewritten below, as the old class is the only sign
      // that the phase had not passed until now. Later updates find the class and do not highlight
      // again.
      if (isPassed && !badge.classList.contains('guide-status-passed')) markApproved(badge);
      // Only the status classes are exchanged: `wide guide-status guide-status-draft` becomes
      // `wide guide-status guide-status-passed`.
      const others = [...badge.classList].filter((name) => !name.startsWith('guide-status'));
      badge.className = [...others, 'guide-status', `guide-status-${status}`].join(' ');
      if (badge.dataset.tone) badge.dataset.tone = toneOf(status);
      setText(badge, label);
    }
    for (const step of root.querySelectorAll(`[data-guide-action="phase"][data-phase="${CSS.escape(id)}"]`)) {
      const number = step.querySelector('.step-mark');
      if (!number) continue;
      step.classList.toggle('guide-step-passed', isPassed);
      // The tone may be on the step, on its list item or on both. It is updated only where the
      // page already has one.
      for (const toned of [step, step.closest('li')])
        if (toned?.hasAttribute('data-tone')) toned.setAttribute('data-tone', toneOf(status));
      // The number comes from the position in `steps`, so the list must be complete and in order:
      // the third phase shows 3 until it has passed, and again if it is reopened.
      setText(number, isPassed ? '✓' : String(index + 1));
      setText(step.querySelector('[data-guide-nav-status]'), label);
    }
  });
