/** Shows a batch for review, sends it in small groups, and reports what was saved and what was refused. */
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, dialogFrame, hint, note } from '../../kit/parts.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import type { BulkAction, BulkChange, BulkItem, BulkResults } from '../../records/console-records.ts';

/**
 * Holds one batch between two clicks. `reviewBulk` checks the size, stores the batch and shows it
 * in a dialog; `applyBulk` takes it out again and posts it in groups, one after the other. Results
 * are collected in sending order, and their positions are matched with the stored labels. Whether
 * the run ends or breaks off, the page is redrawn before the outcome is shown. The group size also
 * limits how many items have an unknown outcome after a failed request.
 */
const groupSize = 5;

export const bulkItemLabel = (
  item: BulkItem,
  { adminOverview, catalogue }: Pick<State, 'adminOverview' | 'catalogue'>,
): string => {
  // A shared page request has its own person and page name, so it takes precedence over the member
  // and artist lists below.
  const request = adminOverview?.sharedPageRequests?.find(({ id }) => id === item.id);
  const parts = [
    (request ?? adminOverview?.members?.find(({ id }) => id === item.userId))?.display_name,
    (request ?? catalogue?.artists.find(({ id }) => id === item.artistId))?.name,
    adminOverview?.venueMembers?.find(({ target }) => target === item.venueId)?.venueName,
    adminOverview?.events?.find(({ id }) => id === item.eventId)?.title,
    item.type,
    item.role,
  ];
  // The raw id is the last resort, for an item of which no name, type or role is known.
  return parts.filter(Boolean).join(' • ') || String(item.id ?? item.userId);
};

const unlisted = [
  'id',
  'userId',
  'artistId',
  'venueId',
  'eventId',
  'created',
  'fingerprint',
  'reason',
  'type',
  'expectedActive',
];

/**
 * Lists the decision fields of an item, leaving out ids, the reason and empty values. For
 * attendance, `active: false` becomes "attended: no"; a status "denied" with an empty member
 * message gives just "status: denied".
 */
const fieldsOf = (action: BulkAction, item: BulkItem): string => {
  const names: Record<string, string> = {
    active: 'attended',
    role: action === 'band-review' ? 'band access' : 'recognition',
  };
  return Object.entries(item)
    .filter(([name, value]) => !unlisted.includes(name) && value !== '')
    .map(([name, value]) => `${names[name] ?? name}: ${value === true ? 'yes' : value || 'no'}`)
    .join(' • ');
};

const entry = (label: string | undefined, line: string | undefined): Markup =>
  html`<li><strong>${label}</strong>${hint(line)}</li>`;

export const createBulkReview = (shell: ScreenHelpers) => {
  /** The labels are stored too: decided records disappear from the lists that have their names. */
  let pendingBulk: (BulkChange & { labels: string[]; form: HTMLFormElement }) | undefined;

  /** Report what was saved, even if the page cannot be refreshed. */
  const closeAndRedraw = async (): Promise<void> => {
    shell.dialog.close();
    await shell.refresh().catch(() => {});
    await shell.render({ again: 'saved' }).catch(() => {});
  };

  // Relies on the results being in the order of the items, since a label is found by position.
  // With seven results of which two failed, the toast says "5 saved • 2 need review".
  const report = (results: BulkResults['results'], labels: string[]): void => {
    const failed = results.flatMap(({ ok, error }, at) => (ok ? [] : entry(labels[at], error)));
    const saved = results.length - failed.length;
    shell.toast(`${saved} saved${failed.length ? ` • ${failed.length} need review` : ''}`);
    // Without refusals the toast is enough, and no dialog opens.
    if (!failed.length) return;
    const body = [
      html`<ul class="console-changes">${failed}</ul>`,
      note('info', 'Successful changes are already saved. Correct these items before selecting them again.'),
    ];
    shell.modal(dialogFrame({ title: 'Batch Results', line: `${saved} saved · ${failed.length} need review`, body }));
  };

  // `results` contains only the groups that were answered. If the second request of twelve items
  // fails, at most five are confirmed, items 6 to 10 are uncertain, and 11 and 12 were not sent.
  const interrupted = (results: BulkResults['results'], failure: unknown): Markup =>
    dialogFrame({
      title: 'Batch Interrupted',
      line: `${results.filter(({ ok }) => ok).length} changes confirmed saved before the interruption.`,
      body: [
        note('error', messageOf(failure)),
        hint(
          'The last group may already have saved some items. Refresh and review the records before retrying; earlier successful changes stay saved.',
        ),
      ],
    });

  return {
    reviewBulk({ action, items }: BulkChange, form: HTMLFormElement): void {
      // Thrown before anything is stored or shown, so an earlier pending batch is left as it was.
      if (!items.length || items.length > 50) throw new Error('Choose 1 to 50 changes at once.');
      const labels = items.map((item) => bulkItemLabel(item, shell.state));
      pendingBulk = { action, items, labels, form };
      shell.modal(
        dialogFrame({
          title: 'Review Selected Changes',
          line: `${action.replaceAll('-', ' ')} / each selected record is checked separately. If one fails, successful changes remain saved.`,
          body: html`<ol class="console-changes">${items.map((item, at) => entry(labels[at], fieldsOf(action, item)))}</ol>`,
          foot: button('apply these changes', { kind: 'primary', action: 'apply-bulk' }),
        }),
      );
    },

    async applyBulk(pressed: HTMLButtonElement): Promise<void> {
      if (!pendingBulk) return;
      const { action, items, labels, form } = pendingBulk;
      // Cleared before the first wait, so a second press finds nothing to send. After an
      // interruption the batch must be started again from the form.
      pendingBulk = undefined;
      const results: BulkResults['results'] = [];
      try {
        await whileDisabled([pressed], async () => {
          // Twelve items are sent as 1–5, 6–10 and 11–12. Each group waits for the one before it,
          // and its results are added at once, so they are still there if a later request throws.
          for (let at = 0; at < items.length; at += groupSize) {
            const group = items.slice(at, at + groupSize);
            pressed.textContent = `saving ${at + 1}–${at + group.length} / ${items.length}`;
            results.push(...(await shell.api<BulkResults>('/admin/bulk', 'POST', { action, items: group })).results);
          }
        });
      } catch (failure) {
        // This path returns without marking the form as saved.
        await closeAndRedraw();
        return shell.modal(interrupted(results, failure));
      }
      // Keep the typed reason after a refusal: it is needed for the next try.
      if (results.every(({ ok }) => ok)) formSaved(presentForm(form));
      // Must come before the report: it closes the open dialog, and would otherwise close the list
      // of refusals too.
      await closeAndRedraw();
      report(results, labels);
    },
  };
};
