/** Private reports: each becomes a case that only its sender, the administrators and the moderators read. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import { reportCategories, reportedTypes } from '../../site/posts/shared/post-vocabulary.ts';
import type { CaseLink, PrivateReport, ReportReceipt } from '../../site/records/case-records.ts';
import type { Account } from '../account/people.ts';
import { sampleId } from '../sample/sample-people.ts';
import { typeOf } from '../server/files.ts';
import { body, type Env, member, once, oneOf, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { evidenceLinksFrom, openCase, type StoredCase } from '../staff/cases.ts';
import { reportedTarget } from '../staff/moderation/targets.ts';
import { ownMedia } from './media.ts';

/**
 * Holds just the types whose page goes by another word in the address. linkTo falls back to the
 * type itself for the rest, so an artist opens under `#/band/` and a post under `#/post/`.
 */
const pages: Partial<Record<string, string>> = { artist: 'band', achievement: 'book' };

/** A repost in the feed has an id of its own. The report is about the original show or photo. */
const originalOf = (town: Town, type: string, id: string): string =>
  (type === 'event' && town.showReposts.get(id)?.show) ||
  (type === 'photo' && [...town.reposts.values()].find((repost) => repost.id === id)?.photo) ||
  id;

/**
 * Staff get a link that works with the id they were given. A profile page is addressed by
 * username, so the account is looked up first.
 */
const linkTo = (town: Town, type: string, id: string): CaseLink => {
  // For other types, and for a profile whose account is gone, `name` is falsy and the id takes its
  // place in the address.
  const name = type === 'profile' && town.accounts.get(id)?.username;
  return {
    href: path`#/${pages[type] ?? type}/${name || id}`,
    label: `Open the reported ${type}`,
    ...(type === 'photo' && { image: true }),
  };
};

/** The case keeps its own copy, whatever becomes of the upload. */
const evidenceOf = (town: Town, account: Account, id: string): StoredCase['files'] => {
  // An empty id stops here before ownMedia is asked, since evidence is optional. Without stored
  // bytes the case simply opens with no file.
  const bytes = id && town.privateFiles.get(ownMedia(town, account, id).id)?.bytes;
  if (!bytes) return [];
  // The type is read from the bytes, and the file name follows it: `image/png` gives
  // `evidence.png`.
  const mime = typeOf(bytes);
  return [{ id, name: `evidence.${mime.split('/')[1]}`, mime, bytes, audience: 'member' }];
};

/**
 * Turns what was sent into the fields that openCase takes. The route and the seed both come
 * through here, so the sample case is built by the same rules as a real one.
 */
const read = (town: Town, account: Account, sent: Partial<PrivateReport>) => {
  // The type has to be settled first, because originalOf decides by it where to look up the id.
  const targetType = oneOf(reportedTypes, sent.targetType, 'Choose the type of the item.');
  // Swapping a repost for its original here means that the link, the reference and the accounts
  // under `about` all speak of the same item. An empty id stays empty and is refused.
  const targetId = originalOf(town, targetType, text(sent.targetId, 200)) || refuse(400, 'Name the related item.');
  const category = oneOf(reportCategories, sent.category, 'Choose a category.');
  const report = { targetType, targetId, category };
  // `flat` lets `about` take one account, several or none and still be a plain list. Safety and
  // harassment go in as high priority, the other categories as routine.
  return {
    subject: `Reported ${targetType}: ${category}`,
    body: text(sent.reason, 4000) || refuse(400, 'Give a reason for the report.'),
    links: evidenceLinksFrom(sent.evidenceLinks),
    files: evidenceOf(town, account, text(sent.evidenceMediaId)),
    report,
    about: [reportedTarget(town, { report })?.account ?? []].flat(),
    submittedReference: `${targetType}:${targetId}`,
    routing: [linkTo(town, targetType, targetId)],
    priority: category === 'safety' || category === 'harassment' ? ('high' as const) : ('routine' as const),
  };
};

export const routes = new Hono<Env>().post('/reports', async (call) => {
  const { town } = call.var;
  const account = member(call);
  const sent = await body<PrivateReport>(call);
  const report = read(town, account, sent);
  // Spreading the report last leaves `category: 'report'` standing, because the chosen category
  // sits one level down, inside `report.report`.
  const open = () => openCase(town, { account: account.id, category: 'report', ...report });
  // The opening is handed over as a function, not a finished case, so `once` can decide by the
  // request id whether it has to run. The answer is then built from what `once` returns.
  const held = await once(town, account, sent.requestId, open);
  const message = 'Thank you. K.X admins have your report. Nobody else is told who sent it.';
  return call.json({ id: held.id, message, status: held.state } satisfies ReportReceipt);
});

/**
 * Needs the sample account to be in the town already, as the cast hides a missing one.
 * `post-resale` is the fixed id that one of the sample posts carries. Spam makes this a routine
 * case.
 */
export const seed = (town: Town): void => {
  const account = town.accounts.get(sampleId('nadia.p')) as Account;
  const reason = 'The same ticket offer, three times today. The show is free.';
  const report = read(town, account, { targetType: 'post', targetId: 'post-resale', category: 'spam', reason });
  openCase(town, { id: 'case-resale', account: account.id, category: 'report', ...report });
};
