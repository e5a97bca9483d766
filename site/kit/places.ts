/** Reads the parts of an address by name: the path `event/:show` finds the show in `#/event/rust-carnival`. */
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

interface Reading<Path extends string> {
  /** Higher when the path describes the address more closely; the highest score wins. */
  score: number;
  places: PlacesOf<Path>;
}

/** Reads an address by a path. The answer is `undefined` when the path does not fit. */
export const readAddress = <Path extends string>(
  path: Path,
  segments: readonly string[],
): Reading<Path> | undefined => {
  const places: Record<string, string> = {};
  let score = 0;
  for (const [index, part] of path.split('/').entries()) {
    if (part === '$') {
      if (segments.length !== index) return undefined;
      score += 1;
      break;
    }
    const segment = segments[index];
    const isNamed = part.startsWith(':');
    if (!segment && part.endsWith('?')) continue;
    if (!segment || (!isNamed && part !== segment)) return undefined;
    if (isNamed) places[part.slice(1).replace('?', '')] = segment;
    if (!part.endsWith('?')) score += isNamed ? 2 : 3;
  }
  return { score, places: places as PlacesOf<Path> };
};

/** Declares a route whose page reads the parts of its address by name. */
export const route = <Path extends string>(row: Route<Path>): Route => row;
