/** One notification: its text, the change that it is about, and its buttons. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, dotted, errorLine, fold, hint, linkButton, note, section } from '../../kit/parts.ts';
import type { NotificationAction, NotificationChange, NotificationDetail } from '../../records/notification-records.ts';
import { type Center, type CenterPage, noticeTime } from './center.ts';
import { contextLine } from './inbox.ts';
import { actionLabels, mark } from './marks.ts';

/**
 * Drawing the page only reads the notification. It is marked by the link in the inbox, by the
 * button to the current item, or by the action buttons here.
 */
export const createNotice = ({ shell, frame, press }: Center): CenterPage => ({
  page: async (view, { fresh }) =>
    frame(
      view,
      'Notification',
      '',
      detail(await fresh(shell.api<NotificationDetail>(path`/notifications/${view.item}`))),
    ),

  listeners: [
    press('[data-notice-action]', async (pressed) => {
      // The position is noted before the redraw, which can replace the pressed button. "Mark read"
      // is at 0, and after the redraw "Mark unread" is at 0 and gets the focus, so someone using
      // the keyboard does not lose their place.
      const turn = [...document.querySelectorAll('[data-notice-action]')].indexOf(pressed);
      await mark(shell, [pressed.dataset.id], pressed.dataset.noticeAction);
      // The button that undoes the action is now in its place.
      if (await drawAfterWrite(shell)) document.querySelectorAll<HTMLElement>('[data-notice-action]')[turn]?.focus();
    }),
  ],
});

/**
 * Writes a value of unknown type as text. Only null and undefined count as not set, so 0 and false
 * are shown as they are. Lists are written entry by entry through the same function: `['A', null]`
 * becomes "A, Not set", and an empty list gives empty text. Other objects become JSON, such as
 * `{"sum":1}`.
 */
const shown = (value: unknown): string => {
  if (value === null || value === undefined) return 'Not set';
  if (Array.isArray(value)) return value.map(shown).join(', ');
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
};

/**
 * An empty label also falls back to the key.
 */
const change = ({ key, label, before, after }: NotificationChange): Markup =>
  html`<li class="notification-change">
    <strong>${label || key}</strong>
    <p><small>Before</small> <span>${shown(before)}</span></p>
    <p><small>Now</small> <span>${shown(after)}</span></p>
  </li>`;

/**
 * The buttons carry what their listeners need in data attributes. The mute buttons are drawn here,
 * but the preferences handle them, since a mute is stored there.
 */
const detail = (item: NotificationDetail): Markup => {
  const { id, read, href, changes = [], muteTargets = [] } = item;
  // An address that only leads to the inbox is no item to open, and once access has ended even a
  // given address gets no button.
  const leadsOn = !item.accessEnded && href && href !== '#/notifications';
  // One button is drawn for each pair of opposites, chosen by the present state, so the number and
  // order of these buttons stay the same after an action. The focus above depends on that.
  const act = (action: NotificationAction) =>
    button(actionLabels[action], { id, attributes: html`data-notice-action="${action}"` });
  return html`<article class="notification-detail${!read && ' is-unread'}">
    <header>
      <p class="eyebrow">${item.type} · ${item.surface}</p>
      <h2>${item.body}</h2>
      ${contextLine(item)}
      <p class="muted small">${dotted(noticeTime(item.created), item.actor?.name)}</p>
    </header>
    ${item.explanation && note(item.accessEnded ? 'warning' : 'info', item.explanation)}
    ${changes.length > 0 && section('What changed', html`<ul>${changes.map(change)}</ul>`, { level: 3 })}
    <div class="stack tight">
      ${actions([
        leadsOn &&
          linkButton(href, 'Open current item', { kind: 'primary', attributes: html`data-notice-follow="${id}"` }),
        act(read ? 'unread' : 'read'),
        act(item.dismissed ? 'restore' : 'dismiss'),
      ])}
      ${hint('Mark read clears the unread indicator. Dismiss moves this update out of the inbox without deleting its history.')}
    </div>
    ${
      muteTargets.length > 0 &&
      fold(
        'Mute this show or source',
        actions(
          muteTargets.map(({ key, label }) => button(`Mute ${label}`, { attributes: html`data-notice-mute="${key}"` })),
        ),
      )
    }
    <p class="muted small">Email: ${item.delivery?.state.replaceAll('_', ' ')}</p>
    ${errorLine('', { attributes: html`data-notification-error` })}
  </article>`;
};
