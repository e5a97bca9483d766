/** The door station. While a show is open, it redraws itself in place: the router's gates need a connection. */
import {
  alertOf,
  copyPresses,
  followDevice,
  type Presses,
  sendWaiting,
  servePresses,
} from '../../door-offline/copy-controls.ts';
import { createDoorVault, entryFor } from '../../door-offline/queue.ts';
import { statusOf } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { focusAndReveal } from '../../kit/page/page-position.ts';
import { steadily } from '../../kit/page/steady.ts';
import { deskHead, workSpace } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { inTime } from '../../kit/sync/poller.ts';
import type {
  DoorContext,
  DoorLookupKind,
  DoorOverview,
  DoorShowList,
  OpenedDoor,
} from '../../records/door-records.ts';
import { bringIntoView } from '../shared/door-forms.ts';
import { createArrival } from './arrival.ts';
import { prepareCopy, unlockCopy } from './device-copy.ts';
import { filterShows, showList } from './show-list.ts';

const scanner = () => import('../../kit/scanner/scanner.ts');

/** The station also works without the frame around it, which may not load on a weak connection. */
const unlessRefused = (failure: unknown): undefined => {
  if (statusOf(failure) !== undefined) throw failure;
};

const ways = (isOpen: boolean): Markup => html`<nav class="cluster door-nav" aria-label="Door station">
    <a href="#/work/home">My Work</a>${!isOpen && html`<a href="#/admin/door" aria-current="page">Door</a>`}
  </nav>`;

