/** The live panel of the dispatch page and the control room: the current and next cue, and new instructions. */

import { path } from '../../kit/answers.ts';
import { unrefreshedMessage } from '../../kit/forms/after-write.ts';
import { sendForm, sending } from '../../kit/forms/form-sender.ts';
import { entriesOf } from '../../kit/forms/path-form.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { actions, dotted, emptyLine, facts, linkButton } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { type Polling, poll } from '../../kit/sync/poller.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { CrewDispatch, CrewInstruction } from '../../records/flow-records.ts';
import { cueLabel, form, list, muted } from './flow-forms.ts';
import './flow.css';

export const dispatchTitle = 'Now / Next / Changed';

/**
 * The form posts to the show's day, so the instruction itself is named by the hidden `id`. A
 * `total` of null drops the count line, while 0 still shows it. `needsAck` controls both the
 * marker on the item and the "Acknowledge" form.
 */
const instruction = (show: string, sent: CrewInstruction): Markup => {
  const { id, title, audience, at, message, changes, received, total, needsAck } = sent;
  return html`<li class="stack tight" data-id="${id}" ${needsAck && html`data-unacknowledged`}>
    <div><strong>${title}</strong> <small>${dotted(capitalised(spaced(audience)), instantLabel(at, { as: '7:00 PM' }))}</small></div>
    <p class="as-typed">${message}</p>
    ${list(changes.map(({ activity, old, time }) => `${activity} · ${clockText(old)} → ${clockText(time)}`))}
    ${total !== null && muted(`${received} of ${total} acknowledged`)}
    ${needsAck && form(path`day/${show}`, '', 'Acknowledge', { data: { action: 'ack', id } })}
  </li>`;
};

/**
 * Builds only the content of the live block, so the first drawing and each later redraw share one
 * source. A delay of null shows a dash, but 0 shows "0 min", which is why the test is for null and
 * not for a falsy value.
 */
export const dayCurrent = ({ id, running, next, delay, changed }: CrewDispatch, compact = false): Markup =>
  html`${facts(
    [
      ['Now', running ? cueLabel(running) : '—'],
      ['Next', next ? cueLabel(next) : '—'],
      ['Delay', delay === null ? '—' : `${delay} min`],
    ],
    { className: 'flow-cues' },
  )}
  ${compact && actions(linkButton(path`#/work/flow/day/${id}`, 'Open crew dispatch'))}
  ${changed.length ? html`<ul class="flow-instructions">${changed.map((one) => instruction(id, one))}</ul>` : emptyLine('Crew updates will appear here.')}`;

/**
 * `redrawBlock` and `followDispatch` find the block by `data-flow-live-day`. The `tabindex` of -1
 * lets a script focus it without making it a stop for the Tab key.
 */
export const liveBlock = (view: CrewDispatch, compact = false): Markup =>
  html`<div class="stack" data-flow-live-day tabindex="-1">${dayCurrent(view, compact)}</div>`;

/** Only redraws differences, so that a focused "Acknowledge" button stays where it is. */
export const redrawBlock = (within: Element, view: CrewDispatch, compact = false): void => {
  const block = within.querySelector<HTMLElement>('[data-flow-live-day]');
  if (!block) return;
  // Must be read before the redraw, because an acknowledged instruction loses its form and the
  // focused button goes with it. Focus then moves to the block, so keyboard users keep their
  // place, and `preventScroll` stops the page from jumping.
  const wasInUse = block.contains(document.activeElement);
  redraw(block, dayCurrent(view, compact));
  if (wasInUse && !block.contains(document.activeElement)) block.focus({ preventScroll: true });
};

/**
 * Polls a show's dispatch every seven seconds, and sends the acknowledgements under `root` without redrawing the page.
 */
export const followDispatch = (
  shell: ScreenHelpers,
  root: HTMLElement,
  show: string,
  signal: AbortSignal,
  polling: Omit<Polling<CrewDispatch>, 'every' | 'load'>,
) => {
  // One address serves both the polling and the posted acknowledgements.
  const address = path`/workspace/flow/day/${show}`;
  // The interval and its upper limit are both 7000 and stand after the spread, so a `longest`
  // passed by the caller is overridden.
  const poller = poll<CrewDispatch>({ ...polling, every: 7000, longest: 7000, load: () => shell.api(address) });
  // Handles submits that bubble up to `root`, but only from forms in the live block; the others on
  // the page pass through untouched. For its own forms it cancels the browser's submit and keeps
  // the event from listeners above `root`.
  const acknowledge = (event: SubmitEvent): void => {
    const sent = event.target as HTMLFormElement;
    if (!sent.closest('[data-flow-live-day]')) return;
    event.preventDefault();
    event.stopPropagation();
    // The toast waits for the renewed panel, so "Saved." appears once the new state has been
    // fetched. If the renewal fails, a different message is shown, because it is the refresh that
    // failed and not the acknowledgement.
    const saved = () =>
      poller.renew().then(
        () => shell.toast('Saved.', { success: true }),
        () => shell.toast(unrefreshedMessage),
      );
    // A conflict also renews the panel, so the member sees the current instructions.
    const row = sending({
      send: (_, data) => shell.api(address, 'POST', entriesOf(data)),
      saved,
      onConflict: poller.renew,
    });
    void sendForm(sent, row, shell);
  };
  root.addEventListener('submit', acknowledge, { signal });
  // Polling ends with the same signal that removes the submit listener.
  signal.addEventListener('abort', poller.stop);
  return poller;
};
