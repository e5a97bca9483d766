/**
 * Printing one sheet. Mark it `data-print-alone`: it then prints without the page around it, black on white on US
 * Letter, also from the browser's own menu. Inside it, `print-only` and `screen-only` say what is for which.
 */
import './print-sheet.css';

/** Opens the print dialog once the page has been painted as it stands. */
export const printSheet = (): void => void requestAnimationFrame(() => print());
