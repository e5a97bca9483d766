/** The files of a show's home page feature that the next save will remove. */
import { html, type Markup } from '../../kit/markup.ts';
import { cluster, fieldset } from '../../kit/parts.ts';
import type { FeatureSlot } from '../../records/show-answers.ts';
import './feature-removals.css';

export const featureRemovals = (
  legend: string,
  slots: readonly { id: FeatureSlot; label: string }[],
  saved: Partial<Record<FeatureSlot, unknown>>,
): Markup =>
  fieldset(
    legend,
    cluster(
      slots.map(
        ({ id, label }) =>
          html`<label class="checkbox-line"><input type="checkbox" name="remove" value="${id}" ${!saved[id] && html`disabled`}>${label}</label>`,
      ),
    ),
    { className: 'feature-removals' },
  );
