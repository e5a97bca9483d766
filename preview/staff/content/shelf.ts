/**
 * What the Content Desk needs to know of each kind of public record. The records themselves stay in their own stores.
 */
import type { ContentEntry, ContentKind, RuleImpact } from '../../../site/records/content-records.ts';
import type { ResourceFacts } from '../../../site/records/story-records.ts';
import type { Account } from '../../account/people.ts';
import { textIn } from '../../pages/drafted-page.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

/** A record as its store holds it. */
export interface Live<Fields> {
  entry: Partial<Fields>;
  published: boolean;
  /** Where it came from, when not from this desk. */
  provider?: string | undefined;
}

export interface Publishing<Fields> {
  id: string;
  entry: Fields;
  /** The present fields; blank for a new record. */
  before: Fields;
  actor: Account;
  creditConsent: boolean;
}

export interface Shelf<Fields> {
  kind: ContentKind;
  noun: string;
  /** A new record. Sent fields are read in the shape of its values. */
  blank: Fields;
  /** Fields that only the desk keeps, as the store has no place for them. */
  own?: (keyof Fields)[];
  /** The fields that make up its rule; once published, they change only as a new version. */
  rule?: (keyof Fields)[];
  ids(town: Town): Iterable<string>;
  live(town: Town, id: string): Live<Fields> | undefined;
  /** The scene that the record is published in, where the choice in the editor does not settle that alone. */
  sceneOf?(town: Town, entry: Fields): string;
  /** The date and summary of the record's row in the list. */
  row(town: Town, entry: Fields, id: string): { date?: string | undefined; summary: string };
  links(town: Town, id: string, published: boolean, actor: Account): ContentEntry['links'];
  /** The address of the record's own editor, where the desk's is not used. */
  editorOf?(id: string, entry: Fields): string | undefined;
  impact?(town: Town, id: string): RuleImpact;
  /**
   * `publish` and `archive` change nothing yet: they refuse, or return what will happen and the function that does it.
   */
  publish(town: Town, publishing: Publishing<Fields>): Deed;
  archive(town: Town, id: string, actor: Account): Deed;
}

export type Deed = [effect: string, run: () => unknown];

/** Reads sent fields in the shape of `blank`, whose values stand in for those that are missing or of another type. */
export const shaped = <Shape>(blank: Shape, sent: unknown): Shape => {
  if (Array.isArray(blank)) return (Array.isArray(sent) ? sent.slice(0, 500) : blank) as Shape;
  if (typeof blank !== 'object') {
    if (typeof sent !== typeof blank) return blank;
    if (typeof sent !== 'string') return sent as Shape;
    return (sent.length > 15_000 ? refuse(400, 'Keep every text to 15000 characters.') : sent.trim()) as Shape;
  }
  const given = Object(sent) as Record<string, unknown>;
  return Object.fromEntries(
    Object.entries(blank as object).map(([field, value]) => [field, (items[field] ?? shaped)(value, given[field])]),
  ) as Shape;
};

const listOf =
  (item: unknown) =>
  (_: unknown, sent: unknown): unknown[] =>
    shaped<unknown[]>([], sent).map((one) => shaped(item, one));

const ids = (_: unknown, sent: unknown): unknown[] => [...new Set(listOf('')(_, sent))].filter(Boolean);

export const blankResource: ResourceFacts = {
  topic: '',
  ownerCredit: '',
  reviewedAt: '',
  reviewBy: '',
  sources: [],
  artistIds: [],
  venueIds: [],
};

/** Readers for fields whose items a blank record does not show. */
const items: Record<string, (blank: unknown, sent: unknown) => unknown> = {
  artistIds: ids,
  genres: ids,
  eventIds: ids,
  sceneEntries: ids,
  achievementIds: ids,
  roles: ids,
  venueIds: ids,
  images: listOf({ id: '' }),
  links: listOf({ label: '', url: '' }),
  sources: listOf({ label: '', url: '' }),
  // Only scene resources have a `resource` and a `resourceOwnerId`.
  resource: (_, sent) => (sent ? shaped(blankResource, sent) : undefined),
  resourceOwnerId: (_, sent) => (sent === undefined ? undefined : shaped('', sent)),
  imageAlts: (_, sent) =>
    Object.fromEntries(
      Object.entries(Object(sent))
        .map(([photo, alt]) => [photo, shaped('', alt)])
        .filter(([, alt]) => alt)
        .sort(),
    ),
};

export const requiredText = (value: string, label: string, longest: number): string =>
  textIn(value, label, longest) || refuse(400, `${label}: this is required to publish.`);

export const counted = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`;
