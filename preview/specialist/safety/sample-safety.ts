/** Sample briefs, and reports in every state. */
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { showNamed } from '../desk-facts.ts';
import { briefOf, saveDetail } from './briefs.ts';
import { reviewSteps, saveReport } from './reports.ts';

const details = {
  escalation: 'Call 911, then radio the duty manager on channel 2. Somebody meets the ambulance at the yard gate.',
  exits: 'Main doors, the yard gate and the stage-left fire door. Assemble at the bus shelter across the street.',
  medical: 'The kit and the defibrillator hang behind the bar. The vestry is the quiet room.',
  entry: 'All ages. Wristbands for 21 and over. No glass, no re-entry after midnight.',
};

export const seed = (town: Town): void => {
  // `more` changes only the copy of the show that is handed to `saveDetail`, not the stored show.
  // The brief's revision is read again for each key, so that each save starts from the state the
  // previous one left.
  const supply = (id: string, more: object = {}) => {
    for (const [key, value] of Object.entries(details))
      saveDetail(
        town,
        { ...showNamed(town, id), ...more },
        { key, value, source: 'The venue’s duty manager', revision: briefOf(town, id).revision },
      );
  };
  supply('rust-carnival');
  supply('low-tide-signal');
  // Written for an earlier venue, so this brief has to be checked again.
  supply('exit-sign', { venue: 'Union Hall 9', venueId: '' });

  const [ines, rafa] = ['ines.k', 'rafa.d'].map(sampleId) as [string, string];
  // `more` comes last, so a caller can replace a default, such as `submit` for a draft. The saved
  // report is returned for the review steps below.
  const report = (show: string, reporter: string, reviewerId: string, body: string, more: object = {}) =>
    saveReport(town, show, sampleId(reporter), {
      day: town.clock.day(-1),
      time: '16:30',
      location: 'The yard',
      immediate: 'Taped it off.',
      body,
      reviewerId,
      submit: true,
      ...more,
    });
  // 20 × 3,600,000 ms is 72,000,000 ms, so the time given to `earlier` lies 20 hours before the
  // town's present.
  earlier(town, town.clock.now() - 20 * 3_600_000, () => {
    // A draft, with its text broken off in the middle of a sentence.
    report('rust-carnival', 'gus.m', ines, 'At the walk-through the yard light by the', { submit: false });
    report('rust-carnival', 'gus.m', ines, 'The yard gate was chained shut at the walk-through.', {
      location: 'Yard gate',
    });
    const help = report(
      'rust-carnival',
      'omar.b',
      rafa,
      'Somebody followed me along the flyer route. I would like a second person next time.',
      { help: true },
    );
    // This report stops at acknowledged, while the one from `coat-check-blues` goes on to
    // resolved, so both states can be seen. The steps are looked up by name, hence the optional
    // calls.
    reviewSteps.acknowledge?.(town, help, rafa, {});
    const step = report('coat-check-blues', 'lena.w', rafa, 'A guest slipped on the wet step and got up unhurt.', {
      time: '21:10',
      location: 'Front step',
      immediate: 'Dried the step and put out the mat.',
    });
    reviewSteps.acknowledge?.(town, step, rafa, {});
    reviewSteps.resolve?.(town, step, rafa, { response: 'The venue has ordered grip tape.' });
    // A report whose reviewer has left the show's team.
    report('rust-carnival', 'gus.m', ines, 'Two of the fire barrels have no lid.', {
      location: 'Fire barrels',
    }).reviewerId = sampleId('ruth.n');
  });
};
