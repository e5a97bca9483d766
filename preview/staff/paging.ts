/** Lists that are answered a page at a time, and how long their records have waited. */
import { sought } from '../../site/kit/words.ts';
import type { Call } from '../server/http.ts';
import type { Town } from '../server/town.ts';

/** The page that the query asks for; past the end it is the last one. */
export const pageFrom = <Item>(call: Call, all: readonly Item[], length: number) =>
  pageAt(call.req.query('page'), all, length);

export const pageAt = <Item>(number: unknown, all: readonly Item[], length: number) => {
  const asked = Math.trunc(Number(number)) || 1;
  const page = Math.max(1, Math.min(asked, Math.ceil(all.length / length)));
  return { items: all.slice((page - 1) * length, page * length), page, more: all.length > page * length };
};

/** The value of a filter in the query; the first choice, if it is missing or unknown. */
export const chosen = (call: Call, name: string, choices: readonly string[]): string =>
  choices.find((choice) => choice === call.req.query(name)) ?? choices[0] ?? '';

/** Whether each word of a search is found in one of the texts. */
export const matches = (search: string, ...texts: (string | undefined)[]): boolean => {
  const all = sought(texts.join(' '));
  return sought(search)
    .split(' ')
    .every((word) => all.includes(word));
};

export const ageOf = (town: Town, at: string): number | null =>
  at ? Math.max(0, Math.floor((town.clock.now() - Date.parse(at)) / 1000)) : null;

export const oldestFirst = (a: { received: string }, b: { received: string }): number =>
  a.received.localeCompare(b.received);

/** The id and name of a person whose account still exists. */
export const namedPerson = (town: Town, id: string | undefined): { id: string; name: string } | undefined => {
  const account = town.accounts.get(id ?? '');
  return account && { id: account.id, name: town.profiles.get(account.id)?.display_name || account.username };
};
