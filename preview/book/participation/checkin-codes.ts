/** The short-lived codes by which members are known at a door. A code admits nobody: the door does. */
import { randomInt } from 'node:crypto';
import { Hono } from 'hono';
import { smallHours } from '../../../site/kit/time/scene-clock.ts';
import { endMinute, startMinute } from '../../../site/production/shared/run-of-show-rows.ts';
import type { CheckinCode, CheckinStatus } from '../../../site/records/participation-records.ts';
import { hoursOf } from '../../../site/shows/shared/show-hours.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { isHere } from '../../account/people.ts';
import { hour } from '../../server/clock.ts';
import { body, digest, type Env, member, ownedBy, refuse, secret, text } from '../../server/http.ts';
import { opensShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { instantAt } from '../../shows/show-night.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { qrPicture } from '../qr-picture.ts';
import { entryTonight } from './ledger.ts';

export interface StoredCode {
  account: string;
  /** Without it the code is good at any door. */
  show?: string;
  /** Digests of the QR's text and of the seven digits. */
  marks: string[];
  expires: number;
  used?: { show: string; alreadyCheckedIn: boolean };
}

/** By receipt. */
export const stores = () => ({ checkinCodes: new Map<string, StoredCode>() });

const lifetime = hour / 12;

/** When a show ends: at the listed time, or with its last set if that is later. Null if no end is listed. */
const endOf = (town: Town, show: ShowRecord): number | null => {
  const { end } = hoursOf(show);
  const sets = (town.runsOfShow.get(show.id)?.rows ?? []).flatMap(({ value }) =>
    value.kind === 'set' && value.time
      ? (instantAt(show, value.end ? endMinute(value) : startMinute(value) + 60) ?? [])
      : [],
  );
  return end && Math.max(end, ...sets);
};

/** The door is open on the day of a show, and after midnight until its end, or until four when it names none. */
export const doorHoursOf = (town: Town, show: ShowRecord) => {
  const midnight = instantAt(show, 24 * 60) ?? 0;
  const end = endOf(town, show);
  return { closes: Math.max(midnight, end ?? midnight + smallHours), isLate: (end ?? 0) > midnight };
};

export const isCheckinOpen = (town: Town, show: ShowRecord): boolean =>
  Boolean(show.date && show.published && !show.mergedInto) &&
  !showDisrupted(show) &&
  show.date <= town.clock.day(0, show.timeZone) &&
  town.clock.now() < doorHoursOf(town, show).closes;

const codeMarked = (town: Town, mark: string): StoredCode | undefined =>
  [...town.checkinCodes.values()].findLast(({ marks }) => marks.includes(mark));

/** The code that was scanned or typed, good or not. */
export const codeShown = (town: Town, shown: string): StoredCode | undefined =>
  codeMarked(town, digest(shown.replace(/\s/g, '')));

/** The code that was scanned or typed at the door of a show, if it is good there. Looking does not use it. */
export const codeAtDoor = (town: Town, shown: string, show: string): StoredCode => {
  const code = codeShown(town, shown);
  const account = town.accounts.get(code?.account ?? '');
  if (!code || !account || !isHere(account))
    return refuse(404, 'This check-in code is not known. Ask for a fresh code.');
  if (code.used) refuse(409, 'This check-in code was already used. Ask for a fresh code.');
  if (code.expires <= town.clock.now()) refuse(409, 'This check-in code has expired. Ask for a fresh code.');
  return code.show && code.show !== show ? refuse(409, 'This check-in code is for another show.') : code;
};

const freeDigits = (town: Town): string => {
  const digits = String(randomInt(10_000_000)).padStart(7, '0');
  return codeMarked(town, digest(digits)) ? freeDigits(town) : digits;
};

/** A fresh code ends the member's earlier ones. */
export const issueCode = (town: Town, account: string, show?: string): CheckinCode => {
  const now = town.clock.now();
  for (const [receipt, { expires }] of town.checkinCodes) if (expires < now - hour) town.checkinCodes.delete(receipt);
  for (const earlier of ownedBy(town.checkinCodes, account)) earlier.expires = Math.min(earlier.expires, now);
  const scanned = `kx:checkin:${secret()}`;
  const code = freeDigits(town);
  const receipt = secret();
  const expires = now + lifetime;
  town.checkinCodes.set(receipt, { account, ...(show && { show }), marks: [scanned, code].map(digest), expires });
  return { qrImage: qrPicture(scanned), code, expires, receipt };
};

export const routes = new Hono<Env>()
  .post('/checkin-code', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const id = text((await body(call)).eventId);
    const show = town.shows.get(id);
    if (id && !(show && opensShow(town, account, show))) refuse(404, 'This show is no longer available.');
    if (show && !isCheckinOpen(town, show)) refuse(409, 'Check-in is not open for this show.');
    return call.json(issueCode(town, account.id, show?.id));
  })
  .get('/checkin-status', (call) => {
    const { town } = call.var;
    const { id: account } = member(call);
    const { receipt, eventId = '' } = call.req.query();
    const code = town.checkinCodes.get(receipt ?? '');
    if (receipt !== undefined && code?.account !== account) refuse(404, 'This check-in code is not known.');
    const show = town.shows.get(code ? (code.used?.show ?? '') : eventId);
    if (!show || !(code || entryTonight(town, account, show.id)))
      return call.json({ verified: false } satisfies CheckinStatus);
    const alreadyCheckedIn = code?.used?.alreadyCheckedIn ?? true;
    return call.json({ verified: true, alreadyCheckedIn, title: show.title, eventId: show.id } satisfies CheckinStatus);
  });
