/** The door station. While a show is open it draws itself again in place: the router's gates need the connection. */
import {
  alertOf,
  copyPresses,
  followDevice,
  type Presses,
  passphrasesIn,
  sendWaiting,
  servePresses,
} from '../../door-offline/copy-controls.ts';
import type { DoorFile } from '../../door-offline/copy-store.ts';
import { createDoorVault, entryFor, prepareDoorOffline, refusalOf } from '../../door-offline/queue.ts';
import { isUnanswered, messageOf, path, statusOf } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { steadily } from '../../kit/page/steady.ts';
import { lowLightButton, mountLowLight } from '../../kit/parts/night.ts';
import { deskHead, note, workSpace } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { inTime, type Poller, poll } from '../../kit/sync/poller.ts';
import { isFinalRefusal } from '../../kit/sync/write-queue.ts';
import type {
  DoorAdmission,
  DoorContext,
  DoorLookup,
  DoorLookupKind,
  DoorOverview,
  DoorRoster,
  DoorShowList,
  DoorVerdict,
  OpenedDoor,
} from '../../records/door-records.ts';
import type { DoorTally } from '../../records/night-records.ts';
import { admissionFrom, bringIntoView, followAdmission } from '../shared/door-forms.ts';
import { sendAdmission } from './admissions.ts';
import { findArrival } from './lookups.ts';
import type { Asked } from './open-show.ts';
import { filterShows, listWithoutLine, showList } from './show-list.ts';
import { waitingEntries, waitingNotes } from './waiting-entries.ts';

const scanner = () => import('../../kit/scanner/scanner.ts');

/** The station also stands without a connection. */
const unlessCutOff = (failure: unknown): undefined => {
  if (!isUnanswered(failure)) throw failure;
};

/** Neither does it need the frame around it, whose code or counts may not have come in time. */
const unlessRefused = (failure: unknown): undefined => {
  if (statusOf(failure) !== undefined) throw failure;
};

