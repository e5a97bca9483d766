/** How the specialists' desks write people, times and typed text, and the ticks of their forms. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import type { NamedPerson } from '../../records/volunteer-records.ts';

export const personLabel = (person: NamedPerson | null | undefined): string =>
  person ? `${person.name} · @${person.username}` : 'Not assigned';

export const personChoices = (people: readonly WorkPerson[]) =>
  people.map((one) => [one.id, personLabel(one)] as const);

export const timeLabel = (time: string | undefined): string => clockText(time) || 'Not provided';

export const momentLabel = (instant: string | undefined, zone: string): string =>
  instantLabel(instant, { zone, empty: 'Not recorded' });

/** With its line breaks. */
export const written = (words: Value): Markup => html`<p class="as-typed">${words}</p>`;

/** It must be ticked, and is never ticked again for somebody. */
export const consent = (label: string, name = 'confirm'): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" required data-consent>${label}</label>`;
