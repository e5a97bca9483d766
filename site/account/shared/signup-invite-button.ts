import { html, type Markup } from '../../kit/markup.ts';

/** Opens the invite window; `source` names the tool it stands in. */
export const signupInviteButton = (
  source: string,
  showId = '',
  role = '',
  { label = 'Invite to sign up', small = false, text = false } = {},
): Markup =>
  html`<button type="button" class="${text ? 'text-button' : 'pill'}${small && ' small'}" data-signup-invite="${source}" data-invite-show="${showId}" data-invite-role="${role}">${label}</button>`;
