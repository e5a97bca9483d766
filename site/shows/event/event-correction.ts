/** A member's report of a mistake in a show's listing. */

import { path } from '../../kit/answers.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { date } from '../../kit/small-markup.ts';
import type { Told } from '../../records/plain-answers.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { correctionFields } from './show-corrections.ts';

/** The labels that members know from the show's page. */
const memberFields = {
  ...correctionFields,
  show_time: 'Show time',
  price: 'Price / tickets',
  access: 'Access / practical information',
};

/**
 * Compares each input and textarea with the value it was rendered with, so text that is typed and
 * then restored counts as unchanged. Ticking a radio button or checkbox changes neither `value`
 * nor `defaultValue`, so such a choice alone doesn't count as unsent work.
 */
const isUnsent = (form: HTMLFormElement): boolean =>
  [...form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea')].some(
    ({ value, defaultValue }) => value !== defaultValue,
  );

export const suggestCorrection = (
  { modal, dialog }: Pick<ScreenHelpers, 'modal' | 'dialog'>,
  { id, title, date: day }: CommunityEvent,
): void => {
  modal(html`<h2>Suggest a show correction</h2><p>${title} · ${date(day)}</p>
    <form class="sheet-form" data-ev-correction="${id}">
      ${decisionField('field', 'Which detail?', memberFields)}
      ${area('message', 'What should change?', '', html`required maxlength="3000" rows="4"`)}
      ${input('sourceUrl', 'Public source link / optional', '', 'url')}
      <p class="muted">Staff review this privately.</p>
      <p class="form-error" role="alert"></p><div class="actions"><button class="pill primary">Send correction</button></div>
    </form>`);
  // The form exists only once `modal` has put the markup in the dialog, so this lookup must come
  // after that call.
  const form = dialog.querySelector('[data-ev-correction]') as HTMLFormElement;
  askBeforeClosing(dialog, form, 'Discard this unsent show correction?', isUnsent);
};

export const correctionForm = ({ api, dialog, toast }: ScreenHelpers): Sending<unknown> =>
  sending({
    onConflict: 'kept',
    listedIn: ['Your private cases', '#/cases'],
    // The show's id comes back from the `data-ev-correction` attribute that `suggestCorrection`
    // wrote on the form, so both must keep the same attribute name. A link left blank is sent as
    // an empty string, not left out.
    send: (form, data, requestId) =>
      api<Told>(path`/events/${form.dataset.evCorrection ?? ''}/corrections`, 'POST', {
        field: data.get('field'),
        message: data.get('message'),
        sourceUrl: data.get('sourceUrl'),
        requestId,
      }),
    // The toast shows the `message` from the answer, not the one that the member typed.
    saved({ message }: { message: string }) {
      dialog.close();
      toast(message);
    },
  });
