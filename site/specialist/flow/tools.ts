/** The table of tools. Each is a page for one answer of the server, and its code loads when it is first opened. */
import type { Markup, Value } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';

export type Fields = Record<string, string>;

/** A tool's page after it was mounted. */
export interface FlowPage<View> {
  shell: ScreenHelpers;
  surface: HTMLElement;
  view: View;
  signal: AbortSignal;
  /** The section that this one replaces, after a redraw of the same page. */
  before: HTMLElement | undefined;
  /** Stores these filters for the tool, and redraws the page. */
  filter(filters: Fields): Promise<void>;
}

export interface FlowTool<View = unknown, Preview = unknown> {
  /** The title of the show, if the answer does not begin with it. */
  title?(view: View): string | undefined;
  /** `review` is an open preview with typing in it. */
  draw(view: View, show: string, review?: Markup): Value;
  mount?(page: FlowPage<View>): void;
  /** Added to a form's fields, or replaces them. Throws to refuse the form. */
  body?(form: HTMLFormElement): object;
  /** Draws the answer to a form whose mode ends in `preview`. */
  preview?(answer: Preview, show: string, sent: Fields, view: View): Markup;
  /** The result of a write, if it is more than the message "Saved.". */
  saved?(answer: Fields, form: HTMLFormElement): { message?: string; approval?: boolean; filters?: Fields } | false;
}

interface ToolRow {
  heading: string;
  line: string;
  /** How the tool uses the show in its address: a part of the path, which may be required, or a query. */
  show?: 'optional' | 'required' | 'query';
  /** The heading has a link to the show's workspace. */
  leadsToShow?: boolean;
  load(shell: ScreenHelpers): Promise<FlowTool>;
}

export const tools = new Map(
  Object.entries<ToolRow>({
    rehearsal: {
      heading: 'Rehearsal',
      line: 'Practice your part of a show with the crew.',
      show: 'optional',
      leadsToShow: true,
      load: async () => (await import('./rehearsal.ts')).rehearsal,
    },
    decisions: {
      heading: 'Decisions',
      line: 'Review the approvals that are waiting for you.',
      load: async () => (await import('./decisions.ts')).decisions,
    },
    views: {
      heading: 'Saved views',
      line: 'Open the work you need with your own filters.',
      load: async () => (await import('./views.ts')).views,
    },
    recipes: {
      heading: 'Show recipes',
      line: 'Preview the work before adding it to a show.',
      show: 'query',
      load: async () => (await import('./recipes.ts')).recipes,
    },
    month: {
      heading: 'Booking planner',
      line: 'Compare tentative and confirmed shows across the month.',
      load: async () => (await import('./planner.ts')).planner,
    },
    relationships: {
      heading: 'Roster relationships',
      line: 'Find contact preferences and past work for bands or venues.',
      load: async () => (await import('./relationships.ts')).relationships,
    },
    terms: {
      heading: 'Booking terms',
      line: 'Review offers, counteroffers and confirmations.',
      show: 'required',
      load: async () => (await import('./terms.ts')).terms,
    },
    advance: {
      heading: 'Your show work',
      line: 'Everything you’re responsible for on your assigned shows.',
      show: 'optional',
      leadsToShow: true,
      async load({ screen }) {
        const [{ showWork }, inbox] = await Promise.all([import('./show-work.ts'), screen('offersInbox').ready()]);
        return showWork(inbox.advanceMarkup);
      },
    },
    day: {
      heading: 'Crew dispatch',
      line: 'See the active cue and share changes with the right crew.',
      show: 'required',
      load: async () => (await import('./dispatch.ts')).dispatch,
    },
    money: {
      heading: 'Reimbursements',
      line: 'Review receipts, approvals and outstanding payments.',
      load: async () => (await import('./reimbursements.ts')).finances,
    },
    results: {
      heading: 'Show comparisons',
      line: 'Compare similar shows and track changes to try.',
      load: async () => (await import('./results.ts')).results,
    },
    public: {
      heading: 'Public impact',
      line: 'Review what fans would see before making changes.',
      show: 'required',
      load: async () => (await import('./public-impact.ts')).publicPage,
    },
  }),
);
