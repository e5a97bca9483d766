/*
 * Turns one editorial story into the markup of its page, without fetching or storing anything. The
 * story's links are first cut down to those that `httpsAddress` accepts, and its events become
 * rows leading to their show pages. The template then sets both between the credits, the picture
 * and the text, and several parts drop out when the field behind them is empty.
 */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { cluster, deskHead, dotted, hint, linkButton, panel, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { EditorialStory } from '../../records/story-records.ts';
import './editorial-page.css';

export const publicEditorial = (story: EditorialStory): Markup => {
  const { label, title, curator, validThrough, criteria, hero, body, credit, events = [], notice } = story;
  // Missing links count as an empty list. The length is tested after this filter, so a story whose
  // links were all turned down gets no empty cluster.
  const links = (story.links ?? []).filter(({ url }) => httpsAddress(url));
  const shows = events.map(({ id, title, date, venue }) =>
    recordRow({ title, href: path`#/event/${id}`, line: venue, due: dayLabel(date) }),
  );
  return html`<article class="editorial-page stack loose">
    ${deskHead({
      back: { href: '#/galleries', label: 'Back to photos & editorial' },
      eyebrow: label,
      title,
      line: dotted(
        curator ? `Curated by ${curator}` : 'Curator credit not recorded',
        validThrough && `Through ${dayLabel(validThrough)}`,
      ),
    })}
    ${criteria && panel('Why this was selected', html`<p>${criteria}</p>`)}
    ${hero && html`<figure><img class="wide" src="${hero.src}" alt="${hero.alt}"><figcaption class="hint">${hero.credit}</figcaption></figure>`}
    <p class="editorial-body">${body}</p>
    ${credit && hint(credit)}
    ${links.length > 0 && cluster(links.map(({ url, label }) => outsideLink(url, label, 'pill')))}
    ${panel('Related shows', recordList(shows, { empty: 'No current public show links.' }))}
    ${hint(notice)}${linkButton('#/shows', 'Browse all shows')}
  </article>`;
};
