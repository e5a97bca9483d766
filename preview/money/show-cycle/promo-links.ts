/** Creates and disables tracked ticket links, imports their purchases, and counts each use of their public address. */
import { Hono } from 'hono';
import { linkChannels, linkPath, trackingLabel } from '../../../site/money/shared/promo-links.ts';
import type { PromoLinksView } from '../../../site/records/show-cycle-records.ts';
import { ticketLink, ticketPlatform } from '../../../site/shows/shared/event-admission.ts';
import { qrPicture } from '../../book/qr-picture.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { purchaseReportOf, purchasesOf, type TrackedLink } from '../../booking/promotion/ticket-links.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { noteActivity, type ShowAtWork, workOn } from '../../production/productions.ts';
import {
  changeRow,
  checkRow,
  fieldsFrom,
  onlyRow,
  read,
  rowsOn,
  type Sent,
  saveRow,
} from '../../server/desk-records.ts';
import { type Env, oneOf, refuse, secret } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOpen } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { cycleShow } from './cycle-show.ts';
import { purchasesIn } from './purchase-report.ts';

/** A Sneak Peek does not give its ticket page away. */
const sellsTickets = (town: Town, show: ShowRecord): boolean => isOpen(show) && !show.teaser && !isOff(town, show.id);

/**
 * Needed for creating links, not for following them: `ticketRedirects` asks for a ticket link but
 * not for this platform.
 */
const isReady = (town: Town, show: ShowRecord): boolean =>
  sellsTickets(town, show) && ticketPlatform(show.url) === 'Ticket Tailor';

const linkNamed = ({ town, show }: ShowAtWork, slug: unknown): TrackedLink =>
  rowsOn(town.promoLinks, show.id).find((link) => link.slug === slug) ?? refuse(404, 'This link is not on this show.');

/**
 * The route passes two arguments, so links made there get a random slug. The third is for callers
 * that need a fixed one, as the samples do.
 */
export const createLink = ({ town, account, show }: ShowAtWork, sent: Sent, slug = secret().slice(0, 10)) => {
  if (!isReady(town, show)) refuse(409, 'Connect a published Ticket Tailor event first.');
  const fields = fieldsFrom(sent, {
    label: read.needed(read.line, 'Name the link.'),
    channel: read.choice(linkChannels, 'Choose a channel.'),
    medium: read.choice(['link', 'qr'], 'Say how the link is used.'),
    // An empty choice stands for no particular band. Otherwise the name must be in the confirmed
    // lineup at the time of creation.
    band: (band) => oneOf(['', ...confirmedLineup(town, show)], band ?? '', 'Choose a band on this show.'),
  });
  noteActivity(town, show.id, account.id, `Tracked link created: ${fields.label}`);
  return saveRow(town.promoLinks, show.id, undefined, { ...fields, slug, active: true, clicks: 0 });
};

export const disableLink = (work: ShowAtWork, sent: Sent): void => {
  const link = linkNamed(work, sent.slug);
  checkRow(link, sent);
  // The row stays, so its clicks and purchases remain on the page and the label is still
  // recognised by later imports.
  changeRow(link, { active: false });
  noteActivity(work.town, work.show.id, work.account.id, `Tracked link disabled: ${link.label}`);
};

export const importPurchases = ({ town, show }: ShowAtWork, sent: Sent): void => {
  const before = onlyRow(town.purchaseReports, show.id, sent);
  // Disabled links are included, because an export may cover days on which they were still in use.
  const labels = rowsOn(town.promoLinks, show.id).map(({ slug }) => trackingLabel(slug));
  const period = fieldsFrom(sent, {
    start: read.needed(read.day, 'Enter the report’s first day.'),
    end: read.needed(read.day, 'Enter the report’s last day.'),
    source: read.needed(read.line, 'Name the export.'),
  });
  // Equal days pass, for a report on a single day.
  if (period.end < period.start) refuse(400, 'The report cannot end before it starts.');
  const purchases = purchasesIn(sent.csv, labels);
  // The wrong file would otherwise wipe the last import and say "Saved.".
  if (!Object.keys(purchases).length) refuse(400, 'No row of this export names a tracking label of this show.');
  // Replaces the former report instead of adding to it. If a label had 21 purchases and the new
  // export says 25, it has 25, and a label that the new export lacks has none recorded.
  saveRow(town.purchaseReports, show.id, before, { ...period, purchases });
};

