/** The staff desks of a show, and other cities. */
import * as importedSheets from './imported-sheets.ts';

export const citiesRoom = [importedSheets] as const;
