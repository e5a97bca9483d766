/** A band's booking record, and the overrides that Operations keeps on it. */
import { path } from '../../../site/kit/answers.ts';
import type { BandBookingFacts, BandShow, MetricKey, RosterOverrides } from '../../../site/records/contact-records.ts';
import type { Account } from '../../account/people.ts';
import { detailsOf } from '../../pages/kits.ts';
import { isArchived } from '../../pages/teams.ts';
import type { BandRecord } from '../../sample/roster.ts';
import { checkRow, fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import {
  changeEntry,
  countedSets,
  countOf,
  daysBetween,
  entryOf,
  historyOf,
  pullOf,
  type RosterEntry,
  reliabilityOf,
} from '../band-figures.ts';
import { billsOf, rosterArtistOf } from '../roster.ts';
import { auditRoster, setRosterStatus } from '../roster-status.ts';
import type { ContactRights } from './contact-rights.ts';

/** The band's shows, oldest first. Of a show that the reader may not open, only the date. */
const showsOf = (town: Town, account: Account, band: string): BandShow[] => {
  // A set either names a show, and then lends its count to that bill below, or names none and
  // becomes a row of its own further down.
  const sets = countedSets(town, band);
  const bills = billsOf(town, band).map(({ id, date, title, published }): BandShow => {
    const set = sets.find(({ show }) => show === id);
    // Without a counted set, `crowd` and `estimate` are left out of the row entirely, not set to
    // zero, so an uncounted night differs from an empty one.
    const counted = { date, ...(set && { crowd: set.crowd, estimate: set.estimate }) };
    // A published show needs no rights check and links to its public page. The check below is
    // therefore made just for unpublished shows, and a reader without view rights gets neither
    // title nor link.
    if (published) return { ...counted, title, href: path`#/event/${id}` };
    return showRights(town, account, id).view
      ? { ...counted, title, href: path`#/work/show/${id}` }
      : { ...counted, title: 'Unannounced show' };
  });
  // Sets that name a show are dropped here, because their count is already on the bill and they
  // would otherwise be listed twice.
  const earlier = sets.flatMap(({ show, date, title, crowd, estimate }) =>
    show ? [] : { date, title, crowd, estimate },
  );
  // The dates are compared as text, which puts year-month-day strings in time order. `bandFacts`
  // relies on this order when it looks for the nearest shows and when it reverses the past ones.
  return [...earlier, ...bills].sort((one, other) => one.date.localeCompare(other.date));
};

/**
 * Gathers the record from the roster, the stored entry and the shows, and cuts it down to
 * `rights`. Everyone who gets the record sees the number of scored incidents, but the details need
 * operations, or admin for a sensitive one. The `contact` property is absent, not blank, when the
 * reader may not see it. An override comes before the band's own photo or link, and an imported
 * Spotify link comes last.
 */
export const bandFacts = (
  town: Town,
  account: Account,
  rights: ContactRights,
  band: BandRecord,
  day: string,
): BandBookingFacts => {
  const { id, name, hometown, genres, inactive, local, pastCount } = rosterArtistOf(town, band);
  const entry = entryOf(town, id);
  const { manual, imported } = entry;
  // `scored` is taken out before the rest is spread into the answer, so that the unfiltered
  // incidents do not go out with it.
  const { scored, ...reliability } = reliabilityOf(town, id, pastCount);
  const { value: listeners, ...listenersSource } = countOf(entry, 'listeners');
  const { value: inTown, ...localSource } = countOf(entry, 'local');
  const { value: instagram, ...instagramSource } = countOf(entry, 'instagram');
  const { instagramUrl } = detailsOf(town, id);
  // A manual or synced count gives the Instagram status directly. With any other source, the
  // status depends on whether there is a link: `waiting` with one, `unlinked` without.
  const { source } = instagramSource;
  const shows = showsOf(town, account, id);
  // The nearest shows are measured from the requested `day`, while the past and upcoming lists
  // split at today. A show on `day` itself counts as the next one, not the last.
  const last = shows.findLast(({ date }) => date < day);
  const next = shows.find(({ date }) => date >= day);
  const today = town.clock.day();
  return {
    artist: {
      id,
      name,
      hometown,
      genres,
      inactive,
      localBand: local,
      archived: isArchived(town, `artist:${id}`),
      logo: manual.logo ?? band.photoUrl ?? '',
      spotify:
        manual.spotify ??
        band.links.find((link) => link.startsWith('https://open.spotify.com/')) ??
        imported.spotify ??
        '',
      listeners,
      local: inTown,
      instagram,
      instagramUrl,
      ...pullOf(town, id),
      instagramStatus: source === 'manual' || source === 'synced' ? source : instagramUrl ? 'waiting' : 'unlinked',
      metricSources: { listeners: listenersSource, local: localSource, instagram: instagramSource },
      ...(rights.read && (local || rights.nonlocal) && { contact: manual.contact ?? imported.contact ?? '' }),
    },
    ...reliability,
    incidentCount: scored.length,
    incidents: scored
      .filter(({ sensitive }) => (sensitive ? rights.admin : rights.operations))
      .map(({ day, impact, title }) => ({ date: day, impact, title })),
    canViewIncidentDetails: rights.operations,
    past: shows.filter(({ date }) => date < today).reverse(),
    upcoming: shows.filter(({ date }) => date >= today),
    since: last ? daysBetween(last.date, day) : null,
    until: next ? daysBetween(day, next.date) : null,
    metricHistory: historyOf(entry),
    canEdit: rights.operations,
    canChangeStatus: rights.admin,
    manual: rights.operations ? manual : {},
    revision: entry.revision,
  };
};

/* ---- Overrides ---- */

const figure = (sent: unknown): number | null => (/^\d{8,10}$/.test(text(sent)) ? Number(sent) : read.count(sent));

/**
 * These are the only fields that can be overridden. Each reader turns what was sent into the
 * stored form or refuses it, before anything is written.
 */
const readers = {
  name: (sent: unknown) => text(sent, 120),
  hometown: read.line,
  // "Doom, Drone, , Doom" becomes Doom and Drone: the set drops the repeat and the filter drops
  // the blank. A blank field gives an empty list, whose text is empty too, so `overridesFrom`
  // removes the override.
  genres: (sent: unknown) => [...new Set(text(sent, 500).split(/\s*,\s*/))].filter(Boolean),
  logo: read.link,
  spotify: read.link,
  contact: read.text,
  pull: read.count,
  listeners: figure,
  local: figure,
  instagram: figure,
  reliability: (sent: unknown) => {
    const percent = read.count(sent);
    // A blank field reads as no number, counts as 0 in this test and passes, so the override can
    // be cleared. 100 is accepted and 101 is refused.
    return (percent ?? 0) > 100 ? refuse(400, 'Reliability runs from 0 to 100.') : percent;
  },
};

/** A blank field removes the override. */
const overridesFrom = (sent: Sent, before: RosterOverrides): RosterOverrides =>
  Object.fromEntries(Object.entries(fieldsFrom(sent, readers, before)).filter(([, value]) => String(value ?? '')));

/**
 * Only these overrides leave points on the chart. A new name, genre or link changes no readings.
 */
const metrics: MetricKey[] = ['listeners', 'local', 'instagram', 'pull', 'reliability'];

/**
 * Adds a changed override to the chart's points. Removing an override also removes its last point, which may have been
 * a slip.
 */
const readingsAfter = (entry: RosterEntry, manual: RosterOverrides, today: string, listenersDay: string) =>
  metrics.reduce((readings, key) => {
    const value = manual[key];
    const before = entry.manual[key];
    // The snapshot date that was sent applies to the two listener counts alone. The other metrics
    // are dated today.
    const named = key === 'listeners' || key === 'local' ? listenersDay : '';
    // An unchanged value is skipped unless it comes with a snapshot date, because that may correct
    // the day of a count already stored.
    if (value === before && (value === undefined || !named)) return readings;
    // New points are appended, so the last one for a key is the one saved last, whatever day it
    // carries.
    const inForce = readings.findLast((one) => one.key === key);
    // The last point goes when the override is cleared, and also when the same value is sent with
    // a date. In the second case it is added again below, so the point moves instead of doubling.
    const kept = value === undefined || value === before ? readings.filter((one) => one !== inForce) : readings;
    if (value === undefined) return kept;
    const day = named || today;
    // A metric has one point a day: a second value for the same day replaces the first. If 77
    // local listeners were stored for the 3rd and 77 is sent again for the 5th, only the point on
    // the 5th remains.
    return [...kept.filter((one) => one.key !== key || one.day !== day), { key, day, value }];
  }, entry.readings);

/**
 * Expects a caller that has already checked `rights.operations`, as the route does. The input, the
 * revision and the right to change the status are all checked before the first write.
 */
export const saveOverrides = (
  town: Town,
  account: Account,
  rights: ContactRights,
  band: BandRecord,
  sent: Sent,
): void => {
  const entry = entryOf(town, band.id);
  const clears = oneOf(['save', 'reset'], sent.action, 'Choose whether to save or clear the overrides.') === 'reset';
  const reason = text(sent.reason, 1000) || refuse(400, 'Give the reason for the change.');
  // A reset ignores any override fields sent with it and starts from an empty set.
  const manual = clears ? {} : overridesFrom(sent, entry.manual);
  const today = town.clock.day();
  const measured = clears ? '' : read.day(sent.metricsDate);
  // The dates compare as text, so today passes, and so does an empty date, which sorts before
  // every day.
  if (measured > today) refuse(400, 'A listener snapshot cannot be from the future.');
  checkRow(entry, sent);
  // The form sends the status it was opened with, and only a difference counts as a change.
  // Operations can thus save other fields without being an administrator.
  if (sent.inactive !== undefined && sent.inactive !== sent.previousInactive) {
    if (!rights.admin) refuse(403, 'Only administrators change whether a band is inactive.');
    setRosterStatus(town, account, band, sent, reason);
  }
  // `entry` still holds the old overrides, which `readingsAfter` needs for its comparison. The
  // higher revision makes a second save from the same open form fail in `checkRow`.
  changeEntry(town, band.id, {
    manual,
    readings: readingsAfter(entry, manual, today, measured),
    revision: entry.revision + 1,
  });
  auditRoster(town, account, band, `${clears ? 'cleared' : 'changed'} the roster overrides of ${band.name}`, reason);
};
