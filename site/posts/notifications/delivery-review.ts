/** The delivery review: administrators resolve e-mails that failed or may not have arrived, and give a reason. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { input, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, emptyLine, formFrame, formGrid, hint, note, toned, toneOf } from '../../kit/parts.ts';
import type { DeliveryIssue, NotificationStaffView } from '../../records/notification-records.ts';
import { type Center, type CenterPage, noticeTime } from './center.ts';

/**
 * The page draws one form for each issue, and all of them share the single "delivery" handler. The
 * `data-id` of a form tells which issue it is about.
 */
export const createDeliveryReview = ({ shell, frame, form }: Center): CenterPage => ({
  async page(view, { fresh }) {
    const staff = await fresh(shell.api<NotificationStaffView>('/notifications/staff'));
    return frame(
      view,
      'Notification Delivery',
      'Email states describe provider acceptance, not a promise that someone read or received it.',
      html`<div class="work-space">
        ${!staff.emailConfigured && note('warning', 'Notification email is not configured. In-app records still work.')}
        ${staff.previewOnly && note('info', 'This isolated preview sends to a test sink only.')}
        ${staff.items.length ? html`<div class="stack">${staff.items.map(issue)}</div>` : emptyLine('No delivery failures need review.')}
        ${staff.hasMore && hint('Showing the 100 most recent delivery issues. Resolve these to review the remaining records.')}
      </div>`,
    );
  },

  forms: [
    form('delivery', {
      // The id travels in the path, because it is an attribute of the form and not a field. The
      // fields go in the body under their own names: `action`, `providerId` and `reason`.
      send: ({ dataset }, data) =>
        shell.api(path`/notifications/staff/${dataset.id ?? ''}`, 'POST', Object.fromEntries(data)),
      // The redraw reads the list again, so a resolved issue disappears. Reasons typed in the
      // other forms have to survive this, and the id in each form's `data-key` keeps the forms
      // apart.
      saved: () => drawAfterWrite(shell, { message: 'Delivery review recorded.' }),
      // After a conflict the page is drawn again; the review is not sent a second time by itself.
      onConflict: () => shell.render({ again: 'saved' }),
    }),
  ],
});

/**
 * The keys are sent as the action. `provider_confirmed` is also named in the form below, once as
 * the starting choice and once for the receipt field, so the three have to agree.
 */
const reviews = Object.entries({
  retry: 'Queue same failed request again',
  provider_confirmed: 'Provider confirmed acceptance',
});

/**
 * The starting choice follows the state: "uncertain" begins with the provider's confirmation,
 * while another state, such as "failed", begins with a retry.
 */
const issue = ({ id, recipient, category, state, attempts, reason, created }: DeliveryIssue): Markup =>
  html`<article class="panel notification-issue" data-tone="${toneOf(state)}">
    <div class="stack tight">
      <h2>@${recipient}</h2>
      <p><strong>${category} · ${toned(toneOf(state), state)} · ${attempts} attempt(s)</strong></p>
      <p>${reason}</p>
      <p class="muted small">${noticeTime(created)}</p>
    </div>
    ${formFrame({
      attributes: html`data-notification-form="delivery" data-id="${id}" data-key="delivery-${id}"`,
      body: formGrid([
        selectField('action', 'Reviewed action', reviews, state === 'uncertain' ? 'provider_confirmed' : 'retry', {
          attributes: preselected,
        }),
        input(
          'providerId',
          'Provider receipt (required for confirmed acceptance)',
          '',
          'text',
          html`maxlength="150" autocomplete="off" ${chooses('action', 'provider_confirmed')}`,
        ),
        reasonField('Reason', 1000),
      ]),
      actions: button('Record delivery review', { submit: true }),
    })}
  </article>`;
