/** Text areas that grow with their text, where the browser does not know the style sheet's word for it. */

const grow = (area: HTMLTextAreaElement): void => {
  // The build writes the word once more, as a property that every browser keeps.
  if (getComputedStyle(area).getPropertyValue('--field-sizing') !== 'content') return;
  const { scrollHeight, clientHeight, offsetHeight } = area;
  if (scrollHeight > clientHeight) area.style.height = `${scrollHeight + offsetHeight - clientHeight}px`;
};

export const growAreas = (root: ParentNode): void => root.querySelectorAll('textarea').forEach(grow);

document.addEventListener('input', ({ target }) => target instanceof HTMLTextAreaElement && grow(target));
// What was folded away had no height.
document.addEventListener('toggle', ({ target }) => growAreas(target as Element), true);
