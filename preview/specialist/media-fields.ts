/** Reads the forms of the photo and video desks. */
import type { DatedShow } from '../../site/records/photography-records.ts';
import type { Account } from '../account/people.ts';
import { personOf } from '../crew/crew-members.ts';
import { assignableFrom } from '../operations/partners.ts';
import { read, type Sent } from '../server/desk-records.ts';
import { body, type Call, member, once, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';

/** Text of at most `longest` characters; a line break counts as one. With a `refusal` it is required. */
export const upTo =
  (longest: number, refusal?: string) =>
  (sent: unknown): string => {
    const words = text(typeof sent === 'string' && sent.replaceAll('\r\n', '\n'), longest);
    return !words && refusal ? refuse(400, refusal) : words;
  };

export const neededTime = read.needed(read.time, 'Enter a time like 7:00 PM.');

export const someone = (town: Town) => (sent: unknown) => assignableFrom(town, text(sent)).id;

export const nameOf = (town: Town, id: string | undefined): { name: string } | null => {
  const person = personOf(town, id);
  return person ? { name: person.name } : null;
};

export const dated = ({ id, title, date }: DatedShow): DatedShow => ({ id, title, date });

/** A write that is carried out once for its request id. `id` is the record that the path names. */
export const writing =
  (write: (town: Town, account: Account, sent: Sent, id: string) => unknown) => async (call: Call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const work = () => write(town, account, sent, call.req.param('id') ?? '');
    return call.json((await once(town, account, sent.requestId, work)) ?? { ok: true });
  };
