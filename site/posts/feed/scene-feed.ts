/** The updates feed: loads the member's settings and updates, and sends one change at a time. */
import { messageOf, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { packedLayout } from '../../kit/page/packed-grid.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { mountReactions } from '../../kit/widgets/reaction-bars.ts';
import type { ConnectionsView } from '../../records/connection-records.ts';
import type {
  FeedMode,
  FeedPage,
  FeedPreferenceChange,
  FeedPreferences,
  FeedView,
} from '../../records/feed-records.ts';
import { contentKinds, keysOf } from '../shared/feed-vocabulary.ts';
import { failedFeed, feedPage, followedList, type UndoOffer, undoLine } from './feed-page.ts';
import { cardKeys, firstControl, readFresh, showFresh } from './fresh-updates.ts';
import { mountStarterRail } from './starter-rail.ts';
import { updateCard, updateKey } from './update-card.ts';
import './scene-feed.css';

/**
 * Only direct children of the stream, so nothing nested inside a card is given a column.
 */
const streamCards = '[data-scene-stream] > [data-motion-card]';

/**
 * The actions that can be taken back, each with the action that does so.
 */
const undoable = {
  hide: { message: 'Update hidden.', reverse: 'unhide' },
  mute: { message: 'Source muted.', reverse: 'unmute' },
} as const;

/**
 * Tells whether the stored settings already contain a change. Only view changes can be recognised.
 * Fields the change leaves out count as matching, so a bare switch to "scene" holds as soon as
 * that is the stored mode. The hidden kinds are sorted before comparing, so their order does not
 * matter.
 */
const holds = ({ mode, views, hiddenTypes }: FeedPreferences, change: FeedPreferenceChange): boolean =>
  change.action === 'view' &&
  change.mode === mode &&
  Object.entries(change.view ?? {}).every(([name, value]) => views[mode][name as keyof FeedView] === value) &&
  (change.hiddenTypes ?? hiddenTypes).toSorted().join() === hiddenTypes.toSorted().join();

/**
 * Leaves out `enabled`, which the stored undo never carries. "Show again" on a hidden update
 * therefore equals the undo for that update and makes the offer redundant.
 */
const isSame = (one: FeedPreferenceChange, other: FeedPreferenceChange): boolean =>
  one.action === other.action && one.item === other.item && one.source === other.source;

/**
 * Keeps the state of one feed in this closure. `feed` fetches and records the data, and `mount`
 * must follow it, because it reads what was recorded. Presses and the filter form both go through
 * `operate`, then `save`, then a redraw.
 */
export const createSceneFeed = (shell: ScreenHelpers) => {
  const { api, state, userId } = shell;
  /** The data from which the current page was drawn. */
  let held: { member: string; preferences: FeedPreferences; page?: FeedPage } | undefined;
  // Outlives redraws, so it records its member; `ownOffer` hides it from anyone else.
  let offer: (UndoOffer & { member: string; change: FeedPreferenceChange }) | undefined;
  // The button whose work is under way. While it is set, further presses are ignored.
  let running: HTMLElement | undefined;
  // Filled just before a redraw in place, read by `mount` and emptied afterwards, so an ordinary
  // redraw starts without old columns.
  const columns = new Map<string | undefined, string>();

  const ownOffer = () => (offer?.member === userId() ? offer : undefined);

  // `through` is sent only for later pages and repeats the `until` of the page already held.
  const read = ({ mode, views }: FeedPreferences, offset: number, through?: string): Promise<FeedPage> => {
    const scope = mode === 'following' ? 'private' : 'public';
    const query = { ...views[mode], mode, scope, offset: String(offset), ...(through && { through }) };
    return api(`/feed?${new URLSearchParams(query)}`);
  };

  // Sends one change with the revision it was based on, and keeps the settings that come back, so
  // the next change carries the new revision. It refuses to send anything if the page was drawn
  // for another member.
  const save = async (change: FeedPreferenceChange): Promise<void> => {
    // Taken once, so an answer that arrives after a redraw is written to the data it belongs to
    // and not to the newer data.
    const mine = held;
    if (mine?.member !== userId()) throw new Error('Account changed. Reload Updates before trying again.');
    const { revision } = mine.preferences;
    try {
      mine.preferences = await api<FeedPreferences>('/feed/preferences', 'PUT', { revision, ...change });
    } catch (failure) {
      // A 409 means the revision was out of date. The settings are read again so that the next
      // press has the right revision, but this change is not repeated: the member decides.
      if (statusOf(failure) !== 409) throw failure;
      mine.preferences = await api<FeedPreferences>('/feed/preferences');
      // If the setting is already stored, only the answer to an earlier press was lost.
      if (!holds(mine.preferences, change)) throw failure;
    }
  };

  /** Redraws the page, unless the member has opened another one in the meantime. */
  const redraw = async (from: HTMLElement): Promise<void> => {
    if (from.isConnected) await drawAfterWrite(shell);
  };

  /** Updates that stay keep their column. */
  const redrawInPlace = async (from: HTMLElement): Promise<void> => {
    // The redraw builds new cards, so each column is noted under the card's key first, for `mount`
    // to put back. Without this, removing one card could shift the others sideways.
    for (const { dataset, style } of document.querySelectorAll<HTMLElement>(streamCards))
      columns.set(dataset.motionCard, style.gridColumnStart);
    await redraw(from);
    columns.clear();
  };

  const choose = async (button: HTMLElement, change: FeedPreferenceChange): Promise<void> => {
    await save(change);
    // `enabled` is dropped from the undo. Hiding "event:one" with `enabled` false thus leaves the
    // offer to unhide "event:one" and nothing more.
    const { action, enabled, ...about } = change;
    const isUndoable = action === 'hide' || action === 'mute';
    if (isUndoable) {
      const { message, reverse } = undoable[action];
      // Set only after the save has succeeded, and replaces any earlier offer, so only the last
      // hide or mute can be undone this way.
      offer = { member: userId(), label: action, message, change: { action: reverse, ...about } };
    } else if (offer && isSame(offer.change, change)) offer = undefined;
    // A view change can bring quite different updates, so their columns are not kept.
    await (action === 'view' ? redraw : redrawInPlace)(button);
    if (isUndoable) document.querySelector<HTMLElement>('[data-feed-undo]')?.focus({ preventScroll: true });
  };

  // Adds the next page below the cards already shown, without redrawing them. The offset moves on
  // only at the end, so a failed press asks for the same page again.
  const loadMore = async (button: HTMLElement): Promise<void> => {
    const { preferences, page } = held ?? {};
    const stream = document.querySelector<HTMLElement>('[data-scene-stream]');
    if (!preferences || !page || page.nextOffset === null || !stream) return;
    const next = await read(preferences, page.nextOffset, page.until);
    // While the answer was on its way, the page may have been redrawn or the mode changed
    // elsewhere. Such an answer is dropped.
    if (!stream.isConnected || next.mode !== preferences.mode) return;
    const shown = cardKeys();
    // Pages can overlap, so updates whose card is already on the page are skipped.
    const updates = next.items.filter((update) => !shown.has(updateKey(update)));
    const cards = built(html`${updates.map((update) => updateCard(state, preferences, update))}`);
    // Appending moves the nodes out of the fragment, so the reaction bars and the first control
    // are looked up before that.
    const bars = cards.querySelectorAll<HTMLElement>('[data-reaction-type]');
    const first = firstControl(cards);
    stream.append(cards);
    packedLayout(stream);
    void mountReactions(api, bars);
    page.nextOffset = next.nextOffset;
    if (next.nextOffset === null) button.remove();
    first?.focus({ preventScroll: true });
  };

  // Handlers by the camel-case name of the button's `data-` attribute.
  const presses: Record<string, (button: HTMLButtonElement) => Promise<unknown>> = {
    sceneMode: (button) => choose(button, { action: 'view', mode: button.dataset.sceneMode as FeedMode }),
    // Sends only the period, and the other fields of the view are left unmentioned.
    feedOlder: (button) =>
      choose(button, { action: 'view', mode: held?.preferences.mode ?? 'scene', view: { period: 'all' } }),
    feedChoice(button) {
      const { feedChoice, source, item } = button.dataset;
      const action = feedChoice as FeedPreferenceChange['action'];
      return choose(button, {
        action,
        ...(source && { source }),
        ...(item && { item }),
        enabled: button.value === 'on',
      });
    },
    async feedUndo(button) {
      const taken = ownOffer();
      if (!taken) return;
      await save(taken.change);
      // Cleared only after the save, so a failed undo can be pressed again, and before the redraw,
      // so the new page no longer offers it.
      offer = undefined;
      await redrawInPlace(button);
      const { item } = taken.change;
      // A muted source has no `item`, so the focus is moved only when a single update returns. The
      // key contains a colon and is escaped for the selector.
      const returned = item && document.querySelector(`[data-motion-card="${CSS.escape(item)}"]`);
      if (returned) firstControl(returned)?.focus();
    },
    feedRetry: () => shell.render(),
    feedMore: loadMore,
    async feedLoadFollowing(button) {
      const follows = await api<ConnectionsView>('/connections?tab=following');
      const slot = button.closest('[data-feed-following]');
      if (!slot || !held) return;
      fill(slot, followedList(state, held.preferences, follows));
      slot.querySelector<HTMLElement>('a, button')?.focus({ preventScroll: true });
    },
  };

  // Runs one piece of work at a time and reports its outcome on the page. A press made while
  // another is running is dropped, not queued.
  const operate = async (button: HTMLButtonElement, work: () => Promise<unknown>): Promise<void> => {
    const page = button.closest('[data-scene-feed]');
    if (running || !page) return;
    running = button;
    const say = (words: Markup, message = '') => {
      // The undo is written again after the message, since filling the line would otherwise wipe
      // out an offer that still stands.
      fill(page.querySelector('[data-feed-status]') as Element, html`${words}${undoLine(ownOffer())}`);
      fill(page.querySelector('[data-feed-error]') as Element, html`${message}`);
    };
    try {
      await whileDisabled([button], work);
      // Clears the message of an earlier failure once something has succeeded. The line is
      // otherwise left alone, so an undo that has the focus is not replaced.
      if (page.querySelector('[data-feed-failure]')) say(html``);
    } catch (failure) {
      const message = messageOf(failure);
      // The page may have been replaced while the work ran, and then only a toast can still be
      // seen.
      if (!page.isConnected) return shell.toast(message);
      // Avoids saying it twice: "Changed." gets " Try again." added, while a message that already
      // ends in those words does not.
      const again = !/try again\.$/i.test(message) && ' Try again.';
      const reload = html`<button type="button" class="pill" data-feed-retry>Reload saved feed choices</button>`;
      say(
        html`<p data-feed-failure>${message} Your choices are still shown.${again}</p>${statusOf(failure) === 409 && reload}`,
        message,
      );
    } finally {
      // `mount` may have cleared this during the redraw, and another press may have begun since,
      // so only the button's own mark is removed.
      if (running === button) running = undefined;
    }
  };

  return {
    async feed({ fresh, actor: member }: Pick<Visit, 'fresh' | 'actor'>): Promise<Markup> {
      const preferences = await fresh(api<FeedPreferences>('/feed/preferences'));
      // The failure of this call becomes its message, so a string here means that the updates did
      // not load. A failure to read the settings is not caught and rejects the draw.
      const page = await fresh(read(preferences, 0).catch(messageOf));
      state.feedScope = preferences.mode === 'following' ? 'private' : 'public';
      // Recorded before the page is known to be good, so the filters also work after a failure.
      // Without `page`, `loadMore` stops early and nothing is reported as seen.
      held = { member, preferences };
      if (typeof page === 'string') return failedFeed(state, preferences, page);
      held.page = page;
      return feedPage(state, preferences, page, ownOffer());
    },

    mount(root: HTMLElement): void {
      // A button of the replaced page must not block presses on the new one.
      running = undefined;
      if (!root.querySelector('[data-scene-feed]')) return;
      mountStarterRail(root, state);
      for (const card of root.querySelectorAll<HTMLElement>(streamCards))
        card.style.gridColumnStart = columns.get(card.dataset.motionCard) ?? '';
      for (const stream of root.querySelectorAll<HTMLElement>('[data-scene-stream]')) packedLayout(stream);
      // A following feed with items reports how far it was seen and leaves the banner alone. Any
      // other feed, an empty one included, only refreshes the banner.
      const { mode, items, seenThrough: through } = held?.page ?? {};
      // The answer has the new count. After a failure, the next visit sends it again.
      if (mode === 'following' && items?.length && through) void api('/feed/seen', 'POST', { through }).catch(() => {});
      else showFresh(shell);
    },

    press(button: HTMLButtonElement): Promise<void> {
      // Tests for the attribute itself and not its value, since marks such as `data-feed-more` are
      // empty strings and would count as false.
      const [, work] = Object.entries(presses).find(([hook]) => hook in button.dataset) ?? [];
      return operate(button, async () => work?.(button));
    },

    filter(form: HTMLFormElement): Promise<void> {
      const data = new FormData(form);
      // `fromEntries` keeps only the last of several fields with one name, so `content` is taken
      // out of the view and its full list is read with `getAll`. The kinds left unticked are the
      // hidden ones.
      const { content, ...view } = Object.fromEntries(data);
      const hiddenTypes = keysOf(contentKinds).filter((kind) => !data.getAll('content').includes(kind));
      return operate(form.querySelector('button') as HTMLButtonElement, async () => {
        await save({ action: 'view', mode: form.dataset.key as FeedMode, view, hiddenTypes });
        // Comes before the redraw, while this form is still the one on the page, and is skipped if
        // the save fails.
        formSaved(form);
        await redraw(form);
      });
    },

    showFresh: () => showFresh(shell),
    readFresh: (button: HTMLButtonElement) => readFresh(shell, button),
  };
};

export type SceneFeed = ReturnType<typeof createSceneFeed>;
