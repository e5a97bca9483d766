/** The first question to a photographer who starts a post. */
import { html, type Markup } from '../../kit/markup.ts';
import './community-publishing.css';

/**
 * Kept apart from the menu because `postMenu` includes it only for photographers.
 */
const portfolioPhoto = html`<button type="button" data-action="compose-portfolio">
  <strong>portfolio photo</strong>
  <span>Your credited photography. Eligible for the K.X photo section once your page is public and approved.</span>
</button>`;

/**
 * A profile without `types` counts as having none, so the portfolio choice is left out. In
 * `begin`, other members with posting access skip this menu and get the composer directly.
 */
export const postMenu = ({ types = [] }: { types?: readonly string[] }): Markup =>
  html`<p class="eyebrow">make a post</p>
    <h2>Create a Post</h2>
    <div class="post-type-menu">
      <button type="button" data-action="compose-normal">
        <strong>normal post</strong>
        <span>Text, a photo, or both. Credits are optional.</span>
      </button>
      ${types.includes('photographer') && portfolioPhoto}
      <button type="button" data-action="post-drafts">Resume a private post draft</button>
    </div>`;
