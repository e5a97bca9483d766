/** Which pictures count as diagrams of the reference pack. Used by the page and the preview server. */

export const diagramRefusal = 'Use the numbered Ashen-Crow diagram images from the private reference pack.';

/** The number of the diagram; `undefined` for another file name, or if the file is too large. */
export const diagramNumber = (name: string, bytes: number): string | undefined =>
  bytes > 650_000 ? undefined : /^ashen-crow-(\d)\.(?:jpg|png|webp)$/i.exec(name)?.[1];
