/** Crew dispatch: instructions to a part of the crew, and delays, which are previewed before they move the schedule. */

import { path } from '../../kit/answers.ts';
import { consent, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { lowLightButton, mountLowLight } from '../../kit/parts/night.ts';
import { dotted, formGrid, note, panel, reviewPanel, section, stack } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import { compareValues } from '../../production/shared/review-comparisons.ts';
import type { CrewDispatch, DelayPreview, DispatchAudience } from '../../records/flow-records.ts';
import { dispatchAudiences } from '../shared/flow-words.ts';
import { dispatchTitle, followDispatch, liveBlock, redrawBlock } from './dispatch-block.ts';
import { card, choice, dateLabel, factRows, form, list, outlet, words } from './flow-forms.ts';
import type { Fields, FlowTool } from './tools.ts';

/**
 * Both the instruction form and the delay preview use this field, starting at `all`.
 */
const sendTo = (): Markup => choice('audience', 'Send to', dispatchAudiences, 'all');

/**
 * Shared by the instruction form and the form that applies a delay, so both send `title` and
 * `message` under the same limits: 140 characters for the title and the default 1500 of `words`
 * for the message.
 */
const update = (): Markup[] => [
  input('title', 'Update title', '', 'text', html`required maxlength="140"`),
  words('message', 'What should crew do?'),
];

/**
 * An offset of 0 leaves the clock time alone; an offset of 1 appends " next day", so a time moved
 * past midnight is not mistaken for one earlier that day.
 */
const timeOf = (time: string, dayOffset: number): string => clockText(time) + (dayOffset ? ' next day' : '');

/**
 * Draws the answer to a preview as a second form. The audience and minutes of the preview go back
 * as hidden fields together with `proof`, so the member applies the delay that was reviewed and
 * types only the update text. Checkpoints, warnings and releases each appear only when there are
 * some, and the consent box comes with the warnings.
 */
const delayPreview = (preview: DelayPreview, show: string, { audience = '', minutes = '' }: Fields): Markup => {
  const { changes, checkpoints, warnings, releases, proof } = preview;
  const fixed = checkpoints.map(({ activity, time, dayOffset }) => dotted(activity, timeOf(time, dayOffset)));
  const released = releases.map(({ role, date, out }) => dotted(capitalised(role), dateLabel(date), clockText(out)));
  return reviewPanel({
    title: `Review a ${minutes} minute delay`,
    body: [
      compareValues(
        changes.map((move) => [move.activity, timeOf(move.old, move.oldDayOffset), timeOf(move.time, move.dayOffset)]),
        { caption: 'Activities moving', previous: 'Original', current: 'New time' },
      ),
      fixed.length > 0 && section('Fixed checkpoints', list(fixed), { level: 3 }),
      warnings.map((warning) => note('warning', warning)),
      released.length > 0 && card('Check these scheduled releases', list(released)),
      factRows({ 'Send to': dispatchAudiences[audience as DispatchAudience] }),
      form(
        path`day/${show}`,
        [
          update(),
          warnings.length > 0 &&
            consent('reviewed', 'I reviewed the schedule warnings', { value: '1', optional: true }),
        ],
        'Apply delay and send update',
        { data: { action: 'apply', audience, minutes, proof } },
      ),
    ],
  });
};

/**
 * The two permissions are independent: a member with only `canMove` sees the delay card without
 * the instruction card, and with neither the second column is left out. The delay form's mode ends
 * in `preview`, so its answer is drawn in the outlet, which `draw` also fills with an existing
 * `review`.
 */
export const dispatch: FlowTool<CrewDispatch, DelayPreview> = {
  draw(view, _, review) {
    // All forms here post to this one target; the hidden `action` of `send`, `preview` or `apply`
    // tells them apart.
    const target = path`day/${view.id}`;
    // The browser accepts 1 to 180, so a delay of 0 or a move to an earlier time cannot be
    // entered.
    const minutes = input(
      'minutes',
      'Minutes to move queued activities',
      '',
      'number',
      html`required min="1" max="180"`,
    );
    return html`<div class="flow-columns">
      ${panel(dispatchTitle, liveBlock(view), { actions: lowLightButton() })}
      ${
        (view.canDispatch || view.canMove) &&
        stack([
          view.canDispatch &&
            card(
              'Send a crew instruction',
              form(target, [sendTo(), update()], 'Send to crew', {
                data: { action: 'send' },
              }),
            ),
          view.canMove && [
            card(
              'Preview a schedule delay',
              form(target, formGrid([sendTo(), minutes]), 'Preview delay', {
                data: { action: 'preview' },
                mode: 'delay-preview',
              }),
            ),
            outlet(review),
          ],
        ])
      }
    </div>`;
  },
  mount({ shell, surface, view, signal }) {
    mountLowLight(surface, signal);
    // `shown` hands the poller the view that is already drawn.
    followDispatch(shell, surface, view.id, signal, {
      shown: view,
      // Only the live block is redrawn, so a half-written instruction or an open delay preview
      // survives each poll.
      apply: (next) => redrawBlock(surface, next),
      // After an expired session, keep polling: the member may sign in again before the next cue.
      ends: () => false,
    });
  },
  preview: delayPreview,
};
