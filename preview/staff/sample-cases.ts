/** Private cases of the sample scene: one for every state and route, and more urgent ones than the overview lists. */
import { readFileSync } from 'node:fs';
import type { CaseCategory } from '../../site/records/case-records.ts';
import { creditedTo, samplePicture } from '../posts/sample-media.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { type CaseEvidence, markSeen, openCase, type StoredCase } from './cases.ts';

/**
 * The position counts: `seed` takes the age of a case from it and also whether somebody has it
 * already.
 */
const urgent: [sender: string, category: CaseCategory, subject: string, body: string][] = [
  ['ada.birch', 'safety', 'Blocked fire exit at Corner Cellar', 'Amp cases stood in front of the back door all night.'],
  [
    'bo.costa',
    'access',
    'The elevator at Union Hall 9 is out',
    'I use a wheelchair and have a ticket. Is there another way in?',
  ],
  [
    'cleo.dunn',
    'image_removal',
    'Please take my face out of a photo',
    'I am in the front row, and I was off sick that day.',
  ],
  [
    'dario.engel',
    'information',
    'Two different door times for one show',
    'The flyer says seven, the listing says eight.',
  ],
  ['elif.flores', 'tip', 'Somebody sells tickets to a free show', 'Ten dollars each, outside the record shop.'],
  ['finn.gale', 'information', 'Left my inhaler at the merch table', 'Blue, with a Kite Hospital sticker on it.'],
  ['greta.haas', 'access', 'Will there be strobes on Saturday?', 'I need to know before I buy a ticket.'],
  ['hugo.ito', 'tip', 'The last bus now leaves at 11:10', 'Half the room will be stranded after the late shows.'],
  ['isla.joss', 'information', 'The ticket link leads to last year', 'It opens a show that is long over.'],
  ['jonah.kerr', 'ambassador', 'My guest is not on the list', 'I reserved for two and the list has one.'],
  ['kaya.lund', 'complaint', 'Turned away with a valid ticket', 'The door said the room was full. It was not.'],
  [
    'leo.moss',
    'information',
    'A house address is on a public flyer',
    'The people who live there did not agree to that.',
  ],
];

/**
 * `seed` goes by position here too: the sixth, the lost shoe, ends as closed and the others as
 * resolved.
 */
const answered: [subject: string, body: string, answer: string][] = [
  ['Earplugs at the door', 'Could there be a jar of them?', 'There is a jar now. Thank u.'],
  ['A matinee now and then', 'Some of us open a bakery at five.', 'Passed on to the promoters.'],
  ['Water without a wait', 'The bar is three deep by nine.', 'Corner Cellar put a jug by the stairs.'],
  ['Set times on the wall', 'A sheet of paper would do.', 'The show leads will tape one up.'],
  ['Bike parking', 'Where do people lock up at Union Hall 9?', 'There is a rack in the alley.'],
  ['Lost: one shoe', 'Left, green, years ago.', 'We looked. We are sorry.'],
  ['Zine table', 'Is there room for one?', 'Yes. Ask at the door before seven.'],
];

/**
 * Builds a PDF of one page by hand. `words` stands between parentheses in the page's code, so it
 * must have no backslash or unpaired parenthesis. It must also be plain ASCII, because lengths and
 * offsets are counted in characters but have to be right in bytes.
 */
