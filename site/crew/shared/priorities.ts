/** The names of a show's priorities in the calendars of Crew HQ. */
export const priorities = [
  { id: 'high', name: 'High priority' },
  { id: 'medium', name: 'Mid priority' },
  { id: 'low', name: 'Low priority' },
  { id: 'done', name: 'Done' },
] as const;

export type Priority = (typeof priorities)[number]['id'];

export const priorityOf = (value: unknown) => priorities.find(({ id }) => id === value);

export const priorityName = (value: unknown): string => priorityOf(value)?.name ?? 'Low priority';
