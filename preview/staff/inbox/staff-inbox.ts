/** The staff's inbox of private cases. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { CaseFilters, CaseIntent, CaseWritten, StaffCaseList } from '../../../site/records/case-records.ts';
import { caseCategories, casePriorities, caseStates, isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { body, type Call, type Env, member, oneOf, refuse, text } from '../../server/http.ts';
import { staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { withoutEmpty } from '../../server/without-empty.ts';
import { changeCase, markSeen, readsCase, type StoredCase } from '../cases.ts';
import { reviewsCase } from '../moderation/reviews.ts';
import { chosen, matches, namedPerson, pageFrom } from '../paging.ts';
import { addEvidence, checkVersion, evidenceFile, writeResponse } from './both-sides.ts';
import { caseActions } from './case-actions.ts';
import { caseCard, casesFor, needsTriage, staffCase } from './case-views.ts';

/**
 * Two gates: the right to the inbox as a whole, then `readsCase` for this one case. Failing the
 * second gives the same 404 as an unknown id, so staff do not learn of cases that are kept from
 * them.
 */
const opened = (call: Call): [StoredCase, Account] => {
  const account = staff(call, 'submissions');
  const held = call.var.town.cases.get(call.req.param('id') ?? '');
  return held && readsCase(account, held) ? [held, account] : refuse(404, 'This private case is not available.');
};

/**
 * Gives undefined instead of refusing when the account does not review this case, so that the file
 * route can fall back on `opened`. It asks for no inbox right, which lets a reviewer read the
 * evidence without one.
 */
const underReview = (call: Call): [StoredCase, Account] | undefined => {
  const account = member(call);
  const held = call.var.town.cases.get(call.req.param('id') ?? '');
  return held && reviewsCase(call.var.town, account, held) ? [held, account] : undefined;
};

/**
 * Fills in each filter, so `passes` needs no fallbacks. An empty category, lane or priority means
 * that the filter is off.
 */
const filtersOf = (call: Call): Required<CaseFilters> => ({
  q: (call.req.query('q') ?? '').trim().slice(0, 200),
  state: chosen(call, 'state', ['open', 'all', ...caseStates]),
  category: chosen(call, 'category', ['', ...caseCategories]),
  lane: chosen(call, 'lane', ['', 'support', 'restricted', 'attendance', 'media', 'access', 'publication']),
  owner: chosen(call, 'owner', ['all', 'mine', 'unassigned']),
  priority: chosen(call, 'priority', ['', ...casePriorities]),
  sort: chosen(call, 'sort', ['oldest', 'newest', 'priority']),
});

/**
 * Takes the reader and the filters once and returns the test that runs on each case.
 */
const passes = (town: Town, reader: Account, filters: Required<CaseFilters>) => (held: StoredCase) => {
  const sender = town.accounts.get(held.account ?? '');
  // An owner whom `namedPerson` does not find becomes undefined here, so that case is listed under
  // `unassigned`.
  const owner = namedPerson(town, held.owner)?.id;
  // The `includes` checks pair the value that switches a filter off with the case's own value. A
  // filter of `tip` passes a case in category `tip`, and an empty one passes them all. The state
  // `open` is no stored value but a question to `isOpenCase`.
  return (
    (filters.state === 'open' ? isOpenCase(held) : ['all', held.state].includes(filters.state)) &&
    (['category', 'lane', 'priority'] as const).every((name) => ['', held[name]].includes(filters[name])) &&
    (filters.owner === 'all' || owner === (filters.owner === 'mine' ? reader.id : undefined)) &&
    matches(filters.q, held.id, held.subject, namedPerson(town, sender?.id)?.name, sender && `@${sender.username}`)
  );
};

