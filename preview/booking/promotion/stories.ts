/** The editor of stories. Its drafts are the Content Desk's, and so is every rule of their publication. */
import { Hono } from 'hono';
import type { StoryFields } from '../../../site/records/content-records.ts';
import type { StoryDraft, StoryList } from '../../../site/records/promotion-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import type { Account } from '../../account/people.ts';
import { sharedPage } from '../../pages/teams.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { body, type Call, checkRevision, type Env, member, once, refuse, texts } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { isListed } from '../../shows/listings.ts';
import { type Item, itemsOf, openHere } from '../../staff/content/drafts.ts';
import { planChange } from '../../staff/content/workflow.ts';
import { paged } from './access.ts';

/**
 * The guard that each route below calls before it touches a story. Since refuse never returns, a
 * caller can rely on the account it gets back.
 */
const editor = (call: Call): Account => {
  const account = member(call);
  return holds(account, 'content') ? account : refuse(403, 'Editorial stories are not granted to your account.');
};

const storyIn = ({ entry }: Item) => entry as StoryFields;

/** Chosen shows and pages stay among the options, even after they are over or closed. */
const draftOf = (town: Town, item: Item): StoryDraft => {
  const { title, credit, body, editorial } = storyIn(item);
  const { kind, curatorCredit, criteria, validThrough, eventIds, sceneEntries } = editorial;
  // These keys must match the part before the colon in a stored scene entry, such as
  // 'artist:rest-stop-oracle'.
  const pages = { artist: town.bands, venue: town.venues, promoter: town.organizers };
  // Inside this callback, kind is the kind of page and hides the story's own kind from above.
  // Sorting happens within each kind, so artists come first, then venues, then promoters.
  const sceneOptions = Object.entries(pages).flatMap(([kind, store]) =>
    [...store.keys()]
      .flatMap((id) => {
        const isChosen = sceneEntries.includes(`${kind}:${id}`);
        // A page that can no longer be shown has no name. If the story has chosen it, its id
        // stands in so the choice stays visible; otherwise the empty name drops it on the next
        // line.
        const name = sharedPage(town, kind, id)?.name ?? (isChosen ? id : '');
        return name ? { kind, id, name } : [];
      })
      .sort((one, other) => one.name.localeCompare(other.name)),
  );
  // Offers listed shows from today on, plus the chosen ones whatever their date or listing. Dates
  // are compared as text.
  const events = [...town.shows.values()]
    .filter((show) => eventIds.includes(show.id) || (isListed(show) && show.date >= town.clock.day()))
    .map(({ id, title, date }) => ({ id, title, date }))
    .sort((one, other) => one.date.localeCompare(other.date));
  // Newest first. toReversed makes a copy, so the stored history keeps its order, on which the
  // list's at(-1) depends. The desk's 'archive' is shown as 'withdraw', the reverse of the mapping
  // in intents.
  const history = item.file.history.toReversed().map(({ action, actor, at, reason }) => ({
    action: action === 'archive' ? 'withdraw' : action,
    by: { name: actor },
    at,
    reason,
  }));
  // The editor has to send this revision back with its next change, where planned compares it with
  // the item's version.
  return {
    entry: {
      title,
      credit,
      body,
      editorial: {
        kind,
        curatorCredit,
        criteria,
        validThrough,
        eventIds,
        sceneEntries: sceneEntries.length > 0 ? sceneEntries : undefined,
      },
    },
    revision: item.version,
    published: item.published,
    sceneOptions,
    events,
    history,
  };
};

/** Keeps the order in which things were chosen. */
const chosen = (held: string[], sent: unknown): string[] => {
  const now = texts(sent);
  // What was already held keeps its place and new choices follow; the Set removes duplicates. With
  // a, b, c held and c, d, a sent, the result is a, c, d.
  return [...new Set([...held.filter((one) => now.includes(one)), ...now])];
};

const intents = { save: 'save', publish: 'publish', withdraw: 'archive' } as const;

/**
 * Checks what was sent and works out the change without storing it: storing waits until the
 * returned apply is called. A direct save calls it at once, while the other actions hand the whole
 * plan to twoSteps.
 */
const planned = (town: Town, actor: Account, id: string, sent: Sent) => {
  const item = openHere(town, 'editorial', id);
  // Comes before the fields are read, so an editor working from an old revision is told of the
  // conflict first and does not overwrite the newer text.
  checkRevision(sent.revision, item.version, 'Somebody else changed this story.');
  const action = read.choice(['save', 'publish', 'withdraw'], 'Choose whether to save or publish.')(sent.action);
  const held = storyIn(item).editorial;
  // Starts from the held editorial so that fields this form does not send, such as resource,
  // survive the save.
  const editorial = {
    ...held,
    validThrough: read.day(sent.validThrough),
    criteria: String(sent.criteria ?? ''),
    kind: read.line(sent.kind),
    curatorCredit: String(sent.curatorCredit ?? ''),
    sceneEntries: chosen(held.sceneEntries, sent.sceneEntries),
    eventIds: chosen(held.eventIds, sent.eventIds),
  };
  const title = read.needed(read.line, 'Give the editorial a title.')(sent.title);
  const { preview, apply } = planChange(town, item, actor, {
    entry: { title, credit: String(sent.credit ?? ''), body: String(sent.body ?? ''), editorial },
    intent: intents[action],
    reason: String(sent.reason ?? ''),
    creditConsent: sent.creditConsent === true,
  });
  const shown = { copy: `${title}\n\n${sent.body}`, curator: editorial.curatorCredit, criteria: editorial.criteria };
  // Only publishing shows the copy, curator and criteria in the preview; for other actions the
  // spread of false adds nothing.
  return { preview: { effect: preview.effect, ...(action === 'publish' && shown) }, apply: () => ({ id: apply() }) };
};

export const routes = new Hono<Env>()
  .basePath('/workspace/marketing/editorial')
  .get('/', (call) => {
    editor(call);
    const q = call.req.query('q') ?? '';
    // A story without history gives an empty text and so sorts after the dated ones, as the newest
    // come first.
    const changedAt = ({ file }: Item) => file.history.at(-1)?.at ?? '';
    const rows = itemsOf(call.var.town, 'editorial')
      .sort((one, other) => changedAt(other).localeCompare(changedAt(one)))
      .flatMap((item) => {
        const { title, editorial } = storyIn(item);
        const { kind, curatorCredit: curator, criteria } = editorial;
        // Both sides are folded before they are compared. The search covers title, curator and
        // criteria, not the body.
        const isFound = fold([title, curator, criteria].join(' ')).includes(fold(q.trim()));
        return isFound && !editorial.resource
          ? {
              id: item.id,
              title: title || 'Untitled draft',
              published: item.published,
              kind,
              curator: curator || undefined,
            }
          : [];
      });
    return call.json({ ...paged(call, rows, 20), q } satisfies StoryList);
  })
  .get('/:story', (call) => {
    editor(call);
    return call.json(draftOf(call.var.town, openHere(call.var.town, 'editorial', call.req.param('story'))));
  })
  .post('/:story', async (call) => {
    const { town } = call.var;
    const actor = editor(call);
    const sent = await body(call);
    const plan = (signed: Sent) => planned(town, actor, call.req.param('story'), signed);
    // A plain save runs directly, and planning happens inside once, so a repeat with the same
    // requestId does not meet the revision check again. Publishing, withdrawing and previews go
    // through twoSteps.
    const isSave = sent.action === 'save' && !sent.previewOnly;
    return call.json(
      await (isSave ? once(town, actor, sent.requestId, () => plan(sent).apply()) : twoSteps(call, plan)),
    );
  });
