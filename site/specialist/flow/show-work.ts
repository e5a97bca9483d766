/** A member's own part of a show: the confirmed facts, their assignments, and their offers. */

import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { actions, cards, linkButton, panel, type Row, recordList, recordRow, section, stamp } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { ShowWorkView } from '../../records/flow-records.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import { dateLabel, factRows } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const home = '#/work/flow/advance';

const listed = (title: string, rows: readonly Row[], empty: string): Markup =>
  panel(title, recordList(rows.map(recordRow), { empty }));

const state = (status: string): Markup => stamp(status, capitalised(status));

/**
 * The links depend on what the member does at this show. A vendor needs only an accepted offer,
 * whereas photography must be confirmed or already attended.
 */
const tradeLinks = (show: string, items: readonly InboxItem[]): Value => {
  const vends = items.some(
    ({ kind, data }) => kind === 'partner' && data.type === 'vendor' && ['accepted', 'confirmed'].includes(data.status),
  );
  // Photographers come in two forms: a partner of that type, or a crew shift with the role
  // `photo`. Either one is enough.
  const photographs = items.some(
    ({ kind, data }) =>
      ((kind === 'partner' && data.type === 'photographer') || (kind === 'shift' && data.role === 'photo')) &&
      ['confirmed', 'attended'].includes(data.status),
  );
  // With neither role this is `false`, so not even an empty row of buttons is drawn.
  return (
    (vends || photographs) &&
    actions([
      vends && linkButton(path`#/staff-show/${show}/vendor-logistics`, 'Vendor logistics'),
      photographs && linkButton(path`#/staff-show/${show}/photo-delivery`, 'Photo delivery and credits'),
    ])
  );
};

/** `advanceMarkup` draws the cards of the offers inbox. */
export const showWork = (advanceMarkup: (items: readonly InboxItem[]) => Markup): FlowTool<ShowWorkView> => ({
  // Undefined when no show came with the view, so the optional access is needed here.
  title: ({ shows }) => shows[0]?.title,
  // Both lists may be absent, as when no show is chosen, and then count as empty.
  draw({ eventId, shows, items: all = [], tasks = [] }) {
    // Without a chosen show the page is a list of shows, each linking back here with its id at the
    // end of the address.
    if (!eventId)
      return listed(
        'Your assigned shows',
        shows.map(({ id, title, date }) => ({ title, href: home + path`/${id}`, line: dateLabel(date) })),
        'Offers and assignments you receive will appear here.',
      );
    // Filtered once, before anything is drawn, so the summary, the offer cards and the trade links
    // all leave out the same offers. A declined offer, for instance, is not removed here.
    const items = all.filter(({ data }) => data.status !== 'cancelled' && data.status !== 'withdrawn');
    // With a show chosen, the first entry of `shows` supplies its title and date. If the list is
    // empty, the panel falls back to a general heading. The offers section disappears when no
    // offer is left, while the two lists above it stay and show their empty texts.
    return [
      panel(shows[0]?.title || 'Your part of this show', factRows({ 'Show date': dateLabel(shows[0]?.date) }), {
        actions: linkButton(home, 'All my assigned shows'),
      }),
      cards([
        listed(
          'What’s confirmed',
          items.map(({ data }) => ({
            title: data.title || capitalised(data.role ?? '') || data.type,
            stamp: state(data.status),
          })),
          'Assignment statuses are below.',
        ),
        listed(
          'Your assignments',
          tasks.map(({ id, title, status, due }) => ({
            title,
            href: path`#/assignment/${id}`,
            stamp: state(status),
            line: due && `Due ${dateLabel(due)}`,
          })),
          'Your crew and partner actions are below.',
        ),
      ]),
      items.length > 0 && section('Your offers, briefs and deliveries', advanceMarkup(items)),
      tradeLinks(eventId, items),
    ];
  },
});
