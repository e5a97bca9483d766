/** First-party measurement: what members allow, what their pages report, and their feedback about pages. */
import { Hono } from 'hono';
import type {
  MeasurementChoice,
  MeasurementEvent,
  MeasurementPreferences,
  PageFeedback,
  TicketClick,
} from '../../site/records/measurement-records.ts';
import { body, checkRevision, type Env, member, once, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { Account } from './people.ts';

/**
 * One counted use of a page. The id of the request is not in the record; it is part of the key
 * under which keep stores it.
 */
export interface Measured extends Omit<MeasurementEvent, 'type' | 'requestId'> {
  account: string;
  at: number;
  /**
   * ticket_out is added here because pages can't report it through the general event route. It has
   * a route of its own.
   */
  type: MeasurementEvent['type'] | 'ticket_out';
}

/**
 * Stored by account and page, so a member has at most one answer per page.
 */
export interface Feedback {
  account: string;
  at: number;
  surface: string;
  outcome: string;
  reason: string;
}

const rule =
  'K.X counts what its own pages are used for: visits, searches for a show and ticket links that were opened. Nothing goes to other companies, nobody is ranked, and no private text is read.';

export const stores = () => ({
  /** The rule in force; a new version asks for everybody's acknowledgement again. */
  measurementRule: { version: 1, notice: rule },
  /** By account: the choice, and the version of the rule it was made under. */
  measurementChoices: new Map<string, { account: string; enabled: boolean; version: number }>(),
  measured: new Map<string, Measured>(),
  /** Each member's answer about each page. */
  feedback: new Map<string, Feedback>(),
});

/**
 * Only the rule changes; the stored choices keep the version they were made under. After a change
 * from 1 to 2, members with a role are no longer measured until they acknowledge version 2, while
 * for members without one an earlier choice stays in force.
 */
export const changeRule = (town: Town): void => {
  const version = town.measurementRule.version + 1;
  town.measurementRule = { version, notice: `${rule} Version ${version}: visits are forgotten after a year.` };
};

/**
 * Both events and feedback are checked against this list. A page that is missing here has its
 * events dropped silently and its feedback refused.
 */
const surfaces = [
  ...['shows', 'search', 'feed', 'profile', 'book', 'resources'],
  ...['phases', 'staff_desk', 'show_sheet', 'exports', 'work'],
];
const outcomes = ['helpful', 'not_helpful', 'dismissed'];

/**
 * The one place that decides whether a member is measured. With a role, enabled follows from
 * having acknowledged the current version; without one, it is the member's own choice and off
 * until made.
 */
const preferencesOf = (town: Town, { id }: Account): MeasurementPreferences => {
  const { version, notice } = town.measurementRule;
  const roles = town.profiles.get(id)?.roles ?? [];
  const choice = town.measurementChoices.get(id);
  const required = roles.length > 0;
  // Without a choice the left side is undefined, so a new member has acknowledged nothing.
  const acknowledged = choice?.version === version;
  return {
    notice,
    required,
    roles,
    acknowledged,
    enabled: required ? acknowledged : (choice?.enabled ?? false),
    needsAcknowledgement: required && !acknowledged,
    surfaces,
    version,
  };
};

/**
 * Deleting from a map while walking through it is fine: the remaining entries are still visited.
 */
const removeMeasured = (town: Town, account: string): void => {
  for (const [id, event] of town.measured) if (event.account === account) town.measured.delete(id);
};

/** Stores an event once, if the member allows measurement. */
const keep = (town: Town, account: Account, id: unknown, event: Omit<Measured, 'account' | 'at'>): void => {
  // Returns without an error, so a page gets the same empty answer whether or not the event was
  // kept.
  if (!preferencesOf(town, account).enabled || !surfaces.includes(event.surface)) return;
  // The key joins account, request and type, as in a1:r7:visit. A repeated request finds its key
  // taken and changes nothing, while the same request id with another type is a separate event. A
  // missing id is refused, as unrelated events would share a key.
  const key = `${account.id}:${text(id, 80) || refuse(400, 'A request id is missing.')}:${event.type}`;
  if (!town.measured.has(key)) town.measured.set(key, { ...event, account: account.id, at: town.clock.now() });
};

export const routes = new Hono<Env>()
  .get('/measurements/preferences', (call) => call.json(preferencesOf(call.var.town, member(call))))
  .post('/measurements/preferences', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { confirm, version, acknowledge, enabled, requestId } = await body<MeasurementChoice>(call);
    await once(town, account, requestId, () => {
      const { required, version: current } = preferencesOf(town, account);
      // The version sent must be the one in force, so nobody acknowledges a text that was replaced
      // while they were reading.
      checkRevision(version, current, 'The measurement rule changed since you read it.');
      if (!confirm) refuse(400, 'Confirm your choice first.');
      if (required && !acknowledge) refuse(400, 'Acknowledge the measurement rule to continue.');
      // A member with a role is stored as enabled whatever was sent. The version kept here is what
      // later shows whether the acknowledgement is still current.
      town.measurementChoices.set(account.id, {
        account: account.id,
        enabled: required || Boolean(enabled),
        version: current,
      });
      // Saying no also removes what was counted before. This applies to members without a role and
      // leaves their feedback alone.
      if (!required && !enabled) removeMeasured(town, account.id);
    });
    return call.json({});
  })
  .post('/measurements/feedback', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<Extract<PageFeedback, { surface: string }> & { action: string }>(call);
    // Handled before the checks below, because a removal names neither a page nor a response.
    if (sent.action === 'remove_own') {
      for (const [key, { account: by }] of town.feedback) if (by === account.id) town.feedback.delete(key);
      return call.json({});
    }
    const { surface = '', outcome = '', reason = '' } = sent;
    if (!surfaces.includes(surface) || !outcomes.includes(outcome)) return refuse(400, 'Choose a page and a response.');
    if (outcome === 'dismissed' && !reason) return refuse(400, 'Choose a reason for dismissing.');
    await once(town, account, sent.requestId, () => {
      const feedback = { account: account.id, at: town.clock.now(), surface, outcome, reason };
      // The key has no request id, so a new answer about the same page replaces the earlier one.
      town.feedback.set(`${account.id}:${surface}`, feedback);
    });
    return call.json({});
  })
  .post('/measurements/event', async (call) => {
    const { requestId, type, surface = '', ...about } = await body<MeasurementEvent>(call);
    // Lists the types a page may report. ticket_out is refused here, so its fixed page and fields
    // can't be bypassed.
    if (type !== 'visit' && type !== 'discovery_start' && type !== 'show_view')
      return refuse(400, 'This is not measured.');
    keep(call.var.town, member(call), requestId, { type, surface, ...about });
    return call.json({});
  })
  .post('/measurements/ticket-out', async (call) => {
    const { requestId, attemptId, eventId = '' } = await body<TicketClick>(call);
    // The page is fixed to shows, so the check against surfaces passes and what remains to decide
    // is the member's permission.
    keep(call.var.town, member(call), requestId, {
      type: 'ticket_out',
      surface: 'shows',
      eventId,
      ...(attemptId && { attemptId }),
    });
    return call.json({});
  });
