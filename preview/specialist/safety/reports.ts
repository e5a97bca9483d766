/** Private incident reports and requests for assistance: who reads them, and how they pass from hand to hand. */
import { path } from '../../../site/kit/answers.ts';
import type { SafetyReport } from '../../../site/records/safety-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import {
  type Attached,
  attach,
  changeRow,
  checkRow,
  fileFrom,
  read,
  type Sent,
  type ShowRow,
} from '../../server/desk-records.ts';
import { refuse, text } from '../../server/http.ts';
import { isAdministrator, runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { openCase } from '../../staff/cases.ts';
import { titleOfShow } from '../../staffing/shifts/shifts.ts';
import { namedPerson } from '../desk-facts.ts';

/**
 * Takes private reports from draft to follow-up. Only the reporter changes a draft; once it is
 * submitted its text is fixed, and reviewSteps moves it to acknowledged and resolved, or back to
 * submitted under another reviewer. Who reads or reviews is worked out from present rights on the
 * show each time, so a reviewer who loses the show loses the report without any change to it. due
 * notices this and tells those who can take over. reportView adds what depends on the viewer.
 */
type Worked = 'title' | 'owner' | 'recipient' | 'reviewerCurrent' | 'files' | 'canEdit' | 'canReview';

/**
 * The omitted fields depend on the viewer or on other records, so reportView works them out and
 * they are not stored. Files are kept in their stored form, which has to be turned into links.
 */
export interface Report extends ShowRow, Omit<SafetyReport, Worked> {
  reporter: string;
  /** Set only on drafts, which are deleted with their author's account. A submitted report stays. */
  account?: string | undefined;
  files: Attached[];
  /** The reviewer has lost the show, and those who take over were notified. */
  reviewerLost?: boolean;
}

export const stores = () => ({ safetyReports: new Map<string, Report>() });

export const visibility =
  'A draft is yours alone. A submitted report is read by its reporter, its named reviewer and full administrators; by the show lead only if that reviewer is no longer assigned.';

/**
 * An id without an account, or whose account is no longer here, gives false and not an error.
 * Callers rely on this for reviewers who have left.
 */
export const mayReview = (town: Town, id: string, show: string): boolean => {
  const account = town.accounts.get(id);
  return Boolean(account && isHere(account) && runsShow(town, account, show));
};

/** Nobody reviews their own report. */
export const reviews = (town: Town, account: Account, { show, status, reviewerId, reporter }: Report): boolean => {
  // Comes first, so it binds the named reviewer and administrators too: without a current right on
  // the show, neither can review. A draft is closed even to them.
  if (status === 'draft' || account.id === reporter || !mayReview(town, account.id, show)) return false;
  if (account.id === reviewerId || isAdministrator(account)) return true;
  // The lead gets in only when the named reviewer no longer can. While that reviewer still has the
  // show, a lead who is not an administrator is refused.
  return !mayReview(town, reviewerId, show) && town.productions.get(show)?.lead === account.id;
};

export const reads = (town: Town, account: Account, report: Report): boolean =>
  report.reporter === account.id || reviews(town, account, report);

export const reportView = (town: Town, viewer: Account, report: Report): SafetyReport => {
  // Takes out the stored ids, the raw file entries and the notification mark, so that the spread
  // below does not pass them on.
  const { show, reporter, account, files, reviewerLost, ...shown } = report;
  // Also guards the link to a moderation case. The spread contains moderationId, so it is set
  // again after it, and the reporter gets undefined instead of learning of a referral.
  const canReview = reviews(town, viewer, report);
  return {
    ...shown,
    title: [report.help ? 'Assistance request' : 'Incident report', report.location].filter(Boolean).join(' · '),
    owner: namedPerson(town, reporter),
    recipient: namedPerson(town, report.reviewerId),
    reviewerCurrent: mayReview(town, report.reviewerId, show),
    files: files.map(({ id, name }) => ({
      name,
      href: path`/workspace/safety/show/${show}/report/${report.id}/file/${id}`,
    })),
    canEdit: reporter === viewer.id && report.status === 'draft',
    canReview,
    moderationId: canReview ? report.moderationId : undefined,
  };
};

/** A notice never says what a report is about. */
const tellOf = (town: Town, { id, show, help }: Report, account: string, actor: string, news: string): void => {
  const text = `${news} · ${titleOfShow(town, show)}`;
  // due has nobody to name as the sender and passes an empty actor, which is then left out of the
  // notice.
  tell(town, {
    account,
    ...(actor && { actor }),
    text,
    kind: 'work',
    urgent: help,
    href: path`#/work/safety/show/${show}?report=${id}`,
  });
};

/**
 * When the reviewer of an open report has lost the show, those who take over are notified: its lead, or the
 * administrators if the lead wrote the report.
 */
export const due = (town: Town): void => {
  for (const report of town.safetyReports.values()) {
    // The old mark must be read before the next lines overwrite it. Notices go out only when it
    // turns from unset or false to true, so repeated runs stay quiet. If the reviewer gets the
    // show back, the mark is cleared, and a later loss is reported again.
    const { show, status, reviewerId, reviewerLost } = report;
    if (status === 'draft' || status === 'resolved') continue;
    report.reviewerLost = !mayReview(town, reviewerId, show);
    if (reviewerLost || !report.reviewerLost) continue;
    const lead = town.productions.get(show)?.lead;
    // By now the named reviewer has failed mayReview, so this finds the lead and the
    // administrators with a right on the show. A lead who wrote the report is not among them, and
    // then all the others are told.
    const readers = [...town.accounts.values()].filter((one) => reviews(town, one, report)).map(({ id }) => id);
    for (const id of lead && readers.includes(lead) ? [lead] : readers)
      tellOf(town, report, id, '', 'A private report needs another reviewer');
  }
};

/** A draft's files are deleted with the reporter's account, as the draft is. Those of a submitted report stay. */
const ownEvidence = (town: Town, { files, account }: Report): void => {
  // Gives each file the account of the report, which is undefined once the report is submitted. A
  // file that is gone from the store is passed over, as the assignment then goes to a throwaway
  // object.
  for (const { id } of files) Object.assign(town.privateFiles.get(id) ?? {}, { account });
};

/**
 * Needs only the show and the reporter, because saveReport calls it before a new report exists.
 */
const reviewerFrom = (town: Town, { show, reporter }: Pick<Report, 'show' | 'reporter'>, sent: unknown): string => {
  const id = text(sent);
  if (id === reporter) refuse(400, 'A report goes to somebody other than its reporter.');
  return mayReview(town, id, show) ? id : refuse(400, 'Choose a current reviewer for this show.');
};

const checkDraft = (report: Report, actor: string): void => {
  if (report.reporter !== actor) refuse(403, 'Only its reporter changes a report.');
  if (report.status !== 'draft') refuse(409, 'This report is submitted and can no longer be changed.');
};

export const saveReport = (town: Town, show: string, reporter: string, sent: Sent, before?: Report): Report => {
  if (before) checkDraft(before, reporter);
  checkRow(before, sent);
  // The kind of report is fixed by its first save. Whatever a later request sends, a stored false
  // stays false.
  const help = before?.help ?? sent.help === true;
  const submits = sent.submit === true;
  // A draft keeps whatever reviewer was chosen, unchecked; submitting demands a current one. An
  // assistance request drops the immediate action and the people involved even if they were sent.
  const written = {
    day: read.day(sent.day),
    time: read.time(sent.time),
    location: text(sent.location, 300),
    body: text(sent.body, 4000),
    immediate: help ? undefined : text(sent.immediate, 2000),
    involved: (!help && text(sent.involved, 1500)) || undefined,
    reviewerId: submits ? reviewerFrom(town, { show, reporter }, sent.reviewerId) : text(sent.reviewerId, 200),
  };
  const { day, time, location, body, immediate } = written;
  // Day, time, location and text are needed for both kinds. An incident report also needs the
  // immediate action, so an assistance request can be submitted without it.
  if (submits && !(day && time && location && body && (help || immediate)))
    refuse(400, 'Fill in every field marked “required to submit”, or save a private draft.');
  // The account is given as undefined and not left out, so that it replaces the one that the draft
  // held.
  const submission = { status: submits ? 'submitted' : 'draft', account: submits ? undefined : reporter } as const;
  const report: Report = before
    ? changeRow(before, { ...written, ...submission })
    : {
        id: crypto.randomUUID(),
        show,
        revision: 1,
        reporter,
        help,
        created: town.clock.stamp(),
        ...written,
        ...submission,
        handoffs: [],
        files: [],
      };
  town.safetyReports.set(report.id, report);
  // Must follow the change of the report, since it copies the report's new account to the files.
  ownEvidence(town, report);
  if (submits)
    tellOf(
      town,
      report,
      report.reviewerId,
      reporter,
      `A private ${help ? 'assistance request' : 'report'} waits for u`,
    );
  return report;
};

export const attachEvidence = (town: Town, report: Report, actor: string, sent: Sent): void => {
  checkDraft(report, actor);
  checkRow(report, sent);
  if (sent.necessary !== true) refuse(400, 'Confirm that this evidence is necessary.');
  // Counted before the file is stored. A report with seven files takes one more, and the next is
  // refused without leaving a stray file.
  if (report.files.length >= 8) refuse(400, 'Eight files are the most for one report.');
  changeRow(report, {
    files: [...report.files, attach(town, fileFrom(sent) ?? refuse(400, 'Choose a PDF or image up to 4 MB.'))],
  });
  // The new file has no mark of the draft's account until this runs.
  ownEvidence(town, report);
};

/**
 * Stricter than reviews. A lead or administrator who steps in must first hand the report to
 * themselves, and can acknowledge it after that.
 */
const checkNamed = (report: Report, actor: string, status: Report['status']): void => {
  if (report.reviewerId !== actor) refuse(403, 'Only the named reviewer does this.');
  if (report.status !== status) refuse(409, `This report is ${report.status}.`);
};

/** The caller has checked that `actor` reviews the report. */
export const reviewSteps: Record<string, (town: Town, report: Report, actor: string, sent: Sent) => void> = {
  acknowledge(town, report, actor) {
    checkNamed(report, actor, 'submitted');
    changeRow(report, { status: 'acknowledged', acknowledgedAt: town.clock.stamp() });
    tellOf(town, report, report.reporter, actor, 'Your private report was acknowledged');
  },
  resolve(town, report, actor, sent) {
    // A report cannot go straight from submitted to resolved. After a handoff the new reviewer has
    // to acknowledge it again before writing a follow-up.
    checkNamed(report, actor, 'acknowledged');
    const words = text(sent.response, 2000) || refuse(400, 'Write the follow-up.');
    // Keep the follow-up that an earlier reviewer wrote.
    changeRow(report, { status: 'resolved', response: [report.response, words].filter(Boolean).join('\n\n') });
    tellOf(town, report, report.reporter, actor, 'A follow-up to your private report was recorded');
  },
  // Does without checkNamed, so that those who take over from a lost reviewer can use it. The
  // status is not asked either: a resolved report is opened again this way and keeps its earlier
  // follow-up.
  handoff(town, report, actor, sent) {
    const reviewerId = reviewerFrom(town, report, sent.reviewerId);
    if (reviewerId === report.reviewerId) refuse(400, 'Choose a different reviewer.');
    const handoff = {
      at: town.clock.stamp(),
      reason: text(sent.reason, 1500) || refuse(400, 'Write the context of this handoff.'),
    };
    // Goes back to submitted and clears the time of acknowledgement, because that belonged to the
    // previous reviewer. The reasons of all handoffs are kept in order.
    changeRow(report, {
      reviewerId,
      status: 'submitted',
      acknowledgedAt: undefined,
      handoffs: [...report.handoffs, handoff],
    });
    tellOf(town, report, reviewerId, actor, 'A private report was handed to u');
    tellOf(town, report, report.reporter, actor, 'Your private report has another reviewer');
  },
  moderation(town, report, actor, sent) {
    // A report is referred at most once; a repeat changes nothing and opens no second case.
    if (report.moderationId) return;
    const body = text(sent.summary, 3000) || refuse(400, 'Write the summary for moderation.');
    const subject = `Referral from the crew of ${titleOfShow(town, report.show)}`;
    // The case is opened in the reviewer's name with their own summary and the show's title. The
    // text of the report is not copied into it.
    changeRow(report, { moderationId: openCase(town, { account: actor, category: 'safety', subject, body }).id });
  },
};
