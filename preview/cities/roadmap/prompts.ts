/**
 * Community prompts. Only its writer and the host read a response, unless the writer agrees and the host selects it.
 */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type {
  CommunityPrompt,
  PromptHosts,
  PromptList,
  PromptResponse,
  PromptView,
} from '../../../site/records/roadmap-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { checkRow, type Sent } from '../../server/desk-records.ts';
import { type Env, keyOf, member, refuse, text } from '../../server/http.ts';
import { holds, isCrew, mayPost } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { upTo, writing } from '../../specialist/media-fields.ts';
import { namedPerson } from '../../staff/paging.ts';
import { readerOf } from '../scene/readers.ts';

interface Prompt extends Omit<CommunityPrompt, 'host'>, Pick<PromptView, 'revision'> {
  hostId: string;
  /**
   * Each selection names a response and its revision, so an edited text never slips into the recap
   * under an old choice.
   */
  selections: NonNullable<PromptView['selections']>;
}

/**
 * The account and prompt serve the server's lookups, and viewOf strips them before a response is
 * sent.
 */
type Response = PromptResponse & { account: string; prompt: string };

export const stores = () => ({
  prompts: new Map<string, Prompt>(),
  /** By account and prompt. */
  promptResponses: new Map<string, Response>(),
});

/**
 * The passing of time closes a prompt without a write, so the stored state may still be 'open'.
 * Times are compared as text, so closesAt has to keep the format of the clock's stamp. The closing
 * moment itself counts as closed.
 */
const stateOf = (town: Town, { state, closesAt }: Prompt): Prompt['state'] =>
  state === 'open' && closesAt <= town.clock.stamp() ? 'closed' : state;

const shown = (town: Town, prompt: Prompt): CommunityPrompt => {
  const { id, title, question, closesAt, hostId } = prompt;
  const isHidden = town.profiles.get(hostId)?.privacy === 'ghost';
  // A host who has gone ghost since, or no longer has a name to show, is replaced by this general
  // one.
  const host = (!isHidden && namedPerson(town, hostId)?.name) || 'K.X';
  return { id, title, question, closesAt, host, state: stateOf(town, prompt) };
};

const hostsIn = (town: Town): PromptHosts['hosts'] =>
  [...town.accounts.values()]
    .filter((account) => isHere(account) && isCrew(town, account) && town.profiles.get(account.id)?.privacy !== 'ghost')
    .flatMap(({ id }) => namedPerson(town, id) ?? [])
    .sort((one, other) => one.name.localeCompare(other.name));

const checkCreates = (account: Account): void => {
  if (!holds(account, 'content')) refuse(403, 'Community prompts are opened by content editors.');
};

const openPrompt = (town: Town, id: string): Prompt =>
  town.prompts.get(id) ?? refuse(404, 'This prompt is not available.');

const responsesTo = (town: Town, { id }: Prompt): Response[] =>
  [...town.promptResponses.values()].filter(({ prompt }) => prompt === id);

/** The selected responses. One drops out if its writer edits it or withdraws the consent. */
const selected = (town: Town, prompt: Prompt, selections = prompt.selections): Response[] =>
  responsesTo(town, prompt).filter(({ id, revision, consent, answer, account }) => {
    // A response also drops out when its writer's account is gone or may no longer post.
    const writer = town.accounts.get(account);
    // A choice made at revision 1 stops matching once the writer saves revision 2. The selections
    // can come straight from a request, hence the "?." for a null entry.
    const isChosen = selections.some((one) => one?.id === id && one.revision === revision);
    return isChosen && consent && answer && writer && mayPost(writer);
  });

/**
 * One view serves visitors, writers and the host. The recap carries just the credit and the
 * answer. The host gets all responses, including withdrawn ones with an empty answer, but no
 * account ids, and a credit only where the writer agreed.
 */
