/** A member's own part of a show: what is confirmed, their assignments, and the cards of their offers. */

import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { datedShows } from '../../kit/parts/dated-shows.ts';
import { dueWords } from '../../kit/parts/due-words.ts';
import { toneOf } from '../../kit/parts/tones.ts';
import {
  actions,
  cards,
  emptyLine,
  linkButton,
  panel,
  type Row,
  recordList,
  recordRow,
  stamp,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import { awaitsReply } from '../../operations/shared/awaits-reply.ts';
import type { ShowWorkView } from '../../records/flow-records.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import { dateLabel, factRows } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const home = '#/work/flow/advance';

const listed = (title: string, rows: readonly Row[], empty: string): Markup =>
  panel(title, recordList(rows.map(recordRow), { empty, className: 'titled-rows' }));

const state = (status: string): Markup => stamp(status, capitalised(status));

/** What somebody accepted is agreed, although its lead may still have to confirm it. */
const isAgreed = (item: InboxItem): boolean => {
  const { status } = item.data;
  return !awaitsReply(item) && (status === 'accepted' || toneOf(status) === 'good');
};

const tradeLinks = (show: string, items: readonly InboxItem[]): Value => {
  const vends = items.some(
    ({ kind, data }) => kind === 'partner' && data.type === 'vendor' && ['accepted', 'confirmed'].includes(data.status),
  );
  const photographs = items.some(
    ({ kind, data }) =>
      ((kind === 'partner' && data.type === 'photographer') || (kind === 'shift' && data.role === 'photo')) &&
      ['confirmed', 'attended'].includes(data.status),
  );
  return (
    (vends || photographs) &&
    actions([
      vends && linkButton(path`#/staff-show/${show}/vendor-logistics`, 'Vendor logistics'),
      photographs && linkButton(path`#/staff-show/${show}/photo-delivery`, 'Photo delivery and credits'),
    ])
  );
};

type ItemCards = (items: readonly InboxItem[], looks: { title: string; settled?: boolean }) => Markup;

/** The cards are the offers inbox's own. */
export const showWork = (advanceMarkup: ItemCards): FlowTool<ShowWorkView> => ({
  title: ({ shows }) => shows[0]?.title,
  draw({ eventId, shows, items: all = [], tasks = [] }) {
    if (!eventId)
      return panel(
        'Your assigned shows',
        datedShows(
          shows.map(({ id, title, date }) => ({ title, href: home + path`/${id}`, date })),
          { level: 3, empty: 'Offers and assignments you receive will appear here.' },
        ),
      );
    const items = all.filter(({ data }) => data.status !== 'cancelled' && data.status !== 'withdrawn');
    const agreed = items.filter(isAgreed);
    const byDate = tasks.toSorted((one, other) => (one.due || '9999').localeCompare(other.due || '9999'));
    const offers = advanceMarkup(
      items.filter((item) => !isAgreed(item)),
      { title: 'Your offers, briefs and deliveries' },
    );
    const isAsked = items.some(awaitsReply);
    return [
      panel(shows[0]?.title || 'Your part of this show', factRows({ 'Show date': dateLabel(shows[0]?.date) }), {
        actions: linkButton(home, 'All my assigned shows'),
        // The head says it there, and the menu of work tools leads to the list.
        className: 'in-every-show-bar',
      }),
      isAsked && offers,
      cards(
        [
          listed(
            'Your assignments',
            byDate.map(({ id, title, status, due }) => ({
              title,
              href: path`#/assignment/${id}`,
              stamp: state(status),
              line:
                due &&
                (isFinishedTask({ status }) ? `Due ${dateLabel(due)}` : dueWords(due, { label: dateLabel(due) })),
            })),
            `Your crew and partner actions are ${isAsked ? 'above' : 'below'}.`,
          ),
          !isAsked && offers,
          agreed.length
            ? advanceMarkup(agreed, { title: 'What’s confirmed', settled: true })
            : panel('What’s confirmed', emptyLine('Assignment statuses are above.')),
        ],
        { className: 'flow-show-work' },
      ),
      tradeLinks(eventId, items),
    ];
  },
});
