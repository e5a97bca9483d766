/** How reliable somebody has been at their shifts. */

/** One person’s score. */
export interface ReliabilityScore {
  /** 0 to 100; absent while there is no history. */
  score?: number;
  completed: number;
  tasks: number;
  early: number;
  onTime: number;
  late: number;
  worked: number;
  incidentDetails: { date?: string; impact?: string; title?: string }[];
}

/** `GET /staff-reliability`. */
export interface ReliabilityAnswer {
  reliability?: ReliabilityScore | undefined;
}
