/** A show's plan and its results, and the one change that the next show should start with. */

import { path } from '../../kit/answers.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import type { Value } from '../../kit/markup.ts';
import { cards, cluster, emptyLine, facts, linkButton, panel, wide } from '../../kit/parts.ts';
import { counted } from '../../kit/words.ts';
import { phaseIds } from '../../production/shared/planning-defaults.ts';
import type { DebriefView } from '../../records/show-review-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

/**
 * Draws the debrief of one show as panels of figures followed by a panel for a single lesson. The
 * view goes from `draw` to one helper per panel, and each helper turns it into markup without
 * keeping anything. The lesson panel can hold two forms that post to the same path, told apart by
 * their action, `save` or `apply`. Both carry the revision of the saved draft. The rule at the end
 * watches the `apply` form, because that form does not contain the text being edited next to it.
 */
const planAndActual = (view: DebriefView): Value =>
  facts([
    ['Paid attendance', `${view.attendance.planned ?? '—'} / ${view.attendance.actual ?? '—'}`],
    ['Net revenue', `${kit.usd(view.projected)} / ${kit.usd(view.net)}`],
    ['Revenue variance', kit.usd(view.variance)],
    ['Projected cost / paid', `${kit.usd(view.plannedCost)} / ${kit.usd(view.paid)}`],
    ['Settlement', view.settlement],
    ...view.outcomes.map(
      ({ clicks, purchases, source }) =>
        [
          'Campaign results',
          `${counted(clicks, 'click')} · ${counted(purchases, 'attributed sale')} · ${source}`,
        ] as const,
    ),
  ]);

const attribution = ({ attribution: { links } }: DebriefView): Value =>
  facts(
    links.map(({ data, clicks, purchases }) => [
      data.label,
      `${counted(clicks, 'redirect')} · ${purchases === null ? 'Awaiting GA4 data' : counted(purchases, 'GA4 purchase')}`,
    ]),
  );

/**
 * Rows for unpaid amounts come first, then rows for payees awaiting approval, which show no
 * amount. The two lists are not merged, so a payee found in both gets two rows.
 */
const outstanding = ({ unpaid, review }: DebriefView): Value =>
  unpaid.length || review.length
    ? facts([
        ...unpaid.map(({ payee, amount }) => [payee, `${kit.usd(amount)} · committed`] as const),
        ...review.map(({ payee }) => [payee, 'Awaiting approval'] as const),
      ])
    : emptyLine('No outstanding commitments or approvals.');

/**
 * The checks run in order: the date, then the right to edit, then whether a draft exists. The date
 * test is strict, so a show dated today passes it, while a missing or later date ends in the
 * message.
 */
const oneChange = ({ date, today, edit, admin, draft }: DebriefView, { show }: StaffPlace): Value => {
  if (!date || date > today) return emptyLine('Save the debrief on or after show day.');
  // With no draft the empty object keeps this from failing, and the form then starts with the
  // `normal` preset and the `postshow` phase.
  const { lesson, summary, preset = 'normal', phase = 'postshow', applied } = draft?.data ?? {};
  // Once `applied` is set, even an editor falls through to the read-only text below.
  if (edit && !applied) {
    const to = kit.showPath(show, 'debrief');
    const revision = draft?.revision;
    const fields = [
      wide(kit.input('lesson', 'What should we change?', lesson, 'text', true)),
      kit.area('summary', 'What happened', summary, 2500),
      kit.select('preset', 'Show preset', ['normal', 'night', 'day'], preset),
      kit.select('phase', 'Where it should appear', phaseIds, phase),
    ];
    // The second form has no fields of its own, so it sends only its action and revision. It needs
    // a draft because there is nothing to apply before the first save.
    return [
      kit.form(to, fields, 'Save debrief', { action: 'save', revision }),
      admin &&
        draft &&
        kit.form(to, '', 'Add this change to the preset', { action: 'apply', revision }, { kind: undefined }),
    ];
  }
  if (!draft) return emptyLine('No debrief saved yet.');
  return [
    facts(
      [
        ['Lesson', lesson],
        ['Debrief', summary],
      ],
      { className: 'written-facts' },
    ),
    applied && cluster(kit.badge('applied', 'in future presets')),
  ];
};

export const showDebrief: StaffTool<DebriefView> = {
  draw(view, place) {
    const { show } = place;
    return [
      kit.showTop('Show debrief', view.title, [
        linkButton(path`#/operations/${show}/closeout`, 'Closeout'),
        linkButton(path`#/operations/${show}/budget`, 'Budget'),
        linkButton(kit.showLink(show, 'reconciliation'), 'Ticket reconciliation'),
        linkButton(kit.showLink(show, 'promo-links'), 'Tracked links'),
        view.admin && view.draft && linkButton(kit.showLink(show, 'save-plan'), 'Save reusable plan'),
      ]),
      cards(
        [
          panel('Plan vs actual', planAndActual(view)),
          view.attribution.links.length > 0 && panel('Promo attribution', attribution(view)),
          panel('Outstanding expenses', outstanding(view)),
        ],
        { className: 'debrief-figures' },
      ),
      panel('One change for the next show', oneChange(view, place)),
    ];
  },
  rules: () => [
    {
      when: ({ body }) => body.action === 'apply',
      // Applying locks the debrief and removes its form, so unsaved edits would be lost.
      convert({ form }) {
        // The typing is in the neighbouring save form, not in the submitted one, so the search
        // starts from their parent element.
        if ([...(form.parentElement?.querySelectorAll('form') ?? [])].some(hasTyping))
          throw new Error('Save the debrief first: your latest edits are not in it yet.');
      },
    },
  ],
};
