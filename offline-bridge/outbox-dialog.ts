/** The "Saved offline" dialog. It has its own styles, as the page's style sheets may not have loaded. */
import { fill, html, type Markup } from '../site/kit/markup.ts';
import type { Bridge } from './bridge.ts';
import { isPhase, type OutboxItem } from './edits.ts';
import { discard } from './outbox.ts';

/**
 * The element id that `make` gives the dialog. Inside `itemMarkup` the same name means the id of a
 * queued item.
 */
const id = 'kx-desktop-outbox';

const looks = {
  dialog: `box-sizing:border-box;width:min(36rem,100vw - 2rem);max-height:80vh;margin:auto;padding:1.25rem;overflow:auto;
    border:1px solid #6d6378;border-radius:8px;background:#1e1923;color:#f4eaf7;font:15px/1.45 system-ui,sans-serif`,
  title: 'margin:0;color:inherit;font:700 1.4rem/1.2 system-ui,sans-serif',
  quiet: 'margin:.25rem 0 .75rem;color:#c3b7cb',
  item: 'padding:.75rem 0;border-top:1px solid #3d3646;overflow-wrap:anywhere',
  row: 'display:flex;flex-wrap:wrap;align-items:center;gap:.5rem;margin-top:.5rem',
  button: `min-height:2.75rem;padding:0 .9rem;border:1px solid #6d6378;border-radius:4px;background:none;color:inherit;
    font:inherit;cursor:pointer`,
  values: `box-sizing:border-box;width:100%;padding:.5rem;border:1px solid #6d6378;background:#141017;color:inherit;
    font:13px/1.4 ui-monospace,monospace`,
};

/**
 * `verb` ends up in `data-outbox` and has to match a key of `verbs`, or a click on the button does
 * nothing.
 */
const button = (verb: string, label: string): Markup =>
  html`<button type="button" style="${looks.button}" data-outbox="${verb}">${label}</button>`;

/**
 * The two data attributes on the section are how a click finds its way back to the edit: `discard`
 * reads the item's id from them and `follow` reads its show.
 */
const itemMarkup = ({ id, title, show, data, state, error }: OutboxItem): Markup => {
  const inReview = state === 'review';
  // For a phase only the changes are shown, not the `base` they started from.
  const values = JSON.stringify(isPhase(data) ? data.patch.changes : data.fields, null, 2);
  return html`<section style="${looks.item}" data-outbox-item="${id}" data-outbox-show="${show}">
    <strong>${title}</strong>
    <p style="${looks.quiet}">${isPhase(data) ? 'Phase draft' : 'Show Sheet'} · ${inReview ? error : 'Waiting to sync'}</p>
    ${inReview && html`<textarea readonly rows="6" style="${looks.values}" aria-label="Saved values for ${title}">${values}</textarea>`}
    <div style="${looks.row}">
      ${inReview && button('select', 'Select saved text')}
      ${inReview && html`<a href="#/work/show/${show}/sheet" style="padding:.7rem;color:#f3c28d" data-outbox="compare">Open Show Sheet</a>`}
      ${button('discard', 'Discard this saved edit')}
    </div>
  </section>`;
};

/**
 * Takes a function because `install` creates the dialog before the bridge. It may only be called
 * once both exist, so not while this function runs.
 */
export const createOutboxDialog = (bridge: () => Bridge) => {
  let dialog: HTMLDialogElement | undefined;
  // The member whose edits are on display. `discard` uses this and not the current account, so a
  // click applies to the list that was drawn.
  let viewer: string | undefined;

  /** The page may still show what was saved here. */
  const follow = (item: HTMLElement | null) => bridge().device.page.followed([item?.dataset.outboxShow ?? '']);

  // Keyed by the `data-outbox` value. `item` is null for the buttons below the list, which belong
  // to no single edit.
  const verbs: Record<string, (item: HTMLElement | null) => unknown> = {
    close: () => dialog?.close(),
    // The link's own navigation still happens. Closing the modal dialog first uncovers the page it
    // leads to.
    compare(item) {
      dialog?.close();
      follow(item);
    },
    select(item) {
      const box = item?.querySelector('textarea');
      box?.focus();
      box?.select();
    },
    async discard(item) {
      if (!viewer || !confirm('Discard this local copy of the edit?')) return;
      const { device } = bridge();
      await discard(device, viewer, item?.dataset.outboxItem ?? '');
      await device.setStatus();
      // This also redraws the list, as `followed` calls `showOutbox` while the dialog is open.
      follow(item);
    },
    async sync() {
      await bridge().sync();
      // Without this check, a dialog that was closed during the sync would open again.
      if (dialog?.open) await showOutbox();
    },
    async lock() {
      if (!confirm('Lock offline access until this account connects again? Saved edits stay on this device.')) return;
      await bridge().device.remember();
      location.reload();
    },
  };

  // One listener on the dialog serves all buttons, including those that later calls of
  // `showOutbox` draw.
  const make = (): HTMLDialogElement => {
    const made = Object.assign(document.createElement('dialog'), { id, ariaLabel: 'Saved offline' });
    made.style.cssText = looks.dialog;
    made.addEventListener('click', async ({ target }) => {
      const pressed = (target as Element).closest<HTMLElement>('[data-outbox]');
      try {
        // A click beside the buttons looks up `''`, finds no verb and does nothing. The `await`
        // lets the `catch` see failures of the async verbs too.
        await verbs[pressed?.dataset.outbox ?? '']?.(pressed?.closest('[data-outbox-item]') ?? null);
      } catch {
        await bridge()
          .device.setStatus('Offline storage is unavailable')
          .catch(() => {});
      }
    });
    return document.body.appendChild(made);
  };

  const showOutbox = async (): Promise<void> => {
    const { device } = bridge();
    const account = device.leased();
    const items = account ? await device.outbox(account.user) : [];
    // The account can change while the queue is being read. Starting over keeps one member's edits
    // from being shown to another.
    if (account && !device.holds(account)) return showOutbox();
    viewer = account?.user;
    const waiting = items.length ? 'Edits sync when this account reconnects.' : 'All caught up.';
    dialog ??= make();
    fill(
      dialog,
      html`<h2 style="${looks.title}">Saved offline</h2>
        <p style="${looks.quiet}">${viewer ? waiting : 'Sign in online to restore this account’s saved work.'}</p>
        ${items.map(itemMarkup)}
        <div style="${looks.row};justify-content:end">
          ${!device.offline && items.length > 0 && button('sync', 'Sync now')}
          ${device.offline && viewer && button('lock', 'Lock offline copy')}
          ${button('close', 'Close')}
        </div>`,
    );
    // A redraw finds the dialog already open, for example after a discard, and only replaces its
    // content.
    if (!dialog.open) dialog.showModal();
    // The focus never starts on a button that discards something.
    dialog.querySelector<HTMLElement>('button[data-outbox="close"]')?.focus({ preventScroll: true });
  };

  return { showOutbox, isOpen: () => Boolean(dialog?.open) };
};
