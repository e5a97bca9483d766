/** Draws something again by changing only what differs: the focus, what people opened and the pictures that have come all stay. */

/** Of the same kind and name; a card is also the same only for the same show. */
const isAlike = (one: Node, other: Node): boolean =>
  one.nodeName === other.nodeName &&
  (!(one instanceof Element && other instanceof Element) ||
    ['id', 'class', 'data-show-id'].every((name) => one.getAttribute(name) === other.getAttribute(name)));

export const renew = (standing: Node, next: Node): void => {
  if (standing.isEqualNode(next)) return;
  if (standing instanceof Element && next instanceof Element) {
    renewAttributes(standing, next);
    renewChildren(standing, next);
  } else standing.nodeValue = next.nodeValue;
};

const renewAttributes = (standing: Element, next: Element): void => {
  for (const name of new Set([...standing.getAttributeNames(), ...next.getAttributeNames()])) {
    const value = next.getAttribute(name);
    if (value === standing.getAttribute(name) || name === 'open') continue;
    if (value === null) standing.removeAttribute(name);
    else standing.setAttribute(name, value);
  }
  if (standing instanceof HTMLInputElement && standing.value !== standing.defaultValue)
    standing.value = standing.defaultValue;
};

const renewChildren = (standing: Element, next: Element): void => {
  let place = standing.firstChild;
  const dropUntil = (end: Node | null): void => {
    while (place && place !== end) {
      const gone = place;
      place = place.nextSibling;
      gone.remove();
    }
  };
  for (const child of [...next.childNodes]) {
    let found = place;
    // Texts are everywhere, so only the very next one can be meant.
    while (found && !isAlike(found, child)) found = child instanceof Element ? found.nextSibling : null;
    if (found) {
      dropUntil(found);
      place = found.nextSibling;
      renew(found, child);
    } else standing.insertBefore(child, place);
  }
  dropUntil(null);
};
