/** Previews a change to a listing without saving it. The real notice's own code words the previewed one. */
import type { PublicFacts, PublicImpact } from '../../../site/records/flow-records.ts';
import { isNightOver, startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { galleriesFor } from '../../posts/album.ts';
import { savedShowNews } from '../../posts/notifications/saved-show-news.ts';
import { eventOf } from '../../production/production-event.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { text } from '../../server/http.ts';
import { isListed, isOpen } from '../../shows/listings.ts';
import { changesBetween } from '../../shows/show-edits.ts';

/**
 * Works out what the public would see if the sent fields were saved. publicImpact reads the fields
 * through this table, lays them over a copy of the show, and hands the old and new versions to the
 * code that words change notices. The result sets the current facts beside the proposed ones, with
 * the notice and the galleries tied to the show.
 */
const factFields = {
  title: read.line,
  date: read.day,
  time: read.time,
  venue: read.line,
  age: read.line,
  lineup: (sent: unknown) => text(sent, 1000),
  status: read.choice(['', 'available', 'unavailable', 'cancelled'], 'Choose a listing status.'),
};

export const publicImpact = ({ town, account, show }: ShowAtWork, sent: Sent = {}): PublicImpact => {
  const { title, date, venue = '', age = '' } = show;
  const actual = {
    title,
    date,
    venue,
    age,
    time: startTimeOf(show),
    lineup: eventOf(town, show).lineup ?? '',
    status: show.status ?? ('' as const),
  };
  const tried = fieldsFrom(sent, factFields, actual);
  // A blank title or status falls back to the current one, so a preview cannot empty either. Venue
  // and age have no such fallback here.
  const { time, lineup, status, ...facts } = {
    ...tried,
    title: tried.title || title,
    status: tried.status || actual.status,
  };
  // The spread makes a new object and leaves the stored show alone. showTime is set only if the
  // time differs from the current start time, so an untouched time does not become an edit.
  const after = { ...show, ...facts, ...(status && { status }), ...(time !== actual.time && { showTime: time }) };
  // The lineup comes from the event and is not a field of the copied show, so its change is added
  // to the notice by hand.
  const bill =
    lineup === actual.lineup ? [] : [{ key: 'artistIds', label: 'Lineup', before: actual.lineup, after: lineup }];
  // Judged by the proposed date: moving a listed show to a past day previews it as archived.
  const isOver = isNightOver(after, town.clock.now());
  return {
    title,
    actual,
    proposed: { ...facts, time, lineup, status } satisfies PublicFacts,
    publicId: isOpen(show) ? show.id : '',
    draft: !show.published,
    sticker: isOpen(show) && Boolean(show.flyer),
    flyer: show.flyer ? { src: show.flyer.src, alt: show.flyer.alt } : null,
    notice: savedShowNews([show, after], [...changesBetween(town, show, after), ...bill]).text ?? '',
    archived: isListed(show) && isOver && status !== 'cancelled' && show.occurrence?.state !== 'postponed',
    gallery: galleriesFor(town, account)
      .filter(({ id }) => town.galleries.get(id)?.eventId === show.id)
      .map(({ id, title }) => ({ id, title })),
  };
};
