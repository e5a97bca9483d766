/** Velvet Hinge has everything that a band can have; First Practice has nothing yet. */
import { path } from '../../site/kit/answers.ts';
import type { AdvanceRequest, BandInquiry, PressPhoto, TourDate } from '../../site/records/band-records.ts';
import { tell } from '../posts/notices.ts';
import { samplePicture } from '../posts/sample-media.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { advanceHref, teamIds } from './advances.ts';
import { keepDocument, shareDocument } from './band-workspace.ts';
import { changeDetails } from './kits.ts';

/**
 * The seed adds records for this id but does not put the band itself into town.bands, unlike the
 * one that it creates at the end.
 */
const band = 'velvet-hinge';
/**
 * Offsets for clock.stamp are in the unit of hour, so they are multiples of this. clock.day takes
 * a plain number of days instead.
 */
const day = 24 * hour;

/** One page of plain lines, as a PDF. */
const sheet = (lines: string[]): Buffer => {
  // The quote operator moves down by the leading of 22 before it shows a string, so the first line
  // stands at 718, not 740, and the fifth at 630. The lines go in unescaped: they must not contain
  // a backslash or an unpaired parenthesis.
  const drawn = `BT /F1 14 Tf 22 TL 72 740 Td ${lines.map((line) => `(${line}) '`).join(' ')} ET`;
  // The position in this list is the object number: the first entry is object 1. References such
  // as "4 0 R" depend on that order, so a new object belongs at the end, and the counts in the
  // trailer must grow with it.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>>>',
    `<</Length ${drawn.length}>>\nstream\n${drawn}\nendstream`,
  ];
  // Offsets in a PDF count bytes, while length counts characters. The two agree as long as the
  // text is plain ASCII, so the lines must be too. The header has 9 characters, which makes 9 the
  // offset of object 1.
  let file = '%PDF-1.4\n';
  let places = '';
  for (const [index, object] of objects.entries()) {
    // The offset has to be noted before the object is appended. An entry of the table must be
    // exactly 20 bytes long, which is why there is a space before the line break.
    places += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  // At this point file holds what comes before the table, so its length is where "xref" starts.
  // The size of 5 is the four objects and the free entry 0.
  return Buffer.from(
    `${file}xref\n0 5\n0000000000 65535 f \n${places}trailer\n<</Size 5/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF\n`,
  );
};

// biome-ignore format: a table
const tour: [title: string, days: number | undefined, time: string, location: string, venue: string, zone?: string][] = [
  ['Dark Wave Ferry Night', 33, '21:00', 'Port Ellery', 'Slip Nine'],
  ['Hinge at the Grain Exchange', 47, '20:00', 'Omaha, NE', 'The Grain Exchange', 'America/Chicago'],
  ['Basement of the Year Awards', 49, '', 'Duluth, MN', '', 'Central'],
  ['Somebody’s Wedding, Second Half', -140, '22:00', 'Boise, ID', 'A barn', 'America/Boise'],
  ['The Very First One', undefined, '', 'Cass’s garage', ''],
];

// biome-ignore format: a table
const inquiries: [from: string, BandInquiry['purpose'], BandInquiry['status'], message: string, reply?: string][] = [
  ['theo.l', 'management', 'closed', 'Do you need somebody to drive the van? I have a license and no opinions.', 'The van is a bicycle. But thank you.'],
  ['nadia.p', 'booking', 'declined', 'A 7 AM set for the opening of our bakery. We pay in bread.', 'We love bread, but Jude is not a person before noon.'],
  ['mara.voss', 'press', 'replied', 'I am making a zine about bass players’ hands. May I borrow two?', 'Yes. Come to the cellar on Sunday, before the soundcheck.'],
  ['ruth.n', 'booking', 'reviewing', 'The library wants one loud night between the stacks.\nForty minutes, two other acts, door split.'],
  ['rafa.d', 'booking', 'new', 'Would you close our spring thing? There will be a tent, probably.'],
];

// biome-ignore format: a table
const asked: [title: string, AdvanceRequest['status'], due: number | undefined, instructions: string, response?: string][] = [
  ['Announcement photo', 'accepted', undefined, 'One landscape photo that we may crop, with its credit.', 'Use the first one in our press kit.'],
  ['Backline', 'submitted', 9, 'What do you bring, and what do you want to share?', 'Own bass amp and breakables. Happy to share the kit.'],
  ['Stage plot', 'changes_requested', 6, 'Upload it and share it with Exit Sign.\nWhich side does the second amp stand on?', 'It is uploaded and shared.'],
  ['Input list', 'draft', 12, 'The desk has sixteen channels.\nThree of them work very well.'],
];

