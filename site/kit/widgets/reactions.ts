/** Reactions: the seven faces, the bar with their counts, and the picker with all faces. */

import type { ReactionKind, ReactionSummary } from '../../records/reaction-records.ts';
import { built, fill, html, type Markup, nothing } from '../markup.ts';
import { motionAllowed } from '../page/motion.ts';
import './reactions.css';

interface Reaction {
  kind: ReactionKind;
  face: string;
  name: string;
}

/** In the order in which they are always shown. */
export const REACTIONS: readonly Reaction[] = [
  { kind: 'love', face: '<3', name: 'Love' },
  { kind: 'broken_heart', face: '</3', name: 'Broken heart' },
  { kind: 'surprised', face: '(0_0)', name: 'Surprised' },
  { kind: 'happy', face: '(^.^)', name: 'Happy' },
  { kind: 'astonished', face: '(*O*)', name: 'Astonished' },
  { kind: 'dead', face: '(x.x)', name: 'Dead' },
  { kind: 'tired', face: '(9_9)', name: 'Tired' },
];

/** The broken heart consists of two parts, so that they can fly apart. */
const faceOf = ({ kind, face }: Reaction): Markup =>
  kind === 'broken_heart' ? html`<i>&lt;/</i><i>3</i>` : html`${face}`;

const threeDots = html`<svg viewBox="0 0 16 4" width="16" height="4" fill="currentColor" aria-hidden="true">
    <circle cx="2" cy="2" r="1.5"/><circle cx="8" cy="2" r="1.5"/><circle cx="14" cy="2" r="1.5"/>
  </svg>`;

/** The contents of a bar: a button for love and for each face that somebody has chosen, then the picker. */
export const reactionButtons = ({ counts, mine }: Pick<ReactionSummary, 'counts' | 'mine'>): Markup => {
  const countOf = (kind: ReactionKind) => counts.find((entry) => entry.kind === kind)?.count ?? 0;
  const button = (reaction: Reaction) => {
    const { kind, face, name } = reaction;
    const count = countOf(kind);
    const isMine = kind === mine;
    const label = `${name} ${face}${count ? ` · ${count}` : ''}`;
    const sign = html`<span class="reaction-face" aria-hidden="true">${faceOf(reaction)}</span>`;
    const number = html`<span class="reaction-count" aria-hidden="true">${count || nothing}</span>`;
    return html`<button type="button" data-react="${kind}" class="${isMine && html`selected`}" aria-pressed="${String(isMine)}" aria-label="${label}">${sign} ${number}</button>`;
  };
  const shown = REACTIONS.filter(({ kind }) => kind === 'love' || countOf(kind));
  return html`${shown.map(button)}<span class="reaction-picker">
    <button type="button" data-reaction-trigger aria-label="More reactions" aria-expanded="false">${threeDots}Reactions</button>
    <span class="reaction-options" popover role="group" aria-label="Choose a reaction">${REACTIONS.map(button)}</span>
  </span>`;
};

interface Redrawing {
  /** The reaction that was just chosen in this bar. */
  picked?: ReactionKind | '';
  restoreFocus?: boolean;
  animate?: boolean;
}

export const updateReactionBar = (
  bar: HTMLElement,
  summary: ReactionSummary,
  { picked = '', restoreFocus = false, animate = true }: Redrawing = {},
): void => {
  bar.dataset.mine = summary.mine ?? '';
  fill(bar, reactionButtons(summary));
  const button = bar.querySelector<HTMLElement>(`:scope > [data-react="${picked}"]`);
  if (restoreFocus)
    (button ?? bar.querySelector<HTMLElement>('[data-reaction-trigger]'))?.focus({ preventScroll: true });
  if (button && animate && summary.mine === picked && motionAllowed()) playEffect(button);
};

