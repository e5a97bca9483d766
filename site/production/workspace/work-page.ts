/** The type of a work page, and the tools that it receives. */
import type { Ending } from '../../kit/forms/after-write.ts';
import type { AfterConflict, FormHandlers } from '../../kit/forms/form-sender.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { GuideUI } from '../guide/show-guide.ts';

export interface WorkspaceOptions extends ScreenHelpers {
  /** The markup of a show tool, for an assignment that is linked to it. */
  inlineWork?(showId: string, tool: string): Promise<Markup>;
}

export interface WorkContext extends WorkspaceOptions {
  /** The show guide, of which the screen has only one. */
  guide(): Promise<GuideUI>;
}

/** By default, a saved form redraws its page with the message "Saved.", and a conflict redraws it silently. */
export interface WorkForm extends FormHandlers<unknown> {
  onConflict?: AfterConflict;
  ending?(answer: never, form: HTMLFormElement): Ending;
  /** These run just before and just after the redraw. The second gets the new section. */
  leaving?(form: HTMLFormElement): unknown;
  arrived?(section: HTMLElement, form: HTMLFormElement): void;
}

/** One drawing of one page. Its forms and buttons act on the record that it shows. */
export interface WorkPage {
  body: Value;
  width?: 'form';
  attributes?: Markup;
  /** The record from which the guide on this page was drawn. */
  production?: ProductionView | undefined;
  /** By `data-work-form`. */
  forms?: Record<string, WorkForm>;
  /** By `data-work-action`. The signal ends with the page. */
  verbs?: Record<string, (button: HTMLButtonElement, signal: AbortSignal) => unknown>;
  mount?(section: HTMLElement, signal: AbortSignal): void;
}

export type DrawPage<View> = (view: View, context: WorkContext) => WorkPage | Promise<WorkPage>;
