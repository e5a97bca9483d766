/** A scrollable row of people, pages and shows that the member might want to follow. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { motionAllowed } from '../../kit/page/motion.ts';
import type { State } from '../../kit/room.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import type { StarterSuggestion } from '../../records/feed-records.ts';
import { saveButton } from '../../shows/shared/save-button.ts';

/**
 * Draws a collapsible panel with a sideways scrolling row of suggestion cards and gives it its
 * behaviour. The markup has to be in the page before mountStarterRail runs, because that finds the
 * panel, the row and the arrows by their data attributes. Arrow buttons, keys and mouse dragging
 * all move the row's scroll position, and the scroll listener then updates the arrows. Whether the
 * panel is open and how far it is scrolled are kept in state, so that the next drawing can take
 * them up again.
 */
const kinds = { profile: 'Person', artist: 'Band', venue: 'Venue', event: 'Show' };

/**
 * Spreading the name splits it by code point, so a first character such as an emoji stays whole in
 * the fallback. Events get a save button, the other kinds a follow button.
 */
const starterCard = (state: State, { kind, id, name, image, href, attribution }: StarterSuggestion): Markup =>
  html`<div class="starter-card">
    <a href="${href}">
      ${image ? html`<img src="${image}" alt="" loading="lazy">` : html`<span class="result-fallback" aria-hidden="true">${[...name][0]?.toUpperCase()}</span>`}
      <small class="eyebrow">${kinds[kind]}</small>
      <b>${name}</b>
      <small class="muted">${attribution}</small>
    </a>
    ${kind === 'event' ? saveButton(state, { id, title: name }) : followButton(state, kind, id)}
  </div>`;

export const starterRail = (state: State, suggestions: readonly StarterSuggestion[]): Markup => {
  if (!suggestions.length) return nothing;
  // The left arrow starts disabled because a new row stands at its left end. mountStarterRail
  // tells the arrows apart by their order in the document, so the left one has to be drawn first.
  const arrow = (step: number, side: string, sign: string) =>
    html`<button type="button" class="pill" data-starter-step="${step}" aria-controls="feed-starter-rail" aria-label="Scroll suggestions ${side}"${step < 0 && html` disabled`}>${sign}</button>`;
  return html`<details class="feed-starter" data-starter-panel${state.feedStarterOpen && html` open`}>
    <summary>Optional follows</summary>
    <div class="actions"><p class="muted">Discover people, bands, venues and upcoming shows.</p>${arrow(-1, 'left', '←')}${arrow(1, 'right', '→')}</div>
    <div id="feed-starter-rail" data-starter-rail tabindex="0" role="region" aria-label="Optional follow and save suggestions">${suggestions.map((suggestion) => starterCard(state, suggestion))}</div>
    <div class="actions"><a class="text-button" href="#/search">Browse Scene</a><button type="button" class="text-button" data-feed-choice="starter">Dismiss suggestions</button></div>
  </details>`;
};

export const mountStarterRail = (root: ParentNode, state: State): void => {
  const panel = root.querySelector<HTMLDetailsElement>('[data-starter-panel]');
  const rail = panel?.querySelector<HTMLElement>('[data-starter-rail]');
  if (!panel || !rail) return;
  const [back, on] = panel.querySelectorAll<HTMLButtonElement>('[data-starter-step]');

  const scroll = (left: number) => rail.scrollTo({ left, behavior: motionAllowed() ? 'smooth' : 'instant' });
  // One step is 72% of the visible width, but at least the first card's width. A row of 1000
  // pixels moves by 720; a row of 300 with cards of 280 moves by 280, because 216 would not pass a
  // whole card.
  const step = (side: number) =>
    scroll(rail.scrollLeft + side * Math.max(rail.clientWidth * 0.72, rail.firstElementChild?.clientWidth ?? 0));
  // Scroll positions can be fractions, so two pixels of tolerance count as the end. With 1000
  // pixels of content and 400 visible, the right arrow is disabled from 598 on.
  const showEnds = () => {
    back?.toggleAttribute('disabled', rail.scrollLeft < 2);
    on?.toggleAttribute('disabled', rail.scrollLeft + rail.clientWidth >= rail.scrollWidth - 2);
  };

  back?.addEventListener('click', () => step(-1));
  on?.addEventListener('click', () => step(1));
  rail.addEventListener('scroll', () => {
    showEnds();
    // A row in a closed panel may have no layout and report 0, which would overwrite the
    // remembered position.
    if (panel.open) state.feedStarterScroll = rail.scrollLeft;
  });
  panel.addEventListener('toggle', () => {
    state.feedStarterOpen = panel.open;
    showEnds();
  });
  const keys: Partial<Record<string, () => void>> = {
    ArrowLeft: () => step(-1),
    ArrowRight: () => step(1),
    Home: () => scroll(0),
    End: () => scroll(rail.scrollWidth),
  };
  rail.addEventListener('keydown', (event) => {
    // Keys pressed on a link or button inside a card bubble up to here too, but keep their normal
    // effect.
    const move = event.target === rail && keys[event.key];
    if (!move) return;
    event.preventDefault();
    move();
  });
  dragToScroll(rail);
  // The row needs its layout before it can be scrolled, and by the next frame it may already have
  // been replaced.
  requestAnimationFrame(() => {
    if (rail.isConnected && panel.open) rail.scrollLeft = state.feedStarterScroll ?? 0;
  });
};

/** The number of pixels after which a mouse movement counts as dragging instead of a click. */
const slack = 6;

const dragToScroll = (rail: HTMLElement): void => {
  let grip: { x: number; left: number } | undefined;
  let swallows = false;
  const isDragging = () => rail.classList.contains('is-dragging');
  const letGo = () => {
    // One release can call this twice, through pointerup and lostpointercapture. The second call
    // finds the class gone, and a plain assignment would then let the click through.
    swallows ||= isDragging();
    grip = undefined;
    rail.classList.remove('is-dragging');
    // The click after a release comes before this timer. If none comes, the reset keeps the next
    // real click working.
    setTimeout(() => {
      swallows = false;
    });
  };

  rail.addEventListener('pointerdown', ({ pointerType, button, target, clientX }) => {
    const isFree = pointerType === 'mouse' && button === 0 && !(target as Element).closest('button');
    if (isFree && rail.scrollWidth > rail.clientWidth) grip = { x: clientX, left: rail.scrollLeft };
  });
  rail.addEventListener('pointermove', ({ buttons, clientX, pointerId }) => {
    if (!grip) return;
    // The button was released where the row could not notice it, for example outside the window
    // before the capture.
    if (!(buttons & 1)) return letGo();
    if (!isDragging()) {
      if (Math.abs(clientX - grip.x) < slack) return;
      rail.classList.add('is-dragging');
      // Capturing at pointerdown would direct ordinary clicks to the row instead of the link under
      // the mouse.
      rail.setPointerCapture(pointerId);
    }
    // Content follows the mouse: gripped at x 500 with scroll position 200, a move to x 460 gives
    // 240.
    rail.scrollLeft = grip.left - (clientX - grip.x);
  });
  for (const end of ['pointerup', 'pointercancel', 'lostpointercapture']) rail.addEventListener(end, letGo);
  rail.addEventListener('dragstart', (event) => event.preventDefault());
  rail.addEventListener(
    'click',
    (event) => {
      if (!swallows) return;
      event.preventDefault();
      event.stopPropagation();
    },
    true,
  );
};
