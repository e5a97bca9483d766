/** The shared statement as each reader gets it. A co-promoter is sent nothing of K.X.'s own ledger. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { instantLabel } from '../../../site/kit/time/labels.ts';
import { expenseFacts, sideNames, sides, statementFacts } from '../../../site/money/shared/statement-facts.ts';
import type {
  PartnerSettlement,
  StatementFile,
  StatementSource,
  StatementSubmission,
  StatementVersion,
} from '../../../site/records/partner-settlement-records.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { financeRights } from '../finance/rights.ts';
import { costsOf, takeStep } from './statement-steps.ts';
import {
  coPromotersOf,
  type KeptVersion,
  nextActionsOf,
  readsVersion,
  type StatementState,
  statementHref,
  statementsOf,
} from './statements.ts';

/**
 * A merged show is followed one step to the show it was merged into, so an old link still leads to
 * the statement. The account then needs finance read rights or at least one version that
 * readsVersion allows. A show without a row yields an empty list of versions, for which the check
 * is false, so finance rights alone decide there.
 */
const readerOf = (call: Call): Acting => {
  const { town } = call.var;
  const account = member(call);
  const named = town.shows.get(call.req.param('id') ?? '');
  const show = town.shows.get(named?.mergedInto ?? '') ?? named ?? refuse(404, 'This show is no longer available.');
  const [{ versions = [] } = {}] = rowsOn(town.partnerStatements, show.id);
  return financeRights(town, account, show.id).read || versions.some(readsVersion(town, account, show.id))
    ? { town, account, show }
    : refuse(403, 'This statement is for K.X. Finance and the two organizers.');
};

/**
 * Names each field that goes out instead of spreading the version. The preparer's id, the cost ids
 * and the source and approver marks therefore stay on the server, and a field added to KeptVersion
 * is not sent until it is named here.
 */
const versionView = (version: KeptVersion, stale = false): StatementVersion => {
  const { number, state, releasedAt, sourceVersion, response, statement } = version;
  // The approver's id is dropped and the time is kept. A side that has not approved has no entry,
  // and a stale version marks the approvals of both sides as not current at once.
  const approvals = Object.entries(version.approvals).map(([side, { at }]) => [side, { current: !stale, at }]);
  return {
    number,
    state,
    releasedAt,
    sourceVersion,
    response,
    statement,
    stale,
    approvals: Object.fromEntries(approvals),
  };
};

/**
 * Carries ledger costs with their payees, so settlementView adds it for administrators alone. The
 * draft repeats the lines of the latest version, each joined with the cost id at the same index.
 * Its amount is left out because a new submission takes the amount from the recorded cost.
 */
const sourceFor = ({ town, show }: Acting, { finance, versions }: StatementState): StatementSource => {
  const latest = versions.at(-1);
  return {
    choices: coPromotersOf(town, show),
    organizationId: latest?.organizationId ?? '',
    netRevenue: finance.revenue.net,
    costs: costsOf(finance),
    draftLines: (latest?.statement.lines ?? []).map(({ amount, ...line }, at) => ({
      ...line,
      id: latest?.costIds[at] ?? '',
    })),
  };
};

const settlementView = (reader: Acting): PartnerSettlement => {
  const { town, account, show } = reader;
  const state = statementsOf(town, show);
  const rights = financeRights(town, account, show.id);
  const { pending, versions, isOpen } = state;
  const reads = readsVersion(town, account, show.id);
  // Undefined for an account that approves for neither side, which turns off both canApprove and
  // canRequestChanges below.
  const side = state.sideOf(account);
  // An earlier co-promoter still sees the statements released to them, but nothing about the next co-promoter.
  const isParty = versions.slice(-1).every(reads);
  // Before the first version the party check passes on an empty list, so finance still gets the
  // next actions then.
  const blockers = isParty ? nextActionsOf(town, show, state) : [];
  const hasPartner = coPromotersOf(town, show).length > 0;
  if (rights.admin && !hasPartner) {
    const label = 'Credit a co-promoter on the show’s overview. Their organization accepts it.';
    blockers.push({ owner: 'Show lead', label, href: path`#/work/show/${show.id}` });
  }
  // A reader without finance rights keeps just the blockers that link to this statement. The
  // revision has to be sent back with the next step, where takeStep compares it.
  return {
    event: { title: show.title, date: show.date },
    revision: state.revision,
    nextVersion: versions.length + 1,
    blockers: rights.read ? blockers : blockers.filter(({ href }) => href === statementHref(show.id)),
    releasedNeedsAmendment: isParty && state.needsAmendment,
    pending: pending && isParty ? versionView(pending, state.stale) : undefined,
    released: state.released.filter(reads).map((version) => versionView(version)),
    // Without a co-promoter or net revenue there is nothing to share yet. The list of next actions says so.
    canSubmit: rights.admin && hasPartner && state.finance.revenue.net !== null,
    canApprove: isOpen && side !== undefined && !pending?.approvals[side],
    canRequestChanges: isOpen && side !== undefined,
    canRelease: rights.admin && state.isApproved,
    ...(rights.admin && sourceFor(reader, state)),
  };
};

/**
 * Writes from the kept statement, not from current figures, so the amounts in a released file stay
 * the same when the ledger changes. The title and date are those of the show as it is now.
 */
const fileOf = ({ show }: Acting, { number, statement, approvals, releasedAt = '' }: KeptVersion): StatementFile => {
  const written = (facts: (readonly [string, string])[]) => facts.map((fact) => fact.join(': ')).join('\n');
  const when = (at = '') => `${instantLabel(at)}, Morvane time`;
  const blocks = [
    `Shared settlement, version ${number}\n${show.title} / ${show.date}`,
    written([
      ...sides.map(
        (side) => [`${sideNames(statement)[side]} organizer`, `Approved ${when(approvals[side]?.at)}`] as const,
      ),
      ['Released by K.X. Finance', when(releasedAt)],
    ]),
    ...Object.values(statementFacts(statement)).map(written),
    ...statement.lines.map((line) => written([['Shared expense', line.label], ...expenseFacts(statement, line)])),
    'Transfers are separate. This statement moves no money.\n',
  ];
  return { body: blocks.join('\n\n'), filename: `kx-shared-statement-${show.date}-v${number}.txt` };
};

export const routes = new Hono<Env>()
  .get('/workspace/finance/show/:id/partner-settlement', (call) => call.json(settlementView(readerOf(call))))
  .post('/workspace/finance/show/:id/partner-settlement', async (call) => {
    const sent = await body<StatementSubmission & { requestId: string }>(call);
    // An account without access is refused here, before the step or its request id is handled.
    const reader = readerOf(call);
    await once(reader.town, reader.account, sent.requestId, () => takeStep(reader, sent));
    return call.json({ ok: true });
  })
  .get('/workspace/finance/show/:id/partner-settlement/release/:number', (call) => {
    // An unreleased version, a released one that this reader may not see and an unknown number all
    // end in the same 404. Numbers are compared as text, so 02 does not find version 2.
    const reader = readerOf(call);
    const { town, account, show } = reader;
    const version = statementsOf(town, show)
      .released.filter(readsVersion(town, account, show.id))
      .find(({ number }) => String(number) === call.req.param('number'));
    return call.json(fileOf(reader, version ?? refuse(404, 'This version was not released.')));
  });
