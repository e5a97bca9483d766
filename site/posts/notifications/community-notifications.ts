/** The notification center: one inbox for community and work, its preferences, and two pages for administrators. */
import { messageOf } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { createBroadcast } from './broadcast.ts';
import { type CenterPage, createCenter, type View } from './center.ts';
import { createDeliveryReview } from './delivery-review.ts';
import { createInbox } from './inbox.ts';
import { createNotice } from './notice.ts';
import { createPreferences } from './preferences.ts';
import './community-notifications.css';

/**
 * All pages are built on one center, and their forms and listeners are joined into one list each.
 * A listener therefore also serves buttons that another page draws: the mute buttons of a single
 * notification are handled by the preferences.
 */
export const createNotificationsUI = (shell: ScreenHelpers) => {
  const center = createCenter(shell);
  // The keys are the `item` of the view, and the empty one is the inbox. An item that is not a key
  // is taken as the id of a notification, so these names have to stay distinct from ids.
  const named = new Map([
    ['', createInbox(center)],
    ['preferences', createPreferences(center)],
    ['delivery', createDeliveryReview(center)],
    ['broadcast', createBroadcast(center)],
  ]);
  const notice = createNotice(center);
  const pages = [...named.values(), notice];

  return {
    page: ((view, visit) => (named.get(view.item) ?? notice).page(view, visit)) as CenterPage['page'],

    // The retry button has no handler of its own; the listener for `data-notice-retry` below draws
    // the page again.
    failed: (view: View, failure: unknown): Markup =>
      center.frame(
        view,
        'Notifications',
        '',
        html`<section class="panel stack">
          <p role="alert">${messageOf(failure)}</p>
          ${button('Try again', { attributes: html`data-notice-retry` })}
        </section>`,
      ),

    forms: pages.flatMap(({ forms = [] }) => forms),

    listeners: [
      center.waitingForms,
      center.press('[data-notice-retry]', () => shell.render()),
      ...pages.flatMap(({ listeners = [] }) => listeners),
    ],
  };
};
