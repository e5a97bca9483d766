/** The nine phases: the fields that each asks for, and the texts about it. */
import type { PhaseField, PhaseId } from '../../../site/records/production-records.ts';

/**
 * The fixed description of a phase. What a promoter enters is stored apart from it in a
 * `KeptPhase`, and the two are joined by the phase's `id` and the ids of its fields.
 */
export interface PhasePlan {
  /**
   * The key under which a guide stores the phase. Renaming one would leave saved phases behind
   * under the old key. Some code also asks for an id by name: `startGuide` writes the show type
   * into `proposal`, and `savedValues` adds the preferred dates and venues only there.
   */
  id: PhaseId;
  /**
   * Also appears outside the guide page: `keepValues` puts it into the message to staff when
   * somebody records a blocker.
   */
  title: string;
  intro: string;
  /**
   * A rule in words for the promoter. Saving does not read it, so a limit that must hold on saved
   * values belongs in the checks of `phase-saves.ts`.
   */
  stop: string;
  /**
   * Words about the expected proof. The proof itself is kept in the phase's report, as `links` and
   * `evidenceTaskIds`.
   */
  evidence: string;
  effects: string;
  /**
   * Decides what a patch for this phase may contain. The type of a field selects its check in
   * `fieldFrom`, and a table type moves its value from `fields` to `rows`. A field's `id` is the
   * key in stored values, in patches and in the history, so changing one cuts the field off from
   * what was saved before.
   */
  fields: PhaseField[];
}

/** A label that ends in " *" makes its field required. */
const field = (id: string, label: string, type: PhaseField['type'] = 'textarea', help = ''): PhaseField => ({
  id,
  label: label.replace(/ \*$/, ''),
  type,
  required: label.endsWith(' *'),
  ...(help && { help }),
});

/**
 * Stores the key and shows the text: `{ ahead: 'Ahead of plan' }` becomes the pair `['ahead',
 * 'Ahead of plan']`, and `fieldFrom` accepts only the first half of a pair. The wording can
 * therefore change freely, while a changed key makes saved answers invalid for the next save. The
 * star in the label works here too, since the label goes through `field`.
 */
const choice = (id: string, label: string, options: Record<string, string>): PhaseField => ({
  ...field(id, label, 'select'),
  options: Object.entries(options),
});

/**
 * The order is that of the work, and the first entry is the phase in which a draft starts. A label
 * such as 'Show name *' gives the label 'Show name' and a required field, while 'Venue needs'
 * gives an optional one. Field ids are unique over all phases, and should stay so: `keepElsewhere`
 * looks only at the key, so a second field called `name` or `genres` would also write to the show.
 * An id must not equal a key of `reportLabels` either, because `keepValues` would store its value
 * in the report.
 */
