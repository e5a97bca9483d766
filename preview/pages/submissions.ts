/** Private feedback to the staff. Each submission becomes a case, and changes nothing by itself. */

import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import { submissionKinds } from '../../site/pages/shared/submission-kinds.ts';
import type { AttendanceCorrection } from '../../site/records/case-records.ts';
import type { CreditRequest, PrivateSubmission, SubmissionReceipt } from '../../site/records/submission-records.ts';
import type { Account } from '../account/people.ts';
import { photographers } from '../community/catalogue.ts';
import { photoFor } from '../posts/album.ts';
import { creditsFrom, type StoredMedia } from '../posts/media.ts';
import { hasCredits } from '../posts/media-rules.ts';
import {
  body,
  checkRevision,
  type Env,
  emailFrom,
  keyOf,
  member,
  once,
  oneOf,
  refuse,
  signedIn,
  text,
} from '../server/http.ts';
import { opensShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { evidenceLinksFrom, openCase, type StoredCase } from '../staff/cases.ts';

/**
 * Turns a member's private message into a staff case, with links and, for attendance and photo
 * credits, a structured correction. `submit` first collects and checks the parts through
 * `correctionIn`, `linksTo` and `openingOf`, and calls `openCase` last, so a refusal leaves no
 * case behind. Neither attendance nor credits are written here: the case carries the proposal
 * beside the facts it was made against. The credit form reads its photo through the same
 * `creditedPhoto` lookup that later checks the submission, so both apply one rule about which
 * photos qualify.
 */
const creditedPhoto = (town: Town, viewer: Account, id: string) => ({
  photo: photoFor(town, viewer, id) ?? refuse(404, 'Name a published photo to correct its credits.'),
  media: town.media.get(id) as StoredMedia,
});

/** A link to the record that a submission is about, if the sender may see it. */
const linksTo = (town: Town, viewer: Account, id: string): StoredCase['routing'] => {
  // Tries the id as a show, then a venue, then a photo. An id that matches nothing, or a show that
  // the sender may not open and that matches nothing else, gives no link; the submission still
  // goes through.
  const show = town.shows.get(id);
  if (show && opensShow(town, viewer, show)) return [{ href: path`#/event/${id}`, label: show.title }];
  if (town.venues.has(id)) return [{ href: path`#/venue/${id}`, label: town.venues.get(id)?.name ?? id }];
  return photoFor(town, viewer, id) ? [{ href: path`#/photo/${id}`, label: 'Open the photo', image: true }] : [];
};

/** The requested correction, in the form that the inbox needs for deciding it. */
const correctionIn = (town: Town, viewer: Account, sent: Partial<PrivateSubmission>): Partial<StoredCase> => {
  if (sent.kind === 'attendance') {
    const show = town.shows.get(text(sent.correction?.eventId));
    if (!show || !opensShow(town, viewer, show)) return refuse(400, 'Choose the show.');
    // Days compare as text, and today passes: a show can be corrected on its own day.
    if (show.date > town.clock.day()) refuse(400, 'Attendance can be corrected once the show has taken place.');
    // `original` records what the town holds at the moment of sending. `proposed` counts as
    // verified for exactly `true`, so a missing or odd value asks for unverified.
    const correction = {
      ...({ kind: 'attendance', eventId: show.id, eventTitle: show.title, submitted: town.clock.stamp() } as const),
      original: { verified: town.attendance.has(keyOf(viewer.id, show.id)) },
      proposed: { verified: sent.correction?.verified === true },
    } satisfies AttendanceCorrection;
    return { correction };
  }
  if (sent.kind !== 'attribution') return {};
  const { media } = creditedPhoto(town, viewer, text(sent.target));
  // The sender must have seen the current credits, or the proposal could undo a change they never
  // saw.
  checkRevision(
    sent.proposedCredits?.revision,
    media.revision,
    'The credits of this photo changed since you opened it.',
  );
  const credits = creditsFrom(town, sent.proposedCredits);
  // Judges the photo as it would be with the new credits in place of the old.
  if (!hasCredits({ ...media, credits })) refuse(400, 'Complete the band, venue and photographer credits.');
  const correction = {
    band: credits.noBand ? 'No band pictured' : credits.band,
    venue: credits.venue,
    photographer: credits.credit,
  };
  // `correction` is the readable form; `proposedCredits` keeps the structured values beside it.
  return { correction, photo: media.id, proposedCredits: credits };
};

const longestOpening = 60;

/** The first words of a text, for a title. */
const openingOf = (body: string): string => {
  const line = body.trim().split('\n', 1)[0] ?? '';
  if (line.length <= longestOpening) return line;
  // Drops the last, possibly cut word with the space before it. A word that ends exactly at the
  // limit goes too, while 60 characters without a space stay whole.
  return `${line.slice(0, longestOpening).replace(/\s+\S*$/, '')}…`;
};

const submit = (town: Town, sender: Account, sent: Partial<PrivateSubmission>): SubmissionReceipt => {
  const category = oneOf(submissionKinds, sent.kind, 'Choose a category.');
  const target = text(sent.target, 200);
  const correction = correctionIn(town, sender, sent);
  const routing = linksTo(town, sender, target);
  const written = text(sent.body, 4000) || refuse(400, 'Tell us the details.');
  // The subject names the record, or else quotes the first words, so that cases of one category can be told apart.
  const about = routing.find(({ image }) => !image)?.label ?? correction.correction?.eventTitle ?? openingOf(written);
  const { id } = openCase(town, {
    account: sender.id,
    category,
    subject: `${category.replace('_', ' ').replace(/^./, (first) => first.toUpperCase())}: ${about}`,
    body: written,
    links: evidenceLinksFrom(sent.evidenceLinks),
    contact: text(sent.contact) && emailFrom(sent.contact),
    routing,
    ...(target && { submittedReference: target }),
    ...correction,
  });
  return { message: 'Sent privately to K.X staff.', href: path`#/cases/${id}` };
};

export const routes = new Hono<Env>()
  .get('/credit-request', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const { photo, media } = creditedPhoto(town, viewer, call.req.query('target') ?? '');
    return call.json({
      photo: { ...photo, revision: media.revision, noBand: media.credits.noBand },
      photographers: photographers(town, viewer),
    } satisfies CreditRequest);
  })
  .post('/submissions', async (call) => {
    const { town } = call.var;
    const sender = signedIn(call);
    const sent = await body<PrivateSubmission>(call);
    return call.json(await once(town, sender, sent.requestId, () => submit(town, sender, sent)));
  });