const act = (call: Call, held: StoredCase, actor: Account) =>
  twoSteps(call, (sent: Record<string, unknown>) => {
    const { town } = call.var;
    // Checked before the action is worked out, so nobody confirms a change to a case that has
    // moved on since they read it.
    checkVersion(held, actor, sent.version);
    const intent = oneOf(Object.keys(caseActions) as CaseIntent[], sent.intent, 'There is no such action.');
    // The action supplies what is special to it. Whatever it returns beyond the four named parts
    // lands in `change` and is handed to `changeCase` in `apply`.
    const { preview, did, revision, apply, ...change } = caseActions[intent]({ town, held, actor, sent });
    const reason = text(sent.reason, 2000) || refuse(400, 'Give a private reason.');
    const href = path`#/admin/inbox/${held.id}`;
    return {
      revision: [held.version, revision],
      preview: { id: held.id, ...preview },
      audit: {
        action: `case.${intent}`,
        did: `${did} a private case`,
        object: { id: held.id, href },
        caseHref: href,
        reason,
      },
      apply(): CaseWritten {
        // An action that names no state in its preview leaves the case in the state it has. What
        // gets written is thus the same state and outcome that the preview showed.
        const { state = held.state, outcome, owner } = preview;
        // The action's own writes come first; the state and the record of the change follow once
        // they have succeeded. If they throw, neither is written.
        apply?.();
        held.state = state;
        changeCase(town, held, { ...change, action: intent, actor: actor.id, reason, ...(outcome && { outcome }) });
        const news = { kind: 'notification', category: 'support', text: 'A private case was assigned to u.' } as const;
        // Only an action whose preview names an owner sends this notice, so a note or a reply that
        // names none does not announce an assignment.
        if (owner) tell(town, { account: owner, actor: actor.id, href, ...news });
        // Has to be read after `apply`, to see the emails as the action left them. For other
        // intents it is false, and the answer gets no `emailState`.
        const emailState = intent === 'email' && held.emails?.at(-1)?.state;
        return { ...writeResponse(town, held, actor), ...(emailState && { emailState }) };
      },
    };
  });

export const routes = new Hono<Env>()
  .get('/admin/cases', (call) => {
    const { town } = call.var;
    const account = staff(call, 'submissions');
    const filters = filtersOf(call);
    const all = casesFor(town, account);
    // `filter` makes a new array. The reversing and sorting below therefore leave `all` alone,
    // which is still needed for the totals and the triage list.
    const found = all.filter(passes(town, account, filters));
    if (filters.sort === 'newest') found.reverse();
    // The priorities listed last in `casePriorities` come first. The sort is stable, so cases of
    // equal priority keep the order of `casesFor`, which is also what the page gets for `oldest`.
    if (filters.sort === 'priority')
      found.sort((a, b) => casePriorities.indexOf(b.priority) - casePriorities.indexOf(a.priority));
    const { items, ...paging } = pageFrom(call, found, 20);
    // Taken from `all` and not from `found`, so no filter can hide a case that waits for triage.
    // The count is complete while the list stops at 20: 23 waiting cases give a total of 23 and 20
    // entries.
    const waiting = all.filter(needsTriage);
    return call.json({
      ...paging,
      filters: withoutEmpty(filters),
      items: items.map((held) => caseCard(town, held, account)),
      total: found.length,
      unfilteredTotal: all.length,
      restrictedTriageTotal: waiting.length,
      restrictedTriage: waiting.slice(0, 20).map(({ id, category }) => ({ id, category })),
    } satisfies StaffCaseList);
  })
  .get('/admin/cases/:id', (call) => call.json(staffCase(call.var.town, ...opened(call))))
  .post('/admin/cases/:id', async (call) => {
    const [held, account] = opened(call);
    // Only the seen mark skips the preview and confirmation of `act`. It needs no reason and is
    // set at once.
    if ((await body(call)).action !== 'seen') return call.json(await act(call, held, account));
    markSeen(held, account.id);
    return call.json(writeResponse(call.var.town, held, account));
  })
  .post('/admin/cases/:id/files', async (call) => call.json(await addEvidence(call, ...opened(call))))
  .get('/admin/cases/:id/files/:file', (call) =>
    call.json(evidenceFile(...(underReview(call) ?? opened(call)), call.req.param('file'))),
  );
