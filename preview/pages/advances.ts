/** What production asks of the bands of a show, and which of them were confirmed to have played it. */
import { Hono } from 'hono';
import type { AdvanceRequest } from '../../site/records/band-records.ts';
import type { Account } from '../account/people.ts';
import { tell } from '../posts/notices.ts';
import { body, checkRevision, type Env, member, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { bandRights } from './band-team.ts';

export interface StoredAdvance extends AdvanceRequest {
  show: string;
  /** The account that asked, and is told of the answer. */
  askedBy: string;
}

export const stores = () => ({
  advances: new Map<string, StoredAdvance>(),
  /** By show. Being on its bill does not make a band one of these. */
  performances: new Map<string, { artistIds: string[]; revision: number }>(),
});

const requestOf = ({ show, askedBy, ...request }: StoredAdvance): AdvanceRequest => request;

const advanceAt = (town: Town, id: string): StoredAdvance =>
  town.advances.get(id) ?? refuse(404, 'This request was withdrawn.');

export const performersOf = (town: Town, show: string): string[] => town.performances.get(show)?.artistIds ?? [];

/** What is asked of a band for these shows, the most pressing first. */
export const requestsTo = (town: Town, band: string, shows: readonly string[]): AdvanceRequest[] =>
  [...town.advances.values()]
    .filter(({ artistId, show }) => artistId === band && shows.includes(show))
    .sort((one, other) => (one.due ?? '9').localeCompare(other.due ?? '9'))
    .map(requestOf);

/** The band's answer, from whichever screen. The caller has checked the right. */
export const answerAdvance = (
  town: Town,
  account: Account,
  id: string,
  sent: Record<string, unknown>,
): AdvanceRequest => {
  const request = advanceAt(town, id);
  const { artistId, askedBy, show, title } = request;
  checkRevision(sent.revision, request.revision, 'This request changed since you opened it.');
  const response = text(sent.response, 1500) || refuse(400, 'Write your response.');
  Object.assign(request, { status: 'submitted', response, revision: request.revision + 1 });
  const news = `${town.bands.get(artistId)?.name} answered “${title}”.`;
  tell(town, {
    account: askedBy,
    actor: account.id,
    kind: 'work',
    show,
    text: news,
    note: response,
    href: `#/event/${show}`,
  });
  return requestOf(request);
};

export const routes = new Hono<Env>().post('/artist-advances/request/:id', async (call) => {
  const { town } = call.var;
  const account = member(call);
  const sent = await body(call);
  const { id, artistId } = advanceAt(town, call.req.param('id'));
  if (!bandRights(town, account, artistId).workspace) refuse(403, 'Only the band can answer this request.');
  if (sent.status !== 'submitted') refuse(403, 'Only show production reviews a response.');
  return call.json(answerAdvance(town, account, id, sent) satisfies AdvanceRequest);
});
