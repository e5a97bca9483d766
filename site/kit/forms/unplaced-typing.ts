/** What somebody wrote in a form that the newest record no longer has. It can be saved nowhere, so it is there to be copied. */
import { openOwnDialog } from '../page/own-dialog.ts';
import { copyBox, dialogFrame } from '../parts.ts';
import { controlsOf } from './form-values.ts';
import { isChanged } from './typing.ts';

const title = 'What you wrote was not saved';

export const offerToCopy = (forms: readonly Element[], message: string): void => {
  const written = forms
    .flatMap(controlsOf)
    .filter((control) => isChanged(control) && control.name && /^text/.test(control.type) && control.value.trim());
  if (!written.length) return;
  openOwnDialog({
    name: 'unplaced-typing',
    title,
    body: dialogFrame({
      title,
      line: `${message} Its form is closed now. Copy what you still need.`,
      body: written.map((field) =>
        copyBox(field.closest('label')?.firstChild?.textContent?.trim() || 'Text', field.value),
      ),
    }),
  });
};
