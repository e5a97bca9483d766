/** An address's parts by name: the path `event/:show` finds the show in `#/event/rust-carnival`. */
import type { Route } from './room.ts';

type Place<Part extends string> = Part extends ':' | ':?'
  ? unknown
  : Part extends `:${infer Name}?`
    ? { readonly [Key in Name]?: string }
    : Part extends `:${infer Name}`
      ? { readonly [Key in Name]: string }
      : unknown;

/** `work/technical/show/:show/:view?` gives `{ show: string; view?: string }`. */
export type PlacesOf<Path extends string> = Path extends `${infer First}/${infer Rest}`
  ? Place<First> & PlacesOf<Rest>
  : Place<Path>;

interface Reading {
  /** The more, the more closely the path describes the address. */
  score: number;
  places: Record<string, string>;
}

/** Reads an address by a path; nothing when the address is another. */
export const readAddress = (path: string, segments: readonly string[]): Reading | undefined => {
  const reading: Reading = { score: 0, places: {} };
  for (const [index, part] of path.split('/').entries()) {
    if (part === '$') return segments.length === index ? { ...reading, score: reading.score + 1 } : undefined;
    const segment = segments[index];
    const isNamed = part.startsWith(':');
    if (!segment && part.endsWith('?')) continue;
    if (!segment || (!isNamed && part !== segment)) return undefined;
    if (isNamed) reading.places[part.slice(1).replace('?', '')] = segment;
    if (!part.endsWith('?')) reading.score += isNamed ? 2 : 3;
  }
  return reading;
};

/** A route whose page reads the places in its path by name. */
export const route = <Path extends string>(row: Route<Path>): Route => row;
