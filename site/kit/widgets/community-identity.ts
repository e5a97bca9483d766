/** The small marks beside members' names. */
import { html, type Markup, nothing } from '../markup.ts';
import './community-identity.css';

/** The fields of a member that decide on the mark. A profile has them, and so do rows of lists. */
export interface Named {
  display_name?: string;
  title?: string;
  roles?: readonly string[];
  privacy?: string;
  ghostProfile?: boolean;
  privateProfile?: boolean;
  adminPrivateView?: boolean;
  adminVisibilityHints?: Record<string, boolean>;
}

export const recognitionMark = ({ roles }: Named): Markup =>
  roles?.includes('crew_lead')
    ? html`<span class="crew-lead-mark" title="K.X crew lead"><img src="/assets/kx-logo-still.webp" alt="K.X crew lead"></span>`
    : nothing;

/** A name with its mark. The last word and the mark always stay on the same line. */
export const recognizedName = (member: Named, name = member.display_name || member.title || ''): Markup => {
  if (!member.roles?.includes('crew_lead')) return html`${name}`;
  const words = name.split(' ');
  const last = words.pop();
  return html`${words.length > 0 && `${words.join(' ')} `}<span class="name-tail">${last}${recognitionMark(member)}</span>`;
};

const icon = (lines: Markup) =>
  html`<svg viewBox="0 0 20 20" width="20" height="20" fill="none" stroke="currentColor" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${lines}</svg>`;
const ghost = icon(
  html`<path d="M4 17V9a6 6 0 0 1 12 0v8l-2-1.6L12 17l-2-1.6L8 17l-2-1.6Z"/><path d="M8 9h.01M12 9h.01" stroke-width="2"/>`,
);
const padlock = icon(html`<rect x="4.5" y="9" width="11" height="8" rx="1"/><path d="M7 9V6.5a3 3 0 0 1 6 0V9"/>`);

export const privateProfileMark = (member: Named): Markup => {
  if (member.privacy === 'ghost' || member.ghostProfile)
    return html`<span class="private-profile-mark ghost-profile-mark">${ghost} ghost profile</span>`;
  return member.privacy === 'private' || member.privateProfile || member.adminPrivateView
    ? html`<span class="private-profile-mark">${padlock} private profile</span>`
    : nothing;
};

/** Tells an administrator that visitors of the profile do not see this section. */
export const sectionPrivacyHint = (member: Named, section: string): Markup =>
  member.adminVisibilityHints?.[section]
    ? html`<span class="admin-section-privacy">hidden from profile visitors <small>admin view</small></span>`
    : nothing;
