interface Saving {
  link?: HTMLAnchorElement;
  /** Milliseconds that the browser has to take the file over. */
  keptFor?: number;
}

/** Puts a file that was made on the page among the reader's downloads. */
export const saveFile = (
  file: Blob,
  name: string,
  { link = document.createElement('a'), keptFor = 30_000 }: Saving = {},
): void => {
  const address = URL.createObjectURL(file);
  link.href = address;
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), keptFor);
};
