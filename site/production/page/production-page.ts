/** The page of one production: its guide, its assignments and its tools. */
import { messageOf } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import type { Markup } from '../../kit/markup.ts';
import { deskHead, facts, fold } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { DrawPage } from '../workspace/work-page.ts';

const dateCaptions: Record<string, string> = { approved: 'Approved date', draft: 'Preferred date' };

/**
 * A venue set on the event comes first. Otherwise the requested venues are named: A and B give "A
 * · B (requested)". With no event venue and no request, the text is "Awaiting decision".
 */
const venueOf = ({ event, record, guide }: ProductionView): string => {
  const chosen = guide?.venues.filter(({ id }) => guide.request.venueIds.includes(id)) ?? [];
  // Joining an empty list gives an empty string, not undefined, so only || reaches the venue kept
  // in the record.
  const requested = chosen.map(({ name }) => name).join(' · ') || record.requestedVenue;
  return event.venue || (requested ? `${requested} (requested)` : 'Awaiting decision');
};

const whenAndWhere = (view: ProductionView): Markup => {
  const { event, record } = view;
  // Publication outranks the status: a published show with the status draft still reads "Published
  // date". A status without a caption of its own reads "Requested date".
  const caption = event.published ? 'Published date' : (dateCaptions[record.dateStatus] ?? 'Requested date');
  return fold(
    'Show date, venue & time',
    facts([
      [caption, dayLabel(event.date, { empty: 'Not set' })],
      ['Venue', venueOf(view)],
      ['Show start', clockText(event.time) || 'Awaiting confirmation'],
    ]),
  );
};

const foot = deferredPage(() => import('./production-foot.ts'));

/** `section` is a phase of the guide, or `access`. */
export const productionPage =
  (section?: string): DrawPage<ProductionView> =>
  async (view, context) => {
    const guide = await context.guide();
    const opensTools = section === 'access';
    guide.select(view, section);
    // Only the access section waits for the foot, because its tools are to be open in the first
    // drawing.
    await Promise.all([guide.prepare(), opensTools && foot.ready()]);
    const look = { isArchive: guide.isArchive(view), opensTools };
    // This is undefined until the foot's code has loaded. The page is then drawn without it, and
    // mount appends it later.
    const drawn = foot.current()?.productionFoot(view, context, look);
    return {
      body: [deskHead({ title: view.event.title }), whenAndWhere(view), guide.markup(view), drawn?.body],
      production: view,
      mount(page, signal) {
        if (drawn) return drawn.mount(page, signal);
        // The page may be left while the code loads, so both outcomes check the signal before they
        // touch the page or show a message.
        foot.ready().then(
          ({ productionFoot }) => signal.aborted || productionFoot(view, context, look).append(page, signal),
          (failure) => signal.aborted || context.toast(messageOf(failure)),
        );
      },
    };
  };