export const createDoorDeskUI = (shell: ScreenHelpers) => {
  const vault = createDoorVault();
  /** A thumb that slips onto the tab bar loses no half-written admission. */
  const typing = rememberedTyping(shell, { asks: 'never' });
  /** The open show's markup follows the list, and is there before any show opens. */
  const showPage = deferredPage(() => import('./open-show.ts'));
  let door: DoorContext | undefined;
  let asked: Asked | undefined;
  let switching = false;
  let copies: DoorFile[] = [];
  let inside: number | undefined;
  let counting: Poller | undefined;
  /** A device that has a signal may still reach nobody. */
  let isAnswered = true;
  let turn = 0;
  /** Counts the lookups: only the newest is answered. */
  let lookups = 0;
  /** What was looked up and has no answer. */
  let sought = '';
  let list = { actor: '', filter: '', cameFrom: '' };
  let station: HTMLElement | null = null;
  let life = new AbortController();
  let hold = (draw: () => void): void => draw();

  /** What a night needs comes with its first page: the line may be gone when somebody first presses a button. */
  const fetchCode = () =>
    Promise.allSettled([
      showPage.ready(),
      scanner(),
      import('../../kit/scanner/qr-reader.ts'),
      import('../../kit/forms/form-sender.ts'),
      import('../../kit/forms/field-messages.ts'),
    ]);

  const hear = (answers: boolean): void => {
    if (answers === isAnswered) return;
    isAnswered = answers;
    paintInPlace();
  };

  const heard = async <Answer>(call: Promise<Answer>, patience: number): Promise<Answer> => {
    try {
      const answer = await inTime(call, patience);
      hear(true);
      return answer;
    } catch (failure) {
      hear(!isUnanswered(failure));
      throw failure;
    }
  };

  const post = <Answer>(action: string, body: object, patience = 15_000): Promise<Answer> =>
    heard(shell.api<Answer>(`/workspace/door/${action}`, 'POST', body), patience);
  const find = <Found extends HTMLElement>(hook: string) => station?.querySelector<Found>(hook) ?? null;

  /** Polling passes over what was asked for while a write was on its way. */
  const countAnew = () => setTimeout(() => counting?.now());

  /** What stands on the page of an entry that waited gives way to the server's word. */
  const settled = (body: DoorAdmission, answer: DoorVerdict): DoorVerdict => {
    if (asked?.body.operationId === body.operationId)
      asked = { ...asked, answer: { label: asked.answer.label, ...answer } };
    return answer;
  };

  const waiting = waitingEntries({
    userId: shell.userId,
    async send(body) {
      try {
        const answer = await post<DoorVerdict>('admit', body);
        countAnew();
        return settled(body, answer);
      } catch (failure) {
        if (isFinalRefusal(failure)) settled(body, refusalOf(failure));
        throw failure;
      }
    },
    changed: () => paintInPlace(),
    arrived: (count) =>
      shell.toast(
        count === 1 ? 'The entry that waited is recorded.' : `The ${count} entries that waited are recorded.`,
        {
          success: true,
        },
      ),
  });

  /* ---- The page ---- */

  const close = (): void => {
    [door, asked, switching] = [undefined, undefined, false];
    typing.forget();
    vault.lock();
  };

  /** What waits at the other door goes out on its page; a refusal there takes a person. */
  const onShowDay = (): Value => {
    const controlRoom = shell.screen('controlRoom').current();
    const pending = controlRoom?.pendingAtDoors();
    const refused = controlRoom?.refusedAtDoors() ?? [];
    return [
      Boolean(pending) &&
        note('warning', 'They are sent once Show Day is open with a connection.', {
          title: `${pending} pending on Show Day.`,
        }),
      ...refused.map(({ show, count }) =>
        note('warning', html`<a href="${path`#/show-day/${show}`}">Go back there</a> to see who was not admitted.`, {
          title: `${count} on Show Day ${count === 1 ? 'needs' : 'need'} review.`,
        }),
      ),
    ];
  };

  const waitingAtDoors = (): Markup => html`${waitingNotes(waiting)}${onShowDay()}`;

  const ways = (): Markup => html`<nav class="cluster door-nav" aria-label="Door station">
      <a href="#/work/home">My Work</a>
      ${
        door
          ? html`<a href="${path`#/show-day/${door.event.id}`}">Show Day: schedule, crew and updates</a>`
          : html`<a href="#/admin/door" aria-current="page">Door</a>`
      }
    </nav>`;

  /** Once a show is open, the page begins with its tools. */
  const content = (
    body: Value,
  ): Markup => html`${!door && html`<div class="door-tools">${ways()}${lowLightButton()}</div>`}
    <div class="stack" data-door-waiting>${waitingAtDoors()}</div>
    ${body}
    ${door && ways()}`;

  const present = (door: DoorContext): Markup | undefined => {
    const copy = vault.opened ? vault.state() : undefined;
    // A provisional answer gives way to the server's, once a sync has brought it.
    const synced = copy && asked?.answer.status === 'needs_review' && entryFor(copy, asked.body)?.result;
    const shown = asked && synced ? { ...asked, answer: { label: asked.answer.label, ...synced } } : asked;
    const isConnected = navigator.onLine && isAnswered;
    return showPage.current()?.openShow({ door, asked: shown, turn, switching, copy, copies, inside, isConnected });
  };

  const paint = (): void => {
    if (door && station?.matches('[data-active]')) {
      redraw(station, content(present(door)));
      return;
    }
    const notes = find('[data-door-waiting]');
    if (notes) fill(notes, waitingAtDoors());
  };

  /** For what changes by itself, above the next press. */
  const paintInPlace = (): void => hold(paint);

  /** The count comes from both doors, and from whoever logs exits. */
  const countInside = (): Poller =>
    poll<number | undefined>({
      every: 10_000,
      paused: () => !door,
      async load() {
        const show = door?.event.id ?? '';
        const tally = await heard(shell.api<DoorTally>(path`/workspace/staff/show/${show}/door-tally`), 12_000);
        return show === door?.event.id ? tally.inside : undefined;
      },
      apply(count) {
        inside = count;
        paint();
      },
    });

  /** A locked copy does not tell for which show it is. */
  const readCopies = async (): Promise<void> => {
    copies = await vault.files(shell.userId()).catch(() => []);
    paint();
  };

  const readOverview = async (open: DoorContext): Promise<void> => {
    if (!navigator.onLine) return;
    const read = await post<{ overview: DoorOverview }>(
      'show-overview',
      { contextToken: open.contextToken },
      3000,
    ).catch(() => undefined);
    if (read) open.overview = read.overview;
  };

  const readList = async (visit: Visit): Promise<Markup> => {
    const [files, answer] = await visit.fresh(
      Promise.all([
        vault.files(visit.actor),
        inTime(shell.api<DoorShowList>('/workspace/door'), 8000).catch(unlessCutOff),
      ]),
    );
    if (!answer) return listWithoutLine(files);
    list.filter ||= answer.shows.find(({ id }) => id === visit.query.get('show'))?.title ?? '';
    return showList(answer, list.filter, files);
  };

  const page = async (visit: Visit): Promise<Markup> => {
    if (list.actor !== visit.actor) list = { actor: visit.actor, filter: '', cameFrom: '' };
    const isElsewhere = visit.query.has('open') && visit.query.get('show') !== door?.event.id;
    if (door?.actorId !== visit.actor || isElsewhere) close();
    if (door) await visit.fresh(readOverview(door));
    const body = door ? present(door) : await readList(visit);
    const under = (heading: Value) =>
      workSpace(content([heading, body]), {
        className: 'night-size door-desk',
        attributes: html`data-door-desk ${door && html`data-active`}`,
      });
    const bare = under('');
    const framed = visit.page === 'admin' ? await shell.staffFrame('door', bare).catch(unlessRefused) : bare;
    if (framed && framed !== bare) return framed;
    return door ? bare : under(deskHead({ title: 'Door' }));
  };

  /** In place, so that a copy which was unlocked opens also when the rest of the page cannot be had. */
  const open = (opened: OpenedDoor, actorId: string): void => {
    if (actorId !== shell.userId()) {
      close();
      return;
    }
    [door, asked, inside] = [{ ...opened, actorId }, undefined, undefined];
    // The count may be that of before, which polling would pass over.
    void counting?.renew().catch(() => {});
    station?.toggleAttribute('data-active', true);
    paint();
    find('.door-device')?.toggleAttribute('open', vault.opened);
    scrollTo({ top: 0, behavior: 'instant' });
    find('[data-door-scan]')?.focus({ preventScroll: true });
    void readOverview(door).then(paint);
    void readCopies();
  };

  /* ---- One arrival ---- */

  const show = (next: Asked | undefined): void => {
    asked = next;
    sought = '';
    turn++;
    paint();
    bringIntoView(find('.door-result h2'), next?.answer.status === 'valid' ? 'nearest' : 'end');
    find('[data-door-admit] :is(select, input):invalid')?.focus({ preventScroll: true });
  };

  const ask = async (question: DoorLookup, method: DoorLookupKind, expects = true): Promise<void> => {
    const mine = ++lookups;
    const opened = door;
    if (!opened) return;
    // Whoever needs no looking up is not kept waiting for a weak signal.
    const patience = question.kind === 'walkup' ? 4000 : undefined;
    const { body, answer } = await findArrival(question, (sent) => post('lookup', sent, patience));
    if (mine !== lookups || body.contextToken !== door?.contextToken) return;
    const expected = expects && answer.person && { expectedMemberId: answer.person.id };
    show({ body: { ...body, ...expected }, method, answer });
    void waiting.sendAll();
  };

  const lookUp = async (kind: DoorLookupKind, value: string, method = kind): Promise<void> => {
    if (!door) return;
    if (kind !== 'walkup') sought = value;
    // Somebody else stands there now, whether or not an answer comes.
    if (asked) asked.isEarlier = true;
    paint();
    await ask({ kind, value, contextToken: door.contextToken, operationId: crypto.randomUUID() }, method);
  };

  const record = async (data: FormData): Promise<void> => {
    const standing = asked;
    if (!standing) return;
    const label = standing.answer.person?.name ?? standing.answer.label ?? 'Door entry';
    const body = admissionFrom(standing.body, data);
    // The next person may have been looked up meanwhile: their verdict stays, and this one is said by name.
    const answer = await sendAdmission({ vault, waiting }, body, label, (sent) => post('admit', sent, 8000))
      .catch((failure) => (asked === standing ? Promise.reject(failure) : refusalOf(failure)))
      .finally(paint);
    countAnew();
    if (asked === standing) return show({ ...standing, isEarlier: false, answer, entry: body });
    const said = `${label} · ${showPage.current()?.headingOf(answer)}. ${answer.message}`;
    if (['admitted', 'pending'].includes(answer.status)) shell.toast(said);
    else alert(said);
  };

  /* ---- Forms and buttons ---- */

  const prepare = async (form: HTMLFormElement): Promise<void> => {
    const [passphrase = '', again] = passphrasesIn(form);
    if (passphrase !== again) throw new Error('Device passphrases do not match.');
    const prepared = door;
    if (!prepared) return;
    const { actorId, event, contextToken } = prepared;
    const roster = await post<DoorRoster>('roster', { contextToken, confirmed: true });
    await prepareDoorOffline();
    if (door !== prepared) return;
    await vault.create({ actorId, event, contextToken, roster }, passphrase);
    paint();
    find('[data-door-sync]')?.focus();
  };

  /** After its entries were sent, or the copy itself was locked or deleted. */
  const followCopy = (): void => {
    paint();
    countAnew();
    void readCopies();
  };

  const sendCopied = (): Promise<void> => sendWaiting(vault, door?.actorId ?? '', () => hold(followCopy));

  const unlock = async (form: HTMLFormElement, data: FormData): Promise<void> => {
    await showPage.ready();
    const { actorId, event, contextToken } = await vault.unlock(
      textsOf(data, 'fileId').fileId,
      passphrasesIn(form)[0] ?? '',
      shell.userId(),
    );
    open({ event, contextToken, canCorrect: false }, actorId);
    void sendCopied();
  };

  const passing = (send: Sending<void>['send']): Sending<unknown> => ({ send, passing: true });
  const forms = {
    lookup: passing((_, data) => lookUp(data.get('kind') as DoorLookupKind, textsOf(data, 'value').value)),
    admit: passing((_, data) => record(data)),
    prepare: passing(prepare),
    unlock: passing(unlock),
  };

  const askToSwitch = (asks: boolean): void => {
    switching = asks;
    paint();
    // The pressed button is held until this returns.
    setTimeout(() => find(asks ? '[data-door-switch-cancel]' : '[data-door-switch]')?.focus());
  };

  const presses: Presses = {
    ...copyPresses(vault, () => door?.actorId ?? '', followCopy),
    async '[data-door-open]'({ dataset }) {
      const actorId = shell.userId();
      await showPage.ready();
      const { doorOpen: eventId = '' } = dataset;
      const opened = await post<OpenedDoor>('open', { eventId, confirmed: true }).catch((failure) => {
        // The page then says where its guests go in meanwhile.
        if (isUnanswered(failure)) shell.go(path`#/admin/door?show=${eventId}`);
        throw failure;
      });
      // A copy belongs to the show that it was unlocked with.
      vault.lock();
      open(opened, actorId);
    },
    '[data-door-retry]': () => shell.render(),
    '[data-door-switch]': () => askToSwitch(!switching),
    '[data-door-switch-cancel]': () => askToSwitch(false),
    '[data-door-switch-confirm]'() {
      list.cameFrom = door?.event.id ?? '';
      close();
      // Typing would keep this page standing if the list cannot be read.
      if (station) forgetTyping(station);
      return shell.render();
    },
    async '[data-door-scan], [data-door-scan-next]'() {
      const isBenefit = find<HTMLSelectElement>('[name=kind]')?.value === 'benefit';
      const { openScanner } = await scanner();
      openScanner(
        shell,
        (text) => lookUp(isBenefit ? 'benefit' : 'code', text).catch(alertOf),
        isBenefit ? 'benefit' : 'checkin',
      );
    },
    '[data-door-walkup]'() {
      const typed = find<HTMLInputElement>('[name=value]')?.value ?? '';
      // What was looked up still stands there when it was refused or got no answer: it is not this guest's name.
      const isName = ![sought, asked?.body.value].includes(typed);
      return lookUp('walkup', isName ? typed : '', 'code').catch((failure) => {
        // The button stands in the form, and so does the line that says why a lookup failed.
        find('[data-door-lookup] > .form-error')?.replaceChildren(messageOf(failure));
      });
    },
    '[data-door-choice]': ({ value }) => asked && ask({ ...asked.body, value }, asked.method, false),
    '[data-door-whole]'() {
      const field = find<HTMLInputElement>('[data-door-filter]');
      if (!field) return;
      field.value = '';
      field.dispatchEvent(new Event('input', { bubbles: true }));
      field.focus();
    },
    '[data-door-dismiss]': ({ value }) => waiting.dismiss(value),
    '[data-door-next]'() {
      show(undefined);
      const field = find('[name=value]');
      field?.focus({ preventScroll: true });
      // The way to scan the next code is above it, within reach of a thumb.
      field?.closest('.panel')?.scrollIntoView({ block: 'end', behavior: 'instant' });
    },
    '[data-door-backup]'() {
      find('.door-device')?.toggleAttribute('open', true);
      const summary = find('.door-device > summary');
      summary?.scrollIntoView({ block: 'center', behavior: 'instant' });
      summary?.focus({ preventScroll: true });
    },
  };

  const bindList = (section: HTMLElement, field: HTMLInputElement, signal: AbortSignal): void => {
    const apply = (): void => {
      list.filter = field.value;
      filterShows(section, field.value);
    };
    field.addEventListener('input', apply, { signal });
    apply();
  };

  const focusLeftShow = (field: HTMLElement | null): void => {
    if (list.cameFrom)
      (find(`[data-door-search]:not([hidden]) [data-door-open="${CSS.escape(list.cameFrom)}"]`) ?? field)?.focus();
    list.cameFrom = '';
  };

  /** Whoever comes from the page of a show has seen there which one it is. */
  const openFromShow = (): void => {
    const query = queryOf(location.hash);
    const show = query.get('show') ?? '';
    if (!query.has('open')) return;
    shell.readdress(path`#/admin/door?show=${show}`);
    find(`[data-door-open="${CSS.escape(show)}"]`)?.click();
  };

  // Nothing unlocked outlives the page, wherever on the site it is left; one that comes back begins at the list.
  addEventListener('pagehide', () => {
    close();
    if (station?.matches('[data-active]')) station.replaceChildren();
  });
  addEventListener('beforeunload', (event) => waiting.items().length && event.preventDefault());
  addEventListener('online', () => {
    void waiting.sendAll();
    if (station?.querySelector('[data-door-cut-off]')) void shell.render();
  });
  addEventListener('pageshow', ({ persisted }) => persisted && station && shell.render());

  return {
    page,
    forms,
    waiting,
    /** After a reload, perhaps on another page. */
    sendWaiting: () => void waiting.sendAll(),
    repaint: paintInPlace,
    /** For a page from which people turn to the door in the middle of the night: its frame is another room's. */
    getReady: () => Promise.allSettled([fetchCode(), shell.staffFrame('door', nothing)]),
    mount(root: HTMLElement): void {
      if (door && door.actorId !== shell.userId()) close();
      life.abort();
      life = new AbortController();
      station = root.querySelector('[data-door-desk]');
      if (!station) return;
      const { signal } = life;
      counting = countInside();
      signal.addEventListener('abort', counting.stop);
      void counting.now();
      typing.follow(station);
      void fetchCode();
      servePresses(station, presses, signal);
      station.addEventListener('input', ({ target }) => followAdmission(target), { signal });
      hold = steadily(station, '[data-door-admit], [data-door-lookup], [data-door-shows]', signal);
      followDevice(vault, paintInPlace, signal);
      addEventListener('online', sendCopied, { signal });
      // The companion may have sent what a locked copy held.
      addEventListener('focus', () => door && readCopies(), { signal });
      // A lookup that the lost line refused can be asked again: its refusal would stand beside “Connected”.
      addEventListener('online', () => find('[data-door-lookup] > .form-error')?.replaceChildren(), { signal });
      mountLowLight(station, signal);
      const field = find<HTMLInputElement>('[data-door-filter]');
      if (field) bindList(station, field, signal);
      focusLeftShow(field);
      openFromShow();
    },
  };
};

export type DoorDeskUI = ReturnType<typeof createDoorDeskUI>;
