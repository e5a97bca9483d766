/** Sending a work inquiry, the inbox, and acting in a thread. */

import { Hono } from 'hono';
import { validDay } from '../../../site/kit/time/show-days.ts';
import { inquiryPurposes } from '../../../site/pages/shared/directory-options.ts';
import { keysOf } from '../../../site/pages/shared/page-vocabulary.ts';
import type { InquiryComposer, InquiryInbox } from '../../../site/records/directory-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { Account } from '../../account/people.ts';
import { cityOf } from '../../cities/scenes.ts';
import { countsOf } from '../../community/standing.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  member,
  once,
  oneOf,
  ownedBy,
  refuse,
  text,
} from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { comingShows } from '../../shows/listings.ts';
import { openCase } from '../../staff/cases.ts';
import { matcher, paged } from '../access/listing.ts';
import {
  type Inquiry,
  inquiryHref,
  inquirySummary,
  inquiryView,
  moveInquiry,
  moves,
  openInquiry,
  rightsIn,
} from './inquiries.ts';
import { canInquire, contactsOf, isAdult, listingFrom, listingOf, whoIs } from './listings.ts';

/**
 * Shared by the form and the sending, so that both refuse the same listings. `ghost` is only
 * passed on: the form reports it, and sending refuses it.
 */
const askedIn = (call: Call) => {
  const { town } = call.var;
  const viewer = member(call);
  const listing = listingFrom(town, call.req.param());
  if (!canInquire(town, viewer, listing)) refuse(403, 'This listing is not accepting in-app inquiries.');
  if (contactsOf(town, listing).includes(viewer.id)) refuse(403, 'U answer the inquiries of this listing yourself.');
  return { town, viewer, listing, ghost: town.profiles.get(viewer.id)?.privacy === 'ghost' };
};

/**
 * Also used by `termsFrom` to check a chosen show, so a show cancelled after the form was opened
 * is refused.
 */
const upcoming = (town: Town): InquiryComposer['events'] =>
  comingShows(town)
    .filter(({ status }) => status !== 'cancelled')
    .map(({ id, title, date, sceneId }) => ({ id, title, date, city: cityOf(town, sceneId) }));

const centsFrom = (sent: unknown): number => {
  // Removes a leading dollar sign and those commas that stand before exactly three digits:
  // “$1,250.50” becomes “1250.50”, while “12,50” keeps its comma and fails the next test.
  const typed = text(sent).replace(/^\$|,(?=\d{3}\b)/g, '');
  // Rounding is needed because the product of a decimal fraction and 100 can fall just beside a
  // whole number. “1250.50” gives 125050 cents.
  const cents = /^\d{1,7}(\.\d{1,2})?$/.test(typed) ? Math.round(Number(typed) * 100) : 0;
  // Zero stands for unreadable input and for a typed “0.00”, so both are refused.
  return cents || refuse(400, 'Enter the proposed amount in US dollars, such as 125.00.');
};

const dateFrom = (town: Town, sent: unknown): string => {
  const date = text(sent);
  if (!validDay(date)) refuse(400, 'Enter the proposed date, or choose “Date not decided”.');
  // Compares the two days as text. Today is still accepted.
  return date < town.clock.day() ? refuse(400, 'The proposed date has passed.') : date;
};

/**
 * Checks the sent form against the listing as it is now, not as it was when the form was opened.
 * The first failing check ends the request, so nothing is stored from a partly valid form.
 */
const termsFrom = (town: Town, listing: string, sent: Record<string, unknown>) => {
  const { roles, availability } = listingOf(town, listing);
  const budgetState = oneOf(['undecided', 'amount', 'unpaid'], sent.budgetState, 'Choose a budget status.');
  const purpose = oneOf(keysOf(inquiryPurposes), sent.purpose, 'Choose a purpose.');
  // The listing's availability decides here: `collaboration` and `both` allow unpaid proposals,
  // while `paid` and `unknown` do not.
  if (budgetState === 'unpaid' && availability !== 'collaboration' && availability !== 'both')
    refuse(400, 'Unpaid proposals are only available for listings open to collaboration.');
  if (budgetState === 'unpaid' && purpose === 'paid_work')
    refuse(400, 'Paid work cannot be an unpaid proposal. Change the purpose or the budget.');
  // The id is only checked. The thread keeps the title, city and date that were sent along with
  // it, and a project without a show sends no id.
  if (sent.eventId && !upcoming(town).some(({ id }) => id === sent.eventId))
    refuse(400, 'This show is no longer coming up.');
  return {
    purpose,
    role: oneOf(roles, sent.role, 'Choose a service that this listing offers.'),
    eventTitle: text(sent.eventTitle, 160) || refuse(400, 'Name the show or project.'),
    city: text(sent.city, 150) || refuse(400, 'Name the city or general area.'),
    date: sent.dateState === 'undecided' ? '' : dateFrom(town, sent.date),
    budgetState,
    budgetAmount: budgetState === 'amount' ? centsFrom(sent.budgetAmount) : 0,
    message: text(sent.message, 2000) || refuse(400, 'Say what u need.'),
  };
};

