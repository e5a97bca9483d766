/** Shared pages of all kinds: finding them, showing who they are, and creating new ones. */

import { httpsAddress } from '../../../site/kit/outside-link.ts';
import { keysOf, newPartnerTypes, pageKinds } from '../../../site/pages/shared/page-vocabulary.ts';
import type { PageKind, ProposedPage, SharedPage } from '../../../site/records/page-team-records.ts';
import { cityOf } from '../../cities/scenes.ts';
import { sceneOfBand } from '../../posts/listed.ts';
import { homeScene } from '../../sample/places.ts';
import { slug } from '../../sample/roster.ts';
import { digest, oneOf, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isArchived, pageCard, sharedPage } from '../teams.ts';
import { survivorOf } from './merged-teams.ts';

export const kindFrom = (sent: unknown): PageKind => oneOf(keysOf(pageKinds), sent, 'Choose a type of page.');

/** The key of a page that is there, as in `artist:<id>`; otherwise a refusal. */
export const pageFrom = (town: Town, { kind = '', id = '' }: { kind?: string; id?: string }): string => {
  const present = survivorOf(town, kind, id);
  return sharedPage(town, kind, present) ? `${kind}:${present}` : refuse(404, 'This page is not available.');
};

/** The keys of the pages of one kind that are in active use. */
export const activePages = (town: Town, kind: PageKind): string[] => {
  const own = { artist: town.bands, venue: town.venues, promoter: town.organizers, partner: town.partnerPages };
  const keys =
    kind in own
      ? [...own[kind as keyof typeof own].keys()].map((id) => `${kind}:${id}`)
      : [...town.brandPages.keys()].filter((page) => page.startsWith(`${kind}:`));
  return keys.filter((page) => !isArchived(town, page));
};

const recordOf = (town: Town, page: string) => sharedPage(town, ...(page.split(':') as [string, string]));

export const nameOf = (town: Town, page: string): string => recordOf(town, page)?.name ?? 'Shared page';

export const sceneOfPage = (town: Town, page: string): string =>
  page.startsWith('artist:')
    ? sceneOfBand(town, page.slice('artist:'.length))
    : recordOf(town, page)?.sceneId || homeScene;

export const identityOf = (town: Town, page: string): SharedPage => {
  const { photoUrl, ...card } = pageCard(town, page) ?? refuse(404, 'This page is not available.');
  return {
    ...card,
    scene: cityOf(town, sceneOfPage(town, page)),
    status: isArchived(town, page) ? 'archived' : 'active',
    links: recordOf(town, page)?.links ?? [],
    ...(photoUrl && { image: photoUrl }),
  };
};

/** Changes with the page's name, links or status, whichever editor changed them. */
export const identityRevision = ({ name, links, status }: SharedPage): number =>
  Number.parseInt(digest([name, links, status]).slice(0, 8), 16);

/** Publishes a proposed page, and gives its key. */
export const createPage = (town: Town, kind: PageKind, proposed: ProposedPage): string => {
  const { name, bio, genres, links, hometown } = proposed;
  const sceneId = proposed.sceneId || homeScene;
  const stem = slug(name) || 'page';
  let id = stem;
  for (let turn = 2; sharedPage(town, kind, id); turn++) id = `${stem}-${turn}`;
  const base = { id, name, sceneId, bio, links };
  if (kind === 'artist') {
    const local = hometown ? hometown === 'MV' : sceneId === homeScene;
    // The chosen scene is more precise than a state, so it decides the hometown.
    const isOnTour = hometown && !local && sceneId === homeScene;
    town.bands.set(id, { ...base, genres, local, hometown: isOnTour ? hometown : cityOf(town, sceneId) });
  } else if (kind === 'venue') {
    const location = { neighborhood: '', municipality: cityOf(town, sceneId) };
    const unknown = { aliases: [], address: '', addressPrivate: false, guide: {} };
    town.venues.set(id, { ...base, ...unknown, location });
  } else if (kind === 'promoter') town.organizers.set(id, { ...base, genres });
  else if (kind === 'partner')
    town.partnerPages.set(id, {
      ...base,
      partnerType: keysOf(newPartnerTypes).find((type) => type === proposed.partnerType) ?? '',
    });
  else town.brandPages.set(`${kind}:${id}`, { ...base, revision: 1 });
  return `${kind}:${id}`;
};

/** The public links of a page, or a refusal. */
export const publicLinksFrom = (sent: unknown): string[] => {
  const links = texts(sent).map((link) => text(link, 2048));
  const wrong = links.find((link) => !httpsAddress(link));
  if (wrong !== undefined) refuse(400, `Links begin with https://, unlike “${wrong}”.`);
  return links.length > 10 ? refuse(400, 'Give up to ten links.') : links;
};
