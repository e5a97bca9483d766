/** The sticker book, attendance and rewards. */
import * as attendance from './attendance.ts';
import { benefitModules } from './benefits/index.ts';
import * as bookDesign from './book-design.ts';
import * as bookPages from './book-pages.ts';
import { participationModules } from './participation/index.ts';
import * as sampleBooks from './sample-books.ts';
import * as stickerCatalogue from './sticker-catalogue.ts';
import * as stickers from './stickers.ts';

/**
 * `as const` keeps this a tuple in which every module has its own type, instead of an array of
 * their union. The spread lists of modules keep their place in the order.
 */
export const bookRoom = [
  attendance,
  stickerCatalogue,
  stickers,
  bookPages,
  bookDesign,
  ...participationModules,
  sampleBooks,
  ...benefitModules,
] as const;
