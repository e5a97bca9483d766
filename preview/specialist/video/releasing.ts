/** From the clearance of an approved cut to the public video, and back. */
import { musicTarget } from '../../../site/posts/shared/music-context.ts';
import type { VideoChapter } from '../../../site/records/music-records.ts';
import type { ReleaseDetails } from '../../../site/records/video-work-records.ts';
import { secondsOf } from '../../../site/specialist/shared/video-terms.ts';
import { permits, type StoredMedia } from '../../posts/media.ts';
import { refusedMark } from '../../posts/players/players.ts';
import { fieldsFrom, read } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { upTo } from '../media-fields.ts';
import { type Step, versionNamed } from './making.ts';
import { type AtProject, canRelease, obstacleTo, recordStep, takeDown, teamOf } from './projects.ts';

/**
 * Records the usage decision on one version. The project holds a single decision, not one for each
 * version, so clearing a second version ends the clearance of the first.
 */
export const rights: Step = (at, sent) => {
  const { project, video } = at;
  const version = versionNamed(at, sent);
  const state = oneOf(['pending', 'cleared', 'declined'], sent.state, 'Choose a usage decision.');
  const clears = state === 'cleared';
  // `obstacleTo` tests the approval first. A pending or declined decision therefore needs just an
  // approved version, while a clearance must also pass the checks on public use and on sources. An
  // approved cut with a source permitted for `edit` alone can be declined but not cleared.
  const obstacle = (clears || version.data.status !== 'approved') && obstacleTo(project, version);
  if (obstacle) refuse(400, obstacle);
  const notes = fieldsFrom(sent, {
    participants: upTo(1500, clears ? 'Record the participants’ clearance.' : undefined),
    note: upTo(2000, clears ? 'Record the evidence of this approval.' : undefined),
  });
  // This compares with the version approved so far, so it must run before the assignment below.
  // Clearing that same version again leaves a public video up.
  if (!clears || version.id !== project.approvedVersionId) takeDown(video);
  // The whole `rights` object is replaced, so the notes of an earlier decision do not carry over
  // to this one.
  Object.assign(project, { approvedVersionId: version.id, rights: { state, ...notes } });
  recordStep(at, `rights ${state} for version ${version.data.number}`, [project.publishId], 'release');
};

/** The team's images, and the present thumbnail even if its owner has left the team. */
export const thumbnailsFor = ({ town, project, video }: AtProject): StoredMedia[] =>
  [...town.media.values()].filter(
    (media) =>
      permits(media, 'video_thumbnail') &&
      (teamOf(project).includes(media.account) || media.id === video.release?.thumbnailId),
  );

/**
 * Reads one chapter from each line: “1:02:05 The song” gives 3725 seconds and the label “The
 * song”. A time needs one or two colons, so a bare “92 Solo” is refused.
 */
const chaptersFrom = (sent: unknown): VideoChapter[] => {
  const lines = upTo(4000)(sent).split('\n');
  // Blank lines are dropped but still counted in `at`, so the number in the refusal is that of the
  // line as it was typed.
  const chapters = lines.flatMap((line, at) => {
    if (!line.trim()) return [];
    const [, time = '', label = ''] = /^\s*(\d+(?::\d+){1,2})\s+(\S.*?)\s*$/.exec(line) ?? [];
    return label
      ? { seconds: secondsOf(time) ?? 0, label }
      : refuse(400, `Write chapter line ${at + 1} like “1:32 Soundcheck”.`);
  });
  // Times must rise strictly, so two chapters at the same second are refused. The first is
  // compared with -1, which lets 0:00 pass.
  if (chapters.some(({ seconds }, at) => seconds <= (chapters[at - 1]?.seconds ?? -1)))
    refuse(400, 'List the chapters in the order of their times.');
  return chapters;
};

