/** The requirements that a phase must meet before it is handed in, and those that staff have waived. */
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import type { FieldValue, PhaseField, PhaseId, Requirement } from '../../../site/records/production-records.ts';
import { digest } from '../../server/http.ts';
import { isDone, tasksOn } from '../tasks/tasks.ts';
import { knownArrival } from './arrival.ts';
import { type GuidedShow, type KeptException, type KeptPhase, keptPhase } from './guides.ts';
import type { PhasePlan } from './phase-plans.ts';
import { plannedLineup } from './phase-values.ts';

/** `facts` are what it was judged on: when they change, an exception has to be granted again. */
export interface Need extends Requirement {
  /**
   * Compared by digest in standingException, so it holds just the values whose change should end a
   * waiver, not everything the check reads.
   */
  facts: unknown;
}

type Fields = Record<string, FieldValue>;

/**
 * A field type decides what counts as an answer: an address must pass httpsAddress, a list needs
 * an entry, text needs more than spaces, and anything else must be exactly true. A checkbox set to
 * false is therefore unfilled.
 */
const isFilled = ({ type }: PhaseField, value: FieldValue | undefined): boolean => {
  if (type === 'url') return Boolean(httpsAddress(String(value)));
  // Lists of posts are held to more: one row with an empty cell leaves the whole field unfilled.
  if (Array.isArray(value))
    return value.length > 0 && (type !== 'posts' || value.every((row) => Object.values(row).every(Boolean)));
  return typeof value === 'string' ? value.trim() !== '' : value === true;
};

const rules: Partial<Record<PhaseId, (guided: GuidedShow, fields: Fields) => Need>> = {
  proposal: ({ town }, { showType, primaryBands }) => {
    const { normalMin, normalMax, nightMin, nightMax, dayMax } = town.guideRules;
    // Both bounds are inclusive. For "three" they are equal, so the label reads "3 bands for this
    // type of show" and a lineup of 4 is not done. A show type that is not listed here, or not
    // chosen yet, falls back to the normal range.
    const sizes: Record<string, number[]> = { three: [3, 3], night: [nightMin, nightMax], day: [nightMin, dayMax] };
    const [least = 0, most = 0] = sizes[String(showType)] ?? [normalMin, normalMax];
    const { length } = primaryBands as string[];
    const label = `${least === most ? least : `${least} to ${most}`} bands for this type of show`;
    // The facts hold the number of bands, not their names: swapping one band for another keeps an
    // exception, while adding one ends it.
    return { key: 'rule:lineup-size', label, done: length >= least && length <= most, facts: [showType, length] };
  },
  assets: (guided, { confirmedBands }) => {
    const confirmed = (confirmedBands as string[]).length;
    const all = plannedLineup(guided).length;
    const share = guided.town.guideRules.lineupPercent;
    // Without the first test an empty lineup would pass, as 0 >= 0. With a share of 60, 3 of 5
    // bands pass (300 >= 300) and 2 of 5 do not (200 < 300).
    const done = all > 0 && confirmed * 100 >= all * share;
    return { key: 'rule:confirmed', label: `${share}% of the lineup confirmed`, done, facts: [confirmed, all] };
  },
};

const hasProof = ({ links, evidenceTaskIds }: KeptPhase): boolean =>
  links.some(httpsAddress) || evidenceTaskIds.length > 0;

/** The valid exception for a requirement. If its facts have changed, the exception is marked as invalid here. */
export const standingException = ({ town }: GuidedShow, kept: KeptPhase, need: Need): KeptException | undefined => {
  // Revoked and invalidated exceptions stay in the list as a record, so they have to be skipped
  // here.
  const exception = kept.exceptions.find(
    ({ key, revoked, invalidatedAt }) => key === need.key && !revoked && !invalidatedAt,
  );
  if (!exception || exception.facts === digest(need.facts)) return exception;
  // This writes to the kept exception even when the caller is just reading needs. The stamp is
  // final: if the facts are judged once in their changed state and then return to the old ones,
  // staff still have to grant a new exception.
  exception.invalidatedAt = town.clock.stamp();
  return undefined;
};

/**
 * Collects the needs in a fixed order: required fields, the rule of the phase, tasks that hold it,
 * proof, blocker. Exceptions are applied last, over all of them alike. The facts of a field are
 * what the phase itself holds, not the value borrowed from other records.
 */
export const needsOf = (guided: GuidedShow, plan: PhasePlan, fields: Fields): Need[] => {
  const kept = keptPhase(guided.guide, plan.id);
  // An empty field shows the value that other records have, so it counts as filled.
  const known: Fields = knownArrival(guided.town, guided.show);
  // Looks through all submissions, not just the last, so a request for proof still counts after
  // the phase is handed in again.
  const wantsProof = kept.submissions.some(({ review }) => review?.status === 'proof_required');
  const needs = [
    ...plan.fields
      .filter(({ required }) => required)
      .map((field) => ({
        key: field.id,
        label: field.label,
        done: isFilled(field, fields[field.id] || known[field.id]),
        facts: fields[field.id],
      })),
    rules[plan.id]?.(guided, fields),
    ...tasksOn(guided.town, guided.show.id)
      .filter(({ holdsPhase, guidePhase, status }) => holdsPhase && guidePhase === plan.id && status !== 'cancelled')
      .map((task) => ({
        key: `task:${task.id}`,
        label: `Approved: ${task.title}`,
        done: isDone(task),
        facts: task.id,
      })),
    wantsProof && {
      key: 'evidence',
      label: 'Proof for K.X',
      done: hasProof(kept),
      facts: [kept.links, kept.evidenceTaskIds],
    },
    kept.blocker.trim() !== '' && { key: 'blocker', label: 'Resolve the recorded blocker', done: false, facts: '' },
  ].filter((need): need is Need => Boolean(need));
  return needs.map((need) => {
    // A waived need reads as done, so a caller that must tell "met" from "waived" has to look at
    // its exception. The facts are kept as they were, which lets decideException digest them
    // again.
    const waived = standingException(guided, kept, need);
    return waived
      ? { ...need, done: true, exception: { reason: waived.reason, replacement: waived.replacement } }
      : need;
  });
};
