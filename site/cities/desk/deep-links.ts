/** Deep links: an address can name a form or an item, and the reader is taken straight to it. */
import { decoded } from '../../kit/answers.ts';
import { unfold } from '../../kit/page/folds.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';

type Finder = (root: Element, key: string) => Element | null | undefined;

/** A key from the address is compared as a value and never used in a selector. */
const marked = (root: Element, hook: string, key: string) =>
  [...root.querySelectorAll(`[${hook}]`)].find((element) => element.getAttribute(hook) === key);

const guideForm: Finder = (root, name) => marked(root, 'data-guide-form', name);

/** By page, task and focus; a star matches any focus. The finder gets the last segment. */
const targets = new Map<string, Finder>([
  ['production/date', guideForm],
  ['production/guestlist-time', guideForm],
  ['production/link', guideForm],
  ['production/proposal/focus-date', (root) => marked(root, 'data-guide-field', 'date')],
  ['operations/booking/focus-lineup', (root) => root.querySelector('[data-lineup-batch]')],
  ['operations/schedule/focus-schedule', (root) => root.querySelector('[data-schedule-add]')],
  ['staff-show/pilot/accounts', (root) => root.querySelector('[data-pilot-accounts] form')],
  [
    'staff-show/readiness/*',
    (root, key) => {
      const item = marked(root, 'data-readiness-key', key);
      return item?.querySelector('a[href], summary') ?? item;
    },
  ],
]);

const fields = ':is(input, select, textarea, button):not([type=hidden], [hidden], [hidden] *, :disabled)';

/** Focuses the target that the address names. Returns whether there was one. */
export const focusReadinessTask = (root: Element, hash: string): boolean => {
  const [page, , task = '', focus = ''] = pathOf(hash).replace(/^#\//, '').split('/').map(decoded);
  const find = focus
    ? (targets.get(`${page}/${task}/${focus}`) ?? targets.get(`${page}/${task}/*`))
    : targets.get(`${page}/${task}`);
  const found = find?.(root, focus || task);
  if (!found) return false;
  const target = ((found.matches('form, [data-guide-field]') && found.querySelector(fields)) || found) as HTMLElement;
  unfold(target);
  if (target.tabIndex < 0) target.tabIndex = -1;
  target.scrollIntoView({ block: 'center', behavior: 'instant' });
  // Keeps a picker's list closed: it would cover the form.
  target.dataset.restoreFocus = '';
  target.focus({ preventScroll: true });
  delete target.dataset.restoreFocus;
  // Selects the text, as the Tab key does, so that typing replaces the picked name.
  if (target instanceof HTMLInputElement) target.select();
  return true;
};

export const openRoom: OpenRoom = () => ({
  name: 'deep links',
  steps: [{ at: 'placing', place: 30, name: 'deep links', run: ({ root, to }) => focusReadinessTask(root, to) }],
});
