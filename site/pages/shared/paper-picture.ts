/** In place of a picture: a photocopied sheet with initials, in a color that stays with the name. */
import { html, type Markup } from '../../kit/markup.ts';
import './paper-picture.css';

export const paperPicture = (name: string, className: string, words = ''): Markup => {
  const initials = name.split(/\s+/, 2).map((word) => [...word][0]);
  const stock = [...name].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 5;
  return html`<div class="paper-picture ${className}" data-initials="${initials}" data-stock="${stock}">${words && html`<span>${words}</span>`}</div>`;
};