const dress = (town: Town): void => {
  const { clock } = town;
  // The default zone applies where a row has no sixth value, as in the first one. A zone that is
  // given goes through as it is, even the word "Central".
  const tourDates = tour.map(([title, days, time, location, venue, timeZone = 'America/Los_Angeles'], at): TourDate => {
    // A row without a venue gets an empty url, because && then returns the empty venue itself.
    const url = venue && `https://tickets.example/hinge/${at}`;
    // The comparison with undefined keeps 0 usable as a number of days; a missing number gives an
    // empty date. Negative numbers give past dates.
    const date = days === undefined ? '' : clock.day(days);
    return { id: `tour-${at}`, title, date, time, timeZone, location, venue, url, source: 'artist' };
  });
  // The position decides the differences: the first photo has its own credit and a link, the first
  // two have confirmed rights, and the third needs permission.
  const pressPhotos = (['stage', 'singer', 'drummer'] as const).map((shot, at): PressPhoto => {
    const id = `hinge-press-${at}`;
    const credit = at ? 'Cass’s cousin' : 'Lino Park';
    samplePicture(town, {
      id,
      account: sampleId('cass.t'),
      shot,
      creatorName: credit,
      caption: 'Press photo for Velvet Hinge',
    });
    // showsMedia in shared-drafts.ts lets the editors of a draft see a picture if its id is in
    // this set as well as in the draft.
    town.pageUploads.add(id);
    const usage = at < 2 ? 'press_with_credit' : 'permission_required';
    return { id, credit, creditUrl: at ? '' : 'https://lino-park.example/', usage, rightsConfirmed: at < 2 };
  });
  // The old kit is spread first, so its other fields survive and the ones listed here win. Without
  // an old kit the spread adds nothing. The feature started three days ago and runs for eleven
  // more.
  town.bandKits.set(band, {
    ...town.bandKits.get(band),
    tourDates,
    pressPhotos,
    bookingAvailability: 'limited',
    bookingNotes: 'Weekends and anywhere a train goes.',
    featureTitle: 'Pre-order “Door Left Open” on seven inches of gray vinyl',
    featureUrl: 'https://velvet-hinge.example/door-left-open',
    featureStart: clock.stamp(-3 * day),
    featureEnd: clock.stamp(11 * day),
  });
  changeDetails(town, band, {
    history:
      'Began as a way to use a bass amp that was **too heavy to give back**. Two years and one drummer later it is still in the same cellar.',
    pastMembers: 'Ola Brandt, guitar (the first winter)\nA drum machine called Susan',
    historyVisible: true,
    contacts: { booking: '', press: sampleId('cass.t'), management: '' },
  });
  // The picture is stored under the id that the look below names as its banner.
  samplePicture(town, { id: 'kite-banner', account: sampleId('cass.t'), shot: 'crowd', width: 1600, height: 700 });
  town.pageLooks.set('artist:kite-hospital', {
    accent: 'ice',
    background: 'grain',
    font: 'editorial',
    banner: 'kite-banner',
  });
  town.pageLooks.set('artist:marrow', { accent: 'gold', background: 'spotlight' });
};

const work = (town: Town): void => {
  // The runs of spaces place the words on the stage. They line up because the sheet is set in
  // Courier, where characters have equal widths.
  const plot = [
    'VELVET HINGE / STAGE PLOT',
    '',
    '          [drums]',
    '[bass amp]          [guitar amp]',
    '   mic 1              mic 2',
  ];
  // The document is stored first and then shared under the same key. This matches the "Stage plot"
  // request, whose response says that it is uploaded and shared.
  keepDocument(town, band, 'stage-plot', 'velvet-hinge-stage-plot.pdf', sheet(plot), sampleId('marisol'));
  shareDocument(town, band, 'stage-plot', ['exit-sign']);
  for (const [at, [from, purpose, status, message, reply = '']] of inquiries.entries()) {
    const id = `hinge-inquiry-${at}`;
    const isShow = purpose === 'booking';
    // A date and a city go with booking inquiries alone. The dates spread out by position: 54, 82
    // and 96 days ahead for the rows at 1, 3 and 4.
    const place = isShow
      ? { date: town.clock.day(40 + at * 14), city: 'Morvane', venue: 'Venue not decided' }
      : { date: '', city: '', venue: '' };
    town.bandInquiries.set(id, {
      id,
      account: sampleId(from),
      band,
      purpose,
      status,
      message,
      reply,
      revision: 1,
      ...place,
    });
  }
  for (const [at, [title, status, due, instructions, response = '']] of asked.entries()) {
    const id = `hinge-advance-${at}`;
    const about = { id, artistId: band, show: 'exit-sign', askedBy: sampleId('ines.k'), revision: 1 };
    // Without a number of days the spread adds nothing, so the record has no due key at all,
    // rather than one that holds undefined.
    town.advances.set(id, {
      ...about,
      title,
      status,
      instructions,
      response,
      ...(due && { due: town.clock.day(due) }),
    });
    // One row has this status. Its notification goes to each account of the team, and the link
    // carries the id of the request, here hinge-advance-2.
    if (status === 'changes_requested')
      for (const account of teamIds(town, band))
        tell(town, {
          account,
          kind: 'work',
          show: 'exit-sign',
          text: `Exit Sign: “${title}” needs a correction`,
          href: advanceHref(band, 'exit-sign') + path`?request=${id}`,
          at: town.clock.now() - 20 * hour,
          inAppOnly: true,
        });
  }
  // The show may be missing from the town, and then no schedule is set.
  const late = town.shows.get('same-amp-new-year');
  // The offset of 1 puts the times on the day after the show's date, as the set starts past
  // midnight.
  const set = { artistId: band, time: '00:15', end: '01:00', dayOffset: 1 };
  if (late) late.publicSchedule = { approvedAt: town.clock.stamp(-day), items: [set] };
};

export const seed = (town: Town): void => {
  // The lineups of the last ten weeks are not confirmed yet, except for the show that is settled.
  for (const { id, date, artistIds, occurrence } of town.shows.values())
    if (occurrence?.state === 'completed' && (date < town.clock.day(-70) || id === 'last-warm-night'))
      town.performances.set(id, { artistIds, revision: 1 });
  dress(town);
  work(town);
  // town.bands is keyed by this bare id, but town.arrivals by page, which has the kind in front.
  const id = 'first-practice';
  town.bands.set(id, { id, name: 'First Practice', hometown: '', genres: [], local: true, bio: '', links: [] });
  // The page is not announced as new.
  town.arrivals.set(`artist:${id}`, undefined);
};
