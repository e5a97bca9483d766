/** Text written in a form that the newest record no longer has. It cannot be saved, so it is offered for copying. */
import { fromHere } from '../page/from-here.ts';
import { openOwnDialog } from '../page/own-dialog.ts';
import { copyBox } from '../parts/copy-box.ts';
import { dialogFrame } from '../parts.ts';
import { noteWritten, type Written, writtenIn } from './written-fields.ts';

const title = 'What you wrote was not saved';

export const offerTexts = (written: readonly Written[], line = 'The page has changed since.'): void => {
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

/** Offers the text of forms that disappeared when the page was redrawn. */
export const offerUnplaced = (forms: readonly HTMLFormElement[]): void =>
  offerTexts(forms.flatMap((form) => noteWritten(form)()));

/** Redraws a page after a write, and offers the text of other forms' fields that disappeared. */
export const drawBeside = async <Drawn>(
  forms: Iterable<HTMLFormElement>,
  draw: () => Drawn | Promise<Drawn>,
): Promise<Drawn> => {
  const isHere = fromHere();
  const written = [...forms].map(noteWritten);
  const drawn = await draw();
  // People who went on to another page meanwhile agreed to lose their text, or will find it again.
  const isLeft = drawn === undefined && !isHere();
  if (!isLeft) offerTexts(written.flatMap((unplaced) => unplaced()));
  return drawn;
};

export const offerToCopy = (forms: readonly Element[], message: string): void =>
  offerTexts(forms.flatMap(writtenIn), `${message} Its form is closed now.`);
