/** The companion clip of a published release: submitted, reviewed, published and removable. */
import { musicTarget } from '../../../site/posts/shared/music-context.ts';
import type { CompanionClip } from '../../../site/records/video-work-records.ts';
import { refusedMark } from '../../posts/players/players.ts';
import { fieldsFrom } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import { upTo } from '../media-fields.ts';
import type { Step } from './making.ts';
import { type AtProject, canPrepareClip, recordStep, teamOf } from './projects.ts';
import { watchLink } from './releasing.ts';

const checkPrepared = (at: AtProject): void => {
  if (!canPrepareClip(at)) refuse(409, 'Publish the full release and confirm promo clip use on each source first.');
};

/**
 * Returns the stored clip itself, so the steps below change the video by setting its state. A clip
 * in another state is refused, which keeps the order submitted, approved, published.
 */
const clipThatIs = (at: AtProject, state: CompanionClip['state']): CompanionClip => {
  const { companion } = at.video;
  checkPrepared(at);
  return companion?.state === state ? companion : refuse(409, `There is no ${state} clip.`);
};

/** An approved or published clip must be reviewed again after a change. */
export const saveClip: Step = (at, sent) => {
  checkPrepared(at);
  const clip = fieldsFrom(sent, {
    title: upTo(140, 'Give the clip a title.'),
    url: watchLink,
    credit: upTo(400, 'Credit the clip’s creator.'),
    transcript: upTo(5000, 'Add the caption transcript.'),
  });
  const target = musicTarget(clip.url);
  if (target?.service !== 'youtube' || !target.id) refuse(400, 'Use the public link of one YouTube video or Short.');
  // Video ids are compared instead of addresses, so another form of the link to the full release
  // is caught as well.
  if (target?.id === musicTarget(at.video.release?.url)?.id)
    refuse(400, 'This is the full release. Link a separate clip.');
  if (sent.rightsConfirmed !== true) refuse(400, 'Confirm the permissions of the separate clip.');
  // Replaces the earlier clip whole, whatever its state, so an approval never carries over to new
  // content.
  at.video.companion = { ...clip, state: 'submitted' };
  recordStep(at, 'companion clip submitted', [at.project.reviewerId], 'release');
};

export const approveClip: Step = (at, sent) => {
  const clip = clipThatIs(at, 'submitted');
  if (sent.captionConfirmed !== true) refuse(400, 'Confirm that you checked the captions and permissions.');
  clip.state = 'approved';
  recordStep(at, 'companion clip approved', [at.project.publishId], 'release');
};

export const publishClip: Step = (at) => {
  const clip = clipThatIs(at, 'approved');
  // Refusing here leaves the clip approved, so publishing can be tried again.
  if (!at.town.videoHost.confirms || clip.url.includes(refusedMark))
    refuse(400, 'YouTube did not confirm that this clip is available. It is not published.');
  clip.state = 'published';
  recordStep(at, 'companion clip published', teamOf(at.project), 'release');
};

export const removeClip: Step = (at) => {
  const { companion } = at.video;
  // Removal does not ask whether a clip may still be prepared, so it also works after the release
  // was taken down. The clip is kept as withdrawn, and a second removal is refused.
  if (!companion || companion.state === 'withdrawn') return refuse(409, 'There is no clip to remove.');
  companion.state = 'withdrawn';
  return recordStep(at, 'companion clip removed', teamOf(at.project), 'release');
};
