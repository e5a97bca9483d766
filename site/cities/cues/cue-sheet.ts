/**
 * The cue sheet with a weak connection: a press is shown at once and stored on the device, and a sync sends it to the
 * server.
 */
import { isRefusal, messageOf, statusOf } from '../../kit/answers.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { built, html, type Markup, type Value } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import { inTime, poll } from '../../kit/sync/poller.ts';
import type { CueInput, CueSheetView, CueUpdate } from '../../records/cue-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import { cueActions, cueChecks, cuePage, cueSchedule, cueSnapshot } from './cue-markup.ts';
import { loadOfflineCue, type OfflineCue } from './offline-cues.ts';

/** Calls the server for the member who opened the page, and for nobody else. */
const serverFor = ({ shell, show }: StaffPlace) => {
  const user = shell.userId();
  const copy = loadOfflineCue(user, show);
  const route = `/workspace/staff${kit.showPath(show, 'cues')}`;
  const checkUser = (): void => {
    if (shell.userId() !== user) throw new Error('Sign in to continue.');
  };
  return {
    copy,
    async post(update: CueUpdate): Promise<unknown> {
      checkUser();
      return shell.api(route, 'POST', update);
    },
    /** Only a lost right or a deleted show removes the copy: a member can sign in again, and a busy server recovers. */
    async get(): Promise<CueSheetView> {
      try {
        const sheet = await inTime(shell.api<CueSheetView>(route), 15_000);
        checkUser();
        return sheet;
      } catch (failure) {
        if ([403, 404].includes(statusOf(failure) ?? 0) && shell.userId() === user) copy.discard();
        throw failure;
      }
    },
  };
};

interface Opened {
  server: ReturnType<typeof serverFor>;
  sheet: CueSheetView;
  isDown: boolean;
}

const connectionText = (copy: OfflineCue, isDown: boolean): string => {
  const pending = copy.pending();
  if (copy.blocked()) return `${copy.conflict()} · ${copy.blocked()}`;
  if (isDown)
    return `Connection interrupted. Showing the last available run of show.${pending ? ` ${pending} queued.` : ''}`;
  return pending ? `${pending} update(s) waiting to sync.` : '';
};

const regions: [hook: string, draw: (sheet: CueSheetView, place: StaffPlace) => Value][] = [
  ['[data-cue-snapshot]', cueSnapshot],
  ['[data-cue-order]', cueSchedule],
  ['[data-cue-actions]', cueActions],
  ['[data-cue-checks]', cueChecks],
];

/** Identifies the effect of a press, whatever revision of the sheet its button was drawn from. */
const deedOf = (form: HTMLFormElement): string =>
  [...new FormData(form)].map(([name, value]) => (name === 'revision' ? '' : `${name} ${value}`)).join();

/** Whether the focused button would get another meaning. */
const wouldTurn = (region: Element, markup: Markup): boolean => {
  const inUse = region.querySelector<HTMLFormElement>('form:has(button:focus)');
  return (
    Boolean(inUse) &&
    ![...built(markup).querySelectorAll('form')].some((form) => deedOf(form) === deedOf(inUse as HTMLFormElement))
  );
};

/** A focused button keeps its meaning: its region is only redrawn once the focus has left. */
const painter = (section: HTMLElement, first: CueSheetView, place: StaffPlace) => {
  const painted = new Map(regions.map(([hook, draw]) => [hook, String(html`${draw(first, place)}`)]));
  return (sheet: CueSheetView): void => {
    for (const [hook, draw] of regions) {
      const region = section.querySelector(hook);
      const markup = html`${draw(sheet, place)}`;
      if (!region || painted.get(hook) === String(markup) || wouldTurn(region, markup)) continue;
      painted.set(hook, String(markup));
      redraw(region, markup);
    }
  };
};