const pdfOf = (words: string): Uint8Array => {
  const page = `BT /F1 16 Tf 40 120 Td (${words}) Tj ET`;
  // An object's number is its place in this list, starting at 1, and the references such as `2 0
  // R` depend on it. Another object would also change the two fixed counts of 5 at the end, which
  // include the free entry 0.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 420 200]/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>>>',
    `<</Length ${page.length}>>\nstream\n${page}\nendstream`,
  ];
  let file = '%PDF-1.4\n';
  let places = '';
  for (const [at, object] of objects.entries()) {
    // Noted before the object is appended, since the entry must say where the object begins. The
    // first is at 9, the length of the header. The space before the line break belongs there: an
    // entry has to be exactly 20 bytes.
    places += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${at + 1} 0 obj\n${object}\nendobj\n`;
  }
  // `file` does not include the table yet, so its length is the offset at which `xref` begins.
  return Buffer.from(
    `${file}xref\n0 5\n0000000000 65535 f \n${places}trailer\n<</Size 5/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF\n`,
  );
};

/**
 * Read when the module is loaded, and relative to the module, so the working directory does not
 * matter. A missing picture fails the import and not just `seed`.
 */
const wristband = readFileSync(new URL('../../preview/art/wristband.webp', import.meta.url));

const files: CaseEvidence[] = [
  {
    id: 'ticket',
    name: 'ticket.pdf',
    mime: 'application/pdf',
    bytes: pdfOf('Admit one. No readmission.'),
    audience: 'member',
  },
  { id: 'wristband', name: 'wristband.webp', mime: 'image/webp', bytes: wristband, audience: 'member' },
];

/**
 * The show and the people named below have to be in the town already. Marking cases as seen comes
 * last, because it goes through all that were opened.
 */
export const seed = (town: Town): void => {
  const ago = (hours: number) => town.clock.stamp(-hours * hour);
  // Raised before use, so the first case is `c101`. The ids follow the order of the calls, and a
  // case put in between renumbers those after it.
  let number = 100;
  // `more` is spread last and can replace any of the fields before it.
  const sample = (
    sender: string,
    hours: number,
    category: CaseCategory,
    subject: string,
    body: string,
    more: Partial<StoredCase> = {},
  ) =>
    openCase(town, {
      id: `c${++number}`,
      account: sampleId(sender),
      received: ago(hours),
      category,
      subject,
      body,
      ...more,
    });
  const harriet = sampleId('harriet');

  const talk = sample(
    'juno.park',
    52,
    'suggestion',
    'A quiet corner at loud shows',
    'Could one room have a place to sit where it is not so loud?\nI know three people who would come more often.',
    {
      state: 'waiting_member',
      owner: harriet,
      version: 3,
      staffChanges: 1,
      contact: 'juno.park@example.org',
      notes: [{ at: ago(27), body: 'Ines says the back room of Corner Cellar is free on most nights.' }],
      history: [
        { action: 'note', at: ago(27), actor: harriet, reason: 'Asked the venue.' },
        { action: 'reply', at: ago(26), actor: harriet, reason: 'We need to know which nights.' },
      ],
    },
  );
  // The answer itself, with the same hour as the `reply` in the history above. Change the two
  // together.
  talk.messages.push({
    side: 'staff',
    at: ago(26),
    body: 'We like this. Corner Cellar has a back room we could open.\nWhich nights would your friends come?',
  });

  // If this show were not there, nothing would fail: the subject would read `Attendance:
  // undefined` and the correction would name no event.
  const show = town.shows.get('last-warm-night');
  sample(
    'juno.park',
    44,
    'attendance',
    `Attendance: ${show?.title}`,
    'I was there, but my phone was dead at the door. Ticket and wristband are attached.',
    {
      files: [...files],
      routing: [{ href: '#/event/last-warm-night', label: 'Open the show' }],
      correction: {
        kind: 'attendance',
        eventId: show?.id,
        eventTitle: show?.title,
        submitted: ago(44),
        original: { verified: false },
        proposed: { verified: true },
      },
    },
  );

  // The credits as they are on the photo. The proposal below changes only the band, so the venue
  // is the same in both.
  const pictured = { bandId: 'paper-lanterns', venueId: 'corner-cellar' };
  // Made before the case, which refers to the photo by its id in three places.
  const photo = samplePicture(town, {
    id: 'photo-miscredited',
    account: sampleId('mara.voss'),
    shot: 'hands',
    alt: 'A hand on the neck of a bass',
    ...creditedTo(town, 'mara.voss', pictured),
  });
  sample(
    'marisol',
    38,
    'attribution',
    'That is my hand, and not my band',
    'The photo says Paper Lanterns. It is Velvet Hinge.',
    {
      photo: photo.id,
      proposedCredits: creditedTo(town, 'mara.voss', { ...pictured, bandId: 'velvet-hinge' }).credits,
      submittedReference: photo.id,
      routing: [{ href: `#/photo/${photo.id}`, label: 'Open the photo', image: true }],
    },
  );

  // The mail went to the contact address 9 hours ago, 11 hours after the case came in, and whether
  // it arrived is not known.
  sample('juno.park', 20, 'tip', 'A new room above the bike shop', 'They have had two shows there already.', {
    state: 'waiting_staff',
    owner: harriet,
    contact: 'juno@post.invalid',
    emails: [{ at: ago(9), state: 'uncertain', to: 'juno@post.invalid' }],
  });
  // Emil answers cases and does nothing else on the staff, so this one gives him work of his own.
  sample('juno.park', 12, 'information', 'Is the yard show rain or shine?', 'Asking for my boots.', {
    state: 'assigned',
    owner: sampleId('emil.s'),
  });

  for (const [at, [subject, body, text]] of answered.entries()) {
    // A week and two hours apart: the first came in 200 hours ago and the seventh 1220. Each was
    // answered 20 hours after it came, so the first has its outcome at 180.
    const hours = 200 + at * 170;
    sample('juno.park', hours, 'suggestion', subject, body, {
      state: at === 5 ? 'closed' : 'resolved',
      outcome: { decision: 'answered', at: ago(hours - 20), text },
    });
  }
  // Twelve cases, from 34 hours ago to 2.1. A thirteenth would be dated 0.8 hours in the future,
  // so a longer list needs a smaller step. Harriet has the second, sixth and tenth; the others
  // keep the state that `openCase` gives them.
  for (const [at, [sender, category, subject, body]] of urgent.entries())
    sample(sender, 34 - at * 2.9, category, subject, body, {
      priority: 'urgent',
      ...(at % 4 === 1 && { state: 'assigned', owner: harriet }),
    });
  // The same words from four people, 8, 6, 4 and 2 hours ago, as four separate cases.
  for (const [at, sender] of ['mina.nash', 'nico.abara', 'orla.birch', 'pax.costa'].entries())
    sample(
      sender,
      8 - at * 2,
      'suggestion',
      'More shows south of the river',
      'There has not been one since the summer.',
    );
  // Sol has read every case that has an owner.
  for (const held of town.cases.values()) if (held.owner) markSeen(held, sampleId('sol'));
};
