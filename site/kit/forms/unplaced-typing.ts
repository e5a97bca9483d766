/** What somebody wrote in a form that the newest record no longer has. It can be saved nowhere, so it is there to be copied. */
import { openOwnDialog } from '../page/own-dialog.ts';
import { copyBox } from '../parts/copy-box.ts';
import { dialogFrame } from '../parts.ts';
import { noteWritten, type Written, writtenIn } from './written-fields.ts';

const title = 'What you wrote was not saved';

export const offerTexts = (
  written: readonly Written[],
  line = 'The newest version is shown. It has no field for this any more.',
): void => {
  if (!written.length) return;
  openOwnDialog({
    name: 'unplaced-typing',
    title,
    body: dialogFrame({
      title,
      line: `${line} Copy what you still need.`,
      body: written.map(({ label, text }) => copyBox(label, text)),
    }),
  });
};

/** Offers what was written in forms that the page was drawn again without. */
export const offerUnplaced = (forms: readonly HTMLFormElement[]): void =>
  offerTexts(forms.flatMap((form) => noteWritten(form)()));

/** Draws a page again after a write. What was written in its other forms, and has no field there any more, is offered. */
export const drawBeside = async <Drawn>(
  forms: Iterable<HTMLFormElement>,
  draw: () => Drawn | Promise<Drawn>,
): Promise<Drawn> => {
  const written = [...forms].map(noteWritten);
  const drawn = await draw();
  offerTexts(written.flatMap((unplaced) => unplaced()));
  return drawn;
};

export const offerToCopy = (forms: readonly Element[], message: string): void =>
  offerTexts(forms.flatMap(writtenIn), `${message} Its form is closed now.`);
