import { html, type Markup, type Value } from '../markup.ts';
import { type Extras, isGiven, outer } from './extras.ts';
import { errorLine } from './notes.ts';

interface Dialog extends Extras {
  eyebrow?: Value;
  title: Value;
  line?: Value;
  body: Value;
  /** Its buttons. The dialog already has a close button, so do not add another one. */
  foot?: Value;
  /** Makes the whole frame a form, so that a button in the foot can send it. `attributes` has its hook. */
  form?: boolean;
  wide?: boolean;
  /** An attribute for the form's error line. */
  errorHook?: Markup;
}

/** The content for `modal`: heading and foot stay visible while the body scrolls. On a phone it fills the screen. */
export const dialogFrame = ({ eyebrow, title, line, body, foot, form, wide, errorHook, ...extras }: Dialog): Markup => {
  const own = outer(wide ? 'dialog-frame wide' : 'dialog-frame', extras);
  const inside = html`<div class="dialog-head">${isGiven(eyebrow) && html`<p class="eyebrow">${eyebrow}</p>`}<h2>${title}</h2>${isGiven(line) && html`<p class="head-line">${line}</p>`}</div>
    <div class="dialog-content stack">${body}</div>
    ${form && errorLine('', { attributes: errorHook })}
    ${isGiven(foot) && html`<div class="dialog-foot actions">${foot}</div>`}`;
  return form ? html`<form ${own}>${inside}</form>` : html`<div ${own}>${inside}</div>`;
};
