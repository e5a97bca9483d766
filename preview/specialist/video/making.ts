/** From the offers of a video to its approved cut. */

import { path } from '../../../site/kit/answers.ts';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import type { SourceUse, VideoOffer } from '../../../site/records/video-work-records.ts';
import { sourceUses, videoTypes } from '../../../site/specialist/shared/video-terms.ts';
import type { Account } from '../../account/people.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { endAccess } from '../../posts/notices.ts';
import { showsWith } from '../../production/productions.ts';
import { fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text, texts } from '../../server/http.ts';
import { canEditShow, holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { showNamed } from '../desk-facts.ts';
import { neededTime, someone, upTo } from '../media-fields.ts';
import {
  type AtProject,
  approvedVersion,
  coordinates,
  obstacleTo,
  opens,
  type Project,
  projectsAt,
  recordStep,
  type Source,
  seesLink,
  takeDown,
  teamOf,
  type Version,
} from './projects.ts';

export type Step = (at: AtProject, sent: Sent) => unknown;

/**
 * Coordinators are offered all shows they can edit, except those merged into another. Other
 * members get the shows they work on with editing rights.
 */
export const editableShows = (town: Town, account: Account) =>
  coordinates(account)
    ? [...town.shows.values()].filter(({ id, mergedInto }) => !mergedInto && canEditShow(town, account, id))
    : showsWith(town, account, 'edit');

/**
 * A coordinator may start a project without any show, since one can be about artist pages alone.
 */
export const mayCreate = (town: Town, account: Account): boolean =>
  coordinates(account) || editableShows(town, account).length > 0;

/**
 * The member has to exist and hold the content permission. Both creating and reassigning come
 * through here, so neither can name a publisher without it.
 */
const publisherFrom = (town: Town, sent: unknown): string => {
  const id = someone(town)(sent);
  return holds(town.accounts.get(id), 'content') ? id : refuse(400, 'The publish owner needs content permission.');
};

/**
 * Everything is read and checked before the video and the project are stored, so a refusal leaves
 * nothing half made.
 */
export const createProject = (town: Town, account: Account, sent: Sent, id: string = crypto.randomUUID()): string => {
  // Stays empty if no show was sent. The right to edit that show is checked if there is one, and
  // the general right to create if not.
  const eventId = text(sent.eventId) && showNamed(town, text(sent.eventId)).id;
  if (eventId ? !canEditShow(town, account, eventId) : !mayCreate(town, account))
    refuse(403, 'Show editing or content coordination access is required.');
  if (eventId) checkStillOn(town, eventId);
  // Repeated and unknown pages are dropped without an error. If none remain and there is no show,
  // the project is refused.
  const artistIds = [...new Set(texts(sent.artistIds))].filter((band) => town.bands.has(band));
  if (!eventId && !artistIds.length) refuse(400, 'Choose a related show or at least one artist page.');
  const brief = fieldsFrom(sent, {
    formats: upTo(1000, 'Name the formats.'),
    duration: upTo(300, 'Give the target duration.'),
    equipment: upTo(1500),
    audio: upTo(1500),
    instructions: upTo(3000),
    contactId: someone(town),
    captureDate: read.needed(read.day, 'Choose the capture date.'),
    start: neededTime,
    end: neededTime,
    due: read.needed(read.day, 'Choose the edit deadline.'),
  });
  if (brief.due < brief.captureDate) refuse(400, 'The edit deadline cannot be before the capture date.');
  // The role forms the field names: “capture” reads captureId and capturePay.
  const offer = (role: string): VideoOffer => ({
    owner: someone(town)(sent[`${role}Id`]),
    status: 'offered',
    compensation: upTo(1000, `Say what the ${role} work is paid, or which benefit is agreed.`)(sent[`${role}Pay`]),
  });
  const project: Project = {
    id,
    by: account.id,
    brief,
    capture: offer('capture'),
    edit: offer('edit'),
    title: upTo(160, 'Give the project a title.')(sent.title),
    type: oneOf(videoTypes, sent.type, 'Choose a task type.'),
    reviewerId: someone(town)(sent.reviewerId),
    publishId: publisherFrom(town, sent.publishId),
    rights: { state: 'pending' },
    approvedVersionId: '',
    linkCheck: null,
    sources: [],
    versions: [],
    feedback: [],
    history: [],
  };
  // Video and project share one id, which is how the two are matched up.
  const video = { id, revision: 0, eventId, artistIds, release: null, publication: null };
  town.videos.set(id, video);
  town.videoProjects.set(id, project);
  recordStep({ town, account, project, video }, 'capture and edit offered', teamOf(project));
  return id;
};

export const reply: Step = (at, sent) => {
  const role = oneOf(['capture', 'edit'], sent.role, 'Choose the offer you are answering.');
  const accepts = oneOf(['accept', 'decline'], sent.response, 'Choose a response.') === 'accept';
  const offer = at.project[role];
  if (offer.owner !== at.account.id) refuse(403, 'This offer was made to somebody else.');
  if (offer.status !== 'offered') refuse(409, `This offer is ${offer.status} already.`);
  // An offer for a show that is off can still be declined, but not accepted.
  if (accepts && at.video.eventId) checkStillOn(at.town, at.video.eventId);
  offer.status = accepts ? 'accepted' : 'declined';
  recordStep(at, `${role} ${offer.status}`, [at.project.by]);
};

/**
 * Review and publishing pass to the new owner directly. Capture and edit become a new offer with
 * the same pay, even if the former owner had accepted. Offering to the same member again is
 * possible only after they declined.
 */
export const reassign: Step = (at, sent) => {
  const { town, project } = at;
  const role = oneOf(['capture', 'edit', 'review', 'publish'], sent.role, 'Choose a responsibility.');
  const owner = role === 'publish' ? publisherFrom(town, sent.owner) : someone(town)(sent.owner);
  // Has to be read before the change, or the former owner would no longer be in it.
  const before = teamOf(project);
  if (role === 'review') project.reviewerId = owner;
  else if (role === 'publish') project.publishId = owner;
  else if (project[role].owner === owner && project[role].status !== 'declined')
    refuse(400, 'This member has that work already.');
  else project[role] = { ...project[role], owner, status: 'offered' };
  // Goes through the earlier team and ends access for those who can no longer open this project.
  // Somebody who gave up the edit but still reviews keeps theirs. Accounts that are gone are
  // skipped.
  for (const former of before.flatMap((id) => town.accounts.get(id) ?? []))
    if (!projectsAt(town, former).some((there) => there.project === project && opens(there)))
      endAccess(town, former.id, path`#/work/video/${project.id}`, 'This video work went to somebody else.');
  recordStep(at, `${role} reassigned`, [owner]);
};

/**
 * Matches the whole host, so m.youtube.com passes while music.youtube.com and an address with an
 * extra port do not.
 */
const approvedHost = /^(?:(?:www\.|m\.)?youtube\.com|youtu\.be|drive\.google\.com|(?:www\.)?dropbox\.com)$/;

const privateLink = (sent: unknown): string => {
  const link = httpsAddress(text(sent, 2048));
  return link && approvedHost.test(new URL(link).host)
    ? link
    : refuse(400, 'Use an https link on YouTube, Google Drive or Dropbox.');
};

/** The part that sources and versions have in common. */
const contribution = ({ account, project }: AtProject, sent: Sent) => {
  const data = { url: privateLink(sent.url), credit: upTo(500, 'Add the contributor credit.')(sent.credit) };
  if (sent.authorized !== true) refuse(400, 'Confirm the authorization before submitting.');
  // The team is noted as it is at this moment. Members who join later are not on the list, which
  // is why a new reviewer may be unable to see an earlier cut.
  return { id: crypto.randomUUID(), revision: 1, by: account.id, sharedWith: teamOf(project), data };
};

export const source: Step = (at, sent) => {
  const given = contribution(at, sent);
  const title = upTo(160, 'Give the source a label.')(sent.title);
  // Starting from the known uses drops unknown ones and gives the rest a fixed order.
  const uses = (Object.keys(sourceUses) as SourceUse[]).filter((use) => texts(sent.uses).includes(use));
  if (!uses.length) refuse(400, 'Choose the uses that the creator approved.');
  at.project.sources.push({ ...given, data: { ...given.data, title, uses, withdrawn: false } });
  recordStep(at, 'source submitted', [at.project.edit.owner], 'sources');
};

/**
 * A source can go into a cut if it is not withdrawn, its creator allowed editing, and this member
 * may see its link.
 */
export const editableSources = (at: AtProject): Source[] =>
  at.project.sources.filter((one) => !one.data.withdrawn && one.data.uses.includes('edit') && seesLink(at, one));

export const version: Step = (at, sent) => {
  const { town, project } = at;
  const given = contribution(at, sent);
  const sourceIds = [...new Set(texts(sent.sourceIds))];
  if (!sourceIds.length) refuse(400, 'Choose the sources used in this cut.');
  // One source that this member may not edit is enough to refuse the whole version.
  if (sourceIds.some((id) => !editableSources(at).some((one) => one.id === id)))
    refuse(400, 'One of these sources is not permitted for your edit.');
  // Withdrawing a version leaves it in the list, so a number is not given out twice.
  const number = project.versions.length + 1;
  const said = { note: upTo(2000)(sent.note), publicAllowed: sent.publicAllowed === true, review: '' };
  const data = { ...given.data, ...said, number, status: 'submitted', submittedAt: town.clock.stamp() } as const;
  project.versions.push({ ...given, sourceIds, data });
  recordStep(at, `version ${number} submitted`, [project.reviewerId], 'versions');
};

export const versionNamed = ({ project }: AtProject, { versionId }: Sent): Version =>
  project.versions.find(({ id }) => id === versionId) ?? refuse(400, 'Choose a version of this project.');

export const feedback: Step = (at, sent) => {
  const { id: versionId, by, data } = versionNamed(at, sent);
  // Expects whole seconds as a number: 75 stands for 1:15, and 0 is allowed. Text, fractions and a
  // missing value become -1 and are refused.
  const seconds = Number.isSafeInteger(sent.seconds) ? Number(sent.seconds) : -1;
  if (seconds < 0) refuse(400, 'Use mm:ss or hh:mm:ss for the feedback time.');
  at.project.feedback.push({
    data: { versionId, seconds, message: upTo(2000, 'Write your feedback first.')(sent.message) },
  });
  // Whoever made the cut is told only while they still have the edit.
  recordStep(at, `feedback on version ${data.number}`, by === at.project.edit.owner ? [by] : [], 'versions');
};

const outcomes = { approve: 'approved', changes: 'changes_requested', decline: 'declined' } as const;

export const review: Step = (at, sent) => {
  const { project } = at;
  const cut = versionNamed(at, sent);
  const status = outcomes[oneOf(['approve', 'changes', 'decline'], sent.decision, 'Choose a decision.')];
  // This revision belongs to the version, not to the project. It rises with each decision or
  // withdrawal, so a decision based on an outdated view is refused.
  checkRevision(sent.versionRevision, cut.revision, 'This version changed since you opened it.');
  if (cut.data.status !== 'submitted') refuse(409, 'This version no longer waits for review.');
  // Changes can be requested or the cut declined without seeing it, but an approval requires that
  // the reviewer can open the link.
  if (status === 'approved' && !seesLink(at, cut))
    refuse(400, 'This version was shared with the earlier team. Request another edit to see it.');
  // A note is required for requested changes and optional for the other decisions.
  const note = upTo(2000, status === 'changes_requested' ? 'Say which changes are needed.' : undefined)(sent.review);
  Object.assign(cut.data, { status, review: note });
  cut.revision++;
  // A cleared version stays the approved one, even if another is approved later.
  if (status === 'approved' && project.rights.state !== 'cleared')
    Object.assign(project, { approvedVersionId: cut.id, rights: { ...project.rights, state: 'pending' } });
  recordStep(at, `version ${cut.data.number} ${status.replace('_', ' ')}`, [project.edit.owner], 'versions');
};

/** Withdraws a contributor's own submission, also after they left the project. Takes down a release that uses it. */
export const withdraw = (town: Town, account: Account, kind: 'source' | 'version', id: string, sent: Sent): void => {
  // The kind selects the project's sources or versions, and only an item that this member
  // submitted is found.
  const itemIn = ({ project }: AtProject) =>
    [...project[`${kind}s`]].find((one) => one.id === id && one.by === account.id);
  const at = projectsAt(town, account).find(itemIn) ?? refuse(404, 'This is not one of your submissions.');
  const { project, video } = at;
  const item = itemIn(at) as Source | Version;
  if (sent.action !== 'withdraw') refuse(400, 'Choose an action.');
  checkRevision(sent.revision, item.revision, 'This submission changed since you opened it.');
  Object.assign(item.data, kind === 'source' ? { withdrawn: true } : { status: 'withdrawn' });
  item.revision++;
  // Checked after the item was marked, so that the withdrawal counts. A release stays up if its
  // approved version still has no obstacle, for instance when the source was not used in it.
  if (project.rights.state === 'cleared' && obstacleTo(project, approvedVersion(project))) {
    project.rights.state = 'pending';
    takeDown(video);
  }
  recordStep(at, `${kind} permission withdrawn`, teamOf(project), `${kind}s`);
};