/** Turns the links of Shorts and live streams into watch links: the player knows no others. */
export const watchLink = (sent: unknown): string =>
  read
    .link(sent)
    .replace(/^(https:\/\/(?:www\.|m\.)?youtube\.com)\/(?:shorts|live)\/([\w-]{11})(?:[/?#].*)?$/, '$1/watch?v=$2');

/**
 * Asked again at each later step, because a source may be withdrawn or the decision changed after
 * the details were saved.
 */
const checkCleared = ({ project }: AtProject): void => {
  if (!canRelease(project)) refuse(400, 'An approved version must be cleared for public use first.');
};

const checkThumbnail = (at: AtProject, id: string): void => {
  if (!thumbnailsFor(at).some((media) => media.id === id))
    refuse(400, 'Choose a team-owned image with Video thumbnail permission.');
};

/**
 * Replaces the release details as a whole. Every check stands before the first change, so a
 * refused form leaves the earlier release and its publication as they were.
 */
export const release: Step = (at, sent) => {
  const { project, video } = at;
  checkCleared(at);
  const details = fieldsFrom(sent, {
    title: upTo(160, 'Give the video its public title.'),
    url: watchLink,
    thumbnailId: read.line,
    credits: upTo(2000, 'Add the public capture, edit and audio credits.'),
    participants: upTo(1000, 'Credit the artists and participants.'),
    captionStatus: read.choice(['provider_captions', 'transcript', 'none'], 'Say whether there are captions.'),
    transcript: upTo(20_000),
    captionNote: upTo(500),
  });
  // The id, not the text of the link, decides below whether this is another video.
  const target = musicTarget(details.url);
  const chapters = chaptersFrom(sent.chapterLines);
  const instant = Date.parse(text(sent.releaseAt));
  if (target?.service !== 'youtube' || !target.id)
    refuse(400, 'Use the public link of one YouTube video, Short or stream.');
  checkThumbnail(at, details.thumbnailId);
  if (details.captionStatus === 'transcript' && !details.transcript) refuse(400, 'Add the public transcript.');
  if (chapters.length && sent.chaptersVerified !== true) refuse(400, 'Check each chapter time in the approved video.');
  if (Number.isNaN(instant)) refuse(400, 'Choose a valid release date and time.');
  // The link check was for another video, so it must be done again.
  if (target?.id !== musicTarget(video.release?.url)?.id) {
    // A first save comes here too, having no earlier id to match. The comparison needs the old
    // link, so it must precede the new `video.release`.
    takeDown(video);
    project.linkCheck = null;
  }
  const captionReviewed = sent.captionReviewed === true && details.captionStatus !== 'none';
  // `schedule` and `publish` compare this time with the clock's stamp as text, which works only
  // while both have the same ISO form in UTC.
  video.release = { ...details, chapters, captionReviewed, releaseAt: new Date(instant).toISOString() };
  recordStep(at, 'release details saved', []);
};

/**
 * What was valid when saved may not be now, so clearance and thumbnail are checked anew before a
 * premiere or a publication.
 */
const readyRelease = (at: AtProject): ReleaseDetails => {
  checkCleared(at);
  const details = at.video.release ?? refuse(409, 'Save the release details first.');
  checkThumbnail(at, details.thumbnailId);
  return details;
};

export const schedule: Step = (at) => {
  if (at.video.publication?.state === 'published') refuse(400, 'This video is published already.');
  // At the exact release time a premiere is too late, and `publish` is already allowed.
  if (readyRelease(at).releaseAt <= at.town.clock.stamp())
    refuse(400, 'A premiere needs a release time in the future.');
  at.video.publication = { state: 'scheduled' };
  recordStep(at, 'premiere scheduled', teamOf(at.project), 'release');
};

/**
 * Needs no premiere beforehand. A failed link check is not a refusal: the step ends normally and
 * returns `published: false`.
 */
export const publish: Step = (at, sent) => {
  const { town, project, video } = at;
  const { url, releaseAt } = readyRelease(at);
  if (sent.playbackConfirmed !== true) refuse(400, 'Confirm that the released video plays on YouTube.');
  if (releaseAt > town.clock.stamp()) refuse(400, 'The approved release time has not come yet.');
  const published = town.videoHost.confirms && !url.includes(refusedMark);
  project.linkCheck = { status: published ? 'available' : 'unconfirmed', checkedAt: town.clock.stamp() };
  // Without confirmation the publication stays as it was, so a scheduled video remains scheduled
  // and the step can be tried again.
  if (published) video.publication = { state: 'published' };
  // A failed check still enters the history and raises the revision, but notifies nobody.
  recordStep(at, published ? 'published' : 'availability not confirmed', published ? teamOf(project) : [], 'release');
  return { published };
};

export const unpublish: Step = (at) => {
  // A video without any publication counts as unpublished. A scheduled one passes, so this step
  // also cancels a premiere.
  if ((at.video.publication?.state ?? 'unpublished') === 'unpublished')
    refuse(409, 'This video is not on K.X public pages.');
  // The release details and the clearance stay, so the video can be published again without
  // entering them anew.
  takeDown(at.video);
  recordStep(at, 'unpublished', teamOf(at.project), 'release');
};
