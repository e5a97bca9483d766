/**
 * The promo release pack: one approved version of the texts that crew copy by hand, and the proof that they were
 * published.
 */

import { sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import {
  cluster,
  dotted,
  emptyLine,
  type Fact,
  hint,
  panel,
  recordList,
  recordRow,
  stamp,
  table,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { plainText } from '../../kit/widgets/rich-text.ts';
import type {
  PackData,
  Preflight,
  PreflightRow,
  ReleasePack,
  ShowOperationsView as View,
} from '../../records/operations-records.ts';
import { packChannels } from '../shared/channels.ts';
import { area, fld, form, opt, requiredField } from '../shared/desk-form.ts';
import {
  assetButtons,
  bullets,
  details,
  joined,
  lines,
  recordHeading,
  records,
  showPath,
  showSummary,
} from '../shared/desk-parts.ts';
import { handoff } from '../shared/handoff.ts';

/**
 * The tab's forms share this path. The action value tells approve, proof and verify apart; the
 * form that builds a pack sends none.
 */
const routeOf = (view: View): string => showPath(view, 'publishing-pack');

/**
 * Approval is not enough: once a pack is no longer current, its handoff texts, its asset buttons
 * and the proof form disappear together.
 */
const isLive = ({ current, data }: ReleasePack): boolean => current && data.status === 'approved';

/** Text that is pasted elsewhere must be plain. */
const copyFor = ({ copy, snapshot }: PackData, channel: string): string =>
  copy[channel] || (channel === 'Ticket Tailor' ? plainText(snapshot.description) : '');

/**
 * Reads the pack's snapshot and not the show's present details, so crew paste what was approved.
 * Empty parts leave no blank line: with a title, a ticket link and the tracking label "fb1" alone,
 * the text has three lines, the last "Tracking label · fb1".
 */
const handoffText = (data: PackData, channel: string): string => {
  const { snapshot, credits, tracking } = data;
  return [
    ...[snapshot.title, showSummary(snapshot), snapshot.age, snapshot.ticketUrl],
    ...[credits && `Credits · ${credits}`, tracking && `Tracking label · ${tracking}`, copyFor(data, channel)],
  ]
    .filter(Boolean)
    .join('\n');
};

/**
 * Formats by the row's key, so a time or date reads as it does elsewhere on the page. An empty
 * value becomes a dash, which keeps a missing side of the comparison visible.
 */
const shown = ({ key }: PreflightRow, value: string): string =>
  (key === 'time' ? clockText(value) : key === 'date' ? dayLabel(value) : value) || '—';

/**
 * Separates "not compared yet" from "no difference": without observedAt there is nothing to
 * compare, and an empty list of changes then means that the fields match.
 */
const sellerComparison = ({ observedAt, upstream }: Preflight): Value => {
  if (!observedAt) return hint('A Ticket Tailor comparison will be available after the next successful catalog sync.');
  const differing = upstream.filter(({ changed }) => changed).map((row) => joined(row.label, shown(row, row.after)));
  return [
    hint(`Ticket Tailor snapshot changed ${dayLabel(observedAt)}`),
    differing.length ? bullets(differing) : hint('Ticket Tailor fields match this pack.'),
  ];
};

/**
 * A proof that was recorded but not verified must not look the same as a missing one, hence three
 * tones.
 */
const proofTone = (proof?: { verified: boolean }): string => {
  if (!proof) return 'not_recorded';
  return proof.verified ? 'verified' : 'unverified';
};

/**
 * Compares the pack with the public listing and the ticket seller, then lists the state of each
 * channel. It works without a listing: the table is still drawn, below a line that asks for one.
 */
const preflightFold = (view: View, pack: ReleasePack, preflight: Preflight): Markup => {
  const { listing, rows, channels } = preflight;
  const { assets } = pack.data;
  // Verifying takes a live pack and both rights. The form then appears for channels without a
  // verified proof, including those where none was recorded.
  const mayVerify = isLive(pack) && view.rights.edit && view.rights.review;
  // Stays empty if there is no listing or the listing has no flyer; "Flyer needed" then takes its
  // place.
  const flyer =
    listing?.flyer &&
    html`Current listing<img class="pack-flyer" src="${listing.flyer.src}" alt="Current public flyer" loading="lazy">`;
  // Formats pass through a Set, so two assets of one format are named once. The fold's id gets a
  // suffix because the pack's own fold already uses the plain id.
  return details(
    'Public and Ticket Tailor preflight',
    [
      !listing && emptyLine('Link a published listing to compare live details.'),
      table({
        label: 'The pack beside the public listing',
        rows,
        columns: [
          { label: 'Field', cell: ({ label }) => label },
          { label: 'Pack', kind: 'text', cell: (row) => shown(row, row.before) },
          {
            label: 'Public',
            kind: 'text',
            // The mark follows the row's own flag and not a comparison of the two drawn texts.
            cell: (row) => html`${shown(row, row.after)} ${row.changed && stamp('changed', 'Different')}`,
          },
        ],
      }),
      sellerComparison(preflight),
      lines(
        ['Public flyer', flyer || 'Flyer needed'],
        ['Approved assets', [...new Set(assets.map(({ format }) => format))].join(', ')],
      ),
      isLive(pack) && cluster(assetButtons(assets, { preview: true })),
      recordList(
        channels.map(({ channel, status, proof }) =>
          recordRow({
            title: channel,
            stamp: stamp(proofTone(proof), status),
            body:
              mayVerify &&
              !proof?.verified &&
              form(routeOf(view), [requiredField('note', 'What you verified')], {
                record: pack,
                values: { action: 'verify', channel },
                quiet: true,
                attributes: sentByButton,
                button: `Verify ${channel}`,
              }),
          }),
        ),
      ),
    ],
    { id: `${pack.id}-preflight`, open: true },
  );
};

/**
 * The first choice is empty, so a proof is not filed under a channel that nobody picked.
 */
const proofFields = [
  opt('channel', 'Channel', [['', 'Choose…'], ...packChannels]),
  fld('url', 'Published or delivery URL', 'url'),
  area('note', 'Proof / handoff note'),
];

/**
 * Draws one of two states. A live pack offers texts to copy, its assets and the proof form;
 * another shows the copy for reading, with the approve button if it is current and the reader may
 * both review and edit. An outdated pack thus has no step left, and a new one must be built.
 */
const packFold = (view: View, pack: ReleasePack): Markup => {
  const { id, data, current, preflight } = pack;
  const { edit, review } = view.rights;
  // Binds a form to this pack and to one action. Approving passes an empty list, so its form is
  // just a button; proof takes the default fields.
  const step = (action: string, button: string, fields = proofFields) =>
    form(routeOf(view), fields, { record: pack, values: { action }, button });
  // An outdated pack is labelled out_of_date whatever its status, so an old approval does not
  // show. The first pack of the list starts open, the others closed.
  return details(
    recordHeading(`Pack ${data.version}`, current ? data.status : 'out_of_date'),
    [
      preflight && preflightFold(view, pack, preflight),
      lines(
        ['Show details', showSummary(data.snapshot)],
        ['Credits', data.credits],
        ['Tracking label', data.tracking && html`<code>${data.tracking}</code>`],
      ),
      isLive(pack)
        ? [
            packChannels.map((channel) => handoff(channel, handoffText(data, channel))),
            cluster(assetButtons(data.assets)),
            edit && step('proof', 'Record handoff'),
          ]
        : [
            lines(...packChannels.map((channel): Fact => [channel, copyFor(data, channel)])),
            current && review && edit && step('approve', 'Approve pack', []),
          ],
      lines(
        ...data.proofs.map(
          ({ channel, at, url, note, verified, verification }): Fact => [
            joined(channel, dayLabel(at)),
            dotted(outsideLink(url), note, verified && joined('Verified', verification)),
          ],
        ),
      ),
    ],
    { id, open: pack === view.publishing[0] },
  );
};

/**
 * A copy field is named after its channel, the same key by which copyFor looks up the text.
 */
const packFields = [
  ...packChannels.map((channel) => area(channel, `${channel} copy`)),
  fld('credits', 'Flyer and photography credits'),
  fld('tracking', 'Tracking label'),
];

/**
 * Puts the posting dates first, then the form for a new pack, then the packs. Building needs the
 * edit right; approving is a separate step within the pack.
 */
export const publishingTab = (view: View): Value => {
  // A proof may be a web address or free text. An https address gets the label "Open proof"; other
  // text is shown as it was written.
  const dates = view.releaseSchedule.map(({ due, channel, title, status, proof }) =>
    recordRow({
      title,
      line: [channel, outsideLink(proof, httpsAddress(proof) ? 'Open proof' : proof)],
      due: dayLabel(due, { empty: 'No date' }),
      stamp: stamp(status),
    }),
  );
  return panel(
    'Promo release pack',
    [
      dates.length
        ? details('Posting dates and proof', recordList(dates), { id: 'posting-dates', open: true })
        : emptyLine('Add posting dates in Promotion.'),
      view.rights.edit &&
        details('Build a pack', form(routeOf(view), packFields, { button: 'Create review draft' }), { boxed: true }),
      records(view.publishing, (pack) => packFold(view, pack)),
    ],
    {
      line: 'Approve one version for the manual handoffs. Review the pack again when show details, artwork, or posting dates change.',
    },
  );
};
