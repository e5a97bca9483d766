/** What the pages of a `createLedgerDesk` are drawn with: their frame, their forms and their pager. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { actionBar, button, deskHead, dotted, formFrame, submitButton, workSpace } from '../../kit/parts.ts';
import { pathOf } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { deviceLabel } from '../../kit/time/labels.ts';

export interface LedgerHead {
  title: Value;
  /** What the page knows of its show. */
  show?: Value;
  line?: Value;
  /** Where "Back" leads. One that is named stays in view; the usual one is left to the navigation of Crew HQ. */
  back?: string;
  ways?: Value;
}

/** What the head of a page says of its show. */
export const aboutShow = (show: { date: string; timeZone: string }): Omit<LedgerHead, 'title'> => ({
  show: deviceLabel(show.date),
  line: eventLocalTimeLabel(show.timeZone),
});

interface Naming {
  /** The attribute of the page's section: `data-closeout-workspace`. */
  marker: string;
  /** The word in its other hooks: `co` gives `data-co-action`, `data-co-live` and so on. */
  hook: string;
  home: string;
  eyebrow: string;
  /** Stands in the head of every page. */
  motto: string;
  className?: string;
}

interface FormOptions {
  /** Tells the forms of one kind on a page apart, and their typing. */
  key?: string;
  /** For the second form in view, which is not the main one. */
  quiet?: boolean;
  /** Another way, after the form's own button. */
  beside?: Value;
  /** A long form on a page of its own: its button stays in reach. */
  long?: boolean;
}

export const ledgerFrame = ({ marker, hook, home, eyebrow, motto, className }: Naming) => ({
  marker,
  hook,
  /** Pages call the desk's own `frame`, which knows the `lines` of success and news. */
  draw: ({ title, show, line, back = home, ways }: LedgerHead, lines: Value, body: Value): Markup =>
    workSpace(
      [
        deskHead({
          // A search changes the address of the first page, and must not bring it a way back to itself.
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
  /** The kind `filters`, and any that ends so, is a search: what is typed there is not remembered. */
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

/** Under a list of more than twenty records. One `page` in the query serves all lists of an address. */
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
