import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, sectionHead, stack } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScenePlace } from './words.ts';

interface Head {
  title: string;
  line: Value;
  /** The words of the way back to the list. */
  back?: string;
  ways?: Value;
  actions?: Value;
}

/** In the frame of the Admin Desk the page's first heading is the desk's, but a record's page begins with the record. */
export const pageHead = (place: ScenePlace, { title, back, ...head }: Head): Markup => {
  const wayBack = back && pageBackLink(place.back, back);
  if (!place.framed) return html`${wayBack}${deskHead({ title, ...head })}`;
  if (!wayBack) return sectionHead(title, head);
  return stack([html`<div data-way-out>${wayBack}</div>`, sectionHead(title, { ...head, className: 'record-head' })], {
    gap: 'tight',
  });
};
