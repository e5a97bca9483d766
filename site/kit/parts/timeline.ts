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
  /** What is happening at this moment. */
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

interface TimelineLooks extends Extras {
  /** Its times are whole dates: a wider gutter, and on a phone the time stands above. */
  history?: boolean;
  empty?: Value;
  label?: string;
}

export const timeline = (entries: readonly TimelineEntry[], looks: TimelineLooks = {}): Markup => {
  if (!entries.length) return looks.empty ? emptyLine(looks.empty) : nothing;
  return html`<ol ${outer(classes('timeline', looks.history && 'history'), looks)}${optional('aria-label', looks.label)}>${entries.map(entry)}</ol>`;
};
