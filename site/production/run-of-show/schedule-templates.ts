/**
 * The template builder of a run of show: asks the server for suitable schedules, and puts the chosen one into the
 * editor.
 */

import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { fill, html, nothing } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { button, recordList, recordRow } from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import type {
  RunOfShowRow,
  ScheduleOptions,
  ScheduleTemplate,
  ScheduleWindow,
} from '../../records/run-of-show-records.ts';

/**
 * What the builder needs from the editor. `hasRows` and `isHalted` are asked when a template is
 * applied, not when it is found, because the member can go on editing between the two.
 */
interface Building {
  search(window: ScheduleWindow): Promise<ScheduleOptions>;
  hasRows(): boolean;
  isHalted(): boolean;
  replace(rows: RunOfShowRow[]): void;
}

/**
 * `id` travels in `data-ros-use`, and whoever handles the press hands it back to `use`.
 */
const choiceRow = ({ id, title, first, last, buffer }: ScheduleTemplate) =>
  recordRow({
    title,
    line: [clockRange(first, last), `${buffer} min before curfew`],
    actions: button(`Use ${title}`, { small: true, attributes: html`data-ros-use="${id}"` }),
  });

export const createTemplateBuilder = (form: HTMLFormElement, editor: Building) => {
  const field = (name: string) => form.querySelector(`[name="${name}"]`) as HTMLInputElement;
  const slot = form.querySelector('[data-ros-options]') as Element;
  const say = (text: string) => setText(form.querySelector('[data-ros-builder-status]'), text);
  let choices: ScheduleTemplate[] = [];

  const search = async (): Promise<void> => {
    // Emptied before anything else, so no button of an earlier search can be pressed while the new
    // one runs, or after it stops or fails.
    fill(slot, nothing);
    if (form.querySelector('[data-clock-input^="builder"]:invalid')) return say('Enter a time like 7:00 PM.');
    say('Looking for templates…');
    // The parentheses are needed: a statement that starts with a brace would be read as a block.
    // The answer goes into the outer `choices`, where `use` looks up the pressed template.
    ({ choices } = await editor.search({
      loadIn: field('builderLoad').value,
      curfew: field('builderCurfew').value,
      nextDay: field('builderNextDay').checked,
      count: field('builderCount').value,
    }));
    fill(slot, recordList(choices.map(choiceRow)));
    say(
      choices.length
        ? `${choices.length} templates fit. Review set times before sharing the schedule.`
        : 'No K.X template fits this window and lineup. Adjust load-in, curfew or the number of bands.',
    );
  };

  return {
    // A failed search ends as text in the status line, so the caller gets no rejection from it.
    find: (pressed: HTMLButtonElement) =>
      whileDisabled([pressed], () => search().catch((failure) => say(messageOf(failure)))),
    // An `id` that is not among the latest choices does nothing. An empty editor needs no tick.
    // With rows and no tick, the hint about the checkbox comes first, even if the editor is halted
    // too.
    use(id = ''): void {
      const choice = choices.find((one) => one.id === id);
      const replaces = field('replaceSchedule');
      if (!choice) return;
      if (editor.hasRows() && !replaces.checked)
        say('Check “Replace current activities” before applying this template.');
      else if (editor.isHalted()) say('Resolve the current schedule change before applying a template.');
      else {
        // One tick allows one replacement. The next template needs a new one.
        replaces.checked = false;
        say('Template added to the editor. Each row is editable.');
        editor.replace(choice.rows);
        // The rows are above the templates, outside a phone's screen.
        form.querySelector('[data-schedule-list]')?.scrollIntoView({ block: 'start' });
      }
    },
  };
};
