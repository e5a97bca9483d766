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
  foldedPanel,
  formGrid,
  hint,
  isPhone,
  linkButton,
  panel,
  section,
  split,
  statusLine,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { PromoShowView, ReferralReport } from '../../records/promotion-records.ts';
import { itemChannels } from '../shared/promo-workflow.ts';
import { exportRows, factList } from './facts-and-exports.ts';
import { backToShow, captionText, form, heading, itemList, showHref } from './marketing-markup.ts';

/** A phone's page holds what is to be done; the rest is folded there. */
const foldingSection = (title: string, body: Value): Markup =>
  isPhone() ? foldedPanel(title, body) : panel(title, body);

/** While none can be used yet, their number says enough. */
const isWaitingForExports = ({ assets }: PromoShowView): boolean =>
  assets.length > 0 && assets.every(({ ready }) => !ready);

const flyerExports = (view: PromoShowView): Markup => {
  const { assets, rights } = view;
  const rows = exportRows(assets, rights.edit);
  return isWaitingForExports(view)
    ? foldedPanel(`Flyer exports · ${assets.length} not ready`, rows)
    : foldingSection('Flyer exports', rows);
};

const placements: Record<string, string> = {
  feature: 'Full video spotlight',
  partial: 'Part-feature on the show list',
};

const linksHref = (show: string): string => path`#/staff-show/${show}/promo-links`;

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

const approvedPackage = ({ promoPackage: pack, rights }: PromoShowView): Value =>
  pack
    ? [
        html`<p>Pack v${pack.version} · revision ${pack.revision} · <a href="${pack.link}">Exact public show</a></p><h3>Approved caption</h3>`,
        captionText(pack.caption),
        actions(button('Copy approved caption and link', { attributes: html`data-marketing-copy-pack` })),
        statusLine('', { attributes: html`data-marketing-pack-status` }),
        exportRows(pack.assets, rights.edit),
      ]
    : emptyLine('No current licensed pack. Review the artwork and release pack before distributing.');

const changedFacts = (
  { changes: { changes, savedAlerts, basis }, rights, people }: PromoShowView,
  member: string,
): Value => {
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

const collaboratorKits = ({ packs, artists, rights }: PromoShowView): Markup => {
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
  return foldedPanel('Collaborator kits', [
    hint(
      'Artist teams get approved captions, factual details, creator credit and licensed exports. Private production data stays in Crew HQ.',
    ),
    rights.edit && shareable.length && artists.length
      ? form('share', sharing, 'Preview exact sharing')
      : emptyLine('Build and approve a current release pack below before sharing a kit.'),
    withdrawals,
  ]);
};

/** `release` is the operations desk's tool for release packs. */
export const showPage = (view: PromoShowView, member: string, release: Value): Value => {
  const { event, rights, announcement, nextHref } = view;
  const here = showHref(event.id);
  const inShowBar = { small: true, className: 'in-show-bar' };
  const bands = view.bands.map(
    ({ name, instagram }) => html`<p>${parted(name, instagram || 'Instagram handle not recorded')}</p>`,
  );
  const nextAction = panel('Next action', [
    html`<p>${view.next}</p>`,
    actions([
      nextHref && linkButton(nextHref, 'Open next action', { kind: 'primary' }),
      rights.assign && linkButton(`${here}/item/new`, 'Prepare a promo item'),
      linkButton(path`#/operations/${event.id}/flyers`, 'Flyer Desk'),
    ]),
  ]);
  const items = section(
    'Promo items',
    itemList(view.items, 'No planned items yet. Preparing a draft does not post it.', { ofShow: true }),
  );
  const showFacts = fold(
    'Canonical show facts & band tags',
    [
      html`<p>${badge(announcement.allowed ? 'approved' : 'warning', announcement.state)}</p>`,
      factList(view.facts),
      bands,
    ],
    { boxed: true },
  );
  const exports = flyerExports(view);
  const areExportsFolded = isPhone() || isWaitingForExports(view);
  const publicSide = [
    foldingSection('What went live', wentLive(view)),
    foldingSection('Approved promo package', approvedPackage(view)),
  ];
  const changed = changedFacts(view, member);
  const report = actions([
    linkButton(`${here}/attribution`, 'Clicks, attributable orders & verified attendance'),
    linkButton(linksHref(event.id), 'Tracked ticket links / GA4 import'),
  ]);
  const ways = [
    linkButton(path`#/work/show/${event.id}/sheet`, 'Show Sheet', inShowBar),
    linkButton(path`#/production/${event.id}`, 'Phases', inShowBar),
    linkButton('#/work/assignments', 'Work', inShowBar),
  ];
  return [
    heading(view.facts.title, { show: event, actions: ways }),
    isPhone()
      ? [nextAction, items, changed]
      : split([nextAction, items, !areExportsFolded && exports], [publicSide, changed], {
          className: 'marketing-show',
        }),
    // All that is folded is one group.
    showFacts,
    areExportsFolded && exports,
    isPhone() && publicSide,
    collaboratorKits(view),
    rights.edit && fold('Build or review the release pack / existing publishing workflow', release, { boxed: true }),
    (rights.edit || rights.coordinate) && fold('Ticket links & report', report, { boxed: true }),
  ];
};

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
        { className: 'marketing-links' },
      )
    : emptyLine('No tracked ticket links for this show yet.'),
  actions(linkButton(linksHref(show), 'Manage tracked links & imports')),
];
