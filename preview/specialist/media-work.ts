/** Photo and video work as My Work and the Lead Desk list it. */
import type { LeadShowView } from '../../site/records/lead-records.ts';
import type { Account } from '../account/people.ts';
import { named } from '../operations/lead/team.ts';
import type { ShowAtWork } from '../production/productions.ts';
import type { Town } from '../server/town.ts';
import type { OwnItem } from '../staffing/my-work/work-items.ts';
import { isOff } from '../staffing/shifts/shifts.ts';
import { photoAssignments, photoHref } from './photography/assignments.ts';
import { opens, projectsAt, standingOf, videoHref } from './video/projects.ts';

/** Video capture and edit work. Photographers' offers are listed with the shifts and partner offers instead. */
export const mediaWork = (town: Town, account: Account): OwnItem[] =>
  projectsAt(town, account).flatMap(({ project, video }) =>
    (['capture', 'edit'] as const).flatMap((role): OwnItem[] => {
      // Capture and edit are checked separately, so an account that owns both gets two items for
      // one project. The role in the key keeps them apart.
      const { owner, status: state } = project[role];
      if (owner !== account.id) return [];
      const eventId = video.eventId ?? '';
      const { editDue, reviewPending } = standingOf(project, video);
      // An edit is wanted while standingOf says it is due; a capture is wanted until its owner has
      // added a source.
      const isWanted = role === 'edit' ? editDue : !project.sources.some(({ by }) => by === owner);
      // A project without a show has an empty eventId and cannot be over because a show is off.
      const isOver = state === 'declined' || (eventId !== '' && isOff(town, eventId));
      const reply = !isOver && state === 'offered';
      // Used only if the work is neither over nor waiting for a reply. An edit that is not due but
      // under review gives 'waiting_others'; a capture with its source delivered gives 'history'.
      const working = isWanted ? 'active' : role === 'edit' && reviewPending ? 'waiting_others' : 'history';
      return [
        {
          key: `video:${project.id}:${role}`,
          eventId,
          source: 'video',
          state,
          reply,
          roles: ['video'],
          subject: video.artistIds.flatMap((id) => town.bands.get(id)?.name ?? []).join(', '),
          group: isOver ? 'history' : reply ? 'waiting_me' : working,
          due: role === 'edit' ? project.brief.due : project.brief.captureDate,
          title: `${project.title} · ${role}`,
          contact: project.brief.contactId,
          href: videoHref(project.id),
          action: reply ? 'Review offer' : 'Open video work',
        },
      ];
    }),
  );

/**
 * Lists photo assignments first, then video projects, which show the owner of the edit. Work that
 * the viewer may not open keeps its title and status but gets an empty href.
 */
export const mediaOnShow = ({ town, account, show, rights }: ShowAtWork): LeadShowView['media'] => [
  ...photoAssignments(town)
    .filter((one) => one.show === show.id)
    .map(({ id, title, status, due, owner }) => ({
      title,
      status,
      due,
      owner: named(town, owner),
      href: rights.manage || owner === account.id ? photoHref(id) : '',
    })),
  ...projectsAt(town, account)
    .filter(({ video }) => video.eventId === show.id)
    .map((at) => ({
      title: at.project.title,
      status: standingOf(at.project, at.video).status,
      due: at.project.brief.due,
      owner: named(town, at.project.edit.owner),
      href: opens(at) ? videoHref(at.project.id) : '',
    })),
];
