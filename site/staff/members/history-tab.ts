/** What was done to a member's records, by whom and why. */

import { html, type Markup } from '../../kit/markup.ts';
import { fold, foldList, section } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { capitalised } from '../../kit/words.ts';
import type { ChangeEffect, MemberIntent } from '../../records/member-desk-records.ts';
import { codeWords, readersTime } from '../shared/staff-words.ts';
import { effectList } from './change-review.ts';
import type { MemberView } from './desk-view.ts';

const deeds: Partial<Record<string, string>> = {
  association: 'changed the associations of',
  attendance: 'corrected the attendance of',
  permission: 'changed the permissions of',
  grant: 'granted a permission to',
  revoke: 'revoked a permission of',
  admin_decide: 'decided about full admin for',
  recognitions: 'changed the recognitions of',
  award: 'approved a sticker for',
  contribution: 'verified a contribution of',
  restrict: 'restricted',
  restore: 'lifted the restriction of',
} satisfies Partial<Record<MemberIntent, string>>;

interface Entry {
  action: string;
  at: string;
  actor: string;
  reason: string;
  effects?: ChangeEffect[];
}

export const historyTab = ({ record, hash }: MemberView): Markup => {
  const { reviewHistory = [], history = [], identity } = record;
  const meant = queryOf(hash).get('entry');
  const entry = ({ action, at, actor, reason, effects = [] }: Entry): Markup => {
    const deed = deeds[action];
    const title = deed ? `${actor} ${deed} ${identity.name}.` : capitalised(codeWords(action));
    const looks = {
      line: [readersTime(at), !deed && `By ${actor}`, effects.length > 0 && reason],
      attributes: html`data-key="${action} ${at}" ${at === meant && html`data-entry-meant`}`,
      open: at === meant,
    };
    return fold(title, effects.length ? effectList(effects) : html`<p>${reason}</p>`, looks);
  };
  const entries = [...reviewHistory, ...history.map(({ created, ...one }) => ({ ...one, at: created }))];
  return section('Member history', foldList(entries.map(entry), { empty: 'No accessible member history recorded.' }), {
    level: 3,
  });
};
