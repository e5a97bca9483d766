/** Managing a show: its details while it is not public, cancelling it, and deleting it. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import type { ShowManagement } from '../../../site/records/show-cycle-records.ts';
import type { Account } from '../../account/people.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { bandNamed } from '../../booking/roster.ts';
import { venueChoices } from '../../production/guide/guide-view.ts';
import { changeProduction, checkProduction, productionOf, type ShowAtWork } from '../../production/productions.ts';
import { applySheet } from '../../production/sheet/sheet-saves.ts';
import { read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { body, checkRevision, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import { canEditShow, holds, isDeleted, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { recordEdit, revisionOf } from '../../shows/show-edits.ts';
import { audit } from '../../staff/audit.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { isCompleted } from '../completion.ts';
import { hasFlyerPayments } from '../finance/flyer-payments.ts';
import { isOwed } from '../pay-lines.ts';
import { salesOf } from '../sales.ts';
import { deleteShow } from './delete-show.ts';

/** A show with its rights. Refuses everybody but its producers and the editors of the show, whose page links here. */
const managed = (town: Town, account: Account, id: string): ShowAtWork => {
  const show = town.shows.get(id);
  // A deleted show keeps its row, so finding one is not enough. Both cases get the same answer.
  if (!show || isDeleted(town, id)) return refuse(404, 'This show is no longer available.');
  // An old id leads on to the show it was merged into. Rights are checked there, and the returned
  // `show` is the target, so later steps must use `work.show.id` and not the id from the address.
  if (show.mergedInto) return managed(town, account, show.mergedInto);
  const rights = showRights(town, account, id);
  // This only decides who gets in. An editor without the right to manage passes here, and `barsOf`
  // then judges each action.
  if (!rights.manage && !canEditShow(town, account, id))
    refuse(403, 'Only the people who produce this show can open this.');
  return { town, account, show, rights, production: productionOf(town, id) };
};

/** The reason why the member cannot take each action, or empty. */
const barsOf = ({ town, account, show, production, rights }: ShowAtWork) => {
  const leads = production.lead === account.id;
  const isEditor = holds(account, 'content', show.id);
  // Any one of the three is enough to prevent deletion: sales, an owed pay line or a flyer
  // payment.
  const hasMoney =
    salesOf(town, show.id) || rowsOn(town.payLines, show.id).some(isOwed) || hasFlyerPayments(town, show.id);
  // The first reason that applies wins, so the order of the pairs matters. Where missing rights
  // and the show's state both apply, the member reads about the rights. An empty text means that
  // the action is allowed.
  const first = (...reasons: [unknown, string][]) => reasons.find(([applies]) => applies)?.[1] ?? '';
  return {
    edit: first(
      [!rights.edit && !isEditor, 'You cannot edit this production.'],
      [isOff(town, show.id), 'A cancelled show keeps its details as they are.'],
      [show.published, 'This show is public. Edit its listing instead.'],
    ),
    cancel: first(
      [!leads && !rights.showAdmin && !isEditor, 'Only the show’s lead and the staff can cancel it.'],
      [isOff(town, show.id), 'This show is cancelled already.'],
      [isCompleted(show), 'This show is verified as having taken place, so it cannot be cancelled.'],
    ),
    delete: first(
      [
        !rights.showAdmin && !(leads && production.privateDraft),
        'Only operations leads and administrators delete a show, and its lead while it is a private draft.',
      ],
      [
        hasMoney,
        'This show has recorded sales, or expenses that are owed or paid. Those must be kept, so it cannot be deleted.',
      ],
    ),
  };
};

/**
 * The page shows this, and `edit` compares against it to find what changed. Showing a field
 * differently here therefore also changes what counts as an edit.
 */
const managementOf = (work: ShowAtWork): ShowManagement => {
  const { town, show, production, rights } = work;
  const { id, title, date, age = '', description = '', url: ticketUrl = '', venueId = '' } = show;
  const listed = show.showTime || show.time || '';
  // A time that `clockValue` cannot convert stays as it was written, so the page does not lose it.
  return {
    event: { title, date, time: clockValue(listed) || listed, age, description, ticketUrl },
    revision: production.revision,
    listingFingerprint: revisionOf(show),
    listing: show.published ? id : '',
    venues: venueChoices(town, show.sceneId, venueId),
    venueId,
    lineup: confirmedLineup(town, show),
    workspaceId: rights.view ? id : '',
    cancelled: isOff(town, id),
  };
};

