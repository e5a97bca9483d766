/** The facts for checking a caption, and the flyer exports that belong to it. The calendar needs neither. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  badge,
  button,
  cards,
  emptyLine,
  facts,
  hint,
  linkButton,
  panel,
  statusLine,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { PromoAsset, PromoShowFacts } from '../../records/promotion-records.ts';

/**
 * Every fact keeps its row. One that is missing or empty reads "Not confirmed", so a gap is
 * visible to whoever checks the caption.
 */
export const factList = ({ title, date, time, venue, age, lineup, ticketUrl }: PromoShowFacts): Markup =>
  facts(
    Object.entries({
      Show: title,
      Date: deviceLabel(date),
      'Public start': clockText(time),
      Venue: venue,
      'Age policy': age,
      'Confirmed lineup': lineup,
      Tickets: ticketUrl,
    }).map(([label, value]) => [label, value || 'Not confirmed']),
  );

/**
 * The body of one export's card. An export that is not ready still shows its facts, but has
 * neither the download button nor the line for its result.
 */
const exportFacts = (asset: PromoAsset, mayReview: boolean): Value => {
  // A size is shown only if `bytes` is known, rounded up to whole kilobytes: 1500 bytes become 2
  // KB.
  const { id, version, ready, external, bytes, taskId } = asset;
  // A recorded media type comes first, even for an external export.
  const kind = asset.mime || (external ? 'External export link' : 'Export format not recorded');
  // The version goes along with the id, so the handler can tell which version this card was drawn
  // for.
  const get = button(external ? 'Get approved export link' : 'Download current export', {
    attributes: html`data-marketing-asset="${id}" data-version="${version}"`,
    small: true,
  });
  // Needs both the member's permission and a task to link to. It does not depend on the export
  // being ready.
  const review =
    mayReview && taskId && linkButton(path`#/work/flyers/${taskId}`, 'Artwork versions & review', { small: true });
  return [
    facts([
      ['Version', asset.versionLabel || 'Not approved'],
      ['Creator', asset.credit || 'Credit not recorded / ask the reviewer'],
      ['Usage', asset.usage || 'Permission not recorded / confirm before reuse'],
    ]),
    hint(bytes === undefined ? kind : `${kind} / ${Math.ceil(bytes / 1024)} KB`),
    actions([ready && get, review]),
    ready && statusLine('', { attributes: html`data-marketing-result` }),
  ];
};

/** `mayReview`: the member may open the versions of the artwork. */
export const exportCards = (assets: PromoAsset[], mayReview = false): Markup =>
  assets.length
    ? cards(
        assets.map((asset) =>
          panel(asset.format, exportFacts(asset, mayReview), {
            level: 3,
            actions: asset.ready
              ? badge('approved', 'Approved final export')
              : badge('warning', asset.stale ? 'Outdated artwork' : 'Not ready'),
            attributes: html`data-id="${asset.id}"`,
          }),
        ),
      )
    : emptyLine('No approved export available. Source files remain in the original commission.');
