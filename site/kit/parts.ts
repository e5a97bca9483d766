/**
 * The parts for desks, lists and dialogs. Importing from here also loads their styles and behaviour. `/preview/parts`
 * shows each part with the call that creates it. A work page consists only of these parts and has no style sheet of its
 * own; see `site/account/settings/access.ts`. Figures, pager, steps, timeline, month grid, board, action forms and "Try
 * again" have files of their own, so that other pages do not load them.
 */
import { copyText } from './page/copy.ts';
import { bindParts } from './parts/behaviour.ts';
import './parts/chosen-files.ts';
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
