/** Signing up, in and out, and proving who one is. */

import { Hono } from 'hono';
import type { Confirmed } from '../../site/records/account-records.ts';
import type { Told } from '../../site/records/plain-answers.ts';
import type { SignInAnswer } from '../../site/records/session-records.ts';
import { mailWait, sessionAnswer } from '../community/standing.ts';
import { body, type Call, digest, type Env, emailFrom, refuse, signedIn, text } from '../server/http.ts';
import { sendLink, takeLink } from '../server/mail.ts';
import { beginSession, endOtherSessions } from '../server/sessions.ts';
import type { Town } from '../server/town.ts';
import { accountKey, receiveRequest } from '../staff/reviews/review-files.ts';
import { signedUpThrough } from './invites.ts';
import { type Account, opens, sealed, withEmail, withUsername } from './people.ts';
import { newPage } from './profile-view.ts';

/** A page of the site that a person can be sent back to. */
const pageAddress = (value: unknown): string | undefined =>
  typeof value === 'string' && /^#\/[^\s\p{C}]*$/u.test(value) ? value : undefined;

/**
 * When `again` is left out it takes the value of `password`, so signing up, which passes just one,
 * meets the last test. Lengths of 12 and 200 are still accepted, 11 and 201 are not.
 */
export const newPassword = (password: unknown, again: unknown = password): string => {
  if (typeof password !== 'string' || password.length < 12)
    return refuse(400, 'Use a password with at least 12 characters.');
  if (password.length > 200) return refuse(400, 'Keep your password to 200 characters.');
  return password === again ? password : refuse(400, 'The passwords must match.');
};

/**
 * With `owner`, an account may keep the name that it already has. Without it, any holder makes the
 * name taken.
 */
export const freeUsername = (town: Town, wanted: unknown, owner?: Account): string => {
  const username = text(wanted);
  // One letter or digit and then 2 to 23 more characters make 3 to 24 in total. "a.b" passes, but
  // ".ab" does not, since the first character cannot be a period or an underscore.
  if (!/^[a-z0-9][a-z0-9_.]{2,23}$/i.test(username))
    return refuse(400, 'Choose a username of 3 to 24 letters, digits, underscores or periods.');
  const holder = withUsername(town, username);
  return holder && holder !== owner ? refuse(409, 'This username is taken. Choose another one.') : username;
};

export const stores = () => ({
  /** Addresses that may not sign up again. Only their digests are kept, since their accounts were removed. */
  bannedEmails: new Set<string>(),
});

/**
 * The address is put in lower case before the digest, exactly as in `freeEmail`. If the two
 * differed, a banned address would no longer be found.
 */
export const banEmail = (town: Town, email: string): void => void town.bannedEmails.add(digest(email.toLowerCase()));

export const freeEmail = (town: Town, wanted: unknown, owner?: Account): string => {
  const email = emailFrom(wanted);
  // Comes before the search for a holder, so a banned address gets this refusal whether or not an
  // account has it.
  if (town.bannedEmails.has(digest(email.toLowerCase()))) refuse(403, 'This email cannot be used for an account.');
  const holder = withEmail(town, email);
  return holder && holder !== owner ? refuse(409, 'There is already an account for this email.') : email;
};

/** Refuses unless the person typed their password. */
export const provePassword = (account: Account, password: unknown): void => {
  if (!opens(password, account)) refuse(401, 'Your current password is incorrect.');
};

/** Mails a new confirmation link. An account that still waits for one moves on to the next step. */
export const sendConfirmation = (town: Town, account: Account): void => {
  const { id, email } = account;
  // The link remembers the address that it was mailed to. `/verify` compares it with the account's
  // present address, so an old link cannot confirm a newer one.
  sendLink(
    town,
    { kind: 'verify', account: id, email },
    {
      subject: 'Confirm your email',
      text: `Hi @${account.username}, confirm this address to continue with your K.X account.`,
    },
  );
  account.mailed = { at: town.clock.now() };
  // Only the first step moves on. Sending another link to an account that is further along leaves
  // its place in the process unchanged.
  if (account.entry === 'email_needed') account.entry = 'email_sent';
};

export const sendReset = (town: Town, { id, email }: Account): void =>
  void sendLink(
    town,
    { kind: 'reset', account: id, email },
    {
      subject: 'Choose a new password',
      text: 'Open this link within an hour. If you didn’t ask for it, ignore this email.',
    },
  );

/**
 * The link is bound to this account, and `/admin-setup` accepts the key only while that same
 * account is signed in.
 */
export const sendAdministratorKey = (town: Town, { id, email }: Account): void =>
  void sendLink(
    town,
    { kind: 'administrator', account: id, email },
    {
      subject: 'Your administrator key',
      text: 'Enter this key under Profile tools. It works once, for your account only.',
    },
  );

/**
 * Shared by signing in and signing up. The session has to begin first, because the answer is made
 * from it.
 */
const signIn = (call: Call, account: Account) => {
  const session = beginSession(call, account.id);
  return call.json(sessionAnswer(call.var.town, session, account));
};

