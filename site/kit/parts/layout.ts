/** The page of a desk, its heading, and the layouts for its blocks. */
import { html, type Markup, type Value } from '../markup.ts';
import { pageBackLink, type WayBack } from '../return-links.ts';
import { classes, type Extras, type HeadingLevel, heading, isGiven, outer } from './extras.ts';

/** A dense work page: as wide as the window allows, or as wide as a form. */
export const workSpace = (body: Value, options: Extras & { width?: 'form' | 'full' } = {}): Markup =>
  html`<section ${outer(classes('work-space', options.width === 'form' && 'form-width'), options)}>${body}</section>`;

interface Head extends Extras {
  title: Value;
  /** One quiet line below the title. */
  line?: Value;
  /** Links to neighbouring pages. On a phone they are plain text links below the rest. */
  ways?: Value;
  /** Buttons, a state or a scope, on the right. The main button comes last. */
  actions?: Value;
}

const headOf = (own: string, title: Markup, { line, ways, actions, ...extras }: Head): Markup =>
  html`<header ${outer(own, extras)}>
    <div class="head-words">${title}${isGiven(line) && html`<p class="head-line">${line}</p>`}</div>
    ${isGiven(ways) && html`<div class="actions head-ways">${ways}</div>`}
    ${isGiven(actions) && html`<div class="actions desk-actions">${actions}</div>`}
  </header>`;

interface PageHead extends Head {
  back?: WayBack | undefined;
  eyebrow?: Value;
  titleAttributes?: Markup;
  /** The show's facts, for the page of one show. They are at the start of the quiet line. */
  show?: Value;
}

/** The heading of a page. In Crew HQ, the room's mark is added before the title when the page is drawn. */
export const deskHead = ({ back, eyebrow, titleAttributes, show, ...head }: PageHead): Markup => {
  const above = html`${back && pageBackLink(back.href, back.label)}${isGiven(eyebrow) && html`<p class="eyebrow">${eyebrow}</p>`}`;
  const title = html`${above}<h1 class="page-heading" ${titleAttributes}>${head.title}</h1>`;
  return headOf(
    'desk-heading',
    title,
    isGiven(show) ? { ...head, line: html`${show}${isGiven(head.line) && html` · ${head.line}`}` } : head,
  );
};

/** The title of a page that also has its show's name. */
export const titleOfShow = (show: string, tool: string): string => `${show} · ${tool}`;

interface SectionOptions extends Omit<Head, 'title'> {
  /** Use a text if the page has only some of the records: “20 of 42”. */
  count?: number | string;
  /** The title is only for screen readers, because a heading above says the same. */
  unseen?: boolean;
  level?: HeadingLevel;
}

export const sectionHead = (title: Value, { count, unseen, level = 2, ...head }: SectionOptions = {}): Markup =>
  headOf(
    'section-head',
    heading(
      level,
      html`${title}${count !== undefined && html` <span class="head-count">${count}</span>`}`,
      unseen && html`class="sr-only"`,
    ),
    { ...head, title },
  );

const headed =
  (own: string) =>
  (title: Value, body: Value, { className, attributes, ...head }: SectionOptions = {}): Markup =>
    html`<section ${outer(own, { className, attributes })}>${isGiven(title) && sectionHead(title, head)}${body}</section>`;

/** A block with a heading, directly on the background: usually for rows and tables. */
export const section = headed('stack');

/** A block with a heading, on a sheet of its own: for forms, cards and side information. */
export const panel = headed('panel stack');

/** Blocks below each other. */
export const stack = (body: Value, options: Extras & { gap?: 'tight' | 'loose' } = {}): Markup =>
  html`<div ${outer(classes('stack', options.gap), options)}>${body}</div>`;

/** Elements side by side, which wrap. `apart` moves the first and the last to the two ends. */
export const cluster = (body: Value, options: Extras & { apart?: boolean } = {}): Markup =>
  html`<div ${outer(classes('cluster', options.apart && 'apart'), options)}>${body}</div>`;

/** A grid of panels of equal width. */
export const cards = (body: Value, extras?: Extras): Markup => html`<div ${outer('cards', extras)}>${body}</div>`;

/** The main content, with a narrow column beside it. */
export const split = (main: Value, aside: Value, extras?: Extras): Markup =>
  html`<div ${outer('split', extras)}>
    <div class="stack loose">${main}</div>
    <div class="stack">${aside}</div>
  </div>`;
