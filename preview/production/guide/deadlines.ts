/** When each phase is due: by the standard timeline, by its preset, or as staff decided. */
import { dayAfter, noonOf } from '../../../site/kit/time/show-days.ts';
import type { PhaseId } from '../../../site/records/production-records.ts';
import type { Day } from '../../../site/records/show-records.ts';
import type { GuidedShow } from './guides.ts';
import { phasePlans } from './phase-plans.ts';

/** Deadlines of the last two phases, in days from the show. The other phases take a week each from the start. */
const fromShow: Partial<Record<PhaseId, number>> = { showweek: -1, postshow: 7 };

const wholeLead = 56;

export const daysBetween = (from: Day, to: Day): number => Math.round((+noonOf(to) - +noonOf(from)) / 86_400_000);

export const startOf = ({ guide, show }: GuidedShow): Day => guide.startDate ?? dayAfter(show.date, -wholeLead);

/** A preparation's deadline. If work began late, it is closer to the show, so that nothing is due before the start. */
export const preparationDue = ({ guide, show }: GuidedShow, daysBefore: number): Day => {
  const lead = guide.startDate ? Math.max(0, daysBetween(guide.startDate, show.date) - 1) : wholeLead;
  return dayAfter(show.date, -Math.min(daysBefore, Math.ceil((lead * daysBefore) / wholeLead)));
};

const weekOf = (phase: PhaseId): number => phasePlans.findIndex(({ id }) => id === phase) + 1;

const offsetOf = ({ guide }: GuidedShow, phase: PhaseId): number | undefined => guide.offsets[phase] ?? fromShow[phase];

export const standardDue = (guided: GuidedShow, phase: PhaseId, start = startOf(guided)): Day => {
  const offset = offsetOf(guided, phase);
  return offset === undefined ? dayAfter(start, weekOf(phase) * 7 - 1) : dayAfter(guided.show.date, offset);
};

export const dueOf = (guided: GuidedShow, phase: PhaseId): Day =>
  guided.guide.phases[phase]?.deadline?.due ?? standardDue(guided, phase);

export const dueRule = (guided: GuidedShow, phase: PhaseId): string => {
  const offset = offsetOf(guided, phase);
  if (offset === undefined) return `End of week ${weekOf(phase)} from the workflow start`;
  const days = Math.abs(offset);
  return days
    ? `${days} ${days === 1 ? 'day' : 'days'} ${offset < 0 ? 'before' : 'after'} the show`
    : 'On the show day';
};

/** Warnings about phases that are due only after the show. */
export const scheduleWarnings = (guided: GuidedShow): string[] =>
  phasePlans
    .filter(({ id }) => id !== 'postshow' && guided.show.date !== '' && dueOf(guided, id) > guided.show.date)
    .map(({ title }) => `${title} is due after the show.`);
