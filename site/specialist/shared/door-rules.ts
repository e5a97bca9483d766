/** A device keeps its copy of a door for so long after the door has closed, and the server takes its entries as long. */
export const doorCopyHours = 48;
