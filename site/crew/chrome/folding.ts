/** On a narrow or low screen, the header's tabs and tools move into the Work tools menu. */
import { built } from '../../kit/markup.ts';
import { menuGroup } from './header.ts';

/** `groups` has the menu's titles, each with the parts that move there. */
export const mountFolding = (
  sticky: HTMLElement,
  groups: readonly (readonly [title: string, pieces: readonly Element[]])[],
  signal: AbortSignal,
): void => {
  const menu = sticky.querySelector('[data-crew-mobile-menu]') as HTMLDetailsElement;
  const movable = groups.flatMap(([title, pieces]) => {
    if (!pieces.length) return [];
    const group = built(menuGroup(title)).firstElementChild as Element;
    menu.lastElementChild?.append(group);
    return pieces.map((piece) => {
      const home = document.createComment('');
      piece.before(home);
      return { piece, home, group };
    });
  });

  const small = matchMedia('(max-width: 800px), (max-height: 500px)');
  const place = () => {
    const compact = small.matches;
    if (signal.aborted || compact === sticky.classList.contains('crew-compact')) return;
    // Nothing moves while it is being used.
    if (menu.open || movable.some(({ piece }) => piece.contains(document.activeElement))) return;
    sticky.classList.toggle('crew-compact', compact);
    for (const { piece, home, group } of movable) {
      if (compact) group.append(piece);
      else home.after(piece);
    }
  };
  place();
  small.addEventListener('change', place, { signal });
  menu.addEventListener('toggle', place, { signal });
  sticky.parentElement?.addEventListener('focusout', () => requestAnimationFrame(place), { signal });
};
