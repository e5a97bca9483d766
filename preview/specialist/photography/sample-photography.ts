/** Photo assignments at every stage, and a library with and without gallery permission. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { Account } from '../../account/people.ts';
import { creditedTo, samplePicture, shots } from '../../posts/sample-media.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { showNamed } from '../desk-facts.ts';
import { assignmentFor } from './assignments.ts';
import { type Batch, moveBatch, submitBatch } from './batches.ts';
import { preferencesOf, savePreferences } from './preferences.ts';
import { takeStep } from './steps.ts';

/**
 * Builds the samples through the same functions that the routes use, so each step has to be
 * allowed at that moment. Accounts, shows and the assignments named below must already be in the
 * town. The tests rely on the stages that this leaves behind.
 */
export const seed = (town: Town): void => {
  // The cast only silences the compiler. A missing account would surface later, at the first step
  // that uses it.
  const [mara, ines, rafa] = ['mara.voss', 'ines.k', 'rafa.d'].map((name) => town.accounts.get(sampleId(name))) as [
    Account,
    Account,
    Account,
  ];
  // Reads both revisions at the moment of the step, so steps can follow each other without going
  // stale.
  const step = (account: Account, id: string, action: string, more: Sent = {}) => {
    const assignment = assignmentFor(town, account, id);
    const revisions = { revision: assignment.revision, briefRevision: assignment.file.briefRevision };
    takeStep(showAtWork(town, account, assignment.show, 'view'), assignment, { action, ...revisions, ...more });
  };
  // Amends an assignment that exists already, named after its show, as in rust-carnival-photo. The
  // photos are due five days after the night.
  const brief = (lead: Account, showId: string, shootStart: string, shootEnd: string, dollars: string) =>
    step(lead, `${showId}-photo`, 'amend', {
      terms: {
        shootStart,
        shootEnd,
        due: dayAfter(showNamed(town, showId).date, 5),
        payoutBasis: 'flat',
        expectedPayout: dollars,
        area: 'The pit and the side of the stage',
        restrictions: 'First three songs from the pit. No flash. Nobody is photographed in the quiet room.',
        brief:
          'Every band, the room when it is full, and the people who make the night happen.\nAsk before close portraits.',
        deliverables: 'Twenty edited pictures, JPEG, 3000 px on the long side.',
        compensation: 'Supper with the crew.',
        uses: 'The show’s gallery and one recap post.',
        credit: 'Photo: Mara Voss',
        contactId: lead.id,
      },
    });
  const night = showNamed(town, 'coat-check-blues');
  const photos = shots.map(([shot, alt, caption], turn) => {
    // Goes round the bands of the night: with three bands, the fourth photo is credited to the
    // first band again. A night without bands or venue gives empty ids.
    const pictured = { bandId: night.artistIds[turn % night.artistIds.length] ?? '', venueId: night.venueId ?? '' };
    // Ids count from 1 while `turn` counts from 0, so delivery-1 to delivery-4 may go in the
    // gallery and the later ones may not.
    return samplePicture(town, {
      id: `delivery-${turn + 1}`,
      account: mara.id,
      shot,
      alt,
      caption,
      at: town.clock.now() - 400 * 24 * hour,
      ...creditedTo(town, 'mara.voss', pictured),
      permittedUses: turn < 4 ? ['event_gallery'] : [],
      ...(turn === 5 && { rightsAttestation: '' }),
    }).id;
  });
  // A Map keeps the order of insertion, so the last value is the batch submitted last. The cast
  // holds only once there is one.
  const newest = () => [...town.photoBatches.values()].at(-1) as Batch;
  // The fixed revision fits only a batch that has not changed since it was submitted, so each
  // batch can be decided here once.
  const decide = (action: string, review: string) =>
    moveBatch({ town, account: rafa, show: showNamed(town, newest().show) }, newest(), { action, review, revision: 1 });

  // Leaves three stages behind: one brief without an answer, one accepted, and one confirmed. Only
  // the confirmed one can take the deliveries below.
  earlier(town, town.clock.now() - 30 * hour, () => {
    brief(ines, 'rust-carnival', '19:00', '00:15', '150');
    brief(ines, 'something-enormous', '20:00', '23:15', '130');
    step(mara, 'something-enormous-photo', 'accept', { note: 'I would like to see the big room from the balcony.' });
    brief(rafa, 'coat-check-blues', '20:00', '23:00', '120');
    step(mara, 'coat-check-blues-photo', 'accept', { note: 'I will be there for the soundcheck.' });
    step(rafa, 'coat-check-blues-photo', 'confirm');
  });
  earlier(town, town.clock.now() - 3 * hour, () => {
    // Delivers from delivery-5 onwards. None of these has gallery permission, so none is offered.
    step(mara, 'coat-check-blues-photo', 'deliver', {
      mediaIds: photos.slice(4),
      note: 'Two quick ones from the night.',
    });
    // The next delivery depends on this, since only a batch that waits for changes can be
    // replaced.
    decide('changes', 'Lovely, but a stop too dark. Could we have the singer as well?');
    // Sends delivery-2 to delivery-5 and offers all but the last, which has no permission and
    // would be refused. The id to replace is read before the new batch is saved, so it is still
    // that of the first delivery.
    step(mara, 'coat-check-blues-photo', 'deliver', {
      mediaIds: photos.slice(1, 5),
      publicationIds: photos.slice(1, 4),
      replaces: newest().id,
      note: 'Brighter, and with the singer. The last one is for the band alone.',
    });
    const unasked = { mediaIds: photos.slice(0, 1), publicationIds: photos.slice(0, 1), note: 'I was there anyway.' };
    // Now the newest batch is this voluntary one, so the approval that follows goes to it, and the
    // second delivery for coat-check-blues stays waiting for review.
    submitBatch({ town, account: mara, show: showNamed(town, 'last-warm-night') }, unasked);
    decide('approve', 'Thank you!');
  });
  // The galleries come from the same list that the save checks against, so the choice is valid,
  // even when there are fewer than two.
  savePreferences(town, mara, {
    style: 'Small dark rooms, available light, as close as the band allows.',
    credit: 'Photo: Mara Voss',
    availability: 'limited',
    booking: 'contact_links',
    revision: 0,
    galleryIds: preferencesOf(town, mara)
      .galleries.slice(0, 2)
      .map(({ id }) => id),
  });
};
