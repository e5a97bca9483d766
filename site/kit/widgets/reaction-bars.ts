/** Reaction bars on a page: loads their counts, and sends what people choose. */

import type { ReactionCounts, ReactionKind, ReactionSummary } from '../../records/reaction-records.ts';
import type { Api } from '../answers.ts';
import { fill, nothing } from '../markup.ts';
import { installReactionDismissal, reactionButtons, updateReactionBar } from './reactions.ts';

const hook = '[data-reaction-type]';

/** The same card can be on the page twice, and again in the dialog. All its bars show the same counts. */
const itemOf = ({ dataset }: HTMLElement): string => `${dataset.reactionType}:${dataset.reactionId}`;

const barsOf = (bar: HTMLElement): HTMLElement[] =>
  [...document.querySelectorAll<HTMLElement>(hook)].filter((other) => itemOf(other) === itemOf(bar));

const batchSize = 25;

/** Loads the counts and fills the bars, with one request for every 25 items. */
export const mountReactions = async (api: Api, bars: Iterable<HTMLElement>): Promise<void> => {
  installReactionDismissal();
  const items = [...Map.groupBy(bars, itemOf).values()];
  for (let at = 0; at < items.length; at += batchSize) {
    const batch = items.slice(at, at + batchSize);
    if (!batch.flat().some((bar) => bar.isConnected)) continue;
    const asked = batch.map(([bar]) => ({ type: bar?.dataset.reactionType, id: bar?.dataset.reactionId }));
    const answer = await api<ReactionCounts>(
      `/reaction-counts?items=${encodeURIComponent(JSON.stringify(asked))}`,
    ).catch(() => undefined);
    for (const [index, copies] of batch.entries()) {
      const summary = answer?.items[index];
      for (const bar of copies) {
        if (!bar.isConnected) continue;
        bar.dataset.mine = summary?.mine ?? '';
        fill(bar, summary && !summary.unavailable ? reactionButtons(summary) : nothing);
      }
    }
  }
};

/** The bars of the last page, by member and item. */
let standing = new Map<string, HTMLElement>();

/** When a page is drawn again, its bars show the old counts until the new ones arrive. */
const keepCounts = (bars: readonly HTMLElement[], member = ''): void => {
  const drawn = new Map(bars.map((bar) => [`${member} ${itemOf(bar)}`, bar]));
  for (const [key, bar] of drawn) {
    const before = standing.get(key);
    if (!before || before === bar) continue;
    bar.dataset.mine = before.dataset.mine ?? '';
    bar.replaceChildren(...before.cloneNode(true).childNodes);
  }
  standing = drawn;
};

let watcher: IntersectionObserver | undefined;

/** Fills the bars of a page. On a long page, a bar is filled when its card comes close to the visible part. */
export const mountPageReactions = async (api: Api, main: HTMLElement): Promise<void> => {
  watcher?.disconnect();
  const bars = [...main.querySelectorAll<HTMLElement>(hook)];
  keepCounts(bars, main.dataset.workspaceActor);
  const isLong = bars.length > batchSize || ['feed', 'search'].includes(main.dataset.page ?? '');
  if (!isLong) return mountReactions(api, bars);

  const pending = new Set<HTMLElement>();
  let filling = false;
  const fillPending = async () => {
    if (filling) return;
    filling = true;
    while (pending.size) {
      const next = [...pending];
      pending.clear();
      await mountReactions(api, next);
    }
    filling = false;
  };
  // An empty bar takes no space and would never count as visible, so its card is watched.
  const cards = Map.groupBy(bars, (bar) => bar.parentElement as Element);
  watcher = new IntersectionObserver(
    (entries, watching) => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue;
        watching.unobserve(target);
        for (const bar of cards.get(target) ?? []) pending.add(bar);
      }
      void fillPending();
    },
    { rootMargin: '300px' },
  );
  for (const card of cards.keys()) watcher.observe(card);
};

export interface Reacting {
  /** Sends a reaction; `null` takes it back. Returns `undefined` when the answer no longer matters. */
  send(item: { type: string; id: string; kind: ReactionKind | null }): Promise<ReactionSummary | undefined>;
  failed(failure: unknown, button: HTMLElement): void;
}

/** Sends one reaction of an item at a time. If people choose others meanwhile, only the last of them is sent next. */
export const react = async (button: HTMLElement, reacting: Reacting): Promise<void> => {
  const bar = button.closest<HTMLElement>(hook);
  const picked = button.dataset.react as ReactionKind;
  if (!bar) return;
  const busy = barsOf(bar).find(({ dataset }) => dataset.reactionBusy);
  if (busy) {
    busy.dataset.pendingReaction = picked;
    return;
  }
  for (const copy of barsOf(bar)) {
    copy.dataset.reactionBusy = '1';
    copy.ariaBusy = 'true';
  }
  try {
    const { reactionType: type = '', reactionId: id = '', mine } = bar.dataset;
    const summary = await reacting.send({ type, id, kind: mine === picked ? null : picked });
    const animate = !barsOf(bar).some(({ dataset }) => (dataset.pendingReaction ?? picked) !== picked);
    const restoreFocus = bar.contains(document.activeElement);
    if (summary)
      for (const copy of barsOf(bar))
        updateReactionBar(copy, summary, copy === bar ? { picked, restoreFocus, animate } : {});
  } catch (failure) {
    reacting.failed(failure, button);
  }
  const copies = barsOf(bar);
  const next = copies.find(({ dataset }) => dataset.pendingReaction)?.dataset.pendingReaction;
  for (const copy of new Set([bar, ...copies])) {
    delete copy.dataset.reactionBusy;
    delete copy.dataset.pendingReaction;
    copy.ariaBusy = null;
  }
  const following = bar.isConnected ? bar : copies[0];
  const again = next && next !== picked && following?.querySelector<HTMLElement>(`[data-react="${next}"]`);
  if (again) await react(again, reacting);
};
