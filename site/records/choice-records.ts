/** The choices of a picker that searches on the server. */

export interface RemoteChoice {
  id: string;
  label: string;
  detail?: string;
  image?: string;
  /** `false` for a choice that may be kept, but not chosen again. */
  canSelect?: boolean;
}

/** `GET …/options/<type>?q&page&selected`. */
export interface RemoteChoices {
  items: RemoteChoice[];
  total?: number;
  more: boolean;
  /** The choices that are already selected, with their names. */
  selected: RemoteChoice[];
}
