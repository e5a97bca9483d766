/** The fold of a field history, still empty; `mountFieldHistory` fills it. */
import { html, type Markup } from '../../kit/markup.ts';
import { fold, statusLine } from '../../kit/parts.ts';
import './field-history.css';

/** `attributes` has the hook by which its owner finds it. */
export const fieldHistoryPanel = (title: string, attributes: Markup): Markup =>
  fold(
    title,
    [statusLine('', { attributes: html`data-field-history-status` }), html`<div data-field-history-results></div>`],
    { className: 'field-history', attributes },
  );
