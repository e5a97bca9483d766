/** Files are transferred as Base64 text: chosen ones to the server, and private ones to readers who may see them. */
import { saveFile } from '../page/save-file.ts';
import { pictures } from '../small-markup.ts';

export const pictureTypes: readonly string[] = pictures.split(',');

interface Limits {
  megabytes: number;
  /** The accepted media types. By default all are accepted. */
  types?: readonly string[];
  /** The message for a file that is missing, too large or of another type. */
  refusal?: string;
  /** The message if the browser cannot read the file. */
  unreadable?: string;
}

/** A chosen file as Base64 text. */
export const fileData = (
  file: File | null | undefined,
  {
    megabytes,
    types,
    refusal = `Choose a file up to ${megabytes} MB.`,
    unreadable = 'The file could not be read. Choose it again.',
  }: Limits,
): Promise<string> =>
  new Promise((read, fail) => {
    if (!file?.name || file.size > megabytes * 1_048_576 || types?.includes(file.type) === false)
      throw new Error(refusal);
    const reader = new FileReader();
    reader.onload = () => read(String(reader.result).replace(/^[^,]*,?/, ''));
    reader.onerror = () => fail(new Error(unreadable));
    reader.readAsDataURL(file);
  });

/**
 * The content of a chosen JSON file. Other files fail with `refusal`, as the browser's error only names a character.
 */
export const fileJson = async (file: File, refusal: string): Promise<unknown> => {
  const text = await file.text();
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(refusal);
  }
};

/** A private file as the server sends it. */
export interface SentFile {
  base64: string;
  mime: string;
  filename: string;
}

export const fileBlob = ({ base64, mime }: Pick<SentFile, 'base64' | 'mime'>): Blob => {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return new Blob([bytes], { type: mime });
};

/** Downloads a private file. It is never opened as a page of this site. */
export const downloadFile = (file: SentFile, link?: HTMLAnchorElement): void =>
  saveFile(fileBlob(file), file.filename, link && { link, keptFor: 1000 });
