/** The records that a closeout looks at, in five groups. Those that are not done are its needs. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { path } from '../../../site/kit/answers.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { CloseoutGroup, CloseoutNeed, GroupKey } from '../../../site/records/closeout-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { isOpenLoan } from '../../cities/home/gear.ts';
import { handoffsHref, nextOn } from '../../cities/home/handoffs.ts';
import { auditHref, needsFollowUp, submittedAudits } from '../../cities/reviews/audits.ts';
import { personName } from '../../crew/crew-members.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { type Task, tasksOn } from '../../production/tasks/tasks.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import { doorReportOf } from '../../specialist/door-report/reports.ts';
import { reads } from '../../specialist/safety/reports.ts';
import { videoHref } from '../../specialist/video/projects.ts';
import { isHeld, isOff, shiftHref, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { isWorkAccepted } from '../worked-shifts.ts';
import { archiveEntryOf, isOutdated } from './archive.ts';
import { outcomeOf, reviewedPerformers } from './facts.ts';
import { moneyItems } from './money-needs.ts';
import { statisticsOf } from './statistics.ts';

export interface Item {
  key: string;
  label: string;
  /** The title of a follow-up, for labels that contain a changing number. */
  title?: string;
  href: string;
  done: boolean;
  /** Data that a reviewer must check again if it changes. The same for every viewer. */
  state: unknown;
  restricted?: CloseoutNeed['restricted'];
  /** Whether the viewer may not open it. */
  withheld?: boolean;
  /** The account that is responsible for it. */
  owner?: string | undefined;
}

type Source = (work: ShowAtWork) => Item[];

const completion: Source = ({ town, show }) => [
  {
    key: 'completion',
    label: 'Verify that the show took place',
    href: path`#/work/show/${show.id}/overview/occurrence`,
    done: outcomeOf(town, show) !== 'not_verified',
    state: [outcomeOf(town, show), show.date, show.venueId, show.artistIds, reviewedPerformers(town, show)],
  },
];

/** Left out of `state`: members' own reports keep coming for years, and do not need a new review. */
const attendance: Source = ({ town, show }) => [
  {
    key: 'attendance',
    label: 'The attendance counts',
    href: '',
    done: true,
    state: { ...statisticsOf(town, show), selfReports: 0 },
  },
];

/** If the facts of an archive entry have changed, members cannot read it until it is approved again. */
const publicHistory: Source = ({ town, show, rights }) => {
  const entry = archiveEntryOf(town, show);
  const label = 'Approve the changed public history again';
  const href = path`#/work/closeout/show/${show.id}`;
  return entry && isOutdated(town, show, entry)
    ? [{ key: 'history', label, href, withheld: !rights.admin, done: false, state: '' }]
    : [];
};

const lateEntries: Source = ({ town, show, rights }) => {
  const waiting = [...town.participation.values()].filter(
    (entry) => entry.show === show.id && entry.type === 'verified_entry' && entry.status === 'needs_review',
  ).length;
  const label = `Review ${waiting} door ${waiting === 1 ? 'entry' : 'entries'}`;
  return [
    {
      key: 'entries',
      label,
      href: '#/work/participation',
      withheld: !rights.admin,
      done: !waiting,
      state: waiting,
    },
  ];
};

const doorReport: Source = ({ town, show }) => {
  const report = doorReportOf(town, show.id);
  return [
    {
      key: 'door-report',
      label: 'Submit the final door report',
      href: path`#/staff-show/${show.id}/door-report`,
      done: report?.data.status === 'submitted' || isOff(town, show.id),
      state: report?.revision,
      owner: report?.by,
    },
  ];
};

const shifts: Source = ({ town, show, rights }) =>
  shiftsOn(town, show.id)
    .filter((shift) => isHeld(shift) || shift.status === 'completed')
    .map((shift) => {
      const { id, status, terms, account } = shift;
      const step = isOff(town, show.id) && status !== 'attended' ? 'Release' : 'Finish';
      const title = `${step} the ${crewRoleName(terms.role)} shift`;
      const person = rights.assignShifts ? personName(town, account) : '';
      return {
        key: `shift:${id}`,
        label: person ? `${title} of ${person}` : title,
        href: shiftHref(shift),
        withheld: !rights.assignShifts,
        done: !isHeld(shift) || isWorkAccepted(town, shift),
        state: status,
        owner: account,
      };
    });

const tasks =
  (isOfGroup: (task: Task) => boolean): Source =>
  ({ town, show }) =>
    tasksOn(town, show.id)
      .filter((task) => isOfGroup(task) && !task.optionalPhase)
      .map((task) => ({
        key: `task:${task.id}`,
        label: task.title,
        href: assignmentPath(task.id),
        done: isFinishedTask(task),
        state: task.status,
        owner: task.assignee,
      }));

const isMedia = ({ kind }: Task): boolean => kind === 'flyer' || kind === 'coverage';

