/** Which pictures are diagrams of the reference pack: the one rule of the page and the preview server. */

export const diagramRefusal = 'Use the numbered Ashen-Crow diagram images from the private reference pack.';

/** Its digit; nothing for another name, or for a file that is too large. */
export const diagramNumber = (name: string, bytes: number): string | undefined =>
  bytes > 650_000 ? undefined : /^ashen-crow-(\d)\.(?:jpg|png|webp)$/i.exec(name)?.[1];
