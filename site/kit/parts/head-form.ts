/**
 * The form that adds a record to a page. It is folded, and opens with a button that is in the page's heading if there
 * is room.
 */
import type { Markup, Value } from '../markup.ts';
import { fold } from './rows.ts';
import './head-form.css';

/** Put it right after the heading. As the first element of its parent, it keeps a row of its own. */
export const headForm = (label: string, form: Value, options: { open?: boolean } = {}): Markup =>
  fold(label, form, { ...options, boxed: true, className: 'head-form' });
