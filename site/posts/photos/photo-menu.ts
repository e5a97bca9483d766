/**
 * The editors of a page choose from its tagged photos. Featured photos and page images are a draft until saved; reposts
 * are saved at once.
 */
import { apiError, messageOf, path, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { focusAndReveal } from '../../kit/page/page-position.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { bindReorder, moved, type Reorder, stepCard } from '../../kit/widgets/reorder.ts';
import type { PagePhotoMenu, PagePhotoSettings, PhotoPage } from '../../records/photo-records.ts';
import { rememberPhotos } from '../shared/photo-cache.ts';
import { choicesMarkup, menuMarkup, mostFeatured, type OpenMenu, resultsMarkup, saveState } from './menu-markup.ts';
import { toggleRepost } from './reposts.ts';
import type { MenuVerb } from './room.ts';

export type PhotoMenu = ReturnType<typeof createPhotoMenu>;

type PageName = Pick<PhotoPage, 'kind' | 'id'>;

const addressOf = ({ kind, id }: PageName): string => path`/shared-pages/${kind}/${id}/photos`;

/**
 * Control runs from `page`, which loads the menu and returns its markup, to `mount`, which finds
 * the drawn element, and then to the handlers. They change `menu` and call `draw`, which brings
 * the page in line with it.
 */
export const createPhotoMenu = (shell: ScreenHelpers) => {
  const { api, state, toast } = shell;
  /** Replaced whenever the page is drawn. Answers to requests of the previous one are dropped. */
  let menu: OpenMenu;
  let root: HTMLElement | null = null;
  const searches = loadGuard();

  // Featured photos and page images may lie outside the listed results, so they are taken from
  // `selected` as well; an unset image is dropped. Where a photo occurs twice, the listed one is
  // stored last and wins.
  const learn = ({ photos, selected: { featuredPhotos, photo, banner } }: PagePhotoMenu): void => {
    const carried = [...featuredPhotos, ...[photo, banner].flatMap((image) => image || []), ...photos];
    for (const each of carried) menu.known.set(each.id, each);
    rememberPhotos(state, carried);
  };

  const draw = (): void => {
    // An answer can arrive after the member has left the page; there is then nothing to draw on.
    if (!root?.isConnected) return;
    const part = (selector: string) => root?.querySelector(selector) as HTMLElement;
    const choice = document.activeElement?.closest('.page-featured-choice, .page-image-choice');
    redraw(part('.page-photo-choices'), choicesMarkup(menu));
    redraw(part('.page-photo-results'), resultsMarkup(state, menu));
    // Once a member has clicked a box, the attribute in the markup no longer decides whether it is
    // ticked. Setting the property also unticks a fourth box that was refused.
    for (const box of root.querySelectorAll<HTMLInputElement>('[data-feature-page-photo]'))
      box.checked = menu.draft.featured.includes(box.value);
    part('.action-bar [role=status]').textContent = saveState(menu);
    root.toggleAttribute('data-dirty', menu.dirty);
    // The pressed card is gone, so the focus moves to a photo beside it.
    const next =
      choice?.querySelector<HTMLElement>('li button:enabled') ?? choice?.querySelector<HTMLElement>('h2, h3');
    // Focus that survived the redraw is left alone. With one available photo remaining both arrows
    // are disabled, so its remove button is the one found; with no card left it is the heading.
    if (next && document.activeElement === document.body) focusAndReveal(next);
  };

  // Changes to the chosen photos pass through here, so that the draft, the mark for unsaved
  // choices and the page stay in step.
  const choose = (change: Partial<PagePhotoSettings>): void => {
    Object.assign(menu.draft, change);
    menu.dirty = true;
    draw();
  };

  const unfeature = (id?: string): void => choose({ featured: menu.draft.featured.filter((each) => each !== id) });

  const sortCards: Reorder = {
    card: '[data-page-photo-sort]',
    grip: '.kx-grip',
    idOf: ({ dataset }) => dataset.pagePhotoSort ?? '',
    move: (id, target, after) => choose({ featured: moved(menu.draft.featured, id, target, after) }),
  };

  /** Lists the results of a search. With an offset, adds them to the list. */
  const list = async (search: { q: string; filter: string }, offset?: number): Promise<void> => {
    // Begun before the request: when two searches overlap, the answer to the earlier one is
    // dropped even if it comes last.
    const isNewest = searches.begin();
    const query = new URLSearchParams({ ...search, ...(offset !== undefined && { offset: `${offset}` }) });
    const answer = await api<PagePhotoMenu>(`${addressOf(menu.page)}?${query}`);
    if (!isNewest()) return;
    learn(answer);
    const listed = [...(offset === undefined ? [] : menu.items), ...answer.photos];
    // Results can shift between two requests and repeat a photo. The map keeps its first place
    // with the newest data: a, b followed by b, c gives a, b, c.
    const items = [...new Map(listed.map((photo) => [photo.id, photo])).values()];
    Object.assign(menu, search, { items, next: answer.next, total: answer.total });
    draw();
  };

  const save = async (): Promise<void> => {
    // The page can be drawn anew during the request and replace `menu`, so the save keeps hold of
    // the one it started with.
    const saving = menu;
    const { draft, page } = saving;
    const sent = JSON.stringify(draft);
    const { revision } = await api<PagePhotoSettings>(addressOf(page), 'PUT', { ...draft }).catch(async (failure) => {
      const newest = statusOf(failure) === 409 && (await api<PagePhotoMenu>(addressOf(page)).catch(() => undefined));
      if (!newest) throw failure;
      // After a conflict the draft takes over the newest revision, so that a second save can
      // replace the other choices. The error is still thrown, as nothing was saved this time.
      draft.revision = newest.settings.revision;
      throw apiError(`${messageOf(failure)} Your choices are kept; save again to use them instead.`, 409);
    });
    // Choices made during the request still have to be saved.
    saving.dirty = JSON.stringify(draft) !== sent;
    // Written after the comparison: the draft includes its revision, so a new one set earlier
    // would count as an unsaved choice.
    draft.revision = revision;
    if (saving === menu) draw();
    toast('Photo choices saved. Photographer credits stay attached.');
    // The catalogue's lists also show the page's image, so it is loaded again.
    shell.refresh().catch(() => {});
  };

  const actions: Record<MenuVerb, (button: HTMLButtonElement) => unknown> = {
    'unfeature-page-photo': ({ dataset }) => unfeature(dataset.id),
    'move-page-photo': (button) => stepCard(button, Number(button.dataset.direction), sortCards),
    'use-page-photo-image': ({ dataset: { field = '', id } }) => choose({ [field]: id }),
    'clear-page-photo-image': ({ dataset: { field = '' } }) => choose({ [field]: '' }),
    'save-page-photos': (button) => whileDisabled([button], save),
    async 'toggle-page-menu-repost'(button) {
      const asking = menu;
      const { photoId } = button.dataset;
      const reposted = await toggleRepost(shell, button);
      for (const photo of asking.items) if (photo.id === photoId) photo.reposted = reposted;
      draw();
    },
    async 'more-tagged-photos'() {
      // Read before the wait, as `list` puts a new array in the menu. The old length is then the
      // index of the first added photo: after 24 photos, index 24 is the 25th.
      const { q, filter, next, items } = menu;
      if (next === null) return;
      await list({ q, filter }, next);
      root?.querySelectorAll<HTMLElement>('.page-photo-open')[items.length]?.focus({ preventScroll: true });
    },
  };

  return {
    actions,

    async page(asked: PageName, fresh: Visit['fresh']) {
      const answer = await fresh(api<PagePhotoMenu>(addressOf(asked)));
      const { page, settings, photos: items, next, total } = answer;
      // Drops searches of the previous page, whose late answers would otherwise be written into
      // the new menu.
      searches.drop();
      // Has to be assigned before `learn` runs, which fills `known`.
      menu = { page, draft: { ...settings }, known: new Map(), items, next, total, q: '', filter: 'all', dirty: false };
      learn(answer);
      return menuMarkup(state, menu);
    },

    mount(host: HTMLElement): void {
      const drawn = host.querySelector<HTMLElement>('.page-photo-menu');
      // Binding once for a drawn element keeps a repeated mount from adding the drag listeners
      // twice.
      if (drawn && drawn !== root) bindReorder(drawn.querySelector('.page-photo-choices') as HTMLElement, sortCards);
      root = drawn;
    },

    filter: (form: FormData) => list({ q: String(form.get('q') ?? ''), filter: String(form.get('filter') || 'all') }),

    feature({ checked, value }: HTMLInputElement): void {
      const { featured } = menu.draft;
      if (!checked) unfeature(value);
      else if (featured.length < mostFeatured) choose({ featured: [...new Set([...featured, value])] });
      else {
        // The browser has already ticked the box; drawing again sets it back, while the draft
        // stays as it was.
        draw();
        toast('Choose up to three featured photos.');
      }
    },
  };
};
