/** A member's open offers, of which they accept several at once. */

import { messageOf } from '../../kit/answers.ts';
import { drawAfterWrite, type Redrawing } from '../../kit/forms/after-write.ts';
import { onSubmit } from '../../kit/forms/form-sender.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { fold, formFrame, linkButton, recordList, recordRow, statusLine, submitButton, tick } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { payChangeLink, payoutLabel } from '../../money/shared/payout-terms.ts';
import type { DeskTaskRow, OfferOutcomes } from '../../records/task-records.ts';
import { dateLabel } from '../shared/desk-markup.ts';
import { batchSize } from './task-selection.ts';

/**
 * An offer without pay terms shows nothing about pay, while terms that give no label say that the
 * amount is unrecorded.
 */
const offerRow = ({ id, href, title, event, due, directOfferPay: pay }: DeskTaskRow): Markup =>
  recordRow({
    lead: tick('offer', title, id),
    title,
    line: [
      event.title,
      due ? `Due ${dateLabel(due)}` : 'No deadline',
      pay && (payoutLabel(pay) || 'Pay amount unrecorded'),
    ],
    actions: [linkButton(href, 'Read brief'), payChangeLink('task', id, pay)],
  });

/** Commissions have terms of their own, so they are answered on their own pages. */
export const offersMarkup = (tasks: readonly DeskTaskRow[], viewer: string, open: boolean): Markup => {
  const offers = tasks.filter((task) => task.assignee === viewer && task.status === 'offered' && !task.versionedFlyer);
  // The test of `viewer` also covers an empty name, which would otherwise match tasks whose
  // assignee is empty.
  if (!viewer || !offers.length) return nothing;
  // Submit starts disabled because nothing is ticked yet; `count` in mountOffers enables it.
  const form = formFrame({
    attributes: html`data-desk-accept`,
    body: html`<label class="checkbox-line"><input type="checkbox" data-select-offers>Select all offers</label>
      ${recordList(offers.map(offerRow))}`,
    actions: [submitButton('Accept selected', { disabled: true }), statusLine()],
  });
  return fold(`Assignment offers · ${offers.length}`, form, { open, boxed: true, className: 'task-offers' });
};

export const mountOffers = (
  root: HTMLElement,
  tasks: readonly DeskTaskRow[],
  shell: Redrawing & Pick<ScreenHelpers, 'api'>,
  signal: AbortSignal,
): void => {
  const form = root.querySelector<HTMLFormElement>('[data-desk-accept]');
  if (!form) return;
  const part = <Kind extends HTMLElement>(hook: string) => form.querySelector(hook) as Kind;
  const all = part<HTMLInputElement>('[data-select-offers]');
  const send = part<HTMLButtonElement>('[type=submit]');
  const error = part('[role=alert]');
  const progress = part('[role=status]');
  // Looked up anew on each call. Rows that `accept` has hidden drop out, so they are neither
  // counted, ticked by the box for all, nor sent again.
  const available = () => [...form.querySelectorAll<HTMLInputElement>('li:not([hidden]) [name=offer]')];
  let isRunning = false;

  const count = () => {
    const boxes = available();
    const ticked = boxes.filter(({ checked }) => checked).length;
    // With two of five ticked, the box for all is indeterminate; with five it is checked, and with
    // none it is neither.
    all.checked = ticked > 0 && ticked === boxes.length;
    all.indeterminate = ticked > 0 && !all.checked;
    for (const box of [all, ...boxes]) box.disabled = isRunning;
    send.disabled = isRunning || !ticked;
    send.textContent = ticked ? `Accept ${ticked} selected` : 'Accept selected';
    // A tick accepts an offer as it was read, so it is not restored after a redraw.
    forgetTyping(form);
  };

  const accept = async () => {
    const boxes = new Map(available().flatMap((box) => (box.checked ? [[box.value, box]] : [])));
    // The revision is the one from the tasks that were drawn, so each acceptance names the state
    // that the member read.
    const items = tasks.filter(({ id }) => boxes.has(id)).map(({ id, revision }) => ({ id, revision }));
    const done = { accepted: 0, changed: 0 };
    // Of five items, three accepted and one changed leave one pending.
    const receipt = () =>
      `${done.accepted} accepted · ${done.changed} changed or unavailable · ${items.length - done.accepted - done.changed} pending`;
    error.textContent = '';
    try {
      // Batches go one after another. An abort stops the next batch from being sent, but does not
      // take back the one under way.
      for (let from = 0; from < items.length && !signal.aborted; from += batchSize) {
        progress.textContent = `Accepting offers. ${receipt()}`;
        const batch = { items: items.slice(from, from + batchSize), continueOnChange: true };
        for (const { id, status } of (await shell.api<OfferOutcomes>('/workspace/tasks/accept', 'POST', batch))
          .outcomes) {
          // Every status other than `changed` counts as accepted. Either way the offer is settled
          // and its row is hidden.
          done[status === 'changed' ? 'changed' : 'accepted']++;
          boxes.get(id)?.closest('li')?.toggleAttribute('hidden', true);
        }
      }
    } catch (failure) {
      // Rows settled by earlier batches stay hidden and the rest stay ticked, so submitting again
      // sends just the pending ones. Returning here also skips the redraw, which would remove the
      // message.
      error.textContent = `${messageOf(failure)} Retry the pending selection or refresh to review.`;
      return;
    } finally {
      // Runs after a failure too, so the receipt replaces the line about accepting in both cases.
      progress.textContent = receipt();
    }
    if (!signal.aborted) await drawAfterWrite(shell, { message: `${receipt()}.` });
  };

  form.addEventListener(
    'change',
    ({ target }) => {
      // Setting `checked` from code fires no change event, so `count` has to run afterwards.
      if (target === all) for (const box of available()) box.checked = all.checked;
      count();
    },
    { signal },
  );
  onSubmit(form, async () => {
    // The button is disabled both when nothing is ticked and during a run, so this one test stops
    // an empty and a second submission.
    if (send.disabled) return;
    isRunning = true;
    // Called after `isRunning` changes, here to lock the boxes and the button, and below to
    // release them for what is still pending.
    count();
    await accept();
    isRunning = false;
    count();
  });
};
