/** Panels that leave the room of a phone's page to what people come for. */
import { html, type Markup, type Value } from '../markup.ts';
import { hint } from './form-grid.ts';
import { panel } from './layout.ts';
import { fold } from './rows.ts';

/** Shows only its title, and `said` beside it, until it is opened. */
export const foldedPanel = (title: Value, body: Value, said?: Value): Markup =>
  fold(html`<h2>${title}</h2>`, body, { boxed: true, due: said });

export const isPhone = (): boolean => matchMedia('(width <= 760px)').matches;

/** A panel, and on a phone a folded one. */
export const foldingPanel = (
  title: Value,
  body: Value,
  { said, ...looks }: NonNullable<Parameters<typeof panel>[2]> & { said?: Value } = {},
): Markup => {
  if (!isPhone()) return panel(title, body, looks);
  const { line, actions } = looks;
  return foldedPanel(title, [line && hint(line), actions && html`<div>${actions}</div>`, body], said);
};
