/**
 * Changes the order of cards by dragging, by a long press and by buttons. The screen keeps the order and draws the
 * cards; this file only reports which card was moved where.
 */
import './reorder.css';

export interface Reorder {
  /** A selector for the cards. Each has `draggable="true"`. Cards with the same parent form one list. */
  card: string;
  idOf(card: HTMLElement): string;
  /**
   * A selector for the handle of a card. Give it the class `kx-grip`. Without a handle, a card can be held anywhere
   * except on its controls.
   */
  grip?: string;
  /** Puts a card before or after another one. It must draw the list again before it returns. */
  move(id: string, target: string, after: boolean): void;
}

const holdTime = 260;
/** A finger that moves further than this before the hold is long enough is scrolling. */
const slack = 10;
const controls = 'button, input, select, textarea, label, a';

/** The order after one id was moved directly before or after another. */
export const moved = (ids: readonly string[], id: string, target: string, after = false): string[] => {
  if (id === target || !ids.includes(id) || !ids.includes(target)) return [...ids];
  const rest = ids.filter((each) => each !== id);
  rest.splice(rest.indexOf(target) + Number(after), 0, id);
  return rest;
};

/** Moves a card one place back (−1) or on (1), as the buttons "←" and "→" do. The focus moves with the card. */
export const stepCard = (button: HTMLElement, direction: number, { card: cards, idOf, move }: Reorder): void => {
  const card = button.closest<HTMLElement>(cards);
  const neighbour = direction < 0 ? card?.previousElementSibling : card?.nextElementSibling;
  if (!card || !(neighbour instanceof HTMLElement) || !neighbour.matches(cards)) return;
  const id = idOf(card);
  const place = [...card.querySelectorAll<HTMLElement>('button')].indexOf(button);
  move(id, idOf(neighbour), direction > 0);
  const drawn = [...document.querySelectorAll<HTMLElement>(cards)].find((each) => idOf(each) === id);
  const buttons = [...(drawn?.querySelectorAll('button') ?? [])];
  [buttons[place], buttons[place - direction], ...buttons].find((each) => each && !each.disabled)?.focus();
};

interface Held {
  card: HTMLElement;
  /** Absent while the browser's own dragging is used. */
  press?: { pointer: number; x: number; y: number; timer?: number };
  isLifted: boolean;
}

/**
 * Adds dragging and long presses to all cards inside `root`, also those that are drawn later. The card that is being
 * moved has the class `dragging`, and the one under it `data-drop-side`. Returns the function that removes this again.
 */
export const bindReorder = (root: Document | HTMLElement, { card: cards, grip, idOf, move }: Reorder): (() => void) => {
  const ending = new AbortController();
  const on = <Name extends keyof DocumentEventMap>(
    where: Document | HTMLElement,
    name: Name,
    run: (event: DocumentEventMap[Name]) => void,
    signal = ending.signal,
  ) => where.addEventListener(name, run as EventListener, { signal, passive: false });
  let held: Held | undefined;
  let following: AbortController | undefined;
  let startedOnControl = false;

  const around = (target: EventTarget | null, selector: string) =>
    target instanceof Element ? (target.closest<HTMLElement>(selector) ?? undefined) : undefined;

  /** Where the card would go if it were dropped now. */
  const landing = (under: EventTarget | null, x: number) => {
    const target = around(under, cards);
    if (!held?.isLifted || !target || target.parentElement !== held.card.parentElement) return undefined;
    const { left, width } = target.getBoundingClientRect();
    return { target, after: x > left + width / 2 };
  };

  const mark = (place: ReturnType<typeof landing>): void => {
    for (const card of root.querySelectorAll(cards)) card.removeAttribute('data-drop-side');
    if (place && place.target !== held?.card) place.target.dataset.dropSide = place.after ? 'after' : 'before';
  };

  const lift = (): void => {
    if (!held) return;
    held.isLifted = true;
    held.card.classList.add('dragging');
  };

  const release = (place?: ReturnType<typeof landing>): void => {
    if (!held) return;
    const { card, press } = held;
    clearTimeout(press?.timer);
    following?.abort();
    card.classList.remove('dragging');
    mark(undefined);
    held = undefined;
    if (place && place.target !== card) move(idOf(card), idOf(place.target), place.after);
  };

  const follow = ({ pointer, x, y }: NonNullable<Held['press']>): void => {
    following = new AbortController();
    const { signal } = following;
    const under = ({ clientX, clientY }: PointerEvent) => landing(document.elementFromPoint(clientX, clientY), clientX);
    const travel = (event: PointerEvent) => {
      if (event.pointerId !== pointer) return;
      if (held?.isLifted) {
        event.preventDefault();
        mark(under(event));
      } else if (Math.hypot(event.clientX - x, event.clientY - y) > slack) release();
    };
    on(document, 'pointermove', travel, signal);
    on(document, 'pointerup', (event) => event.pointerId === pointer && release(under(event)), signal);
    on(document, 'pointercancel', (event) => event.pointerId === pointer && release(), signal);
    // Otherwise a long press opens the browser's menu.
    on(document, 'contextmenu', (event) => event.preventDefault(), signal);
  };

  on(root, 'pointerdown', (event) => {
    const card = around(event.target, cards);
    const isOnGrip = Boolean(grip && around(event.target, grip));
    const isMouse = event.pointerType === 'mouse';
    startedOnControl = !isOnGrip && Boolean(around(event.target, controls));
    if (!card || held?.press || event.button !== 0 || startedOnControl || (grip ? !isOnGrip : isMouse)) return;
    release();
    const press = { pointer: event.pointerId, x: event.clientX, y: event.clientY };
    held = {
      card,
      press: { ...press, ...(!isMouse && { timer: window.setTimeout(lift, holdTime) }) },
      isLifted: false,
    };
    follow(press);
    if (!isMouse) return;
    event.preventDefault();
    lift();
  });
  // This listener must exist before the finger touches the screen, or it cannot keep the page from scrolling.
  on(root, 'touchmove', (event) => held?.isLifted && event.cancelable && event.preventDefault());

  on(root, 'dragstart', (event) => {
    const card = around(event.target, cards);
    if (!card) return;
    if (held?.press || startedOnControl) return event.preventDefault();
    release();
    held = { card, isLifted: false };
    lift();
    event.dataTransfer?.setData('text/plain', idOf(card));
    if (event.dataTransfer) event.dataTransfer.effectAllowed = 'move';
  });
  on(root, 'dragover', (event) => {
    if (!held) return;
    const place = landing(event.target, event.clientX);
    if (place) event.preventDefault();
    mark(place);
  });
  on(root, 'drop', (event) => {
    const place = landing(event.target, event.clientX);
    if (place) event.preventDefault();
    release(place);
  });
  on(root, 'dragend', () => release());

  return () => {
    release();
    ending.abort();
  };
};