export const routes = new Hono<Env>()
  .post('/login', async (call) => {
    const { town } = call.var;
    const { identifier, password } = await body(call);
    // The one input can be a username or an email address, and a username is tried first.
    const account = withUsername(town, identifier) ?? withEmail(town, identifier);
    // An unknown name and a wrong password get the same answer, so it does not tell which of them
    // was wrong.
    if (!account || !opens(password, account)) return refuse(401, 'This sign-in does not match an account.');
    // Tested after the password, so only somebody who knows it learns that the account is
    // disabled.
    if (account.disabled) return refuse(403, 'This account is disabled. Write to K.X to open it again.');
    return signIn(call, account);
  })
  .post('/register', async (call) => {
    const { town } = call.var;
    const sent = await body(call);
    // `text` gives an empty result for a missing name, which leads to the refusal.
    const name = text(sent.display_name, 60) || refuse(400, 'Enter a display name.');
    if (withEmail(town, sent.email))
      return call.json({
        requiresSignIn: true,
        message: 'There is already an account for this email. Sign in to continue.',
      } satisfies SignInAnswer);
    // Anything that is not an address within the site, starting with "#/", becomes undefined and
    // is left out of the account without a refusal.
    const returnTo = pageAddress(sent.returnTo);
    // The username, email and password are checked while this object is built. A refusal in any of
    // them leaves no account, profile or request behind.
    const account: Account = {
      id: crypto.randomUUID(),
      username: freeUsername(town, sent.username),
      email: freeEmail(town, sent.email),
      password: sealed(newPassword(sent.password)),
      created: town.clock.stamp(),
      verified: false,
      entry: 'email_needed',
      permissions: [],
      preparation: { bio: '', shows: [] },
      onboarded: false,
      ...(returnTo && { returnTo }),
    };
    town.accounts.set(account.id, account);
    town.profiles.set(account.id, newPage(name));
    receiveRequest(town, accountKey(account.id), account.id);
    signedUpThrough(town, sent.signupInvite, account);
    // Runs before the answer is made, so the entry has already moved from "email_needed" to
    // "email_sent" when `signIn` describes the account.
    sendConfirmation(town, account);
    return signIn(call, account);
  })
  .post('/logout', (call) => {
    // Begins a session without an account id, unlike `signIn`, which passes one.
    beginSession(call);
    return call.json({});
  })
  .post('/verification', (call) => {
    const { town } = call.var;
    const account = signedIn(call);
    if (account.verified) return refuse(409, 'Your email is confirmed already.');
    // The number of seconds still to wait; 0 lets the next link go out.
    const wait = mailWait(town, account);
    if (wait) return refuse(429, `Ask for another link in ${wait} seconds.`);
    sendConfirmation(town, account);
    return call.json({ message: `A fresh confirmation link is on its way to ${account.email}.` } satisfies Told);
  })
  .post('/verify', async (call) => {
    const { town } = call.var;
    const { token } = await body(call);
    const link = takeLink(call, 'verify', token, 'This confirmation link has expired or was already used.');
    const account = town.accounts.get(link.account ?? '');
    if (!account || account.email !== link.email) return refuse(400, 'This link belongs to another address.');
    account.verified = true;
    // Worked out before the entry changes below, because the answer needs it too. An account that
    // is past these two steps only gets its address confirmed and is not put up for review again.
    const arriving = account.entry === 'email_sent' || account.entry === 'email_needed';
    if (arriving) {
      // An account that already has a message for the member goes back to "changes_requested"
      // instead of waiting for a first look.
      account.entry = account.memberMessage ? 'changes_requested' : 'waiting_review';
      receiveRequest(town, accountKey(account.id), account.id);
    }
    return call.json({
      ...(arriving && account.returnTo && { returnTo: account.returnTo }),
      message: arriving ? 'Email confirmed. K.X administrators will review your account.' : 'Email confirmed.',
    } satisfies Confirmed);
  })
  .post('/forgot', async (call) => {
    const { town } = call.var;
    const { email } = await body(call);
    const account = withEmail(town, email);
    // Test accounts get no mail, but the answer does not show it.
    if (account && !account.testAccount) sendReset(town, account);
    // The same message either way, so that nobody learns who has an account.
    return call.json({ message: 'If this address has an account, a reset link is on its way.' } satisfies Told);
  })
  .post('/reset', async (call) => {
    const { town } = call.var;
    const { token, password, confirmPassword } = await body(call);
    // Checked before the link is taken, so a password that is too short or typed differently does
    // not cost the person their link.
    const chosen = newPassword(password, confirmPassword);
    const link = takeLink(call, 'reset', token, 'This reset link has expired or was already used. Request a new one.');
    const account = town.accounts.get(link.account ?? '') ?? refuse(400, 'This account no longer exists.');
    account.password = sealed(chosen);
    endOtherSessions(call, account.id);
    return call.json({ message: 'Your password is changed. Sign in with the new one.' } satisfies Told);
  })
  .post('/admin-setup', async (call) => {
    const { town } = call.var;
    const account = signedIn(call);
    const { activationKey } = await body(call);
    const refusal = 'This key has expired, was used or belongs to another account.';
    // Compares the owner before `takeLink` is called, so a key that belongs to somebody else is
    // not taken by the wrong account. An unknown key has no owner and is refused with the same
    // words.
    if (town.links.get(String(activationKey))?.account !== account.id) return refuse(400, refusal);
    takeLink(call, 'administrator', activationKey, refusal);
    // Has no `grant`, so the access page lists it under `legacy`, and neither expiry nor revoking
    // of a record removes it.
    account.permissions.push({ capability: 'admin', event_id: '*' });
    return call.json({});
  });
