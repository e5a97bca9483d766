/** A change of a show can only be sent as it was previewed. Any edit except of the reason discards the preview. */
import { type Api, messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine } from '../../kit/forms/form-values.ts';
import { fill, type Markup, nothing } from '../../kit/markup.ts';
import { type Fact, note, reviewPanel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { MovedItem, ShowChangePreview } from '../../records/operations-records.ts';
import { fieldsOf } from '../forms/desk-body.ts';
import { joined, lines, whenAndWhere } from '../shared/desk-parts.ts';
import { changedFrom } from '../shared/desk-words.ts';

const moved = ({ title, old, proposed }: MovedItem): Fact => [title, `${dayLabel(old)} → ${dayLabel(proposed)}`];

export const previewMarkup = (preview: ShowChangePreview): Markup => {
  const { old, next, cutoff, counts, set } = preview;
  const current = whenAndWhere(old) || 'Unrecorded';
  const proposed = whenAndWhere(next) || 'Unrecorded';
  // Conditions that do not hold leave false in the list: a count of 0 gives no row, and a set time
  // needs a set in the preview.
  return reviewPanel({
    title: 'What changes',
    level: 3,
    body: lines(
      ['Current', changedFrom(current, proposed)],
      ['Proposed', changedFrom(proposed, current)],
      ['Guestlist cutoff', cutoff.label || 'Start time needed'],
      ...counts.map(({ label, count }): Fact | false => count > 0 && [label, count]),
      ...preview.phaseDeadlines.map((phase) =>
        moved({ ...phase, title: phase.title + (phase.preserved ? ' / approved deadline retained' : '') }),
      ),
      ...preview.deadlines.map(moved),
      ...preview.shifts.map(moved),
      set && [set.entry.activity, `${clockText(set.entry.time)} → ${clockText(set.start)}`],
      ...preview.impactedCalls.map(
        ({ role, call, person }): Fact => ['Accepted call to review', joined(role, clockText(call), person)],
      ),
      ['Touring recipients', joined(...preview.touring)],
      ...preview.affected.map(({ kind, title }): Fact => [`${kind} · review`, title]),
      ...preview.scheduleWarnings.map((warning): Fact => ['Schedule warning', warning]),
    ),
  });
};

/**
 * The result and the revision are set together, and without a revision the field is emptied, so a
 * form holds one only while the preview it belongs to is shown.
 */
const show = (form: Element, result: Markup, reviewRevision = ''): void => {
  (form.querySelector('[name=reviewRevision]') as HTMLInputElement).value = reviewRevision;
  fill(form.querySelector('[data-change-result]') as Element, result);
};

/**
 * Edits are counted by form element and held weakly, so a form that is drawn anew starts without a
 * count and the old one can be collected.
 */
const edits = new WeakMap<Element, number>();

document.addEventListener('input', ({ target }) => {
  const form =
    target instanceof Element && !target.matches('[name=reason]') && target.closest('form:has([data-change-result])');
  if (!form) return;
  // Counted even when no preview is shown, since an edit must also outdate an answer that is still
  // under way.
  edits.set(form, (edits.get(form) ?? 0) + 1);
  show(form, nothing);
});

export const previewChange = async (api: Api, button: HTMLElement): Promise<void> => {
  const form = button.closest('form') as HTMLFormElement;
  // An invalid form sends nothing and keeps the result it shows.
  if (!form.reportValidity()) return;
  const asked = edits.get(form);
  show(form, nothing);
  errorLine(form).textContent = '';
  // allSettled turns a failure into a value, so it passes the same check on edits as an answer
  // does before it is shown.
  const [answer] = await whileDisabled([button as HTMLButtonElement], () =>
    Promise.allSettled([
      api<ShowChangePreview>(
        `/workspace/agency${form.dataset.agencyForm}-preview`,
        'POST',
        fieldsOf(new FormData(form)),
      ),
    ]),
  );
  // If the count was 3 when asked and is 4 now, the answer describes older fields and is dropped.
  // A form that was never edited gives undefined both times and goes on.
  if (edits.get(form) !== asked) return;
  // Only a success brings a revision; an error is drawn with the field left empty.
  if (answer.status === 'fulfilled') show(form, previewMarkup(answer.value), answer.value.reviewRevision);
  else show(form, note('error', messageOf(answer.reason)));
};