/** Saves the changed fields through the Show Sheet, so that its rules apply. */
const edit = (work: ShowAtWork, sent: Sent): void => {
  const { event, venueId, lineup } = managementOf(work);
  // The lineup becomes one name per line, the form in which it is sent, so that an untouched
  // lineup compares as equal.
  const held: Record<string, string> = { ...event, venueId, lineup: lineup.join('\n') };
  const sheetNames: Record<string, string> = { time: 'startTime', ticketUrl: 'url' };
  // A field that was not sent, or that equals what is held, is left out. Sheet rules about a
  // settled field, such as an approved date, then do not stop an unrelated change. An empty text
  // that replaces a value is a change and is passed on.
  const changed = Object.keys(held).flatMap((name) => {
    const value = read.upTo(8000)(sent[name]);
    return sent[name] === undefined || value === held[name] ? [] : [[sheetNames[name] ?? name, value] as const];
  });
  // From here the fields carry the sheet's names, `startTime` for `time` and `url` for
  // `ticketUrl`.
  const fields: Record<string, string> = Object.fromEntries(changed);
  // Names already in the lineup pass even if the roster does not have them; only added names must
  // be known. Blank lines are skipped.
  const stranger = fields.lineup
    ?.split('\n')
    .map((line) => line.trim())
    .find((name) => name && !lineup.includes(name) && !bandNamed(work.town, name));
  if (stranger) refuse(400, `“${stranger}” is not on the roster. Check its spelling, or add the band under Booking.`);
  applySheet(work, fields);
};

/**
 * Deleting passes no `href`, as the show's page can no longer be opened. An empty reason is
 * recorded as "No reason given."
 */
const record = ({ town, account, show }: ShowAtWork, deed: string, did: string, reason: string, href = ''): void =>
  void audit(town, {
    actor: account,
    action: `operations.${deed}`,
    did: `${did} the show ${show.title}`,
    scene: show.sceneId,
    object: { id: show.id, name: show.title, href },
    reason: reason || 'No reason given.',
  });

/** Cancels the show. All rooms read its state, and `recordEdit` notifies the crew and members who saved it. */
const cancel = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show } = work;
  const reason = read.upTo(1000)(sent.reason);
  const occurrence = { state: 'cancelled', date: show.date } as const;
  // The changed show is a copy, so `recordEdit` receives the state before and after as two
  // separate objects.
  recordEdit(town, show, { ...show, status: 'cancelled', occurrence }, account.id, reason);
  changeProduction(town, show.id, account.id, reason ? `Show cancelled: ${reason}` : 'Show cancelled');
  record(work, 'cancel', 'cancelled', reason, path`#/work/show/${show.id}`);
};

const remove = (work: ShowAtWork, sent: Sent): void => {
  const reason = read.upTo(1000)(sent.reason);
  // The title is checked before anything is removed, so a mistyped one leaves the show untouched.
  if (text(sent.confirmTitle) !== work.show.title) refuse(400, 'Type the show’s title exactly as it stands.');
  deleteShow(work);
  // `work.show` still holds the title after the deletion, because `deleteShow` stores a new object
  // and leaves this one alone.
  record(work, 'delete', 'deleted', reason);
};

/**
 * The keys must match the choices in the route and the keys of `barsOf`, since one action name
 * selects from both.
 */
const writes = { edit, cancel, delete: remove };

export const routes = new Hono<Env>()
  .get('/workspace/shows/:id/manage', (call) =>
    call.json(managementOf(managed(call.var.town, member(call), call.req.param('id')))),
  )
  .post('/workspace/shows/:id/manage', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    // Look up the show inside `once`: a repeated request to delete it must get the first answer, not a refusal.
    const answer = await once(town, account, sent.requestId, () => {
      const work = managed(town, account, call.req.param('id'));
      const action = oneOf(['edit', 'cancel', 'delete'], sent.action, 'Choose an action.');
      // The page shows the production and the listing, which change separately, so each has its
      // own check. A stale page is refused before the bars are looked at.
      checkProduction(work.production, sent.revision);
      checkRevision(sent.listingFingerprint, revisionOf(work.show), 'The listing changed since you opened this page.');
      // The bars are worked out again for every new request, so an action is refused here whatever
      // the sender's page offered.
      const bar = barsOf(work)[action];
      if (bar) refuse(403, bar);
      writes[action](work, sent);
      return action === 'delete' ? { deleted: true } : { ok: true };
    });
    return call.json(answer);
  });
