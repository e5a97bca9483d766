/** What was done to a member's records, by whom and why. */

import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, fold, foldList, hint, section } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { MemberRecord } from '../../records/member-desk-records.ts';
import { readersTime } from '../shared/staff-words.ts';
import { effectList } from './change-review.ts';

const entry = (action: string, at: string, actor: string, reason: string, more?: Value): Markup =>
  fold(dotted(capitalised(action), readersTime(at)), [hint(`By ${actor}`), html`<p>${reason}</p>`, more], {
    attributes: html`data-key="${action} ${at}"`,
  });

export const historyTab = ({ reviewHistory = [], history = [] }: MemberRecord): Markup =>
  section(
    'Member history',
    foldList(
      [
        ...reviewHistory.map(({ action, at, actor, reason, effects }) =>
          entry(action, at, actor, reason, effectList(effects)),
        ),
        ...history.map(({ action, created, actor, reason }) => entry(action, created, actor, reason)),
      ],
      { empty: 'No accessible member history recorded.' },
    ),
    { level: 3 },
  );
