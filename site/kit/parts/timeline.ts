/** Things in the order of their times: a run of show, cues, a history, comments. */
import { html, type Markup, nothing, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, optional, outer } from './extras.ts';
import { emptyLine } from './notes.ts';
import type { Tone } from './tones.ts';

export interface TimelineEntry extends Extras {
  time: Value;
  title: Value;
  line?: Value;
  stamp?: Value;
  body?: Value;
  tone?: Tone | undefined;
  /** This entry is happening at the moment. */
  now?: boolean;
}

const entry = ({ time, title, line, stamp, body, tone, now, ...extras }: TimelineEntry): Markup =>
  html`<li ${outer('timeline-entry', extras)}${optional('data-tone', tone)}${optional('aria-current', now && 'time')}>
    <span class="timeline-time">${time}</span>
    <div class="timeline-words">
      <p class="timeline-title"><span>${title}</span> ${stamp}</p>
      ${isGiven(line) && html`<p class="timeline-line">${line}</p>`}${body}
    </div>
  </li>`;

interface TimelineOptions extends Extras {
  /** The times are full dates. They get a wider column, and on a phone they stand above their entries. */
  history?: boolean;
  empty?: Value;
  label?: string;
}

export const timeline = (entries: readonly TimelineEntry[], options: TimelineOptions = {}): Markup => {
  if (!entries.length) return options.empty ? emptyLine(options.empty) : nothing;
  return html`<ol ${outer(classes('timeline', options.history && 'history'), options)}${optional('aria-label', options.label)}>${entries.map(entry)}</ol>`;
};
