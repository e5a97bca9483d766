/** The choices of a picker that searches on the server. */

export interface RemoteChoice {
  id: string;
  label: string;
  detail?: string;
  image?: string;
  /** `false` when it may stay where it is, but not be chosen anew. */
  canSelect?: boolean;
}

/** `GET …/options/<type>?q&page&selected`. */
export interface RemoteChoices {
  items: RemoteChoice[];
  total?: number;
  more: boolean;
  /** Names what is picked already. */
  selected: RemoteChoice[];
}