export const phasePlans: readonly PhasePlan[] = [
  {
    id: 'proposal',
    title: 'Show proposal',
    intro: 'Say what the night is, who plays and who it is for. Ask for a date before you promise one to anybody.',
    stop: 'Do not announce the show or promise a date to a band until K.X has approved it.',
    evidence: 'The concept, the lineup and the date request.',
    effects: 'Confirm the bands and commission the artwork.',
    fields: [
      field('name', 'Show name *', 'text'),
      choice('showType', 'Show type *', {
        normal: 'Normal show',
        three: 'Three-band show',
        night: 'Night fest',
        day: 'Day fest',
      }),
      field('date', 'Show date *', 'date'),
      field('genres', 'Genres *', 'text'),
      field('angle', 'Show concept *', 'textarea', 'What ties this bill together, and why would somebody come?'),
      field('venueVision', 'Venue needs'),
      field('primaryBands', 'Primary bands *', 'bands'),
      field('backupBands', 'Backup bands', 'bands'),
      field('audience', 'Who it is for *', 'text'),
      field('expectedAttendance', 'Expected attendance', 'number'),
      field('flyerConcept', 'Flyer direction', 'textarea', 'Mood, colors and references for the artist.'),
    ],
  },
  {
    id: 'assets',
    title: 'Lineup and artwork',
    intro: 'Confirm the bands in writing, brief the flyer artist and write the words for the ticket page.',
    stop: 'Nothing is posted until the artwork is approved and every name on it is spelled as the band spells it.',
    evidence: 'Band confirmations and the approved flyer.',
    effects: 'The ticket page can be prepared.',
    fields: [
      field('confirmedBands', 'Confirmed bands', 'confirmed'),
      field('flyerArtist', 'Flyer artist *', 'text'),
      field('artworkUrl', 'Link to the artwork', 'url'),
      field('concept', 'Artwork brief *', 'textarea', 'What the flyer must say and how it should feel.'),
      field('ticketCopy', 'Ticket page copy *', 'textarea', 'Two or three sentences that a stranger would understand.'),
      field('namesChecked', 'Every band has checked its name and billing *', 'checkbox'),
    ],
  },
  {
    id: 'promo',
    title: 'Promotion',
    intro: 'Put the ticket page up, agree on one announcement day, and give every band what it needs to post.',
    stop: 'Everybody announces on the same day, with the same link.',
    evidence: 'The ticket page and the message sent to the bands.',
    effects: 'The show can be announced.',
    fields: [
      field('ticketUrl', 'Ticket link *', 'url'),
      field('announceDate', 'Announcement day *', 'date'),
      field('assetFolder', 'Shared folder for the bands', 'url'),
      field('caption', 'Announcement caption *'),
      field('bandsHaveAssets', 'Every band has the flyer, the link and the announcement day *', 'checkbox'),
    ],
  },
  {
    id: 'structure',
    title: 'Schedule and plan',
    intro: 'Lay out the night from load-in to curfew, and plan who posts what until the show.',
    stop: 'The last set ends before the venue’s curfew, with time to spare.',
    evidence: 'The run of show and the posting schedule.',
    effects: 'Set times can be shared with the bands.',
    fields: [
      field('runOfShow', 'Run of show *', 'schedule'),
      field('postingSchedule', 'Posting schedule *', 'posts', 'One row for each post, story or flyer run.'),
      field('backline', 'Backline and shared gear'),
    ],
  },
  {
    id: 'public',
    title: 'Public campaign',
    intro: 'Keep to the posting schedule, get flyers on walls, and watch how tickets move.',
    stop: 'If sales are slow, tell K.X now and not in show week.',
    evidence: 'Links to the posts and a count of tickets sold.',
    effects: 'The campaign continues as planned.',
    fields: [
      field('ticketsSold', 'Tickets sold so far *', 'number'),
      choice('pace', 'How it is going *', { ahead: 'Ahead of plan', steady: 'On plan', slow: 'Slow, needs help' }),
      field('campaign', 'What has gone out *'),
      field('flyering', 'Where flyers hang'),
      field('bandsPosted', 'Every band has posted at least once *', 'checkbox'),
    ],
  },
  {
    id: 'content',
    title: 'Content and production',
    intro: 'Settle who takes pictures, where they go afterwards, and what the stage needs.',
    stop: 'No photographer works without knowing where to deliver and how they are credited.',
    evidence: 'Accepted coverage and the bands’ stage plots.',
    effects: 'Crew can be confirmed.',
    fields: [
      field('coveragePlan', 'Photo and video plan *'),
      field('photoDestination', 'Where media is delivered *', 'text'),
      field('soundcheck', 'First soundcheck', 'time'),
      field('techNeeds', 'Sound, light and stage needs *'),
    ],
  },
  {
    id: 'final',
    title: 'Final details',
    intro: 'Name everybody who works the night, and send the bands their arrival details.',
    stop: 'Every role has a name, and every band knows when and where to arrive.',
    evidence: 'The crew list and the message sent to the bands.',
    effects: 'K.X prepares the day-of packet.',
    fields: [
      field('staffNames', 'Crew and responsibilities *'),
      field('loadIn', 'Load-in *'),
      field('parking', 'Parking *'),
      field('vendorList', 'Vendors'),
      field('bandsBriefed', 'Every band has its set time and arrival details *', 'checkbox'),
    ],
  },
  {
    id: 'showweek',
    title: 'Show week',
    intro: 'Make the last push, collect the guest names, and read the day-of packet.',
    stop: 'The guestlist closes before the show. Names that come later buy a ticket.',
    evidence: 'The final posts and the guestlist.',
    effects: 'The show is ready for doors.',
    fields: [
      field('guestlist', 'Guestlist', 'guests'),
      field('dayNotes', 'Show-day notes *'),
      field('packet', 'K.X day-of packet', 'textarea', 'Written by K.X.'),
      field('finalPush', 'The final reminder has gone out *', 'checkbox'),
    ],
  },
  {
    id: 'postshow',
    title: 'Post-show recap',
    intro: 'Thank everybody, hand over the pictures, and write down what the next promoter should know.',
    stop: 'The show is finished when the bands are thanked and the media is delivered.',
    evidence: 'The delivered media and the recap.',
    effects: 'The guide is complete.',
    fields: [
      field('attendance', 'Attendance *', 'number'),
      field('mediaUrl', 'Link to the delivered media', 'url'),
      field('wentWell', 'What went well *'),
      field('nextTime', 'What to change next time *'),
      field('thanked', 'Bands, crew and venue have been thanked *', 'checkbox'),
    ],
  },
];

/** The parts of a phase's report, with their labels. */
export const reportLabels = {
  summary: 'Phase report',
  links: 'Proof links',
  blocker: 'Recorded blocker',
  evidenceTaskIds: 'Supporting assignments',
} as const;
