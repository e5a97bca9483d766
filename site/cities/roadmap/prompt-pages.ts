/** Community prompts: their list, opening one, answering it, and the host's recap. */

import { path } from '../../kit/answers.ts';
import { box, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  deskHead,
  emptyLine,
  formGrid,
  hint,
  linkButton,
  panel,
  section,
  stack,
  stamp,
} from '../../kit/parts.ts';
import { dateTime } from '../../kit/small-markup.ts';
import { counted } from '../../kit/words.ts';
import type { CommunityPrompt, PromptHosts, PromptList, PromptView } from '../../records/roadmap-records.ts';
import { longField, roadmapForm, roadmapPage, textField } from './roadmap-form.ts';

/**
 * Draws the screens of community prompts: the list, the form for a new one, and the page of a
 * single prompt. That page hands its whole view and one shared path to the parts for the viewer's
 * own response and for the host. The forms there differ by action, and the prompt's state decides
 * which are offered. A prompt starts `open`, where people answer and the host can close it; after
 * that the host picks responses for a recap.
 */
const tones: Record<string, string> = { open: 'active', recap: 'delivered' };

/**
 * A state without an entry in `tones` is used as its own tone. Only open prompts get the
 * `on-paper` class.
 */
export const promptList = ({ items, canCreate }: PromptList): Markup => {
  const cards = items.map(
    ({ id, title, state, host }) => html`<li ${state === 'open' && html`class="on-paper"`}>
      <h2><a href="${path`#/prompts/${id}`}">${title}</a></h2>
      <p>${stamp(tones[state] ?? state, state)} ${host}</p>
    </li>`,
  );
  return roadmapPage([
    deskHead({
      title: 'Community prompts',
      actions: canCreate && linkButton('#/prompts/new', 'New prompt', { kind: 'primary' }),
    }),
    cards.length
      ? html`<ul class="prompt-list">${cards}</ul>`
      : emptyLine('No Community prompts yet.', { className: 'empty' }),
  ]);
};

/**
 * The closing time is labelled as local because a `datetime-local` value holds no time zone.
 */
export const newPrompt = ({ hosts }: PromptHosts): Markup => {
  const fields = [
    textField('title', 'Prompt title', '', { longest: 110 }),
    longField('question', 'Question'),
    formGrid([
      select(
        'hostId',
        'Host',
        [['', 'Choose a host'], ...hosts.map(({ id, name }) => [id, name] as const)],
        '',
        html`required`,
      ),
      textField('closesAt', 'Closes at (your local time)', '', { type: 'datetime-local' }),
    ]),
  ];
  const form = roadmapForm({
    action: 'prompt-create',
    to: '/entry/community-prompts/new',
    fields,
    submit: 'Open prompt',
  });
  return roadmapPage([deskHead({ title: 'New Community prompt' }), form], true);
};

const statusText = ({ state, closesAt }: CommunityPrompt): string => {
  if (state === 'open') return `Closes ${dateTime(closesAt)}`;
  return state === 'recap' ? 'Recap published' : 'Responses closed';
};

/**
 * While the prompt is open, someone who may respond gets the form, filled with any earlier answer.
 * Otherwise a saved answer is shown as text, and without one nothing is drawn. Withdrawing is
 * offered in both cases as long as there is an answer, so it remains possible after responses
 * close.
 */
const ownResponse = ({ prompt, own, canRespond }: PromptView, to: string): Value => {
  const { answer, consent, credit, revision } = own ?? {};
  const withdraw =
    answer && roadmapForm({ action: 'prompt-withdraw', to, revision, submit: 'Withdraw my response', undoes: true });
  if (!canRespond || prompt.state !== 'open') {
    return answer && panel('Your response', [asTyped(answer), withdraw]);
  }
  const fields = [
    longField('answer', 'Response', answer),
    box('consent', 'Include my response and credit in the public recap', 'yes', consent),
    textField('credit', 'Public credit if included', credit, { longest: 80, optional: true }),
  ];
  const respond = roadmapForm({ action: 'prompt-respond', to, revision, fields, submit: 'Save response' });
  return panel(answer ? 'Your response' : 'Respond', [respond, withdraw]);
};

/**
 * Responses without an answer are left out first, and consent is counted among the rest. Of 5
 * responses with 4 answers, 3 of them with consent, the host reads a count of 4 and "3 opted into
 * the recap". Answers without consent are counted but their text is not shown here.
 */
const hosting = ({ prompt, responses = [], selections = [], revision }: PromptView, to: string): Markup => {
  const answered = responses.filter(({ answer }) => answer);
  const optedIn = answered.filter(({ consent }) => consent);
  if (prompt.state === 'open')
    return panel('Host controls', [
      html`<p>${counted(answered.length, 'response')} · ${optedIn.length} opted into the recap</p>`,
      roadmapForm({ action: 'prompt-close', to, revision, submit: 'Close responses', undoes: true }),
    ]);
  // Each box sends the response's id together with its revision, so a choice refers to one exact
  // version. If revision 2 was selected and the response is now at 3, its box starts unticked and
  // the host must choose it again. The `revision` here belongs to the response; the form below
  // sends the one from the view.
  const fields = optedIn.map(({ id, revision, credit, answer }) => {
    const isSelected = selections.some((one) => one.id === id && one.revision === revision);
    return box('selections', html`<b>${credit}</b> · ${answer}`, `${id}|${revision}`, isSelected);
  });
  return panel(
    'Host recap review',
    fields.length
      ? roadmapForm({ action: 'prompt-recap', to, revision, fields, submit: 'Publish selected responses' })
      : emptyLine('No responses opted into the recap.'),
  );
};

/**
 * The recap section appears only when it has entries, and the host's part only when `host` is set.
 * A host who may also respond sees both parts, their own response first.
 */
export const promptPage = (view: PromptView): Markup => {
  const { prompt, recap, host } = view;
  const to = path`/entry/community-prompts/${prompt.id}`;
  const notes = (recap ?? []).map(
    ({ credit, answer }) => html`<li class="on-paper"><strong>${credit}</strong>${asTyped(answer)}</li>`,
  );
  return roadmapPage([
    deskHead({ back: { href: '#/prompts', label: 'All prompts' }, title: prompt.title }),
    html`<div class="prompt-question">${asTyped(prompt.question)}${hint(`${prompt.host} · ${statusText(prompt)}`)}</div>`,
    notes.length > 0 && section('Community recap', html`<ul class="prompt-recap">${notes}</ul>`),
    stack([ownResponse(view, to), host && hosting(view, to)], { gap: 'loose', className: 'form-width' }),
  ]);
};
