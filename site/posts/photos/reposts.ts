/** Reposting a photo to a page, from any place that shows it, and the list of a page's reposts. */
import { type Api, path } from '../../kit/answers.ts';
import { built, html, type Markup, nothing } from '../../kit/markup.ts';
import { focusAndReveal } from '../../kit/page/page-position.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { mountReactions } from '../../kit/widgets/reaction-bars.ts';
import type { PhotoRepostOptions, RepostList, RepostState } from '../../records/photo-records.ts';
import { repostCard } from '../shared/page-photos.ts';
import type { RepostVerb } from './room.ts';
import './reposts.css';

/**
 * The data attributes contain all that `toggleRepost` needs: the page, the photo and the stored
 * state. A button therefore works wherever it is drawn.
 */
const optionButton = (photoId: string, { kind, id, name, reposted }: PhotoRepostOptions['pages'][number]): Markup => {
  const target = html`data-kind="${kind}" data-page-id="${id}" data-photo-id="${photoId}" data-reposted="${String(reposted)}"`;
  return html`<button type="button" class="pill small" data-action="toggle-photo-repost" ${target} title="${name}">
    ${reposted ? 'remove repost from' : 'repost to'} ${name}
  </button>`;
};

/**
 * Without pages this gives `nothing`, not a heading over an empty row of buttons.
 */
export const optionsMarkup = (photoId: string, { pages }: PhotoRepostOptions): Markup =>
  pages.length
    ? html`<section class="page-repost-options">
        <h3>repost to your page</h3>
        <p class="muted small">Keeps the original photographer, caption and reactions.</p>
        <div class="actions">${pages.map((page) => optionButton(photoId, page))}</div>
      </section>`
    : nothing;

export const repostOptions = (api: Api, photoId: string) =>
  api<PhotoRepostOptions>(path`/photos/${photoId}/repost-options`);

/** The request contains the wanted state, so a second press before the answer has the same result. */
const sendRepost = (api: Api, { kind = '', pageId = '', photoId }: DOMStringMap, reposted: boolean) =>
  api<RepostState>(path`/shared-pages/${kind}/${pageId}/reposts`, 'POST', { photoId, reposted });

/** Turns a repost on or off. The button has the ids of page and photo, and afterwards shows the stored state. */
export const toggleRepost = async ({ api, toast }: ScreenHelpers, button: HTMLElement): Promise<boolean> => {
  // Asks for the opposite of the state on the button: "true" asks for removal, anything else for a
  // repost. The answer, not the wish, is written back, so the next press starts from what the
  // server has stored. A failed request throws before the button changes.
  const { reposted } = await sendRepost(api, button.dataset, button.dataset.reposted !== 'true');
  button.dataset.reposted = String(reposted);
  button.textContent = reposted ? 'remove repost' : 'repost';
  toast(reposted ? 'Reposted with the original photographer.' : 'Repost removed.');
  return reposted;
};

/**
 * The key contains an id, so it is escaped to keep a quote or backslash from breaking the
 * selector.
 */
const sectionOf = (key: string) => document.querySelector<HTMLElement>(`[data-page-reposts="${CSS.escape(key)}"]`);

const sayWhenEmpty = (section: HTMLElement): void => {
  // A visible button for more counts as content. If the last card shown is removed while older
  // reposts remain, the section must not say that there are none.
  const hasAny = section.querySelector('[data-repost-id], [data-action="more-page-reposts"]:not([hidden])');
  section.querySelector('.page-reposts-none')?.toggleAttribute('hidden', Boolean(hasAny));
};

/** Adds further reposts to a page's section. Without a cursor, replaces those that are shown. */
const loadReposts = async ({ api, state }: ScreenHelpers, kind: string, id: string, cursor?: string): Promise<void> => {
  const key = `${kind}:${id}`;
  const list = state.pageReposts?.get(key);
  const section = sectionOf(key);
  // If the page has no such section, or the state no list for it, nothing is requested.
  if (!list || !section) return;
  const { items, next } = await api<RepostList>(
    path`/shared-pages/${kind}/${id}/reposts` + (cursor ? path`?cursor=${cursor}` : ''),
  );
  // The visitor may have left the page during the request. The list and the document then stay as
  // they are.
  if (!section.isConnected) return;
  // Changes the existing list object, so whoever holds it sees the new items. `next` is kept there
  // as the cursor for the following press.
  Object.assign(list, { items: cursor ? [...list.items, ...items] : items, next });
  const cards = built(html`${items.map((repost) => repostCard(state, repost, list))}`);
  // Taken from the new cards before they are inserted, because a search of the section afterwards
  // would also find the older ones.
  const first = cards.querySelector('a');
  const bars = cards.querySelectorAll<HTMLElement>('[data-reaction-type]');
  section.querySelector('.page-repost-list')?.[cursor ? 'append' : 'replaceChildren'](cards);
  section.querySelector('[data-action="more-page-reposts"]')?.toggleAttribute('hidden', !next);
  sayWhenEmpty(section);
  // Only a press for more moves the focus, to the first added card, as the pressed button may just
  // have been hidden. A reload without a cursor can happen behind a dialog and must leave the
  // focus there.
  if (cursor && first) focusAndReveal(first);
  await mountReactions(api, bars);
};

export const repostActions: Record<RepostVerb, (shell: ScreenHelpers, button: HTMLElement) => Promise<void>> = {
  async 'photo-repost-options'({ api, modal, toast }, button) {
    const { id = '' } = button.dataset;
    const options = await repostOptions(api, id);
    // If the button has gone while the options were loading, no dialog opens over whatever
    // replaced it.
    if (!button.isConnected) return;
    if (options.pages.length) modal(html`<h2>Repost Portfolio Photo</h2>${optionsMarkup(id, options)}`);
    else toast('Only approved members of a tagged band or venue can repost this photo.');
  },

  async 'toggle-photo-repost'(shell, button) {
    await toggleRepost(shell, button);
    // The page behind the dialog may be the one to which the photo was reposted.
    const { kind = '', pageId = '' } = button.dataset;
    // The repost is already stored and announced at this point, so a failed reload of the list
    // behind is ignored.
    await loadReposts(shell, kind, pageId).catch(() => {});
  },

  async 'remove-page-repost'({ api, toast }, button) {
    // The server comes first: a refusal throws here, and the card stays.
    await sendRepost(api, button.dataset, false);
    const card = button.closest('[data-repost-id]');
    const section = button.closest<HTMLElement>('[data-page-reposts]');
    // Found before the removal, because a detached card has no siblings. The focus goes to the
    // next card, else the previous one, else the first link in the section.
    const beside = card?.nextElementSibling ?? card?.previousElementSibling ?? section;
    card?.remove();
    beside?.querySelector('a')?.focus({ preventScroll: true });
    if (section) sayWhenEmpty(section);
    toast('Repost removed. The original photo is unchanged.');
  },

  async 'more-page-reposts'(shell, { dataset: { kind = '', id = '' } }) {
    // Without a stored cursor there is nothing older, and no request is sent.
    const cursor = shell.state.pageReposts?.get(`${kind}:${id}`)?.next;
    if (cursor) await loadReposts(shell, kind, id, cursor);
  },
};
