/** The list of what needs attention on a show. Actions here do not finish the work itself. */
import { input, reasonField, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { unbroken } from '../../kit/parts/parted.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { actions, fold, foldList, hint, panel, recordList, recordRow, stamp } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { LeadAttentionItem } from '../../records/lead-records.ts';
import { smallLink } from '../shared/desk-words.ts';
import { instant, isDay, type LeadShow, leadForm, leadPager, memberField, panelHref } from './lead-markup.ts';

/**
 * Severity wins over the caller's wording: a late item of severity 3 reads "Urgent", while a late
 * one of severity 2 gets the `otherwise` text, "Overdue" in the full queue.
 */
const urgency = ({ severity }: LeadAttentionItem, otherwise: string): Markup =>
  severity >= 3 ? stamp('urgent', 'Urgent') : stamp('needs_review', otherwise);

export const attentionSummary = (view: LeadShow): Markup => {
  const { issues, unresolved, urgent } = view;
  // Dismissed items go before the cut, so they use up none of the four places. With six issues of
  // which the first two are dismissed, the rows are the third to the sixth.
  const first = issues.filter(({ state }) => state !== 'dismissed').slice(0, 4);
  const rows = first.map((item) =>
    recordRow({
      attributes: html`data-key="${item.key}"`,
      title: item.label,
      line: `${item.owner?.name ?? 'Unassigned'}\u00a0/ ${unbroken(instant(view, item.due))}`,
      stamp: urgency(item, 'Needs review'),
      onward: smallLink(item.href, 'Open current record'),
    }),
  );
  // Both counts come from the view and not from `rows`, so "9 unresolved" can stand above four
  // rows.
  return panel('Needs attention', [
    hint(`${unresolved} unresolved / ${urgent} urgent. Acknowledged items still need source work.`),
    recordList(rows),
    actions(smallLink(panelHref(view.show, 'attention'), 'Review all actions / assign follow-up')),
  ]);
};

/**
 * `leadForm` sends these as hidden fields and builds the form's `data-key` from `key`. The item's
 * `signature` travels under the name `basis`, and its `attentionRevision` as `revision`.
 */
const aboutItem = ({ key, signature, attentionRevision }: LeadAttentionItem) => ({
  key,
  basis: signature,
  revision: attentionRevision,
});

/**
 * The two halves are decided separately. An item without an owner has nobody to ask for an update,
 * and one that cannot be delegated gets no task form; a hint takes the place of each form that is
 * left out, so neither half is ever blank.
 */
const followUp = (view: LeadShow, item: LeadAttentionItem): Markup => {
  // Both forms can share this object, because `leadForm` puts the action before the key:
  // `request_update|k` and `delegate|k` stay distinct.
  const about = aboutItem(item);
  return fold(
    'Request update / assign follow-up',
    html`<div class="lead-pair">
      ${
        item.owner
          ? leadForm(view, 'request_update', {
              about,
              button: 'Request this update',
              fields: reasonField('Exact update needed', 1800),
            })
          : hint('Name an owner or assign a follow-up.')
      }
      ${
        item.canDelegate
          ? leadForm(view, 'delegate', {
              about,
              button: 'Offer this follow-up task',
              fields: [
                memberField(view, 'Assigned show team member'),
                input('due', 'Real follow-up deadline', '', 'date', html`required`),
                reasonField('What they need to do', 1800),
              ],
            })
          : hint('The original assignment retains its owner. Use its source editor for any agreed reassignment.')
      }
    </div>`,
  );
};

/**
 * Gives `false` instead of a fold when the item cannot be dismissed or already is. The field name
 * `until` matters: `bodyOf` in lead-desk.ts looks for that name to turn the device's local time
 * into an instant, so a renamed field would be sent as typed.
 */
const hiding = (view: LeadShow, item: LeadAttentionItem): Value =>
  item.canDismiss &&
  item.state !== 'dismissed' &&
  fold('Hide from my view temporarily', [
    hint('This does not resolve the work or hide it from other leads.'),
    leadForm(view, 'dismiss', {
      about: aboutItem(item),
      button: 'Hide this noncritical item',
      fields: [
        input('until', 'Remind me / this device’s time zone', '', 'datetime-local', html`required`),
        reasonField('Why it can wait', 1800),
      ],
    }),
  ]);

/**
 * The state decides the buttons. A dismissed item offers both "Acknowledge" and "Show this again",
 * an acknowledged one offers neither, and any other state offers just "Acknowledge". The link to
 * the source is there in each case.
 */
const issueRow = (view: LeadShow, item: LeadAttentionItem): Markup => {
  const { key, label, late, state, owner, due, href } = item;
  // With no `fields`, `leadForm` gives the form the class `lead-press`, which is what the desk's
  // guard against double presses selects on.
  const press = (action: string, button: string) =>
    leadForm(view, action, { about: aboutItem(item), button, quiet: true });
  // A deadline of ten characters, such as 2031-05-04, is a day without a time, so it is labelled
  // as the end of that day in the event's zone. Anything else goes through `instant`, which also
  // supplies the wording for a missing deadline.
  const until = isDay(due)
    ? `${dayLabel(due)} / end of day in ${eventLocalTimeLabel(view.event.timeZone)}`
    : instant(view, due);
  return recordRow({
    attributes: html`data-lead-issue="${key}" data-key="${key}"`,
    title: label,
    line: [`Owner: ${owner?.name ?? 'Unassigned / ask the production owner'}`, `Due: ${until}`],
    stamp: [
      urgency(item, late ? 'Overdue' : 'Needs review'),
      stamp(state === 'acknowledged' ? 'recorded' : 'quiet', spaced(state)),
    ],
    actions: [
      smallLink(href, 'Resolve at source'),
      state !== 'acknowledged' && press('acknowledge', 'Acknowledge'),
      state === 'dismissed' && press('reopen', 'Show this again'),
    ],
    body: [
      foldList([followUp(view, item), hiding(view, item)], { className: 'lead-choices' }),
      state === 'dismissed' && hint([`Hidden until ${instant(view, item.dismissedUntil)}. `, item.dismissReason]),
    ],
  });
};

/**
 * The first of each pair is the value submitted as `attention`, the second its label.
 * `view.attentionState` is compared with these values to show the current choice.
 */
const filters = [
  ['active', 'Active'],
  ['all', 'All unresolved'],
  ['dismissed', 'Hidden by me'],
  ['acknowledged', 'Acknowledged'],
] as const;

export const attentionQueue = (view: LeadShow, hash: string): Markup => {
  // An empty list has two causes. With no search text but 3 unresolved items, the chosen filter
  // has left them out, so the text says that nothing matches; the other text needs both an empty
  // `q` and a count of 0.
  const { q, unresolved, acknowledged, dismissed, issues } = view;
  // Nothing matching the filter does not mean that nothing needs attention.
  const empty =
    q || unresolved
      ? 'No actions match. Clear the search to see the current queue.'
      : 'No unresolved items in this role’s view. This is not a safety certification.';
  // The desk's filter handler recognises the action name `filter-issues` and then carries the open
  // panel into the new query. Under another name the search would lose the `panel` parameter.
  const body = [
    searchBar({
      attributes: html`data-lead-action="filter-issues"`,
      search: input('q', 'Search an action, owner or department', q, 'search', html`maxlength="200"`),
      filters: select('attention', 'Show actions', filters, view.attentionState),
      apply: 'Search actions',
    }),
    hint(
      `${unresolved} unresolved / ${acknowledged} acknowledged / ${dismissed} hidden by u. Acknowledging and hiding do not finish source work.`,
    ),
    recordList(
      issues.map((item) => issueRow(view, item)),
      { empty },
    ),
    leadPager(hash, view),
  ];
  return panel('Needs attention', body);
};
