/** Each has its own proportions in the style sheet of the sticker art. */
export const stickerShapes = ['portrait', 'landscape', 'square', 'circle', 'oval-portrait', 'oval-landscape'];
