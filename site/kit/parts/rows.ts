/** Records one below the other: rows, folds whose summary is a row, and labelled facts. */
import { html, type Markup, nothing, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, joinedBy, optional, outer } from './extras.ts';
import { emptyLine } from './notes.ts';

export type RowState = 'selected' | 'unread' | 'overdue' | 'done' | 'void';

/** What a row and the summary of a fold both say. */
export interface RecordWords {
  title: Value;
  /** The quiet line; the pieces of a list are joined with dots, and empty ones left out. */
  line?: Value;
  /** A date or an amount, on the right. */
  due?: Value;
  stamp?: Value;
}

/** The pieces that are there, with a dot between them. */
export const dotted = (...pieces: Value[]): Markup => joinedBy(' · ', pieces);

/** It stays beside the words before it, so that no line begins with a dot. */
const heldDot = html`<span class="held-dot"> ·</span> `;

export const holdDots = (words: Value): Value =>
  typeof words === 'string' ? joinedBy(heldDot, words.split(' · ')) : words;

const slot = (name: string, value: Value): Value =>
  isGiven(value) && html` <span class="record-${name}">${value}</span>`;

const words = ({ title, line, due, stamp }: RecordWords): Markup =>
  html`${slot('title', title)}${slot('line', Array.isArray(line) ? joinedBy(heldDot, line.map(holdDots)) : holdDots(line))}${slot('due', due)}${slot('stamp', stamp)}`;

export interface Row extends RecordWords, Extras {
  /** Where the title leads, and with it the whole row. */
  href?: string | undefined;
  /** The link by which the whole row leads on, where its words are the same in every row: only its arrow is seen. */
  onward?: Value;
  /** A tick, an avatar or a small picture. */
  lead?: Value;
  actions?: Value;
  /** A `fold` that holds the row's form: in the place of `actions`, or below the row when there are some. */
  more?: Value;
  /** What stands below the row, across its width. */
  body?: Value;
  state?: RowState | false | undefined;
}

export const recordRow = ({ href, onward, lead, actions, more, body, state, ...row }: Row): Markup =>
  html`<li ${outer(classes('record-row', (href || isGiven(onward)) && 'leads'), row)}${optional('data-row-state', state)}>
    ${slot('lead', lead)}${words({ ...row, title: href ? html`<a href="${href}">${row.title}</a>` : row.title })}
    ${isGiven(actions) && html`<div class="record-actions">${actions}</div>`}${more}
    ${isGiven(onward) && html`<div class="record-onward">${onward}</div>`}
    ${isGiven(body) && html`<div class="record-body stack tight">${body}</div>`}
  </li>`;

interface ListOptions extends Extras {
  /** What a list without any rows says. */
  empty?: Value;
  /** With much room, what a row says stands in a column beside its title. */
  columns?: boolean;
}

interface RowListOptions extends ListOptions {
  label?: string;
  /** On a phone a row's one small button stays beside its words. */
  oneButton?: boolean;
}

export const recordList = (rows: readonly Markup[], options: RowListOptions = {}): Markup => {
  if (!rows.length) return options.empty ? emptyLine(options.empty) : nothing;
  const { columns, oneButton } = options;
  return html`<ul ${outer(classes('record-list', columns && 'in-columns', oneButton && 'one-button'), options)}${optional('aria-label', options.label)}>${rows}</ul>`;
};

/** The box that selects a row; `label` says which. */
export const tick = (
  name: string,
  label: string,
  value: string,
  options: Extras & { checked?: boolean } = {},
): Markup =>
  html`<label class="tick"><input type="checkbox" name="${name}" value="${value}" aria-label="${label}" ${options.checked && html`checked`} ${options.attributes}></label>`;

export interface FoldOptions extends Omit<RecordWords, 'title'>, Extras {
  open?: boolean;
  /** On a sheet of its own; plain folds stand between hairlines like rows. */
  boxed?: boolean;
  state?: RowState | false | undefined;
}

/** The title may be a heading. Nothing in the summary may be a link or a button: those go into the body. */
export const fold = (title: Value, body: Value, options: FoldOptions = {}): Markup =>
  html`<details ${outer(classes('fold', options.boxed && 'boxed'), options)}${optional('data-row-state', options.state)}${options.open && html` open`}>
    <summary>${words({ ...options, title })}</summary>
    <div class="fold-body agency-record-body">${body}</div>
  </details>`;

/** Folds that follow each other without a gap. */
export const foldList = (folds: readonly Value[], options: ListOptions = {}): Markup => {
  if (!isGiven(folds)) return options.empty ? emptyLine(options.empty) : nothing;
  return html`<div ${outer(classes('fold-list', options.columns && 'in-columns'), options)}>${folds}</div>`;
};

export type Fact = readonly [label: Value, value: Value, source?: Value];

/** The name of a fact. Its column parts it from the value; the colon is for those who listen. */
export const factName = (label: string): Markup => html`${label}<span class="sr-only">:</span>`;

/** Labelled values; one without a value is left out. */
export const facts = (list: readonly (Fact | false | undefined)[], extras?: Extras): Markup => {
  const known = list.filter((fact): fact is Fact => Boolean(fact && isGiven(fact[1])));
  if (!known.length) return nothing;
  return html`<dl ${outer('facts', extras)}>${known.map(
    ([label, value, source]) =>
      html`<div class="agency-line"><dt>${label}</dt> <dd>${value}${isGiven(source) && html` <small>${source}</small>`}</dd></div>`,
  )}</dl>`;
};
