/** Genres that go by several names. Search treats them as one; what artists call themselves stays as it is. */
import type { GenreRule } from '../../../site/records/merge-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import { checkRevision, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

export const stores = () => ({ genreAliases: { rules: [] as GenreRule[], revision: 0 } });

const namesOf = ({ label, aliases }: GenreRule): string[] => [label, ...aliases];

const isNamed = (rule: GenreRule, genre: string): boolean => namesOf(rule).some((name) => fold(name) === fold(genre));

/** Genres with every other name that they go by. */
export const withAliases = (town: Town, genres: readonly string[] = []): string[] => [
  ...new Set([
    ...genres,
    ...town.genreAliases.rules.filter((rule) => genres.some((genre) => isNamed(rule, genre))).flatMap(namesOf),
  ]),
];

/** Saves the aliases of a genre; without any, its rule is removed. Returns the genre's name. */
export const saveGenreRule = (town: Town, sent: { label?: unknown; aliases?: unknown; revision?: unknown }): string => {
  const { rules, revision } = town.genreAliases;
  checkRevision(sent.revision, revision, 'The genre aliases changed since you opened them.');
  const label = text(sent.label, 80) || refuse(400, 'Enter the canonical genre.');
  const typed = texts(sent.aliases).map((alias) => text(alias, 80));
  const aliases = [...new Set(typed)].filter((alias) => alias && fold(alias) !== fold(label));
  const others = rules.filter((rule) => fold(rule.label) !== fold(label));
  if (!aliases.length && others.length === rules.length) refuse(400, 'Enter at least one alias.');
  for (const name of [label, ...aliases]) {
    const taken = others.find((rule) => isNamed(rule, name));
    if (taken) refuse(400, `“${name}” already belongs to ${taken.label}.`);
  }
  town.genreAliases = { rules: aliases.length ? [...others, { label, aliases }] : others, revision: revision + 1 };
  return label;
};
