/** The history of a member's records: what was changed, by whom and why. */
import { html, type Markup } from '../../kit/markup.ts';
import { fold, foldList, hint, section } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { ChangeEffect, MemberRecord } from '../../records/member-desk-records.ts';
import { codeWords, readersTime } from '../shared/staff-words.ts';
import { effectList } from './change-review.ts';

/**
 * Both sorts of history are brought to this shape before drawing: review entries are taken as they
 * come, while the others get `at` from their `created`.
 */
interface Entry {
  action: string;
  at: string;
  actor: string;
  reason: string;
  effects?: ChangeEffect[];
}

/**
 * The key joins action and time, so two entries that share both would share one key as well. An
 * entry without effects gets no effect list, not an empty one.
 */
const entry = ({ action, at, actor, reason, effects = [] }: Entry): Markup =>
  fold(
    `${capitalised(codeWords(action))} · ${readersTime(at)}`,
    [hint(`By ${actor}`), html`<p>${reason}</p>`, effects.length > 0 && effectList(effects)],
    { attributes: html`data-key="${action} ${at}"` },
  );

export const historyTab = ({ reviewHistory = [], history = [] }: MemberRecord): Markup => {
  // The lists are joined without sorting: reviewed changes stand first, even where an entry of the
  // second list is newer.
  const entries = [...reviewHistory, ...history.map(({ created, ...one }) => ({ ...one, at: created }))];
  return section('Member history', foldList(entries.map(entry), { empty: 'No accessible member history recorded.' }), {
    level: 3,
  });
};
