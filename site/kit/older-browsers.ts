/**
 * Replacements for features that the oldest supported browsers lack. Pages load this file first, but only if something
 * is missing.
 */

/** Adds the properties that a built-in object does not have itself. */
const lend = <Owner extends object>(owner: Owner, pieces: Partial<Owner>): void => {
  for (const [name, value] of Object.entries(pieces))
    if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true });
};

const mapOf = <Key, Item>(items: Iterable<Item>, keyOf: (item: Item, index: number) => Key): Map<Key, Item[]> => {
  const groups = new Map<Key, Item[]>();
  let index = 0;
  for (const item of items) {
    const key = keyOf(item, index++);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
};

const urlOf = (address: string | URL, base?: string | URL): URL | null => {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
};

lend(Map, { groupBy: mapOf });

lend(Object, {
  groupBy: <Key extends PropertyKey, Item>(items: Iterable<Item>, keyOf: (item: Item, index: number) => Key) =>
    Object.assign(Object.create(null), Object.fromEntries(mapOf(items, keyOf))),
});

lend(URL, {
  parse: urlOf,
  canParse: (address, base) => urlOf(address, base) !== null,
});

lend(Promise, {
  withResolvers<Value>() {
    const parts = {} as PromiseWithResolvers<Value>;
    parts.promise = new Promise((resolve, reject) => Object.assign(parts, { resolve, reject }));
    return parts;
  },
});

lend(AbortSignal, {
  any(signals) {
    const all = new AbortController();
    for (const signal of signals) {
      const abort = () => all.abort(signal.reason);
      if (signal.aborted) abort();
      else signal.addEventListener('abort', abort, { once: true, signal: all.signal });
    }
    return all.signal;
  },
});

lend(Element.prototype, {
  checkVisibility(this: Element, { visibilityProperty = false } = {}) {
    const isSeen = !visibilityProperty || getComputedStyle(this).visibility === 'visible';
    return isSeen && this.getClientRects().length > 0;
  },
});

// Menus also work without popovers. Only the page's status line needs a replacement.
if (!('showPopover' in HTMLElement.prototype))
  for (const line of document.querySelectorAll<HTMLElement>('[popover=manual]')) {
    line.removeAttribute('popover');
    line.hidden = true;
    line.hidePopover = () => {
      line.hidden = true;
    };
    line.showPopover = () => {
      // An open dialog covers everything outside it, so the line goes inside.
      (document.querySelector('dialog:modal') ?? document.body).append(line);
      line.hidden = false;
    };
  }
