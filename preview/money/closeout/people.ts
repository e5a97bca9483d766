/** The people of a show: possible owners of follow-ups, and the contributions that each may have made. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import type { CloseoutSource, ContributionCandidate } from '../../../site/records/closeout-records.ts';
import type { ContributionType } from '../../../site/records/participation-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { isHere } from '../../account/people.ts';
import { contributionTypes, type Evidence } from '../../book/participation/ledger.ts';
import { holdersOf } from '../../operations/desk-news.ts';
import { isEngaged } from '../../operations/partners.ts';
import { byName } from '../../pages/access/listing.ts';
import { teamIds } from '../../pages/advances.ts';
import { producersOf, type ShowAtWork } from '../../production/productions.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { namedPerson } from '../../staff/paging.ts';
import { isCovered, isHeld, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { bandsNamed, reviewedPerformers } from './facts.ts';

const present = (town: Town, ids: (string | undefined)[]) =>
  [...new Set(ids)]
    .flatMap((id) => {
      const account = town.accounts.get(id ?? '');
      return (account && isHere(account) && namedPerson(town, id)) || [];
    })
    .sort(byName);

/** Those who run the show, or said yes to work on it. */
const crewOf = ({ town, show: { id }, production }: ShowAtWork): (string | undefined)[] => [
  ...producersOf(town, id),
  ...Object.values(production.positions).flat(),
  ...shiftsOn(town, id).map((shift) => (isHeld(shift) || isCovered(shift) ? shift.account : undefined)),
  ...tasksOn(town, id).map(({ assignee, acceptedAt }) => acceptedAt && assignee),
  ...rowsOn(town.partners, id).map((partner) => (isEngaged(partner) ? partner.owner : undefined)),
];

export const ownersOf = (work: ShowAtWork): CloseoutSource['owners'] =>
  present(work.town, [...crewOf(work), ...holdersOf(work.town, 'admin')]).map((person) => {
    const isTrusted = person.id === work.production.lead || isAdministrator(work.town.accounts.get(person.id));
    return { ...person, finance: isTrusted, incident: isTrusted };
  });

export const peopleOf = (work: ShowAtWork, candidates: Candidate[]): CloseoutSource['people'] =>
  present(work.town, [
    ...crewOf(work),
    ...candidates.map(({ personId }) => personId),
    ...rowsOn(work.town.followups, work.show.id).map(({ owner }) => owner),
  ]);

export interface Candidate extends ContributionCandidate {
  type: ContributionType;
  /** The entry that the participation ledger already has for it. */
  record?: Evidence | undefined;
}

type Claim = [person: string | undefined, type: ContributionType, label: string];

/** What the show's records suggest. None of it counts until a reviewer has checked it. */
const claimsOn = ({ town, show }: ShowAtWork): Claim[] => [
  ...bandsNamed(town, reviewedPerformers(town, show) ?? show.artistIds).flatMap(({ id, name }) =>
    teamIds(town, id).map((person): Claim => [person, 'performed', name]),
  ),
  ...shiftsOn(town, show.id)
    .filter(isCovered)
    .map(
      ({ account, terms }): Claim => [
        account,
        terms.compensation === 'paid' ? 'worked' : 'volunteered',
        `${crewRoleName(terms.role)} shift`,
      ],
    ),
  ...rowsOn(town.partners, show.id)
    .filter((partner) => partner.type === 'vendor' && isEngaged(partner))
    .map(({ owner, title }): Claim => [owner, 'vended', title]),
  ...rowsOn(town.photoBatches, show.id)
    .filter(({ status }) => status === 'approved' || status === 'published')
    .map(({ account }): Claim => [account, 'credited_media', 'Delivered photos']),
  ...tasksOn(town, show.id)
    .filter((task) => task.kind === 'flyer' && task.approvedDeliveryId && isFinishedTask(task))
    .map(({ assignee, title }): Claim => [assignee, 'credited_design', title]),
];

/** Each person with each kind of contribution. The reviewer's own ones are left to others. */
export const candidatesOf = (work: ShowAtWork): Candidate[] => {
  const { town, account, show } = work;
  const records = [...town.participation.values()].filter(
    (record) => record.show === show.id && contributionTypes.some((type) => type === record.type),
  );
  const recorded = records.map(({ account, type, source }): Claim => [account, type as ContributionType, source]);
  const found = new Map<string, Candidate>();
  for (const [personId, type, label] of [...claimsOn(work), ...recorded]) {
    const key = `${personId}:${type}`;
    if (!personId || !town.accounts.has(personId) || found.has(key)) continue;
    const own = records.filter((record) => record.account === personId && record.type === type);
    const record = own.find(({ status }) => status === 'accepted') ?? own.at(-1);
    const status = record?.status ?? 'unreviewed';
    const isOwn = personId === account.id && isOpenCandidate({ status });
    found.set(key, { key, personId, type, label, record, status: isOwn ? 'needs_another_reviewer' : status });
  }
  return [...found.values()];
};

export const isOpenCandidate = ({ status }: { status: string }): boolean =>
  status === 'pending' || status === 'unreviewed';