export const createDoorDeskUI = (shell: ScreenHelpers) => {
  const vault = createDoorVault();
  /** A half-written admission is kept if the page is left by accident. */
  const typing = rememberedTyping(shell, { asks: 'never' });
  /** The code for an open show is loaded after the list, before any show is opened. */
  const showPage = deferredPage(() => import('./open-show.ts'));
  let door: DoorContext | undefined;
  let switching = false;
  let list = { actor: '', filter: '', cameFrom: '' };
  let station: HTMLElement | null = null;
  let life = new AbortController();
  let hold = (draw: () => void): void => draw();

  const post = <Answer>(action: string, body: object, patience = 15_000): Promise<Answer> =>
    inTime(shell.api<Answer>(`/workspace/door/${action}`, 'POST', body), patience);
  const find = <Found extends HTMLElement>(hook: string) => station?.querySelector<Found>(hook) ?? null;

  const arrival = createArrival({
    vault,
    door: () => door,
    post,
    paint: () => paint(),
    answered: () => bringIntoView(find('.door-result h2')),
    tell(name, answer) {
      const said = `${name} · ${showPage.current()?.headingOf(answer)}. ${answer.message}`;
      if (answer.status === 'admitted') shell.toast(said);
      else alert(said);
    },
  });

  /* ---- The page ---- */

  const close = (): void => {
    [door, switching] = [undefined, false];
    arrival.forget();
    typing.forget();
    vault.lock();
  };

  const present = (open: DoorContext): Markup | undefined => {
    const copy = vault.opened ? vault.state() : undefined;
    const asked = arrival.asked();
    // Replace a provisional answer by the server's, once a sync has brought it.
    const synced = copy && asked?.answer.status === 'needs_review' && entryFor(copy, asked.body)?.result;
    const shown = asked && synced ? { ...asked, answer: { label: asked.answer.label, ...synced } } : asked;
    return showPage.current()?.openShow({ door: open, asked: shown, turn: arrival.turn(), switching, copy });
  };

  const paint = (): void => {
    if (door && station?.matches('[data-active]')) redraw(station, html`${ways(true)}${present(door)}`);
  };

  /** For changes that nobody pressed for: what is above the next button must not move. */
  const paintInPlace = (): void => hold(paint);

  const readOverview = async (open: DoorContext): Promise<void> => {
    if (!navigator.onLine) return;
    const { contextToken } = open;
    const read = await post<{ overview: DoorOverview }>('show-overview', { contextToken }, 3000).catch(() => undefined);
    if (read) open.overview = read.overview;
  };

  const readList = async (visit: Visit): Promise<Markup> => {
    const [files, answer] = await visit.fresh(
      Promise.all([vault.files(visit.actor), shell.api<DoorShowList>('/workspace/door')]),
    );
    list.filter ||= answer.shows.find(({ id }) => id === visit.query.get('show'))?.title ?? '';
    return showList(answer, list.filter, files);
  };

  const page = async (visit: Visit): Promise<Markup> => {
    if (list.actor !== visit.actor) list = { actor: visit.actor, filter: '', cameFrom: '' };
    if (door?.actorId !== visit.actor) close();
    if (door) await visit.fresh(readOverview(door));
    const body = door ? present(door) : await readList(visit);
    const under = (heading: Value) =>
      workSpace([ways(Boolean(door)), heading, body], {
        className: 'night-size door-desk',
        attributes: html`data-door-desk ${door && html`data-active`}`,
      });
    const bare = under('');
    const framed = visit.page === 'admin' && (await shell.staffFrame('door', bare).catch(unlessRefused));
    if (framed && framed !== bare) return framed;
    return door ? bare : under(deskHead({ title: 'Door' }));
  };

  /** Draw in place, so that an unlocked copy opens even if the rest of the page cannot be loaded. */
  const open = (opened: OpenedDoor, actorId: string): void => {
    if (actorId !== shell.userId()) {
      close();
      return;
    }
    door = { ...opened, actorId };
    arrival.forget();
    station?.toggleAttribute('data-active', true);
    paint();
    find('.door-device')?.toggleAttribute('open', vault.opened);
    scrollTo({ top: 0, behavior: 'instant' });
    const scan = find('[data-door-scan]');
    if (scan) focusAndReveal(scan);
    void readOverview(door).then(paint);
  };

  /* ---- Forms and buttons ---- */

  const sendCopied = (): Promise<void> => sendWaiting(vault, door?.actorId ?? '', paintInPlace);

  const unsaved = (send: Sending<void>['send']): Sending<unknown> => ({ send, staysUnsaved: true });
  const forms = {
    lookup: unsaved((_, data) => arrival.lookUp(data.get('kind') as DoorLookupKind, textsOf(data, 'value').value)),
    admit: unsaved((_, data) => arrival.record(data)),
    prepare: unsaved(async (form) => {
      if (!door) return;
      await prepareCopy(form, { vault, door, post, isOpen: (shown) => shown === door });
      paint();
      find('[data-door-sync]')?.focus();
    }),
    unlock: unsaved(async (form, data) => {
      await showPage.ready();
      const { actorId, event, contextToken } = await unlockCopy(form, data, vault, shell.userId());
      open({ event, contextToken, canCorrect: false }, actorId);
      void sendCopied();
    }),
  };

  const askToSwitch = (asks: boolean): void => {
    switching = asks;
    paint();
    // The pressed button is disabled until this returns.
    setTimeout(() => find(asks ? '[data-door-switch-cancel]' : '[data-door-switch]')?.focus());
  };

  const presses: Presses = {
    ...copyPresses(vault, () => door?.actorId ?? '', paint),
    async '[data-door-open]'({ dataset }) {
      const actorId = shell.userId();
      await showPage.ready();
      const opened = await post<OpenedDoor>('open', { eventId: dataset.doorOpen, confirmed: true });
      // A device copy belongs to the show for which it was unlocked.
      vault.lock();
      open(opened, actorId);
    },
    '[data-door-switch]': () => askToSwitch(!switching),
    '[data-door-switch-cancel]': () => askToSwitch(false),
    '[data-door-switch-confirm]'() {
      list.cameFrom = door?.event.id ?? '';
      close();
      // Otherwise unsaved typing would keep this page if the list cannot be loaded.
      if (station) forgetTyping(station);
      return shell.render();
    },
    async '[data-door-scan]'() {
      const isBenefit = find<HTMLSelectElement>('[name=kind]')?.value === 'benefit';
      const { openScanner } = await scanner();
      openScanner(
        shell,
        (text) => arrival.lookUp(isBenefit ? 'benefit' : 'code', text).catch(alertOf),
        isBenefit ? 'benefit' : 'checkin',
      );
    },
    '[data-door-choice]': ({ value }) => arrival.choose(value),
    '[data-door-next]'() {
      arrival.next();
      const field = find('[name=value]');
      field?.focus({ preventScroll: true });
      // Scroll so that the scan button above the field is within reach of a thumb.
      field?.closest('.panel')?.scrollIntoView({ block: 'end', behavior: 'instant' });
    },
    '[data-door-backup]'() {
      find('.door-device')?.toggleAttribute('open', true);
      const summary = find('.door-device > summary');
      summary?.scrollIntoView({ block: 'center', behavior: 'instant' });
      summary?.focus({ preventScroll: true });
    },
  };

  /* ---- The station on its page ---- */

  /** Loads all code for the night with the first page: there may be no connection when a button is first pressed. */
  const fetchCode = () =>
    Promise.allSettled([
      showPage.ready(),
      scanner(),
      import('../../kit/scanner/qr-reader.ts'),
      import('../../kit/forms/form-sender.ts'),
      import('../../kit/forms/field-messages.ts'),
    ]);

  const bindList = (section: HTMLElement, field: HTMLInputElement, signal: AbortSignal): void => {
    const apply = (): void => {
      list.filter = field.value;
      filterShows(section, field.value);
    };
    field.addEventListener('input', apply, { signal });
    apply();
    if (list.cameFrom)
      (find(`[data-door-search]:not([hidden]) [data-door-open="${CSS.escape(list.cameFrom)}"]`) ?? field).focus();
    list.cameFrom = '';
  };

  // Lock everything when the page is left. If the browser restores the page, it starts with the list.
  addEventListener('pagehide', () => {
    close();
    if (station?.matches('[data-active]')) station.replaceChildren();
  });
  addEventListener('pageshow', ({ persisted }) => persisted && station && shell.render());

  return {
    page,
    forms,
    mount(root: HTMLElement): void {
      if (door && door.actorId !== shell.userId()) close();
      life.abort();
      life = new AbortController();
      station = root.querySelector('[data-door-desk]');
      if (!station) return;
      const { signal } = life;
      typing.follow(station);
      void fetchCode();
      servePresses(station, presses, signal);
      hold = steadily(station, '[data-door-admit], [data-door-lookup]', signal);
      followDevice(vault, paintInPlace, signal);
      addEventListener('online', sendCopied, { signal });
      const field = find<HTMLInputElement>('[data-door-filter]');
      if (field) bindList(station, field, signal);
    },
  };
};

export type DoorDeskUI = ReturnType<typeof createDoorDeskUI>;
