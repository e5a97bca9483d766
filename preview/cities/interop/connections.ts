/** The outside connections as administrators see them. Their keys are in the hosting settings and never shown here. */
import { Hono } from 'hono';
import type { ConnectionsView, IntegrationConnection } from '../../../site/records/interop-records.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, type Env, oneOf, refuse, text } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { authority } from '../integrations/fields.ts';
import { healthOf, lastImportOf } from '../integrations/health.ts';
import { providerKeys, providerNames, sourceOf } from '../integrations/sources.ts';

/**
 * What administrators may change themselves. The version counts the changes, pauses included, and
 * protects against two people changing one connection at once.
 */
type Notes = Pick<IntegrationConnection, 'accountLabel' | 'purposeNote' | 'version'>;

export const stores = () => ({ connectionNotes: new Map<string, Notes>() });

/**
 * The fixed texts of a connection; they are merged with the notes and the live state in
 * `connectionOf`.
 */
type Words = Pick<IntegrationConnection, 'name' | 'direction' | 'scope' | 'owner' | 'limit' | 'revoke' | 'docs'>;

const inHosting = (key: string) =>
  `Revoke the ${key} at the source, then remove or replace it in the hosting settings.`;

/**
 * The keys are the ids in the routes, and their order is the order of the rows. `ticket`,
 * `notion`, `instagram` and `descriptions` must match the provider keys, since `connectionOf`
 * finds their source that way. `discord` and `calendar` have no source.
 */
const known: Record<string, Words> = {
  ticket: {
    name: providerNames.ticket,
    direction: 'Into K.X: listings after review, order totals with every run',
    scope: 'Listings, order totals and ticket counts of the K.X box office, read only',
    owner: 'Ticket status, and the basics of shows without a lead',
    limit: 'No buyer is imported, and nothing is written back.',
    revoke: inHosting('API key'),
    docs: 'https://developers.tickettailor.com/',
  },
  notion: {
    name: providerNames.notion,
    direction: 'Into K.X, as drafts, after review',
    scope: 'The shared show calendar, read only',
    owner: 'The basics of shows that neither Crew HQ nor Ticket Tailor speaks for',
    limit: 'A record without a full date is skipped. Nothing is written back.',
    revoke: inHosting('integration token'),
    docs: 'https://developers.notion.com/',
  },
  instagram: {
    name: providerNames.instagram,
    direction: 'Into the booking roster, on request',
    scope: 'Follower counts of the accounts that bands link on their pages',
    owner: 'Band followers, unless a booker entered a count',
    limit: 'Private accounts cannot be read. Nothing is posted.',
    revoke: inHosting('access token'),
  },
  descriptions: {
    name: providerNames.descriptions,
    direction: 'Into K.X, on request',
    scope: 'The public ticket pages of linked shows',
    owner: 'Descriptions that nobody has corrected',
    limit: 'Restricted listings are never read.',
    revoke: 'It holds no key. Pause it here to stop reading the pages.',
  },
  discord: {
    name: 'Discord',
    direction: 'A link out of K.X; nothing is imported',
    scope: 'One existing channel for each show, recorded by its editors',
    owner: 'Who may read a channel',
    limit: 'K.X creates no channel, reads no message and grants no access.',
    revoke: 'Change the channel’s access in Discord. A show’s editors can remove its link.',
  },
  calendar: {
    name: 'Public calendar',
    direction: 'Out of K.X, to calendar apps and other sites',
    scope: 'Publicly listed shows',
    owner: 'None; it repeats the public listings',
    limit: 'Calendar apps decide how often they look again.',
    revoke: 'A show leaves the feed when it is no longer listed. Files that were saved cannot be recalled.',
  },
};

/**
 * Joins the fixed texts, the notes and the state of the source into one row. The view shows this
 * row, and the route for changes takes from it the version and the actions that are possible.
 */
const connectionOf = (town: Town, id: string, words: Words): IntegrationConnection => {
  // A connection without notes has version 0, so its first change is sent with 0 and stored as 1.
  const notes = town.connectionNotes.get(id) ?? { accountLabel: '', purposeNote: '', version: 0 };
  const key = providerKeys.find((key) => key === id);
  // Without a source there is nothing to run or pause. `canControl` is false, and the route then
  // accepts changes of the labels alone.
  if (!key)
    return {
      id,
      ...words,
      ...notes,
      state: id === 'discord' ? 'manual_handoff' : 'available',
      adapter: 'Built into K.X.',
      accountState: 'No account is connected.',
      canControl: false,
      paused: false,
      lastSuccess: null,
      lastAttempt: null,
      failures: null,
    };
  const source = sourceOf(town, key);
  const { state, configured } = healthOf(town, key);
  const { paused, lastAttempt, failures } = source;
  // A pause hides the state that the source would otherwise report. If it is not paused,
  // `workspace_publication` is shown as `imports_off`.
  return {
    id,
    ...words,
    ...notes,
    paused,
    lastAttempt,
    failures,
    canControl: true,
    lastSuccess: lastImportOf(source),
    state: paused ? 'paused' : state === 'workspace_publication' ? 'imports_off' : state,
    adapter: 'Played with sample data in this preview.',
    accountState: configured ? 'Set up in the hosting settings.' : 'Not set up in the hosting settings.',
  };
};

