/** The shared-editing panel of a page form: who is editing, the conflicts, and a preview of the banner. */
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, fold } from '../../kit/parts.ts';
import type { FieldConflict } from '../../records/shared-edit-records.ts';
import './collaboration.css';

/**
 * The conflicts box starts empty and the status line starts with the connecting text, so both have
 * to be filled in after drawing. The tabindex of -1 lets code move focus to the status line
 * without making it a tab stop.
 */
export const collaborationPanel = (): Markup =>
  html`<section class="shared-edit-status" aria-label="Shared editing">
    <p data-shared-editor-status role="status" tabindex="-1">Connecting to the shared draft…</p>
    <p class="hint">Edits appear live for approved page editors. They stay private until u publish the page.</p>
    <div data-shared-edit-conflicts></div>
  </section>`;

/**
 * Exactly one of the image and the hint is visible: an empty `url` hides the image, any other
 * hides the hint. The defaults of 50 centre the picture.
 */
export const sharedBannerPreview = (url = '', x = 50, y = 50, style = 'plain'): Markup =>
  html`<div class="shared-banner-preview" data-banner-style="${style}">
    <p class="eyebrow">live banner preview</p>
    <div class="profile-cover">
      <img data-shared-banner-preview ${url ? html`src="${url}"` : html`hidden`} alt="Banner placement preview" style="object-position:${x}% ${y}%">
      <p data-shared-banner-empty ${url && html`hidden`}>Choose a banner to preview its placement.</p>
    </div>
  </div>`;

/** A value as readable text. For a row or a fact, its filled-in fields. */
const inWords = (value: unknown): string => {
  if (typeof value === 'boolean') return value ? 'checked' : 'unchecked';
  // Must come before the object test, because an array is an object too and its indexes would be
  // printed as field names.
  if (Array.isArray(value)) return value.map(inWords).join(' • ');
  if (typeof value !== 'object' || !value) return String(value ?? '');
  // `{ id: 'a', city: 'Oslo', venue: '' }` becomes "city: Oslo". If a part is itself an object,
  // the parts go on separate lines, because commas already separate the fields inside it.
  return Object.entries(value)
    .filter(([key, part]) => key !== 'id' && part !== '')
    .map(([key, part]) => `${key}: ${inWords(part)}`)
    .join(Object.values(value).some((part) => typeof part === 'object') ? '\n' : ', ');
};

/**
 * Both buttons carry the field's name and a choice, `mine` or `theirs`, the two words that the
 * draft's `resolve` accepts.
 */
export const conflictNotice = (field: string, label: string, { value, by }: Omit<FieldConflict, 'version'>): Markup => {
  const choice = (resolve: string, words: string) =>
    button(words, { attributes: html`data-shared-resolve="${resolve}" data-field="${field}"` });
  return html`<div class="shared-field-conflict" data-key="${field}">
    <p><strong>${label} changed in another editor.</strong></p>
    <p class="hint">By ${by || 'another page member'}. Your version is still in its field.</p>
    ${fold('view other version', html`<p class="shared-other-version">${inWords(value)}</p>`)}
    ${actions([choice('mine', 'keep my version'), choice('theirs', 'use their version')])}
  </div>`;
};
