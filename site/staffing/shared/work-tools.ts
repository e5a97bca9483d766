/** Shared by the crew's own tools: the badge of a state, and the panel with filters above a list. */
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { isWide } from '../../kit/page/wide-folds.ts';
import {
  clearsForm,
  type Extras,
  fold,
  formFrame,
  formGrid,
  linkButton,
  stamp,
  submitButton,
} from '../../kit/parts.ts';
import { type DateShape, dayLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import './work-tools.css';

export const dateLabel = (day: string, shape: DateShape = 'Fri, Mar 5, 2027'): string =>
  validDay(day) ? dayLabel(day, { as: shape }) : 'Date not set';

/**
 * The badge of a state. "applied" is somebody's application, which waits for the lead; elsewhere it means finished.
 * `group` replaces the state as a hook for styles.
 */
export const stateBadge = (state: string, label = spaced(state), group = state): Markup =>
  stamp(state === 'applied' ? 'waiting' : state, label, {
    className: 'crew-op-state',
    attributes: html`data-state="${group}"`,
  });

/** "Search & filters": open if there is room. The attributes are for its form. */
export const filterPanel = (fields: Value, { clear, active, attributes }: Extras & { clear: string; active?: Value }) =>
  fold(
    html`Search & filters${active}`,
    formFrame({
      attributes: html`role="search" ${attributes}`,
      body: formGrid(fields),
      actions: [submitButton('Apply filters'), linkButton(clear, 'Clear', { kind: 'text', attributes: clearsForm })],
    }),
    { boxed: true, open: isWide(), className: 'work-filters', attributes: html`data-open-when-wide` },
  );
