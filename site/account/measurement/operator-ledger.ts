/** Changes to the entries about time and payments. Each is shown first and then confirmed. */
import { html } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { LedgerPreview, LedgerWrite } from '../../records/measurement-records.ts';
import { amount } from '../shared/operator-amounts.ts';
import { words } from './measured-figures.ts';

/**
 * The part of a write that can be read from a form. `factIn` fills none of the four omitted
 * fields.
 */
type Fact = Omit<LedgerWrite, 'action' | 'preview' | 'confirm' | 'requestId'>;

/**
 * Turns either form into one fact. A form marked `void` with entry `e7` and revision `3` gives
 * intent `void`, id `e7` and version 3 as a number; any other form is read as a new record. Typed
 * values stay strings, and a missing field becomes an empty one. An unticked checkbox is absent
 * from the form data, hence `has` for `actual`.
 */
const factIn = (form: HTMLFormElement, data: FormData, scene: string): Fact => {
  const typed = (name: string) => String(data.get(name) ?? '');
  const reason = typed('reason');
  const { measureForm, entry: id, revision } = form.dataset;
  if (measureForm === 'void' && id) return { intent: 'void', scene, reason, id, version: Number(revision) };
  const entry = {
    category: typed('category'),
    date: typed('date'),
    value: typed('value'),
    reference: typed('reference'),
    actual: data.has('actual'),
  };
  return { intent: 'record', scene, reason, entry };
};

export const createOperatorLedger = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>, scene: () => string) =>
  reviewPage<Fact, LedgerPreview>(shell, {
    ...signed(shell.api, '/measurements/ledger'),
    // The scene is asked for when a form is read, not when the ledger is created, so a later
    // change of scene is picked up.
    input: (form, data) => factIn(form, data, scene()),
    // Describes the entry as the preview returned it, not as it was typed. Empty parts are
    // dropped, so no stray slashes appear between the others.
    panel({ effect, entry, intent }) {
      const fact = [words(entry.category), dayLabel(entry.date), amount(entry), entry.reference];
      return {
        title: 'Review actual operator fact',
        body: html`<p>${effect}</p>
          <p><strong>${fact.filter(Boolean).join(' / ')}</strong></p>`,
        confirm: `Confirm ${intent}`,
        danger: intent === 'void',
      };
    },
    texts: { refused: ' Your entries are retained.', failed: ' Your entries remain here.', done: 'Saved.' },
    hooks: {
      panel: html`data-measure-preview`,
      confirm: html`data-measure-confirm`,
      cancel: html`data-measure-cancel`,
    },
  });
