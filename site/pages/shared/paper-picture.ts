/** A placeholder for a missing picture: a photocopied sheet with initials, in a color derived from the name. */
import { html, type Markup } from '../../kit/markup.ts';
import './paper-picture.css';

export const paperPicture = (name: string, className: string, words = ''): Markup => {
  const all = name.split(/\s+/);
  // "Bring a Chair" is BC.
  const capitals = all.filter((word) => /^[\p{Lu}\p{N}]/u.test(word));
  const initials = (capitals.length ? capitals : all).slice(0, 2).map((word) => [...word][0]);
  const stock = [...name].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 5;
  return html`<div class="paper-picture ${className}" data-initials="${initials}" data-stock="${stock}">${words && html`<span>${words}</span>`}</div>`;
};