const inquiryIn = (call: Call): Inquiry => {
  const { town } = call.var;
  const viewer = member(call);
  const inquiry = town.workInquiries.get(call.req.param('id') ?? '');
  // A missing thread and one that the viewer may not read get the same answer, so the reply does
  // not reveal that the thread exists.
  return inquiry && rightsIn(town, viewer, inquiry).reads ? inquiry : refuse(404, 'This inquiry is not available.');
};

const markSeen = (town: Town, { id }: Account, inquiry: Inquiry): void => {
  // Sets the count that `inquirySummary` compares, then clears the viewer's notices that link to
  // this thread. Other readers' counts and notices stay as they are.
  inquiry.seen[id] = inquiry.messages.length;
  for (const notice of ownedBy(town.notices, id)) if (notice.href === inquiryHref(inquiry)) notice.seen = true;
};

/** Reports a thread to the staff. The other side is not told. */
const report = (town: Town, { id: account }: Account, inquiry: Inquiry, said: string): void => {
  const submittedReference = `directory-inquiry:${inquiry.id}`;
  // From here on administrators can read the thread, through `reads` in `rightsIn`. It gives them
  // no part in it, so they still cannot reply.
  inquiry.reported = true;
  // The same words from the same account about the same thread open no second case. Different
  // words do, and so does a report from another reader.
  if (
    ownedBy(town.cases, account).some(
      (held) => held.submittedReference === submittedReference && held.messages[0]?.body === said,
    )
  )
    return;
  const routing = [{ href: inquiryHref(inquiry), label: 'Open the work inquiry' }];
  openCase(town, {
    account,
    category: 'safety',
    subject: 'Reported work inquiry',
    body: said,
    submittedReference,
    routing,
  });
};

export const routes = new Hono<Env>()
  .get('/directory-contact/:kind/:id', (call) => {
    // Missing proof of age does not refuse the form. It is sent as `adultConfirmed`, and the
    // refusal comes with the post.
    const { town, viewer, listing, ghost } = askedIn(call);
    const { availability, roles } = listingOf(town, listing);
    return call.json({
      target: { ...whoIs(town, listing), availability, roles },
      adultConfirmed: isAdult(town, viewer.id),
      ghost,
      events: upcoming(town),
      requestId: crypto.randomUUID(),
    } satisfies InquiryComposer);
  })
  .post('/directory-contact/:kind/:id', async (call) => {
    const sent = await body(call);
    const { town, viewer, listing, ghost } = askedIn(call);
    if (!isAdult(town, viewer.id)) refuse(403, 'Confirm u are 18+ before sending a work inquiry.');
    if (ghost) refuse(403, 'Change to Public or Private before sending a request that shares your name.');
    // Runs only when `once` calls it, so the terms are checked and the thread is created together
    // under the request's id.
    const open = () => openInquiry(town, { account: viewer.id, listing, ...termsFrom(town, listing, sent) }).id;
    return call.json({ id: await once(town, viewer, sent.requestId, open) } satisfies Made);
  })
  .get('/work-inquiries', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const { q, box, status, page } = call.req.query();
    const matches = matcher(q);
    const lastWord = ({ messages }: Inquiry) => messages.at(-1)?.at ?? 0;
    const found = [...town.workInquiries.values()].filter((inquiry) => {
      const { mine, takesPart } = rightsIn(town, viewer, inquiry);
      // Each box drops the other side's threads: `received` drops those the viewer started, `sent`
      // those they answer. Any other value keeps both. Reported threads do not appear for
      // administrators, who reach them through the link in the case.
      if (!takesPart || box === (mine ? 'received' : 'sent') || (status && inquiry.status !== status)) return false;
      const names = [inquiry.listing, `person:${inquiry.account}`].map((key) => whoIs(town, key).name);
      return matches(
        inquiry.eventTitle,
        inquiry.city,
        names,
        inquiry.messages.map(({ text }) => text),
      );
    });
    // Newest message first. Sorting in place is harmless to the store, since `found` is a new
    // array.
    const { items, ...paging } = paged(
      found.sort((one, other) => lastWord(other) - lastWord(one)),
      page,
      20,
    );
    return call.json({
      ...paging,
      items: items.map((inquiry) => inquirySummary(town, viewer, inquiry)),
    } satisfies InquiryInbox);
  })
  .get('/work-inquiries/:id', (call) => call.json(inquiryView(call.var.town, member(call), inquiryIn(call))))
  .post('/work-inquiries/:id', async (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const sent = await body(call);
    // Looked up after the body has arrived, so the rights are those that hold at the moment of
    // acting.
    const inquiry = inquiryIn(call);
    const action = oneOf(['seen', 'report', ...keysOf(moves)], sent.action, 'There is no such action.');
    const message = text(sent.message, 2000);
    // Reading and reporting do not change the revision, so that an open reply form stays valid.
    if (action !== 'seen')
      await once(town, viewer, sent.requestId, () => {
        if (action === 'report')
          return report(town, viewer, inquiry, message || refuse(400, 'Describe what admins should review.'));
        // Stops a move written against an older state: a form opened at revision 3 is refused once
        // the other side's reply has made it 4. Reports returned above and are accepted at any
        // revision.
        checkRevision(sent.revision, inquiry.revision, 'This inquiry has a newer message.');
        return moveInquiry(town, viewer, inquiry, action, message);
      });
    else if (String(sent.revision) === String(inquiry.revision)) markSeen(town, viewer, inquiry);
    return call.json(countsOf(town, viewer));
  });
