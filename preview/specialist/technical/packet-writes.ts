/** The writes of a technical packet. */
import { path } from '../../../site/kit/answers.ts';
import { addEvidence } from '../../book/participation/ledger.ts';
import { personName } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { attach, checkRow, fileFrom, read, type Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text } from '../../server/http.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { isCovered, staffsShow } from '../../staffing/shifts/shifts.ts';
import { type AtPacket, peopleOf } from './packet-views.ts';
import { bandsOf, contactOf, factsOf, isOnPacket, keptPacket, leadOf, openPacket, packetBasis } from './packets.ts';

/**
 * `refuse` does not return, which the writes below rely on: they carry on after a check without an
 * else.
 */
const checkEditor = ({ canEdit }: AtPacket): void => void (canEdit || refuse(403, 'U cannot edit this packet.'));

/**
 * The empty choice is allowed. A fact saved with it is shown under the show's lead, as `factsOf`
 * falls back to them.
 */
const personFrom = (at: AtPacket, sent: unknown): string =>
  oneOf(['', ...peopleOf(at)], sent, 'Choose somebody from the list.');

/**
 * The set tells somebody once who is both lead and contact. Empty ids are skipped, because
 * `leadOf` and `contactOf` return one when there is nobody.
 */
const tellOf = ({ town, account: actor, show }: AtPacket, people: string[], news: string, urgent = false): void => {
  const text = `${news} · ${show.title}`;
  const href = path`#/work/technical/show/${show.id}`;
  for (const account of new Set(people))
    if (account) tell(town, { account, actor: actor.id, kind: 'work', text, href, show: show.id, urgent });
};

/**
 * The writes by name. `atPacket` has only settled that the person may open the packet, so a write
 * has to check for itself whether they may change this part.
 */
