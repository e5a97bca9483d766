/**
 * Every room of the preview server. A room's `index.ts` lists its modules; routes are matched and samples are seeded in
 * the order of these lists. A module may export
 * - `stores`, its records, which become a part of the town,
 * - `routes`, which answer below `/api/community`,
 * - `showsMedia`, which tells whether one of its records shows an uploaded picture to a viewer: nobody else gets it,
 * - `seed`, which adds its sample records, and its own people, after the shared cast and its shows.
 */

import { accountRoom } from '../account/index.ts';
import { bookRoom } from '../book/index.ts';
import { bookingRoom } from '../booking/index.ts';
import { promotionRoom } from '../booking/promotion/index.ts';
import { citiesRoom } from '../cities/index.ts';
import { sceneRoom } from '../cities/scene/index.ts';
import { communityRoom } from '../community/index.ts';
import { controlsRoom } from '../controls/index.ts';
import { crewRoom } from '../crew/index.ts';
import { closeoutRoom } from '../money/closeout/index.ts';
import { moneyRoom } from '../money/index.ts';
import { operationsRoom } from '../operations/index.ts';
import { pagesRoom } from '../pages/index.ts';
import { postsRoom } from '../posts/index.ts';
import { productionRoom } from '../production/index.ts';
import { sampleRoom } from '../sample/index.ts';
import { showsRoom } from '../shows/index.ts';
import { specialistRoom } from '../specialist/index.ts';
import { staffRoom } from '../staff/index.ts';
import { staffingRoom } from '../staffing/index.ts';
import { serverRoom } from './index.ts';

export const modules = [
  ...serverRoom,
  ...sampleRoom,
  ...controlsRoom,
  ...communityRoom,
  ...accountRoom,
  ...showsRoom,
  ...postsRoom,
  ...pagesRoom,
  ...bookRoom,
  ...productionRoom,
  ...crewRoom,
  ...bookingRoom,
  ...staffingRoom,
  ...operationsRoom,
  ...specialistRoom,
  ...promotionRoom,
  ...moneyRoom,
  ...citiesRoom,
  ...closeoutRoom,
  ...staffRoom,
  ...sceneRoom,
] as const;
