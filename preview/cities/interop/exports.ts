/** What organizers take elsewhere: the public calendar, and a file of the shows that they edit. */
import { Hono } from 'hono';
import { html } from '../../../site/kit/markup.ts';
import { sceneDayOf, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { ExportFile, IntegrationToolsView, PublicCalendarPreview } from '../../../site/records/interop-records.ts';
import { calendarRange } from '../../../site/shows/shared/calendar-range.ts';
import { endTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { crewMember } from '../../crew/workspace.ts';
import { comingFirst, showAtWork, showsWith } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { csvOf } from '../../server/csv.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { type Env, member, oneOf, ownedBy, refuse, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { calendarChoices, originOf, publicShows } from '../../shows/calendars.ts';
import { disruptionOf } from '../../shows/ical.ts';
import { lineupOf } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { counted } from '../../staff/content/shelf.ts';
import { standingShow } from '../integrations/sources.ts';
import { assignedShows, contactNotice, sharedOn } from './contact-shares.ts';

/**
 * The keys are at once the names that a client may send, the keys in JSON and the column heads in
 * CSV. Their order here is the order of the columns.
 */
const fields: Record<string, (town: Town, show: ShowRecord) => unknown> = {
  identity: (_, { title, sceneId, publication }) => ({ title, sceneId, publication }),
  // `||` also passes over an empty `showTime`, so the start falls back to `time` and then to an
  // empty string.
  schedule: (_, show) => ({
    date: show.date,
    doors: show.doorsTime ?? '',
    start: show.showTime || show.time || '',
    end: endTimeOf(show),
    timeZone: show.timeZone ?? sceneZone,
  }),
  venue: (_, { venueId = '', venue = '' }) => ({ id: venueId, name: venue }),
  lineup: lineupOf,
  public_tickets: (_, { url = '', status = '' }) => ({ url, status }),
  // `notes` and `owner` are taken out of each row because the tool promises that no crew note is
  // in the file. Any other field that a row gains would be exported as it is.
  run_of_show: (town, { id }) => runOfShowOf(town, id).map(({ notes, owner, ...row }) => row),
  shared_contacts: (town, { id }) => sharedOn(town, id),
};

/**
 * Shown in the preview of both formats, but written only into the JSON file. The CSV has no place
 * for it besides its columns.
 */
const consent = 'Contacts are for coordinating their own show, until their share ends. No marketing rights.';

/**
 * Either end may be missing, which leaves that side open. The order is checked only when both are
 * given, and the same day twice is a valid range of one day.
 */
const rangeFrom = (sent: Sent) => {
  const from = read.day(sent.from);
  const to = read.day(sent.to);
  return from && to && from > to ? refuse(400, 'The last day cannot be before the first.') : { from, to };
};

const fileOf = (format: string, names: string[], rows: Record<string, unknown>[], exportedAt: string): ExportFile => {
  const filename = `kx-shows-${sceneDayOf(exportedAt)}.${format}`;
  if (format === 'json')
    return { filename, type: 'application/json', body: JSON.stringify({ exportedAt, consent, shows: rows }, null, 2) };
  // A CSV cell cannot hold nested data, so each field becomes JSON text in a single cell. A show
  // without running shares gets `[]` under `shared_contacts`. Only the id is written plainly.
  const lines = rows.map((row) => [String(row.id), ...names.map((name) => JSON.stringify(row[name]))]);
  return { filename, type: 'text/csv', body: csvOf([['id', ...names], ...lines]) };
};

export const routes = new Hono<Env>()
  .get('/integration-tools', (call) => {
    const account = member(call);
    const { town } = call.var;
    const listed = (shows: ShowRecord[]) =>
      comingFirst(town, shows).map(({ id, title, date }) => ({ id, title, date }));
    // Shows with a stored share are listed even when the assignment has ended, otherwise the
    // member would find no way to revoke it. The Set below removes the shows that appear in both
    // lists.
    const shared = ownedBy(town.contactShares, account.id).map(({ show }) => show);
    const own = [...new Set([...assignedShows(town, account.id), ...shared])];
    // `contactShows` and `shows` rest on different rights: work on a show lets a member share
    // contacts there, while the export list needs the right to edit.
    return call.json({
      notice:
        'The file holds the shows and fields that you choose, as they are now. No pay, buyer or crew note is in it.',
      contactNotice,
      contactShows: listed(own.flatMap((id) => standingShow(town, id) ?? [])),
      shows: listed(showsWith(town, account, 'edit')),
      fields: Object.keys(fields),
      calendar: calendarChoices(town),
    } satisfies IntegrationToolsView);
  })
  .get('/integration-tools/public-preview', (call) => {
    member(call);
    // `days` collects whatever else is in the query, but `rangeFrom` reads only `from` and `to` of
    // it, so unknown parameters do not reach the feed address.
    const { scene = '', genre = '', venue = '', promoter = '', ...days } = call.req.query();
    // Empty choices are dropped here, and the same scope then builds the addresses and picks the
    // rows. This keeps the preview equal to the feed. With only a venue chosen, the feed address
    // ends in `public.ics?venue=anvil-room`.
    const scope = Object.entries({ scene, ...rangeFrom(days), genre, venue, promoter }).filter(([, value]) => value);
    const address = (name: string) => `${originOf(call)}/calendars/${name}?${new URLSearchParams(scope)}`;
    const shows = publicShows(call.var.town, Object.fromEntries(scope));
    const embed = address('embed');
    return call.json({
      total: shows.length,
      notice: `The feed follows the public listings, ${calendarRange.back.words} and ${calendarRange.ahead.words}. Without a first day the embed begins today.`,
      attribution: 'Listings by K.X. Each show links back to its page.',
      rows: shows.map((show) => ({
        date: show.date,
        title: show.title,
        status: disruptionOf(show) || (show.status ?? ''),
      })),
      feed: address('public.ics'),
      embed,
      code: String(
        html`<iframe src="${embed}" title="Shows on K.X" width="100%" height="480" loading="lazy"></iframe>`,
      ),
    } satisfies PublicCalendarPreview);
  })
  .post('/integration-tools/export', async (call) => {
    const account = crewMember(call);
    const { town } = call.var;
    const answer = await twoSteps(call, (sent: Sent) => {
      const format = oneOf(['json', 'csv'], sent.format, 'Choose a file format.');
      const { from, to } = rangeFrom(sent);
      // Each id is checked for the right to edit before the dates are applied, so a show outside
      // the range must pass as well.
      const chosen = new Set(texts(sent.showIds).map((id) => showAtWork(town, account, id, 'edit').show));
      if (!chosen.size) refuse(400, 'Choose at least one show.');
      // Filters the known fields instead of looking up the sent names. A name such as
      // `constructor` therefore never reaches the prototype of `fields`, and the order of the
      // request does not matter. Unknown names are dropped silently while one known name remains.
      const wanted = Object.entries(fields).filter(([name]) => texts(sent.fields).includes(name));
      if (!wanted.length) refuse(400, 'Choose at least one field.');
      // Both days belong to the range. A show without a date is kept only when neither end is set.
      // An empty date would sort before any last day, which is why the second condition asks for a
      // date first.
      const rows = [...chosen]
        .filter(({ date }) => (!from || date >= from) && (!to || (date && date <= to)))
        .map((show) => ({ id: show.id, ...Object.fromEntries(wanted.map(([name, of]) => [name, of(town, show)])) }));
      if (!rows.length) refuse(400, 'None of the chosen shows is between these dates.');
      const names = wanted.map(([name]) => name);
      const did = `exported ${counted(rows.length, 'show')}`;
      const object = { id: `integration-export:${crypto.randomUUID()}` };
      return {
        // A share that ends between preview and confirmation changes the rows, so a new preview is needed.
        revision: rows,
        preview: { effect: `${counted(rows.length, 'show')} as ${format.toUpperCase()}. ${consent}`, rows },
        // The export time is read only on applying. As part of `revision` it would differ between
        // the two steps, and no confirmation could match its preview.
        apply: () => fileOf(format, names, rows, town.clock.stamp()),
        audit: { action: 'integration.export', did, object, reason: `Fields: ${names.join(', ')}.` },
      };
    });
    return call.json(answer);
  });
