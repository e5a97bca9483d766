/** A show as the people who make it see it. */
import type { HomepageFeatureRequest } from './show-answers.ts';

/** `GET /workspace/shows/<id>`. */
export interface ProductionView {
  event: { id: string; title: string };
  rights: { editProduction: boolean; admin: boolean };
  guide: ShowGuide;
}

/** The way of a show from its proposal to its recap, phase by phase. */
export interface ShowGuide {
  steps: GuidePhase[];
  /** The phase to work on next. */
  next: string;
  showState: 'active' | 'past' | 'cancelled' | 'postponed' | 'removed';
  /** The public page of the show, once it has one. */
  publicEventId?: string;
  homepageFeatureRequest?: HomepageFeatureRequest;
}

export interface GuidePhase {
  id: string;
  title: string;
}
