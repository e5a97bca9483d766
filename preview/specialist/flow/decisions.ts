/** What waits for a member's approval. Nothing is stored here: each decision is made where its record is kept. */

import { path } from '../../../site/kit/answers.ts';
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import { nightInZone } from '../../../site/kit/time/scene-clock.ts';
import { assignmentPath, awaitsReview } from '../../../site/production/shared/work-task.ts';
import type { Decisions, PendingDecision } from '../../../site/records/flow-records.ts';
import type { Account } from '../../account/people.ts';
import { campaignStatus } from '../../booking/promo-items.ts';
import { itemHref } from '../../booking/promotion/items.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import type { WorkItem } from '../../crew/desk-work.ts';
import { deskHref } from '../../operations/desk-news.ts';
import { isArchived } from '../../pages/teams.ts';
import { decideDate, decisionHref, decisionsFor, waitingDecisions } from '../../production/guide/date-requests.ts';
import { guideOf, keptPhase } from '../../production/guide/guides.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import { reviewTeam } from '../../production/guide/phases.ts';
import { reviewPhase } from '../../production/guide/reviews.ts';
import { checkProduction, productionOf, showAtWork } from '../../production/productions.ts';
import { moveTask, plannedMove } from '../../production/tasks/moves.ts';
import { blockersOf } from '../../production/tasks/prerequisites.ts';
import { checkTask, isOpenWork, reviewersOf, type Task, taskFor, tasksOn } from '../../production/tasks/tasks.ts';
import { visibleTasks } from '../../production/tasks/views.ts';
import type { Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { holds, isAdministrator, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isOff, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { accessOf, photoAssignments, photoHref, photoReviewers, photoRights } from '../photography/assignments.ts';
import { batchHref } from '../photography/batches.ts';
import { projectsAt, standingOf, videoHref } from '../video/projects.ts';

/** Here `show` is still the show's id. Its title replaces it later. */
type Source = (town: Town, account: Account) => (Omit<PendingDecision, 'bulk' | 'detail'> & Partial<PendingDecision>)[];

/**
 * Used twice: to flag a task in the list, and again in approveBatch, because a task may have
 * gained a blocker or left review since the list was loaded. Copy items also have the kind promo,
 * but they are not tasks and keep the default of false.
 */
const isBulk = (town: Town, task: Task): boolean =>
  ['promo', 'decision'].includes(task.kind) && task.status === 'review' && !blockersOf(town, task).length;

/**
 * Used when no open task names the waiting one as a dependency.
 */
const heldUpByKind = {
  flyer: 'The show’s artwork',
  coverage: 'Photo coverage of the show',
  promo: 'This part of the promotion',
  // No other work depends on a decision task.
  decision: '',
};

/**
 * A coverage task can appear at two stages: while it awaits review, and again once it is accepted
 * and still needs confirmation. Tasks of an optional phase are left out.
 */
const tasks: Source = (town, account) =>
  visibleTasks(town, account)
    .filter(({ task, rights }) => rights.review && !task.optionalPhase)
    .filter(({ task }) => awaitsReview(task) || (task.kind === 'coverage' && task.status === 'accepted'))
    .map(({ task }) => {
      const { id, kind, title, show, due, assignee, revision } = task;
      // Open tasks of the same show that depend on this one. If "Print posters" and "Book ads" do,
      // the item says it blocks "Print posters, Book ads". With none, the joined text is empty and
      // the wording by kind takes over.
      const waiting = tasksOn(town, show).filter((other) => isOpenWork(other) && other.dependencies.includes(id));
      return {
        id,
        kind,
        title,
        show,
        revision,
        href: assignmentPath(id),
        bulk: isBulk(town, task),
        when: due || (town.shows.get(show)?.date ?? ''),
        by: personOf(town, assignee)?.name ?? '',
        owner: personOf(town, reviewersOf(town, task)[0])?.name ?? reviewTeam,
        blocks: waiting.map(({ title }) => title).join(', ') || heldUpByKind[kind],
        detail:
          task.status === 'accepted' ? 'Accepted, and waiting for confirmation.' : (task.lastDecision?.note ?? ''),
      };
    });

/**
 * A decision with a phase is a submitted phase, and one without is a date request. The ids made
 * here, the phase id or "date" followed by a colon and the show id, are taken apart again in
 * decide, so both places have to change together.
 */
const guide: Source = (town, account) =>
  decisionsFor(town, account).map((decision) => {
    const { show, phase, due } = decision;
    // The revision is the production's, for phases as well as dates, because decide checks it with
    // checkProduction.
    const { revision, dateRequest } = productionOf(town, show);
    const shared = { show, revision, owner: reviewTeam, href: decisionHref(decision) };
    if (phase)
      return {
        ...shared,
        id: `${phase.id}:${show}`,
        kind: 'phase',
        title: phase.title,
        when: due ?? '',
        by: personName(town, keptPhase(guideOf(town, show), phase.id).submissions.at(-1)?.by),
        blocks: 'The next phase of the show guide',
      };
    // The first date asked for also serves as the deadline for sorting. The venue ids are passed
    // along so that decisionsOf can supply the names of those venues.
    const { dates, venueIds, requestedVenue, by } = dateRequest;
    const venue = town.shows.get(show)?.venue;
    return {
      ...shared,
      id: `date:${show}`,
      kind: 'date',
      title: 'Approve the show date',
      dates,
      venueIds,
      when: dates[0] ?? '',
      by: personName(town, by),
      detail: [
        venue ? `Venue so far: ${venue}` : 'No venue so far',
        requestedVenue && `Also asked for: ${requestedVenue}`,
      ]
        .filter(Boolean)
        .join(' · '),
      blocks: 'Passing any phase, and the announcement',
    };
  });

/**
 * Who sees an item depends on the review right for its own show, so one member may see copy for
 * some shows and not for others.
 */
const copy: Source = (town, account) =>
  [...town.promoItems.values()]
    .filter((item) => campaignStatus(item) === 'needs_review' && showRights(town, account, item.show, []).review)
    .map(({ id, show, title, due, author, revision }) => ({
      id,
      show,
      title,
      revision,
      kind: 'promo',
      when: due,
      by: personName(town, author),
      owner: personOf(town, productionOf(town, show).lead)?.name ?? reviewTeam,
      blocks: 'Publishing this copy',
      href: itemHref({ id, show }),
    }));

/**
 * Only administrators get these. The requester shown is whoever made the latest entry in the
 * line's history, and a line without a due date is sorted by its show's date.
 */
const expenses: Source = (town, account) =>
  [...town.payLines.values()]
    .filter(({ status }) => status === 'approval_requested' && isAdministrator(account))
    .map(({ id, show, revision, terms: { payee, due, amount }, history }) => ({
      id,
      show,
      revision,
      kind: 'expense',
      title: `Expense for ${payee}`,
      detail: moneyLabel(amount),
      when: due || (town.shows.get(show)?.date ?? ''),
      by: personName(town, history.at(-1)?.by),
      owner: 'An administrator',
      blocks: 'Committing this money',
      href: deskHref(show, `budget/cost-${id}`),
    }));

/**
 * Two things wait here: access for an accepted photographer, and photo batches that were handed
 * in. Both need the review right for photos of that show.
 */
const photos: Source = (town, account) => {
  const reviews = (show: string) => photoRights(town, account, show).review;
  const dateOf = (show: string) => town.shows.get(show)?.date ?? '';
  // The first of the reviewers found becomes the owner, with the review team's name as the
  // fallback. Whoever offered the assignment is passed in, as it bears on who may review.
  const waiting = (show: string, photographer: string, offeredBy?: string) => ({
    show,
    kind: 'coverage' as const,
    when: dateOf(show),
    by: personName(town, photographer),
    owner: personOf(town, photoReviewers(town, show, offeredBy)[0])?.name ?? reviewTeam,
  });
  const assignments = photoAssignments(town);
  // Access matters only up to the show, so assignments of past shows drop out. An unknown show has
  // an empty date, which sorts before any day and drops out too.
  const access = assignments
    .filter(
      ({ accepted, file, show }) =>
        accepted && file.terms && dateOf(show) >= nightInZone(town.clock.now()) && reviews(show),
    )
    .filter((one) => ['pending', 'out_of_date'].includes(accessOf(town, one)))
    .map(({ id, show, title, owner, by, revision }) => ({
      ...waiting(show, owner, by),
      id: `access:${id}`,
      revision,
      title: `Confirm access for ${title}`,
      blocks: 'The photographer’s access and delivery',
      href: photoHref(id),
    }));
  // There is no date limit here, since photos are usually handed in after the show.
  const batches = [...town.photoBatches.values()]
    .filter(({ status, show }) => status === 'submitted' && reviews(show))
    .map((batch) => ({
      ...waiting(batch.show, batch.account, assignments.find(({ id }) => id === batch.assignment)?.by),
      id: batch.id,
      revision: batch.revision,
      title: `Photo batch ${batch.version}`,
      detail: batch.note,
      blocks: 'The show’s gallery',
      href: batchHref(batch),
    }));
  return [...access, ...batches];
};

/** Only a project's named reviewer decides. */
const videos: Source = (town, account) =>
  projectsAt(town, account)
    .filter(({ rights }) => rights.review)
    .flatMap(({ project, video }) => {
      const { reviewPending, rightsPending } = standingOf(project, video);
      // Each row holds whether the step waits, its name and its page. The name goes into both id
      // and title, so a project with a waiting cut and waiting rights gives two items with
      // different ids.
      const steps = [
        [reviewPending, 'cut', videoHref(project.id, 'versions')],
        [rightsPending, 'rights', videoHref(project.id, 'release')],
        [video.companion?.state === 'submitted', 'companion clip', path`#/work/companion/${project.id}`],
      ] as const;
      return steps
        .filter(([waits]) => waits)
        .map(([, what, href]) => ({
          id: `${what}:${project.id}`,
          kind: 'decision',
          show: video.eventId ?? '',
          revision: video.revision,
          title: `Review the ${what} of ${project.title}`,
          when: project.brief.due,
          owner: personName(town, account.id),
          by: personName(town, project.edit.owner),
          blocks: 'Publishing it',
          href,
        }));
    });

/**
 * Has to run while show is still an id, because isOff looks the show up by it. Items without a
 * show, such as a video project not tied to an event, are kept.
 */
const waitingIn = (sources: Source[], town: Town, account: Account) =>
  sources.flatMap((source) => source(town, account)).filter(({ show }) => !show || !isOff(town, show));

/** Photo and video decisions, as the production desk's Reviews lists them. */
export const mediaReviews = (town: Town, account: Account): WorkItem[] =>
  waitingIn([photos, videos], town, account).map(({ show, title, href, kind, when, by }) => ({
    show,
    title: kind === 'coverage' && by ? `${by} · ${title}` : title,
    href,
    type: kind === 'coverage' ? 'Photography' : 'Video',
    ...(when && { due: when }),
  }));

/** The most pressing first. */
export const pendingDecisions = (town: Town, account: Account): PendingDecision[] =>
  waitingIn([tasks, guide, copy, expenses, photos, videos], town, account)
    .map((item) => ({ bulk: false, detail: '', ...item, show: item.show && titleOfShow(town, item.show) }))
    .sort((one, other) => (one.when || '9').localeCompare(other.when || '9'));

export const decisionsOf = (town: Town, account: Account): Decisions => {
  const items = pendingDecisions(town, account);
  // Venue ids from the date requests this member can decide. An operations lead gets the other
  // venues as well, and archived venues are left out for both.
  const asked = items.flatMap(({ venueIds = [] }) => venueIds);
  return {
    items,
    venues: [...town.venues.values()]
      .filter(({ id }) => (holds(account, 'operations_lead') || asked.includes(id)) && !isArchived(town, `venue:${id}`))
      .map(({ id, name }) => ({ id, name })),
  };
};

/** Approves all of these tasks, or none if one of them is refused. */
const approveBatch = (town: Town, account: Account, items: Sent[]) => {
  // Every check runs while this set is being built, and a refusal ends the request before the loop
  // below has moved anything. That is what makes the batch all or nothing. The set also counts a
  // task object once if it was sent twice.
  const batch = new Set(
    items.map((item) => {
      const task = taskFor(town, account, text(item?.id));
      checkTask(task, item.revision);
      // The planned move is not used. It is called so that a move that would be refused is refused
      // now and not halfway through the loop.
      plannedMove(town, account, task, 'complete');
      return isBulk(town, task) ? task : refuse(400, `“${task.title}” is decided on its own page.`);
    }),
  );
  if (!batch.size) refuse(400, 'Select the decisions you reviewed.');
  // Two promo tasks and one decision task give two kinds and are refused together.
  if (new Set([...batch].map(({ kind }) => kind)).size > 1) refuse(400, 'Approve one type of decision at a time.');
  for (const task of batch) moveTask(town, account, task, 'complete');
  return { saved: batch.size };
};

/**
 * Takes either a list of tasks under items or a single date or phase decision. Both answer with
 * the number saved.
 */
export const decide = (town: Town, account: Account, sent: Sent) => {
  if (Array.isArray(sent.items)) return approveBatch(town, account, sent.items);
  const isDate = oneOf(['date', 'phase'], sent.decision, 'Choose a decision.') === 'date';
  // Splits at the first colon: "date:low-tide-signal" gives the subject "date" and the show
  // "low-tide-signal". The part before it may hold only letters, digits and underscores, so a
  // phase id with a hyphen would not match. Without a match the show is empty.
  const [, subject, show = ''] = /^(\w+):(.+)$/.exec(text(sent.id)) ?? [];
  // Dates and phases are reviewed under different rights, so the kind of decision has to be known
  // before the show is fetched.
  const work = showAtWork(town, account, show, isDate ? 'dateReview' : 'phaseReview');
  checkProduction(work.production, sent.revision);
  // A date request has no phase and is matched as "date", the same word that guide puts in its id.
  // This catches a decision somebody else has already made.
  if (!waitingDecisions(town).some((one) => one.show === show && (one.phase?.id ?? 'date') === subject))
    refuse(409, 'This is no longer waiting for a decision.');
  // Without a chosen venue the show keeps the one it has.
  if (isDate) decideDate(work, { ...sent, venueId: sent.venueId || work.show.venueId });
  else
    reviewPhase(work, phasePlans.find(({ id }) => id === subject) ?? refuse(404, 'The guide has no such phase.'), sent);
  return { saved: 1 };
};
