/*
 * Fills a town with sample records for the flow tools by calling the write functions that the
 * routes use, so the samples take the same path as a posted form. The HTTP layer is left out:
 * accounts come from samplePerson, and no request id is involved. The parts share the town as
 * their one store and refer to its people and shows by fixed names, so those must be there first.
 * Messages, the rehearsal and the overlapping shift go through earlier with a past moment, and the
 * rest is written directly.
 */
import { showAtWork } from '../../production/productions.ts';
import { sampleId, samplePerson } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { offerShift } from '../../staffing/shifts/offers.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { dispatchWrites } from './dispatch.ts';
import { saveRecipe } from './recipes.ts';
import { writeRehearsal } from './rehearsal.ts';
import { writeRelationship } from './relationships.ts';
import { writeLesson } from './results.ts';
import { writeView } from './views.ts';

const seedDispatch = (town: Town): void => {
  // Minutes become milliseconds before the clock's present: 50 gives 3,000,000. The show is opened
  // as ines.k inside the callback, together with the send.
  const send = (minutesAgo: number, sent: Sent) =>
    earlier(town, town.clock.now() - minutesAgo * 60_000, () =>
      dispatchWrites.send?.(showAtWork(town, samplePerson(town, 'ines.k'), 'low-tide-signal'), sent),
    );
  // The older message goes first, so the sends run in the order of their times.
  send(50, {
    audience: 'door',
    title: 'Stamps, not wristbands',
    message: 'We are out of wristbands. Stamp the left hand.',
  });
  send(20, {
    audience: 'production',
    title: 'Short changeover',
    message: 'The last two bands share the kit. Move only the cymbals.',
  });
};

const seedRehearsal = (town: Town): void => {
  // The revision is read again for each write, so it follows whatever the write before left
  // behind, and it is 0 while there is no practice room. It stands after the spread, so it wins
  // over a revision in sent.
  const write = (username: string, sent: Sent) =>
    writeRehearsal(showAtWork(town, samplePerson(town, username), 'rust-carnival'), {
      ...sent,
      revision: town.practiceRooms.get('rust-carnival')?.revision ?? 0,
    });
  const seats = { promoter: 'ines.k', flyer: 'bea.o', photo: 'mara.voss', door: 'tomas.r' };
  // The seats turn into one field per role, such as promoter with the id of ines.k. The steps
  // below come from the people seated here, each for their own role, so change the two together.
  write('ines.k', {
    action: 'stage',
    ...Object.fromEntries(Object.entries(seats).map(([role, name]) => [role, sampleId(name)])),
  });
  write('ines.k', { action: 'step', role: 'promoter', step: 'Send the practice briefs' });
  write('bea.o', { action: 'step', role: 'flyer', step: 'Accept the flyer brief' });
  write('tomas.r', { action: 'step', role: 'door', step: 'Open the practice door' });
  write('bea.o', {
    action: 'friction',
    role: 'flyer',
    step: 'Submit a practice flyer',
    note: 'The brief does not say which size goes to print.',
  });
};

/** A shift at another show that overlaps with the carnival's crew. */
const seedOverlap = (town: Town): void => {
  // The carnival's own date is what makes the two shows collide, so the shift moves along if the
  // carnival does.
  const date = town.shows.get('rust-carnival')?.date ?? '';
  offerShift(town, sampleId('ines.k'), {
    id: 'rooftop-demonstration-flyers',
    show: 'rooftop-demonstration',
    terms: { role: 'street_team', date, call: '20:00', out: '22:00', briefing: 'Flyers at the gate of the carnival.' },
  });
};

const seedLessons = (town: Town): void => {
  // The lesson is spread last and supplies what differs. The result is passed back because the
  // second lesson needs its id.
  const propose = (eventId: string, lesson: Sent) =>
    writeLesson(town, samplePerson(town, 'rafa.d'), {
      action: 'propose',
      eventId,
      metric: 'Paid entries before the first set',
      ...lesson,
    });
  propose('coat-check-blues', {
    preset: 'normal',
    phase: 'showweek',
    observation: 'Half of the room came after the first band had finished.',
    experiment: 'Post the set times two days ahead.',
  });
  const eventId = 'last-warm-night';
  const { id } = propose(eventId, {
    preset: 'day',
    phase: 'final',
    observation: 'The line reached the street for forty minutes.',
    experiment: 'Open a second door lane for the first hour.',
  });
  // Another account applies what rafa.d proposed. Nothing touches the lesson between the two
  // calls, so a fixed revision serves. The first lesson stays a proposal.
  writeLesson(town, samplePerson(town, 'sol'), { action: 'apply', id, eventId, revision: 1 });
};

export const seed = (town: Town): void => {
  const lead = samplePerson(town, 'ines.k');
  const partner = samplePerson(town, 'rafa.d');
  seedDispatch(town);
  // Both parts share one moment, 26 hours back, worked out once before either runs.
  earlier(town, town.clock.now() - 26 * hour, () => {
    for (const part of [seedRehearsal, seedOverlap]) part(town);
  });
  seedLessons(town);
  // Shared defaults, spread first so that a row can override them: permit moves to structure and
  // rain to showweek, while neighbors keeps final.
  const step = { kind: 'decision', owner: 'lead', phase: 'final' };
  saveRecipe(town, samplePerson(town, 'sol'), {
    name: 'Outdoor show',
    rows: [
      { ...step, key: 'permit', title: 'Get the sound permit', phase: 'structure', offset: -30, approval: '1' },
      { ...step, key: 'neighbors', title: 'Leave a note with the neighbors', offset: -7 },
      {
        ...step,
        key: 'rain',
        title: 'Make the rain call',
        phase: 'showweek',
        offset: -1,
        instructions: 'By noon, so that the bands hear in time.',
      },
    ],
  });
  writeView(town, lead, {
    title: 'Who has what',
    type: 'work',
    query: '',
    days: 30,
    sort: 'date',
    group: 'owner',
    filter: '',
    columns: ['show', 'date', 'status'],
  });
  const band = { type: 'artist', entity: 'velvet-hinge' };
  // The profile is the band's first, hence revision 0. The note below sends an eventId instead of
  // a revision.
  writeRelationship(town, lead, {
    ...band,
    action: 'profile',
    revision: 0,
    channel: 'Text Marisol, after noon.',
    owner: partner.id,
  });
  writeRelationship(town, lead, {
    ...band,
    action: 'note',
    eventId: 'exit-sign',
    note: 'They bring their own kit and do not lend the snare.',
  });
};
