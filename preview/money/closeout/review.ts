/** A show's closeout as a producer sees it. Details about money and people are for its lead and administrators. */
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { CloseoutHandoff, CloseoutNeed, CloseoutReview } from '../../../site/records/closeout-records.ts';
import { publicVenue } from '../../../site/shows/shared/public-facts.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import { isOpen } from '../../shows/listings.ts';
import { closeoutOn } from '../closeouts.ts';
import { financeOf } from '../finance/figures.ts';
import { bandsNamed, occurrenceWords, outcomeOf, reviewedPerformers } from './facts.ts';
import { followupHref, followupOf, isCovering, opensNeed, readsFollowup } from './followups.ts';
import { assemble, groupKeys, type Need } from './needs.ts';
import { candidatesOf, ownersOf, peopleOf } from './people.ts';
import { statisticsOf } from './statistics.ts';

const needView = (work: ShowAtWork, need: Need): CloseoutNeed => {
  const { key, group, restricted = '' } = need;
  const followup = followupOf(work, key);
  return {
    key,
    group,
    restricted,
    label: restricted === 'finance' && !work.rights.financial ? 'A private finance item' : need.label,
    href: opensNeed(work, need) ? need.href : '',
    followup: followup ? { id: followup.id, owner: followup.owner, due: followup.due, status: followup.status } : null,
  };
};

const handoffOf = (work: ShowAtWork, need: Need, department: string): CloseoutHandoff => {
  const { label, href } = needView(work, need);
  const followup = followupOf(work, need.key);
  const covering = isCovering(work.town, followup) ? followup : undefined;
  const isOverdue = covering && covering.due < work.town.clock.day(0, work.show.timeZone);
  return {
    id: need.key,
    department,
    label,
    href,
    owner: personOf(work.town, covering?.owner ?? (href && need.owner))?.name ?? 'Unassigned',
    due: covering?.due ?? '',
    status: isOverdue ? 'overdue' : covering ? 'assigned' : 'outstanding',
    followupHref: covering && readsFollowup(work, covering) ? followupHref(covering.id) : '',
    assignable: work.rights.financial,
  };
};

/** The bands on the bill, and others that are recorded as having played. */
export const artistsOf = ({ town, show }: ShowAtWork) =>
  bandsNamed(town, [...new Set([...show.artistIds, ...(reviewedPerformers(town, show) ?? [])])]);

export const reviewOf = (work: ShowAtWork): CloseoutReview => {
  const { town, account, show, production, rights } = work;
  const { financial: edit } = rights;
  const { status = 'open', revision = 0, reviews = {} } = closeoutOn(town, show.id) ?? {};
  const { recap = '', summary = '', history = [] } = edit ? (closeoutOn(town, show.id) ?? {}) : {};
  const { groups, needs } = assemble(work);
  const reviewed = groupKeys.flatMap((key) => {
    const review = reviews[key];
    return review ? [[key, { basis: review.basis }] as const] : [];
  });
  const candidates = candidatesOf(work);
  const outcome = outcomeOf(town, show);
  const performers = reviewedPerformers(town, show);
  const entry = town.archiveEntries.get(show.id);
  const followups = rowsOn(town.followups, show.id).filter((row) => readsFollowup(work, row));
  return {
    status,
    revision,
    reviews: Object.fromEntries(reviewed),
    recap,
    summary,
    event: { title: show.title, date: show.date, timeZone: show.timeZone ?? sceneZone },
    basis: digest([groups, followups, candidates]).slice(0, 16),
    handoffs: needs.map((need) => handoffOf(work, need, groups[need.group].label)),
    followups: followups.map(({ show, need, restricted, ...row }) => row),
    uncovered: needs.flatMap(({ key }) => (isCovering(town, followupOf(work, key)) ? [] : key)),
    lineupReviewed: performers !== null,
    actualArtistIds: performers ?? [],
    publication: entry ? { withdrawn: entry.withdrawn } : null,
    history: history.map(({ by, ...line }) => ({ ...line, byName: personName(town, by) })),
    rights: {
      edit,
      coach: edit,
      production: rights.manage,
      lead: production.lead === account.id,
      publish: rights.admin,
    },
    source: {
      occurrence: occurrenceWords(town, show),
      groups,
      completed: outcome === 'completed',
      cancelled: outcome === 'cancelled',
      needs: needs.map((need) => needView(work, need)),
      owners: ownersOf(work),
      people: peopleOf(work, edit ? candidates : []),
      statistics: statisticsOf(town, show),
      ...(edit && { financial: { outstanding: financeOf(town, show).outstanding } }),
      artists: artistsOf(work),
      candidates: edit ? candidates.map(({ record, ...candidate }) => candidate) : [],
      event: { publicId: isOpen(show) ? show.id : '' },
    },
  };
};

const together = new Intl.ListFormat('en-US');

/** Made of public facts alone, since it may become the public recap. */
export const recapDraft = ({ town, show }: ShowAtWork): string => {
  const performers = reviewedPerformers(town, show);
  const outcome = outcomeOf(town, show);
  const venue = publicVenue(show);
  const names = together.format(bandsNamed(town, performers ?? show.artistIds).map(({ name }) => name));
  const verb = { completed: 'took place on', cancelled: 'was planned for', not_verified: 'was scheduled for' }[outcome];
  const artist = show.flyerCredit?.name || show.flyer?.credit;
  return [
    `${show.title} ${verb} ${dayLabel(show.date, { empty: 'an open date' })}${venue && ` (${venue})`}.`,
    outcome === 'cancelled' && 'It was cancelled.',
    names && (performers ? `${names} played.` : `On the bill: ${names}.`),
    artist && `Flyer by ${artist}.`,
  ]
    .filter(Boolean)
    .join('\n');
};
