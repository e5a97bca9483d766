/** The values of a phase's fields. A fact that another record stores is read from there. */
import { isTable } from '../../../site/production/shared/phase-rules.ts';
import type { FieldValue, PhaseField, PhaseReport } from '../../../site/records/production-records.ts';
import { askedBands, confirmedLineup, sameName } from '../../booking/offers.ts';
import { runOfShowOf } from '../run-of-show/run-of-show.ts';
import { type GuidedShow, keptPhase, showStateOf } from './guides.ts';
import { lineupNames } from './lineup.ts';
import type { PhasePlan } from './phase-plans.ts';

/** The listing can be edited from the day that the date is approved until the show is over. */
export const listingEligible = ({ town, show, production }: GuidedShow): boolean =>
  production.dateRequest.status === 'approved' && ['active', 'postponed'].includes(showStateOf(town, show));

/** The bill, and before it is public also the bands that have yet to answer. */
export const plannedLineup = ({ town, show }: GuidedShow): string[] => {
  const billed = lineupNames(town, show);
  const asked = show.published ? [] : askedBands(town, show.id, 'primary');
  return [...billed, ...asked.filter((name) => !billed.some((other) => sameName(name, other)))];
};

type Linked = (guided: GuidedShow, kept: FieldValue | undefined) => FieldValue;

const linked: Record<string, Linked> = {
  // An emptied name stays empty in the guide, while the show keeps its last title.
  name: ({ show }, kept) => (kept === '' && !show.published ? '' : show.title),
  date: ({ show, production }) => (production.privateDraft ? (production.dateRequest.dates[0] ?? '') : show.date),
  genres: ({ show }, kept) => kept ?? show.genres.join(', '),
  primaryBands: plannedLineup,
  backupBands: ({ town, show }) => askedBands(town, show.id, 'backup'),
  // A band on the Show Sheet without an offer counts as confirmed.
  confirmedBands: (guided) =>
    confirmedLineup(guided.town, guided.show).filter((name) => plannedLineup(guided).includes(name)),
  ticketUrl: (guided, kept) => (listingEligible(guided) ? (guided.show.url ?? '') : (kept ?? guided.show.url ?? '')),
  runOfShow: ({ town, show }) => runOfShowOf(town, show.id).map((row) => ({ ...row })),
};

const blankOf = (field: PhaseField): FieldValue => (field.type === 'checkbox' ? false : isTable(field) ? [] : '');

export const fieldsOf = (guided: GuidedShow, plan: PhasePlan): Record<string, FieldValue> => {
  const { fields, rows } = keptPhase(guided.guide, plan.id);
  const fieldValue = (field: PhaseField) =>
    linked[field.id]?.(guided, fields[field.id]) ??
    rows[field.id]?.map(({ value }) => value) ??
    fields[field.id] ??
    blankOf(field);
  return Object.fromEntries(plan.fields.map((field) => [field.id, fieldValue(field)]));
};

export const reportOf = ({ summary, links, blocker, evidenceTaskIds }: PhaseReport): PhaseReport => ({
  summary,
  links,
  blocker,
  evidenceTaskIds,
});

/** Where to change a fact that the phase only displays by now. */
export const settledWords = ({ show, production }: GuidedShow, field: string): string | undefined => {
  if (field === 'name' && show.published) return 'The public name changes on the Show Sheet.';
  if (field === 'date' && !production.privateDraft) return 'For a different date, use Show operations → Changes.';
  return undefined;
};

/** The phase's fields, with a hint at those that now change elsewhere. */
export const definitionOf = (guided: GuidedShow, plan: PhasePlan): PhaseField[] =>
  plan.fields.map((field) => {
    const help = settledWords(guided, field.id);
    return help ? { ...field, help } : field;
  });
