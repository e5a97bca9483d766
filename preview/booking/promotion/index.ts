/** Promotion, stories and the home page. Samples come last: a later flyer would make their packs out of date. */

import * as homepage from './homepage.ts';
import * as kits from './kits.ts';
import * as routes from './routes.ts';
import * as samplePromotion from './sample-promotion.ts';
import * as stories from './stories.ts';
import * as ticketLinks from './ticket-links.ts';

export const promotionRoom = [routes, kits, stories, homepage, ticketLinks, samplePromotion] as const;
