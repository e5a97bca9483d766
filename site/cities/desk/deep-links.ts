/** Deep links: an address that names a form or an item takes the reader straight to it. */
import { decoded } from '../../kit/answers.ts';
import { unfold } from '../../kit/page/folds.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';

type Finder = (root: Element, key: string) => Element | null | undefined;

/** A key from the address is compared as a value; it never becomes part of a selector. */
const marked = (root: Element, hook: string, key: string) =>
  [...root.querySelectorAll(`[${hook}]`)].find((element) => element.getAttribute(hook) === key);

const guideForm: Finder = (root, name) => marked(root, 'data-guide-form', name);

/** By page, task and focus; a star is any focus. A finder is handed the last segment. */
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

/** Whether the address names a target, which then has the focus. */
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
  // The list of a picker would cover the form before anybody has seen it.
  target.dataset.restoreFocus = '';
  target.focus({ preventScroll: true });
  delete target.dataset.restoreFocus;
  // As after Tab: what is typed takes the place of the name that was picked.
  if (target instanceof HTMLInputElement) target.select();
  return true;
};

export const openRoom: OpenRoom = () => ({
  name: 'deep links',
  steps: [{ at: 'placing', place: 30, name: 'deep links', run: ({ root, to }) => focusReadinessTask(root, to) }],
});
