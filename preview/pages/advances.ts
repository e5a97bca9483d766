/** Production's requests to the bands of a show, and which bands were confirmed to have played. */
import { requestedSections, sectionName } from '../../site/booking/shared/packet-words.ts';
import { path } from '../../site/kit/answers.ts';
import type { AdvanceRequest, AskedItem } from '../../site/records/band-records.ts';
import type { Account } from '../account/people.ts';
import { type Acting, holdersOf, tellPeople } from '../operations/desk-news.ts';
import { checkStillOn } from '../operations/show-facts.ts';
import { producersOf } from '../production/productions.ts';
import { changeRow, read, type Sent, saveRow } from '../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text, texts } from '../server/http.ts';
import { runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { teamOf } from './teams.ts';

export interface StoredAdvance extends AdvanceRequest {
  show: string;
  /** The account that asked, and is told of the answer for as long as it runs the show. */
  askedBy: string;
  /** Saved but not submitted answers. Only the band can see them. */
  unsent?: AdvanceRequest['answers'];
}

export const stores = () => ({
  advances: new Map<string, StoredAdvance>(),
  /** By show. The bands that have played, which may differ from the show's bill. */
  performances: new Map<string, { artistIds: string[]; revision: number }>(),
});

/** The address of a show's advance for the band's team. */
export const advanceHref = (band: string, show: string): string => path`#/work/booking/artist/${band}/show/${show}`;

export const teamIds = (town: Town, band: string): string[] =>
  teamOf(town, `artist:${band}`).map(({ account }) => account);

export const requestOf = ({ show, askedBy, unsent, ...request }: StoredAdvance): AdvanceRequest => request;

export const advanceAt = (town: Town, id: unknown): StoredAdvance =>
  town.advances.get(String(id)) ?? refuse(404, 'This request was withdrawn.');

export const performersOf = (town: Town, show: string): string[] => town.performances.get(show)?.artistIds ?? [];

/** Whether the band has to act: it has not answered yet, or production asked for changes. */
export const waitsForBand = ({ status }: AdvanceRequest): boolean =>
  status === 'draft' || status === 'changes_requested';

const mostPressing = (one: AdvanceRequest, other: AdvanceRequest): number =>
  (one.due ?? '9').localeCompare(other.due ?? '9');

/** What is asked of a band for these shows, the most pressing first. */
export const requestsTo = (town: Town, band: string, shows: readonly string[]): AdvanceRequest[] =>
  [...town.advances.values()]
    .filter(({ artistId, show, direction }) => artistId === band && shows.includes(show) && !direction)
    .sort(mostPressing)
    .map((request) => ({ ...requestOf(request), ...(request.unsent && { answers: request.unsent }) }));

/** The same requests without sections, for pages on which a band writes a single answer. */
export const itemsFor = (town: Town, band: string, shows: readonly string[]): AskedItem[] =>
  requestsTo(town, band, shows).map(({ artistId, direction, requestedFields, answers, ...item }) => item);

const checkRequest = (request: StoredAdvance, sent: Sent): void =>
  checkRevision(sent.revision, request.revision, 'This request changed since you opened it.');

const tellBand = (acting: Acting, { id, artistId, show }: StoredAdvance, news: string, note: string): void =>
  tellPeople(acting, teamIds(acting.town, artistId), news, advanceHref(artistId, show) + path`?request=${id}`, {
    note,
  });

const tellProduction = (
  acting: Acting,
  people: string[],
  { id, artistId, show }: StoredAdvance,
  news: string,
  note: string,
) =>
  tellPeople(
    acting,
    people,
    `${acting.town.bands.get(artistId)?.name} ${news}`,
    path`#/work/booking/${show}/advance/${artistId}?request=${id}`,
    { note },
  );

/* The changes, for all screens. The caller must check the rights, and that the band is confirmed. */

export const askBand = (acting: Acting, artistId: string, sent: Sent): StoredAdvance => {
  const { town, account, show } = acting;
  const title = text(sent.title, 140) || refuse(400, 'Name the requested item.');
  const instructions = read.passage(sent.instructions) || refuse(400, 'Say what is needed.');
  const due = read.day(sent.due);
  if (due && due < town.clock.day()) refuse(400, 'This due date has passed. Choose an upcoming one.');
  const requestedFields = requestedSections.filter((key) => texts(sent.requestedFields).includes(key));
  const request = saveRow(town.advances, show.id, undefined, {
    artistId,
    title,
    instructions,
    status: 'draft',
    response: '',
    askedBy: account.id,
    ...(due && { due }),
    ...(requestedFields.length > 0 && { requestedFields }),
  });
  tellBand(acting, request, `production asks for “${title}”`, instructions);
  return request;
};

export const askProduction = (acting: Acting, artistId: string, sent: Sent): StoredAdvance => {
  const { town, account, show } = acting;
  const instructions = read.passage(sent.note) || refuse(400, 'Say what is missing.');
  const request = saveRow(town.advances, show.id, undefined, {
    artistId,
    instructions,
    title: 'Question for production',
    direction: 'artist_question',
    status: 'submitted',
    response: '',
    askedBy: account.id,
  });
  const producers = producersOf(town, show.id);
  // Nobody runs this show yet, so the administrators get the question.
  const asked = producers.length ? producers : holdersOf(town, 'admin');
  tellProduction(acting, asked, request, 'asks for missing information', instructions);
  return request;
};

/**
 * Saves a band's answer. Answers to sections are also combined into one response, as some screens only show that. A
 * response written as a whole replaces them.
 */
export const answerAdvance = (town: Town, account: Account, id: string, sent: Sent): AdvanceRequest => {
  const request = advanceAt(town, id);
  const { askedBy, title, requestedFields = [] } = request;
  const show = town.shows.get(request.show) ?? refuse(404, 'This show is no longer available.');
  checkStillOn(town, show.id);
  if (request.status === 'accepted') refuse(409, 'Production has accepted this item already.');
  checkRequest(request, sent);
  if (request.direction) refuse(400, 'This question is for production to answer.');
  const asked = sent.response === undefined ? requestedFields : [];
  const sections = asked.map((key) => [key, read.passage(Object(sent.answers)[key])] as const);
  const answers = Object.fromEntries(sections);
  if (sections.length && sent.status === 'draft')
    return requestOf(changeRow(request, { status: 'draft', unsent: answers }));
  const blank = sections.flatMap(([key, words]) => (words ? [] : sectionName(key)));
  if (blank.length) refuse(400, `Fill in ${blank.join(', ')}, or save this as a draft.`);
  const response =
    sections.map(([key, words]) => `${sectionName(key)}: ${words}`).join('\n') ||
    read.passage(sent.response) ||
    refuse(400, 'Write your response.');
  changeRow(request, { status: 'submitted', response, answers, unsent: undefined });
  const told = runsShow(town, town.accounts.get(askedBy), show.id) ? [askedBy] : producersOf(town, show.id);
  tellProduction({ town, account, show }, told, request, `answered “${title}”.`, response);
  return requestOf(request);
};

/** Saves production's decision. Its reply is stored separately, so that the band's response stays. */
export const reviewAdvance = (acting: Acting, request: StoredAdvance, sent: Sent): AdvanceRequest => {
  checkRequest(request, sent);
  const status = oneOf(['accepted', 'changes_requested'] as const, sent.status, 'Choose a decision.');
  const reply = read.passage(sent.response);
  if (!reply && request.direction) refuse(400, 'Write your answer to the artist’s question.');
  if (!reply && status === 'changes_requested') refuse(400, 'Say what needs correcting.');
  changeRow(request, request.direction ? { status, response: reply } : { status, reply });
  const verdict = status === 'accepted' ? 'was accepted' : 'needs a correction';
  tellBand(
    acting,
    request,
    request.direction ? 'production answered your question' : `“${request.title}” ${verdict}`,
    reply,
  );
  return requestOf(request);
};