export const packetWrites: Record<string, (at: AtPacket, sent: Sent) => void> = {
  section(at, sent) {
    const { town, account, show, band } = at;
    checkEditor(at);
    // Searching the current facts means that only a key on the packet can be written, and by a
    // band only a key of its own.
    const fact =
      factsOf(town, show).find(({ key, artistId }) => key === sent.key && (!band || artistId === band)) ??
      refuse(404, 'This fact is no longer on the packet.');
    checkRow(fact, sent);
    // A canonical value is never taken from the form. The text sent serves only to show which
    // source text the person had before them; line endings are evened out first, so `a\r\nb`
    // matches `a\nb`.
    const value = fact.canonical ? fact.value : text(sent.value, 4000);
    if (fact.canonical && text(sent.value, 16_000).replaceAll('\r\n', '\n') !== value.trim())
      refuse(409, 'The source sheet changed since u opened this.');
    const status = oneOf(['missing', 'requested', 'confirmed'], sent.status, 'Choose the status.');
    const source = text(sent.source, 300);
    // Supplied documents can stand in for typed details: an empty value passes when `sourceSays`
    // is `2`, as long as `source` is filled in.
    if (status === 'confirmed' && !((value || fact.sourceSays) && source))
      refuse(400, 'A confirmed fact needs its details and who confirmed it.');
    const { facts } = openPacket(town, show.id);
    // The object is complete before it is assigned, so a refused owner or day leaves the stored
    // fact as it was. `sourceSeen` records what the source said now, which lets `factsOf` notice
    // later changes. The first save gets revision 1.
    facts[fact.key] = {
      status,
      value,
      source,
      ownerId: personFrom(at, sent.ownerId),
      due: read.day(sent.due),
      sourceSeen: fact.sourceSays,
      by: account.id,
      updated: town.clock.stamp(),
      revision: (facts[fact.key]?.revision ?? 0) + 1,
    };
  },

  contact(at, sent) {
    if (!at.manage) refuse(403, 'Only those who lead the show choose its production contact.');
    // A show without a stored packet has revision 0, so the first choice is checked against 0 and
    // stored as 1.
    const { contactRevision } = keptPacket(at.town, at.show.id);
    checkRevision(sent.revision, contactRevision, 'The production contact changed since you opened it.');
    const contactId = personFrom(at, sent.contactId);
    // Stricter than the list of people, which can still hold owners of facts who have left the
    // crew.
    if (!isOnPacket(at.town, at.show.id, contactId))
      refuse(400, 'The contact must be on this show’s technical crew, or lead it.');
    Object.assign(openPacket(at.town, at.show.id), { contactId, contactRevision: contactRevision + 1 });
  },

  ack({ town, account, show, band }, sent) {
    // Taken afresh, so that an acknowledgement is stored only for the packet as it stands now, not
    // for the one the page was loaded with.
    const basis = packetBasis(town, show);
    if (band) refuse(403, 'The crew acknowledges the packet.');
    if (sent.confirm !== true) refuse(400, 'Tick the box to confirm that u reviewed this version.');
    checkRevision(sent.basis, basis, 'The packet changed since u opened it. Review the current version.');
    openPacket(town, show.id).acknowledgements.push({ by: account.id, basis, at: town.clock.stamp() });
  },

  attachment(at, sent) {
    const { town, account, show, band } = at;
    checkEditor(at);
    // A band can name only itself. The others may choose a band on the show, or leave it empty for
    // a document that concerns the whole show.
    const artistId = band
      ? oneOf([band], sent.artistId, 'A band shares documents for itself, not for the whole show.')
      : oneOf(['', ...bandsOf(town, show).map(({ id }) => id)], sent.artistId, 'Choose a band on this show.');
    if (sent.confirmShare !== true) refuse(400, 'Tick the box to share this document.');
    const label = text(sent.label, 120) || refuse(400, 'Give the document a label.');
    const source = text(sent.source, 300) || refuse(400, 'Say who supplied it.');
    // Attached only after the other checks, so that a refusal does not leave a file behind that no
    // upload refers to.
    const file = attach(town, fileFrom(sent) ?? refuse(400, 'Choose a PDF or image up to 4 MB.'));
    const kept = openPacket(town, show.id);
    // The same label for the same band, ignoring case, means a new version: `Stage Plot` replaces
    // `stage plot`, and version 2 becomes 3. The old file is deleted, so its link stops working.
    const replaced = kept.uploads.find(
      (one) => one.artistId === artistId && one.label.toLowerCase() === label.toLowerCase(),
    );
    if (replaced) town.privateFiles.delete(replaced.id);
    const upload = {
      ...file,
      artistId,
      label,
      source,
      by: account.id,
      at: town.clock.stamp(),
      version: (replaced?.version ?? 0) + 1,
    };
    kept.uploads = [...kept.uploads.filter((one) => one !== replaced), upload];
  },

  issue(at, sent) {
    const { town, account, show, shifts } = at;
    // Searches the person's own confirmed technical shifts, as `atPacket` collected them, so
    // nobody can report on a colleague's shift.
    const shift =
      shifts.find(({ id }) => id === sent.shiftId) ?? refuse(403, 'Only the assigned technician records this.');
    const kind = oneOf(['arrival', 'equipment', 'schedule', 'completion'], sent.kind, 'Choose what happened.');
    const message = text(sent.message, 2000);
    const { updates } = keptPacket(town, show.id);
    const earlier = updates.filter((update) => update.shift === shift.id && update.kind === kind);
    if (kind !== 'arrival' && !message) refuse(400, 'Write the details.');
    // An arrival can be recorded three hours early, for the load-in; a completion only after the shift has started.
    const from = { arrival: town.clock.stamp(3 * 3_600_000), completion: town.clock.stamp() }[kind as string];
    // At 15:00 an arrival is accepted for a shift that starts at 18:00, but not for one at 18:01.
    // Equipment and schedule have no entry in `from` and can be reported at any time.
    if (from && shift.terms.startsAt > from) refuse(400, 'This shift has not started yet.');
    if (kind === 'arrival' && earlier.length) refuse(400, 'Your arrival is recorded already.');
    // A completion sent back with changes requested is no longer open, so the worker can submit
    // another. Once the shift is completed, an earlier submission of any status blocks a new one.
    if (kind === 'completion' && earlier.some(({ status }) => status === 'open' || shift.status === 'completed'))
      refuse(400, 'Your completion is submitted already.');
    // A shift that has already moved past confirmed is left alone, and only the update is
    // recorded. The move comes first, so if it is refused, no arrival is stored.
    if (kind === 'arrival' && shift.status === 'confirmed') makeMove(town, account.id, shift, 'arrive');
    // An arrival needs no answer and starts as confirmed; the other kinds wait as open for
    // `reviewUpdate`.
    openPacket(town, show.id).updates.push({
      id: crypto.randomUUID(),
      kind,
      message: message || undefined,
      by: account.id,
      shift: shift.id,
      at: town.clock.stamp(),
      revision: 1,
      status: kind === 'arrival' ? 'confirmed' : 'open',
      packetVersion: text(sent.packetVersion, 20),
    });
    // An arrival without a note gives an empty text here, and then nobody is told.
    const news = {
      arrival: message && 'has arrived and left a note',
      equipment: 'reports an equipment issue',
      schedule: 'asks for a schedule change',
      completion: 'has completed their work',
    }[kind];
    const told = [leadOf(town, show.id), kind === 'equipment' ? contactOf(town, show.id) : ''];
    if (news) tellOf(at, told, `${personName(town, account.id)} ${news}`, kind === 'equipment');
  },
};

