/**
 * The control room in use. It redraws itself in place instead of through the router, whose gates and frame would need a
 * connection.
 */
import { isRefusal, messageOf, retryMessage, statusOf } from '../../kit/answers.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { hasTyping, type KeptTyping, keepTyping } from '../../kit/forms/typing.ts';
import { fill, type Markup, nothing } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { focusNearby } from '../../kit/page/page-position.ts';
import { steadily } from '../../kit/page/steady.ts';
import { mountLowLight } from '../../kit/parts/night.ts';
import { redraw } from '../../kit/redraw.ts';
import type { RenderOptions, ScreenHelpers } from '../../kit/room.ts';
import { poll } from '../../kit/sync/poller.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import { hostAgencyForms } from '../shared/desk-hosts.ts';
import { clockLabel, cueBlock, scheduleSection } from './cue-markup.ts';
import { copyOf, readShowDay, type ShownDay } from './day-copy.ts';
import { dayPage, dayParts } from './day-page.ts';
import type { DayWatch } from './day-watch.ts';
import { queueCheckin, showVoucherFields, takeScannedCode } from './door-panel.ts';

export type DayDrawing = ReturnType<typeof drawDay>;

export const drawDay = (watch: DayWatch, schedule?: Markup, isCutOff = false) => {
  const day = watch.day();
  const now = watch.now();
  const page = { ...watch, day, now, isCutOff, schedule: schedule ?? scheduleSection(day, watch.show, now) };
  const parts = dayParts(page);
  return { parts, frame: String(dayPage(page, {})), whole: () => dayPage(page, parts) };
};

/** Typing from forms that disappeared when an offline copy or a notice replaced the page. */
const setAside = new WeakMap<DayWatch, KeptTyping>();

const scanner = () => import('../../kit/scanner/scanner.ts');
const daySheet = () => import('./day-sheet.ts');

