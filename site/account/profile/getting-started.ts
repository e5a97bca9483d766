/** A new member's first three steps. They are shown until they are done or hidden. */

import { html, type Markup, nothing } from '../../kit/markup.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Profile } from '../../records/profile-records.ts';

/**
 * The look that counts as untouched. A field missing from the profile is taken to have its value
 * from here.
 */
const plainLook = { accent: 'white', frame: 'plain', background: 'plain', font: 'scene' } as const;

/**
 * A bio, a photo or one changed look field is enough. With `frame` set to `chain` the page is the
 * member's own; with no fields set it is not.
 */
const hasOwnPage = (profile: Profile): boolean =>
  Boolean(profile.bio || profile.photo) ||
  (Object.entries(plainLook) as [keyof typeof plainLook, string][]).some(
    ([field, plain]) => (profile[field] ?? plain) !== plain,
  );

interface Progress {
  profile: Profile;
  saves: readonly unknown[];
  following: ReadonlySet<string>;
  hidden: boolean;
}

/**
 * Followed pages are keyed as `type:id`, so only keys starting with `artist:` complete the first
 * step, and a followed person or venue does not. With one step still open the text reads "2 of 3
 * done"; the 3 is fixed, so it has to change along with the list of steps.
 */
export const onboardingMarkup = ({ profile, saves, following, hidden }: Progress): Markup => {
  const steps: [title: string, done: boolean, href: string, hook: Markup][] = [
    [
      'Follow a local band',
      [...following].some((key) => key.startsWith('artist:')),
      '#/search',
      html`data-discover-bands`,
    ],
    ['Save your first show', saves.length > 0, '#/shows', nothing],
    ['Make your page yours', hasOwnPage(profile), '#/edit', html`data-open-profile-look`],
  ];
  const open = steps.filter(([, done]) => !done);
  if (hidden || !open.length) return nothing;
  return html`<section class="kx-onboarding">
    <h2>Get started</h2>
    <p>${steps.length - open.length} of 3 done</p>
    <div class="actions">
      ${open.map(([title, , href, hook]) => html`<a class="pill" href="${href}" ${hook}>${title} <span aria-hidden="true">→</span></a>`)}
      <button type="button" class="text-button" data-action="onboarding-hide">Dismiss</button>
    </div>
  </section>`;
};

/* ---- Hidden on this device ---- */

const putAway = deviceStore<boolean>('kx-onboarding');

/**
 * A member with nothing stored counts as not hidden.
 */
export const isOnboardingHidden = (member: string): boolean => putAway.get(member) === true;

export const hideOnboarding = putAway.set;
