/** What all routes use: refusing, reading bodies, checking revisions, recognizing repeats. */
import { createHash, randomBytes } from 'node:crypto';
import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type { Account } from '../account/people.ts';
import type { Town } from './town.ts';

/** What a request carries through the routes. */
export interface Env {
  Variables: { town: Town; account: Account | undefined };
}

export type Call = Context<Env>;

/** 64 hexadecimal digits that nobody guesses. */
export const secret = (): string => randomBytes(32).toString('hex');

/** A fingerprint: two of them are equal only if the values are. */
export const digest = (value: unknown): string =>
  createHash('sha256')
    .update(JSON.stringify([value]))
    .digest('hex');

/** A revision for a record without a counter: it changes whenever the value does. */
export const revisionFor = (value: unknown): number => Number.parseInt(digest(value).slice(0, 12), 16);

/** Ends a call with a status and the message that the person reads. */
export const refuse = (status: 400 | 401 | 403 | 404 | 409 | 413 | 429 | 503, message: string): never => {
  throw new HTTPException(status, { message });
};

/** Plans something for each of several records. If any are refused, the error gives all the reasons. */
export const plannedForAll = <Item, Plan>(items: readonly Item[], plan: (item: Item) => Plan): Plan[] => {
  const refusals: HTTPException[] = [];
  const plans = items.flatMap((item) => {
    try {
      return [plan(item)];
    } catch (refusal) {
      if (!(refusal instanceof HTTPException)) throw refusal;
      refusals.push(refusal);
      return [];
    }
  });
  const [first] = refusals;
  if (!first) return plans;
  const { status } = refusals.find((refusal) => refusal.status === 409) ?? first;
  throw new HTTPException(status, { message: [...new Set(refusals.map(({ message }) => message))].join(' ') });
};

/** The signed-in account, or a refusal. */
export const signedIn = (call: Call): Account => call.get('account') ?? refuse(401, 'Sign in to continue.');

/** The signed-in account of someone who has been let in. */
export const member = (call: Call): Account => {
  const account = signedIn(call);
  return account.entry === 'accepted' ? account : refuse(403, 'K.X has not opened the community to this account.');
};

/** Leaves out a field that is named like one that every record has, such as "toString". */
const plainField = (name: string, value: unknown): unknown => (name in Object.prototype ? undefined : value);

/** The body of a write, as a record. */
export const body = async <Body = Record<string, unknown>>(call: Call): Promise<Partial<Body>> => {
  const sent = await call.req.text();
  try {
    const read: unknown = JSON.parse(sent, plainField);
    return read && typeof read === 'object' ? (read as Partial<Body>) : {};
  } catch {
    return {};
  }
};

/** A switch in a body. A missing one is refused, as it must not count as "off". */
export const yesOrNo = (value: unknown, refusal: string): boolean =>
  typeof value === 'boolean' ? value : refuse(400, refusal);

/** A text of a body, trimmed; anything else reads as empty. */
export const text = (value: unknown, longest = 4000): string => {
  const read = typeof value === 'string' ? value.trim() : '';
  return read.length > longest ? refuse(400, `Keep it to ${longest} characters.`) : read;
};

/** The texts of a list; anything else in it is left out. */
export const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string' && item !== '') : [];

/** One of the choices there are, or a refusal. */
export const oneOf = <Choice extends string>(choices: readonly Choice[], value: unknown, refusal: string): Choice =>
  choices.find((choice) => choice === value) ?? refuse(400, refusal);

/** The table's own entry for a name from outside, never something inherited such as "toString". */
export const entryOf = <Value>(table: Partial<Record<string, Value>>, name: string): Value | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;

/** A new address for mail. */
export const emailFrom = (value: unknown): string => {
  const email = text(value, 254);
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) ? email : refuse(400, 'Enter a valid email address.');
};

/** The name of a time zone. "EST" and "MST" have no summer time, and other abbreviations are unknown to some browsers. */
export const zoneFrom = (value: unknown): string => {
  const timeZone = text(value, 80);
  const isAbbreviation = /^(?!utc|gmt)[a-z]{3}$/i.test(timeZone);
  try {
    new Intl.DateTimeFormat('en-US', { timeZone });
    if (!isAbbreviation) return timeZone;
  } catch {}
  return refuse(400, 'This time zone is not known. Use a name like America/Los_Angeles.');
};

/** Refuses a write that was made against an older version of the record. */
export const checkRevision = (
  sent: unknown,
  held: number | string,
  message = 'This changed since you opened it.',
): void => {
  if (String(sent) !== String(held)) refuse(409, message);
};

/** The key of a record about somebody and something. */
export const keyOf = (account: string | undefined, thing: string): string => `${account}>${thing}`;

/** The records that belong to somebody. */
export const ownedBy = <Kept extends { account?: string | undefined }>(
  store: Map<string, Kept>,
  account: string,
): Kept[] => [...store.values()].filter((kept) => kept.account === account);

/** Answers a request id once; a repeat by the same account gets the first answer again. */
export const once = async <Answer>(
  town: Town,
  account: Account | undefined,
  requestId: unknown,
  work: () => Promise<Answer> | Answer,
): Promise<Answer> => {
  if (typeof requestId !== 'string' || !requestId) return work();
  const key = `${account?.id ?? ''}:${requestId}`;
  const known = town.answered.get(key) as Promise<Answer> | undefined;
  if (known) return known;
  const answer = Promise.resolve().then(work);
  town.answered.set(key, answer);
  // A refused request was not carried out, so its id is free for the next try.
  answer.catch(() => town.answered.delete(key));
  return answer;
};