const audits: Source = ({ town, show, rights }) =>
  submittedAudits(town, show.id).map((audit) => ({
    key: `audit:${audit.id}`,
    label: 'Follow up on a show audit',
    href: auditHref(show.id),
    withheld: !rights.global,
    done: !needsFollowUp(audit),
    state: audit.revision,
  }));

const handoffs: Source = ({ town, show }) =>
  rowsOn(town.showHandoffs, show.id).map((handoff) => ({
    key: `handoff:${handoff.id}`,
    label: `Finish the handoff “${handoff.title}”`,
    href: handoffsHref(show.id),
    done: !nextOn(handoff),
    state: handoff.status,
    owner: nextOn(handoff),
  }));

const gear: Source = ({ town, show }) => {
  const open = rowsOn(town.gearReservations, show.id).filter(isOpenLoan).length;
  const label = `Return or release ${open} ${open === 1 ? 'item' : 'items'} of gear`;
  const title = 'Return the gear';
  const href = path`#/staff-show/${show.id}/gear`;
  return [{ key: 'gear', label, title, href, done: !open, state: open }];
};

const photoBatches: Source = ({ town, show }) =>
  rowsOn(town.photoBatches, show.id).map(({ id, account, status, reviewer }) => {
    const title = status === 'submitted' ? 'Review the photos by' : 'Get the corrected photos from';
    return {
      key: `photos:${id}`,
      label: `${title} ${personName(town, account)}`,
      href: path`#/work/photography/batch/${id}`,
      done: status !== 'submitted' && status !== 'changes_requested',
      state: status,
      owner: status === 'submitted' ? reviewer : account,
    };
  });

const videos: Source = ({ town, show }) =>
  [...town.videoProjects.values()]
    .filter(({ id }) => town.videos.get(id)?.eventId === show.id)
    .map(({ id, title, approvedVersionId, rights, edit }) => ({
      key: `video:${id}`,
      label: `Finish the video “${title}”`,
      href: videoHref(id),
      done: Boolean(approvedVersionId) || rights.state === 'declined',
      state: [approvedVersionId, rights.state],
      owner: edit.status === 'accepted' ? edit.owner : undefined,
    }));

const flyerCredit: Source = ({ show: { id, flyer, flyerCredit, published } }) => {
  const credit = flyerCredit?.name || flyer?.credit;
  const label = 'Credit the flyer’s artist';
  const href = path`#/event-edit/${id}`;
  return [{ key: 'flyer-credit', label, href, done: Boolean(credit || !flyer || !published), state: credit }];
};

/** Neither the label nor a follow-up's title says what a report is about. */
const safetyReports: Source = ({ town, account, show }) =>
  rowsOn(town.safetyReports, show.id)
    .filter(({ status }) => status !== 'draft')
    .map((report) => ({
      key: `safety:${report.id}`,
      label: 'Resolve a private safety report',
      href: path`#/work/safety/show/${show.id}?report=${report.id}`,
      restricted: 'incident',
      withheld: !reads(town, account, report),
      done: report.status === 'resolved',
      state: report.status,
    }));

const incidents: Source = ({ town, show, rights }) =>
  rowsOn(town.incidents, show.id).map(({ id, data: { sensitive, status, assignee } }) => ({
    key: `incident:${id}`,
    label: 'Resolve a private incident report',
    href: path`#/staff-show/${show.id}/incidents`,
    restricted: 'incident',
    withheld: sensitive && !rights.financial,
    done: status === 'resolved',
    state: status,
    owner: assignee,
  }));

/** A room whose records can keep a show open adds its source here. */
const groups: Record<GroupKey, [label: string, ...Source[]]> = {
  occurrence: ['Occurrence & attendance', completion, attendance, publicHistory, lateEntries],
  financial: ['Money & settlement', doorReport, moneyItems],
  work: ['Crew & assignments', shifts, tasks((task) => !isMedia(task)), handoffs, gear, audits],
  media: ['Media & credits', tasks(isMedia), photoBatches, videos, flyerCredit],
  safety: ['Incidents & care', safetyReports, incidents],
};

export const groupKeys = Object.keys(groups) as GroupKey[];

export type Need = Item & { group: GroupKey };

interface Assembled {
  groups: Record<GroupKey, CloseoutGroup>;
  needs: Need[];
}

export const assemble = (work: ShowAtWork): Assembled => {
  const needs: Need[] = [];
  const summed = groupKeys.map((key): [GroupKey, CloseoutGroup] => {
    const [label, ...sources] = groups[key];
    const items = sources.flatMap((source) => source(work));
    const open = items.filter(({ done }) => !done);
    needs.push(...open.map((item) => ({ ...item, group: key })));
    const basis = digest(items.map(({ key, done, state }) => [key, done, state])).slice(0, 16);
    return [key, { key, label, basis, outstanding: open.length, state: open.length ? 'outstanding' : 'complete' }];
  });
  return {
    groups: Object.fromEntries(summed) as Assembled['groups'],
    needs,
  };
};
