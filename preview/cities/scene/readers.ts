/** Pages that visitors read too: who is asking, what they may be told of, and the private replies of members. */
import type { SceneListPage, SceneReply } from '../../../site/records/scene-listing-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { body, type Call, checkRevision, member, once, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isListed, told } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { upTo } from '../../specialist/media-fields.ts';
import { pageFrom } from '../../staff/paging.ts';
import { isInPublicScene, sceneChoices } from '../scenes.ts';

/** Whoever has not been let in reads as a visitor. */
export const readerOf = ({ var: { account } }: Call): Account | undefined =>
  account && isHere(account) ? account : undefined;

export const knowsScene = (reader: Account | undefined, scene: string): boolean =>
  Boolean(reader) || isInPublicScene({ sceneId: scene });

export const scenesFor = (town: Town, reader: Account | undefined) =>
  sceneChoices(town).filter(({ id }) => knowsScene(reader, id));

/** Of these shows, those that the reader finds listed, by their dates. */
export const listedAmong = (town: Town, reader: Account | undefined, ids: readonly string[]): ShowRecord[] =>
  ids
    .flatMap((id) => town.shows.get(id) ?? [])
    .filter((show) => isListed(show) && knowsScene(reader, show.sceneId))
    .map(told)
    .sort((one, other) => one.date.localeCompare(other.date));

export const filtersOf = (call: Call, status: string): SceneListPage['filters'] => {
  const { q = '', topic = '', purpose = '', scene = '' } = call.req.query();
  return { q: q.trim(), topic, purpose, scene, status };
};

export const listPage = <Row>(call: Call, rows: Row[]) => ({ ...pageFrom(call, rows, 12), total: rows.length });

interface Addressed {
  /** As the writer read it. */
  version: string | number;
  /** Opens the case or the inquiry. */
  open(words: string, sent: Partial<SceneReply>): { id: string };
}

/** Takes a member's reply once, to the record as they read it. */
export const replyTo = (addressed: (town: Town, writer: Account, id: string) => Addressed) => async (call: Call) => {
  const { town } = call.var;
  const writer = member(call);
  const sent = await body<SceneReply>(call);
  const id = await once(town, writer, sent.requestId, () => {
    const { version, open } = addressed(town, writer, call.req.param('id') ?? '');
    const words = upTo(2000)(sent.body ?? sent.message) || refuse(400, 'Write your message first.');
    checkRevision(sent.version, version, 'This page changed since u opened it.');
    return open(words, sent).id;
  });
  return call.json({ id });
};
