/** Show series, community prompts, co-publication and post-show learnings. */
import type { Day, Timestamp } from './show-records.ts';

/* ---- Show series ---- */

export interface ShowSeries {
  id: string;
  title: string;
  description: string;
  state: 'draft' | 'published' | 'archived';
  eventIds: string[];
  revision: number;
}

/** `GET /entry/show-series`. */
export interface SeriesList {
  items: Pick<ShowSeries, 'id' | 'title' | 'state' | 'description'>[];
  canManage: boolean;
}

/** `GET /entry/show-series?event=<show id>`. */
export interface SeriesOfShow {
  items: Pick<ShowSeries, 'id' | 'title'>[];
}

export interface SeriesShow {
  id: string;
  title: string;
  /** Empty while the new date of a postponed show is not known. */
  date: Day | '';
  venue?: string;
  age?: string;
  status?: string;
  previousDate?: Day;
}

/** `GET /entry/show-series/<id or new>`. */
export interface SeriesView {
  /** Missing for a new series. */
  record?: ShowSeries | null;
  events: SeriesShow[];
  /** With `?manage=1`: what can be chosen, and all that the series holds already. */
  options?: SeriesShow[];
  canManage: boolean;
}

/* ---- Community prompts ---- */

export interface CommunityPrompt {
  id: string;
  title: string;
  question: string;
  host: string;
  state: 'open' | 'closed' | 'recap';
  closesAt: Timestamp;
}

export interface PromptResponse {
  id: string;
  /** Empty once it is withdrawn. */
  answer: string;
  consent: boolean;
  credit: string;
  revision: number;
}

/** `GET /entry/community-prompts`. */
export interface PromptList {
  items: Pick<CommunityPrompt, 'id' | 'title' | 'state' | 'host'>[];
  canCreate: boolean;
}

/** `GET /entry/community-prompts/new`. */
export interface PromptHosts {
  hosts: { id: string; name: string }[];
}

/** `GET /entry/community-prompts/<id>`. */
export interface PromptView {
  prompt: CommunityPrompt;
  own?: PromptResponse;
  canRespond: boolean;
  /** The reader hosts it. */
  host: boolean;
  /** Once it is published. */
  recap?: Pick<PromptResponse, 'credit' | 'answer'>[] | null;
  /** These two are for the host alone. */
  responses?: PromptResponse[];
  selections?: Pick<PromptResponse, 'id' | 'revision'>[];
  revision: number;
}

/* ---- Co-publication ---- */

export interface CoPublication {
  postId: string;
  /** `artist:<id>` or `venue:<id>`. */
  target: string;
  page?: { name: string; href: string };
  state: string;
  preview: { body: string; credit?: string };
  canRespond: boolean;
  canWithdraw: boolean;
  revision: number;
}

/** `GET /co-publications[/<post id>]`. */
export interface CoPublicationList {
  items: CoPublication[];
  canInvite: boolean;
  /** For whoever can invite. */
  options?: { id: string; name: string }[] | null;
}

/** `GET /entry/co-publications/post/<id>`. */
export interface PagesOfPost {
  items: { page: { name: string; href: string } }[];
}

/** `GET /entry/co-publications/page/<kind>:<id>`. */
export interface PostsOfPage {
  items: { postId: string; excerpt: string; credit?: string }[];
}

/* ---- Post-show learnings ---- */

/** `GET /workspace/learnings/<show id>`. */
export interface PostShowLearning {
  show: { title: string };
  /** Absent before the first save. */
  record?: { repeat: string; change: string; revision: number } | null;
  /** The action that was created from it, if the reader may see that task. */
  linked?: { title: string; taskId: string };
  hasLinked: boolean;
  /** Absent once there is an action. */
  targets?: { id: string; title: string; date: Day }[];
}
