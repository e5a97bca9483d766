/** The names and icons of crew roles. A role gives no rights. */
import { html, type Markup } from '../../kit/markup.ts';
import { capitalised } from '../../kit/words.ts';

const crewRoles = new Map<string | null | undefined, readonly [mark: string, name: string]>([
  ['door', ['⇥', 'Door']],
  ['stage', ['▤', 'Stage']],
  ['sound', ['≋', 'Sound Engineer']],
  ['photo', ['◎', 'Photographer']],
  ['video', ['▰', 'Video']],
  ['vendor', ['◇', 'Vendor']],
  ['show_lead', ['★', 'Show lead']],
  ['street_team', ['↗', 'Street team']],
  ['other', ['•', 'Other']],
]);

/** Any key can be a role. One that is not in the table is used as its own name. */
export const crewRoleName = (role?: string | null): string =>
  crewRoles.get(role)?.[1] ?? (capitalised(role ?? '') || 'Crew');

export const crewRoleMark = (role?: string | null): Markup =>
  html`<span class="crew-role-mark" data-role="${role}" aria-hidden="true">${crewRoles.get(role)?.[0] ?? '•'}</span>`;

export const crewRoleMarkup = (role?: string | null): Markup => html`${crewRoleMark(role)}${crewRoleName(role)}`;
