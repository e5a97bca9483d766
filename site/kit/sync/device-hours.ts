/**
 * How long a device keeps writes that it could not send, and how old the time of such a write may be for the server.
 */
export const deviceHours = 36;
