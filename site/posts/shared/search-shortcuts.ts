/** Searching for the name of a work tool offers a link to it, for members who may use it. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { Session } from '../../records/session-records.ts';
import './scene-search.css';

/**
 * The words are the source of a regular expression, with `|` between alternatives, so special
 * characters in them need escaping. An undefined isOpen counts as closed.
 */
type Shortcut = [words: string, isOpen: boolean | undefined, label: string, href: string];

const shortcutsOf = ({ workspace, user, navigation }: Session): Shortcut[] => {
  // Without a workspace these are all undefined, which closes the entries that depend on them.
  const { available, canManage, canViewRoster, workAreas } = workspace ?? {};
  // Only a staffing permission for all events, marked "*", counts here. One for a single event
  // does not open the calendar.
  const staffs = user?.permissions.some(
    ({ capability, event_id }) => capability === 'staffing_manager' && event_id === '*',
  );
  // Two entries share this pattern, so a member with both work areas is offered both links.
  const photos = 'photography|photo coverage';
  return [
    [
      'staffing|shift coverage|crew coverage',
      canManage || canViewRoster || staffs,
      'Staffing coverage calendar',
      '#/work/staff/coverage',
    ],
    ['availability', available, 'My availability', '#/work/availability'],
    ['my shifts?|door shifts?|sound ?checks?', available, 'My shifts', '#/work/shifts'],
    ['production', workAreas?.production, 'Show production calendar', '#/work'],
    ['weekly reviews?', canManage, 'Weekly production review', '#/work/staff/review'],
    [photos, workAreas?.photography, 'Photography workspace', '#/work/photography'],
    [photos, workAreas?.leadDesk, 'Show coverage in Lead Desk', '#/work/lead'],
    ...(navigation?.rehearsalBands ?? []).map(
      ({ id, name }): Shortcut => ['rehearsals?', true, `${name} rehearsals`, path`#/band-workspace/${id}/rehearsals`],
    ),
  ];
};

export const sceneSearchShortcuts = (query: string, session: Session): Markup => {
  // Hyphens and runs of spaces become one space, so "Sound-Check" is tested as "sound check".
  const asked = query.toLowerCase().replace(/[-\s]+/g, ' ');
  // The group makes both word boundaries apply to each alternative: "production" matches,
  // "reproduction" does not. The query is only the tested text and never becomes part of the
  // pattern.
  const found = shortcutsOf(session).filter(
    ([words, isOpen]) => isOpen && new RegExp(`\\b(?:${words})\\b`).test(asked),
  );
  return found.length
    ? html`<section class="search-shortcuts">
        <h2>Go directly to</h2>
        <div class="actions">${found.map(([, , label, href]) => html`<a class="pill" href="${href}">${label}</a>`)}</div>
      </section>`
    : nothing;
};
