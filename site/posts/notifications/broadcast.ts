/**
 * The admin broadcast. Only the previewed message can be sent, so any input and any redraw makes a new preview
 * necessary.
 */

import { area, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { valuesIn } from '../../kit/forms/form-values.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { button, errorLine, formGrid, hint, note, reviewPanel, statusLine, submitButton } from '../../kit/parts.ts';
import { underRequestId } from '../../kit/sync/request-ids.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BroadcastPreview, NotificationStaffView } from '../../records/notification-records.ts';
import type { Told } from '../../records/plain-answers.ts';
import type { Center, CenterPage } from './center.ts';

/**
 * Finds the form from a button inside it, picks the inputs that outdate a preview, and names the
 * sending for `underRequestId`.
 */
const hook = '[data-notification-form="broadcast"]';

const part = (form: Element, selector: string) => form.querySelector(selector) as HTMLElement;

export const createBroadcast = ({ shell, frame, form, press }: Center): CenterPage => {
  /** The previewed message, which is the only one that can be sent. */
  let held: Record<string, unknown> | undefined;
  /** Counts changes that make a preview outdated. A preview requested before the latest change is not shown. */
  let changes = 0;

  // Forgets the message, empties the panel and raises the counter together. Without the counter, a
  // preview still on its way would appear after the text had changed.
  const dropPreview = (): void => {
    held = undefined;
    changes++;
    document.querySelector('[data-broadcast-preview]')?.replaceChildren();
  };

  const send = async (pressed: HTMLElement): Promise<void> => {
    if (!held) return;
    const sent = pressed.closest(hook) as HTMLFormElement;
    // Taken before the wait, so that `formSaved` gets the values as they were at sending, not what
    // was typed meanwhile.
    const values = valuesIn(sent);
    // Typing during the request empties `held`, so the message is kept here under its own name.
    const previewed = held;
    const { message } = await underRequestId(hook, previewed, (requestId) =>
      shell.api<Told>('/notifications/broadcast/send', 'POST', { ...previewed, requestId }),
    );
    // Reached only after success. A failed request throws before this line, so the preview stays
    // and the button can be pressed again.
    dropPreview();
    formSaved(sent, values);
    const status = part(sent, '[data-notification-status]');
    status.textContent = message;
    // If the form has left the page, the answer appears as a toast. Otherwise the Send button went
    // away with the preview, and focus that fell to the body is moved to the status line.
    if (!sent.isConnected) shell.toast(message);
    else if (document.activeElement === document.body) status.focus();
  };

  return {
    async page(view, { fresh }) {
      const staff = await fresh(shell.api<NotificationStaffView>('/notifications/staff'));
      // The page is drawn with an empty preview panel, so a message still held would be one the
      // administrator can no longer see.
      dropPreview();
      return frame(
        view,
        'Admin Broadcast',
        'Preview the actual audience first. Sending is a separate action.',
        html`${staff.previewOnly && note('info', 'Test sink only. No external messages will be sent.')}${fields(staff)}`,
      );
    },

    forms: [
      form('broadcast', {
        // Nothing is saved by a preview, so leaving the page still asks.
        staysUnsaved: true,
        async send(asking, data) {
          // Raises the counter before it is noted in `asked`. If it goes from 3 to 4, `asked` is
          // 4; a key typed while waiting makes it 5, and the answer is dropped.
          dropPreview();
          part(asking, '[data-notification-status]').textContent = '';
          const asked = changes;
          // The same values are previewed and later sent. They are not read from the form again.
          const chosen = Object.fromEntries(data);
          const preview = await shell.api<BroadcastPreview>('/notifications/broadcast/preview', 'POST', chosen);
          if (asked !== changes) return;
          // Held only after the check for changes. `revision` ties the sending to this very
          // preview.
          held = { ...chosen, revision: preview.revision, confirmed: true };
          fill(part(asking, '[data-broadcast-preview]'), review(preview));
          part(asking, '[data-broadcast-preview] h2').focus();
          part(asking, '[data-broadcast-preview]').scrollIntoView({ block: 'nearest' });
        },
      }),
    ],

    listeners: [
      { on: 'input', hook, run: dropPreview },
      press('[data-broadcast-send]', send, (pressed) => pressed.closest(hook)?.querySelector('.form-error') ?? null),
    ],
  };
};

/**
 * Pairs of value and label: the form sends 'briefs' and shows 'Operational show update'.
 */
const categories = Object.entries({
  briefs: 'Operational show update',
  support: 'Account / support update',
  digest: 'Optional scene digest',
});

/**
 * The preview panel lies inside the form, because the Send button drawn into it looks upwards for
 * the form it belongs to.
 */
const fields = ({ emailConfigured, shows }: NotificationStaffView): Markup => {
  // Spreading `false` adds nothing, so without configured email 'In app' is the one channel
  // offered.
  const channels = Object.entries({ inApp: 'In app', ...(emailConfigured && { email: 'Opted-in email' }) });
  // The date is part of the label, which tells apart two shows with the same title.
  const audiences = shows.map(({ id, title, date }): [string, string] => [id, `${title} · ${dayLabel(date)}`]);
  return html`<form class="agency-form" data-notification-form="broadcast" data-key="notification-broadcast">
    ${formGrid(
      [
        selectField('category', 'Reason category', categories, 'briefs'),
        selectField('channel', 'Channel', channels, 'inApp'),
        selectField('eventId', 'Audience', [['', 'Accepted members'], ...audiences]),
        area('body', 'Message', '', html`required maxlength="1000" rows="5"`),
        reasonField('Why this audience needs it', 500),
      ],
      { columns: 3 },
    )}
    ${errorLine()}
    <div class="actions">${submitButton('Preview audience')}</div>
    <div data-broadcast-preview></div>
    ${statusLine('', { attributes: html`data-notification-status tabindex="-1"` })}
  </form>`;
};

/**
 * Shows the server's answer rather than the form's fields, so the administrator reads the text and
 * the reach as the server took them, such as '12 included · 3 excluded'.
 */
const review = (preview: BroadcastPreview): Markup =>
  reviewPanel({
    title: 'Review before sending',
    body: html`<p class="notification-reach"><strong>${preview.estimate} included · ${preview.excluded} excluded</strong></p>
      <p>${preview.includedBecause}</p>
      <p class="muted">Channel: ${preview.channel} · ${preview.category}</p>
      <p class="muted">${preview.reason}</p>
      <blockquote class="notification-message">${preview.body}</blockquote>
      ${hint(preview.privacy)}`,
    actions: button('Send this broadcast', { kind: 'primary', attributes: html`data-broadcast-send` }),
  });
