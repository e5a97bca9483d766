/**
 * Draws a page or a part of it again while people may be using it. Only what differs is changed: the focus, open folds,
 * typing, chosen files, scroll positions and loaded pictures all stay.
 *
 * Give the rows of a list a `data-id` or `data-key`, so that they are moved and not overwritten. An element marked
 * `data-keep` (a player, a canvas) is not touched. Listeners stay on the elements that stay, so add them once, on the
 * root. Fields that adapt their look to what is typed do so again on `kx-redrawn`, and new fields start to work then.
 */
import { Idiomorph } from 'idiomorph';
import { caretIn, placeCaret } from './forms/caret.ts';
import { keepDisabled } from './forms/disabling.ts';
import {
  type Control,
  controlsOf,
  fieldNameOf,
  formKey,
  isBox,
  isConsent,
  isControl,
  numbered,
  presentValue,
  rowId,
  rowsAround,
  setValue,
} from './forms/form-values.ts';
import { isChanged, keepTyping } from './forms/typing.ts';
import { built, type Markup } from './markup.ts';

export const redraw = (root: Element, markup: Markup): void => {
  const content = built(markup);
  // An element of the template's document loads no pictures or scripts before it is put on the page.
  const next = content.ownerDocument.createElement('div');
  next.append(content);
  redrawChildren(root, next);
};

/**
 * Like `redraw`, but also updates the attributes of `root` itself. `next` is its new version, and cannot be used
 * afterwards.
 */
export const redrawAs = (root: Element, next: Element): void => {
  for (const name of root.getAttributeNames()) if (!next.hasAttribute(name)) root.removeAttribute(name);
  for (const { name, value } of next.attributes) if (root.getAttribute(name) !== value) root.setAttribute(name, value);
  redrawChildren(root, next);
};

const redrawChildren = (root: Element, next: Element): void => {
  const focused = root.contains(document.activeElement) ? (document.activeElement as HTMLElement) : undefined;
  const caret = focused?.isContentEditable ? caretIn(focused) : undefined;
  const typing = keepTyping(root);
  const typed = new Map(
    controlsOf(root)
      .filter((control) => isChanged(control) && !isConsent(control))
      .map((control) => [control, presentValue(control)]),
  );

  keepMark(root, next);
  dropGathered(root, next);
  lendIds(root);
  lendIds(next);
  Idiomorph.morph(root, [...next.childNodes], {
    morphStyle: 'innerHTML',
    restoreFocus: false,
    callbacks: keeping(typed),
  });
  returnIds(root);

  for (const [control, value] of typed) if (presentValue(control) !== value) setValue(control, value);
  typing.restore(root);
  for (const type of ['kx-redrawn', 'kx-fields-drawn']) root.dispatchEvent(new CustomEvent(type, { bubbles: true }));
  if (focused?.isConnected && document.activeElement !== focused) focused.focus({ preventScroll: true });
  if (focused?.isConnected && caret) placeCaret(focused, caret);
};

/**
 * Pages of Crew HQ got the mark of their room in the heading when they were first drawn; the new heading gets it too.
 */
const keepMark = (root: Element, next: Element): void => {
  const mark = root.querySelector('h1 > .kx-room-mark');
  const heading = mark && next.querySelector('h1');
  if (!heading || heading.querySelector('.kx-room-mark')) return;
  heading.classList.add('kx-room-heading');
  if (mark.parentElement?.hasAttribute('tabindex')) heading.tabIndex = -1;
  heading.prepend(mark.cloneNode(true));
};

/**
 * When a page was first drawn, its links back were moved into the header, or dropped when a navigation leads to the
 * same place. The new version must not bring those back.
 */
const dropGathered = (root: Element, next: Element): void => {
  const ways = '.kx-back:not([data-way-out] *)';
  for (const back of next.querySelectorAll(ways)) {
    const same = `[href="${back.getAttribute('href')}"]`;
    if (!root.querySelector(ways + same) && document.querySelector(`nav a${same}`)) back.remove();
  }
};

/* ---- What stays as people left it ---- */

const isErrorShown = (node: Node): boolean =>
  node instanceof Element && node.matches('form > .form-error') && node.textContent !== '';

