/** Trouble on demand: the next calls to the community wait, are refused, answer nonsense or get no answer. */

import type { HttpBindings } from '@hono/node-server';
import type { Context, MiddlewareHandler } from 'hono';
import type { Refusal } from '../../site/records/plain-answers.ts';
import type { Env } from './http.ts';

/** What happens to a call, with its name on the preview page. */
export const faultKinds = {
  wait: 'waits three seconds',
  '401': 'answers 401, signed out',
  '403': 'answers 403, not allowed',
  '409': 'answers 409, changed in the meantime',
  '503': 'answers 503, out of service',
  'not-json': 'answers a web page instead of JSON',
  'hang-up': 'is cut off before the server reads it',
  'lost-answer': 'is carried out, but its answer is lost',
} as const;

export type FaultKind = keyof typeof faultKinds;

export interface Fault {
  kind: FaultKind;
  /** How many more calls it affects. */
  left: number;
  /** Only calls whose path begins with this; "PUT /profile" names the method as well. */
  path: string;
}

const messages: Partial<Record<FaultKind, string>> = {
  '401': 'Sign in to continue.',
  '403': 'You do not have access to this.',
  '409': 'This changed since you opened it.',
  '503': 'The community is out of service for a moment. Try again soon.',
};

/** The poll that runs by itself every half minute is left alone unless it is named. */
const meets = (fault: Fault, method: string, route: string): boolean =>
  fault.path ? `${method} ${route}`.startsWith(fault.path) || route.startsWith(fault.path) : route !== '/presence';

/**
 * Closes the connection in the middle of a response. Without that beginning, the browser would quietly repeat the call;
 * now it reports an error.
 */
const hangUp = (call: Context<Env>): void => {
  const socket = (call.env as Partial<HttpBindings> | undefined)?.incoming?.socket;
  socket?.end('Sor', () => socket.destroy());
};

export const faulty: MiddlewareHandler<Env> = async (call, next) => {
  const { faults } = call.var.town;
  const route = call.req.path.replace('/api/community', '');
  const fault = faults.find((candidate) => meets(candidate, call.req.method, route));
  if (!fault) return next();
  fault.left--;
  if (fault.left <= 0) faults.splice(faults.indexOf(fault), 1);
  const { kind } = fault;
  if (kind === 'hang-up' || kind === 'lost-answer') {
    if (kind === 'lost-answer') await next();
    hangUp(call);
    return call.body(null, 503);
  }
  if (kind === 'wait') {
    await new Promise((done) => setTimeout(done, 3000));
    return next();
  }
  if (kind === 'not-json') return call.html('<h1>Bad gateway</h1>', 502);
  return call.json({ error: messages[kind] ?? '' } satisfies Refusal, Number(kind) as 401);
};
