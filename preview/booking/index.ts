/** The roster, holds, offers and promotion. */
import * as gaps from './gaps.ts';
import * as holds from './holds.ts';
import * as offers from './offers.ts';
import * as packets from './packets.ts';
import * as promoItems from './promo-items.ts';
import * as roster from './roster.ts';
import * as sampleRoster from './sample-roster.ts';

export const bookingRoom = [roster, holds, offers, gaps, promoItems, packets, sampleRoster] as const;