const mount = (section: HTMLElement, opened: Opened, place: StaffPlace, signal: AbortSignal): void => {
  const { copy, post, get } = opened.server;
  const paintRegions = painter(section, opened.sheet, place);
  const connection = section.querySelector('[data-cue-connection]') as HTMLElement;
  const skip = section.querySelector('[data-cue-discard]') as HTMLElement;
  let { sheet, isDown } = opened;
  let isSyncing = false;
  let isSending = false;
  let isAskedAgain = false;

  const paint = (next: CueSheetView | null, saysDown = false): void => {
    if (signal.aborted) return;
    sheet = next ?? sheet;
    paintRegions(sheet);
    const text = connectionText(copy, saysDown);
    if (connection.textContent !== text) connection.textContent = text;
    skip.hidden = !copy.blocked();
  };

  const syncOnce = async (): Promise<void> => {
    let reading: Promise<CueSheetView> | undefined;
    const read = () => {
      isSending = false;
      if (signal.aborted) return Promise.reject(signal.reason);
      reading ??= get();
      return reading;
    };
    isSending = copy.hasQueue();
    await copy.flush(post, read);
    if (signal.aborted) return;
    try {
      const answer = await read();
      if (signal.aborted) return;
      isDown = false;
      copy.refresh(answer);
      paint(copy.hasQueue() ? copy.view() : answer);
    } catch (failure) {
      if (signal.aborted) return;
      isDown = true;
      if (isRefusal(failure)) await place.shell.render();
      else paint(copy.view(), true);
    }
  };

  const sync = async (): Promise<void> => {
    if (isSyncing) return;
    isSyncing = true;
    try {
      do {
        isAskedAgain = false;
        await syncOnce();
        // Send a press that waited for a read, even if its page was left in the meantime.
      } while (isAskedAgain);
    } finally {
      isSyncing = false;
    }
  };

  /** Shows the member's own change at once. It is sent with this sync, or right after it. */
  const showAndSend = (): void => {
    const view = copy.view();
    const { delay, door } = sheet;
    // The copy has no counts, so the last ones stay until the answer arrives.
    paint(view && !isDown ? { ...view, delay, door } : view);
    isAskedAgain = true;
    if (navigator.onLine) void sync();
  };

  const submit = (event: Event): void => {
    const form = event.target as HTMLFormElement;
    // Before the day of the show there is no copy, and the desk sends the form like any other.
    if (!form.dataset.staffOpsForm || !copy.view()) return;
    event.preventDefault();
    event.stopPropagation();
    const region = form.closest('[data-cue-actions], .record-row');
    const isByKeyboard = Boolean(form.querySelector('button:focus-visible'));
    for (const line of section.querySelectorAll('.form-error')) line.textContent = '';
    form.querySelector('button')?.blur();
    try {
      // While the connection is known to be down, a hanging request does not block the buttons.
      if (isSending && !isDown) throw new Error('Wait for the current show-day update to sync.');
      copy.enqueue(Object.fromEntries(new FormData(form)) as unknown as CueInput);
      showAndSend();
    } catch (failure) {
      paint(copy.view(), isDown);
      const line = (form.isConnected ? form : region)?.querySelector('.form-error') ?? connection;
      line.textContent = messageOf(failure);
    }
    // Focus the button in its place, or the fold below it after the last cue.
    if (isByKeyboard) (region?.querySelector('button') ?? section.querySelector('summary'))?.focus();
  };

  ignoreDoublePresses(section, 'button', signal);
  section.addEventListener('submit', submit, { signal });
  skip.addEventListener(
    'click',
    () => {
      copy.skip();
      showAndSend();
    },
    { signal },
  );
  const poller = poll({ every: 10_000, longest: 10_000, load: sync, apply() {} });
  signal.addEventListener('abort', poller.stop);
  // Also works while the screen is locked, when the poller pauses.
  addEventListener('online', sync, { signal });
  paint(sheet, isDown);
  if (copy.hasQueue()) void sync();
};

export const cueSheet: StaffTool<Opened> = {
  async read(place) {
    const server = serverFor(place);
    const { copy } = server;
    // An answer requested while updates were queued may be older than the updates sent since.
    const hadQueue = copy.hasQueue();
    try {
      const answer = await server.get();
      if (!hadQueue) copy.refresh(answer);
      return { server, isDown: false, sheet: ((hadQueue || copy.hasQueue()) && copy.view()) || answer };
    } catch (failure) {
      const sheet = !isRefusal(failure) && copy.view();
      if (!sheet) throw failure;
      return { server, isDown: true, sheet };
    }
  },
  draw: ({ sheet }, place) => cuePage(sheet, place),
  mount,
};
