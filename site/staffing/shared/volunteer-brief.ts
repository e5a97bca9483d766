/** The brief of volunteer and street-team work, for offers and accepted shifts. */
import type { Markup } from '../../kit/markup.ts';
import { type Fact, facts, section } from '../../kit/parts.ts';
import type { VolunteerPreparation } from '../../records/shift-records.ts';

/**
 * Turns a volunteer brief, which may be partial or absent, into a section of facts. A row without
 * a value stays and says that it was not supplied, so a gap can be seen; the benefit rows appear
 * when there is a snapshot.
 */
type Brief = Partial<VolunteerPreparation>;

/**
 * Blank parts go together with their separator. If all are blank the result is '', which later
 * becomes the "Not supplied" text.
 */
const joined = (...words: (string | undefined)[]): string => words.filter(Boolean).join(' · ');

const ageOf = ({ agePolicy = 'unknown', ageDetails }: Brief): string => {
  // The default value covers a policy left undefined; the first test also catches null and ''.
  if (!agePolicy || agePolicy === 'unknown') return 'Not confirmed · ask the supervisor';
  return agePolicy === 'all_ages' ? 'All ages' : joined(agePolicy, ageDetails);
};

export const volunteerRequirementSummary = (given?: Brief | null): Markup => {
  const brief = given ?? {};
  const benefit = brief.benefitSnapshot;
  const rows = {
    Age: ageOf(brief),
    'Physical tasks': brief.physical,
    'Accessibility / arrangements': brief.accessibility,
    Training: brief.training,
    Breaks: brief.breaks,
    Supplies: brief.supplies,
    ...(benefit && {
      'Funded benefit': joined(benefit.name, benefit.value),
      'Provider / fulfillment': joined(benefit.provider, benefit.fulfillment),
      'Benefit support / exclusions': joined(benefit.support, benefit.exclusions),
    }),
  };
  const known = Object.entries(rows).map(([term, value]): Fact => [term, value || 'Not supplied · ask the supervisor']);
  return section('Task requirements', facts(known), { level: 3 });
};
