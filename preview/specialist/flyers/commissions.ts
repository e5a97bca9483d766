/** A flyer commission is a task with an agreement: what is stored of it, and what other rooms ask about it. */
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { dayInZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  ArtworkVersion,
  BoardState,
  Claim,
  ClaimAttempt,
  ClaimWindow,
  DeadlineChange,
  FlyerAgreement,
  FlyerPayment,
  FlyerTerms,
  OfferedQuote,
  ShowFacts,
} from '../../../site/records/flyer-records.ts';
import type { Timestamp } from '../../../site/records/show-records.ts';
import type { TaskFile } from '../../../site/records/task-records.ts';
import { admissionPrice } from '../../../site/shows/shared/show-price.ts';
import { currentDelivery, factLabels } from '../../../site/specialist/flyers/flyer-rules.ts';
import type { Account } from '../../account/people.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { personOf } from '../../crew/crew-members.ts';
import { changeTask, reviewersOf, type Task, tellOfTask } from '../../production/tasks/tasks.ts';
import { refuse } from '../../server/http.ts';
import { canEditShow, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { showNamed } from '../desk-facts.ts';

export interface Attempt extends ClaimAttempt {
  artist: string;
  extensions: DeadlineChange[];
  commission: Pick<FlyerAgreement, 'terms' | 'acceptedVersion' | 'payment'>;
  deliveries: ArtworkVersion[];
  files: TaskFile[];
}

/** The commission's place on the open board. */
export interface Posting extends ClaimWindow {
  eligibility: string;
  current?: (Claim & Pick<Attempt, 'extensions'>) | undefined;
  paused: boolean;
  attempts: Attempt[];
  quotes: (OfferedQuote & { artist: string; terms: FlyerTerms })[];
}

export interface Commission extends FlyerAgreement {
  schema: number;
  accepted: { version: number; at: Timestamp; terms: FlyerTerms }[];
  /** Why the present terms were written. */
  reason?: string;
  delivery?: NonNullable<FlyerAgreement['delivery']> & { note: string };
  /** `src` is the address of the published flyer. */
  publication?: NonNullable<FlyerAgreement['publication']> & { note: string; src: string };
  /** When the present terms were written. */
  written: string;
  /** The payment under earlier terms, once `payment` is about newer ones. */
  paidEarlier?: FlyerPayment;
  open?: Posting;
}

/** A flyer task, and the member who works with it. */
export interface FlyerAtWork {
  town: Town;
  account: Account;
  task: Task;
}

export const isFlyer = ({ kind, optionalPhase }: Task): boolean => kind === 'flyer' && !optionalPhase;

export const agreementOf = ({ commission }: Task): Commission =>
  commission ?? refuse(409, 'This older job has no commission terms. Use its assignment page.');

/** Nobody decides on their own artwork or their own pay. */
export const flyerRights = ({ town, account, task }: FlyerAtWork) => {
  const { assign, manage, review, financial, admin } = showRights(town, account, task.show, []);
  const own = task.assignee === account.id;
  return {
    own,
    manage: assign,
    canManage: manage,
    canReview: review && !own,
    canPublish: assign && canEditShow(town, account, task.show),
    canPay: financial && !own,
    canRecordPaid: admin && !own,
  };
};

export const factsOf = (town: Town, id: string): ShowFacts => {
  const show = showNamed(town, id);
  const price = admissionPrice(show);
  const doors = show.doorsTime || show.doors || '';
  return {
    title: show.title,
    lineup: confirmedLineup(town, show).join(' / '),
    date: dayLabel(show.date),
    venue: show.venue ?? '',
    doors: clockText(doors) || doors,
    age: show.age ?? '',
    price: price.type === 'unknown' ? '' : price.label,
    ticketUrl: show.url || (show.ticketing?.state === 'no_ticket' ? 'No advance tickets' : ''),
  };
};

export const factsChanged = (town: Town, { show, commission }: Task): boolean => {
  const now = commission && factsOf(town, show);
  return Object.keys(factLabels).some((key) => now?.[key] !== commission?.terms.facts[key]);
};

export const boardStateOf = ({ status }: Task, { current, paused }: Posting): BoardState => {
  if (status === 'cancelled') return 'closed';
  return current ? (paused ? 'paused' : 'claimed') : 'open';
};

export const owesHandoff = (task: Task): boolean =>
  task.status === 'final_ready' && Boolean(task.commission) && !currentDelivery(task);

/** Whether the approved version may be published. A commission must also be handed over, and its terms allow it. */
export const mayGoOut = (task: Task): boolean =>
  task.status === 'final_ready' && !owesHandoff(task) && (task.commission?.terms.publicUse ?? true);

/** Whom a version is credited to: the agreed name, unless somebody else had the task when it was made. */
export const creditName = (town: Town, { commission, madeBy, assignee }: Task, version: string): string =>
  !madeBy?.[version] && commission?.terms.credit.name
    ? commission.terms.credit.name
    : (personOf(town, madeBy?.[version] ?? assignee)?.name ?? '');

/** The task fields that follow from the terms: the fee, and the next deadline. */
export const taskFieldsOf = (task: Pick<Task, 'submittedAt'>, { terms, open }: Commission): Partial<Task> => {
  const next = (!task.submittedAt && (open?.current?.deadline ?? terms.draftDue)) || terms.finalDue;
  return {
    due: next && dayInZone(Date.parse(next), terms.timeZone),
    dueOffset: undefined,
    pay: { payoutBasis: 'flat', expectedPayout: terms.fee, payoutCurrency: terms.currency },
  };
};

/** Saves a change that is not a step of the task: raises the revision, and notifies the artist and the reviewers. */
export const changeCommission = (
  town: Town,
  task: Task,
  actor: string,
  news: string,
  changes?: Partial<Task>,
): void => {
  changeTask(town, task, actor, news, { ...taskFieldsOf({ ...task, ...changes }, agreementOf(task)), ...changes });
  tellOfTask(town, task, [task.assignee, ...reviewersOf(town, task)], actor, news);
};
