/** Makes text areas grow with their text in browsers without `field-sizing`. */

const grow = (area: HTMLTextAreaElement): void => {
  // The build copies the property to a custom one, which every browser keeps.
  if (getComputedStyle(area).getPropertyValue('--field-sizing') !== 'content') return;
  const { scrollHeight, clientHeight, offsetHeight } = area;
  if (scrollHeight > clientHeight) area.style.height = `${scrollHeight + offsetHeight - clientHeight}px`;
};

export const growAreas = (root: ParentNode): void => root.querySelectorAll('textarea').forEach(grow);

document.addEventListener('input', ({ target }) => target instanceof HTMLTextAreaElement && grow(target));
// An area inside a closed fold had no height.
document.addEventListener('toggle', ({ target }) => growAreas(target as Element), true);
