/** What somebody wrote in a form that the newest record no longer has. It can be saved nowhere, so it is there to be copied. */
import { openOwnDialog } from '../page/own-dialog.ts';
import { copyBox, dialogFrame } from '../parts.ts';
import type { Control } from './form-values.ts';

const title = 'What you wrote was not saved';

export const offerToCopy = (fields: readonly Control[], message: string): void =>
  void openOwnDialog({
    name: 'unplaced-typing',
    title,
    body: dialogFrame({
      title,
      line: `${message} Its form is closed now. Copy what you still need.`,
      body: fields.map((field) =>
        copyBox(field.closest('label')?.firstChild?.textContent?.trim() || 'Text', field.value),
      ),
    }),
  });
