/** Writes to the ledger of operator facts: each is looked at first, and then confirmed. */
import { errorLine, type Sending } from '../../kit/forms/form-sender.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { whileHeld } from '../../kit/forms/hold.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { reviewedWrite, signed } from '../../kit/sync/reviewed-write.ts';
import type { LedgerPreview, LedgerWrite } from '../../records/measurement-records.ts';
import { words } from './measured-figures.ts';
import { amount } from './operator-facts.ts';

type Fact = Omit<LedgerWrite, 'action' | 'preview' | 'confirm' | 'requestId'>;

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

const reviewBox = ({ effect, entry, intent }: LedgerPreview) => {
  const facts = [words(entry.category), entry.date, amount(entry), entry.reference];
  return html`<h2>Review actual operator fact</h2><p>${effect}</p><p><strong>${facts.join(' / ')}</strong></p>
    <p class="form-error" role="alert"></p>
    <div class="actions"><button type="button" class="pill primary" data-measure-confirm>Confirm ${intent}</button><button type="button" class="pill" data-measure-cancel>Keep editing</button></div>`;
};

export const createOperatorLedger = (
  { api, render, toast }: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>,
  scene: () => string,
) => {
  /** The form whose fact is looked at. */
  let source: HTMLFormElement | undefined;
  const box = () => document.querySelector<HTMLElement>('[data-measure-preview]');

  const close = (): void => {
    const open = box();
    if (open) open.hidden = true;
  };

  /** An entry that somebody else made void has no form any more. */
  const say = (form: HTMLFormElement, message: string): void => {
    if (form.isConnected) errorLine(form).textContent = message;
    else toast(message);
  };

  const write = reviewedWrite<Fact, LedgerPreview, unknown>({
    ...signed(api, '/measurements/ledger'),
    texts: { refused: ' Your entries are retained.', failed: ' Your entries remain here.' },
    async show(review) {
      const form = source && presentForm(source);
      const place = box();
      if (!form?.isConnected || !place) return;
      if (review.at === 'preview') {
        if (place.hidden) {
          form.after(place);
          fill(place, reviewBox(review.preview));
          place.hidden = false;
          place.focus();
        }
        (place.querySelector('.form-error') as Element).textContent = review.message;
        return;
      }
      close();
      if (review.at === 'done') formSaved(form);
      if (review.at === 'done' || review.outdated) await render();
      if (review.at === 'input') say(presentForm(form), review.message);
    },
  });

  return {
    form: {
      passing: true,
      send(form, data) {
        source = form;
        close();
        return whileHeld([form], () => write.look(factIn(form, data, scene())));
      },
    } satisfies Sending<unknown>,

    confirm: (button: HTMLButtonElement): Promise<void> =>
      whileHeld([button, source as HTMLFormElement], () => write.confirm()),

    /** Whoever writes on has to look again. */
    edit(): void {
      write.drop();
      close();
    },

    /** Back to the form that was filled in. */
    cancel(): void {
      write.drop();
      close();
      source?.querySelector<HTMLElement>('[type=submit]')?.focus();
    },

    stop: write.drop,
  };
};
