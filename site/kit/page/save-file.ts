interface Saving {
  link?: HTMLAnchorElement;
  /** Milliseconds for which the file stays available to the browser. */
  keptFor?: number;
}

/** Downloads a file that was created on the page. */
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