/** `drawn` is the current state of the page. */
export const runControlRoom = (
  shell: ScreenHelpers,
  root: HTMLElement,
  watch: DayWatch,
  drawn: DayDrawing,
  signal: AbortSignal,
): void => {
  const { show, arrivals, door } = watch;
  const sectionOf = (name: string) => root.querySelector<HTMLElement>(`[data-day-section="${name}"]`);
  let current = drawn;
  let schedule = drawn.parts.schedule as Markup;
  let cue = '';
  let isCutOff = false;
  const end = new AbortController();
  // The status and the pending list above the names change their height, so keep the names in place: the next press
  // must admit the intended guest.
  const draw = steadily(root, '[data-production-door] .fold-list details', end.signal);

  /* ---- Drawing ---- */

  /** While a button of the run of show is in use, it keeps its meaning. */
  const nextSchedule = (): Markup => {
    const next = scheduleSection(watch.day(), show, watch.now());
    const inUse = 'form:is(:active, :has(:focus-visible, [aria-busy=true]))';
    const used = sectionOf('schedule')?.querySelector<HTMLFormElement>(inUse);
    return !used || String(next).includes(`data-key="${used.dataset.key}"`) ? next : schedule;
  };

  const paint = (isAskedFor = false): void => {
    const day = watch.day();
    const used = document.activeElement;
    const around = ['.record-row', '[data-day-section]'].map((place) => used?.closest<HTMLElement>(place));
    const pressed = sectionOf('schedule')?.querySelector('[aria-busy=true]')?.closest('[data-cue-state]');
    schedule = isAskedFor || day.offline ? scheduleSection(day, show, watch.now()) : nextSchedule();
    const before = current;
    current = drawDay(watch, schedule, isCutOff);
    draw(() => {
      // Redraw even if the markup is the same: it may contain a form that was sent and must be emptied.
      if (isAskedFor || current.frame !== before.frame) return redraw(root, current.whole());
      for (const [key, part] of Object.entries(current.parts)) {
        const place = String(part) !== String(before.parts[key]) && root.querySelector(`[data-key="${key}"]`);
        if (place) redraw(place, part);
      }
    });
    if (!day.offline && setAside.has(watch)) {
      setAside.get(watch)?.restore(root);
      setAside.delete(watch);
      for (const form of root.querySelectorAll('form')) if (hasTyping(form)) unfold(form);
    }
    showVoucherFields(root);
    if (!document.activeElement?.matches('body, :disabled')) return;
    // If the pressed button is gone or disabled, the focus moves to the one in its place, or else to its row or
    // section.
    const place = around.find((element) => element?.isConnected);
    if (place) place.tabIndex = -1;
    (pressed?.querySelector<HTMLElement>('button') ?? place)?.focus({ preventScroll: true });
    // The offline copy has no door and no forms, so the focus moves to its heading.
    if (used !== document.body && document.activeElement === document.body) focusNearby(root, 1);
  };

  /** One press changes its queue more than once, so draw only once. */
  const paintSoon = (): void => {
    clearTimeout(painting);
    painting = setTimeout(paint);
  };
  let painting: ReturnType<typeof setTimeout>;

  const tick = (): void => {
    const day = watch.day();
    const now = watch.now();
    const block = root.querySelector('[data-live-cue]');
    if (day.offline || !block || document.hidden) return;
    const words = String(cueBlock(day, now, ''));
    const clock = block.querySelector('.show-live-clock');
    if (words !== cue) fill(block, cueBlock(day, now));
    else if (clock) clock.textContent = clockLabel(now);
    cue = words;
    if (String(nextSchedule()) !== String(schedule)) paint();
  };

  const putTypingAside = (): void => {
    if ([...root.querySelectorAll('form')].some(hasTyping)) setAside.set(watch, keepTyping(root));
  };

  const showDay = (day: ShownDay, isAskedFor = false): void => {
    const wasCopy = watch.day().offline;
    if (day.offline) putTypingAside();
    watch.take(day);
    poller.shown(day);
    paint(isAskedFor);
    if (!day.offline) void sendWaiting(wasCopy ? door.sync : door.resume);
  };

  /* ---- Reading ---- */

  /** The session, the right or the show is gone. The router shows which. */
  const close = async (failure: unknown): Promise<void> => {
    putTypingAside();
    fill(root, nothing);
    end.abort();
    // Update the session in place: a reload would lose the entries waiting at the door.
    if (statusOf(failure) === 401) await shell.refresh().catch(() => {});
    await shell.render();
  };

  const poller = poll<ShownDay>({
    every: 3000,
    longest: 6000,
    limit: 25_000,
    shown: watch.day(),
    load: watch.readNews,
    compare: ({ timing, ...day }) => [day, timing?.rows],
    apply(day) {
      isCutOff = false;
      showDay(day);
    },
    unchanged() {
      watch.keepCopy();
      void sendWaiting();
    },
    failed: () => markLine(true),
    recovered: () => markLine(false),
    ended: close,
  });

  const markLine = (isDown: boolean): void => {
    if (isDown === isCutOff) return;
    isCutOff = isDown;
    paint();
  };

  /** After a write the live page stays, even if reading fails. Otherwise the offline copy replaces it. */
  const reload = async ({ again }: RenderOptions = {}): Promise<boolean | undefined> => {
    const turn = ++reloads;
    const isLate = () => turn !== reloads || end.signal.aborted;
    try {
      const day = await watch.readDay().catch((failure) => {
        if (again === 'saved') throw failure;
        return watch.copyAfter(failure);
      });
      if (isLate()) return undefined;
      isCutOff = false;
      showDay(day, true);
      return true;
    } catch (failure) {
      if (isLate()) return undefined;
      if (isRefusal(failure)) void close(failure);
      else if (again !== 'saved') shell.toast(retryMessage(failure));
      return false;
    }
  };
  let reloads = 0;

  /* ---- Sending ---- */

  const sendArrivals = async (): Promise<void> => {
    if ((await arrivals.flush()) && !end.signal.aborted) await reload({ again: 'saved' });
  };
  const sendWaiting = (sendDoor = door.resume) => Promise.all([sendArrivals(), sendDoor()]);

  const queueArrival = (form: HTMLFormElement): void => {
    const { id = '', shiftRevision = '', day = '' } = Object.fromEntries(new FormData(form)) as Record<string, string>;
    arrivals.add(id, shiftRevision, day);
    void sendArrivals();
  };

  /** By the `data-day` of a button. */
  const presses: Record<string, (id: string) => unknown> = {
    jump(name) {
      sectionOf(name)?.focus({ preventScroll: true });
      sectionOf(name)?.scrollIntoView({ block: 'start' });
    },
    refresh: () => reload(),
    sheet: async () => (await daySheet()).saveDaySheet(watch.day()),
    retry: sendArrivals,
    discard: arrivals.remove,
    admit: (guest) => door.add({ type: 'guest', guest, at: stampNow() }),
    sync: door.sync,
    remove: door.remove,
    dismiss: door.dismiss,
    scan: async () => (await scanner()).openScanner(shell, (text) => takeScannedCode(root, door, text)),
  };

  /* ---- Binding ---- */

  const until = { signal: end.signal };
  const attempt = async (work: () => unknown): Promise<void> => {
    try {
      await work();
    } catch (failure) {
      shell.toast(messageOf(failure));
    }
  };
  const onClick = ({ target }: Event): void => {
    const { day = '', id = '' } = (target as Element).closest<HTMLElement>('[data-day]')?.dataset ?? {};
    void attempt(() => presses[day]?.(id));
  };
  const onSubmit = (event: Event): void => {
    const form = event.target as HTMLFormElement;
    if (!form.matches('[data-day-arrival], [data-door-member]')) return;
    event.preventDefault();
    event.stopPropagation();
    void attempt(() => (form.matches('[data-door-member]') ? queueCheckin(form, door) : queueArrival(form)));
  };

  const goOffline = (): void => {
    const day = watch.day();
    // A day that must not be stored has no offline copy.
    if (day.offline || !day.access.allowed) markLine(true);
    else showDay(readShowDay(watch.user, show) ?? copyOf(day));
  };

  ignoreDoublePresses(root, '[data-day-section] button', end.signal);
  root.addEventListener('click', onClick, until);
  root.addEventListener('submit', onSubmit, until);
  root.addEventListener('change', () => showVoucherFields(root), until);
  addEventListener('offline', goOffline, until);
  addEventListener('online', () => void (watch.day().offline ? reload() : sendWaiting(door.sync)), until);
  addEventListener('storage', ({ key }) => key?.startsWith('kx-offline-arrivals:') && paint(), until);
  const ticking = setInterval(tick, 1000);
  signal.addEventListener('abort', () => {
    // The router may also replace the live page by the offline copy.
    if (watch.day().offline) putTypingAside();
    end.abort();
  });
  end.signal.addEventListener('abort', () => {
    clearInterval(ticking);
    clearTimeout(painting);
    poller.stop();
  });

  hostAgencyForms(root, reload);
  mountLowLight(root, end.signal);
  watch.shownBy(paintSoon, end.signal);
  if (setAside.has(watch)) paint();
  showVoucherFields(root);
  if (watch.day().offline) return;
  void sendWaiting(door.sync);
  // Load the code for scanning and for the sheet now: there may be no connection when it is needed.
  void daySheet().catch(() => {});
  if (watch.day().access.door) void Promise.allSettled([scanner(), import('../../kit/scanner/qr-reader.ts')]);
  if (!navigator.onLine) goOffline();
};
