/** The button that opens the list of pages to which a photo can be reposted. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import type { CommunityPhoto } from '../../records/photo-records.ts';

/** Shown to verified members of a page that is credited on the photo, and to administrators. */
export const photoActions = ({ session: { user, profile } }: Pick<State, 'session'>, photo: CommunityPhoto): Markup => {
  if (!user?.verified) return nothing;
  const isAdministrator = user.permissions.some(({ capability }) => capability === 'admin');
  const isTheirs = (page: string | undefined, own: readonly { id: string }[] = []) =>
    page && (isAdministrator || own.some(({ id }) => id === page));
  return isTheirs(photo.bandId, profile?.bands) || isTheirs(photo.venueId, profile?.venues)
    ? html`<button type="button" class="pill small" data-action="photo-repost-options" data-id="${photo.id}"><span>repost to a page</span></button>`
    : nothing;
};
