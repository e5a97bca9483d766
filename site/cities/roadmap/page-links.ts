/**
 * Links to a show's series, and to co-publications of a post or a page. They load after the page and move nothing on
 * it: series are in the margin above, co-publications at the end.
 */
import { type Api, path } from '../../kit/answers.ts';
import { built, html, type Markup, nothing } from '../../kit/markup.ts';
import { readAddress } from '../../kit/places.ts';
import type { Drawn, ScreenHelpers, Step, Visit } from '../../kit/room.ts';
import type { PagesOfPost, PostsOfPage, SeriesOfShow } from '../../records/roadmap-records.ts';
import './page-links.css';

export const eventLinks = async (api: Api, show: string): Promise<Markup> => {
  const { items } = await api<SeriesOfShow>(path`/entry/show-series?event=${show}`);
  const links = items.map(
    ({ id, title }) => html`<a href="${path`#/series/${id}`}">Series <i>·</i> <span>${title}</span></a>`,
  );
  return links.length ? html`<div class="series-links"><div class="actions">${links}</div></div>` : nothing;
};

export const publicationLinks = async (api: Api, kind: 'post' | 'page', slug: string): Promise<Markup> => {
  const { items } = await api<PagesOfPost | PostsOfPage>(path`/entry/co-publications/${kind}/${slug}`);
  const rows = items.map((item) =>
    'page' in item
      ? html`<li><a href="${item.page.href}">${item.page.name}</a></li>`
      : html`<li><a href="${path`#/post/${item.postId}`}">${item.excerpt}</a>${item.credit && html`<small>Creator credit · ${item.credit}</small>`}</li>`,
  );
  const title = kind === 'post' ? 'Co-published with' : 'Co-published posts';
  return rows.length
    ? html`<section class="panel co-published" data-kind="${kind}"><h2>${title}</h2><ul>${rows}</ul></section>`
    : nothing;
};

/** The id of the show, post, band or venue on the current page. */
const recordOf = ({ segments }: Visit): string | undefined => readAddress(':page/:record', segments)?.places.record;

export const linkSteps = ({ api, admitted }: ScreenHelpers): Step[] => {
  /** The last links, so that a redraw can show them at once. */
  let last: { page: string; markup: Markup } | undefined;

  const add = async (
    { visit }: Drawn,
    place: Element,
    where: 'before' | 'prepend' | 'append',
    links: Promise<Markup>,
  ) => {
    const page = `${visit.actor} ${visit.page} ${recordOf(visit)}`;
    const put = (markup: Markup): Node[] => {
      const nodes = [...built(markup).childNodes];
      place[where](...nodes);
      return nodes;
    };
    const known = last?.page === page ? last.markup : nothing;
    const placed = put(known);
    // `place` may be the main area itself, which stays when the page changes, so check its first element.
    const witness = place.firstElementChild;
    const markup = await links.catch(() => nothing);
    if (!witness?.isConnected) return;
    last = { page, markup };
    if (`${markup}` === `${known}`) return;
    for (const node of placed) node.parentNode?.removeChild(node);
    put(markup);
  };

  const run = (drawn: Drawn): unknown => {
    const { root, visit } = drawn;
    const { page } = visit;
    const id = recordOf(visit);
    if (!id) return undefined;
    if (page === 'event') {
      const show = root.querySelector('.ev-page:not([data-show-state="teaser"])');
      return show && add(drawn, show, 'before', eventLinks(api, id));
    }
    if (page === 'post' && root.querySelector('[data-post-id]')) {
      root.append(
        built(
          html`<div class="kx-roadmap"><a class="text-button" href="${path`#/co-publication/${id}`}">Co-publication</a></div>`,
        ),
      );
      return add(drawn, root.lastElementChild as Element, 'prepend', publicationLinks(api, 'post', id));
    }
    const kind = { band: 'artist', venue: 'venue' }[page];
    if (!kind || !admitted() || root.querySelector('.kx-route-notice')) return undefined;
    return add(drawn, root, 'append', publicationLinks(api, 'page', `${kind}:${id}`));
  };

  return [{ at: 'drawn', name: 'series and co-publications', run }];
};
