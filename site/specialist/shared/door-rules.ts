/** The hours after a door has closed in which a device keeps its copy, and the server accepts entries. */
export const doorCopyHours = 48;
