/** What helps people while they write. No page waits for it. */
import './enter-key.ts';
import './pasting.ts';
import './small-hours.ts';
import './typed-dates.ts';
