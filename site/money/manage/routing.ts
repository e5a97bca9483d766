/** Booking routing: compares dates with their venue and bands, and creates a private draft on a free one. */
import { recordFold } from '../../cities/shared/record-folds.ts';
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { choiceField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fold, foldList, linkButton, note, panel, shortFields, stamp, wide } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { RoutingBand, RoutingPlan, RoutingRow, RoutingView } from '../../records/show-cycle-records.ts';
import { quiet } from '../shared/staff-page-parts.ts';

/**
 * All the parts are optional, because the page is also drawn before any comparison has been made.
 * The lineup is a list of ids; the other values are single strings.
 */
type Query = Partial<Record<'first' | 'last' | 'venueId' | 'inquiryId', string> & { artistIds: string[] }>;

const candidates = ({ artists }: RoutingView, { artistIds = [] }: Query): Markup =>
  wide(
    choiceField(
      'artistIds',
      'Lineup candidates',
      artists.map(({ id, name }) => ({ value: id, label: name })),
      { selected: artistIds, open: true, find: ['Find a roster band', 'Find a band'] },
    ),
  );

/**
 * Refills itself from the query that came with the last comparison, so the choices stay in place
 * beside the results. On a first visit the query is an empty object: the start date falls back to
 * the view's today, the end date stays blank, and no band is selected.
 */
const comparison = (view: RoutingView, { routing }: StaffPlace): Markup => {
  const query: Query = routing.query ?? {};
  const venues = view.venues.map(({ id, name }) => [id, name] as const);
  // Each inquiry is labelled with its title and requested span, so its dates can be weighed
  // against the two entered above.
  const inquiries = view.inquiries.map(
    ({ id, data }) => [id, `${data.title} · ${dayLabel(data.first)} to ${dayLabel(data.last)}`] as const,
  );
  return kit.form(
    '/routing',
    [
      shortFields([
        kit.input('first', 'From', query.first ?? view.today, 'date', true),
        kit.input('last', 'Through', query.last, 'date'),
      ]),
      kit.select('venueId', 'Venue', [['', 'Choose a venue'], ...venues], query.venueId),
      kit.select('inquiryId', 'Booking inquiry', [['', 'No inquiry'], ...inquiries], query.inquiryId),
      candidates(view, query),
    ],
    'Compare dates',
    { action: 'compare' },
  );
};

/**
 * The fold's key joins the day and the band's id, because the same band appears under every
 * compared date and the id alone would repeat. The form likewise sends day, band and revision, so
 * saving concerns that band on that one day. The select starts from availability, while the stamp
 * shows the separate status.
 */
const bandFold = (band: RoutingBand, day: string): Markup =>
  recordFold(
    `${day} ${band.id}`,
    [band.name],
    kit.form(
      '/routing',
      [
        kit.select('status', 'Reported availability', ['unknown', 'available', 'unavailable'], band.availability),
        kit.input('note', 'Source or note', band.note),
      ],
      'Save availability',
      { action: 'availability', revision: band.revision, artistId: band.id, day },
      quiet,
    ),
    { stamp: stamp('quiet', band.status) },
  );

/**
 * Being outside the inquiry's dates only adds a warning; whether the draft form appears depends on
 * canDraft alone. A working title is asked for only when the plan has no inquiry. The lineup is
 * sent as one text, so artists 'a' and 'b' become 'a,b', and a plan without a venue sends an empty
 * venueId. The stamp adds "blocked" to the venue's state when no draft can be made.
 */
const dateFold = (row: RoutingRow, plan: RoutingPlan, { members }: RoutingView) => {
  const { day, canDraft, withinInquiry, bands, venueState } = row;
  const { inquiryId, venue, artists } = plan;
  return fold(
    dayLabel(day),
    [
      !withinInquiry && note('warning', 'Outside the inquiry’s requested dates.'),
      foldList(bands.map((band) => bandFold(band, day))),
      canDraft &&
        kit.form(
          '/routing',
          [
            !inquiryId && kit.input('title', 'Working show title', '', 'text', true),
            kit.people('lead', 'Show lead', members),
          ],
          'Create private show draft',
          {
            action: 'draft',
            operationId: '',
            day,
            venueId: venue?.id ?? '',
            inquiryId,
            artistIds: artists.map(({ id }) => id).join(),
          },
        ),
    ],
    {
      stamp: stamp(canDraft ? 'available' : 'blocked', canDraft ? venueState : `${venueState} · blocked`),
      className: 'agency-record',
      attributes: html`data-view-anchor="${day}"`,
    },
  );
};

/**
 * Works in two passes: the first visit draws only the comparison form, and once a plan is present
 * the same draw adds one fold for each of its rows.
 */
export const routing: StaffTool<RoutingView> = {
  draw(view, place) {
    // The cast tells the type checker what the plan looks like but checks nothing at run time;
    // undefined is kept in the type so that the missing plan of a first visit has to be handled.
    const plan = place.routing.plan as RoutingPlan | undefined;
    return [
      kit.top(
        'Booking routing',
        'Compare dates, venues and lineup availability before starting a show.',
        linkButton('#/work/staff/booking', 'Booking inquiries'),
      ),
      panel('Compare dates', comparison(view, place)),
      plan &&
        panel(
          'Date options',
          foldList(
            plan.rows.map((row) => dateFold(row, plan, view)),
            { columns: true },
          ),
        ),
    ];
  },
};
