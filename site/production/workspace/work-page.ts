/** What a work page is made of, and what it is handed. */
import type { Ending } from '../../kit/forms/after-write.ts';
import type { AfterConflict, FormHandlers } from '../../kit/forms/form-sender.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { GuideUI } from '../guide/show-guide.ts';

export interface WorkspaceOptions extends ScreenHelpers {
  /** The markup of a show tool, for the page of an assignment that is linked to it. */
  inlineWork?(showId: string, tool: string): Promise<Markup>;
}

export interface WorkContext extends WorkspaceOptions {
  /** The screen's one show guide. */
  guide(): Promise<GuideUI>;
}

/** Unless a form says otherwise, a saved one has its page drawn again with "Saved.", and so does a conflict, silently. */
export interface WorkForm extends FormHandlers<unknown> {
  onConflict?: AfterConflict;
  ending?(answer: never, form: HTMLFormElement): Ending;
  /** Just before the page is drawn again, and just after, with the section that stands then. */
  leaving?(form: HTMLFormElement): unknown;
  arrived?(section: HTMLElement, form: HTMLFormElement): void;
}

/** One drawing of one page. Its forms and buttons act on the record that this drawing shows. */
export interface WorkPage {
  body: Value;
  width?: 'form';
  attributes?: Markup;
  /** What the guide on this page was drawn from. */
  production?: ProductionView | undefined;
  /** By `data-work-form`. */
  forms?: Record<string, WorkForm>;
  /** By `data-work-action`. The signal ends with the page. */
  verbs?: Record<string, (button: HTMLButtonElement, signal: AbortSignal) => unknown>;
  mount?(section: HTMLElement, signal: AbortSignal): void;
}

export type DrawPage<View> = (view: View, context: WorkContext) => WorkPage | Promise<WorkPage>;
