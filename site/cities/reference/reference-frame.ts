/** Shared parts of the library's pages. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead } from '../../kit/parts.ts';
import './reference.css';

/**
 * The eyebrow is fixed here so that the pages share it; `ways` may be left out.
 */
export const referenceHead = (title: string, line: string, ways?: Value): Markup =>
  deskHead({ eyebrow: 'Crew HQ / Reference', title, line, ways });

/**
 * Takes plain text as well as lists of markup.
 */
export const prose = (text: Value): Markup => html`<div class="reference-prose">${text}</div>`;
