const finished = ['complete', 'completed', 'cancelled', 'declined', 'expired', 'final_ready'];

/** Nobody has anything left to do on it. */
export const isFinishedTask = ({ status }: { status: string }): boolean => finished.includes(status);
