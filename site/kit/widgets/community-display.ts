/** A show's description: its first words, with the rest in a fold. */
import { html, type Markup, nothing } from '../markup.ts';
import './community-display.css';

/**
 * Blank text gives nothing, and up to five words stand open. From the sixth word on, the first
 * five become the summary.
 */
export const savedDescription = (text = ''): Markup => {
  const whole = text.trim();
  if (!whole) return nothing;
  const words = whole.split(/\s+/);
  // The whole text, not just the rest; its inner line breaks stay, unlike in the preview.
  const excerpt = html`<p class="event-description-excerpt">${whole}</p>`;
  if (words.length <= 5) return excerpt;
  return html`<details class="saved-description">
    <summary>
      <span class="description-preview">${words.slice(0, 5).join(' ')}…</span>
      <span class="expand-cue">read more</span><span class="collapse-cue">show less</span>
    </summary>
    ${excerpt}
  </details>`;
};
