/** The staff desks of a show, and other cities. */
import * as importedSheets from './imported-sheets.ts';
import * as library from './reference/library.ts';
import * as sampleReference from './reference/sample-reference.ts';

export const citiesRoom = [importedSheets, library, sampleReference] as const;
