/** How a band answers a request of production: section by section where sections were asked for, or in one text. */

import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { judged } from '../../kit/parts/meanings.ts';
import { actions, asTyped, badge, facts, linkButton, stack } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { counted } from '../../kit/words.ts';
import type { AdvanceRequest, GuestListWay } from '../../records/band-records.ts';
import type { BandPlan } from '../../records/booking-records.ts';
import { requestWords, sectionName } from './packet-words.ts';

const prefix = 'answer.';

/** `whole` is the field for one text. */
export const answerFields = ({ requestedFields = [], answers }: AdvanceRequest, whole: Markup): Markup | Markup[] =>
  requestedFields.length
    ? requestedFields.map((key) =>
        area(prefix + key, sectionName(key), answers?.[key], html`maxlength="3000" rows="2"`),
      )
    : whole;

export const requestBadge = (request: AdvanceRequest): Markup =>
  badge(request.status, requestWords(request), request.status === 'draft' ? 'open' : judged(request.status));

/** In place of the form once production has accepted the answer: a change is asked for on the advance's own page. */
export const acceptedAnswer = ({ artistId, response }: AdvanceRequest, show: string): Markup =>
  stack(
    [
      asTyped(response),
      actions(
        linkButton(path`#/work/booking/artist/${artistId}/show/${show}`, 'Ask production for a change', {
          small: true,
        }),
      ),
    ],
    { gap: 'tight' },
  );

/** What such a form answers, as it is sent. */
export const answerIn = (data: FormData): { answers: Record<string, string> } | { response: string } => {
  const sections = [...data].filter(([name]) => name.startsWith(prefix));
  return sections.length
    ? { answers: Object.fromEntries(sections.map(([name, value]) => [name.slice(prefix.length), String(value)])) }
    : { response: String(data.get('response') ?? '') };
};

/** The way from a show of a band to the names of its guests. */
const guestListWay = (way: GuestListWay, leads: boolean): Value =>
  'assignment' in way
    ? linkButton(
        path`#/work/partners/${way.assignment}?at=guests`,
        way.named ? `${counted(way.named, 'guest')} named` : 'Name your guests',
        { kind: leads && !way.named ? 'primary' : undefined, small: true },
      )
    : way.reason;

const setLabel = ({ time, end, dayOffset }: BandPlan['sets'][number]): string =>
  clockText(time) + (end ? ` – ${clockText(end)}` : '') + (dayOffset ? ' / next day' : '');

/** When the band has to be there, when it plays, and whom it asks. `guestsLead`: missing guests are the page's next step. */
export const planFacts = (
  { arrival, arrivalSource, sets, contact, guestList }: BandPlan,
  { guestsLead = false } = {},
): Markup =>
  facts([
    ['Arrival', arrival ? `${clockText(arrival)} / ${arrivalSource}` : arrivalSource],
    ['Your set', sets.map(setLabel).join(', ') || 'Not confirmed'],
    ['Designated show contact', contact],
    guestList && ['Guest list', guestListWay(guestList, guestsLead)],
  ]);
