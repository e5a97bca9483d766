/** The request bodies of the booking workspace's forms. */

import { labelledLinks } from '../../kit/forms/typed-lists.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';
import type { AdvancePacket, BookingWindow } from '../../records/booking-records.ts';

/**
 * Any other prefix has no group, so a name such as `locality.a` stays whole as a key of the body.
 */
const groups = new Map(Object.entries({ term: 'terms', answer: 'answers', advance: 'advance' }));
const boxes = ['confirm', 'withdraw', 'includeWifi', 'conflictChecked'];

/**
 * One unsuitable address refuses the whole list, with the same message that `labelledLinks` is
 * given for a badly formed line.
 */
const resourcesFrom = (lines: string): AdvancePacket['resources'] => {
  const refusal = 'Use label | HTTPS URL for each resource.';
  const links = labelledLinks(lines, refusal);
  if (!links.every(({ url }) => httpsAddress(url))) throw new Error(refusal);
  return links;
};

export const bookingBody = (form: HTMLFormElement, data: FormData): Record<string, unknown> => {
  const body: Record<string, unknown> = {};
  for (const [name, value] of data) {
    // `advance.wifi` splits into `advance` and `wifi` and ends up as `body.advance.wifi`. A name
    // without a dot leaves both parts empty and is copied as it is.
    const [, prefix = '', key = ''] = /^(\w+)\.(.+)$/.exec(name) ?? [];
    const group = groups.get(prefix);
    if (group) body[group] = { ...Object(body[group]), [key]: value };
    else body[name] = value;
  }
  // An unticked box is absent from `FormData`, so presence becomes true or false here. This must
  // follow the loop, which has stored a ticked box's text value.
  for (const name of boxes) body[name] = data.has(name);
  if (body.expiresAt) body.expiresAt = instantOf(data, 'expiresAt');
  // The loop keeps just the last of several equal names, so the full list is read again. The form
  // is asked, not the data, because with nothing ticked the data has no entry and an empty list
  // must still be sent.
  if (form.elements.namedItem('requestedFields')) body.requestedFields = data.getAll('requestedFields');
  if (data.has('resources')) body.resources = resourcesFrom(String(body.resources));
  return body;
};

/** The third window is only sent if something is filled in. */
export const windowsFrom = (data: FormData): BookingWindow[] =>
  [0, 1, 2]
    .map((at) => {
      const read = (name: string) => String(data.get(`${name}${at}`) ?? '');
      return { date: read('day'), venueId: read('venue'), start: read('start'), end: read('end') };
    })
    .filter((window, at) => at < 2 || Object.values(window).some(Boolean));

/** The order on the page, with the pressed entry and its neighbour swapped. */
export const lineupFrom = (data: FormData) => {
  const ids = data.getAll('ids').map(String);
  const moved = String(data.get('earlier') ?? data.get('later') ?? '');
  const from = ids.indexOf(moved);
  const to = from + (data.has('earlier') ? -1 : 1);
  // For a, b, c with "later" on b, `from` is 1 and `to` is 2: b is taken out first, then put in at
  // 2, giving a, c, b. At either end `ids[to]` is undefined and nothing moves. Without the check
  // on `from`, a plain save (-1) would bring the last entry to the front.
  if (from >= 0 && ids[to]) ids.splice(to, 0, ...ids.splice(from, 1));
  return {
    action: 'reorder',
    projectRevision: Number(data.get('projectRevision')),
    slot: 'primary',
    ids,
    localities: Object.fromEntries(ids.map((id) => [id, data.get(`locality.${id}`)])),
  };
};
