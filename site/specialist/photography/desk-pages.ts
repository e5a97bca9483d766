/** The list of photo assignments, a show's access list, and a photographer's preferences. */

import { path, withoutNull } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import {
  actions,
  asTyped,
  badge,
  cards,
  cluster,
  emptyLine,
  fieldset,
  fold,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
} from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { empty } from '../../kit/small-markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { PhotoAccessList, PhotographerProfileView, PhotographyList } from '../../records/photography-records.ts';
import { dayOf, moreLink, passage } from '../shared/media-desk.ts';
import { form, frame, home, search } from './photo-desk.ts';
import { unsavedProfile } from './unsaved-profile.ts';

/**
 * The search words and show come from the address, not from the answer. `list` reads the same
 * address for its request, so the filters on screen match the results.
 */
export const listPage = (view: PhotographyList, hash: string): Markup => {
  const { items, next, shows, qualified, accessShows, voluntary } = view;
  const { q = '', eventId = '' } = Object.fromEntries(queryOf(hash));
  // Either empty or a complete query such as `?eventId=12`, so it can be appended to a link as it
  // stands and carries the chosen show to the next page.
  const ofShow = eventId && path`?eventId=${eventId}`;
  // Offering needs at least one show, and the two photographer tools need `qualified`. Unmet
  // conditions leave `false`, which the filter removes. The library link has no condition, so the
  // list is never empty.
  const tools = [
    shows.length > 0 && { href: `${home}/new${ofShow}`, label: 'Offer photo coverage' },
    qualified && { href: `${home}/voluntary${ofShow}`, label: 'Submit voluntary show photos' },
    qualified && { href: `${home}/profile`, label: 'Photography preferences' },
    { href: withReturn('#/media', hash), label: 'Upload / edit photos in Media library' },
  ].filter((tool) => tool !== false);
  // The owner can be missing, and an empty title gets fixed words so that the link still has
  // something to press. Status and access are separate badges because an accepted assignment may
  // still lack confirmed access.
  const assignments = items.map(({ id, title, event, owner, status, access, due }) =>
    panel(
      html`<a href="${withReturn(path`#/work/photography/${id}`, hash)}">${title || 'Photo coverage'}</a>`,
      [
        html`<p>${owner?.name ?? 'Unavailable photographer'}</p>`,
        cluster([badge(status), badge(access, `Access: ${spaced(access)}`)]),
        hint(`Delivery due ${dayOf(due)}`),
      ],
      { line: `${event.title} · ${dayOf(event.date)} / ${event.venue}` },
    ),
  );
  // The heading depends on the search words only; a list narrowed by show alone still gets the
  // general wording.
  const none = empty(
    q ? 'No matching assignments' : 'No photography assignments yet',
    'Your offers and assigned show work will appear here.',
    actions([
      linkButton('#/work/home', 'Check photo planning in My Work'),
      linkButton('#/work/opportunities', 'Browse open work'),
    ]),
  );
  // The link carries the show's id as `eventId`, which is where the `access` page looks for it.
  const lists = accessShows.map(({ id, title, date }) =>
    recordRow({
      title: `${title} · ${dayOf(date)}`,
      href: withReturn(path`#/work/photography/access?eventId=${id}`, hash),
    }),
  );
  const batches = voluntary.map(({ id, title, version, status }) =>
    recordRow({
      title: `${title} · batch ${version}`,
      href: withReturn(path`#/work/photography/batch/${id}`, hash),
      stamp: badge(status),
    }),
  );
  // The search opens by itself when there are words in it, so that a reader of filtered results
  // sees why. It also receives `eventId`, to keep the show when searching again. Access lists and
  // batches appear only when there are some.
  const body = [
    fold('Search assignments', search(input('q', 'Search assignments', q, 'search'), 'Search', eventId), {
      open: Boolean(q),
    }),
    assignments.length ? cards(assignments) : none,
    moreLink(hash, 'offset', next, 'More assignments'),
    lists.length > 0 && fold('Show photo access lists', recordList(lists)),
    batches.length > 0 && section('Submitted batches', recordList(batches)),
  ];
  return frame(hash, 'Photography', body, { tools: { label: 'Photography tools', ways: tools } });
};

/**
 * A pass whose account is gone still gets its card, with the times and area but without a
 * username. Restrictions are shown only when there are some.
 */
export const accessPage = (hash: string, { event, passes }: PhotoAccessList): Markup => {
  const people = passes.map(({ person, start, end, area, restrictions }) =>
    panel(
      person?.name ?? 'Unavailable account',
      [
        html`<p>${clockText(start)} → ${clockText(end)}</p><p><strong>${area}</strong></p>`,
        restrictions && asTyped(restrictions),
      ],
      { line: person && `@${person.username}` },
    ),
  );
  return frame(hash, `${event.title}\u00a0· photo access`, [
    html`<p>Valid for ${dayOf(event.date)} only. Check identity and the current access area. This list does not record attendance.</p>`,
    people.length ? cards(people) : emptyLine('No current confirmed photo access.'),
  ]);
};

/**
 * The keys are the submitted values. `Object.entries` turns these objects into options in the
 * order written here, so reordering them reorders the choices.
 */
const availabilities = {
  not_set: 'Not set',
  available: 'Available',
  limited: 'Limited availability',
  unavailable: 'Unavailable',
};
const bookings = {
  contact_links: 'Use my existing contact / booking links',
  not_accepting: 'Not accepting booking inquiries',
};

export const profilePage = (hash: string, { scenes, galleries, ...view }: PhotographerProfileView): Markup => {
  // Saved values are laid over the defaults, and the order matters because the later spread wins.
  // Nulls are taken out first, since a null spread last would replace a default. Someone without a
  // profile yet gets the defaults alone, `revision` included.
  const profile = { ...unsavedProfile, ...withoutNull(view.profile ?? {}) };
  // Each box is ticked when its gallery's id is among those in the profile. The boxes share one
  // name, so several ids can be sent, and `photoForms` reads `galleryIds` as a list.
  const boxes = galleries.map(
    ({ id, title }) =>
      html`<label class="checkbox-line"><input type="checkbox" name="galleryIds" value="${id}" ${profile.galleryIds.includes(id) && html`checked`}>${title}</label>`,
  );
  // The scene picker begins with an empty value, so a photographer can go back to having none. `as
  // const` keeps each entry typed as a pair rather than a loose array of strings.
  const fields = [
    formGrid([
      passage('style', 'Photography style / genres and approach', profile.style, 1200),
      input('credit', 'Preferred creator credit', profile.credit, 'text', html`maxlength="150"`),
      selectField(
        'sceneId',
        'Scene',
        [['', 'Not selected'], ...scenes.map(({ id, name }) => [id, name] as const)],
        profile.sceneId,
      ),
      selectField('availability', 'Availability', Object.entries(availabilities), profile.availability),
      selectField('booking', 'Booking preference', Object.entries(bookings), profile.booking),
    ]),
    fieldset(
      'Selected public galleries · up to 8',
      boxes.length ? boxes : hint('No public gallery has your photos yet.'),
    ),
    hint(
      'These preferences appear with your visible photographer profile. Availability is advisory; it does not confirm work or grant show access.',
    ),
  ];
  // The revision on which the page was drawn goes back with the changes. `photoForms` sends this
  // form by its own PUT to the profile address, so no `to` is given here.
  const preferences = form('profile', fields, 'Save photography preferences', {
    hidden: { revision: profile.revision },
    long: true,
  });
  return frame(hash, 'Your photography profile', preferences, { width: 'form' });
};
