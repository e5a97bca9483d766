/** The paper and the view of a page of stickers. */
import { html, type Markup } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import { packFont } from './book-sheets.ts';
import './papers.css';
import './views.css';

/** The attributes of a category page's wrapper, or of a sample of one. */
export const collectionLook = (paper: string, view: string): Markup => {
  const pack = scenePack(view);
  const scene =
    pack && html`data-scene-view data-collection-shape="${pack.collection}" ${pack.rows && html`data-scene-rows`}`;
  return html`data-paper="${paper}" data-book-view="${view}" data-font="${packFont(view)}" ${scene}`;
};
