/** The dialog that edits one or more tasks: previews the effect, then applies it with the preview's signature. */
import { beforeWrite } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { onSubmit, sendForm } from '../../kit/forms/form-sender.ts';
import { mountCrewPickers } from '../../kit/forms/searchable-pickers.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup, nothing, spaced } from '../../kit/markup.ts';
import { openOwnDialog } from '../../kit/page/own-dialog.ts';
import { dialogFrame, emptyLine, recordList, recordRow, submitButton } from '../../kit/parts.ts';
import type { DeskTaskPreview, DeskTasksSaved, PlannedTask } from '../../records/task-records.ts';
import type { CrewPerson } from '../shared/crew-people.ts';
import { dateLabel } from '../shared/desk-markup.ts';
import { dialogValue } from './operation-fields.ts';
import type { DeskShell } from './task-list.ts';
import { type Editable, operationOptions } from './task-operations.ts';

/**
 * Edits tasks in two steps with one button. The first submit asks the server for a preview and
 * keeps its `proof`; the next sends the same fields with that proof to apply them. Changing a
 * field discards the proof, which turns the button back into a preview. A conflict redraws the
 * page, takes over the newer revisions and starts again from the preview.
 */
const previewMarkup = (operation: unknown, rows: DeskTaskPreview['rows']): Markup => {
  const shown = ({ due, owner, status }: PlannedTask): string =>
    operation === 'due' || operation === 'relative'
      ? dateLabel(due)
      : operation === 'reassign'
        ? owner
        : spaced(status);
  return recordList(
    rows.map(({ title, before, after }) => recordRow({ title, line: `${shown(before)} → ${shown(after)}` })),
  );
};

/** `newest` returns a task as the page shows it now. After a conflict, the next preview is based on that. */
export const openChanges = (
  shell: DeskShell,
  items: readonly Editable[],
  members: readonly CrewPerson[],
  newest: (id: string) => Pick<Editable, 'revision'> | undefined,
): void => {
  const [first] = items;
  if (!first) return;
  const title = items.length === 1 ? 'Edit assignment' : `Edit ${items.length} assignments`;
  // Only changes that fit all the items are offered. If there are none, the frame has no form and
  // the function ends after opening the dialog.
  const offered = operationOptions(items);
  const frame = offered.length
    ? dialogFrame({
        title,
        form: true,
        attributes: html`data-desk-change`,
        line: items.length === 1 ? first.title : 'Review the changes before saving.',
        body: html`${selectField('operation', 'Change', offered)}
          <div data-desk-value></div>
          <div data-desk-preview aria-live="polite"></div>`,
        foot: submitButton('Preview changes'),
      })
    : dialogFrame({ title, body: emptyLine('These assignments have no common editable action.') });
  const { dialog } = openOwnDialog({ name: 'task-dialog', title, body: frame });
  const form = dialog.querySelector('form');
  if (!form) return;

  const part = <Kind extends HTMLElement>(hook: string) => form.querySelector(hook) as Kind;
  const operation = part<HTMLSelectElement>('[name=operation]');
  const send = part('[type=submit]');
  const previews = loadGuard();
  // Taken when the dialog opens and replaced only after a conflict, so the server can compare them
  // with what it holds.
  let revisions = items.map(({ id, revision }) => ({ id, revision }));
  // Set only while a preview stands. Its presence decides whether a submit applies or previews.
  let proof: string | undefined;

  // With a preview, shows it and keeps its proof; without one, clears both. A preview request
  // still under way is dropped first, so that its answer cannot bring back older values.
  const hold = (preview?: DeskTaskPreview) => {
    previews.drop();
    proof = preview?.proof;
    fill(part('[data-desk-preview]'), preview ? previewMarkup(operation.value, preview.rows) : nothing);
    part('.form-error').textContent = '';
    send.textContent = preview ? 'Apply changes' : 'Preview changes';
  };
  // The field is built anew for each operation, so its picker has to be mounted again after the
  // fill.
  const drawValue = () => {
    fill(part('[data-desk-value]'), dialogValue(operation.value, members, items));
    mountCrewPickers(form);
  };
  // Only the value field is checked: choosing another operation without filling it in closes
  // without a question.
  askBeforeClosing(dialog, form, 'Close and discard this unsaved change?', () => hasTyping(part('[data-desk-value]')));
  drawValue();
  operation.focus();
  // This listener is on the select itself, so it runs before the form's change listener. By then
  // saying() reads the newly drawn field.
  operation.addEventListener('change', drawValue);

  // Leaving a field repeats its change event, which must not discard a preview of the same value.
  let said = '';
  const saying = () => JSON.stringify([...new FormData(form)]);
  form.addEventListener('input', () => hold());
  form.addEventListener('change', () => saying() !== said && hold());

  onSubmit(form, () =>
    sendForm<DeskTasksSaved | undefined>(
      form,
      {
        async send(_, data) {
          const batch = { ...Object.fromEntries(data), items: revisions };
          if (proof) return shell.api<DeskTasksSaved>('/workspace/desk/tasks/apply', 'POST', { ...batch, proof });
          // Recorded before the wait, so that an edit made during the request differs from it.
          said = saying();
          const stands = previews.begin();
          const preview = await beforeWrite(shell.api<DeskTaskPreview>('/workspace/desk/tasks/preview', 'POST', batch));
          // If hold() ran during the request, this answer belongs to older values and is not
          // shown.
          if (stands()) hold(preview);
          // Tells saved() that nothing was written, so the dialog stays open with the preview.
          return undefined;
        },
        staysUnsaved: true,
        saved(answer) {
          if (!answer) return;
          dialog.close();
          return drawAfterWrite(shell, {
            message: `${answer.saved} assignment${answer.saved === 1 ? '' : 's'} updated.`,
          });
        },
        // The redraw comes first, because `newest` reads what the page shows. A task at revision 4
        // that now shows 5 is sent with 5; one the page no longer has keeps its old number. The
        // old proof is dropped, so the new state must be previewed again. If no revision moved,
        // another try would send the same request, so an error is raised instead.
        async onConflict() {
          await drawLatest(shell);
          const before = JSON.stringify(revisions);
          revisions = revisions.map(({ id, revision }) => ({ id, revision: newest(id)?.revision ?? revision }));
          hold();
          if (JSON.stringify(revisions) === before) throw new Error('No task has changed.');
        },
      },
      shell,
    ),
  );
};
