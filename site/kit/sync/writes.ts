/** Counts the writes of this page, so that an answer which was asked for before one of them ended is known to be old. */

let ended = 0;
let running = 0;

export const writeEnded = (): void => void ended++;

export const writesEnded = (): number => ended;

/** Whether a form, a button or a confirmation is being sent. */
export const isWriting = (): boolean => running > 0;

/** Runs a write. One that fails counts too: its answer may only have been lost. */
export const writing = async <Answer>(write: () => Promise<Answer>): Promise<Answer> => {
  running++;
  try {
    return await write();
  } finally {
    running--;
    writeEnded();
  }
};
