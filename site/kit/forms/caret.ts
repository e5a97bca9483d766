/** The caret in a field, counted in characters, so that it can be restored in a new copy of the field. */
export type Caret = [start: number, end: number];

const isEditable = (field: Element | undefined): field is HTMLElement =>
  field instanceof HTMLElement && field.isContentEditable;

const isTyped = (field: Element | undefined): field is HTMLInputElement | HTMLTextAreaElement =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;

const caretInBox = (box: HTMLElement): Caret | undefined => {
  const selection = getSelection();
  if (!selection?.rangeCount || !box.contains(selection.anchorNode)) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  // A selection's text is the only way to count line breaks, which a box can contain in several forms.
  const upTo = (node: Node, offset: number): number => {
    selection.setBaseAndExtent(box, 0, node, offset);
    return selection.toString().length;
  };
  const caret: Caret = [upTo(startContainer, startOffset), upTo(endContainer, endOffset)];
  selection.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
  return caret;
};

const placeInBox = (box: HTMLElement, at: number): [node: Node, offset: number] => {
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  let left = at;
  while (texts.nextNode()) {
    const { length } = texts.currentNode as Text;
    if (left <= length) return [texts.currentNode, left];
    left -= length;
  }
  return [box, box.childNodes.length];
};

/** Returns nothing for a control without a caret. Browsers do not reveal that of number fields. */
export const caretIn = (field: Element | undefined): Caret | undefined => {
  if (isEditable(field)) return caretInBox(field);
  if (!isTyped(field)) return undefined;
  const { selectionStart: start, selectionEnd: end } = field;
  return start === null || end === null ? undefined : [start, end];
};

export const placeCaret = (field: Element, [start, end]: Caret): void => {
  if (isEditable(field)) getSelection()?.setBaseAndExtent(...placeInBox(field, start), ...placeInBox(field, end));
  else if (isTyped(field) && field.selectionStart !== null) field.setSelectionRange(start, end);
};
