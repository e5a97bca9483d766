/** The facts of one accepted call, on the call sheet and on My Work. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dotted, facts, hint, linkButton, note, stamp } from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { changedFrom } from '../../operations/shared/desk-words.ts';
import type { CalledShow, CrewCall } from '../../records/crew-call-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';

/**
 * The default `{}` lets an undefined `before` or `after` be destructured like a real show. Empty
 * parts are dropped before the join, so no separator is left dangling, and when nothing remains
 * the text is 'Unrecorded'.
 */
const showWords = ({ date, doorsTime, time, venue }: CalledShow = {}): string =>
  [date && dayLabel(date), clockText(doorsTime), clockText(time), venue].filter(Boolean).join(' · ') || 'Unrecorded';

/**
 * Missing facts read 'Pending'. A proposed call is added as a warning below the accepted one and
 * does not replace it, since it still needs a reply. For a change, `changedFrom` is called twice
 * with its arguments swapped, so the previous and the updated show are each worded against the
 * other.
 */
export const callFacts = ({ role, date, timeZone, call, location, contact, proposed, change }: CrewCall): Markup =>
  html`${[
    hint(dotted(crewRoleName(role), dayLabel(date), eventLocalTimeLabel(timeZone))),
    facts([
      ['Accepted call', clockText(call) || 'Pending'],
      ['Report to', location || 'Pending'],
      ['Contact', contact ? html`<a href="${path`#/profile/${contact.username}`}">${contact.name}</a>` : 'Pending'],
    ]),
    proposed &&
      note(
        'warning',
        dotted('Proposed call requires your reply', dayLabel(proposed.date), clockText(proposed.call) || 'Pending'),
      ),
    change && [
      change.seen ? stamp('recorded', 'Change acknowledged') : stamp('review', 'Change needs acknowledgement'),
      facts([
        ['Previous', changedFrom(showWords(change.before), showWords(change.after))],
        ['Updated', changedFrom(showWords(change.after), showWords(change.before))],
      ]),
      change.latestHref && linkButton(change.latestHref, 'Open this show change', { small: true }),
    ],
  ]}`;