const viewOf = (town: Town, reader: Account | undefined, prompt: Prompt): PromptView => {
  const host = prompt.hostId === reader?.id;
  const recap = selected(town, prompt).map(({ credit, answer }) => ({ credit, answer }));
  const own = town.promptResponses.get(keyOf(reader?.id, prompt.id));
  const plain = ({ account, prompt, ...response }: Response): PromptResponse => response;
  return {
    prompt: shown(town, prompt),
    host,
    revision: prompt.revision,
    ...(own && { own: plain(own) }),
    canRespond: Boolean(reader && mayPost(reader)) && stateOf(town, prompt) === 'open',
    ...(recap.length > 0 && { recap }),
    ...(host && {
      responses: responsesTo(town, prompt).map((one) => plain({ ...one, credit: one.consent ? one.credit : '' })),
      selections: prompt.selections,
    }),
  };
};

/* ---- Writes ---- */

const news = (town: Town, actor: Account, account: string, { id, title }: Prompt, words: string) =>
  tell(town, {
    account,
    actor: actor.id,
    kind: 'notification',
    text: `${words}: ${title}`,
    href: path`#/prompts/${id}`,
  });

export const createPrompt = (town: Town, account: Account, sent: Sent, id: string = crypto.randomUUID()) => {
  checkCreates(account);
  const title = upTo(110, 'Give the prompt a title.')(sent.title);
  const question = upTo(1200, 'Write the question.')(sent.question);
  // Taking the host from the offered list refuses ids outside the crew and ghost profiles.
  const host = hostsIn(town).find((one) => one.id === sent.hostId) ?? refuse(400, 'Choose a host.');
  const closes = new Date(text(sent.closesAt));
  // An unreadable date gives NaN, for which the comparison is false, so the negated form refuses
  // it too. The upper bound keeps the year at four digits, and with it the order of closesAt as
  // text.
  if (!(closes.getTime() > town.clock.now() && closes.getUTCFullYear() < 3000))
    refuse(400, 'Choose a closing time in the future.');
  const prompt: Prompt = {
    id,
    title,
    question,
    hostId: host.id,
    closesAt: closes.toISOString(),
    state: 'open',
    selections: [],
    revision: 1,
  };
  town.prompts.set(id, prompt);
  news(town, account, host.id, prompt, 'U host a Community prompt');
  return { id };
};

type Step = (town: Town, account: Account, prompt: Prompt, sent: Sent) => void;

/**
 * Each account has one row per prompt. The first answer gets a new id and revision 1; later ones
 * keep the id and raise the revision, which takes the response out of any recap that chose the
 * earlier text.
 */
const keepResponse = (
  town: Town,
  { id: account }: Account,
  { id: prompt }: Prompt,
  sent: Sent,
  said: Pick<Response, 'answer' | 'consent' | 'credit'>,
) => {
  const held = town.promptResponses.get(keyOf(account, prompt));
  checkRow(held, sent);
  const { id = crypto.randomUUID(), revision = 0 } = held ?? {};
  town.promptResponses.set(keyOf(account, prompt), { id, account, prompt, ...said, revision: revision + 1 });
};

/**
 * Wraps a step that belongs to the host. The revision goes up after the step, so a refused step
 * leaves it as it was, and the host can try again with the same number.
 */
const hosting =
  (step: Step): Step =>
  (town, account, prompt, sent) => {
    if (prompt.hostId !== account.id) refuse(403, 'This is for the host of the prompt.');
    checkRow(prompt, sent);
    step(town, account, prompt, sent);
    prompt.revision++;
  };

/**
 * A Map finds nothing for inherited names such as "toString", which a plain object would return as
 * an action.
 */
