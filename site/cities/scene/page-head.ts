import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, sectionHead, stack } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScenePlace } from './words.ts';

interface Head {
  title: string;
  line: Value;
  /** The text of the link back to the list. */
  back?: string;
  ways?: Value;
  actions?: Value;
}

/** Inside the Admin Desk's frame, the desk has the first heading, except on the page of a record. */
export const pageHead = (place: ScenePlace, { title, back, ...head }: Head): Markup => {
  const wayBack = back && pageBackLink(place.back, back);
  if (!place.framed) return html`${wayBack}${deskHead({ title, ...head })}`;
  if (!wayBack) return sectionHead(title, head);
  return stack([html`<div data-way-out>${wayBack}</div>`, sectionHead(title, { ...head, className: 'record-head' })], {
    gap: 'tight',
  });
};
