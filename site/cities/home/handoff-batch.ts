/** Up to twelve handoffs at once. They are previewed, and then sent with the preview's signature. */

import type { CrewPerson } from '../../crew/shared/crew-people.ts';
import { drawAfterWrite, type Redrawing } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine, sending } from '../../kit/forms/form-sender.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { built, fill, html, type Markup, nothing } from '../../kit/markup.ts';
import {
  actions,
  asTyped,
  button,
  fieldset,
  formFrame,
  formGrid,
  recordList,
  recordRow,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { HandoffBatchAnswer, HandoffFields } from '../../records/staff-home-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace } from '../shared/staff-tool.ts';

const most = 12;

const composing = 'Preview handoffs';

/**
 * The field names become the keys of a row in `valuesIn`, so they must match what the server
 * expects of a handoff.
 */
export const handoffFields = (
  members: readonly CrewPerson[],
  { title, from, owner, due, note }: Partial<HandoffFields> = {},
): Markup[] => [
  kit.input('title', 'Handoff', title, 'text', true),
  kit.people('from', 'Person delivering', members, from, true),
  kit.people('owner', 'Person receiving', members, owner, true),
  kit.input('due', 'Due date', due, 'date', true),
  kit.area('note', 'What is needed?', note),
];

const rowsIn = (form: Element | undefined): HTMLFieldSetElement[] => [
  ...(form?.querySelectorAll<HTMLFieldSetElement>('[data-handoff-row]') ?? []),
];

/**
 * The key stays with the row for as long as it exists, so a redraw can tell it from its neighbours
 * even after one between them was removed.
 */
const row = (members: readonly CrewPerson[], key: string = crypto.randomUUID()): Markup =>
  fieldset(
    'Handoff',
    [
      formGrid(handoffFields(members)),
      actions(button('Remove', { small: true, attributes: html`data-handoff-remove` })),
    ],
    { attributes: html`data-handoff-row data-key="${key}"` },
  );

/** Takes the rows of the present form, so that a redraw keeps what was typed in them. */
export const batchForm = (members: readonly CrewPerson[], { show }: StaffPlace): Markup => {
  const to = kit.showPath(show, 'handoffs');
  // The form is found by its path, so the rows of another show's batch are not taken over.
  const present = rowsIn([...document.forms].find(({ dataset }) => dataset.handoffBatch === to));
  // The single undefined makes `row` use its default, a new random key, so an empty page starts
  // with one row.
  const keys = present.length ? present.map(({ dataset }) => dataset.key) : [undefined];
  return formFrame({
    // A second Enter would send what the first has previewed.
    attributes: html`data-handoff-batch="${to}" data-key="${to} batch"`,
    body: [
      html`<div class="stack" data-handoff-rows>${keys.map((key) => row(members, key))}</div>`,
      html`<div data-handoff-preview aria-live="polite"></div>`,
    ],
    actions: [button('Add another handoff', { attributes: html`data-handoff-add` }), submitButton(composing)],
  });
};

/**
 * A signature held here means that the form is in its second step. Entries are tied to the form
 * element and go away with it.
 */
const proofs = new WeakMap<HTMLFormElement, string>();

const showState = (form: HTMLFormElement, label: string, preview: Markup): void => {
  fill(form.querySelector('[data-handoff-preview]') as Element, preview);
  (form.querySelector('[type=submit]') as Element).textContent = label;
};

/**
 * Returns the form to its first step. Each change to the rows must come through here, because the
 * signature belongs to the rows that were previewed.
 */
const compose = (form: HTMLFormElement): void => {
  proofs.delete(form);
  showState(form, composing, nothing);
  errorLine(form).textContent = '';
};

export const bindBatch = (page: Element, members: readonly CrewPerson[], signal: AbortSignal): void => {
  const form = page.querySelector<HTMLFormElement>('[data-handoff-batch]');
  if (!form) return;
  const add = form.querySelector('[data-handoff-add]') as HTMLButtonElement;
  // Twelve rows disable the add button, and the last remaining row hides its remove button, so a
  // batch is never emptied by hand.
  const keepLimits = () => {
    const removers = form.querySelectorAll<HTMLButtonElement>('[data-handoff-remove]');
    add.disabled = removers.length >= most;
    for (const remover of removers) remover.hidden = removers.length === 1;
  };
  const press = ({ target }: Event) => {
    const pressed = (target as Element).closest('[data-handoff-add], [data-handoff-remove]');
    if (!pressed) return;
    if (pressed === add) {
      form.querySelector('[data-handoff-rows]')?.append(built(row(members)));
      form.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
    } else pressed.closest('fieldset')?.remove();
    // The limits come before the focus: after a removal from twelve rows the add button is still
    // disabled, and a disabled button cannot take the focus.
    keepLimits();
    (pressed === add ? rowsIn(form).at(-1)?.querySelector('input') : add)?.focus();
    // Adding or removing a row fires no input event, so the preview has to be dropped here as
    // well.
    compose(form);
  };
  keepLimits();
  form.addEventListener('input', () => compose(form), { signal });
  form.addEventListener('click', press, { signal });
};

/**
 * Values are read row by row, because the same field names occur in each row and would run
 * together in one FormData.
 */
const valuesIn = (form: HTMLFormElement): Record<string, string>[] =>
  rowsIn(form).map((one) =>
    Object.fromEntries([...one.querySelectorAll<HTMLInputElement>('[name]')].map(({ name, value }) => [name, value])),
  );

/**
 * The receiver's name is read from the select at the same position, so the answer's rows must be
 * in the form's order. `saved` first makes sure that the form has not changed since.
 */
const previewOf = (form: HTMLFormElement, rows: readonly HandoffFields[]): Markup => {
  const receivers = form.querySelectorAll<HTMLSelectElement>('select[name=owner]');
  return recordList(
    rows.map(({ title, due, note }, at) =>
      recordRow({
        title,
        line: [receivers[at]?.selectedOptions[0]?.label, dayLabel(due)],
        body: note && asTyped(note),
      }),
    ),
  );
};

/**
 * The same submit button serves two steps. Without a signature the rows are sent for a preview,
 * and the answer's signature is stored; the next press sends the rows with it. Any edit in between
 * starts again at the preview.
 */
export const batchSender = (shell: Redrawing & Pick<ScreenHelpers, 'api'>) =>
  sending({
    // The preview saves nothing, so the form stays unsaved until the second step.
    staysUnsaved: true,
    onConflict: 'kept',
    beside: (form: HTMLFormElement) => proofs.get(form),
    async send(form: HTMLFormElement, _: FormData, operationId: string) {
      const rows = valuesIn(form);
      const proof = proofs.get(form) ?? '';
      const body = { rows, action: proof ? 'batch' : 'preview', proof, operationId };
      const post = () => shell.api<HandoffBatchAnswer>(`/workspace/staff${form.dataset.handoffBatch}`, 'POST', body);
      // The form is locked only while handoffs are really sent. During a preview typing may go on,
      // which is why `saved` compares the rows again.
      return { rows, answer: await whileDisabled(proof ? [form] : [], post) };
    },
    async saved({ rows, answer }, form) {
      if ('sent' in answer) {
        formSaved(form);
        // The form is cut back to one empty row before the redraw, because `batchForm` takes over
        // the rows it finds and would draw those already sent again.
        for (const extra of rowsIn(form).slice(1)) extra.remove();
        form.reset();
        compose(form);
        await drawAfterWrite(shell, { message: `${counted(answer.sent.length, 'handoff')} sent.` });
        return;
      }
      // The rows were changed while the preview was loading, so it no longer applies.
      if (JSON.stringify(rows) !== JSON.stringify(valuesIn(form))) return;
      // From here the next press sends. For three rows the button now reads "Send 3 handoffs".
      proofs.set(form, answer.proof);
      showState(form, `Send ${counted(rows.length, 'handoff')}`, previewOf(form, answer.rows));
    },
  });
