/**
 * The parts that desks, lists and dialogs are put together from. Importing from here brings their styles and their
 * behaviour with the screen's own code. `/preview/parts` shows each beside the call that makes it. A work page is made
 * of them alone and has no style sheet; `site/account/settings/access.ts` is such a page. Figures, pager, steps, timeline,
 * month grid, board, action forms and "Try again" come from their own files, so that other pages do not carry them.
 */
import { copyText } from './page/copy.ts';
import { bindParts } from './parts/behaviour.ts';
import '../look/work.css';

export * from './parts/bars.ts';
export * from './parts/buttons.ts';
export * from './parts/dialog-frame.ts';
export type { Extras } from './parts/extras.ts';
export * from './parts/form-grid.ts';
export * from './parts/layout.ts';
export * from './parts/notes.ts';
export * from './parts/rows.ts';
export * from './parts/table.ts';
export * from './parts/tabs.ts';
export * from './parts/tones.ts';

bindParts(copyText);
