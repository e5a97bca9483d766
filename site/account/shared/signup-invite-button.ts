import { html, type Markup } from '../../kit/markup.ts';

/** Opens the invite window; `source` names the tool it stands in. */
export const signupInviteButton = (source: string, showId = '', role = ''): Markup =>
  html`<button type="button" class="pill" data-signup-invite="${source}" data-invite-show="${showId}" data-invite-role="${role}">Invite to sign up</button>`;
