/** The sticker book, attendance and rewards. */
import * as attendance from './attendance.ts';
import * as bookDesign from './book-design.ts';
import * as bookPages from './book-pages.ts';
import * as rewards from './rewards.ts';
import * as sampleBooks from './sample-books.ts';
import * as stickerCatalogue from './sticker-catalogue.ts';
import * as stickers from './stickers.ts';

export const bookRoom = [attendance, stickerCatalogue, stickers, bookPages, bookDesign, sampleBooks, rewards] as const;
