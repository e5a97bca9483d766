/** What needs attention on a show. Nothing that is done here finishes the work itself. */
import { input, reasonField, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { actions, emptyLine, fold, hint, panel, recordList, recordRow, section, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { LeadAttentionItem, LeadShowView } from '../../records/lead-records.ts';
import { smallLink } from '../shared/desk-words.ts';
import { instant, isDay, leadForm, leadPager, memberField, panelHref } from './lead-markup.ts';

const urgency = ({ severity }: LeadAttentionItem, otherwise: string): Markup =>
  severity >= 3 ? stamp('urgent', 'Urgent') : stamp('needs_review', otherwise);

export const attentionSummary = (view: LeadShowView): Markup =>
  panel('Needs attention', [
    hint(`${view.unresolved} unresolved / ${view.urgent} urgent. Acknowledged items still need source work.`),
    recordList(
      view.issues
        .filter(({ state }) => state !== 'dismissed')
        .slice(0, 4)
        .map((item) =>
          recordRow({
            title: item.label,
            line: [
              `${item.owner?.name ?? 'Unassigned'} / ${instant(view, item.due)}`,
              item.href && html`<a href="${item.href}">Open current record</a>`,
            ],
            stamp: urgency(item, 'Needs review'),
          }),
        ),
      { className: 'lead-summary' },
    ),
    actions(smallLink(panelHref(view.event.id, 'attention'), 'Review all actions / assign follow-up')),
  ]);

const aboutItem = ({ key, signature, attentionRevision }: LeadAttentionItem) => ({
  key,
  basis: signature,
  revision: attentionRevision,
});

const followUp = (view: LeadShowView, item: LeadAttentionItem): Markup => {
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

const hiding = (view: LeadShowView, item: LeadAttentionItem): Value => {
  if (item.state === 'dismissed')
    return hint(`Hidden until ${instant(view, item.dismissedUntil)}. ${item.dismissReason}`);
  return (
    item.canDismiss &&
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
    ])
  );
};

const issueCard = (view: LeadShowView, item: LeadAttentionItem): Markup => {
  const { key, label, state, owner, due, href } = item;
  const press = (action: string, button: string) =>
    leadForm(view, action, { about: aboutItem(item), button, quiet: true });
  return html`<article class="lead-issue" data-lead-issue="${key}" data-key="${key}">
    <div class="lead-issue-words">
      <div class="cluster">
        ${urgency(item, item.late ? 'Overdue' : 'Needs review')}
        <h3>${label}</h3>
        ${stamp(state === 'acknowledged' ? 'recorded' : 'quiet', spaced(state))}
      </div>
      <dl>
        <div><dt>Owner</dt> <dd>${owner?.name ?? 'Unassigned / ask the production owner'}</dd></div>
        <div><dt>Due</dt> <dd>${isDay(due) ? `${dayLabel(due)} / end of day in ${view.event.timeZone}` : instant(view, due)}</dd></div>
      </dl>
    </div>
    ${actions([
      smallLink(href, 'Resolve at source'),
      state !== 'acknowledged' && press('acknowledge', 'Acknowledge'),
      state === 'dismissed' && press('reopen', 'Show this again'),
    ])}
    <div class="lead-issue-more">${followUp(view, item)}${hiding(view, item)}</div>
  </article>`;
};

const filters = [
  ['active', 'Active'],
  ['all', 'All unresolved'],
  ['dismissed', 'Hidden by me'],
  ['acknowledged', 'Acknowledged'],
] as const;

export const attentionQueue = (view: LeadShowView, hash: string): Markup => {
  const { q, unresolved, acknowledged, dismissed, issues } = view;
  // An empty filter is not an empty queue.
  const empty =
    q || unresolved
      ? 'No actions match. Clear the search to see the current queue.'
      : 'No unresolved items in this role’s view. This is not a safety certification.';
  return section('Needs attention', [
    searchBar({
      attributes: html`data-lead-action="filter-issues"`,
      search: input('q', 'Search an action, owner or department', q, 'search', html`maxlength="200"`),
      filters: select('attention', 'Show actions', filters, view.attentionState),
      apply: 'Search actions',
    }),
    hint(
      `${unresolved} unresolved / ${acknowledged} acknowledged / ${dismissed} hidden by u. Acknowledging and hiding do not finish source work.`,
    ),
    issues.length ? html`<div>${issues.map((item) => issueCard(view, item))}</div>` : emptyLine(empty),
    leadPager(hash, view),
  ]);
};
