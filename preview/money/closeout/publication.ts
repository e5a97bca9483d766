/** An administrator approves a show's history for the archive, or takes it back. */
import { path } from '../../../site/kit/answers.ts';
import { statisticLabels } from '../../../site/money/shared/show-statistics.ts';
import type { ShowStatistics } from '../../../site/records/closeout-records.ts';
import { publicVenue } from '../../../site/shows/shared/public-facts.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { refuse, texts } from '../../server/http.ts';
import { isOpen } from '../../shows/listings.ts';
import { changeCloseout, reasonFrom } from '../closeouts.ts';
import { publicFactsOf } from './archive.ts';
import { auditOf, closeoutHref, type Decision } from './decisions.ts';
import { isOver } from './facts.ts';
import { statisticsOf } from './statistics.ts';

export const planPublish = (work: ShowAtWork, sent: Sent): Decision => {
  const { town, show, production } = work;
  if (!isOpen(show) || show.teaser) refuse(400, 'Publish the show before sharing its recap.');
  if (!isOver(town, show)) refuse(400, 'This show has not taken place yet.');
  const summary = read.passage(sent.publicSummary) || refuse(400, 'Write the public summary.');
  const recap = read.text(sent.recap);
  const counts = statisticsOf(town, show);
  const facts = publicFactsOf(town, show);
  const statistics = (Object.keys(counts) as (keyof ShowStatistics)[])
    .filter((key) => texts(sent.statistics).includes(key))
    .map((key) => ({
      label: statisticLabels[key],
      value: counts[key] ?? refuse(409, `“${statisticLabels[key]}” is not recorded.`),
    }));
  if (sent.creditConsent !== true) refuse(400, 'Confirm that u checked creator credit and these public facts.');
  const reason = reasonFrom(sent);
  const figures = statistics.map(({ label, value }) => `\n${label}: ${value}`).join('');
  return {
    revision: [facts, statistics],
    preview: {
      effect: `Members can read this history in the show archive. Notes, pay, incidents and attendee lists stay private.${figures}`,
      facts: { title: facts.title, date: facts.date, venue: publicVenue(show), outcome: facts.outcome },
      summary,
      recap,
      reason,
    },
    apply() {
      town.archiveEntries.set(show.id, { facts, summary, recap, statistics, at: town.clock.stamp(), withdrawn: false });
      changeCloseout(work, 'history_published', reason);
      tellPeople(work, [production.lead], 'its history is in the archive', path`#/archive/${show.id}`);
      return {};
    },
    audit: auditOf(work, 'publish', 'approved the public history of', reason),
  };
};

export const planWithdraw = (work: ShowAtWork, sent: Sent): Decision => {
  const { town, show, production } = work;
  const entry = town.archiveEntries.get(show.id);
  if (!entry || entry.withdrawn) return refuse(409, 'This show has no published history.');
  const reason = reasonFrom(sent);
  return {
    preview: { effect: 'Takes this history out of the show archive. The show’s own page stays.', reason },
    apply() {
      entry.withdrawn = true;
      changeCloseout(work, 'history_withdrawn', reason);
      tellPeople(work, [production.lead], 'its history was withdrawn from the archive', closeoutHref(show.id));
      return {};
    },
    audit: auditOf(work, 'withdraw', 'withdrew the public history of', reason),
  };
};
