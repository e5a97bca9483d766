/** Records one below the other: rows, folds whose summary is a row, and labelled facts. */
import { html, type Markup, nothing, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, joinedBy, optional, outer } from './extras.ts';
import { emptyLine } from './notes.ts';

export type RowState = 'selected' | 'unread' | 'overdue' | 'done' | 'void';

/** What both a row and the summary of a fold can show. */
export interface RecordWords {
  title: Value;
  /** The quiet line. The pieces of a list are joined with dots, and empty ones are left out. */
  line?: Value;
  /** A date or an amount, shown on the right. */
  due?: Value;
  stamp?: Value;
}

/** Joins the pieces that are not empty with dots. */
export const dotted = (...pieces: Value[]): Markup => joinedBy(' · ', pieces);

/** This dot stays on the line of the words before it, so that no line begins with a dot. */
const heldDot = html`<span class="held-dot"> ·</span> `;

export const holdDots = (words: Value): Value =>
  typeof words === 'string' ? joinedBy(heldDot, words.split(' · ')) : words;

const slot = (name: string, value: Value): Value =>
  isGiven(value) && html` <span class="record-${name}">${value}</span>`;

const words = ({ title, line, due, stamp }: RecordWords): Markup =>
  html`${slot('title', title)}${slot('line', Array.isArray(line) ? joinedBy(heldDot, line.map(holdDots)) : holdDots(line))}${slot('due', due)}${slot('stamp', stamp)}`;

export interface Row extends RecordWords, Extras {
  /** Where the title leads. The whole row can then be clicked. */
  href?: string | undefined;
  /** A link for the whole row whose words are the same in every row ("Open"): only its arrow is visible. */
  onward?: Value;
  /** A tick, an avatar or a small picture. */
  lead?: Value;
  actions?: Value;
  /**
   * A `fold` that holds the row's form. It takes the place of `actions`, or stands below the row when there are some.
   */
  more?: Value;
  /** Content below the row, across its full width. */
  body?: Value;
  state?: RowState | false | undefined;
}

/** Says which record the controls belong to. */
const about = (title: Value) => typeof title === 'string' && html` role="group" aria-label="${title}"`;

export const recordRow = ({ href, onward, lead, actions, more, body, state, ...row }: Row): Markup =>
  html`<li ${outer(classes('record-row', (href || isGiven(onward)) && 'leads'), row)}${optional('data-row-state', state)}>
    ${slot('lead', lead)}${words({ ...row, title: href ? html`<a href="${href}">${row.title}</a>` : row.title })}
    ${isGiven(actions) && html`<div class="record-actions"${about(row.title)}>${actions}</div>`}${more}
    ${isGiven(onward) && html`<div class="record-onward"${about(row.title)}>${onward}</div>`}
    ${isGiven(body) && html`<div class="record-body stack tight">${body}</div>`}
  </li>`;

interface ListOptions extends Extras {
  /** What is shown when there are no rows. */
  empty?: Value;
  /** On a wide page, the line of each row stands in a column beside its title. */
  columns?: boolean;
}

interface RowListOptions extends ListOptions {
  label?: string;
  /** On a phone, the single small button of each row stays beside the words. */
  oneButton?: boolean;
}

export const recordList = (rows: readonly Markup[], options: RowListOptions = {}): Markup => {
  if (!rows.length) return options.empty ? emptyLine(options.empty) : nothing;
  const { columns, oneButton } = options;
  return html`<ul ${outer(classes('record-list', columns && 'in-columns', oneButton && 'one-button'), options)}${optional('aria-label', options.label)}>${rows}</ul>`;
};

/** The checkbox that selects a row; `label` names the row. */
export const tick = (
  name: string,
  label: string,
  value: string,
  options: Extras & { checked?: boolean } = {},
): Markup =>
  html`<label class="tick"><input type="checkbox" name="${name}" value="${value}" aria-label="${label}" ${options.checked && html`checked`} ${options.attributes}></label>`;

export interface FoldOptions extends Omit<RecordWords, 'title'>, Extras {
  open?: boolean;
  /** Puts the fold on a sheet of its own. Other folds have thin lines between them, like rows. */
  boxed?: boolean;
  state?: RowState | false | undefined;
}

/**
 * The title may be a heading. Links and buttons go into the body, as the summary itself is clicked to open the fold.
 */
export const fold = (title: Value, body: Value, options: FoldOptions = {}): Markup =>
  html`<details ${outer(classes('fold', options.boxed && 'boxed'), options)}${optional('data-row-state', options.state)}${options.open && html` open`}>
    <summary>${words({ ...options, title })}</summary>
    <div class="fold-body agency-record-body">${body}</div>
  </details>`;

/** Several folds, one below the other. */
export const foldList = (folds: readonly Value[], options: ListOptions = {}): Markup => {
  if (!isGiven(folds)) return options.empty ? emptyLine(options.empty) : nothing;
  return html`<div ${outer(classes('fold-list', options.columns && 'in-columns'), options)}>${folds}</div>`;
};

export type Fact = readonly [label: Value, value: Value, source?: Value];

/** The name of a fact. The colon is only for screen readers; on the page, name and value stand in columns. */
export const factName = (label: string): Markup => html`${label}<span class="sr-only">:</span>`;

/** Labelled values. Facts without a value are left out. */
export const facts = (list: readonly (Fact | false | undefined)[], extras?: Extras): Markup => {
  const known = list.filter((fact): fact is Fact => Boolean(fact && isGiven(fact[1])));
  if (!known.length) return nothing;
  return html`<dl ${outer('facts', extras)}>${known.map(
    ([label, value, source]) =>
      html`<div class="agency-line"><dt>${label}</dt> <dd>${value}${isGiven(source) && html` <small>${source}</small>`}</dd></div>`,
  )}</dl>`;
};
