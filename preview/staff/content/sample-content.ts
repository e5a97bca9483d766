/** A week of work at the Content Desk: something in every state. */
import type {
  ContentChange,
  ContentFields,
  ContentIntent,
  StoryFields,
} from '../../../site/records/content-records.ts';
import { blankStoryFacts } from '../../posts/stories.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { fileKey } from './desk-files.ts';
import { openItem } from './drafts.ts';
import { planChange } from './workflow.ts';

/**
 * Puts a town's desk records into different states by planning each change with planChange and
 * applying it at once, as one account. Without that account nothing is written. The usual checks
 * apply, so each set of fields must be good enough for its intent, and a refusal ends the run.
 * Later steps can depend on earlier ones, through the id that each applied change returns.
 */
export const seed = (town: Town): void => {
  const ida = town.accounts.get(sampleId('ida.g'));
  if (!ida) return;
  const work = (
    at: string,
    intent: ContentIntent,
    reason: string,
    entry: ContentFields = {},
    more?: Partial<ContentChange>,
  ) => {
    // 'shows/fridge-royalties' splits into a section and an id, while 'shows' alone gets the id
    // 'new', so planChange makes an id from the record's name.
    const [section = '', id = 'new'] = at.split('/');
    const sent = { intent, reason, entry, creditConsent: true, ...more };
    return planChange(town, openItem(town, section, id), ida, sent).apply();
  };
  // storyShelf refuses to publish or schedule without curatorCredit and criteria, so both are
  // filled in here; facts is spread last and can replace them.
  const story = (title: string, body: string, facts: Partial<StoryFields['editorial']>): StoryFields => ({
    title,
    body,
    credit: 'Words by Ida G.',
    editorial: {
      ...blankStoryFacts,
      curatorCredit: 'Ida G. and the Tuesday table',
      criteria: 'Small rooms, cheap doors, and a band that we could not stop talking about.',
      ...facts,
    },
  });

  work('shows/fridge-royalties', 'review', 'The band sent a better line.', { subtitle: 'with a very cold opener' });
  work('shows', 'save', 'Penciled in; the venue has not answered.', {
    title: 'Thaw Party',
    date: town.clock.day(82),
    venueId: 'greenhouse-3',
    artistIds: ['sunday-static', 'gutter-almanac'],
  });
  work('venues/ferry-office', 'save', 'They have a website now.', { website: 'https://ferry-office.example/' });
  work('achievements', 'review', 'For the people who never stay in one room.', {
    name: 'Room Collector',
    description: 'Confirmed at eight different venues.',
    criteria: { kind: 'venues', threshold: 8, eventId: '', contribution: 'community' },
    automatic: true,
  });

  const [heroId = ''] = town.sitePhotos;
  work(
    'editorial',
    'publish',
    'Read by two of us.',
    story(
      'Three nights worth the last bus',
      'Every month somebody asks which shows are worth the long walk home. These are.\n\nGo early, stand near the front, and buy the tape even if you own nothing that plays it.',
      {
        heroId,
        heroAlt: 'A band in front of a wall of light',
        eventIds: ['exit-sign', 'cumbia-on-the-pier', 'seven-eight'],
        links: [{ label: 'Night bus times', url: 'https://transit.morvane.example/night' }],
      },
    ),
  );
  const later = { publishAt: town.clock.stamp(9 * 24 * hour) };
  const interview = story('Owl Tax, at their own speed', 'We asked four questions. It took the whole afternoon.', {
    kind: 'interview',
  });
  work('editorial', 'schedule', 'The band has approved the quotes.', interview, later);
  const picks = story('Basements of the year', 'Low ceilings, high standards: the rooms under other rooms.', {});
  // The steps of planChange do not set scheduleFailure, so the draft is saved first and the mark
  // is put on its stored file. The next change to this record would clear the mark in keepFile.
  const stopped = town.deskFiles.get(
    fileKey('editorial', work('editorial', 'save', 'For the end of the year.', picks)),
  );
  if (stopped) stopped.scheduleFailure = 'Whoever scheduled it no longer has content access.';
  // Archiving refuses a record that is not public, so this one is published first and its id is
  // kept for the next line.
  const old = work('editorial', 'publish', 'Summer picks.', story('Roofs and piers', 'Bring a sweater anyway.', {}));
  work(`editorial/${old}`, 'archive', 'Summer is over.');
};
