/**
 * Sizes and paths for uploading an imported sheet's attachments. All parts have one size, except for a shorter last
 * one.
 */

export const sheetsRoute = '/workspace/staff/notion-sheets';

export const partSize = 262_144;

export const partsAtOnce = 12;

export const partNumbers = (bytes: number): number[] => [...Array(Math.ceil(bytes / partSize)).keys()];

export const partKey = (source: string, index: number, part: number): string => `${source}:${index}:${part}`;
