/** A changed rule sends the reports that were judged by the old one back for review. */
import { path } from '../../../site/kit/answers.ts';
import { ruleFields } from '../../../site/production/shared/planning-defaults.ts';
import type { PhaseId, PromoterRules } from '../../../site/records/production-records.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import type { Town } from '../../server/town.ts';
import { type KeptGuide, keptPhase, showStateOf } from '../guide/guides.ts';
import { changeProduction, producersOf } from '../productions.ts';

type Rule = keyof PromoterRules;

/**
 * Show types that have bounds of their own. An empty list is still a list, so 'three' does not
 * fall back to the normal bounds and no changed rule touches its proposal.
 */
const billRules: Record<string, Rule[]> = { three: [], night: ['nightMin', 'nightMax'], day: ['nightMin', 'dayMax'] };

const rulesOf = (guide: KeptGuide): [PhaseId, Rule[]][] => [
  ['proposal', billRules[String(keptPhase(guide, 'proposal').fields.showType)] ?? ['normalMin', 'normalMax']],
  ['assets', ['lineupPercent']],
  ['showweek', ['guestSlots', 'guestCutoffHours']],
];

export const changeRules = (town: Town, actor: Account, rules: PromoterRules): void => {
  // The comparison has to come before the assignment below. After it, the old and new values would
  // be equal and nothing would count as changed.
  const changed = ruleFields.filter(([rule]) => rules[rule] !== town.guideRules[rule]);
  Object.assign(town.guideRules, rules);
  for (const [id, guide] of town.guides) {
    const show = town.shows.get(id);
    if (!show || !['active', 'postponed'].includes(showStateOf(town, show))) continue;
    for (const [phase, own] of rulesOf(guide)) {
      // Just the latest submission of a phase is marked; earlier ones stay as they were.
      const report = keptPhase(guide, phase).submissions.at(-1);
      const labels = changed.filter(([rule]) => own.includes(rule)).map(([, label]) => label);
      // A report still waiting for its review is marked as well as a passed one. A report with
      // another review status is left alone.
      if (!report || !labels.length || (report.review && report.review.status !== 'passed')) continue;
      // The set keeps a label from being listed twice when the same rule changes again before a
      // new submission.
      report.changedRules = [...new Set([...(report.changedRules ?? []), ...labels])];
      changeProduction(town, id, actor.id, `Rule changed: ${labels.join(', ')}`);
      const news = {
        text: `${show.title}: a rule changed. Submit the phase again.`,
        href: path`#/production/${id}/${phase}`,
      };
      for (const account of producersOf(town, id))
        tell(town, { ...news, account, kind: 'work', actor: actor.id, show: id });
    }
  }
};
