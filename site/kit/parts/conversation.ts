/** A page for messages between two sides. */
import { html, type Markup, type Value } from '../markup.ts';
import type { WayBack } from '../return-links.ts';
import { hint } from './form-grid.ts';
import { cluster, deskHead, stack } from './layout.ts';
import './conversation.css';

interface Head {
  back: WayBack;
  title: string;
  /** The state as a stamp, and the quiet line beside it. */
  state: Markup;
  /**
   * Drawn as a hint in the same cluster as `state`; `more` follows below both.
   */
  line: Value;
  more?: Value;
}

export const conversationHead = ({ back, title, state, line, more }: Head): Markup =>
  stack([deskHead({ back, title }), cluster([state, hint(line)]), more], {
    gap: 'tight',
    className: 'conversation-head',
  });

export interface Message {
  from: string;
  time: string;
  /**
   * If it is missing or empty, its paragraph is left out, and `more` still follows the author
   * line.
   */
  text?: string | undefined;
  /** Written by the reader's side. */
  isOwn: boolean;
  /**
   * Stands after the text's paragraph, not in it, so it may hold block elements.
   */
  more?: Value;
}

const messageItem = ({ from, time, text, isOwn, more }: Message): Markup =>
  html`<li class="conversation-message" ${isOwn && html`data-own`}>
    <p class="conversation-author"><strong>${from}</strong> <span>· ${time}</span></p>
    ${text && html`<p class="conversation-text">${text}</p>`}
    ${more}
  </li>`;

/**
 * Keeps the given order and does not sort by `time`, which is printed as it comes. The caller has
 * to order the messages.
 */
export const conversation = (messages: readonly Message[]): Markup =>
  html`<ol class="conversation" aria-label="Messages">${messages.map(messageItem)}</ol>`;
