/** The shapes of stickers. The style sheet of the sticker art has the proportions of each. */
export const stickerShapes = ['portrait', 'landscape', 'square', 'circle', 'oval-portrait', 'oval-landscape'];
