/** Private messages to a band. Its owners and managers get them, and the member it named for the purpose. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import { validDay } from '../../site/kit/time/show-days.ts';
import type { BandInquiry, BandInquiryList, ContactPurpose } from '../../site/records/band-records.ts';
import { type Account, cardOf } from '../account/people.ts';
import { tell } from '../posts/notices.ts';
import { comingDay } from '../server/clock.ts';
import { body, checkRevision, type Env, once, oneOf, refuse, text } from '../server/http.ts';
import { pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { aboutBand } from './band-team.ts';
import { detailsOf, purposes } from './kits.ts';
import { isArchived, teamOf } from './teams.ts';

/**
 * The two omitted fields depend on who is looking, so inquiryFor works them out for each viewer.
 * Stored instead are the writer's account id and the band.
 */
export interface StoredInquiry extends Omit<BandInquiry, 'requester' | 'canReply'> {
  account: string;
  band: string;
}

/**
 * A Map keeps the order of insertion, and the list route relies on that to show the newest first
 * without sorting.
 */
export const stores = () => ({ bandInquiries: new Map<string, StoredInquiry>() });

const pageSize = 10;
/**
 * The 'new' status is missing because only creating an inquiry sets it; an answer cannot return to
 * it.
 */
const answers = ['reviewing', 'replied', 'declined', 'closed'] as const;

/** The members who get a band's messages for a purpose. Being an administrator is not enough. */
export const recipientsOf = (town: Town, band: string, purpose: ContactPurpose): string[] =>
  isArchived(town, `artist:${band}`)
    ? []
    : teamOf(town, `artist:${band}`).flatMap(({ account, page }) => {
        // An owner or manager gets messages for whatever purpose, another member only those for
        // which the band's details name them. The empty array makes flatMap drop everyone else.
        const { member, manage } = pageRights(town, town.accounts.get(account), page);
        return member && (manage || detailsOf(town, band).contacts[purpose] === account) ? account : [];
      });

/**
 * Uses the team as it is now, not as it was when the message came, so a member who leaves loses
 * access and a new manager gains it, old inquiries included.
 */
const mayReply = (town: Town, viewer: Account, { band, purpose }: StoredInquiry): boolean =>
  recipientsOf(town, band, purpose).includes(viewer.id);

/**
 * Shapes a stored inquiry for one viewer and leaves out the raw account and band ids. The
 * requester is shown to the recipients but not to the writer, and is missing if the writer's
 * account no longer exists.
 */
const inquiryFor = (town: Town, viewer: Account, stored: StoredInquiry): BandInquiry => {
  const { account, band, ...inquiry } = stored;
  const writer = account !== viewer.id && town.accounts.get(account);
  const requester = writer && { username: writer.username, display_name: cardOf(town, writer).display_name };
  return {
    ...inquiry,
    ...(requester && { requester }),
    canReply: mayReply(town, viewer, stored),
  };
};

export const routes = new Hono<Env>()
  .basePath('/bands/:id/inquiries')
  .get('/', (call) => {
    const { town, account, band } = aboutBand(call);
    // A missing, zero or unreadable page number becomes 1, '2.7' becomes 2 and '-3' is raised to
    // 1.
    const page = Math.max(1, Math.trunc(Number(call.req.query('page'))) || 1);
    // Writers see their own inquiries here, and recipients also those they may answer, so one list
    // serves both sides.
    const seen = [...town.bandInquiries.values()]
      .filter((one) => one.band === band.id && (one.account === account.id || mayReply(town, account, one)))
      .reverse();
    // With 25 inquiries, page 2 holds the 11th to the 20th and hasMore is true as 25 > 20; page 3
    // holds the last five and 25 > 30 is false.
    return call.json({
      items: seen.slice((page - 1) * pageSize, page * pageSize).map((one) => inquiryFor(town, account, one)),
      hasMore: seen.length > page * pageSize,
      page,
    } satisfies BandInquiryList);
  })
  .post('/', async (call) => {
    const { town, account, band } = aboutBand(call);
    const sent = await body(call);
    // Checking, storing and telling all sit in this function, which goes to once together with the
    // sender's requestId. An effect moved outside it would run for each request, whatever once
    // decides.
    const write = (): BandInquiry => {
      const purpose = oneOf(purposes, sent.purpose, 'Choose a contact purpose.');
      const recipients = recipientsOf(town, band.id, purpose);
      // A purpose without a recipient is refused before anything is stored, as nobody could read
      // or answer the message.
      if (!recipients.length) refuse(400, 'This band has not enabled this contact inbox.');
      const date = text(sent.date);
      const city = text(sent.city, 150);
      const venue = text(sent.venue, 150);
      if (date && !validDay(date)) refuse(400, 'Choose a valid date.');
      // Only a booking has its date held against the clock and needs a city and a venue. For other
      // purposes these may stay empty, though a date that is given still has to be a valid day.
      if (purpose === 'booking') comingDay(town.clock, date);
      if (purpose === 'booking' && !(city && venue)) refuse(400, 'A booking needs a city and a venue or venue plan.');
      const message = text(sent.message, 1500) || refuse(400, 'Say what u are proposing.');
      const inquiry: StoredInquiry = {
        id: crypto.randomUUID(),
        account: account.id,
        band: band.id,
        status: 'new',
        reply: '',
        revision: 1,
        purpose,
        date,
        city,
        venue,
        message,
      };
      town.bandInquiries.set(inquiry.id, inquiry);
      const news = {
        text: `${band.name} has a new ${purpose} inquiry.`,
        href: path`#/band-workspace/${band.id}/booking`,
      };
      for (const recipient of recipients)
        tell(town, { ...news, account: recipient, actor: account.id, kind: 'notification' });
      return inquiryFor(town, account, inquiry);
    };
    return call.json(await once(town, account, sent.requestId, write));
  })
  .post('/:inquiry', async (call) => {
    const { town, account, band } = aboutBand(call);
    const sent = await body(call);
    const inquiry = town.bandInquiries.get(call.req.param('inquiry'));
    // An unknown inquiry, one of another band and one the caller may not answer all get the same
    // refusal, so the answer does not tell whether the id exists.
    if (inquiry?.band !== band.id || !mayReply(town, account, inquiry))
      return refuse(403, 'Only the band’s authorized contacts can answer this inquiry.');
    // Each answer raises the revision. If two recipients both open revision 1 and one answers, the
    // other still sends 1 while 2 is stored, and so cannot overwrite an answer they have not seen.
    checkRevision(sent.revision, inquiry.revision, 'This inquiry changed since you opened it.');
    const status = oneOf(answers, sent.status, 'Choose the next status.');
    const reply = text(sent.reply, 1500);
    if (status === 'replied' && !reply) refuse(400, 'Write the reply that u are sending.');
    // The writer is told only of a real change. This has to come before Object.assign below, after
    // which the old status and reply are gone and the comparison would find no difference.
    if (status !== inquiry.status || reply !== inquiry.reply)
      tell(town, {
        account: inquiry.account,
        actor: account.id,
        kind: 'notification',
        text: `${band.name} updated your ${inquiry.purpose} inquiry.`,
        href: path`#/band-inquiry/${band.id}/${inquiry.purpose}`,
      });
    Object.assign(inquiry, { status, reply, revision: inquiry.revision + 1 });
    return call.json(inquiryFor(town, account, inquiry));
  });
