/** The rehearsals of a band, for its members only. */
import { Hono } from 'hono';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type {
  BandRehearsalList,
  BandRehearsalPoll,
  RehearsalCalendar,
  RehearsalSuggestions,
  RehearsalSummary,
} from '../../site/records/rehearsal-records.ts';
import { body, type Call, checkRevision, type Env, member, once, refuse } from '../server/http.ts';
import { pageRights } from '../server/rights.ts';
import { calendarFile, escaped, instant } from '../shows/ical.ts';
import { makeMove, moves, planRehearsal, respond } from './rehearsal-moves.ts';
import { addressOf, nameOf, playersOf, pollFor, type StoredPoll } from './rehearsal-polls.ts';
import { suggestion, windowsFrom } from './rehearsal-times.ts';
import { pagesOf } from './teams.ts';

const pageSize = 10;

/**
 * Shared start of the routes: finds the account and the band and refuses outsiders. `named` and
 * `manages` are returned as functions, so a route decides when those checks run.
 */
const inBand = (call: Call) => {
  const account = member(call);
  const { town } = call.var;
  const band = call.req.param('band') ?? '';
  if (!town.bands.has(band)) refuse(404, 'This band is not available.');
  const { member: isPlayer, manage } = pageRights(town, account, `artist:${band}`);
  if (!isPlayer) refuse(403, 'Rehearsals are for the members of the band.');
  // Only managers see polls that were never sent.
  const sees = (poll: StoredPoll) =>
    poll.band === band && (manage || poll.history.some(({ action }) => action === 'send'));
  // A poll that does not exist, belongs to another band or is a draft the viewer may not see gets
  // the same answer.
  const named = (): StoredPoll => {
    const poll = town.rehearsals.get(call.req.param('poll') ?? '');
    return poll && sees(poll) ? poll : refuse(404, 'This rehearsal was not found.');
  };
  // Refuses by throwing, so a route that changes the plan has to call it before it acts.
  const manages = () => manage || refuse(403, 'Only a manager of the band can plan its rehearsals.');
  return { town, account, band, manage, sees, named, manages };
};

const summaryOf = (poll: BandRehearsalPoll): RehearsalSummary => {
  const { id, title, state, completed, awaiting, event, previousEvent } = poll;
  return { id, title, state, completed, awaiting, event, previousEvent };
};

/**
 * `completed` is tested first because a rehearsal that is over still has the state 'confirmed' and
 * would otherwise stay among the upcoming ones.
 */
const shelfOf = ({ state, completed }: RehearsalSummary) => {
  if (completed || state === 'cancelled') return 'past';
  return state === 'confirmed' ? 'upcoming' : 'requests';
};

/**
 * Prepares the two routes in which a player answers. `check` is handed back and not run here, so
 * that `respond` can run it inside `once`, right before the reply is stored.
 */
const asPlayer = async (call: Call) => {
  const { town, account, named } = inBand(call);
  const poll = named();
  const check = (revision: unknown) => {
    checkRevision(revision, poll.revision, 'This request changed since you opened it.');
    // Uses the same `respond` flag that the player's view shows: the poll is open or closed, and
    // the player is invited and still in the band.
    if (!pollFor(town, account, poll).respond) refuse(403, 'This request does not take a reply from you.');
  };
  return { town, account, poll, check, sent: await body(call) };
};