const linksOf = ({ town, show }: ShowAtWork): PromoLinksView => {
  const report = purchaseReportOf(town, show.id);
  const { start = '', end = '', source = '' } = report ?? {};
  return {
    ...cycleShow(show),
    ready: isReady(town, show),
    bands: confirmedLineup(town, show),
    report: report ? { data: { start, end, source }, revision: report.revision } : null,
    links: rowsOn(town.promoLinks, show.id).map((link) => {
      const { slug, label, channel, band, active, clicks, revision } = link;
      return { data: { slug, label, channel, band, active }, clicks, revision, purchases: purchasesOf(town, link) };
    }),
  };
};

/**
 * The keys must match the actions that `write` accepts below, as the chosen action is looked up
 * here.
 */
const writes = { create: createLink, disable: disableLink, import: importPurchases };

export const routes = toolRoutes('/show/:id/promo-links', {
  // Keeps the origin of the request, so that a QR picture holds a full address on the host where
  // the page was opened.
  open: (call) => ({ ...workOn(call, 'manage'), origin: new URL(call.req.url).origin }),
  read(work, { qr }) {
    if (qr === undefined) return linksOf(work);
    const { slug, active } = linkNamed(work, qr);
    // A disabled link gets no picture, since a code printed from it would lead to a 404.
    return active ? { image: qrPicture(work.origin + linkPath(slug)) } : refuse(409, 'This link is disabled.');
  },
  write(work, sent) {
    // Opening the page takes the right to manage, changing anything also the right to edit.
    if (!work.rights.edit) refuse(403, 'You cannot edit this production.');
    return writes[oneOf(['create', 'disable', 'import'], sent.action, 'Choose an action.')](work, sent);
  },
});

/** Open to everybody. If the show does not sell tickets any more, a printed code leads to its page, which says why. */
export const ticketRedirects = new Hono<Env>().get('/:slug', (call) => {
  const { town } = call.var;
  // The public address holds nothing but the slug, so the links of all shows are searched. A
  // disabled link is passed over and ends in the 404 below.
  const link = [...town.promoLinks.values()].find(({ slug, active }) => active && slug === call.req.param('slug'));
  const show = link && town.shows.get(link.show);
  // Without this a browser could reuse an earlier answer: the visit would not be counted, and a
  // link disabled since would go on working there.
  call.header('Cache-Control', 'no-store');
  if (!link || !show || !isOpen(show)) return call.text('This ticket link is no longer available.', 404);
  // The show is still listed but has no tickets to offer, for instance because it was called off
  // or became a teaser. This visit is not counted as a click.
  if (!sellsTickets(town, show) || !ticketLink(show.url))
    return call.redirect(`/community/show/${encodeURIComponent(show.id)}`);
  const target = new URL(ticketLink(show.url));
  // `content` must be the same label that `importPurchases` looks for, or purchases can no longer
  // be matched to their link.
  const marks = { source: link.channel, medium: link.medium, campaign: show.id, content: trackingLabel(link.slug) };
  // `set` replaces a mark of the same name that the ticket address already has, and leaves its
  // other parameters alone.
  for (const [name, value] of Object.entries(marks)) target.searchParams.set(`utm_${name}`, value);
  // Hono also answers HEAD requests through this handler, and those are not visits. The count is
  // raised directly on the row, without `changeRow`, so a click leaves the link's revision as it
  // was.
  if (call.req.raw.method === 'GET') link.clicks++;
  return call.redirect(target.href);
});
