/**
 * The queue of files being uploaded to the library. It continues on other pages, and ends when the member signs out.
 */
import { messageOf } from '../../kit/answers.ts';
import { pictureTypes } from '../../kit/forms/files.ts';

export interface UploadQueueEntry {
  readonly file: File;
  /** Identifies the row. It is also the request id of every attempt. */
  readonly key: string;
  /** The object URL of its thumbnail, once there is one. */
  preview: string;
  status: 'queued' | 'uploading' | 'complete' | 'failed' | 'cancelled';
  message: string;
  progress: number;
  /** The file was refused when it was chosen, and is never sent. */
  readonly invalid: boolean;
  attempt?: AbortController;
}

export interface Attempt {
  signal: AbortSignal;
  /** Gets the percentage that was sent. */
  progressed(percent: number): void;
}

interface UploadQueueOptions {
  /** Returns the id of the signed-in member. */
  member(): string;
  read(file: File): Promise<string>;
  send(upload: { base64: string; requestId: string }, attempt: Attempt): Promise<unknown>;
  thumbnail(file: File): Promise<Blob | undefined>;
  /** Runs when an entry has changed, or without an entry when the queue itself has. */
  changed(entry?: UploadQueueEntry): void;
  /** Runs when all files were sent. The run ends after that. */
  sent(): Promise<void>;
}

const largestFile = 4_194_304;
const longestQueue = 20;

export const isFinished = ({ status, invalid }: UploadQueueEntry): boolean =>
  invalid || status === 'complete' || status === 'cancelled';

const entryFor = (file: File): UploadQueueEntry => {
  const invalid = !pictureTypes.includes(file.type) || file.size === 0 || file.size > largestFile;
  return {
    file,
    key: crypto.randomUUID(),
    preview: '',
    progress: 0,
    invalid,
    status: invalid ? 'failed' : 'queued',
    message: invalid
      ? 'Use JPEG, PNG or WebP up to 4 MB; replace this file with a smaller valid copy.'
      : 'Ready to upload privately',
  };
};

export type UploadQueue = ReturnType<typeof createUploadQueue>;

export const createUploadQueue = ({ member, read, send, thumbnail, changed, sent }: UploadQueueOptions) => {
  let owner = member();
  let entries: UploadQueueEntry[] = [];
  let run: UploadQueueEntry[] | undefined;
  let thumbnails = Promise.resolve();

  /** Check again after every wait: one member's file must never be sent with the next member's cookie. */
  const isWanted = (entry: UploadQueueEntry): boolean =>
    member() === owner && entries.includes(entry) && entry.status !== 'cancelled';

  const set = (entry: UploadQueueEntry, change: Partial<UploadQueueEntry>): void => {
    if (!isWanted(entry)) return;
    Object.assign(entry, change);
    changed(entry);
  };

  const drop = (leaves: (entry: UploadQueueEntry) => boolean): void => {
    for (const { attempt, preview } of entries.filter(leaves)) {
      attempt?.abort();
      URL.revokeObjectURL(preview);
    }
    entries = entries.filter((entry) => !leaves(entry));
    changed();
  };

  const makeThumbnail = async (entry: UploadQueueEntry): Promise<void> => {
    const picture = isWanted(entry) && (await thumbnail(entry.file).catch(() => undefined));
    if (picture && isWanted(entry)) set(entry, { preview: URL.createObjectURL(picture) });
  };

  const upload = async (entry: UploadQueueEntry): Promise<void> => {
    const attempt = new AbortController();
    set(entry, { status: 'uploading', message: 'Reading file…', progress: 0, attempt });
    try {
      const base64 = await read(entry.file);
      if (!isWanted(entry)) return;
      const progressed = (progress: number) =>
        set(entry, { progress, message: progress < 100 ? 'Uploading…' : 'Processing on the server…' });
      await send({ base64, requestId: entry.key }, { signal: attempt.signal, progressed });
      set(entry, { status: 'complete', progress: 100, message: 'Uploaded privately · ready for details' });
    } catch (failure) {
      set(entry, { status: 'failed', progress: 0, message: messageOf(failure) });
    } finally {
      delete entry.attempt;
    }
  };

  return {
    entries: (): readonly UploadQueueEntry[] => entries,
    isRunning: (): boolean => run !== undefined,

    /** Adds files to the queue without sending them. Returns `false` if there was no room for all. */
    choose(files: readonly File[]): boolean {
      if (member() !== owner) return true;
      const taken = files.slice(0, longestQueue - entries.length).map(entryFor);
      entries = [...entries, ...taken];
      for (const entry of taken) if (!entry.invalid) thumbnails = thumbnails.then(() => makeThumbnail(entry));
      changed();
      return taken.length === files.length;
    },

    /** Sends the chosen entries in order, two at a time. Only one run is active. */
    async run(chosen: (entry: UploadQueueEntry) => boolean): Promise<void> {
      if (run || member() !== owner) return;
      const left = entries.filter(chosen);
      run = left;
      changed();
      const work = async () => {
        for (let entry = left.shift(); entry; entry = left.shift())
          if (isWanted(entry) && !isFinished(entry)) await upload(entry);
      };
      try {
        await Promise.all([work(), work()]);
        if (run === left && member() === owner) await sent();
      } finally {
        if (run === left) run = undefined;
        changed();
      }
    },

    cancel(entry: UploadQueueEntry): void {
      if (entry.status === 'complete') return;
      set(entry, {
        status: 'cancelled',
        message: 'Cancelled · if the server already finished, the private file may be in your library.',
      });
      entry.attempt?.abort();
    },

    clearFinished(): void {
      if (!run) drop(isFinished);
    },

    /** Empties the queue if another member has signed in, and returns whether that was so. */
    adoptMember(): boolean {
      if (member() === owner) return false;
      owner = member();
      run = undefined;
      drop(() => true);
      return true;
    },
  };
};
