/** The addresses of a sticker book. The pages of the own book are under `~`, which cannot be a username. */
import { decoded } from '../../kit/answers.ts';
import { categories } from './sticker-rules.ts';

/** In menu order, with their titles. */
export const bookSections = { contents: 'Contents', ...categories, spreads: 'Spreads', rewards: 'Rewards' } as const;

export type BookSection = keyof typeof bookSections | 'cover' | 'check-in';

export interface BookRoute {
  owner: boolean;
  section: BookSection;
  /** The id of one spread, or empty. */
  spread: string;
  /** As it is written in the address; empty for the own book. */
  username: string;
}

export const ownContentsPath = '#/book/~/contents';

const isSection = (key: string): key is keyof typeof bookSections => Object.hasOwn(bookSections, key);

export const onBookRoute = (hash: string): boolean => /^#\/(?:wallet$|book(?:$|\/))/.test(hash);

export const bookRoute = (hash: string): BookRoute => {
  const [page, first = '', second = '', third = ''] = hash.replace(/^#\//, '').split('/');
  const at = (section: BookSection, username = ''): BookRoute => ({
    owner: !username,
    section,
    spread: section === 'spreads' ? decoded(third) : '',
    username,
  });
  if (page === 'wallet' || first === 'rewards') return at('rewards');
  if (!first) return at('cover');
  if (isSection(first) && !second) return at(first);
  if (first === '~') return at(isSection(second) || second === 'check-in' ? second : 'contents');
  if (!second || second === 'cover') return at('cover', first);
  return at(isSection(second) && second !== 'rewards' ? second : 'contents', first);
};

export const bookPath = (
  { owner, username }: Pick<BookRoute, 'owner' | 'username'>,
  section: string,
  detail = '',
): string => {
  const base = owner ? '#/book' : `#/book/${username}`;
  if (section === 'cover') return !owner && isSection(username) ? `${base}/cover` : base;
  if (owner && section === 'rewards') return '#/book/rewards';
  return `${base}${owner ? '/~' : ''}/${section}${detail && `/${encodeURIComponent(detail)}`}`;
};

export const ownerBook = (hash: string): boolean => onBookRoute(hash) && bookRoute(hash).owner;

export const ownerContents = (hash: string): boolean => ownerBook(hash) && bookRoute(hash).section === 'contents';
