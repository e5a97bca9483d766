import { capturePagePosition, restorePagePosition } from './page-position.ts';

/** Redraws something under `root` without moving the reader. */
export const updateInPlace = (root: Element, update: () => void): void => {
  const position = capturePagePosition(root);
  update();
  restorePagePosition(root, position);
};
