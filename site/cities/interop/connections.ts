/** The list of outside connections, and one connection with its labels and its pause. */
import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { facts, hint, linkButton, panel, recordList, recordRow, sectionHead, stack, stamp } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { capitalised } from '../../kit/words.ts';
import type { ConnectionsView, IntegrationConnection } from '../../records/interop-records.ts';
import { recordedAt } from '../shared/health-overview.ts';
import { type InteropPage, intentButton, interopForm } from './interop-page.ts';

/**
 * The id at the end of this address is what `connectionsPage` looks up to choose the detail page.
 */
const hrefOf = ({ id }: IntegrationConnection): string => path`#/integrations/connections/${id}`;

/**
 * A connection without an account label says so, which shows that the label is missing rather than
 * failing to load.
 */
const connectionRow = (row: IntegrationConnection): Markup =>
  recordRow({
    title: row.name,
    line: [
      row.direction,
      row.accountLabel || 'Account not recorded',
      `Last successful import: ${recordedAt(row.lastSuccess)}`,
    ],
    stamp: stamp(row.state),
    actions: linkButton(hrefOf(row), `Review ${row.name}`, { small: true }),
  });

/**
 * The overview has no form, so it returns markup without a `write`. In the log, an entity such as
 * `integration-export:12` is shown as "Selected-show export", because the stored key says little
 * to a reader. Other entities appear as stored.
 */
const listPage = ({ notice, rows, ownership, logs }: ConnectionsView): InteropPage => ({
  markup: html`${sectionHead('Connections & handoffs', {
    className: 'record-head',
    line: notice,
    ways: [
      linkButton('#/integrations', 'Import health / source conflicts'),
      linkButton('#/work/exports', 'Calendar & organizer exports'),
    ],
  })}
    ${recordList(rows.map(connectionRow))}
    ${panel('Record ownership', facts(ownership.map(({ field, source }) => [field, source])))}
    ${panel(
      'Recent source actions',
      recordList(
        logs.map(({ action, entity, created }) =>
          recordRow({
            title: entity.startsWith('integration-export:') ? 'Selected-show export' : entity,
            line: capitalised(action),
            due: recordedAt(created),
          }),
        ),
        { columns: true, empty: 'No source actions recorded.' },
      ),
    )}`,
});

/**
 * Returns the page together with the way to save it: the form collects the fields, `write` turns
 * them into a request, and `renewed` is the text for a connection whose state has moved on. The
 * buttons differ only in their intent, so one form serves label changes, pausing and resuming. The
 * pause buttons need `canControl`, and `paused` decides which of the two appears. A failure count
 * of 0 is shown as 0, since `??` replaces only a missing one.
 */
const connectionPage = (row: IntegrationConnection): InteropPage => ({
  markup: html`${stack(
    [
      html`<div data-way-out>${pageBackLink('#/integrations/connections', 'Back to connections')}</div>`,
      sectionHead(row.name, { className: 'record-head' }),
    ],
    { gap: 'tight' },
  )}
    ${panel(
      'Current connection',
      [
        facts([
          ['Scope', row.scope],
          ['Direction', row.direction],
          ['Owns these facts', row.owner],
          ['Last successful import', recordedAt(row.lastSuccess)],
          ['Last attempt', recordedAt(row.lastAttempt)],
          ['Latest failed-run count', row.failures ?? 'Not recorded'],
        ]),
        hint(row.limit),
      ],
      { actions: stamp(row.state), line: `${row.adapter} ${row.accountState}` },
    )}
    ${interopForm(
      'connection',
      [
        sectionHead('Label & purpose'),
        input(
          'accountLabel',
          'Account / organization label (no secrets)',
          row.accountLabel,
          'text',
          html`maxlength="200" autocomplete="off"`,
        ),
        area('purposeNote', 'Purpose / scope note', row.purposeNote, html`maxlength="1000" rows="2"`),
        area(
          'reason',
          'Reason for this change',
          '',
          html`required title="Enter a reason for this change." maxlength="1000" rows="2"`,
        ),
      ],
      [
        intentButton('metadata', 'Review label changes', 'primary'),
        row.canControl &&
          (row.paused
            ? intentButton('resume', 'Review resuming')
            : intentButton('disconnect', 'Review local disconnect')),
      ],
    )}
    ${panel('Revoke / refresh at source', [
      html`<p>${row.revoke}</p>`,
      hint('Existing history and current source conflicts stay saved. Resume does not authenticate or widen scope.'),
      row.docs && html`<p>${outsideLink(row.docs, 'Provider documentation')}</p>`,
    ])}`,
  write: {
    route: path`/admin/integration-connections/${row.id}`,
    // `version` comes from the row that was drawn and not from a field, so the request names the
    // state the person was looking at. Only the four listed texts are taken from the form. A new
    // input must be added here too, or its value is not sent.
    body: (data) => ({ ...textsOf(data, 'intent', 'accountLabel', 'purposeNote', 'reason'), version: row.version }),
  },
  renewed: `Current state: ${spaced(row.state)}. Your fields are retained; preview again.`,
});

/**
 * One function serves both addresses, with and without an id.
 */
export const connectionsPage = (view: ConnectionsView, id?: string): InteropPage => {
  // The row is searched for in the view already loaded, so opening a connection needs no further
  // request here.
  const row = view.rows.find((one) => one.id === id);
  // An unknown id falls back to the list, just as a missing one does.
  return row ? connectionPage(row) : listPage(view);
};
