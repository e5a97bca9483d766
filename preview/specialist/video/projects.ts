/**
 * The work behind a video. Its public side (show, artists, release, publication) is the row of `videos` with the same
 * id. That row also holds the one revision for both.
 */
import { path } from '../../../site/kit/answers.ts';
import type {
  VideoFeedback,
  VideoProjectData,
  VideoRights,
  VideoSource,
  VideoVersion,
} from '../../../site/records/video-work-records.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import type { StoredVideo } from '../../posts/videos.ts';
import { refuse } from '../../server/http.ts';
import { canEditShow, holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';

/** `sharedWith` is the team at the time of submission: people who join later do not see the private link. */
export interface Shared {
  by: string;
  sharedWith: string[];
}

export type Source = VideoSource & Shared;
export type Version = VideoVersion & Shared & { sourceIds: string[] };

export interface Project extends Omit<VideoProjectData, 'release' | 'publication' | 'companion'> {
  id: string;
  by: string;
  reviewerId: string;
  rights: VideoProjectData['rights'] & { participants?: string; note?: string };
  sources: Source[];
  versions: Version[];
  feedback: VideoFeedback[];
}

export const stores = () => ({
  videoProjects: new Map<string, Project>(),
  /** The preview's answer in place of the video host, when a link is checked. */
  videoHost: { confirms: true },
});

export interface AtProject {
  town: Town;
  account: Account;
  project: Project;
  video: StoredVideo;
  rights: VideoRights;
}

export const teamOf = ({ by, capture, edit, reviewerId, publishId }: Project): string[] => [
  ...new Set([by, capture.owner, edit.owner, reviewerId, publishId]),
];

export const hasVideoWork = (town: Town, account: string): boolean =>
  [...town.videoProjects.values()].some(
    (project) =>
      teamOf(project).includes(account) || [...project.sources, ...project.versions].some(({ by }) => by === account),
  );

export const coordinates = (account: Account): boolean =>
  holds(account, 'content') || holds(account, 'operations_lead');

const rightsOn = (town: Town, account: Account, project: Project, { eventId }: StoredVideo): VideoRights => {
  const ownCapture = project.capture.owner === account.id;
  const ownEdit = project.edit.owner === account.id;
  return {
    manager: coordinates(account) || (eventId ? canEditShow(town, account, eventId) : project.by === account.id),
    ownCapture,
    ownEdit,
    review: project.reviewerId === account.id,
    capture: ownCapture && project.capture.status === 'accepted',
    editor: ownEdit && project.edit.status === 'accepted',
    publisher: project.publishId === account.id && holds(account, 'content'),
  };
};

/** Every project, with what somebody may do there. */
export const projectsAt = (town: Town, account: Account): AtProject[] =>
  [...town.videoProjects.values()].flatMap((project) => {
    const video = town.videos.get(project.id);
    return video ? { town, account, project, video, rights: rightsOn(town, account, project, video) } : [];
  });

export const opens = ({ rights }: AtProject): boolean => Object.values(rights).includes(true);

export const projectFor = (town: Town, account: Account, id: string): AtProject =>
  projectsAt(town, account).find((at) => at.project.id === id && opens(at)) ??
  refuse(404, 'This video work is not available to your account.');

/** The rights of those who work on a project. Being offered work does not open private links. */
export const atWork = ['manager', 'review', 'publisher', 'capture', 'editor'] as const;

export const worksOn = ({ rights }: AtProject): boolean => atWork.some((right) => rights[right]);

export const seesLink = (at: AtProject, { by, sharedWith }: Shared): boolean =>
  by === at.account.id || (sharedWith.includes(at.account.id) && worksOn(at));

/** Why a version cannot become a public video; nothing when it can. */
export const obstacleTo = ({ sources }: Project, version: Version | undefined): string => {
  if (version?.data.status !== 'approved') return 'Choose an approved version.';
  if (!version.data.publicAllowed) return 'The editor has not permitted public use of this version.';
  const closed = sources.find(
    ({ id, data }) => version.sourceIds.includes(id) && (data.withdrawn || !data.uses.includes('public_video')),
  );
  return closed ? `“${closed.data.title}” is not permitted in a public video.` : '';
};

export const approvedVersion = ({ versions, approvedVersionId }: Project): Version | undefined =>
  versions.find(({ id }) => id === approvedVersionId);

export const canRelease = (project: Project): boolean =>
  project.rights.state === 'cleared' && !obstacleTo(project, approvedVersion(project));

export const canPrepareClip = ({ project, video }: AtProject): boolean =>
  video.publication?.state === 'published' &&
  canRelease(project) &&
  project.sources.every(
    ({ id, data }) => !approvedVersion(project)?.sourceIds.includes(id) || data.uses.includes('promo_clips'),
  );

/** Takes the video down with its clip, which must be reviewed again before it returns. */
export const takeDown = (video: StoredVideo): void => {
  if (video.publication) video.publication = { state: 'unpublished' };
  if (video.companion && video.companion.state !== 'withdrawn') video.companion.state = 'submitted';
};

/** Where the work stands, and what it waits for. */
export const standingOf = (project: Project, { publication }: StoredVideo) => {
  const states = project.versions.map(({ data }) => data.status);
  const waits = {
    reviewPending: states.includes('submitted'),
    rightsPending: states.includes('approved') && project.rights.state === 'pending',
    editDue: project.edit.status === 'accepted' && !['submitted', 'approved'].includes(states.at(-1) ?? ''),
  };
  const stages = {
    published: publication?.state === 'published',
    scheduled: publication?.state === 'scheduled',
    review_pending: waits.reviewPending,
    rights_pending: waits.rightsPending,
    approved: canRelease(project),
    edit_due: waits.editDue,
    declined: project.rights.state === 'declined' || project.edit.status === 'declined',
  };
  return { ...waits, status: Object.entries(stages).find(([, holds]) => holds)?.[0] ?? 'offered' };
};

export const videoHref = (id: string, tab = 'brief'): string => path`#/work/video/${id}/${tab}`;

/** Every write ends here: it raises the revision, adds `action` to the history, and notifies those who act next. */
export const recordStep = (at: Omit<AtProject, 'rights'>, action: string, people: string[], tab?: string): void => {
  const { town, account, project, video } = at;
  video.revision++;
  project.history.push({ action, at: town.clock.stamp() });
  const news = { text: `${project.title}: ${action}`, href: videoHref(project.id, tab), actor: account.id };
  for (const one of new Set(people))
    if (town.accounts.has(one))
      tell(town, { ...news, account: one, kind: 'work', ...(video.eventId && { show: video.eventId }) });
};
