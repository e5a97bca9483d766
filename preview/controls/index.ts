/** The preview page. */
import * as previewPage from './preview-page.ts';

export const controlsRoom = [previewPage] as const;
