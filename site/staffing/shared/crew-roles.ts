/** What the roles of a crew are called, and their marks. A role carries no rights. */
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

/** Any key is a role: one outside the table is named after itself. */
export const crewRoleName = (role?: string | null): string =>
  crewRoles.get(role)?.[1] ?? (capitalised(role ?? '') || 'Crew');

export const crewRoleMark = (role?: string | null): Markup =>
  html`<span class="crew-role-mark" data-role="${role}" aria-hidden="true">${crewRoles.get(role)?.[0] ?? '•'}</span>`;

export const crewRoleMarkup = (role?: string | null): Markup => html`${crewRoleMark(role)}${crewRoleName(role)}`;
