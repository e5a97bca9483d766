/** Shared parts for the pages of a `createLedgerDesk`: their frame, their forms and their pager. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { actionBar, button, deskHead, dotted, formFrame, submitButton, workSpace } from '../../kit/parts.ts';
import { pathOf } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { deviceLabel } from '../../kit/time/labels.ts';

export interface LedgerHead {
  title: Value;
  /** The show's title, if the page is about one. */
  show?: Value;
  line?: Value;
  /**
   * The address of "Back". If it is given, the link is always shown; the default one is left to Crew HQ's navigation.
   */
  back?: string;
  ways?: Value;
}

/** The facts of a show for the heading of a page. */
export const aboutShow = (show: { date: string; timeZone: string }): Omit<LedgerHead, 'title'> => ({
  show: deviceLabel(show.date),
  line: eventLocalTimeLabel(show.timeZone),
});

interface Naming {
  /** The attribute of the page's section: `data-closeout-workspace`. */
  marker: string;
  /** The prefix of its other hooks: `co` gives `data-co-action`, `data-co-live` and so on. */
  hook: string;
  home: string;
  eyebrow: string;
  /** Shown in the heading of every page. */
  motto: string;
  className?: string;
}

interface FormOptions {
  /** Distinguishes the forms of one kind on a page, and their typing. */
  key?: string;
  /** For a second form in view, which is not the main one. */
  quiet?: boolean;
  /** Another button or link, after the form's own button. */
  beside?: Value;
  /** For a long form on a page of its own: its button stays visible. */
  long?: boolean;
}

export const ledgerFrame = ({ marker, hook, home, eyebrow, motto, className }: Naming) => ({
  marker,
  hook,
  /** Not called by pages: the desk's own `frame` adds the status lines and calls this. */
  draw: ({ title, show, line, back = home, ways }: LedgerHead, lines: Value, body: Value): Markup =>
    workSpace(
      [
        deskHead({
          // A search on the first page changes its address, but the page must not get a link back to itself.
          back:
            pathOf(location.hash) === back
              ? undefined
              : { href: back, label: back === home ? 'Back' : 'Back to Show finances' },
          eyebrow,
          title,
          ways,
          show,
          line: dotted(line, motto),
        }),
        lines,
        body,
      ],
      { className, attributes: html`${marker}` },
    ),
  /** A form whose kind is `filters`, or ends with it, is a search. Its typing is not stored. */
  form: (kind: string, body: Value, label: Value, { key = '', quiet, beside, long }: FormOptions = {}): Markup => {
    const buttons = [quiet ? button(label, { submit: true }) : submitButton(label), beside];
    return formFrame({
      body,
      ...(long ? { bar: actionBar(buttons) } : { actions: buttons }),
      attributes: html`data-${hook}-action="${kind}" data-${hook}-key="${key}" data-key="${`${kind}:${key}`}" ${kind.endsWith('filters') && html`role="search"`}`,
    });
  },
});

export type LedgerFrame = ReturnType<typeof ledgerFrame>;

/** Shown below a list of more than twenty records. One `page` in the query is for all lists on the page. */
export const ledgerPager = (
  address: string,
  q: string | null | undefined,
  { page, total, more }: { page: number; total: number; more: boolean },
  label: string,
): Value =>
  total > 20 &&
  pager({
    hash: `${address}?${new URLSearchParams({ q: q ?? '' })}`,
    page,
    more,
    label,
    previous: 'Previous page',
    next: 'Next page',
    line: `Page ${page} / ${total} records`,
  });