/** Actions that the log calls by another name. */
const deeds: Record<string, string> = { metadata: 'labels changed', disconnect: 'paused', resume: 'resumed' };

/** Decisions and the last run of each source, newest first. */
const logsOf = (town: Town): ConnectionsView['logs'] => {
  const decided = [...town.audit.values()].flatMap(({ entry: { at, technical }, objectName }) => {
    // `integration.disconnect` gives the deed `disconnect`, which the log calls `paused`. A deed
    // without another name, such as `channel_save`, stays as it is, and actions outside
    // `integration` are dropped.
    const [room, deed = ''] = technical.action.split('.');
    return room === 'integration'
      ? { action: deeds[deed] ?? deed, entity: objectName || technical.objectId, created: at }
      : [];
  });
  // Each source adds at most one row, for its last attempt; a source that was not tried yet adds
  // none.
  const runs = providerKeys.flatMap((key) => {
    const { lastAttempt: created } = sourceOf(town, key);
    return created ? { action: 'imported', entity: providerNames[key], created } : [];
  });
  // The two lists are joined before the cut, so 30 is the limit for both together. Comparing the
  // times as text relies on stamps whose text order is their order in time.
  return [...decided, ...runs].sort((one, other) => other.created.localeCompare(one.created)).slice(0, 30);
};

/** These texts are displayed and written into the audit, so refuse anything that looks like a key. */
const withoutSecret = (sent: unknown, longest: number): string =>
  /\b(?:sk|secret|ntn)_\w{12,}|\b(?=[a-z]*\d)[a-z\d]{32,}\b/i.test(text(sent, longest))
    ? refuse(400, 'This looks like a key or a token. Secrets belong in the hosting settings.')
    : text(sent, longest);

/**
 * The first text becomes part of the audit entry, the second is the effect in the preview. The
 * keys are also the second half of the audit action, which `logsOf` reads back.
 */
const intents = {
  metadata: ['changed the labels of', 'Only the label and the note change. Access and imports stay as they are.'],
  disconnect: [
    'paused',
    'K.X stops reading this source and applies none of its imports. Saved records stay, and so does the key at the source.',
  ],
  resume: ['resumed', 'K.X reads this source again, with the access that it had.'],
} as const;

export const routes = new Hono<Env>()
  .get('/admin/integration-connections', (call) => {
    administrator(call);
    const { town } = call.var;
    return call.json({
      notice:
        'Keys stay in the hosting settings and are never shown here. In this preview no outside service is reached.',
      rows: Object.entries(known).map(([id, words]) => connectionOf(town, id, words)),
      ownership: authority.map(({ field, authority: source }) => ({ field, source })),
      logs: logsOf(town),
    } satisfies ConnectionsView);
  })
  .post('/admin/integration-connections/:id', async (call) => {
    administrator(call);
    const { town } = call.var;
    // Searching the entries accepts the listed ids alone. A direct lookup by the sent id would
    // also find inherited names such as `constructor`.
    const [id, words] =
      Object.entries(known).find(([id]) => id === call.req.param('id')) ?? refuse(404, 'There is no such connection.');
    const answer = await twoSteps(call, (sent: Sent) => {
      // The row is built anew inside the callback, so the checks below use the state at that
      // moment and not what the page displayed.
      const { version, paused, canControl, name } = connectionOf(town, id, words);
      checkRevision(sent.version, version, 'This connection changed since you opened it.');
      // A paused connection can be resumed but not paused again, and the other way round.
      const possible = canControl ? (['metadata', paused ? 'resume' : 'disconnect'] as const) : (['metadata'] as const);
      const intent = oneOf(possible, sent.intent, 'This connection cannot be changed that way.');
      // The labels are read with every intent, and `apply` stores them with a pause or a
      // resumption too. The form therefore has to send them each time.
      const notes = {
        accountLabel: withoutSecret(sent.accountLabel, 200),
        purposeNote: withoutSecret(sent.purposeNote, 1000),
      };
      // The reason goes into the audit, so it passes the same check for keys as the labels.
      const reason = withoutSecret(sent.reason, 1000) || refuse(400, 'Enter a reason for this change.');
      const [did, effect] = intents[intent];
      const object = { id: `integration:${id}`, name, href: `#/integrations/connections/${id}` };
      return {
        revision: version,
        preview: { effect },
        // Changing the labels leaves `paused` alone. After a pause, `checkOpen` refuses new runs
        // and the applying of plans, and the next call of `due` drops a job that is still running.
        apply() {
          town.connectionNotes.set(id, { ...notes, version: version + 1 });
          const key = providerKeys.find((key) => key === id);
          if (key && intent !== 'metadata') sourceOf(town, key).paused = intent === 'disconnect';
          return {};
        },
        audit: { action: `integration.${intent}`, did: `${did} the connection to ${name}`, object, reason },
      };
    });
    return call.json(answer);
  });

/**
 * These two start at version 1, as if they had been labelled once. The other connections have no
 * entry and begin at 0.
 */
export const seed = ({ connectionNotes }: Town): void => {
  connectionNotes.set('ticket', {
    accountLabel: 'K.X box office',
    purposeNote: 'Listings and ticket status.',
    version: 1,
  });
  connectionNotes.set('notion', { accountLabel: 'K.X planning workspace', purposeNote: '', version: 1 });
};
