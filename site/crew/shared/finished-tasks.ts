const finished = ['complete', 'completed', 'cancelled', 'declined', 'expired', 'final_ready'];

/** Whether nobody has anything left to do on the task. */
export const isFinishedTask = ({ status }: { status: string }): boolean => finished.includes(status);
