/** Accounts for testing: no mailbox, no staff access, and a sign-in that administrators keep. */
import { Hono } from 'hono';
import type { SavedTestAccount, TestAccount } from '../../../site/records/member-desk-records.ts';
import { freeUsername, newPassword } from '../../account/accounts.ts';
import { type Account, sealed, withUsername } from '../../account/people.ts';
import { newPage } from '../../account/profile-view.ts';
import { body, checkRevision, type Env, once, refuse, text } from '../../server/http.ts';
import { administrator, isAdministrator } from '../../server/rights.ts';
import { endOtherSessions } from '../../server/sessions.ts';
import type { Town } from '../../server/town.ts';
import { auditMember } from './changes.ts';
import { memberInScope } from './standing.ts';

/**
 * The answer holds the id and the username alone, so neither the password nor its sealed form goes
 * back to the sender.
 */
const saved = ({ id, username }: Account): SavedTestAccount => ({ id, username });

/** A taken name is refused as invalid: a conflict would mean that the member's record had changed. */
const usernameFrom = (town: Town, wanted: unknown, owner?: Account): string =>
  (withUsername(town, wanted) ?? owner) === owner
    ? freeUsername(town, wanted, owner)
    : refuse(400, 'This username is taken. Choose another one.');

/**
 * POST creates a test account and PUT changes the sign-in of one. Both are for administrators, and
 * both do their checks and writes inside `once`, under the request id that was sent.
 */
export const routes = new Hono<Env>()
  .post('/admin/test-accounts', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const sent = await body<TestAccount & { requestId: string }>(call);
    const answer = await once(town, actor, sent.requestId, () => {
      const name = text(sent.displayName, 60);
      // Made before the record, because the mail address contains it and the profile page is
      // stored under the same id.
      const id = crypto.randomUUID();
      // The username and the password are checked while this record is built, so a refusal leaves
      // nothing stored. With `testAccount` set and the entry `accepted`, `stateAt` reports `test`
      // instead of `active`.
      const account: Account = {
        id,
        username: usernameFrom(town, sent.username),
        // No mail reaches an address under this name.
        email: `${id}@test.invalid`,
        password: sealed(newPassword(sent.password, sent.confirmPassword ?? '')),
        created: town.clock.stamp(),
        verified: true,
        entry: 'accepted',
        permissions: [],
        preparation: { bio: '', shows: [] },
        onboarded: true,
        testAccount: true,
      };
      town.accounts.set(id, account);
      // An empty display name falls back to the username.
      town.profiles.set(id, newPage(name || account.username));
      auditMember({ town, actor, account, reason: 'For testing.' }, 'member.test_account', 'created the test account');
      return saved(account);
    });
    return call.json(answer);
  })
  .put('/admin/test-accounts', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const sent = await body<TestAccount & { requestId: string }>(call);
    const answer = await once(town, actor, sent.requestId, () => {
      // The actor is an administrator, for whom every account is in scope, so the 404 is left for
      // unknown ids.
      const account = memberInScope(town, actor, sent.userId);
      if (!account.testAccount) refuse(400, 'Only the sign-in of a test account is managed here.');
      if (account === actor) refuse(403, 'A test account cannot change its own sign-in.');
      // An administrator who knew its password could confirm their own proposals as a second administrator.
      if (isAdministrator(account)) refuse(403, 'Remove this test account’s full admin before changing its sign-in.');
      // The username itself serves as the revision: a form that was opened on the old name is
      // refused after a rename.
      checkRevision(sent.expectedUsername, account.username, 'This test account was renamed in the meantime.');
      // Passing the account as owner lets it keep its present name. The result is held back until
      // the password has passed too, so a refusal changes neither.
      const username = usernameFrom(town, sent.username, account);
      // Two empty fields keep the password; one filled field is enough to have the pair checked.
      if (sent.password || sent.confirmPassword)
        account.password = sealed(newPassword(sent.password, sent.confirmPassword ?? ''));
      account.username = username;
      // Runs on each save, also when only the name was sent.
      endOtherSessions(call, account.id);
      auditMember(
        { town, actor, account, reason: 'For testing.' },
        'member.test_credentials',
        'saved the test sign-in of',
      );
      return saved(account);
    });
    return call.json(answer);
  });