const playEffect = (button: HTMLElement): void => {
  const effect = built(html`<span class="reaction-effect" aria-hidden="true"></span>`).firstElementChild as Element;
  const end = () => {
    effect.remove();
    button.classList.remove('reaction-picked');
  };
  button.append(effect);
  button.classList.add('reaction-picked');
  effect.addEventListener('animationend', (event) => {
    if (event.target === effect && !(event as AnimationEvent).pseudoElement) end();
  });
  setTimeout(end, 1000);
};

/* ---- The picker ---- */

/** The space between a picker and the edge of the window. */
const margin = 8;
const gap = 5;
const within = (value: number, low: number, high: number): number => Math.max(low, Math.min(value, high));

const installed = new WeakSet<Document>();

/** Opens, places and closes all pickers of a document, including those of bars that are drawn later. */
export const installReactionDismissal = (root: Document = document): void => {
  if (installed.has(root)) return;
  installed.add(root);
  const hasPopovers = typeof root.body.showPopover === 'function';
  const openPickers = () =>
    root.querySelectorAll<HTMLElement>(
      hasPopovers ? '.reaction-options:popover-open' : '.reaction-options[data-reaction-open]',
    );
  const triggerOf = (options: Element) => options.previousElementSibling as HTMLButtonElement;

  const setOpen = (options: HTMLElement, open: boolean): void => {
    if (!hasPopovers) options.toggleAttribute('data-reaction-open', open);
    else if (open) options.showPopover();
    else options.hidePopover();
    triggerOf(options).setAttribute('aria-expanded', String(open));
  };

  /**
   * Places the picker below its button, or above it when there is only room there. When the button scrolls out of view,
   * the picker closes.
   */
  const place = (options: HTMLElement): void => {
    const trigger = triggerOf(options).getBoundingClientRect();
    const width = root.documentElement.clientWidth;
    const height = innerHeight;
    if (trigger.bottom <= 0 || trigger.top >= height || trigger.right <= 0 || trigger.left >= width) {
      setOpen(options, false);
      return;
    }
    const { offsetWidth, offsetHeight } = options;
    const below = trigger.bottom + gap;
    const above = trigger.top - gap - offsetHeight;
    const top = below + offsetHeight > height - margin && above >= margin ? above : below;
    options.style.left = `${within(trigger.left, margin, width - offsetWidth - margin)}px`;
    options.style.top = `${within(top, margin, height - offsetHeight - margin)}px`;
  };
  const placeAll = () => openPickers().forEach(place);

  addEventListener('resize', placeAll);
  root.addEventListener('scroll', placeAll, { capture: true, passive: true });

  root.addEventListener('click', (event) => {
    const target = event.target as Element;
    const trigger = target.closest<HTMLButtonElement>('[data-reaction-trigger]');
    if (!hasPopovers)
      for (const options of openPickers())
        if (triggerOf(options) !== trigger && (!options.contains(target) || target.closest('[data-react]')))
          setOpen(options, false);
    if (!trigger) return;
    const options = trigger.nextElementSibling as HTMLElement;
    const open = ![...openPickers()].includes(options);
    // Tells the browser that a press on the picker's own button is not a press outside the picker.
    if (hasPopovers) trigger.popoverTargetElement = options;
    event.preventDefault();
    setOpen(options, open);
    if (!open) return;
    place(options);
    if (event.detail === 0) options.querySelector('button')?.focus({ preventScroll: true });
  });

  root.addEventListener(
    'toggle',
    ({ target, newState }) => {
      if (target instanceof Element && target.matches('.reaction-options'))
        triggerOf(target).setAttribute('aria-expanded', String(newState === 'open'));
    },
    true,
  );

  root.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return;
      const options = [...openPickers()].find((open) => !hasPopovers || open.contains(root.activeElement));
      if (!options) return;
      event.preventDefault();
      event.stopPropagation();
      setOpen(options, false);
      triggerOf(options).focus({ preventScroll: true });
    },
    true,
  );
};
