/** Who is calling: the browser's cookie, the account signed in under it and the token its writes carry. */
import type { MiddlewareHandler } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';
import { lapse } from '../account/access.ts';
import { type Call, type Env, refuse, secret } from './http.ts';

export interface BrowserSession {
  csrf: string;
  /** The signed-in account's id; a visitor has none. */
  account?: string;
}

const cookie = 'kx-session';

export const stores = () => ({
  /** By the value of the cookie. */
  sessions: new Map<string, BrowserSession>(),
  /** When each account last had the member page open and in sight. */
  present: new Map<string, number>(),
});

const sessionOf = (call: Call): BrowserSession | undefined => call.var.town.sessions.get(getCookie(call, cookie) ?? '');

/** Finds the account of the caller, after ending the rights that have run out. */
export const knowCaller: MiddlewareHandler<Env> = async (call, next) => {
  lapse(call.var.town);
  call.set('account', call.var.town.accounts.get(sessionOf(call)?.account ?? ''));
  await next();
};

/** Refuses writes that do not come from the site's own page. */
export const checkToken: MiddlewareHandler<Env> = async (call, next) => {
  if (call.req.method !== 'GET') {
    const session = sessionOf(call) ?? refuse(401, 'Sign in to continue.');
    if (call.req.header('X-CSRF-Token') !== session.csrf)
      refuse(403, 'This page is out of date. Reload it and try again.');
  }
  await next();
};

/** Begins a new session, signed in or not. The caller's former session signs nobody in any more. */
export const beginSession = (call: Call, account?: string): BrowserSession => {
  const { town } = call.var;
  const id = secret();
  const session = { csrf: secret(), ...(account ? { account } : {}) };
  // A visitor's former session stays, for another try if the answer to this sign-in is lost. A member's becomes a
  // visitor's: if it were gone, calls still under way would get a new cookie, which would replace this one.
  if (sessionOf(call)?.account) town.sessions.set(getCookie(call, cookie) ?? '', { csrf: secret() });
  town.sessions.set(id, session);
  setCookie(call, cookie, id, { path: '/', httpOnly: true, sameSite: 'Lax' });
  call.set('account', town.accounts.get(account ?? ''));
  return session;
};

export const currentSession = (call: Call): BrowserSession => sessionOf(call) ?? beginSession(call);

/** Ends every session of an account but the present one. */
export const endOtherSessions = (call: Call, account: string): void => {
  const mine = getCookie(call, cookie);
  for (const [id, session] of call.var.town.sessions)
    if (session.account === account && id !== mine) call.var.town.sessions.delete(id);
};
