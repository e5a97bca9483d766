/**
 * Saves shows on this device: the buttons in the list and in the show dialog, and the bar that undoes the last change.
 */
import { fill, html, type Markup } from '../kit/markup.ts';
import type { PublicShow } from '../records/show-records.ts';
import { devicePlans, onDevicePlans, setDevicePlan } from '../shows/shared/device-plans.ts';

/**
 * Writes the id, the title and the compact form into data attributes. `syncDeviceSaves` later
 * rebuilds the words from these alone, without the show's record.
 */
export const deviceSaveButton = (id: string, { title = 'this show', compact = false } = {}): Markup => {
  const { text, label, saved } = saveWords(devicePlans().ids.includes(id), title, compact);
  return html`<button type="button" class="details-button device-save" data-device-save="${id}" data-device-title="${title}"${compact && html` data-device-compact`} aria-pressed="${saved}" aria-label="${label}">${text}</button>`;
};

/**
 * The one source of the words, for drawing and for updating, so the two cannot drift apart. An
 * unsaved compact button for "Moth Ball" gets the text "save" and the label "Save on this device:
 * Moth Ball".
 */
const saveWords = (isSaved: boolean, title: string, compact: boolean) => {
  const word = isSaved ? 'Saved' : 'Save';
  return {
    saved: String(isSaved),
    text: compact ? word.toLowerCase() : `${word} on this device`,
    label: isSaved ? `Remove device save for ${title}` : `Save on this device: ${title}`,
  };
};

/** Updates the save buttons inside `roots`. */
export const syncDeviceSaves = (...roots: ParentNode[]): void => {
  const { ids } = devicePlans();
  // Finds buttons below each root, not a root that is a button itself.
  for (const button of roots.flatMap((root) => [...root.querySelectorAll<HTMLElement>('[data-device-save]')])) {
    const { deviceSave = '', deviceTitle = '', deviceCompact } = button.dataset;
    const { text, label, saved } = saveWords(ids.includes(deviceSave), deviceTitle, deviceCompact !== undefined);
    // The label contains both the state and the title, so an equal label means that nothing has to
    // be written.
    if (button.getAttribute('aria-label') === label) continue;
    button.textContent = text;
    button.setAttribute('aria-pressed', saved);
    button.setAttribute('aria-label', label);
  }
};

/**
 * What the dialog of saved shows needs from the page; it is only handed on here.
 */
export interface LandingPlans {
  getShows(): readonly PublicShow[];
  openShow(id: string): unknown;
}

const undoTime = 10_000;

export const initLandingPlans = (page: LandingPlans): { sync(): void } => {
  const toolbar = document.createElement('div');
  toolbar.className = 'device-plans-toolbar';
  fill(
    toolbar,
    html`<button type="button" class="pill" data-device-open>Saved <span data-device-count aria-hidden="true"></span></button>
      <div class="undo-bar device-undo" data-device-bar>
        <span><b id="device-undo-show" data-device-subject></b> <span class="sr-only" role="status" data-device-status></span></span>
        <button type="button" class="text-button" data-device-undo aria-describedby="device-undo-show" hidden>Undo</button>
      </div>`,
  );
  // Searches the toolbar, not the document, so it works before the toolbar is attached.
  const find = (hook: string): HTMLElement => toolbar.querySelector(`[data-device-${hook}]`) as HTMLElement;
  const opener = find('open');
  const count = find('count');
  const status = find('status');
  const undo = find('undo');
  const bar = find('bar');
  const subject = find('subject');
  // On a page without this element the toolbar stays detached, but the save buttons still work.
  document.getElementById('landing-list-tools')?.append(toolbar);

  // The last change only: the show and whether it was saved before. Undefined when there is
  // nothing to undo.
  let last: { id: string; previous: boolean } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const sync = (): void => {
    const { length } = devicePlans().ids;
    // Three saved shows give "(3)". With none, the text is empty, the count is hidden, and `trim`
    // removes the space left in the label.
    const number = length ? `(${length})` : '';
    count.textContent = number;
    count.hidden = !number;
    opener.setAttribute('aria-label', `Saved on this device ${number}`.trim());
    syncDeviceSaves(document);
  };

  const forget = (): void => {
    // The focus moves away before the button is hidden, or keyboard users would lose their place.
    // The page does not scroll to the new one.
    if (document.activeElement === undo) opener.focus({ preventScroll: true });
    last = undefined;
    clearTimeout(timer);
    undo.hidden = true;
  };

  const toggle = (button: HTMLElement): void => {
    const { deviceSave: id = '', deviceTitle = '' } = button.dataset;
    // Read before the change, as it decides both the new state and what Undo goes back to.
    const previous = devicePlans().ids.includes(id);
    // Ends the previous undo and its timer. Otherwise the timer of an earlier press could hide the
    // new Undo before its ten seconds are over.
    forget();
    last = { id, previous };
    timer = setTimeout(forget, undoTime);
    undo.hidden = false;
    // `persistent` chooses between the two messages for a save. A removal has the same message
    // either way.
    const { persistent } = setDevicePlan(id, !previous);
    const kept = persistent
      ? 'Saved on this device. Your account saves are separate.'
      : 'Saved for this visit. Browser storage is unavailable.';
    status.textContent = previous ? 'Device save removed. Any ticket is unchanged.' : kept;
    subject.textContent = deviceTitle;
    // The bar is at the top of the window, unless the pressed button is there. People who save several shows go down
    // the list.
    bar.classList.remove('is-low');
    // Measured with the class removed, so at the bar's upper place. If the bar ends at 60 pixels
    // and the button starts at 40, they would overlap, and the bar goes low.
    bar.classList.toggle('is-low', button.getBoundingClientRect().top < bar.getBoundingClientRect().bottom);
  };

  // Sets the state from before the press instead of toggling, so it is right even if the show was
  // changed elsewhere in the meantime. `forget` then makes sure that it works once.
  const takeBack = (): void => {
    if (last) setDevicePlan(last.id, last.previous);
    forget();
    status.textContent = 'Device save choice restored.';
  };

  // Listens on the document, so buttons drawn later need no listener of their own. The code of the
  // dialog is loaded only when the dialog is asked for.
  document.addEventListener('click', (event) => {
    const pressed = (event.target as Element).closest<HTMLElement>(
      '[data-device-save], [data-device-undo], [data-device-open]',
    );
    if (!pressed) return;
    event.preventDefault();
    if (pressed.dataset.deviceSave) toggle(pressed);
    else if (pressed === undo) takeBack();
    else void import('./device-saves-dialog.ts').then(({ openDeviceSaves }) => openDeviceSaves(page));
  });
  onDevicePlans(sync);
  // Fills in the count and the buttons for the first time, without waiting for a change.
  sync();
  return { sync };
};
