/** A show's debrief: the one change that it suggests. Once applied, new shows of the same preset start with it. */
import { path } from '../../../site/kit/answers.ts';
import type { DebriefData } from '../../../site/records/show-review-records.ts';
import { holdersOf, staffDecided, tellPeople } from '../../operations/desk-news.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import {
  changeRow,
  fieldsFrom,
  onlyRow,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

/**
 * One row per show, with `applied` telling whether its lesson already belongs to the preset.
 */
export interface Debrief extends ShowRow, DebriefData {}

export const stores = () => ({
  debriefs: new Map<string, Debrief>(),
  /** Lessons that the weekly review added to a preset. */
  reviewLessons: new Map<string, Pick<Debrief, 'preset' | 'lesson'>>(),
});

/**
 * A show has at most one debrief, so the first row is the one.
 */
export const debriefOf = (town: Town, show: string): Debrief | undefined => rowsOn(town.debriefs, show)[0];

/**
 * An empty text is falsy, so it ends in the refusal; a lesson can never be blank.
 */
export const lessonFrom = (sent: unknown): string => text(sent, 500) || refuse(400, 'Say what should change.');
export const presetFrom = read.choice(['normal', 'night', 'day'], 'Choose a preset.');

const debriefFields = {
  lesson: lessonFrom,
  summary: read.passage,
  preset: presetFrom,
  phase: read.choice(
    phasePlans.map(({ id }) => id),
    'Choose a phase of the guide.',
  ),
};

/**
 * Collects the lessons for new shows of one preset: those from applied debriefs first, then those
 * from weekly reviews. A debrief that is only saved adds nothing. The phase is stored by its id
 * and its title is looked up here, so renaming a phase also changes how older lessons read.
 */
export const debriefLessons = (town: Town, preset: string): string[] => [
  ...[...town.debriefs.values()]
    .filter((debrief) => debrief.applied && debrief.preset === preset)
    .map(({ phase, lesson }) => `Lesson for ${phasePlans.find(({ id }) => id === phase)?.title}: ${lesson}`),
  ...[...town.reviewLessons.values()].flatMap((one) =>
    one.preset === preset ? `Lesson from a weekly review: ${one.lesson}` : [],
  ),
];

/** The caller must check the right to the show's finances first. */
export const writeDebrief = (work: ShowAtWork, sent: Sent): Debrief => {
  const { town, show, rights } = work;
  const action = oneOf(['save', 'apply'], sent.action, 'Save the debrief, or add it to its preset.');
  // Today is taken in the show's own time zone, so the debrief opens when show day begins there. A
  // show without a date is refused in the same way.
  if (!show.date || show.date > town.clock.day(0, show.timeZone)) refuse(409, 'Save the debrief on or after show day.');
  const before = onlyRow(town.debriefs, show.id, sent);
  // Stops both actions. Applying twice would announce the same decision again, and a later save
  // would set `applied` back to false and take the lesson out of the preset.
  if (before?.applied) refuse(409, 'This change is part of a preset already.');
  if (action === 'save') {
    const fields = fieldsFrom(sent, debriefFields, before);
    // Administrators are told about the first save only, not about every correction.
    if (!before) tellPeople(work, holdersOf(town, 'admin'), 'its debrief is in', path`#/staff-show/${show.id}/debrief`);
    return saveRow(town.debriefs, show.id, before, { ...fields, applied: false });
  }
  // Checked only after the save branch, so people with the right to the finances can write a
  // debrief that an administrator then applies.
  if (!rights.admin) refuse(403, 'Only an administrator adds a lesson to a preset.');
  // The lesson that gets applied is the stored one. Text sent along with `apply` is ignored, so
  // changes must be saved first.
  const debrief = before ?? refuse(400, 'Save the debrief first.');
  staffDecided(work, 'debrief', `its lesson was added to future ${debrief.preset} shows`, 'closeout', debrief.lesson);
  return changeRow(debrief, { applied: true });
};