export const routes = new Hono<Env>()
  .basePath('/bands/:band/rehearsals')
  .get('/', (call) => {
    const { town, account, band, manage, sees } = inBand(call);
    // A missing or unreadable page gives NaN, which `||` turns into 1. '2.7' becomes 2 and '-3'
    // becomes 1.
    const page = Math.max(1, Math.trunc(Number(call.req.query('page'))) || 1);
    // Sorted by the last change while the polls still carry `changedAt`, which the summaries drop.
    // Replies do not set it, so they do not move a poll up.
    const polls = [...town.rehearsals.values()]
      .filter(sees)
      .sort((one, other) => other.changedAt - one.changedAt)
      .map((poll) => summaryOf(pollFor(town, account, poll)));
    // Filters into a new array at each call, so sorting one shelf leaves `polls` in order. Past
    // polls alone are paged: page 2 takes places 10 to 19, and `more` asks for a 21st.
    const on = (shelf: string) => polls.filter((poll) => shelfOf(poll) === shelf);
    return call.json({
      viewer: account.id,
      manage,
      timeZone: sceneZone,
      people: playersOf(town, band).map((id) => ({ id, name: nameOf(town, id) })),
      bands: pagesOf(town, account.id, 'artist').map(({ id, name }) => ({ id, name })),
      upcoming: on('upcoming').sort((one, other) => (one.event?.slot.from ?? 0) - (other.event?.slot.from ?? 0)),
      requests: on('requests'),
      past: on('past').slice((page - 1) * pageSize, page * pageSize),
      page,
      more: on('past').length > page * pageSize,
    } satisfies BandRehearsalList);
  })
  .post('/', async (call) => {
    const { town, account, band, manages } = inBand(call);
    // Checked before the body is read, so a player who is no manager is refused whatever was sent.
    manages();
    const sent = await body(call);
    return call.json(
      await once(town, account, sent.operationId, () => pollFor(town, account, planRehearsal(town, band, sent))),
    );
  })
  .get('/:poll', (call) => {
    const { town, account, named } = inBand(call);
    return call.json(pollFor(town, account, named()));
  })
  .get('/:poll/calendar', (call) => {
    const { town, band, named } = inBand(call);
    const poll = named();
    // After a reschedule there is no event, so the entry is built from the previous one until a
    // new time is confirmed.
    const { slot, location, notes } =
      poll.event ?? poll.previousEvent ?? refuse(404, 'No time has been confirmed yet.');
    const title = `${town.bands.get(band)?.name}: ${poll.title || 'Rehearsal'}`;
    // Anything but 'confirmed' is reported as cancelled, including a poll that is open again after
    // a reschedule. Calendars then drop the old time.
    const isOn = poll.state === 'confirmed';
    // The UID stays the same for the life of the poll, and the revision serves as SEQUENCE. It
    // grows with each action, which lets a calendar recognise the newer entry as an update to the
    // one it has.
    const calendar = calendarFile('Rehearsals', [
      'BEGIN:VEVENT',
      `UID:rehearsal-${poll.id}@k-x.example`,
      `DTSTAMP:${instant(town.clock.now())}`,
      `SEQUENCE:${poll.revision}`,
      `DTSTART:${instant(slot.from)}`,
      `DTEND:${instant(slot.to)}`,
      `SUMMARY:${escaped(isOn ? title : `Cancelled: ${title}`)}`,
      `LOCATION:${escaped(location)}`,
      `DESCRIPTION:${escaped([poll.purpose, notes].filter(Boolean).join('\n'))}`,
      `URL:${new URL(call.req.url).origin}/community/${addressOf(poll)}`,
      `STATUS:${isOn ? 'CONFIRMED' : 'CANCELLED'}`,
      'END:VEVENT',
    ]);
    return call.json({ calendar } satisfies RehearsalCalendar);
  })
  .post('/:poll/preview', async (call) => {
    const { poll, check, sent } = await asPlayer(call);
    check(sent.revision);
    // Windows are read in the poll's zone and not the viewer's, as the candidate times were.
    const windows = windowsFrom(sent.windows, poll.timeZone);
    // Times that no window touches have no suggestion and are left out. Nothing is stored; the
    // player still has to send the reply.
    const answers = poll.slots.map((slot) => [slot.id, suggestion(slot, windows)]).filter(([, state]) => state);
    return call.json({ answers: Object.fromEntries(answers) } satisfies RehearsalSuggestions);
  })
  .post('/:poll/respond', async (call) => {
    const { town, account, poll, check, sent } = await asPlayer(call);
    // Check and reply run together inside `once`. The answer below is built afterwards from the
    // stored poll, so it includes the new reply.
    await once(town, account, sent.operationId, () => {
      check(sent.revision);
      respond({ town, poll, actor: account.id, sent });
    });
    return call.json(pollFor(town, account, poll));
  })
  .post('/:poll/:action', async (call) => {
    const { town, account, named, manages } = inBand(call);
    const action = call.req.param('action');
    // `hasOwn` keeps inherited names such as 'toString' from passing as actions. 'preview' and
    // 'respond' do not get this far, because their routes are registered earlier.
    if (!Object.hasOwn(moves, action)) return call.notFound();
    manages();
    const poll = named();
    const sent = await body(call);
    await once(town, account, sent.operationId, () => {
      // If two managers both opened revision 4, the first action makes it 5 and the second is
      // refused instead of overwriting the first.
      checkRevision(sent.revision, poll.revision, 'This request changed since you opened it.');
      makeMove(action as keyof typeof moves, { town, poll, actor: account.id, sent });
    });
    return call.json(pollFor(town, account, poll));
  });
