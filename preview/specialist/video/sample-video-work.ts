/** A video project at every stage. The published ones belong to videos that K.X TV already shows. */
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { createProject } from './making.ts';
import { type Project, projectFor } from './projects.ts';
import { takeVideoStep } from './routes.ts';

const link = (name: string): string => `https://www.dropbox.com/s/sample/${name}.mp4`;
/**
 * Numbers the file after the versions already there, so the first cut is `v1` and the second `v2`.
 * It uses every source of the project, so the source step must come earlier on the road.
 */
const cut = ({ id, sources, versions }: Project, note: string): Sent => ({
  action: 'version',
  url: link(`${id}-v${versions.length + 1}`),
  credit: 'Edit: Dev Prasad',
  note,
  sourceIds: sources.map((one) => one.id),
  authorized: true,
  publicAllowed: true,
});
/**
 * Looks up the newest version when the step is taken, not when the road is written. The review
 * asking for changes thus falls on the first cut, and the approval on the second.
 */
const onNewest = ({ versions }: Project, sent: Sent): Sent => ({
  versionId: versions.at(-1)?.id,
  versionRevision: 1,
  ...sent,
});

/** The steps of every project, in order. Each sample takes the first few. */
const road: [username: string, sent: (project: Project) => Sent][] = [
  ['kit.a', () => ({ action: 'reply', role: 'capture', response: 'accept' })],
  ['dev.p', () => ({ action: 'reply', role: 'edit', response: 'accept' })],
  [
    'kit.a',
    ({ id, title }) => ({
      action: 'source',
      title: `${title}: both cameras and the desk mix`,
      url: link(id),
      credit: 'Kit Amadi',
      uses: ['edit', 'public_video', 'promo_clips'],
      authorized: true,
    }),
  ],
  ['dev.p', (project) => cut(project, `A first cut of “${project.title}”, with no color yet.`)],
  ['ines.k', (project) => onNewest(project, { action: 'feedback', seconds: 92, message: 'Stay on the drummer here.' })],
  [
    'ines.k',
    (project) =>
      onNewest(project, { action: 'review', decision: 'changes', review: 'Nearly. A shorter start, please.' }),
  ],
  ['dev.p', (project) => cut(project, `“${project.title}” with a shorter start and more drummer.`)],
  ['ines.k', (project) => onNewest(project, { action: 'review', decision: 'approve', review: 'That is the one.' })],
  [
    'ines.k',
    (project) =>
      onNewest(project, {
        action: 'rights',
        state: 'cleared',
        participants: 'Everybody on stage signed at the soundcheck.',
        note: 'The forms are in the show’s folder.',
      }),
  ],
];

/**
 * `steps` counts from the start of `road`: 9 ends with the clearance, 8 with an approval whose
 * rights are pending, 7 with a second cut waiting for review, 3 with a source but no cut, and 0
 * with bare offers. `days` places the capture before or after today. An entry without a title
 * takes it from the stored video.
 */
const samples: [id: string, type: string, steps: number, days: number, title?: string, show?: string][] = [
  ['break-room-session', 'live_set', 9, -32],
  ['gravel-psalm-in-the-yard', 'interview', 9, -9],
  ['rust-carnival-trailer', 'short_form', 9, -8],
  ['exit-sign-teaser', 'short_form', 9, -6],
  ['last-warm-night-live', 'live_set', 8, -6, 'The last song of the last warm night', 'last-warm-night'],
  ['coat-check-recap', 'recap', 7, -1, 'Coat Check Blues in three minutes', 'coat-check-blues'],
  ['low-tide-live', 'live_set', 3, 0, 'Low Tide Signal, the whole set', 'low-tide-signal'],
  ['velvet-hinge-at-home', 'interview', 0, 12, 'Velvet Hinge at home'],
];

/**
 * Needs the sample accounts, shows and videos in the town already, since it looks all of them up
 * by id.
 */
export const seed = (town: Town): void => {
  const as = (username: string) => town.accounts.get(sampleId(username)) as Account;
  const [captureId, editId, reviewerId, publishId] = ['kit.a', 'dev.p', 'ines.k', 'ida.g'].map(sampleId);
  for (const [id, type, steps, days, title, eventId = ''] of samples) {
    const known = town.videos.get(id);
    // A stored video's own show and artists come first. Otherwise the artists are those of the
    // show named in the sample, and without a show the fixed list applies.
    const sent = {
      type,
      title: title ?? known?.release?.title,
      eventId: known?.eventId ?? eventId,
      artistIds: known?.artistIds ?? town.shows.get(eventId)?.artistIds ?? ['velvet-hinge'],
      captureId,
      editId,
      reviewerId,
      publishId,
      contactId: reviewerId,
      captureDate: town.clock.day(days),
      start: '19:00',
      end: '22:30',
      due: town.clock.day(days + 7),
      formats: '16:9, and a 9:16 crop',
      duration: 'Three to five minutes',
      equipment: 'Two cameras and the tripod from the gear room.',
      audio: 'The desk mix and one room microphone.',
      instructions: 'One camera stays wide.\nNo close shots of the crowd without asking.',
      capturePay: '$120 flat, and supper.',
      editPay: '$150 flat, two rounds of changes.',
    };
    // `sent` is built outside this call, so its dates count from the present clock and not from
    // the time two hours back.
    earlier(town, town.clock.now() - 2 * hour, () => {
      createProject(town, as('ines.k'), sent, id);
      for (const [username, step] of road.slice(0, steps)) {
        // Fetched anew for each step, because rights and revision change on the way: `dev.p` may
        // send a cut only once the edit is accepted.
        const at = projectFor(town, as(username), id);
        // Samples pass the same checks of right and revision as a request. A step moved out of
        // order on the road is refused, and seeding fails with it.
        takeVideoStep(at, { ...step(at.project), revision: at.video.revision });
      }
    });
    // Puts back the row that stood here before the steps, so a video already shown keeps its
    // release and publication.
    if (known) town.videos.set(id, known);
  }
};
