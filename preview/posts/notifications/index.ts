/** The notification center. Routes with fixed words stand before the inbox's own, which end in an id. */

import * as alerts from './alerts.ts';
import * as broadcast from './broadcast.ts';
import * as deliveryReview from './delivery-review.ts';
import * as inbox from './inbox.ts';
import * as noticeMail from './notice-mail.ts';
import * as preferences from './preferences.ts';
import * as samples from './sample-notices.ts';

export const notificationCenter = [alerts, noticeMail, preferences, deliveryReview, broadcast, inbox, samples] as const;
