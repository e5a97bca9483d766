/** For pages that visitors can read too: who the reader is, what they may see, and private replies from members. */
import type { SceneListPage, SceneReply } from '../../../site/records/scene-listing-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { body, type Call, checkRevision, member, once, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isListed, publicFacts } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { upTo } from '../../specialist/media-fields.ts';
import { pageFrom } from '../../staff/paging.ts';
import { isInPublicScene, sceneChoices } from '../scenes.ts';

/** The signed-in reader. Members who were not accepted read as visitors. */
export const readerOf = ({ var: { account } }: Call): Account | undefined =>
  account && isHere(account) ? account : undefined;

export const knowsScene = (reader: Account | undefined, scene: string): boolean =>
  Boolean(reader) || isInPublicScene({ sceneId: scene });

export const scenesFor = (town: Town, reader: Account | undefined) =>
  sceneChoices(town).filter(({ id }) => knowsScene(reader, id));

/** Those of the shows that are listed for this reader, by date. */
export const listedAmong = (town: Town, reader: Account | undefined, ids: readonly string[]): ShowRecord[] =>
  ids
    .flatMap((id) => town.shows.get(id) ?? [])
    .filter((show) => isListed(show) && knowsScene(reader, show.sceneId))
    .map(publicFacts)
    .sort((one, other) => one.date.localeCompare(other.date));

export const filtersOf = (call: Call, status: string): SceneListPage['filters'] => {
  const { q = '', topic = '', purpose = '', scene = '' } = call.req.query();
  return { q: q.trim(), topic, purpose, scene, status };
};

export const listPage = <Row>(call: Call, rows: Row[]) => ({ ...pageFrom(call, rows, 12), total: rows.length });

interface Addressed {
  /** The version that the writer has read. */
  version: string | number;
  /** Creates the case or inquiry for the reply. */
  open(words: string, sent: Partial<SceneReply>): { id: string };
}

/** Accepts a member's reply. Refuses it if the page has changed since they read it. */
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