const keeping = (typed: Map<Control, string>) => {
  /**
   * Whether people have typed in this field. Its text is then never set, not even to the same value: that would lose
   * the cursor position and the undo history.
   */
  const isWrittenIn = (node: Node): node is Control => isControl(node) && typed.has(node) && !isBox(node);
  return {
    beforeNodeMorphed(standing: Node, next: Node): boolean {
      if (!(standing instanceof Element && next instanceof Element)) return true;
      if (standing.hasAttribute('data-keep') && next.hasAttribute('data-keep')) return false;
      // A searchable list has added its own elements around the `select`; only the `select` itself is drawn again.
      if (standing.parentElement?.hasAttribute('data-mounted-picker') && !standing.matches('select')) return false;
      // The state of a control is not in its attributes, so even equal markup may look different on the page.
      if (
        standing.isEqualNode(next) &&
        !isControl(standing) &&
        !standing.closest('select') &&
        !controlsOf(standing).length
      )
        return false;
      if (isErrorShown(standing) && next.matches('.form-error:empty')) return false;
      // A fold added around existing rows is empty at first. It gets the `open` of the new version.
      if (standing instanceof HTMLDetailsElement && !standing.hasChildNodes())
        standing.open = next.hasAttribute('open');
      keepDisabled(standing, next);
      if (standing instanceof HTMLInputElement && standing.type === 'file' && !typed.has(standing)) standing.value = '';
      return true;
    },
    afterNodeMorphed(standing: Node, next: Node): void {
      if (isWrittenIn(standing) && standing instanceof HTMLInputElement && standing.type !== 'file')
        standing.defaultValue = (next as HTMLInputElement).defaultValue;
    },
    beforeNodeRemoved: (node: Node): boolean =>
      !isErrorShown(node) || (node.parentElement?.querySelectorAll(':scope > .form-error').length ?? 0) > 1,
    beforeAttributeUpdated: (name: string, element: Element): boolean =>
      name !== 'data-mounted-picker' &&
      // Without `tabindex` the focused element would lose the focus.
      !(name === 'tabindex' && element === document.activeElement) &&
      !(name === 'open' && element.matches('details, dialog')) &&
      !(name === 'value' && isWrittenIn(element)),
  };
};

/* ---- What is the same thing in both ---- */

const known =
  'form, details, input, select, textarea, button, [data-key], [data-row], [data-id], [data-show-id], [data-keep], [data-crew-picker]';
const ownId = 'data-kx-own-id';

const nameOf = (element: Element, root: Element): string => {
  if (element instanceof HTMLFormElement) return formKey(element, root);
  if (isControl(element)) return `${fieldNameOf(element)}|${element.type}|${isBox(element) ? element.value : ''}`;
  if (element.matches('[data-crew-picker]')) return element.querySelector('select')?.name ?? '';
  if (element.matches('button'))
    return ['data-action', 'name', 'value'].map((name) => element.getAttribute(name)) + rowId(element);
  // The number in a summary may have changed; it is still the same fold.
  const summary = element.matches('details') ? element.querySelector('summary')?.textContent?.replace(/\d+/g, '') : '';
  return rowId(element) || element.getAttribute('data-keep') || summary || '';
};

/**
 * The library recognises elements only by their ids, so every element that can be recognised gets one until the redraw
 * is done.
 */
const lendIds = (root: Element): void => {
  const named = numbered(root.querySelectorAll(known), (element) => {
    const form = element.parentElement?.closest('form');
    const around = form && form !== root && root.contains(form) ? formKey(form, root) : '';
    return `${element.tagName} ${rowsAround(element, root)} ${around} ${nameOf(element, root)}`;
  });
  for (const [name, element] of named) {
    element.setAttribute(ownId, element.getAttribute('id') ?? '');
    element.setAttribute('id', name);
  }
};

const returnIds = (root: Element): void => {
  for (const element of root.querySelectorAll(`[${ownId}]`)) {
    const id = element.getAttribute(ownId);
    if (id) element.setAttribute('id', id);
    else element.removeAttribute('id');
    element.removeAttribute(ownId);
  }
};
