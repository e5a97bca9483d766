/** A change of a show is sent only as it was previewed. Any edit but of its reason takes the preview back. */
import { type Api, messageOf } from '../../kit/answers.ts';
import { errorLine } from '../../kit/forms/form-values.ts';
import { whileHeld } from '../../kit/forms/hold.ts';
import { fill, html, isEmpty, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { type Fact, hint, isPhone, note, reviewPanel, stack } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ChangeImpact, MovedItem, ShowChangePreview } from '../../records/operations-records.ts';
import { fieldsOf } from '../forms/agency-body.ts';
import { details, joined, lines, whenAndWhere } from '../shared/agency-markup.ts';
import { changedFrom } from '../shared/desk-words.ts';

const moved = ({ title, old, proposed }: MovedItem, more = ''): Fact => [
  title + more,
  `${dayLabel(old)} → ${dayLabel(proposed)}`,
];

const unmoved = ({ title, hours, href }: ChangeImpact['unmoved'][number]): Fact => [
  title,
  html`<a href="${href}">${hours}</a>`,
];

/** Whoever was to be there before the doors, and whom nothing moves along with them. */
export const lateNote = (impact: ChangeImpact): Value => {
  const late = impact.unmoved.filter(({ missesDoors }) => missesDoors);
  return (
    late.length > 0 &&
    note('warning', lines(...late.map(unmoved)), { title: 'They keep their hours, and would come after the new doors' })
  );
};

/** A festival moves dozens of deadlines; they would bury the rest, and on a phone the button that sends it too. */
const many = (label: string, list: Fact[]): Markup =>
  list.length > (isPhone() ? 3 : 12) ? details(`${label} · ${list.length}`, lines(...list)) : lines(...list);

const group = (title: string, ...parts: Markup[]): Value =>
  parts.some((part) => !isEmpty(part)) && stack([html`<h4>${title}</h4>`, parts], { gap: 'tight' });

export const previewMarkup = (preview: ShowChangePreview): Markup => {
  const { old, next, cutoff, counts, set } = preview;
  const current = whenAndWhere(old) || 'Unrecorded';
  const proposed = whenAndWhere(next) || 'Unrecorded';
  const isSame = current === proposed && old.lineup === next.lineup && !set;
  const calls = preview.impactedCalls.map(
    ({ role, call, person }): Fact => ['Accepted call to review', joined(role, clockText(call), person)],
  );
  const phases = preview.phaseDeadlines.map((phase) =>
    moved(phase, phase.preserved ? ' / approved deadline retained' : ''),
  );
  const onTime = preview.unmoved.filter(({ missesDoors }) => !missesDoors);
  return reviewPanel({
    title: 'What changes',
    level: 3,
    body: [
      isSame
        ? note('warning', 'Change something above, or submit the reason alone.', {
            title: 'The show would stay as it is.',
          })
        : note('info', 'Look it over, then press “Submit change for review” below.', { title: 'Not sent yet.' }),
      preview.scheduleWarnings.map((warning) => note('warning', warning, { title: 'Schedule warning' })),
      lateNote(preview),
      lines(
        ['Current', changedFrom(current, proposed)],
        ['Proposed', changedFrom(proposed, current)],
        old.lineup !== next.lineup && ['Lineup', `${old.lineup || '—'} → ${next.lineup || '—'}`],
        ['Guestlist cutoff', cutoff.label || 'Start time needed'],
        ...counts.map(({ label, count }): Fact | false => count > 0 && [label, count]),
        set && [set.entry.activity, `${clockText(set.entry.time)} → ${clockText(set.start)}`],
      ),
      group(
        'Crew',
        many('Shifts and open work', [...[...preview.shifts, ...preview.openWork].map((one) => moved(one)), ...calls]),
      ),
      group('Keep their hours', many('Crew and open work', onTime.map(unmoved))),
      group(
        'To review',
        lines(['Touring recipients', joined(...preview.touring)]),
        many(
          'Approved and agreed',
          preview.affected.map(({ kind, title }): Fact => [`${kind} · review`, title]),
        ),
      ),
      group(
        'Deadlines',
        many('Phase deadlines', phases),
        many(
          'Assignment deadlines',
          preview.deadlines.map((one) => moved(one)),
        ),
      ),
      hint('Once submitted, a K.X admin decides. Until then the show stays as it is.'),
    ],
  });
};

const show = (form: Element, result: Markup, reviewRevision = ''): void => {
  (form.querySelector('[name=reviewRevision]') as HTMLInputElement).value = reviewRevision;
  fill(form.querySelector('[data-change-result]') as Element, result);
};

const edits = new WeakMap<Element, number>();

document.addEventListener('input', ({ target }) => {
  const form =
    target instanceof Element && !target.matches('[name=reason]') && target.closest('form:has([data-change-result])');
  if (!form) return;
  edits.set(form, (edits.get(form) ?? 0) + 1);
  show(form, nothing);
});

export const previewChange = async (api: Api, button: HTMLElement): Promise<void> => {
  const form = button.closest('form') as HTMLFormElement;
  if (!form.reportValidity()) return;
  const asked = edits.get(form);
  show(form, nothing);
  errorLine(form).textContent = '';
  const [answer] = await whileHeld([button as HTMLButtonElement], () =>
    Promise.allSettled([
      api<ShowChangePreview>(
        `/workspace/agency${form.dataset.agencyForm}-preview`,
        'POST',
        fieldsOf(new FormData(form)),
      ),
    ]),
  );
  if (edits.get(form) !== asked) return;
  if (answer.status === 'fulfilled') show(form, previewMarkup(answer.value), answer.value.reviewRevision);
  else show(form, note('error', messageOf(answer.reason)));
};
