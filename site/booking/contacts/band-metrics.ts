/** The cards with a band's figures, each with an explanation of its source. */
import { html, type Markup } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BandBookingFacts, BookedArtist, CountKey } from '../../records/contact-records.ts';
import { pullRule, reliabilityRule } from '../shared/band-scores.ts';
import { count, metricLabels, score } from './metric-words.ts';

export type BandMetricFact = readonly [label: string, value: string, notes: Markup];

/**
 * A `false` entry yields no paragraph of its own, so a caller can put a sentence behind a
 * condition and still pass a flat list.
 */
const paragraphs = (...texts: (string | false)[]): Markup => html`${texts.map((text) => text && html`<p>${text}</p>`)}`;

/**
 * Looked up by the `source` recorded for a count. `listenerSource` says "No count recorded" for
 * any key that isn't listed here.
 */
const sources: Record<string, string> = {
  synced: 'Last successful Instagram refresh',
  manual: 'Manually recorded',
  archive: 'Imported roster snapshot',
};

/**
 * The sentences begin with a space because `listenerSource` puts them straight after a period. A
 * status that isn't listed gets the sentence about waiting for a refresh instead.
 */
const instagramStates: Record<string, string> = {
  synced: '',
  manual: '',
  unavailable: ' Meta cannot read this account right now.',
  unlinked: ' No Instagram account is linked.',
};

/**
 * Builds one sentence from source and date, then adds the account state for Instagram alone. With
 * source `manual` and a date, the note reads "Manually recorded · ", the day and a period.
 */
const listenerSource = ({ metricSources, instagramStatus }: BookedArtist, key: CountKey): Markup => {
  const { source = '', date } = metricSources?.[key] ?? {};
  // A date wins over everything else. Without one, source `missing` drops the date part, since "No
  // count recorded" already explains the gap. Other sources admit that the date is unavailable.
  const when = date ? ` · ${dayLabel(date)}` : source === 'missing' ? '' : ' · date unavailable';
  const state =
    key === 'instagram' ? (instagramStates[instagramStatus] ?? ' Waiting for the next successful refresh.') : '';
  return paragraphs(`${sources[source] ?? 'No count recorded'}${when}.${state}`);
};

const { points, announced, halfLife, credit, start } = reliabilityRule;
/**
 * The names are given by position, so the properties of `points` must stay in the order low,
 * medium, high, critical. Whole numbers are printed as they are and others with two decimals: 2
 * stays 2, and 0.5 becomes 0.50.
 */
const [low, medium, high, critical] = Object.values(points).map((one) =>
  Number.isInteger(one) ? one : one.toFixed(2),
);
const [leastGrowth, mostGrowth] = pullRule.growth;

/**
 * A `reliabilitySource` found here replaces the formula in `reliabilityNotes`. `default` is simply
 * one of those source values, not a fallback. Any unlisted source, such as `recorded`, gets the
 * formula.
 */
const reliabilitySummaries: Record<string, string> = {
  manual: 'Operations set this score manually.',
  default: `${start}% starting score for a band with no past K.X shows and no scored incidents.`,
};

/**
 * Joins the parts that exist, then turns every run of characters other than letters, digits and
 * spaces into one space. "2026-03-01", "High" and "Late load-in" become "2026 03 01 high late load
 * in". Letters of any script survive because the pattern uses Unicode classes.
 */
const incidentLine = ({ date, impact, title }: BandBookingFacts['incidents'][number]): string =>
  [date, impact, title]
    .filter(Boolean)
    .join(' ')
    .toLowerCase()
    .replace(/[^\p{L}\p{N} ]+/gu, ' ');

/**
 * Explains the score but doesn't compute it; the number on the card is `facts.reliability`.
 * `toFixed(4)` limits the penalty to four decimals, and `Number` then removes trailing zeros, so
 * 1.5000 reads 1.5. As an example of the formula, 1.5 points over 4 past shows with a credit of 2
 * give 100 × (1 − 1.5 ÷ 6) = 75.
 */
