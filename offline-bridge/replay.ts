/**
 * Sends the queue when the connection is back. An item leaves the queue only after the server's answer. The show is
 * loaded before each item is sent, so an edit whose answer was lost is not sent twice.
 */
import type { Session } from '../site/records/session-records.ts';
import { apiRoot, type Device, isAdmitted, type OfflineAccount } from './device.ts';
import {
  type Edit,
  hasValues,
  isApplied,
  isOwn,
  isPhase,
  type OutboxItem,
  type PhaseEdit,
  type Production,
  stepOf,
} from './edits.ts';
import { keepRead, keepSaved, productionOf } from './kept-reads.ts';

/** `later` ends the run, and the item stays in the queue. */
type Outcome = 'sent' | 'applied' | 'later' | { review: string };

const tryLater = ({ status }: Response): boolean => status >= 500 || status === 429 || status === 401;

/** If the member's earlier edits of a phase did arrive, the new edit is based on them. */
const rebasedPhase = (item: OutboxItem, { patch }: PhaseEdit, { guide }: Production): Edit => {
  const step = stepOf(guide, item.route);
  const starts = (base: Record<string, unknown>, saved: typeof base = {}, inReport = false) =>
    Object.fromEntries(
      Object.entries(base).map(([name, value]) => [
        name,
        name in saved && isOwn(item, { [name]: saved[name] }, inReport) ? saved[name] : value,
      ]),
    );
  const { fields, ...report } = patch.base;
  return { patch: { ...patch, base: { ...starts(report, step, true), fields: starts(fields, step?.fields) } } };
};

/**
 * If the Show Sheet has changed on the server, the edit is still sent, as long as nobody else has changed the same
 * fields.
 */
const rebased = (item: OutboxItem, current: Production): Edit | undefined => {
  const { data, before = {} } = item;
  if (isPhase(data)) return rebasedPhase(item, data, current);
  const { project, guide } = current;
  const now = { revision: project?.revision, listingRevision: guide?.sheetFacts?.listingRevision };
  if (hasValues({ ...data }, now)) return data;
  const untouched = Object.keys(data.fields).every(
    (name) =>
      hasValues(guide?.sheetFacts, { [name]: before[name] }) || isOwn(item, { [name]: guide?.sheetFacts?.[name] }),
  );
  return untouched ? ({ ...data, ...now } as Edit) : undefined;
};

export const createReplay = (device: Device, network: typeof fetch) => {
  const ask = (route: string, patience = 12_000, more: RequestInit = {}) =>
    network(apiRoot + route, {
      credentials: 'same-origin',
      cache: 'no-store',
      redirect: 'error',
      signal: AbortSignal.timeout(patience),
      ...more,
    });

  /** `store` saves the queue with the current state of the item. */
  const send = async (
    item: OutboxItem,
    account: OfflineAccount,
    csrf: string,
    store: () => Promise<unknown>,
  ): Promise<Outcome> => {
    const address = productionOf(item.show);
    const read = await ask(address);
    if (tryLater(read)) return 'later';
    // The permissions of somebody else do not matter for this member's edit.
    if (device.activeMember !== account.user) return 'later';
    const current: Production = read.ok ? await read.clone().json() : {};
    if (!current.rights?.editProduction) return { review: 'Sign-in or editing access for this show changed.' };
    if (isApplied(current, item)) {
      await keepRead(device, account, address, read);
      return 'applied';
    }
    const body = rebased(item, current);
    if (!body) return { review: 'This show changed online. Compare your saved edit with the current Show Sheet.' };
    // Stored before it is sent: the answer may never arrive, and the member may make more edits before the next
    // attempt.
    if (!item.unanswered?.some((edit) => hasValues({ edit }, { edit: item.data }))) {
      item.unanswered = [...(item.unanswered ?? []), item.data];
      await store();
    }
    const saved = await ask(item.route, 15_000, {
      method: 'PUT',
      headers: { 'Content-Type': 'application/json', 'X-CSRF-Token': csrf },
      body: JSON.stringify(body),
    });
    if (tryLater(saved) || (!saved.ok && device.activeMember !== account.user)) return 'later';
    if (!saved.ok) {
      const { error } = await saved.json().catch(() => ({}));
      return { review: error || 'Review this edit in the current online show.' };
    }
    // If the connection drops before the show is loaded again, the stored copy already has the edit.
    await keepSaved(device, account, item.route, body);
    return 'sent';
  };

  /**
   * Returns whether the queue is empty now. The show of each item is added to `synced` if the item was sent, or to
   * `aside` if it needs a review.
   */
  const sendAll = async (synced: string[], aside: string[]): Promise<boolean> => {
    if (device.offline) return false;
    const before = device.account;
    const asked = await ask('/session');
    if (!asked.ok) return false;
    const session: Session = await asked.json();
    if (device.hasMoved(before)) return false;
    device.page.openEntry(session, false);
    await device.remember(session);
    const { account } = device;
    if (!account || !isAdmitted(session) || !session.csrf) return false;

    let items = await device.outbox(account.user);
    for (const item of items) {
      const isHeld = items.some(({ show, state }) => show === item.show && state === 'review');
      if (device.offline || device.activeMember !== account.user || isHeld) continue;
      const outcome = await send(item, account, session.csrf, () => device.saveOutbox(account.user, items));
      if (outcome === 'later') break;
      items = items.flatMap((one) => {
        if (one !== item) return one;
        return typeof outcome === 'string' ? [] : { ...item, state: 'review' as const, error: outcome.review };
      });
      await device.saveOutbox(account.user, items);
      (typeof outcome === 'string' ? synced : aside).push(item.show);
      const address = productionOf(item.show);
      if (outcome === 'sent') await keepRead(device, account, address, await ask(address));
    }
    return !items.length;
  };

  const replay = async (): Promise<void> => {
    const synced: string[] = [];
    const aside: string[] = [];
    const isEmpty = await sendAll(synced, aside).catch(() => false);
    await device.setStatus(isEmpty && synced.length ? `Online · ${synced.length} synced` : undefined).catch(() => {});
    device.page.followed([...synced, ...aside]);
  };

  let running: Promise<void> | undefined;
  let isOutdated = false;
  const run = async (): Promise<void> => {
    try {
      do {
        isOutdated = false;
        await device.inTurn(replay);
      } while (isOutdated);
    } finally {
      running = undefined;
    }
  };
  return {
    /**
     * Sends the queue, or returns the run that is already in progress. With `anew`, another run follows it, as the
     * first one began with another connection or session.
     */
    sync(anew = false): Promise<void> | undefined {
      if (device.offline) return undefined;
      isOutdated ||= anew;
      running ??= run();
      return running;
    },
    running: () => running,
  };
};
