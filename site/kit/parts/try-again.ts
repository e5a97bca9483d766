/** Shown in place of a page, or of a part of it, that could not be loaded. */
import { messageOf } from '../answers.ts';
import { html, type Markup, type Value } from '../markup.ts';
import { actions, button } from './buttons.ts';
import { isGiven } from './extras.ts';
import { errorLine } from './notes.ts';

/**
 * The error, and a button that loads the page again. `hook` is the attribute by which the desk finds the button;
 * `others` are further links or buttons.
 */
export const tryAgain = (failure: unknown, hook?: Markup, others?: Value): Markup =>
  html`${errorLine(messageOf(failure))}${actions([
    button('Try again', { kind: isGiven(others) ? 'primary' : undefined, action: 'page-retry', attributes: hook }),
    others,
  ])}`;
