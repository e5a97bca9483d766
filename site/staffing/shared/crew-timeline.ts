/** The coverage chart of one show: a line for each role, with its shifts above the run of show. */
import { html, type Markup, nothing, spaced } from '../../kit/markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { type CoverageTrack, type CoverageView, type Cue, coverageTimeline, covers } from './coverage.ts';
import { crewRoleMarkup } from './crew-roles.ts';
import './crew-timeline.css';

/**
 * Draws the coverage view that `coverageTimeline` works out: the cue labels on top, the start and
 * end of the axis, then a row for each track. Times are minutes counted from midnight of the first
 * day and may run past 1440. `placeOn` turns them into percentages of the span from `start` to
 * `end`, which the markup hands to the styles as custom properties. The bars are hidden from
 * assistive technology, so the legend under them has to say the same in words.
 */
const twoDigits = (value: number): string => String(value).padStart(2, '0');

/**
 * The hour wraps at 24: 1530 gives 25 % 24 = 1 and so "01:30" for `clockText`; `nextDay` adds the
 * words that tell it from the first day.
 */
const clockLabel = (at: number): string => clockText(`${twoDigits(Math.floor(at / 60) % 24)}:${twoDigits(at % 60)}`);

const nextDay = (at: number): string => (at >= 1440 ? ' next day' : '');

const timeLabel = (at: number): string => clockLabel(at) + nextDay(at);

const range = (from: number, to: number): string => `${timeLabel(from)} – ${timeLabel(to)}`;

const rounded = (value: number): number => Math.round(value * 100) / 100;

/** The position of a time on the chart, in percent of its width. */
const placeOn = ({ start, end }: CoverageView, at: number): number => rounded(((at - start) / (end - start)) * 100);

/** The width of a time label on a wide chart, in percent. */
const timeWidth = 7.5;

/** The main events are labelled above their lines. A label that would touch its neighbour is moved up. */
const cuesMarkup = (view: CoverageView): Markup => {
  const labels: { cue: Cue; place: number; isRaised: boolean }[] = [];
  for (const cue of view.cues) {
    // The cap of 92.5 keeps the label of a late cue from running over the right edge.
    const place = Math.min(placeOn(view, cue.at), 100 - timeWidth);
    const before = labels.at(-1);
    const touches = before !== undefined && place - before.place < timeWidth;
    // With places 10, 14 and 18 the second label is raised. The third touches the second, but goes
    // back to the lower line, 8 away from the first.
    labels.push({ cue, place, isRaised: touches && !before.isRaised });
  }
  // Labels on different lines do not limit each other, so the room of a label ends at the next one
  // on its own line, or at 100.
  return html`<ol class="coverage-cues">${labels.map(({ cue, place, isRaised }, index) => {
    const next = labels.slice(index + 1).find((label) => label.isRaised === isRaised);
    const room = rounded((next?.place ?? 100) - place);
    return html`<li class="${isRaised && 'raised'}" style="--left:${place}%;--size:${room}%"><b>${clockLabel(cue.at)}</b><span>${nextDay(cue.at)}</span> ${cue.title}</li>`;
  })}</ol>`;
};

const trackMarkup = (view: CoverageView, { role, own, gaps }: CoverageTrack): Markup => {
  const place = (at: number) => placeOn(view, at);
  const bar = (kind: string, from: number, to: number) =>
    html`<span class="${kind}" style="--left:${place(from)}%;--size:${rounded(place(to) - place(from))}%"></span>`;
  // A shift that is still `needed` gets no bar, but stays in the legend below.
  const staffed = own.filter(({ status }) => status !== 'needed');
  return html`<div class="coverage-row">
    <strong>${crewRoleMarkup(role)}</strong>
    <div class="coverage-track" aria-hidden="true">
      ${view.cues.map((cue) => html`<span class="coverage-marker" style="--at:${place(cue.at)}%"></span>`)}
      ${gaps.map(([from, to]) => bar('coverage-gap', from, to))}
      ${staffed.map((duty) => bar(`coverage-shift ${covers(duty) ? 'confirmed' : 'pending'}`, duty.start, duty.end))}
    </div>
    <ul class="coverage-legend">
      ${own.map((duty) => html`<li>${range(duty.start, duty.end)} · ${spaced(duty.status)}</li>`)}
      ${gaps.map(([from, to]) => html`<li class="coverage-unfilled">Uncovered ${range(from, to)}</li>`)}
      ${!own.length && !gaps.length && html`<li class="coverage-unfilled">Coverage needed</li>`}
    </ul>
  </div>`;
};

export const coverageMarkup = (...night: Parameters<typeof coverageTimeline>): Markup => {
  const view = coverageTimeline(...night);
  if (!view?.tracks.length) return nothing;
  return html`<section class="coverage-timeline" aria-label="Coverage across the show">
    <h3>Coverage across the show</h3>
    ${view.cues.length > 0 && cuesMarkup(view)}
    <p class="coverage-axis"><span>${timeLabel(view.start)}</span> <span>${timeLabel(view.end)}</span></p>
    ${view.tracks.map((track) => trackMarkup(view, track))}
  </section>`;
};
