/** The panels of the control room that only show records, or use the desk's own forms. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { html, isEmpty, type Markup, nothing, spaced } from '../../kit/markup.ts';
import {
  badge,
  button,
  cluster,
  dotted,
  type Fact,
  foldList,
  panel,
  recordList,
  recordRow,
  stamp,
  toned,
} from '../../kit/parts.ts';
import { clockText, localTime } from '../../kit/time/clock-display.ts';
import type { DayNotice, DayVendor } from '../../records/show-day-records.ts';
import { dayUpdateAudiences } from '../shared/audiences.ts';
import { area, fld, form, opt, requiredField, statusField } from '../shared/desk-form.ts';
import {
  details,
  joined,
  lines,
  outsidePill,
  pill,
  receiptButton,
  recordHeading,
  stateHeading,
} from '../shared/desk-parts.ts';
import type { ShownDay } from './day-copy.ts';

/**
 * Also works from a copy, which has load-in and parking but no briefing.
 */
export const briefingPanel = ({ briefing, event, loadIn, parking }: ShownDay): Markup => {
  // Without a briefing, the lineup becomes an empty list, and the row below falls back to the
  // event's own lineup text.
  const { lineup = [], curfew, curfewNextDay } = briefing ?? {};
  const bands = lineup.map(({ id, name }) => (id ? html`<a href="${path`#/band/${id}`}">${name}</a>` : name));
  // A capacity of 0 becomes an empty text instead of being shown as a number. "Next day" stands
  // before the curfew only if there is a curfew and it falls after midnight.
  const body = [
    lines(
      ['Show lead', briefing?.lead],
      ['Address', briefing?.address],
      ['Load-in', loadIn],
      ['Parking', parking],
      ['Access', briefing?.accessibility],
      ['Age policy', briefing?.age],
      ['Curfew', curfew && joined(curfewNextDay && 'Next day', clockText(curfew))],
      ['Capacity', briefing?.capacity || ''],
      ['Confirmed lineup', bands.length ? dotted(...bands) : event.lineup],
    ),
    event.publicEventId && html`<div>${pill(path`#/event/${event.publicEventId}`, 'Public show')}</div>`,
  ];
  return panel('Day-of briefing', body);
};

/* ---- Updates ---- */

export const isUrgent = ({ data }: DayNotice): boolean => Boolean(data.urgent) && data.status === 'open';

/**
 * Shared by the form for a new update and the forms for existing ones. The status "open" must stay
 * among the choices, since isUrgent tests for that word.
 */
const noticeFields = [
  requiredField('title', 'Update title'),
  {
    ...opt(
      'audience',
      'Audience',
      dayUpdateAudiences.map((key) => [key, key] as const),
    ),
    attributes: preselected,
  },
  fld('time', 'Effective time', 'time'),
  statusField('open', 'resolved'),
  fld('urgent', 'Urgent', 'checkbox'),
  area('message', 'What changed and what to do'),
];

/**
 * Everyone who gets this panel can read the updates, but only a manager gets the forms to post or
 * change them.
 */
export const updatesPanel = ({ notices, access }: ShownDay, show: string): Markup => {
  const address = path`/show/${show}/day_note`;
  const record = (notice: DayNotice) => {
    const { title, status, audience, time, message } = notice.data;
    // The badge replaces the status. Since isUrgent also requires "open", an urgent update that
    // has been resolved shows "resolved" and loses its highlight.
    const state = isUrgent(notice) ? badge('urgent') : status;
    // Open updates start unfolded and resolved ones folded. The trim removes the space that is
    // left over when there is no time to show.
    return details(
      recordHeading(title, state, `${spaced(audience)} ${clockText(time)}`.trim()),
      [
        lines(['Update', message]),
        access.manager && form(address, noticeFields, { record: notice, button: 'Save update' }),
      ],
      { id: notice.id, open: status === 'open', className: isUrgent(notice) ? 'urgent-update' : undefined },
    );
  };
  // A new update has no record, only starting values: for everyone, and open.
  const fresh = {
    data: { audience: 'all', status: 'open' },
    button: 'Post in control room',
  };
  return panel('Live show updates', [
    foldList(notices.map(record), { empty: 'No show-day updates.' }),
    access.manager && details('Post a show-day update', form(address, noticeFields, fresh), { boxed: true }),
  ]);
};

/* ---- Vendors ---- */

export const arrivedMark = (at?: string): Markup => toned('good', `Arrived ${at ? localTime(at) : ''}`.trim());

/**
 * True for members who manage vendors even if the list is empty, so that they can reach the link
 * to manage them. A copy holds none of the three fields, so it has no vendor section.
 */
export const hasVendors = ({ vendors, canManageVendors, briefing }: ShownDay): boolean =>
  Boolean(vendors?.length || canManageVendors || briefing?.vendorNotes);

const vendorRecord = (vendor: DayVendor, show: string): Markup => {
  const { id, name, status, arrivedAt, tables, outlets } = vendor;
  // `confirmed` is about the setup and is separate from the status "confirmed", which is tested
  // below. A vendor can be confirmed for the show while the setup is still pending.
  const setup = vendor.confirmed ? stamp('ready', 'setup ready') : stamp('pending', 'setup pending');
  const place = joined(vendor.spot, clockText(vendor.call), vendor.category);
  const arrival = { record: vendor, button: vendor.own ? 'I’m here' : 'Log vendor arrival', quiet: !vendor.own };
  // The heading shows the status only for an accepted vendor who has not arrived; otherwise it
  // shows the arrival or the state of the setup. Example: status "confirmed", `confirmed` false
  // and no arrival give "setup pending", with the arrival form if `canLog` is set. Once there is
  // an arrival, its mark replaces the form. Zero tables or outlets are left out.
  return details(
    !arrivedAt && status === 'accepted'
      ? stateHeading(name, status, undefined, place)
      : recordHeading(name, arrivedAt ? 'arrived' : setup, place),
    [
      lines(
        ['Setup', vendor.instructions],
        ['Pack down', clockText(vendor.leave)],
        [
          'Space and power',
          joined(!!tables && `${tables} tables`, vendor.dimensions, !!outlets && `${outlets} outlets`),
        ],
        ['Equipment or access needs', vendor.needs],
        ['Day-of contact', joined(vendor.contact, vendor.phone, vendor.email)],
      ),
      arrivedAt
        ? arrivedMark(arrivedAt)
        : vendor.canLog && status === 'confirmed' && form(path`/show/${show}/vendor-arrival`, [], arrival),
    ],
    { id },
  );
};

export const vendorsPanel = ({ vendors = [], briefing, canManageVendors }: ShownDay, show: string): Markup =>
  panel('Vendors', [
    lines(['Show Sheet notes', briefing?.vendorNotes]),
    foldList(
      vendors.map((vendor) => vendorRecord(vendor, show)),
      { empty: 'No confirmed vendors on this show.' },
    ),
    canManageVendors && cluster(pill(path`#/staff-show/${show}/vendor-logistics`, 'Manage vendors')),
  ]);

/* ---- Handed in by departments and bands ---- */

const ifAny = (heading: string, body: Markup): Markup => (isEmpty(body) ? nothing : panel(heading, body));

/**
 * A copy keeps only `gear` of what is read here, so offline at most the venue gear panel appears.
 */
export const handoffPanels = (day: ShownDay, show: string): Markup[] => {
  // The list is optional in a day, unlike `bandPlots`. The button has no address: it only carries
  // the kind, artist and show as data attributes.
  const documents = (day.artistDocuments ?? []).map(({ artist, kind, name, artistId }) =>
    recordRow({
      title: joined(artist, kind),
      actions: button(`Open ${name}`, {
        small: true,
        attributes: html`data-artist-document="${kind}" data-artist-id="${artistId}" data-show-id="${show}"`,
      }),
    }),
  );
  // A plot can have a file, a link, both or neither. The file is fetched by the plot's id, while
  // the link leads outside. With neither, the row has no body.
  const plots = day.bandPlots.map(({ id, band, arrival, notes, file, link }) =>
    recordRow({
      title: band,
      line: joined(clockText(arrival), notes),
      body:
        (file || link) &&
        cluster([
          file && receiptButton(path`/stage-plot/${id}`, 'Download stage plot'),
          outsidePill(link, 'Open stage plot'),
        ]),
    }),
  );
  const handoff = lines(
    ['Stage plots', day.plots],
    ['Backline', day.backline],
    ['Media delivery', day.media],
    ['Media handoff', day.briefing?.mediaHandoff],
    ['Staff packet', day.packet],
  );
  // Gives four entries in a fixed order; one without content is `nothing` instead of an empty
  // panel.
  return [
    ifAny('Department handoff', handoff),
    ifAny('Band technical documents / shared with this show', recordList(documents)),
    ifAny('Venue gear', lines(['House equipment', day.gear])),
    ifAny('Band stage plots', recordList(plots)),
  ];
};

/**
 * Makes one line for each guest, labelled by band, so a band with three guests has three lines.
 * Without guests, the panel is left out.
 */
export const guestlistPanel = ({ guests }: ShownDay): Markup =>
  ifAny(
    'Private guestlist',
    lines(...guests.map(({ band, first, last }): Fact => [guestlistLabel(band), `${first} ${last}`])),
  );
