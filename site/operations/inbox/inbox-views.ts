/** The five views of the offers inbox, and the tabs between them. */

import { path } from '../../kit/answers.ts';
import { sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { cluster, foldList, panel, recordList, recordRow, stamp, tabs } from '../../kit/parts.ts';
import { clockRange, clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { OffersInboxView, OpenCrewRole } from '../../records/offers-inbox-records.ts';
import type { ShowChangeNotice } from '../../records/operations-records.ts';
import type { ShiftSwap } from '../../records/shift-records.ts';
import { crewRoleMarkup, crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { awaitsReply } from '../shared/awaits-reply.ts';
import { form, requiredField } from '../shared/desk-form.ts';
import { details, joined, lines, pill, recordHeading, whenAndWhere } from '../shared/desk-parts.ts';
import { changedFrom } from '../shared/desk-words.ts';
import { isClosed, itemCards, travelWarnings } from './item-card.ts';

/**
 * The flags on the record alone decide which forms appear, so one person may see several groups of
 * answers or just the heading.
 */
const swapRecord = (swap: ShiftSwap): Markup => {
  const { id, role, title, status, date, from, to } = swap;
  // Every answer posts to the same path and differs by its `action`. Buttons are quiet unless told
  // otherwise, so the two that move the swap forward pass `false`. The travel warnings go into the
  // accept form only, because declining needs no acknowledgement.
  const answer = (action: string, button: string, quiet = true, before?: Markup) =>
    form(path`/shift-swap/${id}`, [], {
      record: swap,
      values: { action },
      button,
      quiet,
      before,
      attributes: sentByButton,
    });
  return details(
    recordHeading(joined(crewRoleName(role), title), status, `${dayLabel(date)} · ${from} → ${to}`),
    [
      cluster([
        swap.canReply && [
          answer('accept', 'Accept replacement shift', false, travelWarnings(swap.schedule)),
          answer('decline', 'Decline'),
        ],
        swap.canReview && [answer('approve', 'Approve swap', false), answer('reject', 'Reject')],
        swap.canCancel && answer('cancel', 'Cancel request'),
      ]),
    ],
    { id },
  );
};

/**
 * `asked` is the id that the address names under `change`, or null if it names none.
 */
const changeRecord = (change: ShowChangeNotice, asked: string | null): Markup => {
  const { id, title, superseded, seen, set, delivery, latestHref } = change;
  // The tab's count uses the same condition, so the number on the tab equals the number of
  // acknowledge buttons below it.
  const isWaiting = !seen && !superseded;
  // Superseded is tested first. A notice that was acknowledged and then replaced therefore reads
  // “Superseded” and not “Acknowledged”.
  const [state, label] = superseded
    ? ['superseded', 'Superseded']
    : seen
      ? ['done', 'Acknowledged']
      : ['changed', 'Review current change'];
  // Both versions pass through the same function, so the two texts that are compared have the same
  // layout. The comparison runs in both directions, once for each row.
  const factsOf = (facts: ShowChangeNotice['after']) => joined(whenAndWhere(facts), facts.lineup);
  const before = factsOf(change.before);
  const after = factsOf(change.after);
  // Notices that still wait stand open, and so does the one that the address names, even if it was
  // acknowledged long ago. The others start folded.
  return details(
    recordHeading(title, stamp(state, label)),
    [
      lines(
        ['Previous', changedFrom(before, after)],
        ['Updated', changedFrom(after, before)],
        set && [set.activity, `${clockText(set.previous)} → ${clockText(set.time)}`],
        ['Work notice', delivery.inApp === 'recorded' ? 'Recorded in Work' : 'Delivery not confirmed'],
        ['Email delivery', spaced(delivery.email || 'unknown')],
      ),
      superseded && latestHref && pill(latestHref, 'Open current change'),
      isWaiting && form(path`/change-ack/${id}`, [], { button: 'Acknowledge change' }),
    ],
    { id, open: isWaiting || id === asked },
  );
};

/**
 * One form serves as a switch: with `interested` false it sends `request`, and with `interested`
 * true it sends `withdraw` from a quiet button.
 */
const roleRow = ({ id, role, title, date, call, out, interested }: OpenCrewRole): Markup =>
  recordRow({
    title: crewRoleMarkup(role),
    line: joined(title, dayLabel(date), clockRange(call, out)),
    actions: form(path`/open-role/${id}`, [], {
      values: { action: interested ? 'withdraw' : 'request' },
      button: interested ? 'Withdraw interest' : 'I’m interested',
      quiet: interested,
      key: 'interest',
    }),
    attributes: html`data-id="${id}"`,
  });

interface InboxView {
  label: string;
  href: string;
  /**
   * A view without a count, such as availability, shows no number on its tab. A count of 0 is
   * turned into undefined by `inboxTabs`, so it shows none either.
   */
  count?(view: OffersInboxView): number;
  /**
   * The query is for views that react to the address. Only the show changes read it.
   */
  draw(view: OffersInboxView, query: URLSearchParams): Value;
}

/**
 * These names are the keys of `inboxViews`, and the inbox page picks its view by them. A name
 * added here does not compile until it has a view.
 */
export type InboxTab = 'offers' | 'swaps' | 'roles' | 'availability' | 'changes';

/**
 * The tabs appear in the order of these entries.
 */
export const inboxViews: Record<InboxTab, InboxView> = {
  offers: {
    label: 'Incoming offers',
    href: '#/work/partners',
    // This is the same test that fills the first panel, so the number on the tab matches the cards
    // under “Needs your reply”.
    count: ({ items }) => items.filter(awaitsReply).length,
    draw({ items }) {
      // Active work is whatever the other two tests leave over. An item with a status that neither
      // of them knows thus still shows up here instead of dropping out of the inbox.
      const active = items.filter((item) => !awaitsReply(item) && !isClosed(item));
      const closed = items.filter(isClosed);
      return [
        panel('Needs your reply', itemCards(items.filter(awaitsReply), 'You have no new offers.')),
        panel('Active assignments', itemCards(active, 'No other active assignments.')),
        details(`Assignment history · ${closed.length}`, itemCards(closed, 'No closed assignments.')),
      ];
    },
  },
  swaps: {
    label: 'Shift swaps',
    href: '#/work/partners/swaps',
    // Only swaps that wait for this person count. Of three swaps, one to reply to, one to review
    // and one that can only be cancelled, the tab shows 2. A swap with both flags counts once.
    count: ({ swaps }) => swaps.filter(({ canReply, canReview }) => canReply || canReview).length,
    draw: ({ swaps }) => panel('Shift swaps', foldList(swaps.map(swapRecord), { empty: 'No shift swaps.' })),
  },
  roles: {
    label: 'Crew role interest',
    href: '#/work/partners/roles',
    // Roles in which interest was already signalled stay in the list and in the count.
    count: ({ openRoles }) => openRoles.length,
    draw: ({ openRoles }) =>
      panel('Crew role interest', recordList(openRoles.map(roleRow), { empty: 'No open roles available to you.' }), {
        line: 'Let the show lead know you’re interested. They’ll send an offer if they select you.',
      }),
  },
  availability: {
    label: 'Availability',
    href: '#/work/availability',
    draw({ unavailable }) {
      // Each blocked date gets a form of its own that frees it again, with the date fixed in its
      // values.
      const free = unavailable.map(({ data: { date } }) =>
        form('/availability', [], {
          values: { date, available: 'true' },
          button: `Make ${dayLabel(date)} available`,
          quiet: true,
        }),
      );
      // Around New Year, the year is easily left as it was.
      const date = { ...requiredField('date', 'Date to block', 'date'), attributes: html`min="${localToday()}"` };
      // This form posts to the same path as those that free a date. What tells them apart is
      // `available`, which is sent only for freeing.
      const block = form('/availability', [date], { button: 'Block this date' });
      return panel('Dates you can’t work', [block, cluster(free)], {
        line: 'Block a date to avoid getting booked when you’re unavailable.',
      });
    },
  },
  changes: {
    label: 'Show changes',
    href: '#/work/partners/changes',
    // A change that was replaced can no longer be acknowledged, so it does not count.
    count: ({ changes }) => changes.filter(({ seen, superseded }) => !seen && !superseded).length,
    // A link with `change` in its query leads to the open notice, because the value is handed on
    // to each record here.
    draw: ({ changes }, query) =>
      panel(
        'Changes to your shows',
        foldList(
          changes.map((change) => changeRecord(change, query.get('change'))),
          { empty: 'No show changes to acknowledge.' },
        ),
      ),
  },
};

/** If only one item was loaded, there are no counts. */
export const inboxTabs = (current: string, view?: OffersInboxView): Markup =>
  tabs(
    'Crew offer tools',
    Object.entries(inboxViews).map(([key, { label, href, count }]) => ({
      label,
      href,
      current: key === current,
      count: (view && count?.(view)) || undefined,
    })),
    { level: 2 },
  );
