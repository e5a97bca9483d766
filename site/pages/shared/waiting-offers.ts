/** What waits for a member's yes before a page is theirs, said where they look first. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { linkButton, note } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PageHub, PageInvitation } from '../../records/page-team-records.ts';

const offer = ({ pageName, purpose, expires }: PageInvitation): Markup =>
  note(
    'info',
    html`${purpose === 'ownership' ? 'The page is urs' : 'U are on its team'} once u accept. The offer ends ${dayLabel(expires)}.`,
    {
      title: `${pageName} waits for ur yes.`,
      actions: linkButton('#/my-bands', 'See the offer', { kind: 'primary' }),
    },
  );

/** The news of an offer counts until it is answered, so without any news nothing is asked for. */
export const waitingOffers = async ({ api, state }: Pick<ScreenHelpers, 'api' | 'state'>): Promise<Markup> => {
  if (!state.session.pageUpdates) return nothing;
  const hub = await api<PageHub>('/page-hub').catch(() => undefined);
  const waiting = hub?.invitations.filter(({ state }) => state === 'pending') ?? [];
  return waiting.length ? html`${waiting.map(offer)}` : nothing;
};
