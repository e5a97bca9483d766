/** Invites to sign up: coordinators send them, and follow what became of each. */

import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import type {
  SignupInvite,
  SignupInviteAnswer,
  SignupInviteChange,
  SignupInviteState,
  SignupInviteStatus,
  SignupInviteView,
} from '../../site/records/account-records.ts';
import type { Told } from '../../site/records/plain-answers.ts';
import { showsWith } from '../production/productions.ts';
import { body, type Call, checkRevision, type Env, emailFrom, member, once, refuse, text } from '../server/http.ts';
import { closeLink, isOpen, lifetimes, sendLink } from '../server/mail.ts';
import { holds, isAdministrator, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { Account } from './people.ts';

/**
 * The current status is not kept here. statusOf works it out from the last history entry, the
 * invitee's account and the end of the link, so what a coordinator sees can change without a write
 * to this record.
 */
export interface StoredInvite {
  id: string;
  /** Who sent it. */
  account: string;
  email: string;
  /**
   * A key of sources below, such as 'shift'. It also decides who may see and change the invite,
   * because the rights are checked per tool.
   */
  source: string;
  role: string;
  /**
   * An empty string when the invite was sent without a show; resumeOf then picks a general page.
   */
  show: string;
  /** The token of the newest link; the link tells how long it works. */
  token: string;
  /**
   * Rises by one with each entry in history, so it is 1 once the invite is sent. A resend or
   * withdrawal must name the current number.
   */
  revision: number;
  history: { state: SignupInviteStatus; at: string }[];
  /** The account that signed up through it, or accepted it later. */
  invitee?: string;
  /** The signed-in account that was shown the invite, and accepts it with its next request. */
  shownTo?: string;
}

export const stores = () => ({ invites: new Map<string, StoredInvite>() });

/** The tools that invites are sent from. */
const sources: Record<string, string> = {
  flyer: 'Flyer artwork',
  logistics: 'Crew & logistics',
  media: 'Media crew',
  day: 'Show Day staffing',
  shift: 'Shift offer',
  staffing: 'Staffing',
  promoter: 'Promoter team',
  task: 'Task assignment',
};

/**
 * Revision and history move together here. A change of state that skipped this function would let
 * a stale page pass the revision check.
 */
const mark = (town: Town, invite: StoredInvite, state: SignupInviteStatus): void => {
  invite.revision++;
  invite.history.push({ state, at: town.clock.stamp() });
};

/**
 * A token without a link counts as ended at instant 0, so an invite that nobody accepted reads as
 * expired rather than failing.
 */
const untilOf = (town: Town, { token }: StoredInvite): number => town.links.get(token)?.until ?? 0;

/**
 * The order of the checks matters. Accepting an invite closes its link, so the invitee has to be
 * looked at before the link's end; otherwise an accepted invite could show as expired.
 */
const statusOf = (town: Town, invite: StoredInvite): SignupInviteStatus => {
  const last = invite.history.at(-1)?.state ?? 'sending';
  if (last === 'withdrawn') return last;
  const invitee = town.accounts.get(invite.invitee ?? '');
  // Read from the account at each call. An invite marked signup_pending therefore turns to
  // verified when the account does, although its history gets no new entry for that.
  if (invitee) return invitee.verified ? 'verified' : 'signup_pending';
  // The end itself still counts as valid: a link with until 5000 is expired from 5001 on.
  return untilOf(town, invite) < town.clock.now() ? 'expired' : last;
};

/**
 * The mark is what makes the withdrawal final, since statusOf returns it before looking at
 * anything else. A later resend is refused for the same reason.
 */
const withdraw = (town: Town, invite: StoredInvite): void => {
  mark(town, invite, 'withdrawn');
  closeLink(town, invite.token);
};

/**
 * Accepted invites are left alone, because the person behind them already has an account tied to
 * the show. Expired ones are withdrawn too, so they can't be sent again, and those already
 * withdrawn get no second history entry.
 */
export const withdrawInvitesTo = (town: Town, show: string): void => {
  for (const invite of town.invites.values())
    if (invite.show === show && !invite.invitee && statusOf(town, invite) !== 'withdrawn') withdraw(town, invite);
};

/**
 * Statuses without an entry, such as sent, simply leave followUp out of the answer.
 */
const followUps: Partial<Record<SignupInviteStatus, string>> = {
  uncertain: 'The mail provider has not confirmed this one. Ask them whether it arrived.',
  failed: 'The email could not be delivered. Check the address and send a fresh link.',
  signup_pending: 'They signed up and still have to confirm their email.',
  verified: 'They are ready. Continue with staffing once K.X accepts the account.',
  expired: 'The link ran out before they used it.',
};

/** The page on which the invited person can now be given the work. */
const resumeOf = ({ source, show, role, invitee = '' }: StoredInvite): string => {
  // Without a show there is no show page to open, so this must come before the paths that contain
  // one.
  if (!show) return source === 'task' ? '#/work/assignments' : '#/work/staff/staffing';
  if (source === 'task') return path`#/work/show/${show}/tasks?resume=task&inviteRole=${role}&inviteMember=${invitee}`;
  // These two tools take the same query and differ only in their page. A shift invite with show
  // s1, role dj and invitee a7 leads to #/work/shifts/new?show=s1&inviteRole=dj&inviteMember=a7.
  // Other sources find nothing here and go on to the lines below.
  const tool = { shift: '#/work/shifts/new', staffing: '#/work/staff/staffing' }[source];
  if (tool) return tool + path`?show=${show}&inviteRole=${role}&inviteMember=${invitee}`;
  if (source === 'promoter') return path`#/work/show/${show}?inviteMember=${invitee}`;
  if (source === 'flyer') return path`#/operations/${show}/flyers?inviteMember=${invitee}`;
  // What is left are logistics, media and day, which share the logistics part of the show sheet.
  return path`#/work/show/${show}/sheet/logistics`;
};

/**
 * Builds what one viewer sees of an invite. The route for changes reads mayResend and mayWithdraw
 * from the same result, so the buttons on the page and the server's decision can't drift apart. An
 * expired invite may be resent but not withdrawn.
 */
const inviteOf = (town: Town, viewer: Account, invite: StoredInvite): SignupInvite => {
  const { id, email, revision, source, role, show, history } = invite;
  // The time of sending is not stored: it is this end less the lifetime of an invite link. It
  // therefore tells when the newest link went out, while the first sending stays in history.
  const until = untilOf(town, invite);
  const status = statusOf(town, invite);
  const invitee = town.accounts.get(invite.invitee ?? '');
  const followUp = followUps[status];
  return {
    id,
    email,
    revision,
    status,
    source: sources[source] ?? source,
    role,
    date: town.shows.get(show)?.date ?? '',
    sentAt: new Date(until - lifetimes.invite).toISOString(),
    expires: new Date(until).toISOString(),
    ...(followUp && { followUp }),
    ...(status === 'verified' && { resume: resumeOf(invite) }),
    // Both pages are for administrators only.
    ...(isAdministrator(viewer) && {
      ...(invitee?.entry === 'waiting_review' && { review: '#/admin/account-approvals' }),
      ...(invitee?.entry === 'accepted' && { reviewRecognition: `#/admin/members/${invitee.id}/recognitions` }),
    }),
    mayResend: !invitee && status !== 'withdrawn',
    mayWithdraw: !invitee && status !== 'withdrawn' && status !== 'expired',
    history,
  };
};

const coordinates = (account: Account): boolean =>
  holds(account, 'staffing_manager') || holds(account, 'operations_lead');

/**
 * The tools from which somebody can invite for a show. Coordinators can use all of them for every show, and those who
 * lead a show or assign its work for that one. Its other producers can only look for help on its day.
 */
const sourcesFor = (town: Town, account: Account, show: string): string[] => {
  // A production's lead is allowed before the show is looked up, so this holds even when
  // town.shows has no such show.
  if (coordinates(account) || town.productions.get(show)?.lead === account.id) return Object.keys(sources);
  // showRights is asked only about a show that exists. For an unknown or empty id the empty object
  // leaves both rights undefined, and the result is an empty list.
  const { assignShifts, manage } = town.shows.has(show) ? showRights(town, account, show) : {};
  return assignShifts ? Object.keys(sources) : manage ? ['day'] : [];
};

/**
 * Gives back the account when it may invite for the show, and refuses otherwise. Without a source,
 * one permitted tool is enough, which suits reading the list; with a source, that very tool must
 * be permitted.
 */
const inviter = (call: Call, show: string, source?: string): Account => {
  const account = member(call);
  const allowed = sourcesFor(call.var.town, account, show);
  if (!allowed.length) refuse(403, 'Signup invites are for coordinators.');
  return source === undefined || allowed.includes(source) ? account : refuse(400, 'Invites cannot be sent from here.');
};

/**
 * An empty showId means the list across shows. Each invite is still checked against the viewer's
 * rights for its own show and tool, so the list can be shorter than the store. The map keeps the
 * order of insertion, hence the reversal to put the newest first; a resend does not move an invite
 * up.
 */
const viewFor = (town: Town, viewer: Account, showId: string): SignupInviteView => {
  const show = town.shows.get(showId);
  return {
    configured: true,
    sources: show ? sourcesFor(town, viewer, showId) : Object.keys(sources),
    items: [...town.invites.values()]
      .filter((invite) => !showId || invite.show === showId)
      .filter((invite) => sourcesFor(town, viewer, invite.show).includes(invite.source))
      .reverse()
      .map((invite) => inviteOf(town, viewer, invite)),
    ...(show && { show: [show.title, dayLabel(show.date)].filter(Boolean).join(' · '), showId }),
  };
};

/** Mails a new link, and returns its token. */
const mailInvite = (town: Town, email: string): string =>
  sendLink(
    town,
    { kind: 'invite', email },
    {
      subject: 'Join the K.X crew',
      text: 'A coordinator would like you on a show. Sign up with this address and they will write to you.',
    },
  );

/**
 * Checks no rights, so whoever calls it must have done that. The sender is passed as an id and not
 * taken from a request.
 */
export const invite = (
  town: Town,
  account: string,
  { email, source, role, show }: Pick<StoredInvite, 'email' | 'source' | 'role' | 'show'>,
): StoredInvite => {
  // The mail goes out while this object is built, because the record needs the token of its link.
  const made: StoredInvite = {
    id: crypto.randomUUID(),
    account,
    email,
    source,
    role,
    show,
    token: mailInvite(town, email),
    revision: 0,
    history: [],
  };
  // Takes the revision from 0 to 1 and writes the first history entry, before the invite becomes
  // visible in the store.
  mark(town, made, 'sent');
  town.invites.set(made.id, made);
  return made;
};

/* ---- The invitee's side ---- */

const sameAddress = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/**
 * Compares with the newest token only. After a resend the earlier link no longer leads to the
 * invite, and a token that is not a string matches nothing.
 */
const inviteWith = (town: Town, token: unknown): StoredInvite | undefined =>
  [...town.invites.values()].find((held) => held.token === token);

/** An account accepts the invite. Its link stops working. */
export const takeUp = (town: Town, invite: StoredInvite, { id, verified }: Account): void => {
  // From here on statusOf follows this account, and the invite can be neither resent nor
  // withdrawn.
  invite.invitee = id;
  closeLink(town, invite.token);
  mark(town, invite, verified ? 'verified' : 'signup_pending');
};

/** Ties a new account to the invite it signed up through. */
export const signedUpThrough = (town: Town, token: unknown, account: Account): void => {
  // All three conditions must hold: a known token, a link that is still open, and the invited
  // address, ignoring case. If one fails nothing happens and nothing is refused, so the signup
  // itself goes on without the invite.
  const held = inviteWith(town, token);
  const isGood = held && isOpen(town, town.links.get(held.token)) && sameAddress(held.email, account.email);
  if (isGood) takeUp(town, held, account);
};

/**
 * Answers what the page behind the link should show. It is not a pure reading: for a signed-in,
 * verified account it first notes who was asked and then accepts the invite.
 */
const stateFor = (town: Town, token: unknown, account: Account | undefined): SignupInviteState => {
  const held = inviteWith(town, token);
  const status = held && statusOf(town, held);
  // An unknown token, a withdrawn invite and an expired one get the same answer, so the page can't
  // tell them apart.
  if (!held || status === 'withdrawn' || status === 'expired') return 'unavailable';
  // A visitor who is not signed in may sign up while nobody has accepted; afterwards the answer
  // depends on whether the invitee is verified.
  if (!account) return held.invitee ? (status === 'verified' ? 'verified' : 'check_email') : 'ready';
  // Comes before the checks on the invite's progress, so an account with another address learns
  // nothing more and can't accept it.
  if (!sameAddress(held.email, account.email)) return 'wrong_account';
  if (!account.verified) return 'confirm_email';
  if (held.invitee) return 'verified';
  // Somebody who already has an account is asked first, and accepts the invite by sending the request again.
  if (held.shownTo !== account.id) {
    // Set without mark, so the revision stays the same and a coordinator's open page does not
    // become stale. If another account is shown the invite in between, the first one is asked
    // again.
    held.shownTo = account.id;
    return 'associate';
  }
  takeUp(town, held, account);
  return 'verified';
};

export const routes = new Hono<Env>()
  .get('/workspace/signup-invites', (call) => {
    const { town } = call.var;
    const asked = call.req.query('show') ?? '';
    // An id of a merged show is exchanged for the show that replaced it, so old links list the
    // invites held under the new id.
    const show = town.shows.get(asked)?.mergedInto ?? asked;
    // The page of all invites names no show. It opens for those who can invite for one of their own.
    const anyOwn = show || (showsWith(town, member(call), 'assignShifts')[0]?.id ?? '');
    // Access is checked with anyOwn, but the list is built with show. When no show was asked for,
    // show stays empty and the list spans all the shows the viewer may invite for.
    return call.json(viewFor(town, inviter(call, anyOwn), show));
  })
  .post('/workspace/signup-invites', async (call) => {
    const { town } = call.var;
    const sent = await body<SignupInviteChange>(call);
    if (sent.action === 'send') {
      const { source = '', showId: show = '' } = sent;
      // A missing source arrives as an empty string, not undefined, so it is held against the
      // permitted tools and refused.
      const account = inviter(call, show, source);
      const email = emailFrom(sent.email);
      const role = text(sent.role, 60);
      // Mail and record are made together inside once, under the id of the request.
      await once(town, account, sent.requestId, () => invite(town, account.id, { email, source, role, show }));
      return call.json({ message: `Signup invite sent to ${email}.` } satisfies Told);
    }
    // Only some actions carry an id. Without one the lookup uses an empty string and ends in the
    // 404.
    const id = 'id' in sent ? sent.id : '';
    const held = town.invites.get(id ?? '') ?? refuse(404, 'This invite no longer exists.');
    // Rights are checked against the show and tool stored with the invite; what the request says
    // about them plays no part.
    const account = inviter(call, held.show, held.source);
    if (sent.action !== 'resend' && sent.action !== 'withdraw')
      return refuse(400, 'Choose what to do with the invite.');
    checkRevision(sent.revision, held.revision, 'This invite changed since you opened it.');
    const { mayResend, mayWithdraw } = inviteOf(town, account, held);
    if (sent.action === 'resend' && mayResend) {
      // The new token replaces the old one in the same record, so the id, the role and the earlier
      // history stay.
      held.token = mailInvite(town, held.email);
      mark(town, held, 'sent');
      return call.json({ message: `A fresh link is on its way to ${held.email}.` } satisfies Told);
    }
    if (sent.action === 'withdraw' && mayWithdraw) {
      withdraw(town, held);
      return call.json({ message: `The link sent to ${held.email} no longer works.` } satisfies Told);
    }
    // Reached when the action is known but the state forbids it, for instance withdrawing an
    // expired invite or resending an accepted one.
    return refuse(409, 'This can no longer be done with the invite.');
  })
  .post('/entry/signup-invite', async (call) => {
    const { token } = await body(call);
    // Works without signing in: the account may be undefined, and stateFor has answers for that.
    return call.json({ state: stateFor(call.var.town, token, call.var.account) } satisfies SignupInviteAnswer);
  });
