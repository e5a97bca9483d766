/**
 * Saves that are made offline. Each is checked against the stored copy of its show, added to the queue, and answered as
 * the server would. The copy may be older than the page, so the page only uses the values that it has sent itself.
 */
import { answer, type Device, newId, refusal, unreached } from './device.ts';
import {
  applyEdit,
  editedShow,
  editIn,
  isPhase,
  merged,
  type OutboxItem,
  type Production,
  type SheetEdit,
  stepOf,
} from './edits.ts';
import { keptData, productionOf } from './kept-reads.ts';

const most = 100;

export interface Write {
  method: string;
  route: string;
  query: string;
  /** The parsed body, or `undefined` if it is not JSON. */
  body: unknown;
}

/** Fields that cannot be changed while the schedule of a show is locked. */
const scheduleFields = ['date', 'doorsTime', 'startTime', 'venueId'];

const needsOnlineRecord = ({ revision, listingRevision, fields }: SheetEdit, { project, guide }: Production): boolean =>
  revision !== project?.revision ||
  listingRevision !== guide?.sheetFacts?.listingRevision ||
  Boolean(guide?.sheetFacts?.scheduleLocked && scheduleFields.some((name) => name in fields)) ||
  Boolean(guide?.bookingManaged && 'lineup' in fields);

/** Call it through `inTurn`. */
export const queueWrite = async (device: Device, { method, route, query, body }: Write): Promise<Response> => {
  // Checked before the lease: other queues would take a 401 for a final refusal.
  if (body === undefined) return unreached('This action needs a connection.');
  const show = editedShow(route);
  const edit = method === 'PUT' && !query && editIn(route, body);
  if (!show || !edit)
    return unreached('This action needs a connection. Show Sheet edits and basic Phase drafts can be saved offline.');
  const account = device.leased();
  if (!account) return unreached('Sign in online before saving offline.', 401);

  const copy = await keptData<Production>(device, account, productionOf(show));
  if (!copy?.rights?.editProduction || !device.holds(account))
    return unreached('Open an editable copy of this show online first.', 403);
  const { guide, event } = copy;
  const facts = guide?.sheetFacts;
  const revision = copy.project?.revision;
  if (!guide || !facts || !Number.isInteger(revision)) return unreached('Open this Show Sheet online first.');
  if (!isPhase(edit) && needsOnlineRecord(edit, copy))
    return refusal('These edits need the current online show record.', 409);

  const items = await device.outbox(account.user);
  if (!device.holds(account)) return refusal('Reload with the correct signed-in account.', 401);
  const earlier = items.find((item) => item.route === route);
  if (earlier?.state === 'review') return refusal('Open Saved offline to review the earlier edit for this show.', 409);
  const step = stepOf(guide, route);
  if (isPhase(edit) && !step) return unreached('Open this phase online first.');
  if (!earlier && items.length >= most) return unreached('Sync or review queued edits before adding more.');

  const seen = !isPhase(edit) && Object.fromEntries(Object.keys(edit.fields).map((name) => [name, facts[name]]));
  const item: OutboxItem = {
    id: earlier?.id ?? newId(),
    state: 'pending',
    route,
    show,
    data: merged(earlier?.data, edit),
    ...(seen && { before: { ...seen, ...earlier?.before } }),
    unanswered: [...(earlier?.unanswered ?? []), ...(device.dropped.get(account.user + route) ?? [])],
    title: String(event?.title || facts.title || 'Show'),
    at: Date.now(),
  };
  await device.saveOutbox(account.user, earlier ? items.with(items.indexOf(earlier), item) : [...items, item]);
  device.dropped.delete(account.user + route);
  // The edit is already stored, so an error of the status line does not matter.
  await device.setStatus().catch(() => {});
  if (!isPhase(edit)) return answer({ ok: true, revision, eventId: show });
  applyEdit(guide, event, item);
  return answer({ ...step, ok: true, revision, request: guide.request, dateApproval: guide.dateApproval });
};

export const discard = (device: Device, viewer: string, id: string): Promise<void> =>
  device.inTurn(async () => {
    const items = await device.outbox(viewer);
    if (device.account?.user !== viewer) return;
    await device.saveOutbox(
      viewer,
      items.filter((item) => item.id !== id),
    );
  });