const steps = new Map<unknown, Step>(
  Object.entries({
    respond(town, account, prompt, sent) {
      if (!mayPost(account)) refuse(403, 'This account cannot respond to prompts.');
      if (stateOf(town, prompt) !== 'open') refuse(400, 'Responses are closed.');
      // Consent needs a literal true; a missing value or the text "true" counts as no.
      const consent = sent.consent === true;
      const answer = upTo(1200, 'Write your response.')(sent.answer);
      const credit = upTo(80, consent ? 'Choose the public credit for the recap.' : undefined)(sent.credit);
      keepResponse(town, account, prompt, sent, { answer, consent, credit });
    },
    // The row stays, emptied, so that its revision goes on counting. There is no check of the
    // prompt's state: a writer can withdraw after the closing, and even from a published recap.
    withdraw(town, account, prompt, sent) {
      if (!town.promptResponses.get(keyOf(account.id, prompt.id))?.answer)
        refuse(409, 'There is no response to withdraw.');
      keepResponse(town, account, prompt, sent, { answer: '', consent: false, credit: '' });
    },
    close: hosting((_, __, prompt) => {
      // Reads the stored state, so the host can still close a prompt whose time has run out.
      if (prompt.state !== 'open') refuse(409, 'Responses are closed already.');
      prompt.state = 'closed';
    }),
    recap: hosting((town, account, prompt, sent) => {
      // Here the passing of time is enough; the host need not have closed the prompt by hand.
      if (stateOf(town, prompt) === 'open') refuse(400, 'Close the responses first.');
      const asked = Array.isArray(sent.selections) ? sent.selections : [];
      // Must be taken before the selections are replaced, or nobody would count as newly chosen
      // below.
      const before = selected(town, prompt);
      const chosen = selected(town, prompt, asked);
      // Entries without consent, with an old revision or without an answer find no match. Naming
      // one response twice fails as well: two entries asked, one chosen.
      if (chosen.length !== asked.length) refuse(409, 'A selected response was changed or withdrawn.');
      // Selecting none takes a published recap down.
      if (!chosen.length && prompt.state !== 'recap') refuse(400, 'Select at least one response.');
      // Copies two fields, so that nothing else in the request is stored.
      prompt.selections = chosen.map(({ id, revision }) => ({ id, revision }));
      prompt.state = chosen.length ? 'recap' : 'closed';
      // Writers already in the recap are not told again. Someone who edited a chosen response was
      // no longer in it, so a new selection brings a new notice.
      for (const response of chosen)
        if (!before.includes(response)) news(town, account, response.account, prompt, 'Your response is in the recap');
    }),
  } satisfies Record<string, Step>),
);

export const actOnPrompt = (town: Town, account: Account, sent: Sent, id: string): { id: string } => {
  // The word "new" is reserved in place of an id and leads to creation, which has its own check of
  // rights.
  if (id === 'new') return createPrompt(town, account, sent);
  const step = steps.get(sent.action) ?? refuse(400, 'Choose an action.');
  step(town, account, openPrompt(town, id), sent);
  return { id };
};

export const routes = new Hono<Env>()
  .basePath('/entry/community-prompts')
  .get('/', (call) => {
    const { town } = call.var;
    // Sorts by the computed state: open prompts first, then by closing time with the latest on
    // top, within each group.
    const items = [...town.prompts.values()]
      .map((prompt) => shown(town, prompt))
      .sort(
        (one, other) =>
          Number(other.state === 'open') - Number(one.state === 'open') || other.closesAt.localeCompare(one.closesAt),
      )
      .map(({ id, title, state, host }) => ({ id, title, state, host }));
    return call.json({ items, canCreate: holds(readerOf(call), 'content') } satisfies PromptList);
  })
  .get('/new', (call) => {
    // This route has to stand before '/:id', which would otherwise take "new" for the id of a
    // prompt.
    checkCreates(member(call));
    return call.json({ hosts: hostsIn(call.var.town) } satisfies PromptHosts);
  })
  .get('/:id', (call) =>
    call.json(viewOf(call.var.town, readerOf(call), openPrompt(call.var.town, call.req.param('id')))),
  )
  .put('/:id', writing(actOnPrompt));
