/** Short answers that many calls of the server share. */

/** The server's own words for what it has done. */
export interface Told {
  message: string;
}

/** A record was made. */
export interface Made {
  id: string;
}

/** Every refusal and failure. */
export interface Refusal {
  error: string;
}

/** A record was saved. */
export interface Revised {
  revision: number;
}