export const reviewUpdate = (at: AtPacket, id: string, sent: Sent): void => {
  const { town, account, show } = at;
  if (!at.manage) refuse(403, 'Only those who lead the show review updates.');
  // Arrivals are left out, so trying to review one gives 404. A found update belongs to a stored
  // packet, so it can be changed in place below without `openPacket`.
  const update =
    keptPacket(town, show.id).updates.find((one) => one.id === id && one.kind !== 'arrival') ??
    refuse(404, 'There is no such update.');
  checkRow(update, sent);
  const action = oneOf(['resolved', 'changes_requested', 'confirm_completion'], sent.action, 'Choose the outcome.');
  const response = text(sent.response, 2000) || refuse(400, 'Write the resolution or the next step.');
  if (update.status === 'resolved') refuse(409, 'This update is resolved already.');
  if (action === 'confirm_completion') {
    // Looked up in the town, because `at.shifts` holds the reviewer's own shifts and not the
    // worker's.
    const shift = town.shifts.get(update.shift);
    if (update.kind !== 'completion' || !shift || !isCovered(shift))
      return void refuse(400, 'There is no completed work to confirm here.');
    // Running the show is not enough here: the person must staff it too, and nobody confirms their
    // own work.
    if (!staffsShow(town, account, show.id) || update.by === account.id)
      refuse(403, 'Somebody who staffs the show, and not the worker, confirms the work.');
    // The shift may have been completed elsewhere already. It is not moved twice then, but the
    // credit below is still written if it is missing.
    if (shift.status !== 'completed') makeMove(town, account.id, shift, 'complete', { note: response });
    // The id follows from the shift, as in `worked-s1` for shift `s1`, so a shift gives at most
    // one credit however often its completion is confirmed.
    const credit = {
      id: `worked-${shift.id}`,
      account: update.by,
      show: show.id,
      observedAt: shift.terms.date,
      by: account.id,
      evidence: response,
    };
    if (!town.participation.has(credit.id))
      addEvidence(town, { ...credit, type: 'worked', status: 'accepted', source: 'Work confirmed by the show lead' });
  }
  // Confirming a completion ends as resolved too. Only `changes_requested` leaves the update open
  // to another answer, and the higher revision marks a form loaded before this one as outdated.
  Object.assign(update, {
    response,
    revision: update.revision + 1,
    status: action === 'changes_requested' ? action : 'resolved',
  });
  tellOf(at, [update.by], 'Your shift update was answered');
};
