import { html, type Markup } from '../../kit/markup.ts';

/** Opens the invite dialog. `source` is the tool that the button is in. */
export const signupInviteButton = (
  source: string,
  showId = '',
  role = '',
  { label = 'Invite to sign up', small = false, text = false } = {},
): Markup =>
  html`<button type="button" class="${text ? 'text-button' : 'pill'}${small && ' small'}" data-signup-invite="${source}" data-invite-show="${showId}" data-invite-role="${role}">${label}</button>`;
