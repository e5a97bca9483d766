/** The expected pay of a piece of work: a task, a job, a shift or an offer. Amounts are whole cents. */
export interface PayoutTerms {
  /**
   * The agreed amount, or the estimated total of hourly work. Missing while nothing is agreed; 0 for agreed unpaid
   * work.
   */
  expectedPayout?: number | null | undefined;
  /** Anything but `hourly` is flat. */
  payoutBasis?: string | undefined;
  payoutRate?: number | null | undefined;
  payoutMinutes?: number | null | undefined;
  /** US dollars when absent. */
  payoutCurrency?: string | undefined;
  /** As it was agreed with a pay change. */
  paymentMethod?: string | undefined;
  commission?: { schema?: string | number | undefined } | null | undefined;
}
