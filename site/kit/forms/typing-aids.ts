/** Aids for typing in any form, loaded once the first page is drawn. */
import './enter-key.ts';
import './pasting.ts';
import './small-hours.ts';
import './typed-dates.ts';
