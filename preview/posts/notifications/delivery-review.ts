/** Administrators resolve the e-mails that failed, or that may or may not have been sent. */
import { Hono } from 'hono';
import type { DeliveryIssue, NotificationStaffView } from '../../../site/records/notification-records.ts';
import { body, type Env, oneOf, refuse, text } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { comingShows } from '../../shows/listings.ts';
import { audit } from '../../staff/audit.ts';
import { categories } from './alerts.ts';
import type { Delivery } from './notice-mail.ts';

/**
 * The list is cut to this length after sorting, so the oldest issues are left out. With 101
 * issues, 100 are returned and `hasMore` is true.
 */
const most = 100;

/**
 * Decides both what is listed and what can be resolved. Either action moves a delivery out of
 * these two states, so it cannot be reviewed twice in a row.
 */
const needsReview = ({ state }: Delivery): boolean => state === 'failed' || state === 'uncertain';

/**
 * Deliveries are stored under the id of their notice. The dates are ISO strings in UTC, so
 * comparing them as text puts the newest first.
 */
const issuesIn = (town: Town): DeliveryIssue[] =>
  [...town.noticeDeliveries]
    .flatMap(([id, delivery]) => {
      // Recipient, category and date all come from the notice, so a delivery whose notice is gone
      // cannot be listed.
      const notice = town.notices.get(id);
      if (!notice || !needsReview(delivery)) return [];
      return {
        id,
        recipient: town.accounts.get(notice.account)?.username ?? '',
        category: categories[notice.category][1],
        state: delivery.state,
        attempts: delivery.attempts,
        reason: delivery.trouble ?? '',
        created: new Date(notice.at).toISOString(),
      };
    })
    .sort((one, other) => other.created.localeCompare(one.created));

export const routes = new Hono<Env>()
  .get('/notifications/staff', (call) => {
    // Called only for its check; the account is not needed here.
    administrator(call);
    const { town } = call.var;
    const issues = issuesIn(town);
    return call.json({
      emailConfigured: true,
      previewOnly: true,
      items: issues.slice(0, most),
      hasMore: issues.length > most,
      shows: comingShows(town).map(({ id, title, date }) => ({ id, title, date })),
    } satisfies NotificationStaffView);
  })
  .post('/notifications/staff/:id', async (call) => {
    const actor = administrator(call);
    const { town } = call.var;
    const sent = await body(call);
    const delivery = town.noticeDeliveries.get(call.req.param('id')) ?? refuse(404, 'This delivery is not on record.');
    if (!needsReview(delivery)) refuse(409, 'This delivery has been reviewed already.');
    const action = oneOf(['retry', 'provider_confirmed'], sent.action, 'Choose a reviewed action.');
    const providerId = text(sent.providerId, 150);
    // Only a confirmation needs a receipt. One that is sent along with a retry is optional, but is
    // stored as well.
    if (action === 'provider_confirmed' && !providerId)
      refuse(400, 'Enter the provider’s receipt to confirm acceptance.');
    const reason = text(sent.reason, 1000) || refuse(400, 'Give a reason for this review.');
    const did =
      action === 'retry' ? 'queued a notification email again' : 'confirmed that a notification email was accepted';
    // Comes after the last check, so a refused request leaves neither an audit entry nor a changed
    // delivery.
    audit(town, { actor, action: `notifications.${action}`, did, object: { id: call.req.param('id') }, reason });
    if (providerId) delivery.providerId = providerId;
    // A retry only puts the delivery back in the queue; nothing is mailed here.
    delivery.state = action === 'retry' ? 'queued' : 'provider_accepted';
    return call.json({});
  });
