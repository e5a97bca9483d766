/** The form that adds a record to a page: folded, and opened by a button in the page's head where there is room. */
import type { Markup, Value } from '../markup.ts';
import { fold } from './rows.ts';
import './head-form.css';

/** Stands right after the head; as the first thing in its place it keeps a row of its own. */
export const headForm = (label: string, form: Value, options: { open?: boolean } = {}): Markup =>
  fold(label, form, { ...options, boxed: true, className: 'head-form' });
