/** The private reliability scores of the staff, loaded when their panel is first opened. */
import { type Api, messageOf } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { facts, fold, foldList, hint, note } from '../../kit/parts.ts';
import type { StaffReliability } from '../../records/shift-records.ts';

const entry = (person: StaffReliability): Markup => {
  const { name, username, score, confidence, completion, completed, tasks, assigned } = person;
  const { timing, early, onTime, late, shiftReliability, worked, incidents } = person;
  return fold(
    name,
    facts([
      [`Completion · ${completion} / 100`, `${completed} of ${tasks} evaluated · ${assigned} accepted overall`],
      [`Timing · ${timing} / 100`, `${early} early · ${onTime} on time · ${late} late or overdue`],
      [`Shift incidents · ${shiftReliability} / 100`, `${worked} worked · ${incidents} reviewed incidents`],
    ]),
    { line: confidence, due: `${score} / 100`, attributes: html`data-staff="${`${name} @${username}`.toLowerCase()}"` },
  );
};

/**
 * The percentages are plain text here and take no part in a calculation. The people are sorted by
 * name in a copy, so the received list keeps its order.
 */
const scores = (people: StaffReliability[]): Markup => html`${hint(
  'Completion 40% · timing 35% · shift incidents 25%. Work turned in counts even if review is pending. Declined or cancelled work and future unsubmitted tasks are excluded from scoring. Older incidents carry less weight.',
)}
  ${input('findStaff', 'Find staff', '', 'search')}
  ${foldList(people.toSorted((one, other) => one.name.localeCompare(other.name)).map(entry), { empty: 'No staff history to score yet.', columns: true })}`;

export const mountReliability = (panel: HTMLDetailsElement, api: Api): void => {
  const body = panel.querySelector('.fold-body') as HTMLElement;
  let isLoaded = false;
  const load = async () => {
    // `toggle` also fires when the panel closes.
    if (!panel.open || isLoaded) return;
    // Set before the wait, so that closing and reopening the panel during the request doesn't send
    // a second one.
    isLoaded = true;
    try {
      const { people } = await api<{ people: StaffReliability[] }>('/workspace/staff/staffing?view=reliability');
      fill(body, scores(people));
    } catch (failure) {
      // Lets the next opening try again after a failure; until then the message stands in place of
      // the scores.
      isLoaded = false;
      fill(body, note('error', messageOf(failure)));
    }
  };
  panel.addEventListener('toggle', load);
  // The search field arrives together with the scores, so the panel listens in its place, and the
  // entries are looked up anew at each input.
  panel.addEventListener('input', ({ target }) => {
    const people = panel.querySelectorAll<HTMLElement>('[data-staff]');
    narrow(people, (target as HTMLInputElement).value, ({ dataset }) => dataset.staff);
  });
};
