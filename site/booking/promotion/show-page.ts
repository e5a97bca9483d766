/** The promotion of one show, and its referral report. */

import { path } from '../../kit/answers.ts';
import { box, consent, hiddenField, input, reasonField, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { parted } from '../../kit/parts/parted.ts';
import {
  actions,
  badge,
  button,
  cards,
  changeList,
  emptyLine,
  facts,
  fieldset,
  fold,
  formGrid,
  hint,
  linkButton,
  panel,
  statusLine,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { PromoShowView, ReferralReport } from '../../records/promotion-records.ts';
import { itemChannels } from '../shared/promo-workflow.ts';
import { exportCards, factList } from './facts-and-exports.ts';
import { backToShow, captionText, form, heading, itemList, showHref } from './marketing-markup.ts';

/**
 * Wording for two placements. `wentLive` shows another value as it stands, so a new placement
 * appears in raw form until it gets a line here.
 */
const placements: Record<string, string> = {
  feature: 'Full video spotlight',
  partial: 'Part-feature on the show list',
};

const linksHref = (show: string): string => path`#/staff-show/${show}/promo-links`;

/**
 * Without a public show there is nothing to preview, and one line takes the place of the whole
 * panel content. An empty credit reads 'Unconfirmed', since `||` catches the empty string as well
 * as a missing value.
 */
const wentLive = ({ publishedSurfaces: live }: PromoShowView): Value => {
  if (!live) return emptyLine('No listed public show is available for this preview.');
  const { title, description, imageAlt, imagePath } = live.share;
  return [
    actions(linkButton(live.href, 'Open live show', { small: true })),
    facts([
      ['Show date', deviceLabel(live.date)],
      ['Homepage placement', placements[live.homepage] ?? live.homepage],
      ['Listing credit', live.credit || 'Unconfirmed'],
    ]),
    fold('Canonical sharing preview', [
      html`<h3>${title}</h3><p class="as-typed">${description}</p>`,
      facts([
        ['Image description', imageAlt],
        ['Preview image path', imagePath],
      ]),
    ]),
  ];
};

/**
 * The copy button and the status line have no handler here. The room's click listener finds the
 * button by its data attribute and calls `copyPackage`; the status line starts empty. The exports
 * listed are those of the pack, while the 'Flyer exports' panel of the page takes the assets of
 * the show.
 */
const approvedPackage = ({ promoPackage: pack, rights }: PromoShowView): Value =>
  pack
    ? [
        html`<p>Pack v${pack.version} · revision ${pack.revision} · <a href="${pack.link}">Exact public show</a></p><h3>Approved caption</h3>`,
        captionText(pack.caption),
        actions(button('Copy approved caption and link', { attributes: html`data-marketing-copy-pack` })),
        statusLine('', { attributes: html`data-marketing-pack-status` }),
        exportCards(pack.assets, rights.edit),
      ]
    : emptyLine('No current licensed pack. Review the artwork and release pack before distributing.');

/**
 * Returns false when no fact has changed, and the page then has no such panel. Members without the
 * right to assign still see the changes, but not the form that prepares corrections.
 */
const changedFacts = (
  { changes: { changes, savedAlerts, basis }, rights, people }: PromoShowView,
  member: string,
): Value => {
  // The hidden `basis` goes back with the form just as it came with the listed changes, which ties
  // the drafts to that comparison. The member who is looking is preselected as the owner, and the
  // due date must be filled in.
  const fields = [
    hiddenField('basis', basis),
    formGrid([
      selectField(
        'owner',
        'Correction owner',
        people.map(({ id, name }) => [id, name] as const),
        member,
      ),
      input('due', 'Correction due date', '', 'date', required),
    ]),
    fieldset(
      'Prepare draft corrections for',
      html`<div class="marketing-choices">${itemChannels.map((one) => box('channels', one, one))}</div>`,
    ),
    reasonField('Instructions for the correction', 15_000),
  ];
  // An empty value before the change and an empty value after it are worded differently: the first
  // was 'Not recorded', the second is 'Not confirmed'. So a fact that was taken back reads as
  // open, not as blank.
  return (
    changes.length > 0 &&
    panel('Changed show facts', [
      changeList(
        changes.map(({ label, before, after }) => [label, before || 'Not recorded', after || 'Not confirmed']),
      ),
      hint(savedAlerts),
      rights.assign && form('changes', fields, 'Preview correction drafts'),
    ])
  );
};

/**
 * Sharing and withdrawing draw on different sets of packs. A new kit can come from an approved,
 * current pack, whereas a withdrawal is offered for a pack that is still shared, also when a later
 * version has replaced it.
 */
const collaboratorKits = ({ packs, artists, rights }: PromoShowView): Markup => {
  // Both conditions are needed. If version 1 is approved but no longer current, and version 2 is
  // current but not approved, nothing can be shared and the page asks for an approved pack
  // instead.
  const shareable = packs.filter(({ status, current }) => status === 'approved' && current);
  const sharing = [
    selectField(
      'packId',
      'Approved release pack',
      shareable.map(({ id, version }) => [id, `Version ${version}`] as const),
    ),
    fieldset(
      'Confirmed artists',
      html`<div class="marketing-choices">${artists.map(({ id, name }) => box('artists', name, id))}</div>`,
    ),
    reasonField('Why these artists need this kit', 15_000),
  ];
  // Makes a separate form for each pack that is still shared, with that pack's own id and
  // revision. Several of them can stand on the page with the same action, so the id is also passed
  // as `about`.
  const withdrawals = packs
    .filter(({ sharedArtists, shareWithdrawn }) => sharedArtists.length && !shareWithdrawn)
    .map(({ id, revision, version }) =>
      form(
        'withdraw',
        [
          [hiddenField('packId', id), hiddenField('revision', revision)],
          reasonField(`Withdraw pack v${version} from collaborators`, 15_000),
          consent('confirm', 'Disable this in-app kit for its collaborators.'),
        ],
        'Withdraw kit',
        { about: id, quiet: true },
      ),
    );
  // The sharing form needs the right to edit, a pack to share and at least one confirmed artist,
  // because its selection or its checklist would otherwise be empty. If one of the three is
  // missing, the line about building a pack appears.
  return panel('Collaborator kits', [
    hint(
      'Artist teams get approved captions, factual details, creator credit and licensed exports. Private production data stays in Crew HQ.',
    ),
    rights.edit && shareable.length && artists.length
      ? form('share', sharing, 'Preview exact sharing')
      : emptyLine('Build and approve a current release pack below before sharing a kit.'),
    withdrawals,
  ]);
};

/** `release` is the markup of the operations desk's tool for release packs. */
export const showPage = (view: PromoShowView, show: string, member: string, release: Value): Value => {
  // The parts after the live preview depend on rights and data: `changedFacts` can drop out, the
  // release tool needs the right to edit, and the report links need the right to edit or to
  // coordinate. A condition that fails leaves false in the array instead of markup.
  const { event, rights, announcement, nextHref } = view;
  // The base address for the pages below this show: 'Prepare a promo item' and the referral report
  // both add their part to it.
  const here = showHref(show);
  const bands = view.bands.map(
    ({ name, instagram }) => html`<p>${parted(name, instagram || 'Instagram handle not recorded')}</p>`,
  );
  return [
    heading(view.facts.title, {
      show: event,
      ways: [
        linkButton(path`#/work/show/${show}/sheet`, 'Show Sheet', { small: true }),
        linkButton(path`#/production/${show}`, 'Phases', { small: true }),
        linkButton('#/work/assignments', 'Work', { small: true }),
      ],
    }),
    panel('Next action', [
      html`<p>${view.next}</p>`,
      actions([
        nextHref && linkButton(nextHref, 'Open next action', { kind: 'primary' }),
        rights.assign && linkButton(`${here}/item/new`, 'Prepare a promo item'),
        linkButton(path`#/operations/${show}/flyers`, 'Flyer Desk'),
      ]),
    ]),
    fold(
      'Canonical show facts & band tags',
      [
        html`<p>${badge(announcement.allowed ? 'approved' : 'warning', announcement.state)}</p>`,
        factList(view.facts),
        bands,
      ],
      { boxed: true },
    ),
    panel('Promo items', itemList(view.items, 'No planned items yet. Preparing a draft does not post it.')),
    panel('Flyer exports', exportCards(view.assets, rights.edit)),
    panel('What went live', wentLive(view)),
    panel('Approved promo package', approvedPackage(view)),
    changedFacts(view, member),
    collaboratorKits(view),
    rights.edit && fold('Build or review the release pack / existing publishing workflow', release, { boxed: true }),
    (rights.edit || rights.coordinate) &&
      panel(
        'Ticket links & report',
        actions([
          linkButton(`${here}/attribution`, 'Clicks, attributable orders & verified attendance'),
          linkButton(linksHref(show), 'Tracked ticket links / GA4 import'),
        ]),
      ),
  ];
};

/**
 * Keeps attendance, imported orders and clicks apart, because they come from different sources and
 * must not be read as one chain. `??` replaces just a missing number, so 0 orders shows '0', while
 * orders that were never imported show 'Unknown / not imported'. Attendance is given for the whole
 * show, hence the fixed 'Not linked' for a single link.
 */
export const reportPage = ({ notice, verifiedShowAttendance, report, links }: ReferralReport, show: string): Value => [
  heading('Referral report', { back: backToShow(show) }),
  panel(
    'Read these as different measures',
    [
      notice,
      `Verified show attendance: ${verifiedShowAttendance ?? 'Not available'}`,
      report
        ? `Imported orders: ${report.source} / ${deviceLabel(report.start)}–${deviceLabel(report.end)}`
        : 'No GA4 purchase report imported.',
    ].map((line) => html`<p>${line}</p>`),
  ),
  links.length
    ? cards(
        links.map(({ label, clicks, attributableOrders }) =>
          panel(
            label,
            facts([
              ['Tracked clicks', String(clicks)],
              ['Attributable orders', String(attributableOrders ?? 'Unknown / not imported')],
              ['Verified attendance from this link', 'Not linked'],
            ]),
          ),
        ),
      )
    : emptyLine('No tracked ticket links for this show yet.'),
  actions(linkButton(linksHref(show), 'Manage tracked links & imports')),
];
