/** The roster, holds, offers and promotion. */

import * as bandFigures from './band-figures.ts';
import { contactsModules } from './contacts/index.ts';
import * as gaps from './gaps.ts';
import * as holds from './holds.ts';
import * as offers from './offers.ts';
import * as packets from './packets.ts';
import * as promoItems from './promo-items.ts';
import * as roster from './roster.ts';
import * as sampleRoster from './sample-roster.ts';
import * as advanceRoutes from './workspace/advance-routes.ts';
import * as bandAdvance from './workspace/band-advance.ts';
import * as board from './workspace/board.ts';
import * as exactOffers from './workspace/exact-offers.ts';
import * as lists from './workspace/lists.ts';
import * as packetLinks from './workspace/packet-links.ts';

/**
 * Gathers the booking modules into one fixed list of whole namespaces, so that code holding the
 * list can reach what each module exports, such as the `stores` of holds and offers. A module that
 * is imported above but not listed here is missing from `bookingRoom`.
 */
export const bookingRoom = [
  roster,
  holds,
  offers,
  gaps,
  promoItems,
  packets,
  sampleRoster,
  ...[lists, board, exactOffers, advanceRoutes, packetLinks, bandAdvance],
  bandFigures,
  ...contactsModules,
] as const;
