/**
 * Reports how the member area is used, if the member's choice or role allows it. No page waits for this, and errors are
 * ignored.
 */
import { readAddress } from '../../kit/places.ts';
import type { Drawn, ScreenHelpers } from '../../kit/room.ts';
import type { MeasurementEvent, MeasurementPreferences, TicketClick } from '../../records/measurement-records.ts';

/** For how many milliseconds the member's choice is not asked for again. */
const choiceHolds = 30_000;

const ownSurfaces = ['shows', 'search', 'feed', 'profile', 'book', 'resources'];
const surfaces: Record<string, string> = { me: 'profile', production: 'phases', admin: 'staff_desk' };
const workSurfaces: Record<string, string> = { show: 'show_sheet', exports: 'exports' };

/** The name under which a page is counted, if it is counted at all. */
export const surfaceFor = (page: string, area = ''): string | undefined => {
  if (page === 'work') return workSurfaces[area] ?? 'work';
  return ownSurfaces.includes(page) ? page : surfaces[page];
};

/** Whether the browser is set to ask sites not to measure. */
export const asksForPrivacy = (): boolean =>
  (navigator as { globalPrivacyControl?: boolean }).globalPrivacyControl === true;

const hashOf = async (address: string): Promise<string> => {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(address));
  return [...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
};

export type UsageEvents = ReturnType<typeof createUsageEvents>;

export const createUsageEvents = ({ api, userId }: Pick<ScreenHelpers, 'api' | 'userId'>) => {
  let actor = '';
  let choice: { at: number; read: Promise<MeasurementPreferences> } | undefined;
  /** The page that was reported last. It is not reported again when it is drawn again. */
  let reported = '';
  /** The current search for a show. */
  let attemptId: string | undefined;

  const forget = (): void => {
    choice = undefined;
    reported = '';
  };

  const isAllowed = async (): Promise<boolean> => {
    const person = userId();
    if (!person) return false;
    if (person !== actor) {
      actor = person;
      attemptId = undefined;
      forget();
    }
    if (!choice || performance.now() - choice.at > choiceHolds)
      choice = { at: performance.now(), read: api('/measurements/preferences') };
    const asked = choice;
    try {
      const { enabled, required } = await asked.read;
      // They may have changed their choice or signed out meanwhile.
      return enabled && (required || !asksForPrivacy()) && choice === asked && person === userId();
    } catch (failure) {
      if (choice === asked) choice = undefined;
      throw failure;
    }
  };

  const report = (event: Omit<MeasurementEvent, 'requestId'>, requestId: string = crypto.randomUUID()) =>
    api('/measurements/event', 'POST', { ...event, requestId });

  return {
    /** Reports a page when somebody arrives on it. */
    async observe({ root, visit: { page, segments } }: Drawn): Promise<void> {
      const { measureScene: sceneId, measureShow: showContext } =
        root.querySelector<HTMLElement>('[data-measure-scene]:not([data-measure-scene=""])')?.dataset ?? {};
      // A question before Crew HQ, a page that could not be drawn, and an overview of all cities do not count as
      // visits.
      if (root.querySelector('[data-borough-entry], .kx-route-notice')) return;
      if (!sceneId && root.querySelector('[data-city-operations]')) return;
      if (!(await isAllowed())) return;

      const show = readAddress('event/:show', segments)?.places.show;
      const area = readAddress('work/:area', segments)?.places.area;
      const arrival = `${page}/${show ?? area ?? ''}|${sceneId ?? 'scene-morvane'}`;
      if (arrival === reported) return;
      reported = arrival;

      const surface = surfaceFor(page, area);
      if (surface)
        await report({
          type: 'visit',
          surface,
          ...(sceneId && { sceneId, ...(showContext && { showContext }) }),
        });
      if (page === 'shows' || page === 'search') {
        attemptId = crypto.randomUUID();
        await report({ type: 'discovery_start', surface: page, attemptId }, attemptId);
      }
      if (show) await report({ type: 'show_view', surface: 'shows', eventId: show, ...(attemptId && { attemptId }) });
    },

    /** Reports that somebody opened a ticket seller from a show's page. Only a hash of the link's address is sent. */
    async ticketOpened({ href, dataset }: HTMLAnchorElement): Promise<void> {
      if (!(await isAllowed())) return;
      const click: TicketClick = {
        eventId: dataset.measureTicket ?? '',
        surface: 'shows',
        ...(attemptId && { attemptId }),
        requestId: crypto.randomUUID(),
        targetHash: await hashOf(href),
      };
      await api('/measurements/ticket-out', 'POST', click);
    },

    /** The member has changed their choice, so the current page may be reported. */
    forget,
  };
};