const reliabilityNotes = (facts: BandBookingFacts): Markup => {
  const { reliabilitySource: source, penalty, past, incidentCount } = facts;
  // Without the permission the list is left out, but the number of scored incidents is still
  // shown, because it comes from `incidentCount` and not from the list.
  const incidents = facts.canViewIncidentDetails ? facts.incidents : [];
  return html`${paragraphs(
    reliabilitySummaries[source] ??
      `100 × (1 − ${Number(penalty.toFixed(4))} weighted points ÷ (${past.length} past shows + ${credit})), rounded and floored at zero.`,
    `${count(incidentCount)} scored ${incidentCount === 1 ? 'incident' : 'incidents'}.`,
    source === 'recorded' &&
      `Low, medium, high and critical incidents start at ${low}, ${medium}, ${high} and ${critical} points. Advance communication reduces the weight by ${announced}%. Weight halves ${halfLife.words}.`,
  )}${incidents.length > 0 && html`<ul>${incidents.map((incident) => html`<li>${incidentLine(incident)}</li>`)}</ul>`}`;
};

/**
 * `manual` and `estimated` have their own explanations. Any other source is treated as imported or
 * absent, depending on `importedPull`, which matches the cases in `pullValue`.
 */
const pullNotes = ({ pullSource, importedPull, samples }: BookedArtist): Markup => {
  if (pullSource === 'manual') return paragraphs('Operations set this estimate manually.');
  if (pullSource !== 'estimated')
    return paragraphs(
      importedPull
        ? 'From the imported roster. A range sorts by its midpoint.'
        : 'No recorded set crowd counts or imported pull.',
    );
  // The percentages are read from `pullRule`, so these sentences follow a change of the numbers
  // but not a change of the method. The lower growth bound is negated because the text already has
  // a minus sign: −10 prints as "−10%".
  return paragraphs(
    `${count(samples)} set ${samples === 1 ? 'count' : 'counts'}. The estimate subtracts a shared-audience share from the recorded crowd, then blends in past pull and measured Spotify growth when available.`,
    `Shared audience is ${pullRule.sharedWithOthers}% of the other bands’ average crowd plus ${pullRule.sharedWithRest}% of the remaining room, or ${pullRule.sharedAlone}% of the room if no other sets were counted. Prior pull gets ${pullRule.prior}% weight when other sets were counted, or ${pullRule.priorAlone}% when they weren’t.`,
    `Recent Morvane and overall listener growth can adjust the result by −${-leastGrowth}% to +${mostGrowth}%. The estimate stays between zero and the actual set crowd. Set weights halve every ${pullRule.halfLifeDays} days and are lower when counts are incomplete.`,
  );
};

/**
 * Manual and estimated figures carry their source, as in "120 estimated". Otherwise the imported
 * text is shown unchanged, which keeps a range readable, and the count is used only if there is no
 * such text.
 */
const pullValue = ({ pull, pullSource, importedPull }: BookedArtist): string =>
  ['manual', 'estimated'].includes(pullSource) ? `${count(pull)} ${pullSource}` : importedPull || count(pull);

/**
 * Only null and undefined give a dash. Zero is a real distance, for a show on the selected day,
 * and reads "0 days".
 */
const days = (value: number | null): string => (value == null ? '—' : `${value} days`);

/**
 * The order of this array is the order of the cards. The contact card depends on whether the
 * property `contact` exists, not on its value: a null contact still gets a card with an empty
 * value, while an artist without the property gets none.
 */
export const bandMetricFacts = (facts: BandBookingFacts): BandMetricFact[] => {
  const { artist } = facts;
  const card = (label: string, value: string, note: string): BandMetricFact => [label, value, paragraphs(note)];
  return [
    ['Pull', pullValue(artist), pullNotes(artist)],
    ['Reliability', score('reliability', facts.reliability), reliabilityNotes(facts)],
    card('Home', artist.hometown, 'The booking roster uses the band’s saved hometown or an Operations override.'),
    ...(['local', 'listeners', 'instagram'] as const).map(
      (key): BandMetricFact => [metricLabels[key], count(artist[key]), listenerSource(artist, key)],
    ),
    card(
      'Since last K.X show',
      days(facts.since),
      'Days from the last recorded bill to the selected show date or today.',
    ),
    card(
      'Until next K.X show',
      days(facts.until),
      'Days from the selected show date or today to the next recorded bill.',
    ),
    ...('contact' in artist
      ? [card('Booking contact', artist.contact ?? '', 'From the private booking roster or an Operations update.')]
      : []),
  ];
};
