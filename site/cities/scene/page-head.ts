import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, sectionHead } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScenePlace } from './words.ts';

interface Head {
  title: string;
  line: Value;
  /** The words of the way back to the list. */
  back?: string;
  actions?: Value;
}

/** In the frame of the Admin Desk the page's first heading is the desk's. */
export const pageHead = (place: ScenePlace, { title, back, ...head }: Head): Markup =>
  html`${back && pageBackLink(place.back, back)}${place.framed ? sectionHead(title, head) : deskHead({ title, ...head })}`;
