/**
 * The notification center. The inbox's routes come last: `/notifications/:id` would also match the paths of the others.
 */

import * as alerts from './alerts.ts';
import * as broadcast from './broadcast.ts';
import * as deliveryReview from './delivery-review.ts';
import * as inbox from './inbox.ts';
import * as noticeMail from './notice-mail.ts';
import * as preferences from './preferences.ts';
import * as samples from './sample-notices.ts';

export const notificationCenter = [alerts, noticeMail, preferences, deliveryReview, broadcast, inbox, samples] as const;
