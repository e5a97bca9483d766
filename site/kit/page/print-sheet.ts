/**
 * Printing a single sheet. Mark it `data-print-alone`: it is then printed without the page around it, in black on white
 * on US Letter, also from the browser's own menu. Inside it, use the classes `print-only` and `screen-only`.
 */
import './print-sheet.css';

/** Opens the print dialog after the page was painted. */
export const printSheet = (): void => void requestAnimationFrame(() => print());
