/** Shared parts of the Member Desk's change forms. */
import { area, checked } from '../../kit/forms/form-controls.ts';
import { type RemotePicker, remotePicker } from '../../kit/forms/remote-picker.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  fold,
  formFrame,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  submitButton,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { ActiveWork, MemberIntent, MemberRecord } from '../../records/member-desk-records.ts';
import { codeTitle, codeWords } from '../shared/staff-words.ts';
import type { Explanation, MemberView } from './desk-view.ts';

/** Keys as the choices of a list. */
export const keyChoices = (keys: readonly string[]): [string, string][] => keys.map((key) => [key, codeTitle(key)]);

export const textArea = (name: string, label: string, value = '', more: Value = ''): Markup =>
  area(name, label, value, html`rows="3" maxlength="1000" ${more}`);

export const reasonArea = (label = 'Reason / verification — required', value = ''): Markup =>
  textArea('reason', label, value, html`required title="Give the reason for this change."`);

export const formHook = (kind: string, key = kind): Markup => html`data-mm-form="${kind}" data-key="${key}"`;

export const verb = (name: string, label: string, options: Parameters<typeof button>[1] = {}): Markup =>
  button(label, { small: true, ...options, attributes: html`data-mm="${name}" ${options.attributes}` });

export const choicePicker = (picker: Omit<RemotePicker, 'note' | 'empty'>): Markup =>
  remotePicker({
    single: true,
    look: 'buttons',
    note: 'Only explicitly selected chips are used. Search results never clear a selection.',
    empty: 'No matching choices.',
    ...picker,
  });

/** A row's heading is the rarer of its show and its task, as it tells the rows apart. */
export const workList = (work: readonly ActiveWork[], empty?: string): Markup => {
  const row = ({ title, kind, state, href }: ActiveWork): Markup => {
    const atShow = work.filter((one) => one.title === title).length;
    const ofKind = work.filter((one) => one.kind === kind).length;
    const names = [title, capitalised(kind)];
    const [name, beside] = ofKind < atShow ? names.reverse() : names;
    return recordRow({
      title: name,
      line: [beside, codeTitle(state)],
      onward: linkButton(href, 'Open source / arrange handoff'),
    });
  };
  return recordList(work.map(row), { empty });
};

/** The end of a form that can take work away from the member: their work, the handoff and the reason. */
export const handoffAndReason = ({ work = [] }: MemberRecord): Value => [
  work.length > 0 && fold(`Active work / plan a handoff before removing access · ${work.length}`, workList(work)),
  checked(
    'handoffAcknowledged',
    'I reviewed affected work and arranged any needed handoff. Assignments and completed history stay intact.',
  ),
  formGrid([textArea('handoffNote', 'Handoff plan / optional'), reasonArea()], { className: 'member-notes' }),
];

interface ChangeForm {
  body?: Value;
  /** The member whose work the change may affect. */
  handoff?: MemberRecord;
  submit?: string;
  danger?: boolean;
  /** Further buttons. */
  actions?: Value;
  key?: string;
  attributes?: Markup;
}

export const changeForm = (
  kind: string,
  { body, handoff, submit = 'Preview changes', danger, actions, key, attributes }: ChangeForm,
): Markup =>
  formFrame({
    attributes: html`${formHook(kind, key)} ${attributes}`,
    body: [body, handoff ? handoffAndReason(handoff) : reasonArea()],
    actions: [submitButton(submit, danger ? { kind: 'danger' } : {}), actions],
  });

/** A change form on a sheet of its own. */
export const changePanel = (kind: string, title: string, form: ChangeForm): Markup =>
  panel(title, changeForm(kind, form), { level: 3 });

export const formTitle = (title: string): Markup => html`<h3>${title}</h3>`;

/** A button that changes one existing row. It opens the form that asks for the reason. */
export const explainButton = (name: string, label: string, explanation: Explanation): Markup =>
  verb(name, label, { attributes: html`data-explanation="${JSON.stringify(explanation)}"` });

/** The open explanation form, if it is for this intent. */
export const explanationForm = ({ record, explanation }: MemberView, intent: MemberIntent): Value =>
  explanation?.wish.intent === intent &&
  panel(
    explanation.merged ? 'Review the latest source change' : `Explain this ${codeWords(intent)} change`,
    changeForm('direct', {
      key: JSON.stringify(explanation.wish),
      body: hint(explanation.subject),
      handoff: record,
      submit: 'Preview exact change',
      actions: verb('close-explanation', 'Cancel', { small: false }),
    }),
    { level: 3, className: 'review-panel', attributes: html`data-mm-explanation data-key="explanation" tabindex="-1"` },
  );

/** For a dialog, which covers the page's own offer. The style sheet shows it while the page has one. */
export const mergeOffer = (): Markup =>
  html`<div class="member-merge-offer">${verb('read-latest', 'Read latest and keep my changes')}</div>`;
