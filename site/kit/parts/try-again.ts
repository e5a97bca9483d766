/** What stands in place of a page, or of a part of it, that could not be read. */
import { messageOf } from '../answers.ts';
import { html, type Markup, type Value } from '../markup.ts';
import { actions, button } from './buttons.ts';
import { isGiven } from './extras.ts';
import { errorLine } from './notes.ts';

/** What went wrong, the button that reads it again, with the desk's hook, and `others` to go on with. */
export const tryAgain = (failure: unknown, hook?: Markup, others?: Value): Markup =>
  html`${errorLine(messageOf(failure))}${actions([
    button('Try again', { kind: isGiven(others) ? 'primary' : undefined, action: 'page-retry', attributes: hook }),
    others,
  ])}`;
